import { createContext, useCallback, useContext, useEffect, useReducer, useSyncExternalStore } from 'react'
import type { EventManager } from '#common/events.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { ServiceDialogs } from '../service/serviceDialogs.ts'
import type { DialogManager } from './dialogs/dialogs.ts'
import type { PageState } from './state/pageState.ts'
import type { PageTheme } from './theme.ts'

/** What the components of the kit need, on every page. */
export interface KitContext {
  app: { readonly intl: { formatMessage(id: { id: string }, values?: TextValues): string } }
  dialogs: DialogManager
  /** What panels share. */
  state?: PageState
  theme?: PageTheme
}

/** What every component of the editor page may need. */
export interface PageContext extends KitContext {
  app: VelmoraApp
  /** Absent on pages without a server. */
  service?: ServiceDialogs
}

export const AppContext = createContext<KitContext | undefined>(undefined)

export function useKit(): KitContext {
  const kit = useContext(AppContext)
  if (!kit) throw new Error('This component belongs inside a page')
  return kit
}

/** For components of the editor page alone. */
export const usePage = (): PageContext => useKit() as PageContext

type TextValues = Record<string, string | number | boolean>

/** The text of a message identifier in the language of the page. */
export function useText(): (id: string, values?: TextValues) => string {
  const { intl } = useKit().app
  return useCallback((id, values) => intl.formatMessage({ id }, values), [intl])
}

type AnyEvent = Pick<EventManager<any>, 'addEventListener'>

/** Runs the listener while the component is shown. */
export function useEvent<A extends unknown[]>(
  event: EventManager<A> | undefined,
  listener: (...payload: A) => void,
): void {
  useEffect(() => event?.addEventListener(listener), [event, listener])
}

/**
 * A value that changes with an event. Objects of a drawing stay out of the component's state: `read` answers a number,
 * a text or something that stays the same until it changes.
 */
export function useEventValue<T>(event: AnyEvent | undefined, read: () => T): T {
  const subscribe = useCallback((changed: () => void) => event?.addEventListener(changed) ?? (() => undefined), [event])
  return useSyncExternalStore(subscribe, read)
}

/** How often an event has come since the component is shown, for what changes in place. */
export function useEventCount(event: AnyEvent | undefined): number {
  const [count, add] = useReducer((known: number) => known + 1, 0)
  useEffect(() => event?.addEventListener(add), [event])
  return count
}

/** Several events as one, for values that change with any of them. Components keep it between two renderings. */
export const anyOf = (...events: (AnyEvent | undefined)[]): AnyEvent => ({
  addEventListener(listener: (...payload: any[]) => void) {
    const ends = events.map((event) => event?.addEventListener(listener))
    return () => {
      for (const end of ends) end?.()
    }
  },
})

export function useEditor(): VelmoraEditor2d | undefined {
  const { app } = usePage()
  return useEventValue(app.events.activeEditorChanged, () => app.editor)
}
