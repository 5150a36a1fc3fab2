import { createContext, useCallback, useContext, useMemo, useSyncExternalStore } from 'react'
import type { JIGID } from '#viewer3d/model/ids.ts'
import type { ViewerEventName } from '#viewer3d/viewer/events.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'
import type { JigAttr } from '#viewer3d/viewer/frame/baseJig.ts'
import type { Observable } from '#viewer3d/viewer/observable.ts'
import type { GatheredTools } from './features.ts'

export interface ViewerContextValue {
  view: FileView
  tools: GatheredTools
}

export const ViewerContext = createContext<ViewerContextValue | undefined>(undefined)

function useContextValue(): ViewerContextValue {
  const value = useContext(ViewerContext)
  if (!value) throw new Error('This component belongs inside the viewer')
  return value
}

export const useViewer = (): FileView => useContextValue().view
export const useTools = (): GatheredTools => useContextValue().tools

export function useObservable<T>(observable: Observable<T>): T {
  const subscribe = useCallback((changed: () => void) => observable.changed.addEventListener(changed), [observable])
  return useSyncExternalStore(subscribe, () => observable.value)
}

/**
 * What a tool tells its panel, read anew after each of these events and after each change that the panel sends. Gives
 * the values and the function that sends a change.
 */
export function useJigAttr<A extends JigAttr = JigAttr>(
  id: JIGID,
  ...events: ViewerEventName[]
): [attr: A, update: (change: JigAttr) => void] {
  const view = useViewer()
  const names = events.join()
  const readings = useMemo(
    () => readingsOf(view, id, names ? (names.split(',') as ViewerEventName[]) : []),
    [view, id, names],
  )
  const { attr } = useSyncExternalStore(readings.subscribe, readings.read)
  return [attr as A, readings.update]
}

function readingsOf(view: FileView, id: JIGID, events: readonly ViewerEventName[]) {
  const listeners = new Set<() => void>()
  // Tools change their record in place; a copy tells that something is new.
  const readNow = () => ({ attr: { ...view.JigDlgManager.getJigAttr(id) } })
  let reading = readNow()
  const renew = () => {
    reading = readNow()
    for (const listener of listeners) listener()
  }
  return {
    subscribe(listener: () => void) {
      listeners.add(listener)
      const ends = events.map((name) => view.events.on(name, renew as () => void))
      // Something may have happened since the panel was drawn.
      reading = readNow()
      return () => {
        listeners.delete(listener)
        for (const end of ends) end()
      }
    },
    read: () => reading,
    update(change: JigAttr) {
      view.JigDlgManager.updateDlg(id, change)
      renew()
    },
  }
}
