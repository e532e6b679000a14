import { expect, test, vi } from 'vitest'
import { yesTo } from './answer'

test('whoever has pressed gets the accepted reply, or has been told why not', async () => {
  const cases: [Promise<object>, object | undefined, string[]][] = [
    [Promise.resolve({ statusCode: 1, object: 7 }), { statusCode: 1, object: 7 }, []],
    [Promise.resolve({ statusCode: '1' }), { statusCode: '1' }, []],
    [Promise.resolve({ statusCode: 0, content: '会员已停用' }), undefined, ['会员已停用']],
    [Promise.resolve({ statusCode: 0 }), undefined, ['保存失败']],
    [Promise.resolve('' as unknown as object), undefined, ['保存失败']],
    // The request has told the user.
    [Promise.reject(new Error('网络错误')), undefined, []]
  ]
  for (const [request, reply, messages] of cases) {
    const tell = vi.fn()
    expect(await yesTo(request, '保存失败', tell)).toEqual(reply)
    expect(tell.mock.calls.flat()).toEqual(messages)
  }
})
