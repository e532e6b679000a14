import { delay, partition } from 'es-toolkit'
import type { ServerReply } from '@/api/replies'
import { outcomeOf } from '@/core/base/backend/answer'
import { isSameId } from '@/core/base/ids'
import { allOnDisk } from '@/core/base/kept/onDisk'
import { openWindows, thisWindow } from '@/core/base/kept/windows'
import { backendReached } from '@/core/session/backendReached'
import { companyId } from '@/core/store/companySettings'
import { currentUserId } from '@/core/store/userSettings'
import type { PhonePayment, Refusal } from './phonePayment'
import { confirmed, showAlert, whileBusy } from '@/core/base/messages'
import { adopt, endUnheard, finish, forget, isPaidFor, know } from './sentEnds'
import { addKind, isKnown, kindOf, lostText, momentOf, otherQuestion, ownQuestion, type SentKind } from './sentKinds'
import { isOnDevice, type Sent, sentNotes } from './sentNotes'
import { PHONE_REFUSED, readTrade, type TradeEnd, watchTrade } from './trade'
import { askInTurn } from './tradeQuestions'
import { newRecordId } from '@/core/base/recordId'

/*
 * Whatever moves money or goods is noted before it is sent, and the note stays until its end is known.
 *
 *   what happens                         the note                        the cashier sees
 *   booked, or the phone has paid        ends                            what follows: a ticket, a new balance
 *   refused, or the phone can't pay      ends                            why
 *   done without money: 挂单              ends                            that it is done
 *   the customer has to confirm          stays, and is watched           how long they still have
 *   no answer                            stays                           that it may be booked: look first
 *   its own record is sent again         ends with a yes; a payment      what was sent, and when; nothing if it turns out
 *                                        code's is only agreed to        to be booked: then this isn't sent
 *   another record about the same is     stays; one yes holds for all    the earlier one, which may be this customer's own
 *   its record was paid in another way   ends; a phone's is watched      what may have come twice, and what to give back
 *   its pieces with tags have gone       stays until that is answered    whether it was booked: see sentTags.ts
 *   a day goes by                        ends, unless its record is
 *                                        still on this device
 *
 * What a note is marked with, and who is asked about it from then on:
 *
 *               means                                              its own record    others about the same
 *   isLost      no answer to its request will come                 asks              ask
 *   isAgreed    its record is sent again: somebody has looked      doesn't ask       don't ask
 *   isPassed    another has gone on: it was another customer's     asks              don't ask
 *   paidBy      its record is paid for; it may bring money twice   is over           don't ask
 */

/** What is about to be sent: the record, and what else it concerns. */
export interface Matter extends Pick<Sent, 'recordId' | 'about'> {
  /** What the screen can find out by itself, before the cashier is asked. False: it can't go on, which is said. */
  look?(): Promise<boolean>
  /** The record is still on the screen. What is asked about it goes when this changes. */
  holds?(): boolean
}

/** What the till knows before it sends. */
export type Given<Note extends Sent> = Omit<Note, 'id' | 'kind' | 'companyId' | 'userId' | 'window' | 'time'>

/** What an answer says, and what is known since. */
export interface Reading<Note extends Sent> {
  /** done: without money, so nothing follows. waiting: the customer has to confirm on the phone. */
  end: 'booked' | 'waiting' | 'refused' | 'done'
  known?: Partial<Note>
}
type Read<Note extends Sent, Reply> = (reply: Reply, note: Note) => Reading<Note>
/** What has become of it. Without an answer that says so there is only a message. */
export type Sending<Note extends Sent, Reply> =
  | { end: Reading<Note>['end']; note: Note; reply: Reply }
  | { end: 'unknown'; note: Note; message: string }

/** Whoever has sent it, unless they have signed out meanwhile. */
function tellUser({ userId }: Sent, ...alert: Parameters<typeof showAlert>) {
  if (isSameId(userId, currentUserId())) showAlert(...alert)
}

type End = TradeEnd | 'waiting' | undefined
const isPaid = (end: End) => end !== 'waiting' && end?.kind === 'paid'
const isOver = (end: End) => Boolean(end && end !== 'waiting' && end.kind !== 'paid' && !end.mayStillBePaid)

const DAY = 24 * 3600_000
/** A customer who hasn't confirmed by now won't: nobody else has to wait for them. */
const YOUNG = 5 * 60_000
/** So long somebody waits for what the backend knows, in ms. */
const PATIENCE = 5000
const age = ({ time }: Sent) => Date.now() - time

async function endOf(note: Sent): Promise<End> {
  const { askTrade, endOf: endOfDocument } = kindOf(note)
  const { tradeSn } = note
  if (!tradeSn || !askTrade) return endOfDocument?.(note)
  return readTrade(await askInTurn(tradeSn, askTrade))
}

function take(note: Sent, end: End, isAsked = false) {
  if (isPaid(end)) finish(note, { isAsked, isFromDocument: !note.tradeSn })
  else if (isOver(end) || (age(note) > DAY && !isOnDevice(note.recordId))) forget(note)
}

/** What is known by now; what comes later counts all the same. */
function askBriefly(note: Sent): Promise<End> {
  let isLate = false
  const answer = endOf(note).catch(() => undefined)
  void answer.then((end) => isLate && take(note, end))
  const late = delay(PATIENCE).then(() => void (isLate = true))
  return Promise.race([answer, late]) as Promise<End>
}

/** Notes that are being asked about, by the window that does it. */
const followed = new Map<string, string>()
async function follow(note: Sent) {
  if (followed.get(note.id) === thisWindow()) return
  if (note.paidBy && note.isLost) return endUnheard(note, note.paidBy)
  const own = thisWindow()
  followed.set(note.id, own)
  let end = await endOf(note).catch(() => undefined)
  const { tradeSn } = note
  const ask = kindOf(note).askTrade
  const wait = Math.floor((YOUNG - age(note)) / 1000)
  if (tradeSn && ask && !isPaid(end) && !isOver(end) && own === thisWindow() && wait > 0)
    end = await watchTrade({ tradeSn, ask, wait })
  // The network may stay away for longer than any customer can confirm.
  const mayBeKnown = tradeSn ? ask : kindOf(note).endOf
  if (mayBeKnown && (!end || (end !== 'waiting' && end.kind === 'unheard'))) {
    await backendReached()
    if (own === thisWindow()) end = await endOf(note).catch(() => undefined)
  }
  followed.delete(note.id)
  take(note, end)
}

const ofCompany = () => sentNotes.all().filter((note) => isKnown(note) && isSameId(note.companyId, companyId()))

/** This window sees to it. */
const isOurs = ({ window }: Sent) => window === thisWindow()
/** Somebody has answered for it: no other record has to wait for it any more. */
const isAnswered = ({ isAgreed, isPassed, paidBy }: Sent) => Boolean(isAgreed || isPassed || paidBy)

/** The list of what was sent, for one kind of record. */
export function sentList<Note extends Sent>(kind: Note['kind'], behaviour: SentKind<Note>) {
  addKind(kind, behaviour)
  /** Records that something was sent for since the page was opened. */
  const sentRecords = new Set<string>()
  const notes = () => ofCompany().filter((note): note is Note => note.kind === kind)
  const of = (recordId: string) => notes().filter((note) => note.recordId === recordId)

  /** Before it is sent: neither a reload nor a power cut must forget it. */
  function begin(given: Given<Note>): Note {
    const whose = { companyId: companyId(), userId: currentUserId(), window: thisWindow() }
    const note = { ...given, ...whose, id: newRecordId(), kind, time: Date.now() } as Note
    sentNotes.put(note)
    sentRecords.add(note.recordId)
    return note
  }

  async function exchange<Reply extends ServerReply>(
    given: Given<Note>,
    request: () => Promise<Reply>,
    read: Read<Note, Reply>
  ): Promise<Sending<Note, Reply>> {
    const begun = begin(given)
    await allOnDisk()
    const { reply, words } = await outcomeOf(request())
    const { end, known = {} } = reply ? read(reply, begun) : { end: undefined }
    const note = know(begun, known)
    if (!reply || !end || (end === 'waiting' && !note.tradeSn)) {
      const lost = know(note, { isLost: true, words } as Partial<Note>)
      if (lost.paidBy) endUnheard(lost, lost.paidBy)
      behaviour.unanswered?.(lost)
      return { end: 'unknown', note: lost, message: lostText(lost) }
    }
    if (end === 'refused' || end === 'done') forget(note)
    return { end, note, reply }
  }

  /** Whoever goes on with this very record has looked; a phone may pay all the same. */
  const agree = (note: Note) => {
    if (!note.isByPhone) return forget(note)
    const agreed = know(note, { isAgreed: true } as Partial<Note>)
    if (note.tradeSn) void follow(agreed)
  }

  /** Who is in the way: others about the same that nobody has answered for, unless they are too old to matter. */
  async function othersInTheWay({ recordId, about }: Matter) {
    const isOpen = await openWindows()
    const others = notes()
      .filter((note) => note.recordId !== recordId && note.about.some((what) => about.includes(what)))
      .map((note) => (isOurs(note) || !isOpen(note.window) ? (adopt(note) as Note) : note))
    const [inTheWay, past] = partition(
      others.filter((note) => isOurs(note) || note.isLost),
      (note) => !isAnswered(note) && age(note) < (note.isByPhone ? YOUNG : DAY)
    )
    for (const note of past) if (isOurs(note)) void follow(note)
    return inTheWay
  }

  /** What the backend knows of them by now. */
  async function askBackend(asked: Note[], { recordId }: Matter) {
    const ends = new Map<string, End>()
    const askAll = () => Promise.all(asked.map(async (note) => ends.set(note.id, await askBriefly(note))))
    if (asked.length) await whileBusy('请稍等...', askAll)
    for (const note of asked) take(note, ends.get(note.id), note.recordId !== recordId)
    return ends
  }

  /** What the cashier says to all whose end is still open. Each question goes when its payment ends meanwhile. */
  async function cashierAgrees(
    { recordId, look = async () => true, holds = () => true }: Matter,
    others: Note[],
    ends: Map<string, End>
  ) {
    const isTimedOut = (note: Note) => ends.get(note.id) === 'waiting' && age(note) > (behaviour.patience ?? Infinity)
    const isOpen = ({ id }: Note) => {
      const now = sentNotes.get(id)
      return Boolean(now && !now.paidBy)
    }
    const again = of(recordId).filter((note) => !note.isAgreed && isOpen(note) && !isTimedOut(note))
    const isBooked = (note: Sent) => isPaid(ends.get(note.id)) || isPaidFor(note.recordId)
    const earlier = () => others.filter((note) => isBooked(note) || (isOpen(note) && !isTimedOut(note)))
    if ((again.length || earlier().length) && !(await look())) return false

    for (const note of again) {
      const isAsked = () => holds() && isOpen(note)
      if (isAsked() && !(await confirmed({ ...ownQuestion(note), holds: isAsked })) && isAsked()) return false
      if (!holds()) return false
      if (isOpen(note)) agree(note)
    }
    const wordsNow = () => (holds() && earlier().length ? otherQuestion(earlier(), isBooked) : undefined)
    for (let question = wordsNow(); question; question = wordsNow()) {
      const { message } = question
      const isAsked = () => wordsNow()?.message === message
      if (await confirmed({ ...question, holds: isAsked })) break
      if (isAsked()) return false
    }
    if (!holds()) return false
    for (const note of earlier().filter(isOpen)) know(note, { isPassed: true } as Partial<Note>)
    // A payment's minute may be over, but not what its customer can do: it's told if a phone pays besides this one.
    for (const note of [...of(recordId), ...earlier()]) if (note.tradeSn && isOurs(note)) void follow(note)
    return true
  }

  return {
    all: notes,
    of,
    /** Whatever has become of it: once its goods are gone, the next ones belong to another record. */
    wasSent: (recordId: string) => sentRecords.has(recordId) || of(recordId).length > 0,
    know,
    forget,
    agree,
    /** A sale or return is on this window's screen again: nobody else follows what was sent for it. */
    adopt(recordId: string) {
      for (const note of of(recordId)) void follow(adopt(note))
    },

    /** Sends it, and sees to its note. That nobody knows its end is told here; `looks`: whoever has read that. */
    async send<Reply extends ServerReply>(
      given: Given<Note>,
      request: () => Promise<Reply>,
      read: Read<Note, Reply>,
      looks?: () => void
    ) {
      const sent = await exchange(given, request, read)
      if (sent.end === 'booked') finish(sent.note)
      if (sent.end === 'unknown' && !sent.note.paidBy) tellUser(sent.note, sent.message, looks)
      return sent
    },

    /** The same with the customer's payment code. Resolves as soon as the cashier can go on. */
    payByPhone<Reply extends ServerReply>(
      phone: PhonePayment,
      given: Given<Note>,
      request: () => Promise<Reply>,
      read: Read<Note, Reply>,
      refused: (reply: Reply, note: Note) => Refusal | Promise<Refusal> = ({ content }) => ({ message: content })
    ) {
      let note: Note
      return phone.pay({
        async send() {
          const sent = await exchange({ ...given, isByPhone: true }, request, read)
          note = sent.note
          if (sent.end === 'unknown') return { kind: 'unknown', message: sent.message }
          if (sent.end === 'booked') return { kind: 'paid' }
          if (sent.end === 'waiting') return { kind: 'waiting', tradeSn: note.tradeSn! }
          const { message, ...more } = await refused(sent.reply, note)
          return { kind: 'refused', message: message || PHONE_REFUSED, ...more }
        },
        ask: async (tradeSn, extra) => behaviour.askTrade?.(tradeSn, extra),
        paid: () => finish(note),
        stillOpen: () => void follow(note),
        givenUp: () => forget(note)
      })
    },

    /** False when this record is paid already, or may be and the cashier wants to look first. */
    async mayBeSent(matter: Matter) {
      const others = await othersInTheWay(matter)
      const own = of(matter.recordId).map((note) => adopt(note) as Note)
      const ends = await askBackend([...own, ...others.filter(isOurs)], matter)
      const paid = own.find(({ id }) => isPaid(ends.get(id)))
      if (paid) showAlert(`${momentOf(paid)}已成功，无需重复${behaviour.words(paid).act}。`)
      // The record may be paid while the cashier is asked.
      return !paid && (await cashierAgrees(matter, others, ends)) && !isPaidFor(matter.recordId)
    }
  }
}

/**
 * After a sign-in or a reload: what a window that is gone has left open is asked about, and followed as long as a
 * customer may be confirming it. The rest waits for its sale, return or member.
 */
export async function followSent() {
  const isOpen = await openWindows()
  const left = ofCompany().filter(({ window }) => !isOpen(window))
  await Promise.all(left.map(adopt).map(follow))
}
