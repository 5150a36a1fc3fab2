/*
 * Describes to the shared dimension command how radius and diameter dimensions are picked and
 * built. Both ask for an arc or circle and then for a place, and both put the chord point where
 * the ray from the centre to the pointer meets the circle. They differ in type, commit name and
 * the point at the other end, which is the centre or the opposite side. The geometry class then
 * decides where the text stands.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoRadialDimension } from '#database/entities/dimension/radial/geoRadial.ts'
import { extArcOf } from '#database/entities/dimension/radial/extArc.ts'
import type { RadialAttrs } from '#database/entities/dimension/record.ts'
import type { Round } from '#database/entities/dimension/roundChange.ts'
import { arcCircle } from '#geometry/arc/arcMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { pointTowards, samePoint } from '#geometry/base/vec.ts'
import type { DimensionKind, DimensionStep } from '../kind.ts'
import { placeOnCurve } from '../linear.ts'
import type { CurveRecord } from '../pickCurve.ts'

const { Arc, Circle, DiametricDimension, RadialDimension } = ObjectNameEnum

export const arcOrCircle: DimensionStep = { ask: 'noun.arcOrCircle', picks: [Arc, Circle] }

/**
 * Brings arcs and circles to one form with centre and radius. An arc is kept along with it,
 * because its ends matter later, and for a line or no curve the result is undefined.
 */
export function roundOf(curve: CurveRecord | undefined): Round | undefined {
  if (curve?.typeName !== Circle && curve?.typeName !== Arc) return undefined
  const { cx, cy, radius } = curve.typeName === Arc ? arcCircle(curve) : curve
  return { center: { x: cx, y: cy }, radius, ...(curve.typeName === Arc && { arc: curve }) }
}

/** Through the place of the pointer, where the style lets the text stand there. */
const kindOf = (typeName: string, commitName: string, farEnd: (round: Round, chord: Point) => Partial<RadialAttrs>) =>
  ({
    commitName,
    layerFunction: 'DIMENSION',
    // First the curve, then the place, then undefined once both are there.
    next: ([picked, placed]) => (picked ? (placed ? undefined : placeOnCurve) : arcOrCircle),
    // A diameter record has no centre, so it is found halfway between the two ends of the chord.
    baseOf: ({ center, farChordPoint, chordPoint }: any) =>
      center ?? { x: (farChordPoint.x + chordPoint.x) / 2, y: (farChordPoint.y + chordPoint.y) / 2 },
    build([picked], style, { point }) {
      const round = roundOf(picked?.curve)
      // With the pointer on the centre there is no direction for the chord.
      if (!round || samePoint(round.center, point)) return undefined
      // With centre (100, 200), radius 50 and the pointer at (100, 290) this is (100, 250).
      const chordPoint = pointTowards(round.center, point, round.radius)
      const { drawing, dimensionText, textRotate, readAxis, axis } = style
      // Worked out for arcs only; for a circle it is undefined, and spreading that into the record
      // adds nothing.
      const arc = round.arc && extArcOf(round)
      const record = { typeName, chordPoint, ...farEnd(round, chordPoint), ...arc, ...(axis && { crossAngle: axis }) }
      const context = { drawing, style: style.infoOf(typeName) }
      // Given to the geometry for placing the text, but not part of the returned record.
      const look = { dimensionText, textRotate, readAxis }
      const geo = new GeoRadialDimension({ ...record, ...look } as unknown as RadialAttrs, context)
      // The style may shift the text away from the pointer, so the geometry's point is stored and
      // not the pointer's. It was placed by hand, hence not the default place.
      return { ...record, textPt: geo.getTextPointAt({ x: point.x, y: point.y }), defaultTextPt: false }
    },
  }) satisfies DimensionKind

export const radial: DimensionKind = kindOf(RadialDimension, 'RadialDimensionCmd', ({ center }) => ({ center }))

/**
 * The chord point mirrored in the centre: a chord point (100, 250) on a circle around (100, 200)
 * gives (100, 150).
 */
export const diametric: DimensionKind = kindOf(DiametricDimension, 'DiametricDimensionCmd', ({ center }, chord) => ({
  farChordPoint: { x: 2 * center.x - chord.x, y: 2 * center.y - chord.y },
}))
