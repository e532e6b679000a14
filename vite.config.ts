import { existsSync, readdirSync } from 'node:fs'
import { resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import vue from '@vitejs/plugin-vue'
import { NodeTypes, type NodeTransform } from '@vue/compiler-core'
import Components from 'unplugin-vue-components/vite'
import { ElementPlusResolver } from 'unplugin-vue-components/resolvers'
import { defineConfig } from 'vitest/config'
import { BUNDLES } from './src/test/bundles.ts'

/** Texts from outside are shown as text; no template may do otherwise. */
const noHtml = () => {
  throw new Error('v-html shows text as HTML: use {{ }} or v-text')
}

const FIELDS = ['input', 'van-field', 'van-search']
/**
 * Browsers remember what was typed, and drop it down over whatever lies below the field: who presses 确认 there gets the
 * price of another sale. So each field says off that says nothing else.
 */
const rememberNothing: NodeTransform = (node) => {
  if (node.type !== NodeTypes.ELEMENT || !FIELDS.includes(node.tag)) return
  if (node.props.some(({ loc }) => /^(v-bind)?:?autocomplete\b/.test(loc.source))) return
  const { loc } = node
  const value = { type: NodeTypes.TEXT, content: 'off', loc } as const
  node.props.unshift({ type: NodeTypes.ATTRIBUTE, name: 'autocomplete', nameLoc: loc, value, loc })
}

/** Unit tests see no styles, and load the widget kits as Node does: quicker by far than through the build's tools. */
const testing = Boolean(process.env.VITEST)
const kits = testing
  ? [VantResolver({ importStyle: false }), ElementPlusResolver({ importStyle: false })]
  : [VantResolver(), ElementPlusResolver()]

/** The kits' components stand in templates alone: `npm run dev` would find their styles page by page, and reload each time. */
const kitStyles = () =>
  Object.entries({ 'vant/es': 'style/index', 'element-plus/es/components': 'style/css' }).flatMap(([kit, style]) =>
    readdirSync(`node_modules/${kit}`)
      .filter((name) => existsSync(`node_modules/${kit}/${name}/${style}.mjs`))
      .map((name) => `${kit}/${name}/${style}`)
  )

/**
 * What the app loads one after the other, in a file each: a slow line waits longer for hundreds of small ones. Each brings
 * all that it needs and isn't there yet; what many of the other pages and popups need comes together with the first.
 */
const LAYERS = [
  { name: 'start', tags: ['$initial' as const], priority: 5 },
  { name: 'login', test: /src\/(login\/LoginPage|app\/SplashScreen)\.vue/, priority: 4 },
  { name: 'home', test: /src\/(home\/HomePage|app\/SideMenu)\.vue/, priority: 3 },
  { name: 'register', test: /src\/register\/CashRegister\.vue/, priority: 2 },
  { name: 'shared', minShareCount: 3, priority: 1 }
]

export default defineConfig({
  // Relative addresses: the build runs from any folder of any host.
  base: './',
  // Where .env files name a shop's hosts, they are for `npm run build`: what is tried on the sandbox stays there.
  envDir: false,
  resolve: {
    alias: {
      // The mobile kit's popovers stay within the window.
      '@vant/popperjs': fileURLToPath(new URL('./src/widgets/popper.ts', import.meta.url)),
      '@': fileURLToPath(new URL('./src', import.meta.url))
    }
  },
  plugins: [
    vue({
      template: { compilerOptions: { directiveTransforms: { html: noHtml }, nodeTransforms: [rememberNothing] } }
    }),
    // <van-…> and <el-…> tags bring their own component and style along, where they are used.
    Components({ dirs: [], dts: false, resolvers: kits })
  ],
  css: {
    postcss: {
      plugins: [
        {
          // What the oldest web views don't know and can be said otherwise; the rest the build's own tools rewrite.
          postcssPlugin: 'old-web-views',
          Declaration: {
            inset(declaration, { list }) {
              const [top, right = top, bottom = top, left = right] = list.space(declaration.value) as [string]
              const sides = Object.entries({ top, right, bottom, left })
              for (const [prop, value] of sides) declaration.cloneBefore({ prop, value })
              declaration.remove()
            },
            // The mobile kit's icon font names a copy on a foreign server, beside the one that it brings along.
            src(declaration, { list }) {
              const own = list.comma(declaration.value).filter((source) => !/^url\(["']?(https?:)?\/\//.test(source))
              if (own.length) declaration.value = own.join(', ')
            },
            'overflow-wrap'(declaration) {
              if (declaration.value === 'anywhere') declaration.cloneBefore({ value: 'break-word' })
            }
          },
          Rule(rule) {
            if (rule.selector.includes(':has(')) throw rule.error('Old web views skip every rule with :has()')
          }
        }
      ]
    }
  },
  optimizeDeps: { include: ['vant/es', 'element-plus/es', ...kitStyles()] },
  build: {
    target: ['chrome85', 'safari14.1'],
    // What the libraries in the build ask of whoever passes them on.
    license: { fileName: 'licenses.md' },
    // The decoder of HEIC pictures; it loads with the first of them.
    chunkSizeWarningLimit: 3000,
    rolldownOptions: { output: { codeSplitting: { groups: LAYERS } } }
  },
  test: {
    // What passes has nothing to say: many tests are about failures, which the app logs.
    silent: 'passed-only',
    restoreMocks: true,
    unstubGlobals: true,
    pool: 'threads',
    // Long enough for a machine that has much else to do.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    alias: [
      { find: /^element-plus(\/es)?$/, replacement: 'element-plus/dist/index.full.mjs' },
      { find: /^vant\/es\/.+\/style$/, replacement: 'vant/lib/index.css' }
    ],
    projects: [
      {
        extends: true,
        test: {
          name: 'rules',
          include: ['src/core/trade/**/*.test.ts', 'sandbox/**/*.test.ts'],
          environment: 'node'
        }
      },
      {
        extends: true,
        test: {
          name: 'app',
          include: ['src/**/*.test.ts'],
          exclude: ['src/core/trade/**'],
          environment: './src/test/browser.ts',
          globalSetup: ['src/test/bundleLibraries.ts'],
          alias: [
            { find: /^es-toolkit$/, replacement: BUNDLES['es-toolkit/dist/index.mjs'] },
            // As web views load it, without what only Node needs.
            { find: /^axios$/, replacement: resolve('node_modules/axios/dist/esm/axios.js') }
          ],
          setupFiles: ['src/test/setup.ts']
        }
      }
    ]
  }
})
