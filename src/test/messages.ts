import { vi } from 'vitest'
import * as messages from '@/core/base/messages'

/** What the till says reaches the test instead of the screen; `read` is what follows once an alert was read. */
export function hearMessages(hear: (text: string, how: string, read?: () => void) => void) {
  const ways = ['showText', 'showTextForNow', 'showFail', 'showSuccess', 'showAlert', 'showAlertWhile'] as const
  for (const how of ways)
    vi.spyOn(messages, how).mockImplementation((text = '', read?: unknown) => {
      hear(text, how, how === 'showAlert' ? (read as () => void) : undefined)
      return () => {}
    })
}
