const hasThirdDecimalOrPoint = (text: string) => /\.\d{3}|\..*\./.test(text)

/** Whoever taps 516.00 and types 600 means 600: the first key that the tapped amount can't take begins another one. */
export function tappedAmount() {
  let isUntouched = false
  return {
    /** False where the field was left. */
    tap: (isTapped = true) => void (isUntouched = isTapped),
    /** For each key, with what the field would hold. */
    isReplacedBy(text: string) {
      const isReplaced = isUntouched && hasThirdDecimalOrPoint(text)
      isUntouched = false
      return isReplaced
    },
    remember() {
      const before = isUntouched
      return () => void (isUntouched = before)
    }
  }
}
