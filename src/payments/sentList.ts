import { pickBy } from 'es-toolkit'
import { isSameId } from '@/core/base/ids'
import { confirmed, type Question, showAlert, whileBusy } from '@/core/base/messages'
import { dayjs } from '@/core/base/time'
import { companyId } from '@/core/store/companySettings'
import { currentUserId } from '@/core/store/userSettings'
import { newRecordId } from '@/core/base/recordId'
import { type Receipt, type Sent, sentNotes } from './sentNotes'
import { readTrade, type TradeAnswer, type TradeEnd, watchTrade } from './trade'
import { openWindows, thisWindow } from '@/core/base/windows'

/** What is about to be sent: the record, and what else it concerns. */
export interface Matter extends Pick<Sent, 'record' | 'about'> {
  /** What the screen can find out by itself, before the cashier is asked. False: it can't go on, which is said. */
  look?(): Promise<boolean>
}

/** What the till knows from the start. */
type Given<Note extends Sent> = Omit<Note, 'id' | 'kind' | 'companyId' | 'userId' | 'window' | 'time'>

/** What was noted at a time of its own. */
export type Older<Note extends Sent> = Given<Note> & Pick<Sent, 'time'>

/** Where sales, returns, recharges and stock documents differ. */
export interface SentKind<Note extends Sent> {
  /** What is done with it: 收款, 充值. */
  word: string
  /** 收银, 退款, 充值: what the cashier looks for among the documents. */
  nameOf(note: Note): string
  /** The customer gets money; otherwise they pay it. */
  isPaidOut?(note: Note): boolean
  askTrade(tradeSn: string): Promise<TradeAnswer>
  /** Without a trade, as far as the backend can tell; nothing when it can't. */
  endOf?(note: Note): Promise<TradeEnd | undefined>
  /** What follows from the note, whatever is at the till by now. isAsked: `other` tells of it. */
  paid(note: Note, isAsked: boolean): void
  /** Asked before the same is sent again while nobody knows whether it was booked. Nothing: it needn't be asked. */
  question(note: Note, end: 'waiting' | TradeEnd | undefined): Question | undefined
  /** Another record of the same goods, sale or member turns out to be booked: may the one on screen go on? */
  other(note: Note, receipt: string): Question
  /** What versions before this list had noted for the user in places of their own: it becomes part of it, once. */
  takeOver?(): Older<Note>[]
}

const kinds = new Map<string, SentKind<Sent>>()
/** Records that are paid for, and by what. */
const paidRecords = new Map<string, Receipt>()
const ended = new Set<string>()
/** Records that something was sent for since the page was opened. */
const sentRecords = new Set<string>()

/** Day, time, name and amount, for whoever has to find it among the documents. */
export const momentOf = (note: Sent) =>
  `${dayjs(note.time).format('M月D日 HH:mm')} ${kinds.get(note.kind)!.nameOf(note)}${note.amount && `￥${note.amount}`}`
const receiptOf = (note: Sent): Receipt => ({ moment: momentOf(note), ordersSn: note.ordersSn })
const named = ({ moment, ordersSn }: Receipt) => (ordersSn ? `${moment}（单据${ordersSn}）` : moment)

/** What is done about money that has moved twice. */
const setRight = (note: Sent) => `向顾客${kinds.get(note.kind)!.isPaidOut?.(note) ? '收回' : '退还'}￥${note.amount}`

/** Money that came twice for one thing. */
function tellSurplus(note: Sent, first: Receipt) {
  const second = receiptOf(note)
  const isOther = second.ordersSn && second.ordersSn !== first.ordersSn
  showAlert(
    `同一笔款项重复收到：${named(first)}、${named(second)}。请核对后${setRight(note)}` +
      (isOther ? `，并撤销单据${second.ordersSn}。` : '。')
  )
}

/** Paid for, while nobody has heard what became of another attempt: its money may be there as well. */
function tellOpen(others: Sent[], receipt: Receipt) {
  const [open] = others.filter(({ tradeSn, isAgreed, isHeld }) => !tradeSn && !isAgreed && !isHeld)
  if (open)
    showAlert(
      `同一笔款项可能重复收到：${named(receipt)}已入账，${momentOf(open)}没有收到结果。请核对，如两笔都已入账，请${setRight(open)}。`
    )
}

/** What was sent ends once, whoever hears of it first: the one who waits, the next try, another window. */
function finish(note: Sent, { isAsked = false, isFromDocument = false } = {}) {
  const held = sentNotes.get(note.id)
  // It's another window's by now, or has ended there.
  if (ended.has(note.id) || (held?.window ?? note.window) !== thisWindow()) return
  ended.add(note.id)
  sentNotes.drop(note.id)
  const now = { ...note, ...held }
  const first = held?.paidBy ?? paidRecords.get(note.record)
  // A document that is paid doesn't say by which of its payments.
  const isOpenWhich = first?.ordersSn === now.ordersSn && (isFromDocument || first?.isFromDocument)
  if (first && !isOpenWhich) return tellSurplus(now, first)
  if (first && isFromDocument) return
  const receipt = { ...receiptOf(now), isFromDocument }
  paidRecords.set(note.record, receipt)
  const others = sentNotes.all().filter(({ record }) => record === note.record)
  for (const other of others) sentNotes.put({ ...other, paidBy: receipt })
  if (first) return
  kinds.get(note.kind)!.paid(now, isAsked)
  tellOpen(others, receipt)
}

/** It wasn't booked, and won't be. */
const forget = ({ id }: Sent) => sentNotes.drop(id)

/** What has become known since. */
function know<Note extends Sent>(note: Note, facts: Partial<Note>): Note {
  const learnt = pickBy(facts as object, (fact) => fact !== undefined)
  const now = { ...note, ...(sentNotes.get(note.id) as Partial<Note> | undefined), ...learnt }
  if (!ended.has(note.id)) sentNotes.put(now)
  return now
}

/** Whoever has sent it, unless they have signed out meanwhile. */
export function tellUser({ userId }: Sent, ...alert: Parameters<typeof showAlert>) {
  if (isSameId(userId, currentUserId())) showAlert(...alert)
}

const adopt = (note: Sent) => know(note, { window: thisWindow() })

type End = TradeEnd | 'waiting' | undefined
const isPaid = (end: End) => end !== 'waiting' && end?.kind === 'paid'
const DAY = 24 * 3600_000

/** It won't be paid. What somebody has looked into, or has paid otherwise, isn't asked about for ever. */
function isOver({ time, isAgreed, paidBy }: Sent, end: End) {
  if (isPaid(end)) return false
  if (Date.now() - time > DAY && (isAgreed || (paidBy && end))) return true
  return Boolean(end && end !== 'waiting' && !end.mayStillBePaid)
}

const endOf = async (note: Sent): Promise<End> => {
  const { askTrade, endOf: endOfDocument } = kinds.get(note.kind)!
  return note.tradeSn ? readTrade(await askTrade(note.tradeSn)) : endOfDocument?.(note)
}

/** Its record is paid for; only by phone could more money come. */
function isSettled(note: Sent) {
  if (!note.paidBy || note.tradeSn) return false
  forget(note)
  return true
}

/** Nobody follows them: their windows are long gone. */
function takeOver() {
  for (const [kind, behaviour] of kinds)
    for (const older of behaviour.takeOver?.() ?? [])
      sentNotes.put({ ...older, id: newRecordId(), kind, companyId: companyId(), userId: currentUserId(), window: '' })
}

const own = () => sentNotes.all().filter((note) => kinds.has(note.kind) && isSameId(note.companyId, companyId()))

/** The list of what was sent, for one kind of record. */
export function sentList<Note extends Sent>(kind: Note['kind'], behaviour: SentKind<Note>) {
  kinds.set(kind, behaviour as unknown as SentKind<Sent>)
  const notes = () => own().filter((note): note is Note => note.kind === kind)
  const of = (record: string) => notes().filter((note) => note.record === record)

  /** What is known to be paid, or may be, of the same record and of others about the same. */
  async function concerning({ record, about }: Matter) {
    takeOver()
    const isOpen = await openWindows()
    const isFree = ({ window }: Note) => window === thisWindow() || !isOpen(window)
    return notes().filter(
      (note) => note.record === record || (isFree(note) && note.about.some((what) => about.includes(what)))
    )
  }

  /** Whoever agrees has looked; what can be asked about may still turn out to be paid. */
  const agree = (note: Note) =>
    void (note.tradeSn || note.ordersSn ? know(note, { isAgreed: true } as Partial<Note>) : forget(note))

  async function mayFollow(note: Note, { record, look = async () => true }: Matter): Promise<boolean> {
    if (isSettled(note)) return true
    adopt(note)
    const end = await whileBusy('请稍等...', () => endOf(note))
    const isSame = note.record === record
    if (isPaid(end)) {
      finish(note, { isAsked: !isSame, isFromDocument: !note.tradeSn })
      if (isSame) showAlert(`上一次${behaviour.word}￥${note.amount}已成功，无需重复${behaviour.word}。`)
      if (isSame) return false
      return (Boolean(note.paidBy) || (await confirmed(behaviour.other(note, named(receiptOf(note)))))) && look()
    }
    if (isOver(note, end)) forget(note)
    else if (!note.isAgreed && !note.paidBy) {
      if (!(await look())) return false
      const question = behaviour.question(note, end)
      if (question && !(await confirmed(question))) return false
      agree(note)
    }
    return true
  }

  return {
    all: notes,
    of,
    /** Before it is sent: a reload must not forget it. */
    begin(given: Given<Note>): Note {
      const note = {
        ...given,
        id: newRecordId(),
        kind,
        companyId: companyId(),
        userId: currentUserId(),
        window: thisWindow(),
        time: Date.now()
      } as Note
      sentNotes.put(note)
      sentRecords.add(note.record)
      return note
    },
    /** Whatever has become of it: once its goods are gone, the next ones belong to another record. */
    wasSent: (record: string) => sentRecords.has(record) || of(record).length > 0,
    know,
    forget,
    agree,
    /** Its sale or return is on this window's screen again: nobody else follows what was sent for it. */
    adopt: (record: string) => of(record).forEach(adopt),
    finish: (note: Note) => finish(note),
    /** Nobody knows whether it was booked. What the cashier is to be told: what the backend said instead stands first. */
    unanswered(note: Note, text: string, words?: string) {
      know(note, { words } as Partial<Note>)
      return words ? `${words}\n${text}` : text
    },
    /** False when this record is paid already, or may be and the cashier wants to look first. */
    async mayBeSent(matter: Matter) {
      for (const { id } of await concerning(matter)) {
        // It may have ended while another was asked about.
        const note = sentNotes.get(id) as Note | undefined
        if (note && !(await mayFollow(note, matter))) return false
      }
      // It may have been paid while the cashier was asked.
      return !paidRecords.has(matter.record)
    }
  }
}

/**
 * After a sign-in or a reload: what a window that is gone has left open is asked about, and followed as long as a
 * customer may be confirming it. The rest waits for its sale, return or member.
 */
export async function followSent() {
  takeOver()
  const isOpen = await openWindows()
  const left = own().filter((note) => !isOpen(note.window) && !isSettled(note))
  await Promise.all(left.map(adopt).map(follow))
}

/** A customer who hasn't confirmed by now won't. */
const YOUNG = 5 * 60_000

async function follow(note: Sent) {
  const kind = kinds.get(note.kind)!
  let end = await endOf(note).catch(() => undefined)
  if (end === 'waiting' && Date.now() - note.time < YOUNG) end = await watchTrade(() => kind.askTrade(note.tradeSn!))
  if (isPaid(end)) finish(note, { isFromDocument: !note.tradeSn })
  else if (isOver(note, end)) forget(note)
}
