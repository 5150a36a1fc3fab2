/*
 * Works out where one new tray runs between two clicked points and which fittings it needs,
 * without storing anything. The planner looks up what lies at both ends, shifts the clicked line
 * to the tray's axis, and bends that axis to fit a tray or fitting it starts from. Each end is
 * then turned into a corner, and the last step plans the fittings there and cuts the tray back to
 * their mouths. A string in place of a layout is the key of the message that says why it can't be
 * laid.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, negate, sub, unit } from '#geometry/base/vec.ts'
import { distanceToLine, distanceToSegment, footOnLine, linesCrossing } from '#geometry/line/lineMath.ts'
import { SHORTEST } from '#plugins/shared/fittings/links.ts'
import { type End, endPoint, leaving, otherEnd } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { type DbBridge, isDbBridge, isPtOnBridge } from '../../objects/trays/bridge.ts'
import { type DbBridgeCorner, isDbBridgeCorner } from '../../objects/trays/bridgeCorner.ts'
import { type BridgeParams, changeHorizontalOffset, getBridgeElevation } from './bridgeParams.ts'
import { type CornerPlan, type Leg, legFrom, legTo, NEW_TRAY, planCorner } from './corners.ts'

/** What a new tray meets: a free end, the side of a tray, or a fitting, which gets one more tray. */
interface Junction {
  /**
   * The trays already there, seen from the junction; the new tray is added later as the last leg.
   */
  legs: readonly Leg[]
  tray?: DbBridge
  /** The free end. */
  end?: End
  fitting?: DbBridgeCorner
}

export interface TrayLayout {
  /**
   * Already cut back to the mouths of the fittings. With `grown` the two points span the whole
   * lengthened tray, not just the added piece.
   */
  start: Point
  end: Point
  /** The tray before goes straight on. */
  grown?: DbBridge
  corners: readonly CornerPlan[]
  /** Fittings that become larger ones. */
  replaced: readonly DbBridgeCorner[]
  /** It ends in something that was there. */
  isClosed: boolean
}

const WRONG_WAY = 'electrical.tray.wrongWay'
/** Directions that nobody would join with an elbow. */
const PARALLEL = 1e-3
/**
 * Takes unit vectors, so that the cross product is the sine of the angle, here below about 0.06
 * degrees. Opposite directions count as parallel too.
 */
const isParallel = (v: Point, w: Point) => Math.abs(cross(v, w)) < PARALLEL

const isOver = ({ joint: { center, mouths } }: DbBridgeCorner, point: Point): boolean =>
  mouths.some((mouth) => distanceToSegment(center, mouth.point, point) < mouth.width / 2)

/**
 * The order decides: a free end wins over a fitting, and a fitting over the side of a tray. An end
 * catches points within a quarter of the width, so 50 plus the tolerance for a width of 200.
 * Hidden and locked objects and trays at another elevation are passed over.
 */
function junctionAt(point: Point, elevation: number, drawing: DbDrawing): Junction | undefined {
  const found = entitiesHere(drawing, boxAbout(point, JOINT)).filter((one) => one.display && !one.locked)
  const isLevel = (tray: DbBridge) => Math.abs(tray.customedProps.elevation - elevation) < JOINT
  const trays = found.filter((one): one is DbBridge => isDbBridge(one) && isLevel(one))
  for (const tray of trays)
    for (const end of ['start', 'end'] as const)
      if (!tray.partnerId(end) && distance(tray[end], point) <= tray.width / 4 + JOINT)
        return { tray, end, legs: [legTo(tray[otherEnd(end)], tray)] }
  for (const fitting of found.filter(isDbBridgeCorner)) {
    const joined = fitting.getPartners().filter((tray) => tray !== undefined)
    if (joined.every(isLevel) && isOver(fitting, point))
      return { fitting, legs: joined.map((tray) => legFrom(tray, fitting.joint.center)) }
  }
  const tray = trays.find((one) => isPtOnBridge(one, point))
  // A tray met at its side stays whole, so both of its legs carry the same id.
  return tray && { tray, legs: [legTo(tray.start, tray), legTo(tray.end, tray)] }
}

/** Out of a fitting a tray goes on opposite to one that is there. */
function outOf({ joint: { center } }: DbBridgeCorner, legs: readonly Leg[], to: Point): [Point, Point] | undefined {
  const taken = legs.map(({ far }) => unit(sub(far, center)))
  // An elbow with trays to the right and up leaves left and down free; a tee leaves one way, and a
  // full cross none, which ends in a refusal.
  const free = taken.map(negate).filter((way) => !taken.some((other) => dot(way, other) > 1 - PARALLEL))
  const [way] = free.sort((a, b) => dot(sub(to, center), b) - dot(sub(to, center), a))
  // The click is projected onto the chosen way, so a tray out of a fitting may end beside the
  // click.
  const end = way && footOnLine(center, along(center, way, 1), to)
  return way && dot(sub(end, center), way) > SHORTEST ? [center, end] : undefined
}

/** What goes straight on is exactly in line. */
function straightened(start: Point, end: Point, { tray, end: stop }: Partial<Junction> = {}): [Point, Point] {
  const isOn =
    tray &&
    stop &&
    isParallel(unit(sub(end, start)), unit(sub(tray.end, tray.start))) &&
    distanceToLine(tray.start, tray.end, start) < JOINT
  // Without this a slightly slanted click would leave a small kink between the two trays.
  return isOn ? [tray[stop], footOnLine(tray.start, tray.end, end)] : [start, end]
}

interface Met {
  /** Where the new tray begins or ends, but for the fitting. */
  corner: Point
  grown?: DbBridge
  hasFitting?: boolean
}

/** Lays trays between clicked points, with the fittings that they need; or says why that can't be. */
export class TrayPlanner {
  private readonly elevation: number

  constructor(
    private readonly drawing: DbDrawing,
    private readonly params: BridgeParams,
  ) {
    this.elevation = getBridgeElevation(params)
  }

  /** `at` is where the axis of the tray before has ended. */
  lay(from: Point, at: Point, to: Point): TrayLayout | string {
    const { drawing, elevation, params } = this
    if (distance(from, to) < SHORTEST) return 'electrical.tray.noRoom'
    const first = junctionAt(at, elevation, drawing)
    const last = junctionAt(to, elevation, drawing)
    const beside = leftNormal(unit(sub(to, from)))
    const [start, end] = [from, to].map((point) => along(point, beside, changeHorizontalOffset(params)))
    const axis = first?.fitting
      ? outOf(first.fitting, first.legs, to)
      : straightened(start, last?.fitting?.joint.center ?? end, first)
    if (!axis) return WRONG_WAY
    const begun = this.meet(axis[0], axis[1], first)
    // The second end looks back at the corner found for the first one, which may differ from the
    // start of the axis.
    const ended = begun && this.meet(axis[1], begun.corner, last)
    return begun && ended ? this.complete([begun, ended], [first, last]) : WRONG_WAY
  }

  /** What one end of the new tray, whose axis goes on to `far`, makes of what it meets. */
  private meet(at: Point, far: Point, junction?: Junction): Met | undefined {
    if (!junction) return { corner: at }
    const { tray, end, fitting } = junction
    if (fitting) return { corner: fitting.joint.center, hasFitting: true }
    if (!tray) return undefined
    const way = unit(sub(far, at))
    if (!end || !isParallel(way, unit(sub(tray.end, tray.start)))) {
      // The lines are extended until they cross, so the corner may lie beyond the free end. A side
      // that runs parallel gives no crossing and so a refusal.
      const corner = linesCrossing(tray.start, tray.end, at, far)
      return corner && { corner, hasFitting: true }
    }
    // A tray that would run back over the one it meets is refused.
    if (dot(way, leaving(tray.axis, end)) > 0) return undefined
    // Parallel but out of line: the new tray just ends there, without a fitting.
    if ([at, far].some((point) => distanceToLine(tray.start, tray.end, point) > JOINT)) return { corner: at }
    return { corner: endPoint(tray.axis, end), grown: this.isAlike(tray) ? tray : undefined }
  }
  /**
   * The elevation needs no comparison here, since `junctionAt` has let through only trays on the
   * same level.
   */
  private isAlike({ customedProps: its }: DbBridge): boolean {
    const { system, width, height } = this.params
    return its.system === system && its.width === width && its.height === height
  }

  private complete(met: readonly [Met, Met], junctions: readonly (Junction | undefined)[]): TrayLayout | string {
    // One tray can grow at most. If both ends meet a tray that is alike, the first grows up to the
    // second, which stays as it is.
    const grown = met[0].grown ?? met[1].grown
    const ends = met.map(({ grown: its, corner }) => (its && its === grown ? legFrom(its, corner).far : corner))
    const corners: CornerPlan[] = []
    for (const [i, { corner, hasFitting }] of met.entries()) {
      if (!hasFitting) continue
      // The second fitting sees the end already cut by the first: with corners 500 apart and a
      // first reach of 200, it has 300 left.
      const own: Leg = { far: ends[1 - i], width: this.params.width, id: grown?.selId ?? NEW_TRAY }
      const plan = planCorner(corner, [...(junctions[i]?.legs ?? []), own], this.drawing)
      if (typeof plan === 'string') return plan
      corners.push(plan)
      // `planCorner` keeps the order of the legs, so the last mouth is that of the new tray.
      ends[i] = plan.endPoints[plan.endPoints.length - 1].point
    }
    const [start, end] = ends
    if (dot(sub(end, start), sub(met[1].corner, met[0].corner)) <= 0 || distance(start, end) < SHORTEST)
      return 'electrical.tray.noRoom'
    const replaced = junctions.flatMap((junction) => junction?.fitting ?? [])
    return { start, end, grown, corners, replaced, isClosed: junctions[1] !== undefined }
  }
}
