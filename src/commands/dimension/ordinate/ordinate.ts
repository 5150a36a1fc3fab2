/*
 * Describes to the shared dimension command how an ordinate dimension is asked for and built. Two
 * points are needed, the measured one and the end of the leader, and the second settles whether x
 * or y is shown unless the user has named the axis. The build step makes a plain record and lets
 * the geometry class work out the angle and place of the text from it.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { GeoOrdinateDimension } from '#database/entities/dimension/ordinate/geoOrdinate.ts'
import type { OrdinateAttrs } from '#database/entities/dimension/record.ts'
import { BY_LAYER_WEIGHT } from '#database/entities/dimension/style.ts'
import { copyPoint, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import type { DimensionKind, DimensionStep } from '../kind.ts'

const { OrdinateDimension } = ObjectNameEnum

const feature: DimensionStep = { ask: 'cmd.dimension.featurePoint' }
const leaderEnd: DimensionStep = {
  ask: 'cmd.dimension.leaderEndPoint',
  isPlacing: true,
  choices: [
    { intlId: 'noun.xDatum', abbreviation: 'X', choose: { axis: 'x' } },
    { intlId: 'noun.yDatum', abbreviation: 'Y', choose: { axis: 'y' } },
  ],
}
/** It looks like its layer, whatever is chosen for other objects. */
const look = { color: DEFAULT_COLOR.byLayer, lineType: LINE_TYPE.byLayer, lineWeight: BY_LAYER_WEIGHT }

/** One coordinate of a point; the direction of the leader says which. */
export const ordinate: DimensionKind = {
  commitName: 'RadialDimensionCmd',
  layerFunction: 'DIMENSION',
  // It states where something was built, also when that is drawn elsewhere later.
  isAssociative: false,
  // With no point yet it asks for the feature, with one for the leader, and with two the index is
  // past the end, so undefined says that nothing is left to ask.
  next: (points) => [feature, leaderEnd][points.length],
  baseOf: ({ definePoint }: any) => definePoint,
  build([picked], style, { point }) {
    // A leader without length has no direction from which an axis could be chosen.
    if (!picked || samePoint(picked.point, point)) return undefined
    const { axis, chosen, drawing, origin, dimensionText } = style
    // Turned back by the angle of the user's axes, so that level and upright are meant as he sees
    // them.
    const way = rotateVector(sub(point, picked.point), -axis)
    // A leader from (100, 200) to (300, 220) goes 200 across and 20 up, so it shows y. At exactly
    // 45 degrees the comparison is false and x is shown.
    const useYAxis = chosen.axis ? chosen.axis === 'y' : Math.abs(way.x) > Math.abs(way.y)
    const record = {
      typeName: OrdinateDimension,
      ...look,
      definePoint: copyPoint(picked.point),
      leaderEndPoint: copyPoint(point),
      origin: copyPoint(origin),
      useXAxis: !useYAxis,
      useYAxis,
      ...(axis && { rotation: axis }),
      defaultTextPt: true,
    }
    const context = { drawing, style: style.infoOf(OrdinateDimension) }
    const { textRotate, readAxis } = style
    // The geometry needs the text settings to find the angle and place of the text. They stay out
    // of the plain record, so of these three the result has only a textRotate, and that is the
    // computed one.
    const own = { ...record, dimensionText, textRotate, readAxis } as unknown as OrdinateAttrs
    const geo = new GeoOrdinateDimension(own, context)
    return { ...record, textRotate: geo.getTextAngle(), textPt: geo.getHorizontalOffsetTextPoint(own.leaderEndPoint) }
  },
}
