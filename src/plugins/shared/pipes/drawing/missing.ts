import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import { distanceToLine, footRatio } from '#geometry/line/lineMath.ts'
import { type Axis, isArc } from '../../joints/axis.ts'
import { JOINT } from '../../joints/nearby.ts'
import { entitiesHere } from '../../lines/beside.ts'
import { type Span, shownPieces } from '../../lines/gaps.ts'
import type { PipeKind } from './kind.ts'
import { isOfSystem } from './searching.ts'

interface Level {
  /** The system. */
  type: string
  /** Its rank at crossings. */
  shelter: number
  /** Metres. */
  height: number
}

/**
 * Where a new level pipe has to be drawn: not where one of its system lies already, at its height and rank. Two on each
 * other look like one, and are a ring through which water runs twice.
 */
export function missingAlong(
  axis: Axis,
  { type, shelter, height }: Level,
  drawing: DbDrawing,
  { isPipe }: PipeKind,
): Axis[] {
  if (isArc(axis)) return [axis]
  const { start, end } = axis
  const length = axis.getLength()
  const laid = entitiesHere(drawing, expandBbox(axis.getBbox(), JOINT)).flatMap((pipe): Span[] => {
    if (!isPipe(pipe) || isArc(pipe.axis) || !isOfSystem(pipe, type) || pipe.customedProps.shelter !== shelter)
      return []
    const ends = [pipe.axis.start, pipe.axis.end]
    if (ends.some((point) => pipe.heightAt(point) !== height || distanceToLine(start, end, point) > JOINT)) return []
    const [from, to] = ends.map((point) => footRatio(start, end, point) * length).sort((a, b) => a - b)
    return to > JOINT && from < length - JOINT ? [[from, to]] : []
  })
  return shownPieces(axis, laid)
}
