/** Tells each second how many are left; it is over a second after 0. Returns the function that stops it. */
export function countDown(seconds: number, tell: (left: number) => void, over: () => void) {
  let left = seconds
  const stop = () => clearInterval(timer)
  const timer = setInterval(() => {
    if (left > 0) return tell(--left)
    stop()
    over()
  }, 1000)
  return stop
}
