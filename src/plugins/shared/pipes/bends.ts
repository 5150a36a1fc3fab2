import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, distance } from '#geometry/base/vec.ts'
import { JOINT } from '../joints/nearby.ts'
import type { Device } from '../lines/contacts.ts'
import { nextStandpipeNumber } from '../standpipe/finding.ts'
import type { DbStandpipe } from '../standpipe/standpipe.ts'
import { SINGLE } from '../standpipe/style.ts'
import type { DbBaseWaterPipe } from './baseWaterPipe.ts'
import { isLevel } from './heights.ts'

/** Its radius on paper. */
const BEND = 0.5

interface Joint {
  point: Point
  /** Of all that ends there. */
  heights: readonly number[]
  /** One of the pipes that are led to another height: it gives system, size and look. */
  pipe?: DbBaseWaterPipe<any>
  standing?: DbStandpipe
  drawingRatio?: number
  drawingRotate?: number
}

/**
 * Where pipes of a system end at different heights a standpipe leads from one to the other. One that stands there already
 * becomes as high as it has to.
 */
export function leadBetween(
  { point, heights, pipe, standing, drawingRatio = 100, drawingRotate = 0 }: Joint,
  changes: PendingChanges,
): DbStandpipe | undefined {
  const { drawing } = changes
  const { bottomElevation: bottom, topElevation: top } = standing?.customedProps ?? {}
  const all = standing ? [...heights, bottom as number, top as number] : heights
  const [bottomElevation, topElevation] = [Math.min(...all), Math.max(...all)]
  if (isLevel(bottomElevation, topElevation)) return undefined
  if (standing) {
    const isHighEnough = Math.min(bottom as number, top as number) === bottomElevation
    if (isHighEnough && Math.max(bottom as number, top as number) === topElevation) return undefined
    standing.write({ bottomElevation, topElevation })
    changes.updateEntity(standing)
    return undefined
  }
  // A page without its class, which comes later, leaves it out.
  if (!pipe?.standpipeType || !drawing.classes.isRegisteredClass(pipe.standpipeType)) return undefined
  const { standpipeType, standpipeSize, customedProps, attrs } = pipe
  const system: string = customedProps.type.trim()
  const { parent_id, layerId, color, lineWeight, opacity } = attrs
  const made = drawing.createNormalEntity<DbStandpipe>(standpipeType, {
    ...{ parent_id, layerId, color, lineWeight, opacity, position: copyPoint(point), rotate: 0, sx: 1, sy: 1, sz: 1 },
    // It looks like a bend of the pipe. Letters in the line of its layer would not fit round it.
    lineType: 'Continuous',
    customedProps: {
      ...{ radius: BEND, radiusOfSmallCircle: SINGLE, ...standpipeSize },
      ...{ type: system, number: nextStandpipeNumber(drawing, { standpipeType, system }) },
      ...{ drawingRatio, drawingRotate, bottomElevation, topElevation },
    },
  })
  return changes.newEntityByDbModel(made)
}

/** A well takes in pipes at any height. */
export const takesIn = ({ isParting, reach, position }: Device, point: Point): boolean =>
  isParting && reach > JOINT && distance(position, point) <= reach

/** Made by itself, and nobody has given it a label since: it leads nowhere without its pipes. */
export const isBend = ({ customedProps: { radius, dimensionIds } }: DbStandpipe): boolean =>
  radius === BEND && !dimensionIds.length
