/*
 * Decides whether the first segment of a chain can lengthen a pipe instead of adding one. It only
 * reads the drawing and hands back the pipe with its longer axis; the caller writes that axis
 * within its transaction.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, endPoint, goesOn, isArc } from '../../joints/axis.ts'
import { JOINT } from '../../joints/nearby.ts'
import { entitiesHere } from '../../lines/beside.ts'
import { isDevice } from '../../lines/contacts.ts'
import { boxAbout } from '../../lines/nearbyDevices.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'
import type { PipeSegment } from './basePipeJig.ts'
import type { PipeKind } from './kind.ts'
import { pipesAt } from './searching.ts'

/** A pipe that ends where a chain begins and is drawn on in its own direction becomes longer. */
export function goOn<D extends DbBaseWaterPipe<any>>(
  { points: [from, to], props, isFirst }: PipeSegment,
  drawing: DbDrawing,
  kind: PipeKind<D>,
): Grown<D> | undefined {
  const found = isFirst ? pipesAt(from, drawing, kind) : []
  const [pipe] = found
  // Exactly one pipe may be there, since at a junction the joint has to remain. The count is
  // tested first because pipe is undefined when nothing was found.
  if (found.length !== 1 || isArc(pipe.axis) || standsAny(from, drawing)) return undefined
  const { axis, customedProps } = pipe
  const end = (['start', 'end'] as const).find((one) => samePoint(endPoint(axis, one), from, JOINT))
  if (!end || kind.alike.some((key) => customedProps[key] !== props[key])) return undefined
  if (!goesOn(axis, end, new GeoLine(from, to), 'start')) return undefined
  // The far end stays: a pipe from x 0 to 1000 drawn on to 3000 runs from 0 to 3000.
  return { pipe, axis: end === 'end' ? new GeoLine(axis.start, to) : new GeoLine(to, axis.end) }
}

interface Grown<D> {
  pipe: D
  axis: Axis
}

const standsAny = (point: Point, drawing: DbDrawing): boolean =>
  entitiesHere(drawing, boxAbout(point, JOINT)).some((one) => isDevice(one) && one.isParting)
