/*
 * Looks up the standpipes of one type and system in a drawing, either at a point or all together
 * for their numbers. Both ways share one filter, so they agree on what belongs to a system.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { JOINT } from '../joints/nearby.ts'
import { entitiesHere, entitiesOfType } from '../lines/beside.ts'
import { boxAbout } from '../lines/nearbyDevices.ts'
import { numberBehind } from '../numbers.ts'
import type { DbStandpipe } from './standpipe.ts'

interface Wanted {
  standpipeType: string
  system: string
}

/**
 * The type name is tested first, so the properties are read only from standpipes. Spaces around a
 * system's name don't count: " JL" matches "JL".
 */
const isOf =
  ({ standpipeType, system }: Wanted) =>
  (one: object): one is DbStandpipe => {
    const { typeName, customedProps } = one as DbStandpipe
    return typeName === standpipeType && customedProps.type.trim() === system.trim()
  }

/**
 * The box only narrows the search; the distance to the standpipe's own position decides.
 */
export const standpipeAt = (point: Point, drawing: DbDrawing, wanted: Wanted): DbStandpipe | undefined =>
  entitiesHere(drawing, boxAbout(point, JOINT))
    .filter(isOf(wanted))
    .find(({ position }) => samePoint(position, point, JOINT))

/**
 * One entry for each standpipe, so a number used twice is listed twice.
 */
export const standpipeNumbers = (drawing: DbDrawing, wanted: Wanted): string[] =>
  entitiesOfType(drawing, wanted.standpipeType)
    .filter(isOf(wanted))
    .map(({ customedProps }) => customedProps.number)

/** The number that the next standpipe of a system gets by itself. */
export const nextStandpipeNumber = (drawing: DbDrawing, wanted: Wanted): string =>
  numberBehind(standpipeNumbers(drawing, wanted))
