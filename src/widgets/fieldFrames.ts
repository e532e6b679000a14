/** What a tap inside a field's frame may mean besides "here I want to write". */
const OWN_MEANING = 'input, textarea, button, a, label, [role], .van-icon, .van-field__clear, .el-select'

/** The mobile kit's fields take a tap on the text alone: this gives them their whole frame. */
export const listenToFieldFrames = () =>
  document.addEventListener('mousedown', (event) => {
    const target = event.target as Element
    const frame = target.closest('.van-field')
    const meaning = target.closest(OWN_MEANING)
    const control = frame?.querySelector<HTMLElement>('input.van-field__control, textarea.van-field__control')
    if (!control || (meaning && frame!.contains(meaning))) return
    // Or the browser would take the focus away again.
    event.preventDefault()
    control.focus()
  })
