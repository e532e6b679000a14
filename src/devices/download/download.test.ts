import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { androidDownloader } from './android'
import { getDownloadManager } from './downloadManager'
import { guessDownloadFileName } from './fileName'
import { shellDownloader } from './shell'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

const heard: unknown[] = []
const listeners = [1, 2, 3].map(() => (told: unknown) => void heard.push(told)) as [never, never, never]
beforeEach(() => void (heard.length = 0))

test.each([
  ['https://a.test/files/Report.XLSX?sign=1', /^Report\.XLSX$/],
  ['https://a.test/day.xls?path=a/b', /^download_\d+\.xls$/],
  ['https://a.test/export.ac?type=1', /^download_\d+$/],
  ['https://a.test/.pdf', /^download_\d+\.pdf$/]
])('%s is saved as %s', (address, name) => expect(guessDownloadFileName(address)).toMatch(name))

test('on Android a file goes to the public folder, if the user lets it', async () => {
  const transfer = { onprogress: (_event: object) => {}, download: vi.fn() }
  vi.stubGlobal('FileTransfer', function () {
    return transfer
  })
  let allowed = false
  const answer = (_key: unknown, done: (status: object) => void) => done({ hasPermission: allowed })
  const permissions = { checkPermission: answer, requestPermission: answer }
  vi.stubGlobal('cordova', { file: { externalRootDirectory: 'file:///sd/' }, plugins: { permissions } })

  const { startDownload, cancelDownload, stopTaskTracking } = androidDownloader()
  const request = { url: 'https://a.test/day.xlsx' }
  expect(await startDownload(request, ...listeners)).toMatchObject({ ok: false, code: 'PERMISSION_DENIED' })
  allowed = true
  const start = async () => {
    const { id } = (await startDownload(request, ...listeners)) as { id: string }
    const [url, target, saved, failed] = transfer.download.mock.lastCall!
    return { id, url, target, saved, failed }
  }
  const { id, url, target, saved } = await start()
  expect([url, target]).toEqual([request.url, 'file:///sd/Download/day.xlsx'])
  transfer.onprogress({ lengthComputable: false, loaded: 1, total: 0 })
  transfer.onprogress({ lengthComputable: true, loaded: 2, total: 3 })
  saved({ name: 'day.xlsx', fullPath: '/Download/day.xlsx' })
  ;(await start()).failed({ code: 6 })
  const left = await start()
  stopTaskTracking!(left.id)
  left.saved({ name: 'day.xlsx' })
  expect(heard).toMatchObject([
    { code: 'PERMISSION_DENIED', message: '请在设置中打开存储权限' },
    { percent: 66, receivedBytes: 2, totalBytes: 3 },
    { status: 'completed', fileName: 'day.xlsx', savePath: '/Download/day.xlsx', percent: 100, totalBytes: 0 },
    { code: 6, message: '空间不足' }
  ])
  expect(await cancelDownload(id)).toEqual({
    ok: false,
    code: 'NO_TASK',
    message: '下载任务不存在或已完成'
  })
})

test('the desktop shell is asked until the download has ended, and its end is told once', async () => {
  vi.useFakeTimers()
  const tasks = [
    { status: 'running', percent: 40 },
    { status: 'completed', savePath: 'C:\\day.xlsx' },
    { status: 'canceled' }
  ]
  const getDownloadStatus = vi.fn(async () => ({ ok: true, task: tasks.shift() }))
  vi.stubGlobal('desktopShell', { startDownload: async () => ({ ok: true, id: '7' }), getDownloadStatus })
  const { startDownload } = shellDownloader()
  expect(await startDownload({ url: 'https://a.test/day.xlsx' }, ...listeners)).toEqual({ ok: true, id: '7' })
  await vi.advanceTimersByTimeAsync(2000)
  expect(heard).toMatchObject([{ percent: 40 }, { percent: 0 }, { id: '7', savePath: 'C:\\day.xlsx', percent: 100 }])

  await startDownload({ url: 'https://a.test/day.xlsx' }, ...listeners)
  await vi.advanceTimersByTimeAsync(2000)
  expect(heard.slice(4)).toEqual([{ code: 'CANCELLED', message: '下载已取消' }])
  expect(getDownloadStatus).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})

test('a browser saves the backend’s files itself and takes others over; what it refuses is told', async () => {
  const manager = getDownloadManager()
  expect(await manager.cancelDownload('1')).toMatchObject({ code: 'NO_TASK' })
  const saved = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  const open = vi.spyOn(window, 'open').mockReturnValue({ opener: window } as Window)
  const answers = [new Blob(['…']), new Blob(['<html>'], { type: 'text/html' })]
  vi.mocked(httpRequest).mockImplementation(async () => answers.shift() ?? Promise.reject(new Error()))
  const own = `${location.origin}/is/export.ac`
  for (const url of [own, own, own]) await manager.startDownload({ url, fileName: 'day.xlsx' }, ...listeners)
  expect(open).not.toHaveBeenCalled()
  expect(saved.mock.contexts).toMatchObject([{ download: 'day.xlsx', protocol: 'blob:' }])

  expect(await manager.startDownload({ url: 'https://a.test/day.xlsx' }, ...listeners)).toMatchObject({ ok: true })
  open.mockReturnValue(null)
  expect(await manager.startDownload({ url: 'https://a.test/day.xlsx' }, ...listeners)).toMatchObject({ ok: false })
  const refused = { message: '下载失败，请重试' }
  const blocked = { message: '浏览器拦截了下载窗口，请允许后重试' }
  expect(heard).toMatchObject([{ url: own }, refused, refused, { url: 'https://a.test/day.xlsx' }, blocked])
  expect(await manager.cancelDownload('1')).toMatchObject({ message: '浏览器原生下载不支持取消' })
})

test('a large file may take minutes, as long as something of it comes', async () => {
  vi.useFakeTimers()
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  const parts = (count: number) =>
    vi.mocked(httpRequest).mockImplementation(async ({ onProgress }) => {
      for (let part = 0; part < count; part++) {
        await new Promise((resolve) => setTimeout(resolve, 50_000))
        onProgress!()
      }
      return count ? new Blob(['…']) : new Promise(() => {})
    })
  const url = `${location.origin}/is/export.ac`
  for (const [count, ok] of [
    [4, true],
    [0, false]
  ] as const) {
    parts(count)
    const download = getDownloadManager().startDownload({ url }, ...listeners)
    await vi.advanceTimersByTimeAsync(240_000)
    expect(await download).toMatchObject({ ok })
  }
  vi.useRealTimers()
})
