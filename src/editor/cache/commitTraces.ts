import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import { DbEntity } from '#database/core/objects/entity.ts'

/** Changes of these can't be seen in the model. */
const unseen = new Set<string>([
  ObjectNameEnum.Layout,
  ObjectNameEnum.Viewport,
  ObjectNameEnum.Group,
  ObjectNameEnum.Ucs,
  ObjectNameEnum.PlotSetting,
])

/** One by one more would keep the page from everything else, the answer of the server among it. */
const MAX_FOLLOWED = 2000

/** The entities of the model that a commit changed; nothing when any entity may look different. */
export function changedInModel(drawing: DbDrawing, actions: readonly ActionItem[]): string[] | undefined {
  const ids = new Set<string>()
  for (const { action, entity, type } of actions) {
    if (!entity || unseen.has(type)) continue
    if (!(entity instanceof DbEntity)) {
      // Layers, styles and blocks change the look of any number of entities once something uses them.
      if (action === 'create' && type !== ObjectNameEnum.SortentsTable) continue
      return undefined
    }
    const { id, attrs } = entity
    const owner = attrs.parent_id
    if (owner && owner !== drawing.id) {
      if (drawing.layouts.some((layout) => layout.id === owner)) continue
      return undefined
    }
    // What the server refused to store may have no identifier.
    if (id) ids.add(id)
  }
  return ids.size > MAX_FOLLOWED ? undefined : [...ids]
}
