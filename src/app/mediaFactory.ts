/** Speaks the amounts that customers have paid. There are no recordings yet, and callers are told so. */
export const createMediaFactory = () => ({
  audio: {
    start: (_amount: number | string, _unused?: unknown, onError?: (reason: string) => void) =>
      onError?.('设备未准备好!'),
    getArrayByNumber: () => []
  }
})
