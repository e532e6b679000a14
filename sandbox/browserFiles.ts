import { readFile } from 'node:fs/promises'

const project = new URL('..', import.meta.url)

/** The parts of the sandbox that run in the browser: the desk, and the tablet's host. */
export async function browserFile(path: string) {
  const name = path === '/sandbox/' ? '/sandbox/desk/index.html' : path
  const [, type] = /^\/sandbox\/(?:desk|host)\/\w+\.(html|css|ts)$/.exec(name) ?? []
  if (!type) return
  const file = name === '/sandbox/desk/variables.css' ? '/src/styles/variables.css' : name
  const text = await readFile(new URL(`.${file}`, project), 'utf8')
  if (type !== 'ts') return { type: `text/${type}`, text }
  const { transformWithOxc } = await import('vite')
  return { type: 'text/javascript', text: (await transformWithOxc(text, name)).code }
}
