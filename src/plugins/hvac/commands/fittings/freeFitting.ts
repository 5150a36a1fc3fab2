/*
 * Works out a tee or a four-way that stands alone, from the sizes in the panel and a pointer
 * position. `endsOf` lays the ends round a centre at zero, and `at` moves them so that the held
 * end meets the pointer. Angle, mirroring and held end are kept between calls, so another pointer
 * position moves the fitting without turning it.
 */
import { unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, rotateVector, sub } from '#geometry/base/vec.ts'
import { HvacType, UnitKinds, type UnitKind, UnitShapeEnum } from '../../names.ts'
import { fourWayReaches, type FittingUnit } from '../../objects/fittings/geoFourWay.ts'
import { getPointsByType } from '../../objects/fittings/geoTee.ts'
import type { FittingParams } from './fittingFields.ts'
import type { FittingPlan } from './plans.ts'

const CENTER: Point = { x: 0, y: 0 }
const letters = ['A', 'B', 'C', 'D'] as const

function endsOf(kind: UnitKind, { type, category }: FittingUnit, params: FittingParams, stub: number): Point[] {
  const widths = letters.map((letter) => params[`width${letter}`])
  if (kind === UnitKinds.airDuctTee) {
    const { p1, p2, p3 } = getPointsByType(type, CENTER, widths, stub)
    return [p1, p2, p3]
  }
  // A and B face each other along x, C and D along y. The order has to match `letters`, which
  // gives the widths.
  const ways = [Math.PI, 0, Math.PI / 2, -Math.PI / 2].map(unitAt)
  const arms = ways.map((way, i) => ({ way, width: widths[i] }))
  const reaches = fourWayReaches(arms, category, params.curvRadius, stub) ?? []
  return ways.map((way, i) => along(CENTER, way, reaches[i]))
}

/** A fitting without ducts, as it hangs on the pointer by one of its ends. */
export class FreeFitting {
  private port = 0
  private isMirrored = false

  /** `stub` is the straight piece before its mouths. */
  constructor(
    private angle: number,
    private readonly stub: number,
  ) {}

  turn(by: number): void {
    this.angle += by
  }
  turnTo(angle: number): void {
    this.angle = angle
  }
  /** In a line through the pointer. */
  mirror(lineAngle: number): void {
    this.isMirrored = !this.isMirrored
    // A reflection is a flip of y and then a turn. From angle 0, a line at 90 degrees gives 180:
    // (1, 0) goes to (-1, 0), while (0, 1) is flipped to (0, -1) and turned back to (0, 1).
    this.angle = 2 * lineAngle - this.angle
  }
  holdNext(count: number): void {
    this.port = (this.port + 1) % count
  }

  at(pointer: Point, kind: UnitKind, unit: FittingUnit, params: FittingParams): FittingPlan {
    const ends = endsOf(kind, unit, params, this.stub)
    const held = ends[this.port] ?? ends[0]
    const place = (point: Point): Point => {
      // With the held end at zero, flip and turn can't move it off the pointer. A branch at (0,
      // 90) with the outlet at (65, 0) held becomes (-65, 90), and a quarter turn makes that (-90,
      // -65).
      const { x, y } = sub(point, held)
      return add(pointer, rotateVector({ x, y: this.isMirrored ? -y : y }, this.angle))
    }
    const { currShape, currSystemTypes: systemType, curvRadius } = params
    const endPoints = ends.map((end, i) => ({
      ...{ point: place(end), width: params[`width${letters[i]}`] },
      ...(currShape === UnitShapeEnum.rect && { thickness: params[`thickness${letters[i]}`] }),
    }))
    const isTee = kind === UnitKinds.airDuctTee
    // `type` is the section for a tee, but the type of the unit for a four-way, which has its
    // section in `currShape`.
    const props = isTee
      ? { style: unit.type, type: currShape, system: systemType }
      : { style: unit.category, type: unit.type, currShape, curvRadius }
    return {
      typeName: isTee ? HvacType.AirDuctTee : HvacType.AirDuctFourWay,
      customedProps: { position: place(CENTER), endPoints, systemType, ...props },
    }
  }
}
