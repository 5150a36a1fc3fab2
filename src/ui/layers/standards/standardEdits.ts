import type { ViewHost } from '#commands/framework/host.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { type LayerStandard, type LayerStandardItem, PermissionType } from '#common/protocol/standards.ts'
import { UserIdentify } from '#common/user.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { layerStandardManager, updateLayerByLayerStandard } from '#database/layers/standards.ts'

/** Whether the user may change the standard. Those that come with the server are nobody's to change. */
export function checkAuthority(
  standard: Pick<LayerStandard, 'type'> | undefined,
  { identify, isSystemAdmin = false }: { identify: UserIdentify; isSystemAdmin?: boolean },
): boolean {
  if (standard?.type === PermissionType.SYSTEM) return isSystemAdmin
  return standard?.type !== PermissionType.COMPANY || identify === UserIdentify.admin
}

/** The list as it can be edited: some old records spell "lineWeight". */
export const itemsOf = ({ items }: Pick<LayerStandard, 'items'>): LayerStandardItem[] =>
  (items ?? []).map((item: LayerStandardItem & { lineWeight?: number }) => {
    const { lineWeight, ...rest } = item
    return { ...rest, lineweight: item.lineweight ?? lineWeight ?? -3 }
  })

/** Stores the list. The layers of a drawing that follows the standard take their new look in one step. */
export async function handleOk(
  drawing: DbDrawing,
  view: ViewHost,
  standard: LayerStandard,
  items: LayerStandardItem[],
): Promise<LayerStandard> {
  const saved = await layerStandardManager.updateLayerStandard(standard.id, items)
  if (layerStandardManager.getDrawingLayerStandard(drawing)?.id !== standard.id) return saved
  layerStandardManager.setCurrentLayerStandard(drawing, saved)
  followStandard(drawing, view)
  return saved
}

function followStandard(drawing: DbDrawing, view: ViewHost): void {
  void commitChanges({ drawing, view }, '', drawing.layers, (transaction) => {
    for (const layer of updateLayerByLayerStandard(drawing)) transaction.updateLayer(layer)
  })
}

/** The drawing follows the standard from now on. */
export function setCurrent(drawing: DbDrawing, view: ViewHost, standard: LayerStandard): void {
  void commitChanges({ drawing, view }, 'setCurrentLayerStandard', [drawing], (transaction) =>
    layerStandardManager.setCurrentLayerStandard(drawing, standard, transaction),
  )
}
