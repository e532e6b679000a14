import { delay } from 'es-toolkit'
import { computed, h, ref, shallowRef, watch, type Ref } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { recordsIn } from '@/core/base/backend/records'
import type { WorkKey } from '@/core/base/kept/storedKeys'
import { asked, confirmed, isMasked, type Question, showFail, showText, whileBusy } from '@/core/base/messages'
import { skuKey } from '@/core/trade/cart'
import type { PickedGoodsLine } from '@/core/trade/pickedLine'
import type { SkuKey } from '@/core/trade/types'
import { appStore } from '@/core/store'
import { useScanGun } from '@/devices/scanner/receivers'
import { useDraft } from './useDraft'

/** A line of any document about goods: what was picked or scanned, with a key of its own. */
export interface EditorLine extends PickedGoodsLine {
  key: string
}
export const withKey = <Line extends SkuKey>(line: Line) => ({ ...line, key: skuKey(line) })

/** What is told to the goods picker, which has ticks of its own. */
interface Picker {
  toggleSelection(rows: PickedGoodsLine | PickedGoodsLine[], selected?: boolean): void
  clearSelection(): void
  /** Stock has changed. */
  searchGoodsList(): void
  /** It is open, and something is picked: the document may not have it yet. */
  isPicking(): boolean
  /** Gives the document what is picked, and closes; false when that is too much. */
  putAside(): boolean
}

interface Kind<More extends object> {
  visible: Ref<boolean>
  /** 采购单, 盘点单, 调拨单, 退换货单. */
  name: string
  draft: WorkKey
  /** Under which the remote log has what went wrong with the draft. */
  logType?: string
  /** What the draft keeps beside the lines. */
  kept: () => More
  /** A draft is back, whose lines are in the editor already. */
  restored?: (draft: Partial<More>) => void
  /** The editor is on show, with the lines that it begins with. */
  opened?: () => void
  /** The document's lines are gone, booked or not; what comes next is another one. */
  left?: (recordId: string) => void
  /** The lines were cleared: what belonged to them goes too. */
  cleared?: () => void
  /**
   * Resolves once what a code stands for has become a line; with false when it hasn't. Whoever has found it waits for
   * `isMeant`: the pieces before it have their lines by then, and false means that another document has come.
   */
  scanned: (code: string, isMeant: () => Promise<boolean>) => Promise<boolean>
  /** Without one, the sheet around the document gives its own to `picker`. */
  picker?: Readonly<Ref<Picker | null>>
  /** By a way of its own, past `commit`. */
  isBeingSent?: () => boolean
  /** Before the cashier is asked whether to leave: what is on its way to the lines arrives. */
  leaving?: () => Promise<void>
}

/** How long a piece that is known waits for one before it that the backend is still looking for, in ms. */
const PATIENCE = 1000

/**
 * What the editors of documents have in common: lines that come from the goods picker and from scans, a draft that
 * is written as the work goes on, and one way out, which asks once. Lines are replaced, never written to.
 */
export function useEditor<Line extends EditorLine, More extends object>(kind: Kind<More>) {
  const { visible, picker = shallowRef<Picker | null>(null) } = kind
  const lines = shallowRef<Line[]>([])
  const places = computed(() => new Map(lines.value.map(({ key }, place) => [key, place])))
  const find = (sku: SkuKey): Line | undefined => lines.value[places.value.get(skuKey(sku)) ?? -1]
  /** The line that was scanned last; a new record for each scan. */
  const latest = shallowRef({ key: '' })

  const putAt = (place: number, line: Line) => void (lines.value = Object.assign([...lines.value], { [place]: line }))

  // ---- Draft
  const draft = useDraft<Line, More>({
    ...kind,
    lines,
    clear: () => clear(),
    restore(before) {
      const rows = recordsIn<Line>(before.goodsList).filter(({ goodsSn }) => goodsSn)
      lines.value = [...new Map(rows.map((line) => [skuKey(line), withKey(line)])).values()]
      kind.restored?.(before)
    }
  })
  /** What comes next is another document, whether or not anybody wants to know. */
  function leaveDocument() {
    const before = draft.renew()
    kind.left?.(before)
  }
  watch(lines, ({ length }) => length || leaveDocument())
  /** Something has to be chosen first: all that is missing is marked. */
  const isRefused = ref(false)
  let opening = Promise.resolve()
  watch(
    visible,
    (isOpen) => {
      isRefused.value = false
      if (isOpen) opening = draft.open().then(() => void (visible.value && kind.opened?.()))
      else draft.putAside()
    },
    { immediate: true }
  )

  // ---- Scans
  const committing = ref(false)
  const running = new Set<Promise<boolean>>()
  /** Another document is in the editor as soon as this one's lines are gone. */
  const document = shallowRef({})
  const stillThis = () => {
    const own = document.value
    return () => own === document.value
  }
  /** The cashier is asked whether the lines may go: a piece that came now would go with them, unseen. */
  let asksToClear = false
  useScanGun(
    (code) => {
      // While a question stands, nothing is sent yet: its yes would book the document without this piece.
      if (committing.value)
        return showFail(isMasked() ? '正在提交单据，请稍后再扫码' : '单据尚未提交，请先返回单据再扫码')
      if (asksToClear) return showText('请先确认是否清空商品')
      const isSame = stillThis()
      const before = Promise.allSettled(running)
      const isMeant = async () => {
        await Promise.race([before, delay(PATIENCE)])
        return isSame()
      }
      const work = opening.then(() => kind.scanned(code, isMeant)).finally(() => running.delete(work))
      running.add(work)
    },
    () => visible.value,
    // What is scanned while it's sent belongs to no other document.
    { waits: () => (committing.value || asksToClear ? false : undefined) }
  )
  /** Every piece that was scanned has its line; false when one hasn't got any. */
  const allScanned = async (message: string) =>
    !running.size || whileBusy(message, async () => !(await Promise.all(running)).includes(false))

  /** The lines alone. */
  function empty() {
    document.value = {}
    leaveDocument()
    lines.value = []
    picker.value?.clearSelection()
  }
  function clear() {
    empty()
    kind.cleared?.()
  }

  async function clearIfAgreed(question: Question) {
    asksToClear = true
    const isAgreed = await confirmed({ danger: true, holds: stillThis(), ...question }).finally(
      () => (asksToClear = false)
    )
    if (isAgreed) clear()
  }

  /** The document is booked: its lines go with it. */
  function end() {
    clear()
    draft.remove()
    picker.value?.searchGoodsList()
    visible.value = false
  }

  /** The other lines are booked. A piece that is still being looked up belongs to those that stay. */
  function keep(rest: Line[]) {
    draft.renew()
    if (!rest.length && !running.size) return end()
    lines.value = rest
    // What is booked must not come back with the draft.
    if (rest.length) draft.save()
    else draft.remove()
  }

  // ---- The way out
  async function mayLeave(kept: string) {
    if (committing.value || kind.isBeingSent?.()) {
      showText('正在提交单据，请稍候')
      return false
    }
    await opening
    await kind.leaving?.()
    const isPicking = () => Boolean(picker.value?.isPicking())
    if (!lines.value.length && !running.size && !isPicking()) {
      draft.remove()
      return true
    }
    const holds = stillThis()
    const answer = await asked({
      holds,
      title: '温馨提示',
      message: '当前编辑单据未提交，是否确认退出？',
      confirmButtonText: '保存草稿',
      cancelButtonText: '继续退出'
    })
    // Booked, or taken up elsewhere, while this was asked.
    if (!holds()) return !visible.value
    if (answer === 'back') return false
    if (answer === 'no') {
      draft.remove()
      clear()
      return true
    }
    await allScanned('正在保存...')
    // Who is called away in the middle of it finds all of it in the draft.
    if (isPicking() && !picker.value!.putAside()) return false
    if (draft.save()) return true
    showFail(`草稿保存失败，${kept}，请先提交${kind.name}或删减商品后再退出`, 4000)
    return false
  }
  let leaving: Promise<boolean> | undefined
  /** Whichever way the user goes, there is one question. True when the editor has closed. */
  const goOut = (kept: string) =>
    (leaving ??= mayLeave(kept)
      .then((may) => {
        if (may) visible.value = false
        return may
      })
      .finally(() => (leaving = undefined)))
  const leave = () => goOut('当前列表已保留')
  // Whoever has signed out isn't asked any more: the draft is there.
  onBeforeRouteLeave(() => !visible.value || !appStore.state.user.userLoginInfo || goOut('已保留当前列表'))

  return {
    picker,
    lines,
    find,
    latest,
    /** Which document it is, from its beginning to its end: what was sent for it is known by this, and the draft keeps it. */
    recordId: draft.recordId,
    isRefused,
    /** Tells what has to be chosen first. */
    refuse(message: string) {
      isRefused.value = true
      showFail(message)
      return false
    },
    allScanned,
    /** The picker begins with the document's lines, and hands all of them back: what was scanned before has to be there. */
    async mayPick() {
      await opening
      const isSame = stillThis()
      while (running.size) await allScanned('请稍等...')
      return visible.value && isSame()
    },
    empty,
    clear,
    keep,
    /** The lines as the function gives them back. */
    update: (change: (line: Line) => Line) => void (lines.value = lines.value.map(change)),
    /** In the place of the line for the same SKU. A field of a line that has gone may still tell what was typed. */
    put(line: Line) {
      const place = places.value.get(line.key)
      if (place !== undefined) putAt(place, line)
    },
    /** The same, or at the end. */
    putScanned(line: Line) {
      putAt(places.value.get(line.key) ?? lines.value.length, line)
      latest.value = { key: line.key }
    },

    async deleteGoods(line: Line) {
      if (!(await confirmed({ title: '提示', message: '确认删除吗？', danger: true, holds: stillThis() }))) return
      lines.value = lines.value.filter(({ key }) => key !== line.key)
      picker.value?.toggleSelection(line, false)
    },
    clearIfAgreed,
    /** The draft stays. */
    clearGoodsList() {
      const emphasis = h('span', { style: { color: 'var(--danger)' } }, '清空')
      const message = () => h('span', ['是否确认', emphasis, '当前列表商品？'])
      return clearIfAgreed({ title: '提示', message, confirmButtonText: '确认清空' })
    },

    /**
     * Sends the document: what was scanned before is in it, and nothing changes it meanwhile. The work gives true when
     * the document is booked; its lines go with it.
     */
    async commit(work: () => Promise<boolean>) {
      if (committing.value) return
      committing.value = true
      try {
        await opening
        if (!(await allScanned('正在提交...'))) return
        draft.save()
        isRefused.value = !(await work())
        if (!isRefused.value) end()
      } finally {
        committing.value = false
      }
    },
    leave
  }
}
export type Editor<Line extends EditorLine, More extends object> = ReturnType<typeof useEditor<Line, More>>
