import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { initLayerStandard } from '#database/layers/standards.ts'
import type { EditorEvents } from '#editor/editor/events.ts'

interface StandardEditor {
  readonly drawing: DbDrawing
  readonly events: Pick<EditorEvents, 'activeCmdChanged'>
  readonly cachePreCmd?: { cmd: string }
  getCmd(name: string): { readonly discipline?: string } | undefined
}

/** They find the standard themselves. */
const ownWay = new Set(['aLayerManager', 'switchLayerStandard'])

/**
 * A drawing gets its layer standard when a command of buildings first starts, and has the one that somebody gave it since:
 * a colleague, or an undo. Answers the function that ends it.
 */
export function followLayerStandard(editor: StandardEditor): () => void {
  const { drawing, events } = editor
  const { layerStandards } = drawing
  const nameOf = () => drawing.attrs.standardLayer?.id as string | undefined
  let known = nameOf()
  let loading: Promise<void> | undefined
  const load = () => {
    loading ??= initLayerStandard(editor)
      .catch((error) => console.warn('The layer standard has to wait for the connection', error))
      .finally(() => {
        loading = undefined
      })
    return loading
  }
  const ends = [
    events.activeCmdChanged.addEventListener(() => {
      const name = editor.cachePreCmd?.cmd
      if (!name || layerStandards.current || ownWay.has(name)) return
      if (editor.getCmd(name)?.discipline === 'arch') void load()
    }),
    drawing.events.onCompleteCommit.addEventListener(() => {
      const named = nameOf()
      if (named === known) return
      known = named
      if (layerStandards.current?.id === named) return
      layerStandards.current = undefined
      void load()
    }),
  ]
  return () => {
    for (const end of ends) end()
  }
}
