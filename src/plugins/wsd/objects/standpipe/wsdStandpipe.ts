import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { Point } from '#geometry/base/types.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesHere, entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { numberBehind } from '#plugins/shared/numbers.ts'
import { DbStandpipe } from '#plugins/shared/standpipe/standpipe.ts'
import { CustomTypeEnum } from '../../names.ts'

/** A standpipe for water. */
export class DbWsdStandpipe extends DbStandpipe {
  static override readonly typeName: string = CustomTypeEnum.WSD_STANDPIPE
}

export const isWsdStandpipe = (object: unknown): object is DbWsdStandpipe => object instanceof DbWsdStandpipe

const isOf = (system: string) => (one: DbWsdStandpipe) => one.customedProps.type.trim() === system.trim()

export const standpipeAt = (point: Point, drawing: DbDrawing, system: string): DbWsdStandpipe | undefined =>
  entitiesHere(drawing, boxAbout(point, JOINT))
    .filter(isWsdStandpipe)
    .filter(isOf(system))
    .find(({ position }) => samePoint(position, point, JOINT))

/** The number that the next standpipe of a system gets by itself. */
export const nextStandpipeNumber = (drawing: DbDrawing, system: string): string => {
  const all = entitiesOfType(drawing, CustomTypeEnum.WSD_STANDPIPE) as DbWsdStandpipe[]
  return numberBehind(all.filter(isOf(system)).map(({ customedProps }) => customedProps.number))
}
