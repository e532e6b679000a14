/** Looks at what can be pressed at a place; the answer tells whether it still lies there. */
export function lookAt(x: number, y: number) {
  const lying = () => {
    const top = document.elementFromPoint(x, y) ?? document.body
    // A button stays the same while its picture arrives.
    return top.closest('button') ?? top
  }
  const before = lying()
  return () => {
    const now = lying()
    return before.contains(now) || now.contains(before)
  }
}
