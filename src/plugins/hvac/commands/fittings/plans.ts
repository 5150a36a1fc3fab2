import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, cross, distance, dot, negate, sub, unit } from '#geometry/base/vec.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import { SHORTEST } from '#plugins/shared/fittings/links.ts'
import { HvacType, LayerCategory, type UnitShape, UnitShapeEnum } from '../../names.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import { ductLayerIds } from '../../objects/ducts/look.ts'
import type { DuctEnd } from '../../objects/fittings/ductFitting.ts'
import { elbowReaches } from '../../objects/fittings/geoElbow.ts'
import { type FittingUnit, fourWayReaches } from '../../objects/fittings/geoFourWay.ts'
import { type ReducerEnd, twoDuctFun } from '../../objects/fittings/geoReducer.ts'
import { teeReaches } from '../../objects/fittings/geoTee.ts'

/** A duct as it leaves a fitting. */
export interface Leg {
  /** Where it ends otherwise. */
  far: Point
  width: number
  height?: number
  shape: UnitShape
  /** Its air system. */
  system: string
  id: string
}

/** Stands for the duct that is made in the same step. */
export const NEW_DUCT = 'new'

/** A fitting that names its ducts; the pass before the commit brings these to its mouths. */
export interface FittingPlan {
  typeName: string
  customedProps: {
    systemType: string
    endPoints?: DuctEnd[]
    endLines?: ReducerEnd[]
    partnerIds?: string[]
  } & Record<string, unknown>
}
/** Or the message that says why there can't be one. */
export type Planned = FittingPlan | string

export const isRefused = (planned: Planned): planned is string => typeof planned === 'string'

const reason = {
  noRoom: 'hvac.fitting.noRoom',
  notStraight: 'hvac.fitting.notStraight',
  parallel: 'hvac.fitting.parallel',
  notParallel: 'hvac.reducer.mustBeParallel',
}

export function legOf({ selId, width, customedProps }: DbAirDuct, far: Point): Leg {
  const { height, crossSectionType: shape, lineType: system } = customedProps
  return { far, width, height, shape, system, id: selId }
}
const farEnd = (duct: DbAirDuct, center: Point): Point =>
  distance(duct.start, center) > distance(duct.end, center) ? duct.start : duct.end
/** What there is of it beyond the place where it shall end. */
export const legFrom = (duct: DbAirDuct, center: Point): Leg => legOf(duct, farEnd(duct, center))

const armOf = (center: Point, { far, width }: Leg): Arm => ({ way: unit(sub(far, center)), width })

function build(
  typeName: string,
  center: Point,
  legs: readonly Leg[],
  reaches: (arms: readonly Arm[]) => readonly number[] | undefined,
  props: Record<string, unknown>,
): Planned {
  if (legs.some(({ far }) => distance(far, center) < SHORTEST)) return reason.noRoom
  const arms = legs.map((leg) => armOf(center, leg))
  const found = reaches(arms)
  if (!found) return reason.notStraight
  if (legs.some(({ far }, i) => distance(far, center) < found[i] + SHORTEST)) return reason.noRoom
  const endPoints = legs.map(({ id, width, height, shape }, i) => ({
    ...{ id, width, point: along(center, arms[i].way, found[i]) },
    ...(shape === UnitShapeEnum.rect && height && { thickness: height }),
  }))
  return { typeName, customedProps: { position: center, endPoints, systemType: legs[0].system, ...props } }
}

const numberOf = (value: unknown, usual: number): number => Number(value) || usual

// `stub` is the straight piece before a mouth in the space in which they are drawn.

/** Where the axes of two ducts meet. */
export function elbowPlan(
  center: Point,
  legs: readonly [Leg, Leg],
  { category, unitAttrs }: FittingUnit,
  stub: number,
): Planned {
  const curvatureRadius = numberOf(unitAttrs.curvRadius, 1)
  const [a, b] = legs.map((leg) => armOf(center, leg))
  if (Math.abs(cross(a.way, b.way)) < 1e-3) return reason.parallel
  const props = { style: category, curvatureRadius, type: legs[0].shape }
  return build(HvacType.AirDuctElbow, center, legs, (arms) => elbowReaches(arms, curvatureRadius, stub), props)
}

/** Two ducts in line, or both parts of one, and a branch. The air comes from where the branch bends away. */
export function teePlan(
  center: Point,
  main: readonly [Leg, Leg],
  branch: Leg,
  { type: style }: FittingUnit,
  stub: number,
): Planned {
  const [first, , side] = [...main, branch].map((leg) => armOf(center, leg).way)
  const [inlet, outlet] = dot(first, side) > SLIGHTLY ? [main[1], main[0]] : main
  const props = { style, type: inlet.shape, system: inlet.system }
  return build(
    HvacType.AirDuctTee,
    center,
    [inlet, outlet, branch],
    (arms) => teeReaches(arms, style as string, stub),
    props,
  )
}
const SLIGHTLY = 1e-3

/** The inlet and what lies opposite, then two branches. */
export function fourWayPlan(center: Point, legs: readonly Leg[], unit: FittingUnit, stub: number): Planned {
  const { category: style, unitAttrs } = unit
  const curvRadius = numberOf(unitAttrs.curvRadius, 1)
  const reaches = (arms: readonly Arm[]) => fourWayReaches(arms, style, curvRadius, stub)
  const props = { style, type: unit.type, currShape: unit.shape, curvRadius }
  return build(HvacType.AirDuctFourWay, center, legs, reaches, props)
}

export type Duct = Parameters<typeof twoDuctFun>[0][0]

/** Between two ducts in line, or beside each other as far as they overlap. They give way where there is no gap. */
export function reducerPlan(ducts: readonly [Duct, Duct], systemType: string, stub: number): Planned {
  const [a, b] = ducts
  const way = unit(sub(a.end, a.start))
  const [near, far] = [b.start, b.end].map((point) => cross(way, sub(point, a.start)))
  const isParallel = Math.abs(near - far) < stub / 50
  if (!isParallel || Math.abs(near) >= (a.width + b.width) / 2) return reason.notParallel
  const { endLines } = twoDuctFun(ducts, stub).customedProps
  const middles = endLines.map(({ leftPoint, rightPoint }) => along(leftPoint, sub(rightPoint, leftPoint), 0.5))
  const out = dot(sub(middles[1], middles[0]), way) < 0 ? negate(way) : way
  const hasRoom = ducts.every((duct, i) => {
    const on = i ? out : negate(out)
    return [duct.start, duct.end].some((point) => dot(sub(point, middles[i]), on) > SHORTEST)
  })
  return hasRoom ? { typeName: HvacType.REDUCER, customedProps: { systemType, endLines } } : reason.noRoom
}

// ----- storing -----

/** Brings a fitting into the drawing with its layers. `newDuct` is the one that its plan calls new. */
export function storeFitting(
  transaction: BatchRequestTransaction,
  { typeName, customedProps }: FittingPlan,
  newDuct?: DbAirDuct,
): DbEntity {
  const named = (id: string | undefined) => (id === NEW_DUCT ? newDuct?.selId : id)
  const { endPoints, endLines, systemType } = customedProps
  const { layerId, ...lines } = ductLayerIds(systemType, LayerCategory.airDuct, transaction)
  const isBend = typeName === HvacType.ZIG_ZAG_BEND
  const { midLineLayerId: midLayerId, endLineLayerId: endLayerId } = lines
  return transaction.newEntity(typeName, {
    ...newEntityAttrs(transaction.drawing),
    layerId,
    customedProps: {
      ...customedProps,
      ...(isBend ? { midLayerId, endLayerId } : lines),
      ...(endPoints && { endPoints: endPoints.map((end) => ({ ...end, id: named(end.id) })) }),
      ...(endLines && { endLines: endLines.map((end) => ({ ...end, partnerID: named(end.partnerID) })) }),
    },
  }) as DbEntity
}
