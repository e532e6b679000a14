const TITLES: Record<string, string> = { 1161: '岚禾服务条款', 1756: '岚禾隐私保护协议' }

/** The help site: terms, agreement and articles, by the number in their address. */
export function helpPage(path: string) {
  const title = TITLES[/(\d+)\.html$/.exec(path)?.[1] ?? ''] ?? '使用帮助'
  return `<!doctype html><html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><body style="max-width:40em;margin:2em auto;padding:0 1em;font:16px/1.8 sans-serif">
<h1>${title}</h1><p>这是演示环境的页面。正式内容由帮助中心提供。</p></body></html>`
}
