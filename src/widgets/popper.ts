import {
  applyStyles,
  computeStyles,
  eventListeners,
  flip,
  offset,
  popperGenerator,
  popperOffsets,
  preventOverflow
} from '@popperjs/core'

/**
 * What places the mobile kit's popovers. The small library that it brings along knows no edges; with this one, which the
 * desktop kit has anyway, a popover that doesn't fit where it was asked for opens towards the middle of the window.
 */
export const createPopper = popperGenerator({
  defaultModifiers: [
    eventListeners,
    popperOffsets,
    computeStyles,
    applyStyles,
    {
      ...flip,
      options: { fallbackPlacements: ['bottom-end', 'bottom-start', 'top-end', 'top-start', 'bottom', 'top'] }
    },
    // Too high for either side, it lies over its button.
    { ...preventOverflow, options: { altAxis: true, tether: false } }
  ]
})
export { offset as offsetModifier }
