import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesIn, entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { WaterType } from '../../names.ts'
import { isDbWaterPipe } from '../pipe/waterPipe.ts'
import type { WellText } from './dimensionShape.ts'
import type { DbLayoutWell, WellProps } from './well.ts'
import type { DbWellDimension } from './wellDimension.ts'

/** What a label tells of its well: number, top, and the lowest of its pipes. */
export function wellTexts(well: DbLayoutWell, props: WellProps = well.customedProps): Record<WellText, string> {
  const heights = well.pipes.filter(isDbWaterPipe).map((pipe) => pipe.heightAt(well.position))
  const bottomElevation = heights.length ? Math.min(...heights).toFixed(3) : ''
  return { topElevation: Number(props.hight).toFixed(3), bottomElevation, serialNumber: props.number }
}

type IsWell = (object: unknown) => object is DbLayoutWell
const isLabel = (object: DbObject): object is DbWellDimension => object.typeName === WaterType.WELL_DIM

/** The well in whose middle it was put. */
function wellAt({ drawing, parentId, attrs: { position } }: DbWellDimension, isWell: IsWell): DbLayoutWell | undefined {
  const found = entitiesIn(drawing, parentId, boxAbout(position, JOINT)).filter(isWell)
  return found.find((well) => !well.isDestroyed() && samePoint(well.position, position))
}

/**
 * Labels belong to their well: they begin at its middle wherever their texts were put, go with it, and tell what is so now
 * where nobody has written something else.
 */
export function followWellLabels(wells: readonly DbLayoutWell[], changes: PendingChanges, isWell: IsWell): void {
  const { drawing, createItems, updateItems } = changes
  const placed = new Set([...createItems.values(), ...updateItems.values()].filter(isLabel))
  if (!wells.length && !placed.size) return
  const labels = wells.length ? (entitiesOfType(drawing, WaterType.WELL_DIM) as DbWellDimension[]) : []
  for (const label of new Set([...placed, ...labels])) {
    if (label.isDestroyed()) continue
    const { position } = label.attrs
    const isPlaced = placed.has(label)
    const named = label.wellId ? drawing.getObject(label.wellId) : undefined
    const own = isWell(named)
      ? named
      : // Those of older drawings name none, and stand where their well was.
        wells.find((well) => samePoint(well.originAttrs?.position ?? well.position, position))
    const well = (isPlaced && wellAt(label, isWell)) || own
    if (!well || !(isPlaced || wells.includes(well))) continue
    if (well.isDestroyed()) {
      changes.destroyEntity(label)
      continue
    }
    if (isPlaced) label.beginAt(well.position)
    else label.translate(sub(well.position, position))
    label.tell(well.selId, wellTexts(well), wellTexts(well, well.originAttrs?.customedProps))
    if (label.isChanged) changes.updateEntity(label)
  }
}
