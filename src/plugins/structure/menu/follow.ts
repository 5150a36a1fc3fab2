import { disciplines } from '#common/disciplines.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { layerStandardManager } from '#database/layers/standards.ts'
import type { ActiveCmdSpec, EditorEvents } from '#editor/editor/events.ts'
import { getStructureLayerStandard } from '../settings/settings.ts'

interface StandardEditor {
  readonly drawing: DbDrawing
  readonly events: Pick<EditorEvents, 'activeCmdChanged'>
  getCmd(name: string): { readonly discipline?: string } | undefined
}

/** The drawing's standard may be stored as its identifier alone. What the server has of it serves this window. */
async function complete(drawing: DbDrawing): Promise<void> {
  const { id, items } = getStructureLayerStandard(drawing).properties
  if (!id || items?.length) return
  const found = await layerStandardManager.getLayerStandardById(id)
  const standard = getStructureLayerStandard(drawing)
  // Somebody may have chosen another one meanwhile.
  if (standard.properties.id !== id || !found?.items) return
  const isChanged = standard.isChanged
  standard.updateProperties((draft) => void Object.assign(draft, found, { id }))
  if (!isChanged && standard.id) standard.setAttrsToOrigin()
}

/** When a structure command starts, or another one on behalf of the structure. Neither waits for it. */
export function followStructureStandard(editor: StandardEditor): () => void {
  const { subType } = disciplines.structure
  // Some commands have a kind of their own before the discipline: "continue_structure".
  const isOurs = ({ cmd, subType: kind = '' }: ActiveCmdSpec) =>
    kind.split('_').at(-1) === subType || editor.getCmd(cmd)?.discipline === 'structure'
  return editor.events.activeCmdChanged.addEventListener((spec) => {
    if (!spec || !isOurs(spec)) return
    complete(editor.drawing).catch((error) => console.warn('The standard of the structure has to wait', error))
  })
}
