import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import { type Axis, pointOn } from '../../joints/axis.ts'
import { leftOf, sharedSpan } from '../../joints/doubled.ts'
import { JOINT } from '../../joints/nearby.ts'
import { entitiesHere } from '../../lines/beside.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'
import { isLevel } from '../heights.ts'
import type { PipeKind } from './kind.ts'
import { isOfSystem } from './searching.ts'

interface Level {
  /** The system. */
  type: string
  /** Metres. */
  height: number
}

/**
 * Where a new level pipe will lie: not where one of its system lies already at its height. The pass before the commit leaves
 * it out there, whoever lays it; this tells beforehand.
 */
export function missingAlong(axis: Axis, { type, height }: Level, drawing: DbDrawing, { isPipe }: PipeKind): Axis[] {
  const isLaid = (pipe: DbBaseWaterPipe<any>) => {
    const shared = sharedSpan(axis, pipe.axis) ?? []
    return shared.length > 0 && shared.every((at) => isLevel(pipe.heightAt(pointOn(axis, at)), height))
  }
  const laid = entitiesHere(drawing, expandBbox(axis.getBbox(), JOINT))
    .filter(isPipe)
    .filter((pipe) => isOfSystem(pipe, type) && isLaid(pipe))
  return leftOf(
    axis,
    laid.map((pipe) => pipe.axis),
  )
}
