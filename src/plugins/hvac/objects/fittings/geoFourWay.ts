/*
 * Works out how far the mouths of a duct crossing lie from its centre, which wall lines join its
 * arms, and which rows the dialog offers. fourWayReaches and fourWayWalls share cornerRadius, so
 * the room left for a rounded corner fits the arc that is drawn there. Both count on the order of
 * the arms: the inlet, the one opposite, then the two branches.
 */
import { cross, dot } from '#geometry/base/vec.ts'
import type { Arm } from '#plugins/shared/fittings/contacts.ts'
import { clearOf, type OutlineArm, outline, STUB, type Stroke } from '#plugins/shared/fittings/outline.ts'
import { type UnitShape, UnitShapeEnum } from '../../names.ts'
import { seam } from './geoTee.ts'

/** What a four-way stores as its style. */
export const CategoryEnum = {
  radiusFour: 'radiusFour',
  verticalFour: 'verticalFour',
  commonFour: 'commonFour',
} as const
/** The same by the names of their shapes. */
export const AirDuctFourWayStyleEnum = {
  rounded: CategoryEnum.radiusFour,
  vertical: CategoryEnum.verticalFour,
  ordinary: CategoryEnum.commonFour,
} as const

/**
 * A style that is neither of these two counts as rounded, an unknown or empty one included.
 */
const isRounded = (style: string) => style !== CategoryEnum.verticalFour && style !== CategoryEnum.commonFour

/**
 * A ratio of 0 or NaN counts as 1. Ducts 400 and 200 wide with ratio 1 get a radius of 100.
 */
const cornerRadius = (a: Arm, b: Arm, ratio: number): number => (Math.min(a.width, b.width) / 2) * (ratio || 1)

const angleBetween = ({ way: v }: Arm, { way: w }: Arm): number => Math.abs(Math.atan2(cross(v, w), dot(v, w)))
/**
 * Takes unit vectors: a dot product under −0.9999 lets the arms miss a straight line by about 0.8
 * degrees.
 */
const inLine = (a: Arm, b: Arm): boolean => dot(a.way, b.way) < 1e-4 - 1

/** Nothing when its ducts aren't two straight ones that cross. */
export function fourWayReaches(arms: readonly Arm[], style: string, ratio: number, stub = STUB): number[] | undefined {
  const [inlet, opposite, ...branches] = arms
  if (!inLine(inlet, opposite) || !inLine(branches[0], branches[1])) return undefined
  if (Math.abs(cross(inlet.way, branches[0].way)) < 1e-2) return undefined
  return arms.map((arm, port) => {
    // An arc touches an arm at radius / tan(half the angle) from the corner: with a radius of 200
    // at a right angle that is 200. Arms in line have no corner between them and add nothing.
    const bends = arms.map((other) =>
      other === arm || inLine(arm, other) || !isRounded(style)
        ? 0
        : cornerRadius(arm, other, ratio) / Math.tan(angleBetween(arm, other) / 2),
    )
    return clearOf(arms, port, arm === opposite ? 2 * stub : stub) + Math.max(...bends)
  })
}

export function fourWayWalls(arms: readonly OutlineArm[], style: string, ratio: number): Stroke[] {
  if (isRounded(style)) return outline(arms, (a, b) => cornerRadius(arms[a], arms[b], ratio))
  const walls = outline(arms, 'sharp')
  // Ports 2 and 3 are the branches, so the main duct itself gets no seam.
  return style === CategoryEnum.commonFour ? [...walls, ...seam(arms, 2), ...seam(arms, 3)] : walls
}

/** A row of the dialog in which fittings are chosen. */
export interface FittingUnit {
  category: string
  shape: UnitShape
  defJoint: string
  unitAttrs: Record<string, unknown>
  geoAttrs: Record<string, unknown>
  /** The name of its picture. */
  thumb: string
  type: string
}

const sizes = (...keys: string[]) => keys.flatMap((key) => ['A', 'B', 'C', 'D'].map((letter) => key + letter))

const picked = (values: Readonly<Record<string, unknown>>, keys: readonly string[]) =>
  Object.fromEntries(keys.filter((key) => values[key] !== undefined).map((key) => [key, values[key]]))

/** The four-ways to choose from, with the values that the setting has for them. */
export function defAirDuctFours(values: Readonly<Record<string, unknown>>): FittingUnit[] {
  const { rounded, vertical, ordinary } = AirDuctFourWayStyleEnum
  const rect = { shape: UnitShapeEnum.rect, defJoint: CategoryEnum.commonFour }
  // The first two rows share this one object: a change made to it through one row shows in the
  // other.
  const allSizes = picked(values, sizes('width', 'thickness'))
  return [
    {
      ...{ category: CategoryEnum.radiusFour, ...rect, thumb: 'airDuctFour_4', type: rounded },
      ...{ unitAttrs: picked(values, ['curvRadius']), geoAttrs: allSizes },
    },
    {
      ...{ category: CategoryEnum.verticalFour, ...rect, thumb: 'airDuctFour_6', type: vertical },
      ...{ unitAttrs: {}, geoAttrs: allSizes },
    },
    {
      ...{ category: CategoryEnum.commonFour, shape: UnitShapeEnum.circle, defJoint: 'scarfFour' },
      ...{ thumb: 'airDuctFour_8', type: ordinary, unitAttrs: {}, geoAttrs: picked(values, sizes('width')) },
    },
  ]
}
