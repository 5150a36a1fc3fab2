import type { EntityAttrs } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import type { StyleOverrides } from './style.ts'

/** An owner of texts: identifiers, or whole records while a record is handed over. */
export interface WithTextsAttrs extends EntityAttrs {
  multiTexts?: (string | ObjectAttrs)[]
  annos?: (string | ObjectAttrs)[]
  textStyleId?: string
  nestedEntities?: ObjectAttrs[]
}

/** What all kinds of dimensions store. */
export interface DimensionAttrs extends WithTextsAttrs {
  /** Without one it has the standard style. */
  styleId?: string
  dimensionInfo?: StyleOverrides
  tempDimensionInfo?: StyleOverrides | null
  /** The user's text as JSON text of its runs; "<>" stands for the measured value. */
  dimensionText?: string
  /** The middle of a moved text, or a point of the dimension line that the text goes with. */
  textPt?: Point | null
  /** Whether the text stands where its style puts it, whatever `textPt` says. */
  defaultTextPt?: boolean
  /** Degrees; 0 leaves the angle to the style. */
  textRotate?: number
  /** Degrees; the x axis of whoever reads it, in a plan that was turned when the dimension was drawn. */
  readAxis?: number
  /** Entities that the dimension measures, where no association names them. */
  startEntId?: string
  endEntId?: string
  partnerId?: string
  /** Values that take the place of the measured one. */
  measurement?: number
  alternateMeasurement?: number
  /** A picture that another program has drawn: its pieces, or a block. */
  lines?: (string | ObjectAttrs)[]
  hatches?: string[]
  blockReferences?: string[]
  extractId?: string
  dimBlockPosition?: Point
  /** Degrees. */
  dimBlockRotation?: number
  dimBlockSx?: number
  dimBlockSy?: number
}

/** Between two points. */
export interface TwoPointAttrs extends DimensionAttrs {
  linePoint1: Point
  linePoint2: Point
  /** The end of the dimension line on the second extension line. */
  dimLinePoint: Point
  /** Of slanted extension lines, in radians, seen from the dimension line. */
  oblique?: number
}

export interface RotatedAttrs extends TwoPointAttrs {
  /** Of the dimension line, in radians. */
  rotation: number
}

/** With an arc for its dimension line. */
export interface ArcDimensionAttrs extends DimensionAttrs {
  /** The arc runs through it, or through the circle point in its direction. */
  arcPoint: Point
  /** The arc goes on to a text beside it. */
  extArcOn?: boolean
  /** From the text to the arc. */
  leader?: boolean
}

/** Between two lines. */
export interface AngularAttrs extends ArcDimensionAttrs {
  lineStart1: Point
  lineEnd1: Point
  lineStart2: Point
  lineEnd2: Point
}

/** At a vertex. */
export interface PointAngularAttrs extends ArcDimensionAttrs {
  centerPoint: Point
  linePoint1: Point
  linePoint2: Point
}

/** Of a circle or an arc. */
export interface RoundDimensionAttrs extends DimensionAttrs {
  /** Where the arrowhead is. */
  chordPoint: Point
  /** Of the measured arc, counter-clockwise, in radians. */
  extArcStartAngle?: number
  extArcEndAngle?: number
}

/** From the centre, or from the opposite point of the circle. */
export interface RadialAttrs extends RoundDimensionAttrs {
  /** Along which the cross in the centre lies: the user's x axis, in radians. */
  crossAngle?: number
  center?: Point
  farChordPoint?: Point
}

/** One coordinate of a point. */
export interface OrdinateAttrs extends DimensionAttrs {
  definePoint: Point
  /** Where the text is. */
  leaderEndPoint: Point
  origin: Point
  /** One of them is set. The leader runs across the axis that is measured along. */
  useXAxis: boolean
  useYAxis: boolean
  /** Of the x axis, in radians. */
  rotation?: number
}

/** From a centre that stands in for the true one. */
export interface JoggedAttrs extends RoundDimensionAttrs {
  center: Point
  overrideCenter: Point
  joggedPoint: Point
}
