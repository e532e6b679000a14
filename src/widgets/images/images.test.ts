import { beforeEach, expect, test, vi } from 'vitest'
import { httpRequest } from '@/core/base/backend/request'
import { ServerConfig } from '@/core/base/serverConfig'
import { pickImages, uploadImageFile } from './deviceImages'
import { uploadImageFromUrl } from './uploadImageFromUrl'
import { ALBUM_PATH } from './uploadPolicy'
import { useImageUpload } from './useImageUpload'

vi.mock('@/core/base/backend/request', () => ({ httpRequest: vi.fn() }))

const LIMIT = 8_388_608
const policy = {
  host: '/store/',
  policy: 'p',
  accessid: 'a',
  callback: 'c',
  signature: 's',
  storeName: 'n'
}
const form = {
  policy: 'p',
  OSSAccessKeyId: 'a',
  success_action_status: '200',
  callback: 'c',
  signature: 's',
  key: 'n'
}
const asked = () => vi.mocked(httpRequest).mock.calls.map(([{ url }]) => url)

/** What the container's file transfer is given, and what it answers. */
const upload = vi.fn()
const stored = { statusCode: 1, object: { url: 'https://x/1.png' } }

beforeEach(() => {
  vi.mocked(httpRequest).mockReset().mockResolvedValue({ statusCode: 1, object: policy })
  upload.mockReset().mockImplementation((_file, _host, done) => done({ response: JSON.stringify(stored) }))
  vi.stubGlobal('FileTransfer', function () {
    return { upload }
  })
})

const file = (name: string, type: string, size: number) => ({ name, type, size }) as File

test('on a PC each file is checked, then gets a policy of its own', async () => {
  const control = useImageUpload(ALBUM_PATH, { extraForm: { goodsId: 7 } })
  expect(await control.beforeUpload(file('a.gif', 'image/gif', 1))).toBe(false)
  expect(await control.beforeUpload(file('a.png', 'image/png', LIMIT + 1))).toBe(false)
  expect(asked()).toEqual([])

  expect(await control.beforeUpload(file('红&1.png', 'image/png', LIMIT))).toBe(true)
  await control.beforeUpload(file('b.jpg', 'image/jpeg', 1))
  const base = `${ServerConfig.webServer}${ALBUM_PATH}&fileName=`
  expect(asked()).toEqual([`${base}%E7%BA%A2%261.png`, `${base}b.jpg`])
  expect(control.getUploadUrl.value).toBe('/store/')
  expect(control.uploadFormData.value).toEqual({ ...form, goodsId: 7, 'x:goodid': 7 })

  vi.mocked(httpRequest).mockResolvedValue({ statusCode: 0 })
  await expect(control.beforeUpload(file('c.png', 'image/png', 1))).rejects.toThrow('获取上传地址失败！')
})

test('a tablet sends picked pictures up to 8 MB', async () => {
  const path = '/labels.ac?module=labels'
  await expect(uploadImageFile({ uri: 'file:///a/b.png', size: LIMIT + 1 }, path)).rejects.toMatchObject({
    status: 413
  })
  expect(asked()).toEqual([])
  await uploadImageFile({ uri: 'file:///a/b.png', size: LIMIT }, path, { goodsId: 7 }, 'cloudServer')
  expect(asked()).toEqual([`${ServerConfig.cloudServer}${path}&fileName=b.png`])
  const options = { fileKey: 'file', fileName: 'b.png', mimeType: 'image/png', chunkedMode: false }
  expect(upload.mock.calls[0]![4]).toEqual({ ...options, params: { ...form, goodsId: 7 } })
})

test('an upload that stands still counts as failed, one that moves takes its time', async () => {
  vi.useFakeTimers()
  const transfer = { upload: vi.fn(), abort: vi.fn(), onprogress: () => {} }
  vi.stubGlobal('FileTransfer', function () {
    return transfer
  })
  const failed = vi.fn()
  uploadImageFile({ uri: 'file:///a/b.png', size: 1 }, ALBUM_PATH).catch(failed)
  await vi.advanceTimersByTimeAsync(50_000)
  transfer.onprogress()
  await vi.advanceTimersByTimeAsync(50_000)
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(failed).toHaveBeenCalledOnce()
  expect(transfer.abort).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('the camera takes one picture, the album gives as many as asked for', async () => {
  const pick = vi.fn((done: (results: object) => void, _failed: unknown, _options: object) => done({ images: [] }))
  vi.stubGlobal('cordova', { platformId: 'ios' })
  vi.stubGlobal('ImagePicker', { getPictures: pick, takePhoto: pick })
  expect(await pickImages('getPictures')).toEqual({ status: 1, results: { images: [] } })
  await pickImages('takePhoto', { max: 5, quality: 80, crop: true, hideCamera: true })
  expect(pick.mock.calls.map(([, , options]) => options)).toEqual([
    { max: 9, quality: 100, crop: false, hideCamera: false },
    { max: 1, quality: 80, crop: true, hideCamera: true }
  ])
})

test('an address that is a request of the backend is asked for nothing', async () => {
  const base64FromUrl = vi.fn()
  vi.stubGlobal('cordova', { plugins: { imageTools: { base64FromUrl } } })
  await expect(uploadImageFromUrl('/is/admin/loginOutJSON.ac')).rejects.toThrow()
  expect(base64FromUrl).not.toHaveBeenCalled()
})

test.each([
  ['is stored', 10, stored, undefined],
  ['is too large here', 3, stored, '图片大小不能大于2M'],
  ['is too large for the store', 1, { http_status: 413 }, '不能上传超过2M的图片！'],
  ['is refused', 1, { statusCode: 0 }, '图片上传失败！']
])('a picture from an address %s, and its copy goes', async (_, megabytes, answer, failure) => {
  const remove = vi.fn((done: () => void) => done())
  const size = (failure ? megabytes : 1) * 1024 * 1024
  vi.stubGlobal('resolveLocalFileSystemURL', (_address: string, done: (entry: object) => void) =>
    done({ file: (told: (file: object) => void) => told({ size }), remove })
  )
  const imageTools = {
    base64FromUrl: (_address: string, done: (data: string) => void) => done('AAAA'),
    base64ToGallery: (_data: string, { prefix }: { prefix: string }, done: (path: string) => void) =>
      done(`/pictures/${prefix}.png`)
  }
  vi.stubGlobal('cordova', { plugins: { imageTools } })
  upload.mockImplementation((_file, _host, done, failed) =>
    'http_status' in answer ? failed(answer) : done({ response: JSON.stringify(answer) })
  )

  const copied = uploadImageFromUrl('https://elsewhere/a.jpg', undefined, '2')
  if (failure) await expect(copied).rejects.toThrow(failure)
  else expect(await copied).toEqual(stored)
  if (upload.mock.calls.length) expect(asked()[0]).toMatch(/&fileName=img\d+\.png$/)
  await vi.waitFor(() => expect(remove).toHaveBeenCalled())
})
