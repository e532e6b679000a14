import { goBack } from './navigation'

export interface DialogNode {
  handler: () => void
}

let open: DialogNode[] = []

/** Open dialogs, the latest last: the hardware back button closes them one by one before it leaves the page. */
export const DialogBackStack = {
  addDialogHandler(handler: () => void): DialogNode {
    if (typeof handler !== 'function') throw new Error('handler must be a function')
    const node = { handler }
    open.push(node)
    return node
  },
  closeDialog(node: DialogNode) {
    open = open.filter((other) => other !== node)
    node.handler()
  },
  popDialogHandler(): DialogNode | undefined {
    const node = open.pop()
    node?.handler()
    return node
  }
}

/** Connects the stack to the container's back button; once, at start. */
export const listenToBackButton = () =>
  document.addEventListener('backbutton', () => {
    if (!DialogBackStack.popDialogHandler()) goBack()
  })
