import { ref } from 'vue'

/**
 * Whoever taps an amount and types means another one: 120, tapped again, and 115 are 115. So does who has pressed Enter
 * or Esc meanwhile. A deletion takes one digit all the same: 1285 is to become 1280, and not 0.
 */
export function tappedAmount() {
  /** The next digit begins another amount. */
  const isUntouched = ref(false)
  return {
    isUntouched,
    tap: () => void (isUntouched.value = true),
    /** For each key, with what the field would hold, and holds. */
    isReplacedBy(text: string, before: string) {
      const isReplaced = isUntouched.value && before !== '' && text.length > before.length
      isUntouched.value = false
      return isReplaced
    },
    remember() {
      const before = isUntouched.value
      return () => void (isUntouched.value = before)
    }
  }
}
