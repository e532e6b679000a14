import { type Component, defineAsyncComponent } from 'vue'

const failures = new WeakSet<Error>()
/** Nobody has asked for the part that couldn't be had: it comes by itself. */
export const isOfSteadyPart = (failure: Error) => failures.has(failure)

export const ASK_AGAIN = 3000

/** A part of the screen that nobody opens: it is asked for until it comes. */
export const steadyPart = <T extends Component>(loader: () => Promise<{ default: T }>) =>
  defineAsyncComponent({
    loader() {
      const part = loader()
      part.catch((failure: Error) => void failures.add(failure))
      return part
    },
    onError: (_failure, askAgain) => void setTimeout(askAgain, ASK_AGAIN)
  })
