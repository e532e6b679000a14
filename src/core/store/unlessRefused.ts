/**
 * A refusal is an answer too: the user has been told, and what the store holds stays in force. Only a request that
 * got no reply at all fails the load it belongs to.
 */
export const unlessRefused = <T>(request: Promise<T>): Promise<T | undefined> =>
  request.catch((failure: { response?: unknown }) => {
    if (!failure.response) throw failure
    return undefined
  })
