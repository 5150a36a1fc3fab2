import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import { circleOf } from '#database/entities/base/round.ts'
import { nearestOf } from '#database/entities/base/snapResults.ts'
import { commonTangents, tangentsFromPoint } from '#geometry/arc/tangentCircles.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { NearModel } from './candidates.ts'
import { isRound, type SnapCandidate } from './finders.ts'

/** A line that begins as a tangent. Where it leaves the first curve shows only when its other end is there. */
export class TangentStart {
  /** The circle or arc where it begins. */
  model?: DbEntity
  /** Where that curve was clicked. */
  private clicked?: Point

  /** The place on the curve under the pointer, while tangents are wanted and nothing else of circles. */
  offer(kinds: readonly OsnapKind[], near: readonly NearModel[]): SnapCandidate | undefined {
    const isWanted = kinds.includes(OsnapEnum.tangentPoint)
    if (!isWanted || kinds.includes(OsnapEnum.center) || kinds.includes(OsnapEnum.quadrant)) return undefined
    for (const { touched, targets } of near) {
      const model = touched && targets.find(isRound)
      if (model) return { snapPos: touched.snapPos, distance: touched.minDist ?? 0, snapMode: 'tangentPoint', model }
    }
    return undefined
  }

  begin(model?: DbEntity, clicked?: Point): void {
    this.model = model
    this.clicked = clicked
  }

  /** Where the line to `end` really begins. Nothing for lines that began elsewhere. */
  getTangentPoint(start: Point, end: Point, endModel?: DbEntity): Point | undefined {
    const { model, clicked } = this
    const first = clicked && samePoint(clicked, start) ? circleOf(model) : undefined
    if (!first) return undefined
    const second = endModel && endModel !== model ? circleOf(endModel) : undefined
    const { resPointsA = [], resPointsB = [] } = second ? commonTangents(first, second) : {}
    return resPointsA[resPointsB.findIndex((p) => samePoint(p, end))] ?? nearestOf(tangentsFromPoint(first, end), start)
  }
}
