import { goBack } from './navigation'

interface DialogNode {
  prev: DialogNode | null
  handler: () => void
  next: DialogNode | null
}

let last: DialogNode | null = null

const unlink = (node: DialogNode) => {
  if (node.prev) node.prev.next = node.next
  if (node.next) node.next.prev = node.prev
  if (last === node) last = node.prev
  node.prev = node.next = null
}

/** Open dialogs, the latest last: the hardware back button closes them one by one before it leaves the page. */
export const DialogBackStack = {
  addDialogHandler(handler: () => void): DialogNode {
    if (typeof handler !== 'function') throw new Error('handler must be a function')
    const node: DialogNode = { prev: last, handler, next: null }
    if (last) last.next = node
    return (last = node)
  },
  closeDialog(node: DialogNode) {
    unlink(node)
    node.handler()
  },
  popDialogHandler(): DialogNode | undefined {
    const node = last
    if (!node) return undefined
    unlink(node)
    node.handler()
    return node
  }
}
export type { DialogNode }

/** Connects the stack to the container's back button; once, at start. */
export const listenToBackButton = () =>
  document.addEventListener('backbutton', () => {
    if (!DialogBackStack.popDialogHandler()) goBack()
  })
