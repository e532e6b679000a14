import { createRequire } from 'node:module'
import path from 'node:path'

const find = createRequire(import.meta.url)
const bundled = (name: string) =>
  path.resolve(`node_modules/.cache/${name}-${find(`${name}/package.json`).version}.mjs`)

/** Every test file loads its libraries anew. These, of hundreds of files, are several times as quick from one each. */
export const BUNDLES = {
  'happy-dom/lib/index.js': bundled('happy-dom'),
  'es-toolkit/dist/index.mjs': bundled('es-toolkit')
}
