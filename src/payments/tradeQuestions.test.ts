import { expect, test } from 'vitest'
import { askInTurn } from './tradeQuestions'

test('one payment at a time is asked about; one that is asked about again waits for none of long ago', async () => {
  const asked: string[] = []
  const answers: (() => void)[] = []
  const ask = (tradeSn: string) => {
    asked.push(tradeSn)
    return new Promise<undefined>((resolve) => answers.push(() => resolve(undefined)))
  }
  const all = ['first', 'young', 'old', 'older', 'young'].map((tradeSn) => askInTurn(tradeSn, ask))
  expect(all[4]).toBe(all[1])
  for (const order of [
    ['first'],
    ['first', 'young'],
    ['first', 'young', 'older'],
    ['first', 'young', 'older', 'old']
  ]) {
    await expect.poll(() => asked).toEqual(order)
    answers.at(-1)!()
  }
  await Promise.all(all)
})
