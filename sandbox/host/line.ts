/*
 * Links a page with its desk in both directions: events come in as JSON over one stream, which
 * opens when the module loads and is shared by its listeners, and actions go out as POST requests
 * whose JSON reply is returned.
 */
import type { DeskActions } from '../desk/desks.ts'
import type { DeskState } from '../desk/devices.ts'

/* The line between a page and the desk of its shop. */

const events = new EventSource('/sandbox/desk/events')

interface DeskEvents {
  state: DeskState
  scan: string
  back: null
}
export const onDesk = <K extends keyof DeskEvents>(event: K, listener: (data: DeskEvents[K]) => void) =>
  events.addEventListener(event, ({ data }) => listener(JSON.parse(data)))

export async function tellDesk<K extends keyof DeskActions>(
  action: K,
  body: Parameters<DeskActions[K]>[0] | object = {}
) {
  const reply = await fetch(`/sandbox/desk/${action}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body)
  })
  return (await reply.json()) as ReturnType<DeskActions[K]>
}
