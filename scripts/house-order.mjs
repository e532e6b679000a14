// Lint rules of this house. Order: every folder of src imports only from folders that stand above it in this list, so
// that no circle can grow. Written out in docs/architecture.md.
import path from 'node:path'
import { fileURLToPath } from 'node:url'

// Whatever stands above it may have a folder called src or sandbox.
const root = fileURLToPath(new URL('..', import.meta.url))

const FLOORS = [
  'core/base',
  'core/trade',
  'api',
  'core/store',
  'devices',
  'widgets',
  'core/session',
  'core',
  'payments',
  'terms',
  'sale'
]
// A screen shows components of those before it alone: no two need each other.
const SCREENS = [
  'login',
  'home',
  'reports',
  'printing',
  'settle',
  'settings',
  'goods',
  'stock',
  'orders',
  'members',
  'register'
]
const floors = [...FLOORS, 'screens', 'app']

const houseOf = (file) => {
  const [, top, first, second] = file.split('/')
  if (top !== 'src') return null
  const folder = first === 'core' && FLOORS.includes(`core/${second}`) ? `core/${second}` : first
  return SCREENS.includes(folder) ? { floor: 'screens', folder } : { floor: folder, folder }
}

const targetOf = (file, source) => {
  if (source.startsWith('@/')) return `/src/${source.slice(2)}`
  if (source.startsWith('.')) return path.posix.resolve(path.posix.dirname(file), source)
  return null
}

const check = (context, node, source, typeOnly) => {
  const file = `/${path.relative(root, context.filename).replaceAll('\\', '/')}`
  if (/\.test\.ts$|\/src\/test\//.test(file)) return
  const target = targetOf(file, source)
  // The till names its version.
  if (!target || target === '/package.json') return
  const from = houseOf(file)
  const to = houseOf(target)
  if (!from) {
    if (to && file.startsWith('/sandbox/') && !typeOnly)
      context.report({ node, message: 'The sandbox takes only types from the app, never its rules.' })
    return
  }
  if (!to) return context.report({ node, message: 'The app imports nothing from outside src.' })
  const here = floors.indexOf(from.floor)
  const there = floors.indexOf(to.floor)
  if (here < 0) return // main.ts and what stands beside it
  const isAbove = from.floor === 'screens' && SCREENS.indexOf(to.folder) > SCREENS.indexOf(from.folder)
  if (there < 0 || there > here || isAbove)
    context.report({ node, message: `${from.folder} stands above ${to.folder} and can't import from it.` })
  else if (
    from.floor === 'screens' &&
    from.folder !== to.folder &&
    to.floor === 'screens' &&
    !typeOnly &&
    !source.endsWith('.vue')
  )
    context.report({
      node,
      message: 'A screen may show a whole component of another; rules that both need live in core/trade.'
    })
}

/** Selectors that the oldest web views don't know. In a style they cost a rule; a script that asks for one breaks off. */
const NEW_SELECTOR =
  /:(?:is|where|has|dir|state)\(|:not\([^()]*,|:nth-[\w-]+\([^()]* of |:(?:focus-visible|modal|autofill|user-valid|user-invalid|popover-open)\b/

const checkSelector = (context, node, text) => {
  const found = typeof text === 'string' && NEW_SELECTOR.exec(text)
  if (found) context.report({ node, message: `Old web views throw at a selector with ${found[0]}` })
}

export default {
  meta: { name: 'house' },
  rules: {
    selectors: {
      create: (context) => ({
        Literal: (node) => checkSelector(context, node, node.value),
        TemplateElement: (node) => checkSelector(context, node, node.value.raw)
      })
    },
    order: {
      create: (context) => ({
        ImportDeclaration: (node) => check(context, node, node.source.value, node.importKind === 'type'),
        ExportNamedDeclaration: (node) =>
          node.source && check(context, node, node.source.value, node.exportKind === 'type'),
        ExportAllDeclaration: (node) => check(context, node, node.source.value, node.exportKind === 'type'),
        ImportExpression: (node) =>
          typeof node.source.value === 'string' && check(context, node, node.source.value, false)
      })
    }
  }
}
