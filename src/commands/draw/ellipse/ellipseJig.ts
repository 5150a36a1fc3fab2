/*
 * Ties the entity types for ellipses and elliptical arcs to the stages that ask for their input.
 * Each jig maps every way of input to one stage class, so switching the way changes the name the
 * stage reads, not the class.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { EllipseArcRecord, EllipseRecord } from '#geometry/base/types.ts'
import { ShapeJig, type Ways } from '../shapeJig.ts'
import { EllipseArcChildStage, EllipseChildStage } from './ellipseStages.ts'
import { ellipseTypes } from './ellipseWays.ts'

/** The stage learns from its name what to ask. */
const all = (Stage: Ways[string]): Ways => Object.fromEntries(ellipseTypes.map((type) => [type, Stage]))

export class EllipseJig extends ShapeJig<EllipseRecord> {
  readonly typeName = ObjectNameEnum.Ellipse
  readonly defaultWay = 'axis'
  readonly ways = all(EllipseChildStage)
}

export class EllipseArcJig extends ShapeJig<EllipseArcRecord> {
  readonly typeName = ObjectNameEnum.EllipseArc
  readonly defaultWay = 'axis'
  readonly ways = all(EllipseArcChildStage)
}
