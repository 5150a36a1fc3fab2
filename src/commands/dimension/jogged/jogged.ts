/*
 * Defines how a jogged radius is asked for and built from an arc or circle, a shown centre, a
 * place for the line and a place for the jog. The same build serves each step: answers still to
 * come are replaced by the pointer or by a point derived from the others. Geometry is made first
 * to find a jog that fits, then again to check the result.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoJoggedDimension } from '#database/entities/dimension/jogged/geoJogged.ts'
import { extArcOf } from '#database/entities/dimension/radial/extArc.ts'
import type { JoggedAttrs } from '#database/entities/dimension/record.ts'
import { copyPoint, midPoint, pointTowards, samePoint } from '#geometry/base/vec.ts'
import type { DimensionKind, DimensionStep } from '../kind.ts'
import { place } from '../linear.ts'
import { arcOrCircle, roundOf } from '../radial/radial.ts'

/**
 * Indexed by the number of answers, so the order must match what build takes apart. After the
 * fourth answer there is no step left, and the dimension is complete.
 */
const steps: readonly DimensionStep[] = [
  { ...arcOrCircle, ask: 'help.selectArcOrCircle' },
  { ask: 'cmd.dimension.centerOfIllustration' },
  place,
  { ask: 'cmd.dimension.bendLocation' },
]

/** The radius of something large: its centre is drawn nearer, and the line turns aside to it. */
export const jogged: DimensionKind = {
  // Undo names it like a radius.
  commitName: 'RadialDimensionCmd',
  layerFunction: 'DIMENSION',
  next: (points) => steps[points.length],
  build([picked, override, placed], style, { point }) {
    const round = roundOf(picked?.curve)
    if (!round) return undefined
    const { center, radius } = round
    // The radius points to where the line was placed, before that to the pointer, and while the
    // centre is being chosen to where the curve was picked.
    const towards = placed?.point ?? (override ? point : picked.point)
    // A point at the centre gives no direction for the radius.
    if (samePoint(center, towards)) return undefined
    // With the centre at 500, -500 and a radius of 1000, a line placed at 500, 450 has its
    // arrowhead at 500, 500.
    const chordPoint = pointTowards(center, towards, radius)
    const overrideCenter = copyPoint(override?.point ?? point)
    const joggedPoint = midPoint(chordPoint, overrideCenter)
    const record = { center, chordPoint, overrideCenter, joggedPoint, ...(round.arc && extArcOf(round)) }
    const { drawing, dimensionText, textRotate, readAxis } = style
    const context = { drawing, style: style.infoOf(ObjectNameEnum.JoggedDimension) }
    const look = { dimensionText, textRotate, readAxis }
    const geoOf = (attrs: JoggedAttrs) => new GeoJoggedDimension({ ...attrs, ...look }, context)
    // Until the line is placed the pointer isn't about the jog, so the midpoint is used.
    // Afterwards getJogAt keeps the jog within its limits.
    const made = { ...record, joggedPoint: geoOf(record).getJogAt(placed ? point : joggedPoint) }
    const geo = geoOf(made)
    // A shown centre that coincides with the true one is let through even where the geometry isn't
    // legal.
    if (!geo.isLegal() && !samePoint(center, overrideCenter)) return undefined
    // The text stands where the line was placed, as long as there is a line.
    const text = override && geo.isOnChordLine(towards) ? { textPt: copyPoint(towards), defaultTextPt: false } : {}
    return { typeName: ObjectNameEnum.JoggedDimension, ...made, ...text }
  },
}
