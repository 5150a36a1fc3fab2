import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { nextStandpipeNumber, standpipeAt } from '../../standpipe/finding.ts'
import { SINGLE } from '../../standpipe/style.ts'
import type { PipeKind } from './kind.ts'
import { isOfSystem, pipesAt } from './searching.ts'

const SAME_HEIGHT = 1e-6
/** On paper. */
const BEND = 0.5

interface Rising {
  /** Where the new pipe ends. */
  point: Point
  system: string
  /** Of the new pipe there, in metres. */
  height: number
  drawingRatio?: number
  drawingRotate: number
}

/**
 * Where a new pipe meets pipes of its system at another height, a standpipe leads from one to the other. One that stands
 * there already becomes as high as it has to.
 */
export function riseTo(
  { point, system, height: own, drawingRatio = 100, drawingRotate }: Rising,
  transaction: BatchRequestTransaction,
  kind: PipeKind,
): void {
  const { drawing } = transaction
  const { standpipeType } = kind
  const met = pipesAt(point, drawing, kind).filter((pipe) => isOfSystem(pipe, system))
  const heights = [own, ...met.map((pipe) => pipe.heightAt(point))]
  const standing = standpipeAt(point, drawing, { standpipeType, system })
  if (standing) {
    const { bottomElevation, topElevation } = standing.customedProps
    heights.push(bottomElevation, topElevation)
  }
  const [bottomElevation, topElevation] = [Math.min(...heights), Math.max(...heights)]
  if (topElevation - bottomElevation < SAME_HEIGHT) return
  if (standing) {
    const { bottomElevation: bottom, topElevation: top } = standing.customedProps
    if (Math.min(bottom, top) === bottomElevation && Math.max(bottom, top) === topElevation) return
    standing.write({ bottomElevation, topElevation })
    transaction.updateEntity(standing)
    return
  }
  const [joined] = met.filter((pipe) => Math.abs(pipe.heightAt(point) - own) >= SAME_HEIGHT)
  if (!joined) return
  transaction.newEntity(standpipeType, {
    ...newEntityAttrs(drawing),
    ...{ position: copyPoint(point), rotate: 0, sx: 1, sy: 1, sz: 1 },
    // It looks like a bend of the pipe. Letters in the line of its layer would not fit round it.
    ...{ layerId: joined.attrs.layerId, lineType: 'Continuous' },
    customedProps: {
      ...{ radius: BEND, radiusOfSmallCircle: SINGLE, ...kind.sizeOf(joined) },
      ...{ type: system, number: nextStandpipeNumber(drawing, { standpipeType, system }) },
      ...{ drawingRatio, drawingRotate, bottomElevation, topElevation },
    },
  })
}
