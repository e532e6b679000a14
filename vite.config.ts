import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import { defineConfig } from 'vitest/config'

/** Texts from outside are shown as text; no template may do otherwise. */
const noHtml = () => {
  throw new Error('v-html shows text as HTML: use {{ }} or v-text')
}

export default defineConfig({
  // Relative addresses: the build runs from any folder of any host.
  base: './',
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  plugins: [
    vue({ template: { compilerOptions: { directiveTransforms: { html: noHtml } } } }),
    // <van-…> and <el-…> tags bring their own component and style along, where they are used.
    Components({ dirs: [], dts: false, resolvers: [VantResolver(), ElementPlusResolver()] })
  ],
  build: {
    target: ['chrome85', 'safari14.1'],
    // The decoder of HEIC pictures; it loads with the first of them.
    chunkSizeWarningLimit: 3000
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'],
    setupFiles: ['src/test/setup.ts'],
    restoreMocks: true,
    unstubGlobals: true,
    server: { deps: { inline: ['element-plus', 'vant'] } }
  }
})
