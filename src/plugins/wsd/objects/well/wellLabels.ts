import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { entitiesOfType } from '../../../shared/lines/beside.ts'
import { WaterType } from '../../names.ts'
import { isDbWaterPipe } from '../pipe/waterPipe.ts'
import type { WellText } from './dimensionShape.ts'
import type { DbLayoutWell, WellProps } from './well.ts'
import type { DbWellDimension } from './wellDimension.ts'

/** What a label tells of its well: number, top, and the lowest of its pipes. */
export function wellTexts(well: DbLayoutWell): Record<WellText, string> {
  const { hight, number } = well.customedProps as WellProps
  const heights = well.pipes.filter(isDbWaterPipe).map((pipe) => pipe.heightAt(well.position))
  const bottomElevation = heights.length ? Math.min(...heights).toFixed(3) : ''
  return { topElevation: Number(hight).toFixed(3), bottomElevation, serialNumber: number }
}

/** Labels stay at their well, and tell what is so now where nobody has written something else. */
export function followWellLabels(wells: readonly DbLayoutWell[], changes: PendingChanges): void {
  if (!wells.length) return
  const labels = entitiesOfType(changes.drawing, WaterType.WELL_DIM) as DbWellDimension[]
  for (const well of wells) {
    const places = [well.originAttrs?.position ?? well.position, well.position]
    for (const label of labels) {
      const { position } = label.attrs
      if (label.isDestroyed() || label.parentId !== well.parentId || !places.some((at) => samePoint(at, position)))
        continue
      const isMoved = !samePoint(position, well.position)
      if (isMoved) label.translate(sub(well.position, position))
      if (label.tell(wellTexts(well)) || isMoved) changes.updateEntity(label)
    }
  }
}
