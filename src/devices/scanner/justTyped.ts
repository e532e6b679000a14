import { fateIn, focusedField, type TextField } from './fields'
import { fieldTexts, type Text, textOf } from './fieldTexts'
import { isOfWord } from './inputMethod'

/** A PC's scanner gun presses the next key within this time, in ms. Nobody types as fast. */
export const GUN = 30
/**
 * Slow guns, and the scanners of terminals, take as long as a person who types in one go: up to 500 ms a key, and some of
 * their keys are a little late.
 */
export const IN_ONE_GO = 600
/** Nobody types a key and pulls the trigger, or taps something and types on, in so short a time: that key is a late one. */
export const TRIGGER = 150
const scannerPace = () => (window.isPC ? GUN : IN_ONE_GO)
/** Without another key for so long, no gun is typing. */
export const PATIENCE = 2 * GUN

/** A key, the field that it goes to, and what that holds before it. */
export interface Press {
  event: KeyboardEvent
  /** In ms, since the key before. */
  gap: number
  field?: TextField
  before?: Text
  /** Puts back what a keypad made of it. */
  undo?: () => void
}

/** A keypad has used it. A space never is: it is only kept from pressing a button. */
export const isTaken = ({ event }: Press) => event.defaultPrevented && event.key !== ' '

/**
 * The run of keys that were typed in one go, and who has heard of them. On a PC they stand in their field at once, but
 * are told only when it's certain that no gun is typing: so its code is never a price on its way through a field, and no
 * keypad ever gets one. Slower scanners are found out at their Enter, and what their keys have done is taken back.
 */
export function justTyped(
  press: (event: KeyboardEvent) => void,
  /** What whoever gets keys holds now, as a function that puts it back. */
  remember: () => (() => void) | undefined,
  patience: number
) {
  let run: Press[] = []
  const texts = fieldTexts()
  /** Keys that went into no field, and that no keypad has got yet. */
  let keys: KeyboardEvent[] = []
  let timer: ReturnType<typeof setTimeout> | undefined

  /** No gun has typed the keys so far. */
  function tell() {
    clearTimeout(timer)
    const pressed = keys
    keys = []
    texts.tell()
    for (const event of pressed) {
      const key = run.find((one) => one.event === event)
      if (key) key.undo = remember()
      press(event)
    }
  }
  let isTapped = false
  function tap() {
    isTapped = true
    tell()
  }
  /** Nor has a slower scanner: the next key begins a new run. */
  function begin() {
    tell()
    run = []
    texts.forget()
  }
  function tellSoon() {
    clearTimeout(timer)
    timer = setTimeout(tell, patience)
  }

  function onInput(event: Event) {
    const field = event.target as TextField
    if (texts.isTelling()) return
    const { inputType, isComposing } = event as InputEvent
    const isOfRun = inputType === 'insertText' && !isComposing && run.some((one) => one.field === field)
    if (!window.isPC || !isOfRun || fateIn(field) === 'stays') {
      texts.isHeard(field)
      return tell()
    }
    event.stopImmediatePropagation()
    texts.keepBack(field)
    tellSoon()
  }

  /** When keys were pressed: a busy page handles them late, and then many at once. */
  const since = ({ timeStamp }: KeyboardEvent) =>
    run.length ? Math.round(timeStamp) - Math.round(run.at(-1)!.event.timeStamp) : Infinity

  return {
    /** Before anybody else does something with a field's text. */
    listen() {
      document.addEventListener('input', onInput, true)
      for (const name of ['change', 'blur']) document.addEventListener(name, tell, true)
      document.addEventListener('pointerdown', tap, true)
    },
    ignore() {
      tell()
      document.removeEventListener('input', onInput, true)
      for (const name of ['change', 'blur']) document.removeEventListener(name, tell, true)
      document.removeEventListener('pointerdown', tap, true)
    },
    tell,
    run: () => run,
    since,
    begin,
    add(event: KeyboardEvent) {
      const gap = since(event)
      if (run.length && gap > scannerPace()) console.info(`[扫码] 间隔 ${gap} 毫秒，此前 ${run.length} 个按键`)
      const field = focusedField()
      // Who taps another field, or another amount, is a person: no scanner does.
      const isNext = isTapped && (field !== run.at(-1)?.field || (window.isPC && gap > TRIGGER))
      isTapped = false
      // So is who has put a word together, and then pulls the trigger.
      const isWordOver = gap > TRIGGER && run.length > 0 && isOfWord(run.at(-1)!.event)
      if (gap > IN_ONE_GO || isNext || isWordOver) begin()
      // What somebody has typed right before a gun is no part of its code.
      else if (gap > patience) tell()
      // Nor may a screen that is drawn anew lose what a quick person has typed so far.
      else if (gap > GUN) texts.tell()
      if (field) texts.begin(field)
      const added: Press = { event, gap, field, before: field && textOf(field) }
      run.push(added)
      return added
    },
    /** A key that goes into no field. */
    pressed(event: KeyboardEvent) {
      keys.push(event)
      tellSoon()
    },
    /**
     * These keys were a scanner's: fields and amounts are what they were, but for the field that is to hold the code.
     * Returns whether others took a field to hold something else.
     */
    takeBack(scanned: Press[], filled?: string) {
      clearTimeout(timer)
      keys = []
      // A form or popup may have opened in the middle of the code: each puts back what it held.
      for (const { undo } of [...scanned].reverse()) undo?.()
      const before = scanned.flatMap(({ field, before: text }) => (field && text ? { field, text } : [])).reverse()
      const last = before.at(-1)
      if (last && filled !== undefined)
        before.push({ field: last.field, text: { value: filled, selectionStart: null, selectionEnd: null } })
      return texts.putBack(before)
    }
  }
}
