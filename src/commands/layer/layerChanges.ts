import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import { isId } from '#common/ids.ts'

/** The layers on which the objects lie, in the order of these. */
export const ownLayers = (drawing: DbDrawing, entities: readonly DbEntity[]): DbLayer[] => [
  ...new Set(
    entities.flatMap(
      ({ attrs: { layerId } }) => drawing.layers.find(({ id, selId }) => (id ?? selId) === layerId) ?? [],
    ),
  ),
]

interface OtherLayers {
  /** Those of referenced drawings as well. */
  foreign?: boolean
  /** But not where they are locked. */
  foreignLocked?: boolean
}

/** Every other layer. Without objects there is none: a slip shall not empty the screen. */
export function otherLayers(
  drawing: DbDrawing,
  entities: readonly DbEntity[],
  { foreign = false, foreignLocked = true }: OtherLayers = {},
): DbLayer[] {
  if (!entities.length) return []
  const own = new Set(entities.map(({ attrs }) => attrs.layerId))
  return drawing.layers.filter((layer) => {
    if (!isId(layer.id) || own.has(layer.id)) return false
    const isForeign = layer.attrs.parent_id !== drawing.id
    return !isForeign || (foreign && (foreignLocked || !layer.locked))
  })
}

export interface LayerChange {
  /** Works on the layers of what is picked, on all others, or without picking on all that there are. */
  of: 'own' | 'others' | 'all'
  others?: OtherLayers
  change: Partial<LayerAttrs>
  /** What would have no effect, or must not be. */
  isLeftOut(layer: DbLayer): boolean
  /** What is selected already is enough. */
  takesSelection?: boolean
  /** A click on a referenced drawing means what lies there in it. */
  isNested?: boolean
  /** The rest can't be picked. */
  accepts?(entity: DbEntity): boolean
}

const isFrozenOrCurrent = ({ frozen, attrs }: DbLayer) => frozen || attrs.isCurrentLayer === true
const isLocked = ({ locked }: DbLayer) => locked
const isOff = ({ visible }: DbLayer) => !visible

/** By the command that makes the change. */
export const layerChanges = {
  freezeLayer: { of: 'own', isNested: true, change: { frozen: true }, isLeftOut: isFrozenOrCurrent },
  freezeOtherLayer: { of: 'others', change: { frozen: true }, isLeftOut: isFrozenOrCurrent },
  lockLayer: { of: 'own', takesSelection: true, change: { locked: true }, isLeftOut: isLocked },
  lockOtherLayer: {
    of: 'others',
    others: { foreign: true },
    takesSelection: true,
    change: { locked: true },
    isLeftOut: isLocked,
  },
  offLayer: { of: 'own', isNested: true, takesSelection: true, change: { visible: false }, isLeftOut: isOff },
  offOtherLayer: {
    of: 'others',
    others: { foreign: true, foreignLocked: false },
    takesSelection: true,
    change: { visible: false },
    isLeftOut: isOff,
  },
  unlockLayer: {
    of: 'own',
    takesSelection: true,
    accepts: ({ layer }) => layer?.locked === true,
    change: { locked: false },
    isLeftOut: ({ locked }) => !locked,
  },
  openAllLayer: { of: 'all', change: { visible: true }, isLeftOut: ({ visible }) => visible },
  unfreezeLayer: { of: 'all', change: { frozen: false }, isLeftOut: ({ frozen }) => !frozen },
} satisfies Record<string, LayerChange>

/** The layers that a command changes. */
export function layersToChange(
  drawing: DbDrawing,
  entities: readonly DbEntity[],
  { of, others, isLeftOut }: LayerChange,
): DbLayer[] {
  const chosen =
    of === 'all' ? drawing.layers : of === 'own' ? ownLayers(drawing, entities) : otherLayers(drawing, entities, others)
  return chosen.filter((layer) => !isLeftOut(layer))
}
