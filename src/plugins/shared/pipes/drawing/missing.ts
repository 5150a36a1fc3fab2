import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Axis } from '../../joints/axis.ts'
import { leftOf } from '../../joints/doubled.ts'
import { JOINT } from '../../joints/nearby.ts'
import { entitiesHere } from '../../lines/beside.ts'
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
  const laid = entitiesHere(drawing, expandBbox(axis.getBbox(), JOINT))
    .filter(isPipe)
    .filter((pipe) => isOfSystem(pipe, type) && pipe.getPoints().every((point) => pipe.heightAt(point) === height))
  return leftOf(
    axis,
    laid.map((pipe) => pipe.axis),
  )
}
