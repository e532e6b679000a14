import { readFile } from 'node:fs/promises'

const project = new URL('..', import.meta.url)

/** Files that stand elsewhere than their address says. */
const ELSEWHERE: Record<string, string> = {
  '/sandbox/': '/sandbox/desk/index.html',
  '/sandbox/desk/variables.css': '/src/styles/variables.css',
  '/captcha.js': '/sandbox/captcha.js'
}

/** The parts of the sandbox that run in the browser: the desk, the hosts, the device's script and the captcha. */
export async function browserFile(path: string) {
  const name = ELSEWHERE[path] ?? /^\/sandbox\/(?:device|(?:desk|host)\/\w+)\.(?:html|css|js|ts)$/.exec(path)?.[0]
  if (!name) return
  const text = await readFile(new URL(`.${name}`, project), 'utf8')
  if (!name.endsWith('.ts')) return { name, text }
  const { transformWithOxc } = await import('vite')
  return { name, text: (await transformWithOxc(text, name)).code }
}
