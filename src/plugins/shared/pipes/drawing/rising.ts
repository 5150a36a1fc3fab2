import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { standpipeAt } from '../../standpipe/finding.ts'
import { JOINT } from '../../joints/nearby.ts'
import { entitiesHere } from '../../lines/beside.ts'
import { isDevice } from '../../lines/contacts.ts'
import { boxAbout } from '../../lines/nearbyDevices.ts'
import { leadBetween, takesIn } from '../bends.ts'
import { isLevel } from '../heights.ts'
import type { PipeKind } from './kind.ts'
import { isOfSystem, pipesAt } from './searching.ts'

interface Rising {
  /** Where the new pipe ends. */
  point: Point
  system: string
  /** Of the new pipe there, in metres. */
  height: number
  drawingRatio?: number
  drawingRotate: number
}

/** Where a new pipe will meet pipes of its system at another height, a standpipe leads from one to the other. */
export function riseTo(
  { point, system, height, ...look }: Rising,
  transaction: BatchRequestTransaction,
  kind: PipeKind,
): void {
  const { drawing } = transaction
  const met = pipesAt(point, drawing, kind).filter((pipe) => isOfSystem(pipe, system))
  const standing = standpipeAt(point, drawing, { standpipeType: kind.standpipeType, system })
  const heights = [height, ...met.map((pipe) => pipe.heightAt(point))]
  const pipe = met.find((one) => !isLevel(one.heightAt(point), height)) ?? met[0]
  const isInWell = entitiesHere(drawing, boxAbout(point, JOINT)).some((one) => isDevice(one) && takesIn(one, point))
  if (!isInWell) leadBetween({ point, heights, pipe, standing, ...look }, transaction)
}
