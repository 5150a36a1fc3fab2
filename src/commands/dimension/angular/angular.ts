/*
 * Describes how an angular dimension is asked for and built. `questions` derives the list of steps
 * from the first answer, and the number of answers tells `next`, `accepts` and `build` how far
 * things have come. Once these steps are answered, `measured` turns them into an angle without an
 * arc, and `build` adds the arc and the text from the pointer. Two lines give an
 * `AngularDimension`; arcs, circles and typed points give a `PointAngularDimension`.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoAngularDimension, GeoPointAngularDimension } from '#database/entities/dimension/angular/geoAngular.ts'
import { GeoArcDimension } from '#database/entities/dimension/geoArc.ts'
import type { AngularAttrs, PointAngularAttrs } from '#database/entities/dimension/record.ts'
import { arcCenter } from '#geometry/arc/arcMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, cross, pointTowards, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { linesCrossing } from '#geometry/line/lineMath.ts'
import type { Answer, DimensionKind, DimensionRecord, DimensionStep, NewDimensionStyle } from '../kind.ts'
import { placeOnCurve, textAt } from '../linear.ts'

const { AngularDimension, Arc, Circle, Line, PointAngularDimension } = ObjectNameEnum

const vertex: DimensionStep = { ask: 'cmd.dimension.vertex', called: 'cmd.dimension.specifyVertex' }
/**
 * Going on without picking a curve leads to the vertex, whose answer then takes the place of the
 * pick as the first one.
 */
const pick: DimensionStep = { ask: 'cmd.dimension.arcCircleOrLine', picks: [Arc, Circle, Line], otherwise: vertex }
const secondLine: DimensionStep = { ask: 'noun.line.second', picks: [Line] }
const firstLeg: DimensionStep = { ask: 'noun.point.angularFirst' }
const secondLeg: DimensionStep = { ask: 'noun.point.angularSecond' }
const legOnCircle: DimensionStep = { ...secondLeg, isOnCurve: true }
const quadrant: DimensionStep = { ask: 'cmd.dimension.quadrant' }
/** With the angle chosen once, the text may stand beside it. */
const quadrantChoice = { intlId: 'noun.quadrant', abbreviation: 'Q', choose: { isQuadrant: true } }

/** What is asked before the arc is placed. */
function questions(first?: Answer): DimensionStep[] {
  switch (first?.curve?.typeName) {
    case Line:
      return [pick, secondLine]
    case Circle:
      return [pick, legOnCircle]
    case Arc:
      return [pick]
    default:
      return first ? [vertex, firstLeg, secondLeg] : [pick]
  }
}

type Ends = readonly [start: Point, end: Point]
const endsOf = ({ curve }: Answer): Ends | undefined =>
  curve?.typeName === Line
    ? [
        { x: curve.x1, y: curve.y1 },
        { x: curve.x2, y: curve.y2 },
      ]
    : undefined

/** Lines whose directions differ by a smaller sine measure nothing. */
const PARALLEL = 1e-6
/**
 * Both directions are cut to unit length, so the cross product is the sine of the angle however
 * long the lines are: 1 for a level and an upright line, 0 for two level ones.
 */
const doCross = ([a, b]: Ends, [c, d]: Ends) => Math.abs(cross(unit(sub(b, a)), unit(sub(d, c)))) > PARALLEL

/**
 * `arcPoint` is missing on purpose: the angle is known before the arc has a place, and `build`
 * adds it.
 */
type Angle =
  | ({ typeName: typeof AngularDimension } & Omit<AngularAttrs, 'arcPoint'>)
  | ({ typeName: typeof PointAngularDimension } & Omit<PointAngularAttrs, 'arcPoint'>)

/**
 * If two of the three points coincide, a leg has no direction or both legs are the same, so there
 * is no angle.
 */
const atVertex = (center: Point, linePoint1: Point, linePoint2: Point): Angle | undefined =>
  samePoint(center, linePoint1) || samePoint(center, linePoint2) || samePoint(linePoint1, linePoint2)
    ? undefined
    : {
        typeName: PointAngularDimension,
        centerPoint: copyPoint(center),
        linePoint1: copyPoint(linePoint1),
        linePoint2: copyPoint(linePoint2),
      }

/** What is measured, once it is known. */
function measured([first, second, third]: readonly Answer[]): Angle | undefined {
  const { curve } = first
  if (!curve) return second && third && atVertex(first.point, second.point, third.point)
  // An arc is complete with one pick, so this comes before the test for a second answer.
  if (curve.typeName === Arc) return atVertex(arcCenter(curve), curve.start, curve.end)
  if (!second) return undefined
  if (curve.typeName === Circle) {
    const center = { x: curve.cx, y: curve.cy }
    // Brings a click onto the circle: with center (800, 200) and radius 50, a click at (800, 290)
    // becomes (800, 250).
    const onCircle = (point: Point) => pointTowards(center, point, curve.radius)
    return atVertex(center, onCircle(first.point), onCircle(second.point))
  }
  const [one, other] = [endsOf(first), endsOf(second)]
  if (!one || !other || !doCross(one, other)) return undefined
  return { typeName: AngularDimension, lineStart1: one[0], lineEnd1: one[1], lineStart2: other[0], lineEnd2: other[1] }
}

/**
 * Lines carry no vertex of their own, so their crossing is computed. `measured` has refused
 * parallel lines before, so there is one to find.
 */
const vertexOf = (angle: Angle | DimensionRecord): Point => {
  const { centerPoint, lineStart1, lineEnd1, lineStart2, lineEnd2 } = angle as any
  return centerPoint ?? linesCrossing(lineStart1, lineEnd1, lineStart2, lineEnd2)
}

/** The angle stays, arc and text go where the pointer is. */
function withTextAt(record: DimensionRecord, style: NewDimensionStyle, point: Point): DimensionRecord {
  const context = { drawing: style.drawing, style: style.infoOf(record.typeName) }
  // `translateTextPt` writes the place of the text into this new object, which is then returned;
  // `record` keeps its fields.
  const attrs = { ...record, extArcOn: true } as any
  const geo =
    record.typeName === AngularDimension
      ? new GeoAngularDimension(attrs, context)
      : new GeoPointAngularDimension(attrs, context)
  GeoArcDimension.translateTextPt(attrs, geo as GeoArcDimension, copyPoint(point))
  return attrs
}

/** Between two lines, at a vertex, or of an arc. */
export const angular: DimensionKind = {
  commitName: 'AngularDimensionCmd',
  next(points, { isQuadrant }) {
    const asked = questions(points[0])
    if (points.length < asked.length) return asked[points.length]
    // Counts the answers beyond the questions. With a quadrant, 0 asks for it, 1 asks for the
    // place and 2 ends; without one, 0 asks for the place and 1 ends.
    const more = points.length - asked.length
    if (isQuadrant) return [quadrant, placeOnCurve][more]
    return more ? undefined : { ...placeOnCurve, choices: [quadrantChoice] }
  },
  // Tests just the answer that completes the questions, which is where parallel lines or
  // coinciding points show; earlier and later ones pass.
  accepts: (points) => points.length !== questions(points[0]).length || measured(points) !== undefined,
  baseOf: (record) => vertexOf(record),
  build(points, style, { point }) {
    const { length } = questions(points[0])
    const angle = points.length >= length ? measured(points) : undefined
    // With the pointer on the vertex the arc would have no radius.
    if (!angle || samePoint(point, vertexOf(angle))) return undefined
    // An answer beyond the questions is the quadrant point. It fixes the arc, and the pointer then
    // moves the text.
    const chosen = points[length]
    if (chosen) return withTextAt({ ...angle, arcPoint: copyPoint(chosen.point) }, style, point)
    return { ...angle, arcPoint: copyPoint(point), ...textAt(style, angle.typeName, copyPoint(point)) }
  },
}
