import { type Component, defineAsyncComponent } from 'vue'

/* Parts of the app that come later, and may fail to. What is said then depends on who wants them: see newBuild.ts. */

const unwanted = new WeakSet<Error>()
/** Nobody waits for the part that couldn't be had: it is asked for again when somebody does. */
export const passOver = (failure: Error) => void unwanted.add(failure)
export const isPassedOver = (failure: Error) => unwanted.has(failure)

/** For a part that nobody has asked for yet. False when it can't be had. */
export const loadedAhead = (part: Promise<unknown>) =>
  part.then(
    () => true,
    (failure: Error) => {
      passOver(failure)
      return false
    }
  )

const steady = new WeakSet<Error>()
/** Nobody has asked for the part that couldn't be had: it comes by itself. */
export const isOfSteadyPart = (failure: Error) => steady.has(failure)

export const ASK_AGAIN = 3000

/** A part of the screen that nobody opens: it is asked for until it comes. */
export const steadyPart = <T extends Component>(loader: () => Promise<{ default: T }>) =>
  defineAsyncComponent({
    loader() {
      const part = loader()
      part.catch((failure: Error) => void steady.add(failure))
      return part
    },
    onError: (_failure, askAgain) => void setTimeout(askAgain, ASK_AGAIN)
  })
