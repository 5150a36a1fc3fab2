import type { SnapSetting } from '#editor/settings/defaults.ts'
import { directionAngle, normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { type GuideLine, GuideMark, unitVector } from './guides.ts'
import { isClick, SnapAction } from './kinds.ts'

/** The setting that measures angles from the last segment. */
const RELATIVE = '2'
/** Clicks closer together than this, in drawing units, are one point. */
const SAME_CLICK = 0.1

/** Lines in fixed directions from the last point. */
export class PolarTracking {
  /** Clicked points, for angles that count from the last segment. */
  polarLastPoints: Point[] = []

  constructor(
    private readonly settings: () => SnapSetting['polar'],
    /** Of the user's x axis, in radians. */
    private readonly axisAngle: () => number,
  ) {}

  get isRelative(): boolean {
    return this.settings().measuringAngle === RELATIVE && this.polarLastPoints.length > 1
  }

  /** Where 0° points, in radians. */
  get baseAngle(): number {
    if (!this.isRelative) return this.axisAngle()
    const [from, to] = this.polarLastPoints.slice(-2)
    return directionAngle(from, to)
  }

  /** `segment` is what the click snapped to: it gives the first point a direction. */
  updateRelativePolar(pos: Point, actionType?: string, segment?: readonly Point[]): void {
    if (!isClick(actionType) || this.settings().measuringAngle !== RELATIVE) return
    const points = this.polarLastPoints
    const last = points.at(-1)
    if (last && samePoint(last, pos, SAME_CLICK)) return
    const [first, second] = points.length ? [] : (segment ?? [])
    const before = first && samePoint(first, pos, SAME_CLICK) ? second : first
    this.polarLastPoints = before ? [before, pos] : [...points.slice(-1), pos]
  }

  /** In degrees from 0°, the directions next to one. */
  private anglesNear(direction: number): number[] {
    const { deltaAngle, customDeltaAngles } = this.settings()
    const step = deltaAngle.default
    if (!(step > 0)) return customDeltaAngles
    const below = Math.floor(direction / step) * step
    return [below, below + step < 360 ? below + step : 0, ...customDeltaAngles]
  }

  /** The direction nearest to the pointer, when it is closer than `tol`. */
  getPolarLine(startPos: Point, tol: number, pos: Point, base: number): GuideLine | undefined {
    const length = distance(startPos, pos)
    if (!length) return undefined
    const direction = normalizeDegrees(toDegree(directionAngle(startPos, pos) - base))
    let best: number | undefined
    let reach = tol
    for (const angle of this.anglesNear(direction)) {
      const off = toRadian(direction - angle)
      const away = length * Math.abs(Math.sin(off))
      if (Math.cos(off) <= 0 || away >= reach) continue
      reach = away
      best = angle
    }
    if (best === undefined) return undefined
    return { start: startPos, v: unitVector(base + toRadian(best)), mark: GuideMark.polar, isRay: true }
  }

  getPolarAuxiliaryLines(
    orthoOn: boolean,
    actionType: string | undefined,
    startPos: readonly Point[],
    tol: number,
    pos: Point,
  ): GuideLine | undefined {
    const from = startPos.at(-1)
    if (orthoOn || !from || actionType === SnapAction.start || actionType === SnapAction.noPolar) return undefined
    return this.getPolarLine(from, tol, pos, this.baseAngle)
  }
}
