import { ref, type Ref } from 'vue'
import { dropSecondTap } from '../input/secondTap'

export interface DialogNode {
  /** Closes the dialog. It returns true, or a promise of it, when the dialog stays open: then it keeps its place. */
  handler: () => unknown
  isOnShow: () => boolean
  /** Another dialog lies over it. Null for a bubble beside a button, which covers nothing. */
  isCovered: Ref<boolean> | null
  /** The dialog that this one lies over. */
  below?: DialogNode
  isClosing?: boolean
}

/** Everything that is open over the pages, the latest last; dialogs of pages in the background wait with their page. */
let open: DialogNode[] = []
const onShow = () => open.filter(({ isOnShow }) => isOnShow())

function remove(node: DialogNode) {
  open = open.filter((other) => other !== node)
  const above = open.find(({ below }) => below === node)
  if (above) above.below = node.below
  else if (node.below) node.below.isCovered!.value = false
  node.below = undefined
}

/** What a press of the back button, or of Esc, is for: the topmost dialog on show and nothing else. */
export const DialogBackStack = {
  isOpen: () => onShow().length > 0,
  addDialogHandler(
    handler: () => unknown,
    isOnShow = () => true,
    isCovered: DialogNode['isCovered'] = ref(false)
  ): DialogNode {
    if (typeof handler !== 'function') throw new Error('handler must be a function')
    if (isCovered) dropSecondTap()
    const covers = onShow().filter((other) => isCovered && other.isCovered)
    const below = covers.pop()
    const node: DialogNode = { handler, isOnShow, isCovered, below }
    if (below) below.isCovered!.value = true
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
    const node = onShow()
      .filter(({ isClosing }) => !isClosing)
      .pop()
    if (!node) return undefined
    node.isClosing = true
    void Promise.resolve(node.handler()).then((staysOpen) => {
      if (staysOpen === true) node.isClosing = false
      else remove(node)
    })
    return node
  }
}
