import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, midPoint, negate, sub, unit } from '#geometry/base/vec.ts'
import { areCollinear, footOnLine, isBetween, linesCrossing } from '#geometry/line/lineMath.ts'
import { isFree, SHORTEST } from '#plugins/shared/fittings/links.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { endPoint, leaving } from '#plugins/shared/joints/axis.ts'
import { HvacType, UnitKinds, type UnitKind, UnitShapeEnum } from '../../names.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import type { DbDuctFitting } from '../../objects/fittings/ductFitting.ts'
import { AirDuctElbowStyleEnum } from '../../objects/fittings/geoElbow.ts'
import type { FittingUnit } from '../../objects/fittings/geoFourWay.ts'
import { isParallel, shortestReducer } from '../../objects/fittings/geoReducer.ts'
import { layZigZag, type ZigZagWish } from '../../objects/fittings/geoZigZag.ts'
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
  storeFitting,
  teePlan,
} from './plans.ts'

/** Joins ducts that are there. What answers with a text is the message that says why they can't be joined. */

const crossing = (a: DbAirDuct, b: DbAirDuct): Point | undefined => linesCrossing(a.start, a.end, b.start, b.end)
const isInLine = (a: DbAirDuct, b: DbAirDuct): boolean =>
  areCollinear({ p1: a.start, p2: a.end }, { p1: b.start, p2: b.end }, 1e-3)

const stubAt = ({ parentId, drawing }: DbAirDuct): number => stubIn(parentId, drawing)

/** A fitting cuts a duct only where nothing else holds it. */
function isTaken(leg: Leg, duct: DbAirDuct): boolean {
  return Boolean(duct.partnerId(leg.far === duct.start ? 'end' : 'start'))
}
const taken = 'hvac.fitting.taken'

/** The duct that goes on at both sides of the corner: somebody has to say which part stays. */
export function cutDuct(ducts: readonly DbAirDuct[]): DbAirDuct | undefined {
  const corner = crossing(ducts[0], ducts[1])
  return (
    corner &&
    ducts.find(({ start, end, width }) => {
      const rest = Math.min(distance(start, corner), distance(end, corner))
      return isBetween(start, end, corner) && rest > width
    })
  )
}

/** `stays` lies on the part that is kept of a duct which would go on beyond the corner. */
export function joinElbow(ducts: readonly DbAirDuct[], unitOf: FittingUnit, stays?: Point): Planned {
  if (ducts.length !== 2) return 'hvac.fitting.justTwo'
  const corner = crossing(ducts[0], ducts[1])
  if (!corner) return 'hvac.fitting.parallel'
  const cut = stays && cutDuct(ducts)
  const legs = ducts.map((duct) => {
    if (duct !== cut) return legFrom(duct, corner)
    return legOf(duct, isBetween(duct.start, corner, stays as Point, 1) ? duct.start : duct.end)
  })
  if (legs.some((leg, i) => isTaken(leg, ducts[i]))) return taken
  return elbowPlan(corner, [legs[0], legs[1]], unitOf, stubAt(ducts[0]))
}

/** One duct on both sides of the corner, or two that end there. */
const bothSides = (ducts: readonly DbAirDuct[], corner: Point): Leg[] =>
  ducts.length === 1
    ? [legOf(ducts[0], ducts[0].start), legOf(ducts[0], ducts[0].end)]
    : ducts.map((duct) => legFrom(duct, corner))

/** A tee or a four-way: the main duct runs through, or goes on in another one. */
export function joinAcross(kind: UnitKind, ducts: readonly DbAirDuct[], main: DbAirDuct, unitOf: FittingUnit): Planned {
  const through = [main, ...ducts.filter((duct) => duct !== main && isInLine(main, duct))]
  const others = ducts.filter((duct) => !through.includes(duct))
  const corner = others[0] && crossing(main, others[0])
  const isTee = kind === UnitKinds.airDuctTee
  const isCrossed = others.every((duct) => isInLine(duct, others[0]))
  if (!corner || through.length > 2 || others.length > (isTee ? 1 : 2) || !isCrossed) return 'hvac.threeWay.notConnect'
  const mains = bothSides(through, corner)
  const branches = isTee ? [legFrom(others[0], corner)] : bothSides(others, corner)
  const ending = [through, others].flatMap((list, i) =>
    list.length > 1 || (isTee && i) ? list.map((duct) => isTaken(legFrom(duct, corner), duct)) : [],
  )
  if (ending.includes(true)) return taken
  const [first, second] = mains
  return isTee
    ? teePlan(corner, [first, second], branches[0], unitOf, stubAt(main))
    : fourWayPlan(corner, [...mains, ...branches], unitOf, stubAt(main))
}

const isDuct = (object: DbAirDuct | DbDuctFitting): object is DbAirDuct => 'getMidLine' in object

/** Between two ducts, or a duct and the free end of a fitting. */
export function joinReducer(objects: readonly (DbAirDuct | DbDuctFitting)[]): Planned {
  if (objects.length !== 2) return 'hvac.reducer.justTwoObject'
  const ducts = objects.filter(isDuct)
  const [duct] = ducts
  if (!duct) return 'hvac.reducer.wrongType'
  const { lineType, crossSectionType } = duct.customedProps
  if (ducts.length === 2) {
    const planned = reducerPlan([ducts[0], ducts[1]], lineType, stubAt(duct))
    const named = isRefused(planned) ? [] : ducts
    const middle = named.length && nearEnds(ducts)
    return middle && named.some((one) => isTaken(legFrom(one, middle), one)) ? taken : planned
  }
  const fitting = objects.find((one): one is DbDuctFitting => !isDuct(one)) as DbDuctFitting
  const [end, mouth] = isParallel([duct], fitting)
  const port = fitting.joint.mouths.findIndex(({ point }) => point === mouth)
  if (!end || !mouth || port < 0) return 'hvac.reducer.mustBeParallel'
  if (!isFree({ fitting, port })) return taken
  const { way, width } = fitting.joint.mouths[port]
  // It begins at the mouth; only the duct gives way.
  const room = Math.max(shortestReducer(stubAt(duct)), distance(end, mouth))
  const far = distance(duct.start, end) < 1 ? duct.end : duct.start
  if (distance(mouth, far) <= room) return 'hvac.fitting.noRoom'
  const behind: Duct = {
    ...{ selId: fitting.selId, start: along(mouth, way, -room), end: mouth, width },
    customedProps: { crossSectionType },
  }
  const begun = along(footOnLine(duct.start, duct.end, mouth), unit(sub(far, end)), room)
  const own: Duct = {
    selId: duct.selId,
    start: begun,
    end: far,
    width: duct.width,
    customedProps: { crossSectionType },
  }
  return reducerPlan([behind, own], lineType, stubAt(duct))
}

/** An offset bend, or two elbows with a duct between them. */
export interface BendPlan {
  fittings: FittingPlan[]
  /** The duct between two elbows. */
  between?: [start: Point, end: Point]
}

/** Out of one duct, at the end that lies nearer to `near`, into a parallel one beside it. */
export function joinBeside(
  [first, second]: readonly DbAirDuct[],
  near: Point,
  wish: Omit<ZigZagWish, 'width'>,
): BendPlan | string {
  const end = distance(first.start, near) < distance(first.end, near) ? 'start' : 'end'
  const way = negate(leaving(first.axis, end))
  const its = unit(sub(second.end, second.start))
  if (Math.abs(cross(way, its)) > 1e-4) return 'hvac.zigZag.parallel'
  if (first.width !== second.width) return 'hvac.zigZag.sameWidth'
  const { width } = first
  const stub = stubAt(first)
  const bend = layZigZag(endPoint(first.axis, end), way, second.start, { ...wish, width, stub })
  if (!bend) return 'hvac.zigZag.tooNarrow'
  const last = bend.points.length === 8 ? midPoint(bend.points[6], bend.points[7]) : bend.points[bend.points.length - 1]
  const goesOn = dot(its, way) > 0
  const far = goesOn ? second.end : second.start
  if (dot(sub(far, last), way) < SHORTEST) return 'hvac.fitting.noRoom'
  if (first.partnerId(end) || second.partnerId(goesOn ? 'start' : 'end')) return taken
  const { lineType: systemType, crossSectionType } = first.customedProps
  const { corners, ...shape } = bend
  if (!corners) {
    const partnerIds = [first.selId, second.selId]
    const customedProps = { ...shape, centers: shape.centers ?? [], systemType, crossSectionType, partnerIds }
    return { fittings: [{ typeName: HvacType.ZIG_ZAG_BEND, customedProps: customedProps as never }] }
  }
  return twoElbows(corners, [legFrom(first, corners[0]), legOf(second, far)], wish.curvRadius, stub)
}

/** Out of one leg into the other, which runs beside it, with a duct between both corners. */
export function twoElbows(
  corners: [Point, Point],
  [first, last]: readonly [Leg, Leg],
  curvRadius: number | undefined,
  stub: number,
): BendPlan | string {
  const [a, b] = corners
  const { shape } = first
  const category = shape === UnitShapeEnum.circle ? AirDuctElbowStyleEnum.piecewiseFitting : AirDuctElbowStyleEnum.arc
  const unitOf = {
    ...{ category, shape, unitAttrs: { curvRadius } },
    ...{ defJoint: '', type: '', thumb: '', geoAttrs: {} },
  }
  const between = (far: Point): Leg => ({ ...first, far, id: NEW_DUCT })
  const fittings = [elbowPlan(a, [first, between(b)], unitOf, stub), elbowPlan(b, [between(a), last], unitOf, stub)]
  const refused = fittings.find(isRefused)
  return refused ?? { fittings: fittings as FittingPlan[], between: corners }
}

/** The duct between two elbows is like the one that ends there. */
export function storeBend(transaction: BatchRequestTransaction, plan: BendPlan, like: DbAirDuct): void {
  const { fittings, between } = plan
  const { startPartnerId: _start, endPartnerId: _end, connectIds: _devices, ...props } = like.customedProps
  const duct =
    between &&
    transaction.newEntity<DbAirDuct>(HvacType.AIR_DUCT, {
      ...{ ...newEntityAttrs(transaction.drawing), parent_id: like.parentId, layerId: like.attrs.layerId },
      customedProps: { ...props, start: between[0], end: between[1] },
    })
  for (const fitting of fittings) storeFitting(transaction, fitting, duct)
}

/** Between those ends of two ducts that face each other. */
function nearEnds([a, b]: readonly DbAirDuct[]): Point {
  const pairs = [a.start, a.end].flatMap((own) => [b.start, b.end].map((its): [Point, Point] => [own, its]))
  const [[own, its]] = pairs.sort(([a1, b1], [a2, b2]) => distance(a1, b1) - distance(a2, b2))
  return { x: (own.x + its.x) / 2, y: (own.y + its.y) / 2 }
}
