import { AxiosError, CanceledError } from 'axios'
import { expect, test, vi } from 'vitest'
import { yesTo } from './answer'
import { refused } from './reply'

test('whoever has pressed gets the accepted reply, or has been told why not', async () => {
  const cases: [Promise<object>, object | undefined, string[]][] = [
    [Promise.resolve({ statusCode: 1, object: 7 }), { statusCode: 1, object: 7 }, []],
    [Promise.resolve({ statusCode: '1' }), { statusCode: '1' }, []],
    [Promise.resolve({ statusCode: 0, content: '会员已停用' }), undefined, ['会员已停用']],
    [Promise.resolve({ statusCode: 0 }), undefined, ['保存失败']],
    [Promise.resolve('' as unknown as object), undefined, ['保存失败']],
    [Promise.resolve({}), undefined, ['保存失败']],
    [Promise.reject(new TypeError('reply.rows is not a function')), undefined, ['保存失败']],
    [Promise.reject(refused({ statusCode: 0, content: '会员已停用' })), undefined, ['会员已停用']],
    // The request has told the user, or nobody wants to know any more.
    [Promise.reject(new AxiosError('网络错误')), undefined, []],
    [Promise.reject(new CanceledError()), undefined, []]
  ]
  for (const [request, reply, messages] of cases) {
    const tell = vi.fn()
    expect(await yesTo(request, '保存失败', tell)).toEqual(reply)
    expect(tell.mock.calls.flat()).toEqual(messages)
  }
})
