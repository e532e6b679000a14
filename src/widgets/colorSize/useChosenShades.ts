import { computed, ref } from 'vue'
import type { Id } from '@/api/replies'
import { isSameId } from '@/core/base/ids'
import { latest } from '@/core/base/latest'
import { showText, whileBusy } from '@/core/base/messages'
import { findShade, KINDS, MOST, type KindName, type Shade } from './kinds'

/** By id: false for what is stopped for these goods; whether the backend lets it be taken off them. */
type Answers = Record<string, boolean>

/** What a picker starts from, and what it hands over. */
export interface ShadeChoice {
  list: Shade[]
  canHideMap: Answers
  hideCheckCache: Answers
}

/** The goods whose colours or sizes are chosen. */
export interface ShadeOwner {
  state: string
  goodsSn: string
  originalIds: Id[]
}

/**
 * The colours or sizes of one style. What saved goods have had stock in can't be taken off them any more: it is stopped
 * for these goods instead, and at least one stays in use.
 */
export function useChosenShades(name: KindName, owner: () => ShadeOwner) {
  const kind = KINDS[name]
  const chosen = ref<Shade[]>([])
  const canHideMap = ref<Answers>({})
  const hideCheckCache = ref<Answers>({})
  const newest = latest()

  function open({ list, canHideMap: map, hideCheckCache: cache }: ShadeChoice) {
    newest()
    chosen.value = [...list]
    canHideMap.value = { ...map }
    hideCheckCache.value = { ...cache }
  }

  const isEditing = () => owner().state === 'edit' && Boolean(owner().goodsSn)
  const isSaved = ({ id }: Shade) => owner().originalIds.some((one) => isSameId(one, id))
  const isIn = (rows: Shade[], { id }: Shade) => rows.some((row) => isSameId(row.id, id))
  const isChosen = (row: Shade) => isIn(chosen.value, row)
  const isStopped = ({ id }: Shade) => canHideMap.value[id] === false

  /** Under the names that they have by now. */
  const current = computed(() => chosen.value.map((row) => findShade(name, row.id) ?? row))
  const enabled = computed(() => current.value.filter((row) => !isStopped(row)))
  const stopped = computed(() => current.value.filter(isStopped))

  const stop = (rows: Shade[]) => rows.forEach(({ id }) => (canHideMap.value[id] = false))
  const resume = (rows: Shade[]) => rows.forEach(({ id }) => delete canHideMap.value[id])
  function remove(rows: Shade[]) {
    chosen.value = chosen.value.filter((row) => !isIn(rows, row))
    resume(rows)
  }

  function leavesSome(rows: Shade[]) {
    if (enabled.value.some((row) => !isIn(rows, row))) return true
    showText(`商品${kind.word}不能全部停用`)
    return false
  }

  /** Asks what isn't known yet; false when there was no answer, or nobody waits for it any more. */
  async function learn(rows: Shade[]) {
    const unknown = rows.filter(({ id }) => hideCheckCache.value[id] === undefined)
    if (!unknown.length) return true
    const isNewest = newest()
    const asked = unknown.map(({ id, name: itsName }) => ({ id, name: itsName }))
    // 确定 would hand over the choice without this one.
    const asking = whileBusy('请稍等...', () => kind.askHide(owner().goodsSn, asked))
    const reply = await asking.catch((error: unknown) => {
      console.error(`check${name === 'color' ? 'Color' : 'Size'}Hide.ac error:`, error)
    })
    if (!isNewest()) return false
    if (reply?.statusCode !== 1) {
      showText('停用检查失败，请重试')
      return false
    }
    for (const { id } of unknown)
      hideCheckCache.value[id] = reply.answers?.find((answer) => isSameId(answer.id, id))?.canHide !== false
    return true
  }
  const mustStay = ({ id }: Shade) => hideCheckCache.value[id] === false

  async function toggle(row: Shade) {
    if (!isChosen(row)) {
      if (chosen.value.length > MOST) return showText(`选择的${kind.word}过多，请减少勾选的${kind.word}！`)
      resume([row])
      chosen.value = [...chosen.value, row]
    } else if (isStopped(row)) resume([row])
    else if (!isEditing()) remove([row])
    else if (!leavesSome([row])) return
    else if (!isSaved(row)) remove([row])
    else if ((await learn([row])) && leavesSome([row])) {
      if (!mustStay(row)) return remove([row])
      stop([row])
      showText('停用成功')
    }
  }

  /** All that a group shows, in place of what was chosen elsewhere; saved goods keep what they had. */
  function chooseAll(shown: Shade[]) {
    if (shown.length > MOST) return showText(`选择的${kind.word}过多，请减少勾选的${kind.word}！`)
    const kept = isEditing() ? chosen.value.filter((row) => isSaved(row) && !isIn(shown, row)) : []
    chosen.value = [...kept, ...shown]
    resume(shown)
  }

  async function dropAll(shown: Shade[]) {
    const dropped = chosen.value.filter((row) => isIn(shown, row))
    if (!isEditing()) return remove(dropped)
    if (!dropped.length) return
    const inUse = dropped.filter((row) => !isStopped(row))
    const mayGoAll = !inUse.length || leavesSome(inUse)
    remove(dropped.filter((row) => !isSaved(row)))
    if (!mayGoAll) return
    const saved = dropped.filter(isSaved)
    // What is known to be free goes already, whatever becomes of the question about the others.
    const before = saved.filter((row) => isStopped(row) || hideCheckCache.value[row.id] !== undefined)
    const [stays, goes] = [
      before.filter((row) => isStopped(row) || mustStay(row)),
      before.filter((row) => !mustStay(row) && !isStopped(row))
    ]
    stop(stays)
    remove(goes)
    const asked = saved.filter((row) => !isIn(before, row))
    if (asked.length && (await learn(asked)) && leavesSome(asked)) {
      stays.push(...asked.filter(mustStay))
      goes.push(...asked.filter((row) => !mustStay(row)))
      stop(stays)
      remove(goes)
    }
    if (stays.length && goes.length) showText(`部分${kind.word}停用成功`)
    else if (stays.length || goes.length) showText('停用成功')
  }

  return {
    current,
    canHideMap,
    hideCheckCache,
    enabled,
    stopped,
    open,
    isChosen,
    isStopped,
    toggle,
    chooseAll,
    dropAll,
    remove
  }
}
