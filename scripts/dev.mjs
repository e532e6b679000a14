// npm run dev: the sandbox serves the sources themselves, and the browser follows every change.
import { installPackages, root } from './prepare.mjs'

await installPackages()
const { register } = await import('tsx/esm/api')
register()
const { createServer } = await import('vite')
// Unlike a build for the sandbox, this follows .env files: .env.development.local may name another backend.
const vite = await createServer({ server: { middlewareMode: true }, appType: 'spa', envDir: root })
const { PC_PORTS, startSandbox } = await import('../sandbox/server.ts')
const { url } = await startSandbox({
  port: Number(process.env.PORT ?? 5173),
  middleware: vite.middlewares,
  ...PC_PORTS
})
console.info(`Working copy on ${url}`)
