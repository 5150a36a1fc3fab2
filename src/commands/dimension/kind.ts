import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { EntityAttrs } from '#database/core/objects/entity.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import type { DbDimensionStyleInfo } from '#database/entities/dimension/styleInfo.ts'
import type { LayerTranslateKeyEnum } from '#database/layers/functions.ts'
import type { Point } from '#geometry/base/types.ts'
import type { CurveType, PickedCurve } from './pickCurve.ts'

/** What was clicked, typed or picked in one step. */
export interface Answer extends Partial<PickedCurve> {
  point: Point
}

/** A word of the prompt that changes how the dimension is built. */
export interface Choice {
  intlId: string
  abbreviation: string
  /** From then on `style.chosen` has these values. */
  choose: Record<string, unknown>
}

export interface DimensionStep {
  /** Message of what is asked for. */
  ask: string
  /** A curve of one of these types is picked here, not a point. */
  picks?: readonly CurveType[]
  /** What an empty Enter asks for instead. */
  otherwise?: DimensionStep
  /** What the prompt before calls this step, when an empty Enter leads here; "select objects" without it. */
  called?: string
  /** Here the dimension is seen whole, so that its text can be written and turned. */
  isPlacing?: boolean
  /** A place on the curve under the pointer is wanted, or one that a curve may lie under; never a centre. */
  isOnCurve?: boolean
  choices?: readonly Choice[]
}

/** How the dimension will look, and what the user has said of it besides points. */
export interface NewDimensionStyle {
  readonly drawing: DbDrawing
  readonly styleId?: string
  /** Where the style names none. */
  readonly textStyleId?: string
  readonly dimensionInfo: StyleOverrides
  /** JSON text of runs; none for the measured value. */
  readonly dimensionText?: string
  /** Degrees; 0 leaves the angle to the style. */
  readonly textRotate?: number
  /** Degrees; where the user's x axis isn't that of the drawing. */
  readonly readAxis?: number
  readonly chosen: Readonly<Record<string, any>>
  /** Of the user's x axis, in radians. */
  readonly axis: number
  /** Of the user's coordinate system. */
  readonly origin: Point
  /** The style as this type of dimensions takes it. */
  infoOf(typeName: string): DbDimensionStyleInfo
}

export type DimensionRecord = Partial<EntityAttrs> & { typeName: string }

/**
 * A kind of dimension: what is asked, and what comes of the answers. Everything else is the same for all kinds.
 * `DimensionJig` runs it, and `DimensionBaseCmd` stores what it showed.
 */
export interface DimensionKind {
  /** What is asked after these answers; nothing when the dimension is complete. */
  next(points: readonly Answer[], chosen: Readonly<Record<string, any>>): DimensionStep | undefined
  /**
   * The dimension after these answers, with the pointer at the next one; nothing while there is too little. What the
   * pointer showed last is what is stored. Style, text and its angle are there already, and can be written over.
   */
  build(points: readonly Answer[], style: NewDimensionStyle, pointer: Answer): DimensionRecord | undefined
  /** Whether the last answer is of any use after the others; without this all are. */
  accepts?(points: readonly Answer[], chosen: Readonly<Record<string, any>>): boolean
  /** Where a typed length counts from in a placing step, which goes from there towards the pointer. */
  baseOf?(record: DimensionRecord, pointer: Point): Point
  /** The side on which the line is placed by a typed length alone, while the pointer rests on what is measured. */
  usualSide?(points: readonly Answer[], axis: number): Point | undefined
  /** False for kinds that don't follow what they measure. */
  isAssociative?: boolean
  /** Puts it on the layer that the drawing's standard has for this; without one it is the current layer. */
  layerFunction?: keyof typeof LayerTranslateKeyEnum
  /** Of the step of undo. */
  commitName: string
}
