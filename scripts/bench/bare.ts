// What the app is measured beside: the same two widget kits, mounted whole on an empty page.
import ElementPlus from 'element-plus'
import 'element-plus/dist/index.css'
import Vant from 'vant'
import 'vant/lib/index.css'
import { createApp, h, resolveComponent } from 'vue'

createApp({
  render: () => [h(resolveComponent('van-field'), { placeholder: 'ready' }), h(resolveComponent('el-input'))]
})
  .use(Vant)
  .use(ElementPlus)
  .mount('#app')
