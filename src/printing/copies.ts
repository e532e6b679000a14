import { nextTick } from 'vue'
import { showText } from '@/core/base/messages'

/** Writes down the copies that were typed. What can't be printed is told and taken out, for which it has to stand there. */
export async function typeCopies(text: string, write: (text: string) => void) {
  write(text)
  const copies = Number(text)
  if (text === '' || (Number.isInteger(copies) && copies >= 1 && copies <= 100)) return
  showText('仅支持输入1~100的正整数')
  await nextTick()
  write('')
}
