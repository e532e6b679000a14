import { showText } from '@/core/base/messages'

/** How many copies a field may say: what it can't is told and taken out of the field. */
export function checkedCopies(text: string | number) {
  const copies = Number(text)
  if (text === '' || (Number.isInteger(copies) && copies >= 1 && copies <= 100)) return text
  showText('仅支持输入1~100的正整数')
  return ''
}
