import { existsSync, renameSync, rmSync } from 'node:fs'
import path from 'node:path'
import { build } from 'vite'
import { BUNDLES } from './bundles'

async function bundle(entry: string, file: string) {
  if (existsSync(file)) return
  const outDir = `${file}.${process.pid}`
  await build({
    configFile: false,
    logLevel: 'warn',
    ssr: { noExternal: true },
    build: {
      ssr: `node_modules/${entry}`,
      outDir,
      copyPublicDir: false,
      rolldownOptions: { output: { entryFileNames: 'whole.mjs', codeSplitting: false } }
    }
  })
  renameSync(path.join(outDir, 'whole.mjs'), file)
  rmSync(outDir, { recursive: true })
}

export default async function bundleLibraries() {
  await Promise.all(Object.entries(BUNDLES).map(([entry, file]) => bundle(entry, file)))
}
