import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { SINGLE } from '#plugins/shared/standpipe/style.ts'
import { CustomTypeEnum } from '../../names.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import { nextStandpipeNumber, standpipeAt } from '../../objects/standpipe/wsdStandpipe.ts'

const SAME_HEIGHT = 1e-6
/** On paper. */
const BEND = 0.5

interface Rising {
  point: Point
  /** The new pipe, which ends there. */
  props: WaterPipeProps
  drawingRotate: number
}

/**
 * Where a new pipe meets pipes of its system at another height, a standpipe leads from one to the other. One that stands
 * there already becomes as high as it has to.
 */
export function riseTo({ point, props, drawingRotate }: Rising, transaction: BatchRequestTransaction): void {
  const { drawing } = transaction
  const { type, startElevation: own = 0, drawingRatio = 100 } = props
  const met = pipesAt(point, drawing).filter((pipe) => pipe.getCategory() === type.trim())
  const heights = [own, ...met.map((pipe) => pipe.heightAt(point))]
  const standing = standpipeAt(point, drawing, type)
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
  const { diameter, material } = joined.customedProps
  transaction.newEntity(CustomTypeEnum.WSD_STANDPIPE, {
    ...newEntityAttrs(drawing),
    ...{ position: copyPoint(point), rotate: 0, sx: 1, sy: 1, sz: 1 },
    // It looks like a bend of the pipe. Letters in the line of its layer would not fit round it.
    ...{ layerId: joined.attrs.layerId, lineType: 'Continuous' },
    customedProps: {
      ...{ radius: BEND, radiusOfSmallCircle: SINGLE, material, diameter, number: nextStandpipeNumber(drawing, type) },
      ...{ type, drawingRatio, drawingRotate, bottomElevation, topElevation },
    },
  })
}
