import { ref } from 'vue'

/**
 * Whoever taps an amount and types means another one: 120, tapped again, and 115 are 115. So does who has pressed Enter
 * meanwhile. A deletion takes away from what stands there.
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
