export interface DialogNode {
  /** Closes the dialog. It returns true, or a promise of it, when the dialog stays open: then it keeps its place. */
  handler: () => unknown
  isOnShow: () => boolean
  isClosing?: boolean
}

/** Everything that is open over the pages, the latest last; dialogs of pages in the background wait with their page. */
let open: DialogNode[] = []
const remove = (node: DialogNode) => void (open = open.filter((other) => other !== node))

/** What a press of the back button, or of Esc, is for: the topmost dialog on show and nothing else. */
export const DialogBackStack = {
  addDialogHandler(handler: () => unknown, isOnShow = () => true): DialogNode {
    if (typeof handler !== 'function') throw new Error('handler must be a function')
    const node = { handler, isOnShow }
    open.push(node)
    return node
  },
  /** For who closes a dialog in another way. The handler runs, unless it was the one that closed it. */
  closeDialog(node: DialogNode) {
    remove(node)
    if (!node.isClosing) node.handler()
  },
  /** Closes the topmost dialog on show and returns it; nothing when there is none. */
  popDialogHandler(): DialogNode | undefined {
    const node = open.filter(({ isOnShow, isClosing }) => !isClosing && isOnShow()).pop()
    if (!node) return undefined
    node.isClosing = true
    void Promise.resolve(node.handler()).then((staysOpen) => {
      if (staysOpen === true) node.isClosing = false
      else remove(node)
    })
    return node
  }
}
