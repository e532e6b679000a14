import { containsEmoji } from './text'

const LONGEST = 30

/** Quotes and emoji go into no name or code of goods. */
export const hasSpecialCharacters = (text: string) => /['"]/.test(text) || containsEmoji(text)

/** What is wrong with a name, if anything; the label says whose. */
export function nameFault(label: string, text = '') {
  if (!text) return `${label}不能为空 `
  if (text.length > LONGEST) return `${label}不能超过${LONGEST}个字符 `
  return hasSpecialCharacters(text) ? `${label}不能包含特殊字符 ` : undefined
}
