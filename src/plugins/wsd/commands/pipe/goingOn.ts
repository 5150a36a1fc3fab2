/*
 * Decides whether the first segment of a chain lengthens a pipe that is there. It changes nothing
 * itself: it returns the pipe with its longer axis, or undefined when the segment has to become a
 * pipe of its own.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, endPoint, goesOn, isArc } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { isDevice } from '#plugins/shared/lines/contacts.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import type { PipeSegment } from './waterPipeJig.ts'

/**
 * One difference in these is enough for a pipe of its own. As both heights are compared, a step in
 * height is never swallowed.
 */
const alike = ['type', 'diameter', 'shelter', 'material', 'lineWeight', 'startElevation', 'endElevation'] as const

/** A pipe that ends where a chain begins and is drawn on in its own direction becomes longer. */
export function goOn({ points: [from, to], props, isFirst }: PipeSegment, drawing: DbDrawing): Grown | undefined {
  const found = isFirst ? pipesAt(from, drawing) : []
  const [pipe] = found
  // With two pipes at the point it would be unclear which to lengthen, and a parting device there
  // must keep its two sides apart.
  if (found.length !== 1 || isArc(pipe.axis) || standsAny(from, drawing)) return undefined
  const { axis, customedProps } = pipe
  const end = (['start', 'end'] as const).find((one) => samePoint(endPoint(axis, one), from, JOINT))
  if (!end || alike.some((key) => customedProps[key] !== props[key])) return undefined
  if (!goesOn(axis, end, new GeoLine(from, to), 'start')) return undefined
  // The far end stays and the direction of the pipe is kept: 600 to 900, drawn on from 600 to 400,
  // becomes 400 to 900.
  return { pipe, axis: end === 'end' ? new GeoLine(axis.start, to) : new GeoLine(to, axis.end) }
}

interface Grown {
  pipe: DbWaterPipe
  axis: Axis
}

const standsAny = (point: Point, drawing: DbDrawing): boolean =>
  entitiesHere(drawing, boxAbout(point, JOINT)).some((one) => isDevice(one) && one.isParting)
