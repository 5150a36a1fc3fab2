/*
 * Describes how the length of an arc, or of a part of it, is asked for and dimensioned. `steps`
 * lists the questions for the options chosen so far, and `next` takes the one at the number of
 * answers. The answers keep a fixed order that `accepts` and `build` rely on: the picked arc, the
 * two points of a part if chosen, then the place of the dimension line if the text stands apart.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { arcCenter } from '#geometry/arc/arcMath.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { copyPoint, distance, pointTowards, samePoint, sub } from '#geometry/base/vec.ts'
import type { Answer, DimensionKind, DimensionStep } from '../kind.ts'
import { placeOnCurve, textAt } from '../linear.ts'
import { type CurveRecord, nearestOn } from '../pickCurve.ts'

const { Arc, ArcLengthDimension } = ObjectNameEnum

const pick: DimensionStep = { ask: 'noun.segment.arc', picks: [Arc] }
const from: DimensionStep = { ask: 'cmd.dimension.arcLengthFirstPoint', isOnCurve: true }
const to: DimensionStep = { ask: 'cmd.dimension.arcLengthSecondPoint', isOnCurve: true }
const textPlace: DimensionStep = { ask: 'cmd.dimension.textPosition', isPlacing: true }
const part = { intlId: 'noun.partial', abbreviation: 'P', choose: { isPart: true } }
/** The text stands apart, with an arrow to its arc. */
const leader = { intlId: 'noun.leader', abbreviation: 'L', choose: { hasLeader: true } }

/**
 * Built anew from the options, so choosing P after the pick puts two points where the placing was.
 * An option already chosen is no longer offered.
 */
function steps({ isPart, hasLeader }: Readonly<Record<string, any>>): DimensionStep[] {
  const choices = [...(isPart ? [] : [part]), ...(hasLeader ? [] : [leader])]
  return [pick, ...(isPart ? [from, to] : []), { ...placeOnCurve, choices }, ...(hasLeader ? [textPlace] : [])]
}

/** The ends of what is measured, in the order of the arc. */
function endsOf(arc: CurveRecord & ArcRecord, part: readonly Answer[]): [Point, Point] {
  // Clicks beside the arc are replaced by the nearest points on it.
  const [start, end] = part.length ? part.map(({ point }) => nearestOn(arc, point)) : [arc.start, arc.end]
  return [copyPoint(start), copyPoint(end)]
}

/** The length of an arc or of a part of it. */
export const arcDimension: DimensionKind = {
  commitName: 'ArcLengthDimensionCmd',
  next: (points, chosen) => steps(chosen)[points.length],
  // Tests just the second point of a part, which is refused if both come to the same place on the
  // arc.
  accepts([{ curve }, ...part], { isPart }) {
    return !isPart || part.length !== 2 || curve?.typeName !== Arc || !samePoint(...endsOf(curve, part))
  },
  /** Outwards from the middle of the arc. */
  usualSide([picked]) {
    const curve = picked?.curve
    return curve?.typeName === Arc ? sub(picked.point, arcCenter(curve)) : undefined
  },
  // The radius is taken from the first measured point, so the base is where the pointer's
  // direction meets the circle of the arc.
  baseOf({ centerPoint, linePoint1 }: any, pointer) {
    return pointTowards(centerPoint, pointer, distance(centerPoint, linePoint1))
  },
  build([picked, ...more], { chosen, ...style }, { point }) {
    const curve = picked?.curve
    // Answers after the part belong to the placing, so the two are split here.
    const part = more.slice(0, chosen.isPart ? 2 : 0)
    if (curve?.typeName !== Arc || (chosen.isPart && part.length < 2)) return undefined
    const centerPoint = arcCenter(curve)
    // With P and the leader, `more` holds two part points and the place of the arc, so `more[2]`
    // fixes the arc and the pointer carries the text. Without that answer the pointer places the
    // arc.
    const arcPoint = copyPoint(more[part.length]?.point ?? point)
    // On the center the pointer gives neither a direction nor a radius.
    if (samePoint(centerPoint, arcPoint)) return undefined
    const [linePoint1, linePoint2] = endsOf(curve, part)
    const isTextApart = more.length > part.length
    return {
      typeName: ArcLengthDimension,
      centerPoint,
      linePoint1,
      linePoint2,
      arcPoint,
      ...(isTextApart
        ? { textPt: copyPoint(point), defaultTextPt: false, leader: true }
        : textAt({ chosen, ...style }, ArcLengthDimension, copyPoint(point))),
    }
  },
}
