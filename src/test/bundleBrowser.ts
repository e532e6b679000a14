import { existsSync, renameSync, rmSync } from 'node:fs'
import path from 'node:path'
import { build } from 'vite'
import { BUNDLE } from './browser'

/** Every test file starts the page anew. Loading it from one file instead of a thousand is three times as quick. */
export default async function bundleBrowser() {
  if (existsSync(BUNDLE)) return
  const outDir = `${BUNDLE}.${process.pid}`
  await build({
    configFile: false,
    logLevel: 'warn',
    ssr: { noExternal: true },
    build: {
      ssr: 'node_modules/happy-dom/lib/index.js',
      outDir,
      copyPublicDir: false,
      rolldownOptions: { output: { entryFileNames: 'page.mjs', codeSplitting: false } }
    }
  })
  renameSync(path.join(outDir, 'page.mjs'), BUNDLE)
  rmSync(outDir, { recursive: true })
}
