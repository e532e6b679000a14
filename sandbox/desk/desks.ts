import type { IncomingMessage, ServerResponse } from 'node:http'
import { readBody, sendJson, sendText, type Call } from '../http.ts'
import { readLabels } from '../printers/labelPaper.ts'
import { startPrintService } from '../printers/service.ts'
import { readTicket } from '../printers/ticketPaper.ts'
import { type AssistantMood, type ReaderTag, type RfidAssistant, startRfidAssistant } from '../rfid/assistant.ts'
import { fillBasket } from '../rfid/basket.ts'
import { refuse } from '../refusal.ts'
import { useMembersPhone } from '../shop/balancePasswords.ts'
import { joinByCode } from '../shop/members.ts'
import type { Shop } from '../shop/types.ts'
import { endTrouble, makeTrouble, type Trouble } from '../trouble.ts'
import { moods, type DeskState, type Moods } from './devices.ts'

const KEPT = 40

type PrintService = Awaited<ReturnType<typeof startPrintService>>

/** What stands around the till of one browser profile: printers and their paper, the drawer, the scanner. */
function newDesk(service: PrintService, assistant: RfidAssistant, [shop]: Shop[]) {
  const state = { moods: moods(), papers: [] as DeskState['papers'], drawerOpened: [] as number[] }
  const pictures = new Map<number, string>()
  /** What the tablet's host keeps over a restart. */
  const memory: Record<string, string> = {}
  const windows = new Set<ServerResponse>()
  let lastPaper = 0
  let basket: ReaderTag[] = []

  const tell = (event: string, data: unknown, to: Iterable<ServerResponse> = windows) => {
    for (const window of to) window.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`)
  }
  /** What is done to a till that doesn't listen yet: a busy machine shows a page long before its line to the desk stands. */
  const untold: [event: string, data: unknown][] = []
  const tellOnce = (event: string, data: unknown) =>
    windows.size ? tell(event, data) : void untold.push([event, data])
  const tellState = (to?: Iterable<ServerResponse>) =>
    tell(
      'state',
      {
        ...state,
        printService: { port: service.port(), isMute: service.isMute(), ports: service.ports },
        assistant: assistant.state()
      },
      to
    )

  return {
    moods: state.moods,
    tellState,
    pictureOf: (id: number) => pictures.get(id) ?? refuse('没有这张纸'),
    /** The app's pages and the desk hear of everything that happens. */
    open(window: ServerResponse) {
      window.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' })
      windows.add(window)
      window.on('close', () => windows.delete(window))
      tellState([window])
      for (const [event, data] of untold.splice(0)) tell(event, data, [window])
    },
    actions: {
      scan: ({ code }: { code: string }) => tellOnce('scan', code),
      pressBack: () => tellOnce('back', null),
      switch: (changed: Partial<Moods>) => void Object.assign(state.moods, changed),
      /** To another port, or off. */
      movePrintService: ({ port }: { port?: number }) => (port ? service.start(port) : service.stop()),
      /** The print service still takes connections, and says nothing. */
      mutePrintService: () => service.mute(),
      turnAssistant: ({ mood }: { mood: AssistantMood }) => assistant.turn(mood),
      /** On the reader: a new basket, the same once more, or nothing. */
      putBasket({ which, size }: { which: 'new' | 'same' | 'none'; size?: number }) {
        if (which === 'new') basket = fillBasket(shop!, size)
        assistant.put(which === 'none' ? [] : basket)
      },
      openDrawer: () => void state.drawerOpened.unshift(Date.now()),
      print({ printer, content }: { printer: string; content: string }) {
        const { text, picture } = content.startsWith('SIZE')
          ? readLabels(content)
          : readTicket(Buffer.from(content, 'base64'))
        const id = ++lastPaper
        state.papers = [{ id, printer, time: Date.now(), text }, ...state.papers].slice(0, KEPT)
        pictures.set(id, picture)
        pictures.delete(id - KEPT)
      },
      remember: ({ key, value }: { key: string; value?: string }) => {
        if (value === undefined) delete memory[key]
        else memory[key] = value
      },
      recall: ({ key }: { key: string }) => memory[key] ?? ''
    }
  }
}
type Desk = ReturnType<typeof newDesk>
export type DeskActions = Desk['actions']

type Profile = Pick<Call, 'companies'>

/** What customers do, and what goes wrong on the way to the backend: for people who try the till, and for tests. */
const happenings = {
  trouble: (companies: Shop[], trouble: Trouble) => makeTrouble(companies, trouble),
  endTrouble,
  /** Somebody becomes a member by the code. */
  join: ([shop]: Shop[], { clientName, cellphone }: Record<string, string>) => joinByCode(shop!, clientName, cellphone),
  /** The member has opened the QR code's page, or typed the password there. */
  membersPhone: ([shop]: Shop[], { status }: { status: 'wait_verify' | 'verify_pass' }) =>
    useMembersPhone(shop!, status)
}

/** What the renderer has made, and for whom: the PC's print service is told nothing but the content. */
const rendered = new Map<string, Profile>()
export const noteRendered = ({ companies }: Profile, content: string) => void rendered.set(content, { companies })

/** The shop's codes to scan, by goods. */
const codesOf = ({ goods }: Shop) =>
  goods.map(({ name, goodsSn, barCode, skus }) => ({
    name,
    goodsSn,
    barCode,
    skus: skus.map(({ colorName, sizeName, skuBarCode }) => ({ name: `${colorName} ${sizeName}`, code: skuBarCode }))
  }))

/** A desk for every profile, and one print service and one tag reader for the PC. */
export async function openDesks(ports: number[], rfidPorts: Parameters<typeof startRfidAssistant>[0]) {
  const desks = new WeakMap<Shop[], Desk>()
  const assistant = await startRfidAssistant(rfidPorts)
  const service = await startPrintService(ports, ({ printerName, content }) => {
    const profile = rendered.get(content)
    if (!profile) return false
    const desk = deskOf(profile)
    desk.actions.print({ printer: printerName, content })
    desk.tellState()
    return desk.moods.pcPrinter === 'vanishes' ? 'vanishes' : true
  })
  function deskOf({ companies }: Profile) {
    const desk = desks.get(companies) ?? newDesk(service, assistant, companies)
    desks.set(companies, desk)
    return desk
  }

  /** What follows /sandbox/desk/ in the address. */
  async function answer(
    request: IncomingMessage,
    response: ServerResponse,
    path: string,
    visitor: Pick<Call, 'shop' | 'companies'>
  ) {
    const desk = deskOf(visitor)
    if (path === 'events') return desk.open(response)
    if (path === 'codes') return sendJson(response, codesOf(visitor.shop))
    if (path.endsWith('.svg')) return sendText(response, path, desk.pictureOf(parseInt(path)))
    const body = (await readBody(request)) as never
    const happening = happenings[path as keyof typeof happenings]
    if (happening) return sendJson(response, happening(visitor.companies, body) ?? null)
    const action = desk.actions[path as keyof DeskActions] ?? refuse(`没有这个操作：${path}`)
    const answered = await action(body)
    desk.tellState()
    sendJson(response, answered ?? null)
  }
  const close = () => Promise.all([service.stop(), assistant.stop()])
  return { answer, printPort: service.port, rfidPorts: assistant.ports, close }
}
