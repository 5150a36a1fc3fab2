/*
 * Works out where a duct between two clicked points runs, which fittings it needs and which duct
 * or fitting already there it lengthens or replaces. placeAt finds what lies at a point, and its
 * answers go into DuctPlanner.lay as first and last. There the axis is fixed first, then the
 * beginning is joined, then the end, and only when both corners are known are the fittings planned
 * and the duct cut back to their mouths. Each step may answer with a string instead, the key of
 * the message that says why it can't be done, and lay passes it on at once.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, leftNormal, negate, sub, unit } from '#geometry/base/vec.ts'
import { distanceToLine, distanceToSegment, footOnLine, linesCrossing } from '#geometry/line/lineMath.ts'
import type { Mouth } from '#plugins/shared/fittings/contacts.ts'
import { ENDS, isFree, SHORTEST } from '#plugins/shared/fittings/links.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { type End, endPoint, leaving, otherEnd } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesHere, spaceHere } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { HvacType, UnitKinds } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct, isPtOnDuct } from '../../objects/ducts/airDuct.ts'
import type { DbDuctFitting } from '../../objects/fittings/ductFitting.ts'
import { type DbAirDuctElbow, isDbAirDuctElbow } from '../../objects/fittings/elbow.ts'
import { isDbAirDuctFourWay } from '../../objects/fittings/fourWay.ts'
import { type DbAirDuctTee, isDbAirDuctTee } from '../../objects/fittings/tee.ts'
import { usualUnit } from '../../objects/fittings/choices.ts'
import {
  type Duct,
  elbowPlan,
  type FittingPlan,
  fourWayPlan,
  isRefused,
  type Leg,
  legFrom,
  legOf,
  NEW_DUCT,
  type Planned,
  reducerPlan,
  teePlan,
} from '../fittings/plans.ts'
import type { DuctPanelParams } from '../../objects/ducts/fields.ts'

// ----- what a duct may begin or end at -----

export type Place =
  | { kind: 'end'; duct: DbAirDuct; end: End }
  | { kind: 'side'; duct: DbAirDuct }
  /** An elbow or a tee gets one more duct. */
  | { kind: 'center'; fitting: DbAirDuctElbow | DbAirDuctTee }
  | { kind: 'mouth'; fitting: DbDuctFitting; port: number }

/**
 * Reducers are not among them, so placeAt gives neither a mouth nor a center of one.
 */
const isDuctFitting = (object: unknown): object is DbDuctFitting =>
  isDbAirDuctElbow(object) || isDbAirDuctTee(object) || isDbAirDuctFourWay(object)

/**
 * Undefined for a fitting without ducts, which placeAt then takes to lie at the height asked for.
 */
const levelOf = (fitting: DbDuctFitting): number | undefined =>
  fitting.getRefDuct()[0]?.customedProps.centerLineElevation

/** Within the arms of a fitting. */
const isInside = (fitting: DbDuctFitting, point: Point): boolean =>
  fitting.joint.mouths.some((mouth) => distanceToSegment(fitting.joint.center, mouth.point, point) < mouth.width / 2)

/** What stands there at this height. */
export function placeAt(point: Point, level: number, drawing: DbDrawing): Place | undefined {
  // The order of the searches matters: free ends, then fittings, then sides. A point near an end
  // mostly lies on the duct as well, and with sides first the duct would be divided there instead
  // of going on.
  const found = entitiesHere(drawing, boxAbout(point, JOINT)).filter((one) => one.display && !one.locked)
  const ducts = found.filter(
    (one): one is DbAirDuct => isDbAirDuct(one) && one.customedProps.centerLineElevation === level,
  )
  // A duct 40 wide is caught within 10 of its end, plus the tolerance. An end that has a partner
  // is passed over.
  for (const duct of ducts)
    for (const end of ENDS)
      if (!duct.partnerId(end) && distance(endPoint(duct.axis, end), point) <= duct.width / 4 + JOINT)
        return { kind: 'end', duct, end }
  for (const fitting of found.filter(isDuctFitting)) {
    if ((levelOf(fitting) ?? level) !== level || !isInside(fitting, point)) continue
    // The port is the index in joint.mouths, by which the planner finds the mouth again.
    const port = fitting.joint.mouths.findIndex(
      (mouth, i) => isFree({ fitting, port: i }) && distance(mouth.point, point) <= mouth.width / 4 + JOINT,
    )
    if (port >= 0) return { kind: 'mouth', fitting, port }
    // A four-way takes no further duct, so the search goes on. A tee comes through here too,
    // whatever the cast says; enlarge tells the two apart.
    if (!isDbAirDuctFourWay(fitting)) return { kind: 'center', fitting: fitting as DbAirDuctElbow }
  }
  const duct = ducts.find((one) => isPtOnDuct(one, point))
  return duct && { kind: 'side', duct }
}

// ----- whether a branch may leave -----

const STEEPEST = Math.cos((15 * Math.PI) / 180)
/**
 * Between 0 and a half turn, whichever side; the vectors need not have length 1.
 */
const angleOf = (v: Point, w: Point) => Math.abs(Math.atan2(cross(v, w), dot(v, w)))

/** At least 15 degrees away from both directions of the duct. */
export function restraintThreeWayUpdate1(duct: { start: Point; end: Point }, point: Point): boolean {
  // Measured from the middle of the duct. The cosine of 15 degrees is about 0.966: a point 100
  // along and 20 aside gives 0.981 and is refused, one 30 aside gives 0.958 and passes.
  const middle = { x: (duct.start.x + duct.end.x) / 2, y: (duct.start.y + duct.end.y) / 2 }
  return Math.abs(dot(unit(sub(point, middle)), unit(sub(duct.end, duct.start)))) <= STEEPEST
}

/** As far from each of the first two ends as these leave of a half turn between them. */
export function restraintThreeWayUpdate({ joint: { center, mouths } }: DbDuctFitting, point: Point): boolean {
  const way = sub(point, center)
  const [a, b] = mouths
  const between = angleOf(a.way, b.way)
  // Straight on from one end lies exactly at the limit: with 90 degrees between them the angles
  // are 180 and 90, and 90 + 90 is just a half turn. The 1e-9 keeps rounding from refusing it.
  return [a, b].every((mouth) => angleOf(way, mouth.way) + between >= Math.PI - 1e-9)
}

// ----- the new duct -----

export interface DuctLayout {
  /**
   * Start and end are those of the finished duct, behind its fittings. With grown they span the
   * old and the new part in the direction of the clicks, which may be the reverse of the old
   * duct's own.
   */
  start: Point
  end: Point
  /** The one before goes straight on. */
  grown?: DbAirDuct
  fittings: readonly FittingPlan[]
  /** Fittings that become larger ones. */
  replaced: readonly DbDuctFitting[]
  /** It ends in something that was there. */
  isClosed: boolean
}

/**
 * Only when all of these agree does a duct grow; otherwise a reducer is put between. Round ducts
 * are not compared by height.
 */
const alikeKeys = ['lineType', 'material', 'pressureLevel', 'crossSectionType', 'width', 'height'] as const
const isAlike = ({ customedProps }: DbAirDuct, params: DuctPanelParams): boolean =>
  alikeKeys.every(
    (key) => customedProps[key] === params[key] || (key === 'height' && params.crossSectionType === 'circle'),
  )

/** To the left of the clicked points. */
function shiftOf({ alignment, width, horizontalOffset }: DuctPanelParams): number {
  // Width 40 aligned left gives -20: the axis lies 20 to the right of the points, and a positive
  // offset moves it further that way.
  const aligned = alignment === 'left' ? -width / 2 : alignment === 'right' ? width / 2 : 0
  return aligned - horizontalOffset
}

/** Two directions that nobody would join with a bend. */
const PARALLEL = 1e-3

type Stretch = [start: Point, end: Point]

interface Joined {
  /** Where the axis of the new duct begins or ends. */
  corner: Point
  /**
   * A function, because a fitting needs the far end of the new duct, which is known only after
   * both ends are joined. Without it the duct simply ends at the corner.
   */
  plan?: (leg: Leg) => Planned
  replaces?: DbDuctFitting
  grown?: DbAirDuct
}
const none = 'hvac.fitting.parallel'

/** Lays a duct between two clicked points, with the fittings that it needs; or says why that can't be. */
export class DuctPlanner {
  constructor(
    private readonly drawing: DbDrawing,
    private readonly params: DuctPanelParams,
  ) {}
  private readonly stub = stubIn(spaceHere(this.drawing), this.drawing)

  lay(from: Point, to: Point, first?: Place, last?: Place): DuctLayout | string {
    const { params } = this
    // Comes before unit(), since two equal points have no direction.
    if (distance(from, to) < SHORTEST) return 'hvac.fitting.noRoom'
    const shift = shiftOf(params)
    const beside = leftNormal(unit(sub(to, from)))
    const clicked: Stretch = [from, to].map((point) => along(point, beside, shift)) as Stretch
    const axis = this.fixedAxis(clicked, first) ?? clicked
    if (typeof axis === 'string') return axis
    const begun = this.join(axis[0], axis[1], first)
    if (typeof begun === 'string') return begun
    // Looks back to the corner found for the beginning, which may lie elsewhere than the clicked
    // point.
    const ended = this.join(axis[1], begun.corner, last)
    if (typeof ended === 'string') return ended
    return this.complete(begun, ended, last !== undefined)
  }

  private complete(begun: Joined, ended: Joined, isClosed: boolean): DuctLayout | string {
    const { width, height, crossSectionType: shape, lineType: system } = this.params
    // Only one duct can grow. If both ends meet different ones that are alike, the first grows and
    // the other is merely touched.
    const grown = begun.grown ?? ended.grown
    // At the grown end the far end of the old duct counts: one from (500, 190) to (500, 600) that
    // goes on to y = 800 is laid out from 190 to 800.
    const ends = [begun, ended].map(({ grown: its, corner }) => (its && its === grown ? farOf(its, corner) : corner))
    // Both of its ends may go on in the same duct.
    if (distance(ends[0], ends[1]) < SHORTEST) return 'hvac.fitting.noRoom'
    const fittings: FittingPlan[] = []
    const stops = [...ends]
    for (const [i, { plan }] of [begun, ended].entries()) {
      // The id is that of the grown duct or NEW_DUCT; mouthFor finds the end of this duct in the
      // plan by it.
      const leg = { far: ends[1 - i], width, height, shape, system, id: grown?.selId ?? NEW_DUCT }
      const planned = plan?.(leg)
      if (!planned) continue
      if (isRefused(planned)) return planned
      fittings.push(planned)
      stops[i] = mouthFor(planned, leg.id) ?? stops[i]
    }
    const [start, end] = stops
    // Measured along the axis, not as a distance: with corners 100 apart and two elbows of 90 the
    // stops lie at 90 and 10, which gives -80, whereas their distance of 80 would pass.
    if (dot(sub(end, start), unit(sub(ends[1], ends[0]))) < SHORTEST) return 'hvac.fitting.noRoom'
    const replaced = [begun, ended].flatMap(({ replaces }) => replaces ?? [])
    return { start, end, grown, fittings, replaced, isClosed }
  }

  /** Out of a fitting a duct has one direction. What goes straight on from another one is in line with it. */
  private fixedAxis([from, to]: Stretch, place?: Place): Stretch | string | undefined {
    if (place?.kind === 'end') {
      const { axis } = place.duct
      // leaving points from the end into the duct, so its opposite is the way straight on.
      const way = negate(leaving(axis, place.end))
      const isOn = Math.abs(cross(unit(sub(to, from)), way)) < PARALLEL
      const stop = endPoint(axis, place.end)
      const aside = dot(sub(from, stop), leftNormal(way))
      // Where the clicked points lie on a side, that goes straight on.
      const isFlat = this.isFlush(place.duct, Math.abs(aside))
      // Widths 80 and 40 with their left sides on y = 500 have axes on 460 and 480. The 20 between
      // them is kept instead of pulling the new axis onto the old one. A duct that turns off keeps
      // the clicked axis, and join finds its corner.
      return isOn ? ahead(isFlat ? along(stop, leftNormal(way), aside) : stop, way, to) : undefined
    }
    if (place?.kind === 'mouth') {
      const { point, way } = place.fitting.joint.mouths[place.port]
      return ahead(point, way, to)
    }
    if (place?.kind !== 'center') return undefined
    const { fitting } = place
    const { center, mouths } = fitting.joint
    // A tee is open only opposite its branch, the third mouth; an elbow opposite either of its
    // two.
    const ways = (isDbAirDuctTee(fitting) ? [mouths[2]] : mouths.slice(0, 2)).map(({ way }) => negate(way))
    // The way nearest to the pointer comes first: from (500, 500) a click at (900, 480) scores 400
    // to the right and 20 the other way.
    ways.sort((a, b) => dot(sub(to, center), b) - dot(sub(to, center), a))
    const axis = ahead(center, ways[0], to)
    return typeof axis === 'string' || restraintThreeWayUpdate(fitting, axis[1]) ? axis : 'hvac.duct.wrongWay'
  }

  /** Whether a side of the new duct lies in line with one of the other, when their axes lie so far beside each other. */
  private isFlush({ width }: DbAirDuct, aside: number): boolean {
    // Half the difference of the widths, 20 for 80 and 40. Equal widths are never flush, as that
    // would be 0 and aside is above the tolerance.
    return aside > JOINT && Math.abs(aside - Math.abs(width - this.params.width) / 2) < JOINT
  }

  /** What one end of the new duct, whose axis goes on to `far`, makes of the place where it lies. */
  private join(at: Point, far: Point, place?: Place): Joined | string {
    if (!place) return { corner: at }
    switch (place.kind) {
      case 'mouth': {
        const mouth = place.fitting.joint.mouths[place.port]
        // fixedAxis looks only at the first place, so a duct that ends in a mouth has to be in
        // line with it already.
        return isAhead(mouth, far) ? { corner: mouth.point } : 'hvac.duct.wrongWay'
      }
      case 'center':
        return this.enlarge(place.fitting, far)
      case 'side':
        return this.branch(place.duct, at, far)
      default:
        return this.goOn(place.duct, place.end, at, far)
    }
  }

  /**
   * In line with the old duct the new one lengthens it or gets a reducer; at an angle it gets an
   * elbow where the axes cross.
   */
  private goOn(duct: DbAirDuct, end: End, at: Point, far: Point): Joined | string {
    const { drawing, params } = this
    const way = unit(sub(far, at))
    const out = leaving(duct.axis, end)
    const stop = endPoint(duct.axis, end)
    if (Math.abs(cross(way, out)) < PARALLEL) {
      if (dot(way, out) > 0) return 'hvac.duct.wrongWay'
      const aside = distanceToLine(duct.start, duct.end, at)
      const isFlat = this.isFlush(duct, aside)
      // Parallel but too far beside: the two stay unconnected.
      if (aside > JOINT && !isFlat) return { corner: at }
      if (isAlike(duct, params)) return { corner: stop, grown: duct }
      const { width, crossSectionType } = params
      const begun = isFlat ? at : stop
      const plan = (leg: Leg) => {
        const own: Duct = { selId: leg.id, start: begun, end: leg.far, width, customedProps: { crossSectionType } }
        return reducerPlan([duct, own], duct.customedProps.lineType, this.stub)
      }
      return { corner: begun, plan }
    }
    // The crossing may lie beyond both ducts: axes on y = 480 up to x = 500 and on x = 520 from y
    // = 500 meet in (520, 480).
    const corner = linesCrossing(duct.start, duct.end, at, far)
    if (!corner) return none
    const unitOf = usualUnit(UnitKinds.elbow, duct.customedProps.crossSectionType, drawing)
    const leg = legOf(duct, endPoint(duct.axis, otherEnd(end)))
    return { corner, plan: (own) => elbowPlan(corner, [leg, own], unitOf, this.stub) }
  }

  private branch(duct: DbAirDuct, at: Point, far: Point): Joined | string {
    const { start, end, customedProps } = duct
    if (Math.abs(dot(unit(sub(far, at)), unit(sub(end, start)))) > STEEPEST) return 'hvac.duct.tooFlat'
    const corner = linesCrossing(start, end, at, far)
    if (!corner) return none
    // Clicked beside its axis it may be met just at its end.
    const met = ENDS.find((one) => !duct.partnerId(one) && distance(endPoint(duct.axis, one), corner) < SHORTEST)
    // A click at (115, 500) on a duct from (100, 500) to (500, 100), drawn on to the right, meets
    // its axis in (100, 500). A tee would have no room there, so the end goes on with an elbow.
    if (met) return this.goOn(duct, met, at, far)
    const unitOf = usualUnit(UnitKinds.airDuctTee, customedProps.crossSectionType, this.drawing)
    return { corner, plan: (own) => teePlan(corner, [legOf(duct, start), legOf(duct, end)], own, unitOf, this.stub) }
  }

  /** An elbow becomes a tee, a tee a four-way. */
  private enlarge(fitting: DbAirDuctElbow | DbAirDuctTee, far: Point): Joined | string {
    const { center: corner, mouths } = fitting.joint
    const legs = fitting.getRefDuct().map((duct) => legFrom(duct, corner))
    // A mouth without its duct gives no leg, and the larger fitting needs them all.
    if (legs.length < mouths.length) return 'hvac.fitting.notJoined'
    const way = unit(sub(far, corner))
    // The cosine falls with the square of the angle, hence the squared tolerance: about 0.08
    // degrees off is still opposite.
    const opposite = mouths.findIndex((mouth) => dot(mouth.way, way) < PARALLEL * PARALLEL - 1)
    if (opposite < 0) return 'hvac.duct.wrongWay'
    const shape = legs[0].shape
    if (isDbAirDuctTee(fitting)) {
      if (opposite !== 2) return 'hvac.duct.wrongWay'
      const unitOf = usualUnit(UnitKinds.airDuctFour, shape, this.drawing)
      return { corner, replaces: fitting, plan: (own) => fourWayPlan(corner, [...legs, own], unitOf, this.stub) }
    }
    const unitOf = usualUnit(UnitKinds.airDuctTee, shape, this.drawing)
    // The leg opposite the new duct forms the straight run with it, the other one becomes the
    // branch. This relies on legs and mouths having the same order.
    const plan = (own: Leg) => teePlan(corner, [legs[opposite], own], legs[1 - opposite], unitOf, this.stub)
    return { corner, replaces: fitting, plan }
  }
}

const farOf = ({ start, end }: DbAirDuct, near: Point): Point =>
  distance(start, near) > distance(end, near) ? start : end

/**
 * Drops the clicked point onto the line, so it gives only the length. Behind the start or too
 * close to it is refused.
 */
function ahead(from: Point, way: Point, to: Point): Stretch | string {
  const end = footOnLine(from, along(from, way, 1), to)
  return dot(sub(end, from), way) > SHORTEST ? [from, end] : 'hvac.duct.wrongWay'
}
const isAhead = ({ point, way }: Mouth, far: Point): boolean => {
  const v = sub(far, point)
  return dot(v, way) > 0 && Math.abs(cross(v, way)) < JOINT
}

/** Where a plan ends the duct of that name. */
function mouthFor({ typeName, customedProps }: FittingPlan, id: string): Point | undefined {
  // A reducer gives the two corners of each end, whose middle is the mouth; the other fittings
  // give it directly. Undefined leaves the duct at its corner.
  if (typeName !== HvacType.REDUCER) return customedProps.endPoints?.find((end) => end.id === id)?.point
  const end = customedProps.endLines?.find((one) => one.partnerID === id)
  return end && { x: (end.leftPoint.x + end.rightPoint.x) / 2, y: (end.leftPoint.y + end.rightPoint.y) / 2 }
}
