import { AxiosError, CanceledError } from 'axios'
import { expect, test, vi } from 'vitest'
import { confirmed, showFail } from '../messages'
import { neededAnswer, yesTo } from './answer'
import { accepted, refused } from './reply'

vi.mock('../messages', () => ({
  confirmed: vi.fn(),
  showFail: vi.fn(),
  whileBusy: (_message: string, work: () => Promise<unknown>) => work()
}))

test('whoever has pressed gets the accepted reply, or has been told why not', async () => {
  const cases: [Promise<object>, object | undefined, string[]][] = [
    [Promise.resolve({ statusCode: 1, object: 7 }), { statusCode: 1, object: 7 }, []],
    [Promise.resolve({ statusCode: 1 }), { statusCode: 1 }, []],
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

test('a press asks again for the answer that it needs, and goes on without it only if its user agrees', async () => {
  const NO = { statusCode: 0, content: '系统繁忙' }
  const yes = (object: number) => ({ statusCode: 1, object })
  const replies: object[] = []
  const ask = async () => accepted(replies.shift() as { object?: number })
  const taken: unknown[] = []
  const take = ({ object }: { object?: number }) => taken.push(object)
  const offers = neededAnswer('充值活动', '充值将没有赠送。')
  expect(await offers.mayGoOn(), 'nothing was asked for').toBe(true)

  replies.push(NO, yes(1))
  await offers.ask(ask, take)
  expect(showFail).toHaveBeenCalledExactlyOnceWith('充值活动获取失败：系统繁忙')
  expect(await offers.mayGoOn(), 'there at the second try').toBe(true)
  expect(confirmed).not.toHaveBeenCalled()

  replies.push(NO, NO, NO, yes(2))
  await offers.ask(ask, take)
  for (const agrees of [true, false]) {
    vi.mocked(confirmed).mockResolvedValueOnce(agrees)
    expect(await offers.mayGoOn()).toBe(agrees)
  }
  expect(confirmed).toHaveBeenLastCalledWith(
    expect.objectContaining({ message: '充值活动获取失败，充值将没有赠送。是否继续？' })
  )
  expect(await offers.mayGoOn()).toBe(true)

  // Two at once: the press waits for the newer, and the older changes nothing.
  let answerOlder = (_reply: { object: number }) => {}
  void offers.ask(() => new Promise<{ object: number }>((resolve) => (answerOlder = resolve)), take)
  replies.push(yes(3))
  void offers.ask(ask, take)
  expect(await offers.mayGoOn()).toBe(true)
  answerOlder(yes(4))
  await Promise.resolve()
  expect(taken).toEqual([1, 2, 3])
  expect(showFail).toHaveBeenCalledTimes(2)
})
