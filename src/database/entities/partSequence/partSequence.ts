/*
 * Draws a part number beside a leader, as a block whose child entities are built from a few
 * properties. The position is where the leader starts and the turn point where it ends; the far
 * end of the number is derived from them, from the measured text width and from the level
 * direction. Moving, turning, scaling and mirroring go through transformBy, which maps both points
 * and scales the text height but leaves the rotation of the text alone. placeBy does the same and
 * then adds the turn of the matrix to that rotation.
 */
import { DEFAULT_COLOR, IndexColorEnum } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import { type CmdTypeEnum, RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { toRadian, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, dot, midPoint, sub, transform } from '#geometry/base/vec.ts'
import { DbCustomBlockEntity } from '../block/customBlockEntity.ts'
import { mirroring, moving, scaling, turning, turnOf } from '../base/motions.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import { sizeItem, styleOptions } from '../base/propertyRows.ts'
import { VerticalMode } from '../text/layoutTypes.ts'

export interface SequenceProps {
  /** Where the leader turns towards the number, in the drawing's coordinates like the position. */
  turnPoint: Point
  /** The first one is shown. */
  sequences: number[]
  textHeight: number
  textStyleId?: string
  /**
   * The ratio that textHeight was last fitted to; drawingRatioChange reads it before storing the
   * new one.
   */
  drawingRatio?: number
  /** Of the user's coordinate system when it was made, in degrees. The number lies level there. */
  drawingRotate?: number
}

/**
 * Counts as the old ratio when a symbol has none, or has 0.
 */
const DEFAULT_RATIO = 100

/** The number of a part in an assembly drawing, at the end of a leader that starts on the part. */
export class DbMechanicalSequence extends DbCustomBlockEntity<SequenceProps> {
  static override readonly typeName: string = ObjectNameEnum.PartSequence
  static override readonly defaultProps = { turnPoint: { x: 0, y: 0 }, sequences: [], textHeight: 3.5 }
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.textStyleId', type: RefIdType.TextStyle }]

  /** By which part numbers are put in order. */
  get firstNumber(): number {
    // An empty list gives 0, a number that setProperty does not accept as input.
    return this.customedProps.sequences[0] ?? 0
  }

  // ----- content -----

  override buildTemplateEntitiesAttributes({ turnPoint }: SequenceProps): TemplateRecord[] {
    // Children are laid out relative to the position, so the leader starts at (0, 0). With the
    // position (100, 100) and the turn (130, 140) it ends at (30, 40).
    const { position, layerId } = this.attrs
    const turn = sub(turnPoint, position)
    // With a layer id the children take their colour from the block; without one they are green.
    const color = layerId ? DEFAULT_COLOR.byBlock : IndexColorEnum.GREEN
    const texts = this.getTextModels(turn, sub(this.getInitialEndPoint(), position))
    const leader = { typeName: ObjectNameEnum.Line, x1: 0, y1: 0, x2: turn.x, y2: turn.y }
    return [...texts, leader].map((record) => ({ ...record, color }))
  }

  /**
   * Shared by the visible text and by the temporary one that getInitialEndPoint measures, so that
   * content, height and style agree. If they differed, the gaps beside the number would be wrong.
   */
  private get textRecord(): TemplateRecord {
    const { sequences, textHeight, textStyleId, drawingRotate } = this.customedProps
    return {
      typeName: ObjectNameEnum.MultiText,
      delta: JSON.stringify([{ insert: String(sequences[0] ?? '') }]),
      fontSize: textHeight,
      ...(drawingRotate && { rotate: drawingRotate }),
      ...(textStyleId && { textStyleId }),
    }
  }

  /** The number stands between the two, half its height away from either. */
  private getTextModels(turn: Point, end: Point): TemplateRecord[] {
    // Centred both ways on the midpoint. The end lies the text width plus one height beyond the
    // turn: with a width of 6 and a height of 5 the span is 11, and the text fills 2.5 to 8.5 of
    // it.
    const place = { position: midPoint(turn, end), alignment: 'middle', verticalMode: VerticalMode.middle }
    // An empty list gives no text record, which leaves the leader on its own.
    return this.customedProps.sequences.length ? [{ ...this.textRecord, ...place }] : []
  }

  /** Where the number ends: it leads on from the turn, away from the part. */
  getInitialEndPoint(): Point {
    const { turnPoint, textHeight, drawingRotate = 0 } = this.customedProps
    // The width depends on how the text is laid out, so a temporary text with the same record is
    // made to read it.
    const { width } = this._drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
      ...this.textRecord,
      position: turnPoint,
    })
    const level = unitAt(toRadian(drawingRotate))
    // The sign of the projection on the level direction picks the side. From (100, 100) to (130,
    // 140) it is 30, so the number goes on to the right; to (70, 140) it is -30 and the number
    // goes left. A turn straight above or below gives 0 and counts as the right side.
    const side = dot(sub(turnPoint, this.attrs.position), level) < 0 ? -1 : 1
    return along(turnPoint, level, side * (width + textHeight))
  }

  override checkUsingTextStyle(id: string): boolean {
    return this.customedProps.textStyleId === id || super.checkUsingTextStyle(id)
  }

  // ----- grips -----

  override getRelativeGripPoints(): GripPoint[] {
    // The order fixes the indices that moveGripPointsAt takes: 0 for the position, 1 for the turn.
    return [{ x: 0, y: 0 }, sub(this.customedProps.turnPoint, this.attrs.position)]
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    // Grip 0 becomes a translation, so the turn point goes along and the leader keeps its shape.
    // Grip 1 sets the turn alone, and other indices change nothing.
    if (index === 0) this.translate(sub(newPos, this.attrs.position))
    else if (index === 1)
      this.updateCustomedProps((props) => {
        props.turnPoint = { x: newPos.x, y: newPos.y }
      })
  }

  // ----- transformations: both points move, the number stays upright -----

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // The turn point is stored in the drawing's coordinates, so it has to be mapped together with
    // the position; mapping one alone would bend the leader. drawingRotate is carried over
    // unchanged, which keeps the number level when the symbol is rotated.
    const { position, customedProps } = this.attrs
    const { turnPoint, textHeight } = customedProps
    const props = {
      ...customedProps,
      turnPoint: transform(turnPoint, tf),
      textHeight: textHeight * Matrix.calcScaleValue(tf),
    }
    // Both points and the height are set in one call, so no state with half of the change is
    // stored in between.
    this.replaceAttrs({ ...this.attrs, position: transform(position, tf), customedProps: props }, skipChangedKeys)
  }
  /** In a turned block the number turns with the rest. */
  override placeBy(tf: MatrixRecord): void {
    this.transformBy(tf)
    const turn = turnOf(tf)
    // The turn is added to an angle in degrees and has to be in degrees too. A missing angle
    // counts as 0, and a turn of 0 skips the update.
    if (turn)
      this.updateCustomedProps((props) => {
        props.drawingRotate = (props.drawingRotate ?? 0) + turn
      })
  }
  override translate(offset: Point): void {
    this.transformBy(moving(offset))
  }
  override rotate(angle: number, base?: Point): void {
    this.transformBy(turning(angle, base))
  }
  override scale(basePoint: Point, factor: number): void {
    this.transformBy(scaling(basePoint, factor))
  }
  override mirror(p1: Point, p2: Point): void {
    this.transformBy(mirroring(p1, p2))
  }

  override isSpecialCmd(kind: CmdTypeEnum): boolean {
    return kind === 'ROTATE' || super.isSpecialCmd(kind)
  }

  /** Only the number grows: the leader goes on pointing at the part. */
  override drawingRatioChange(ratio: number): void {
    // Written as a negation so that NaN is refused along with zero and negative ratios.
    if (!(ratio > 0)) return
    this.updateCustomedProps((props) => {
      // The height needs the old ratio, so the new one is stored afterwards. Going from 100 to 50
      // turns a height of 5 into 2.5, and going back to 100 restores 5.
      props.textHeight *= ratio / (props.drawingRatio || DEFAULT_RATIO)
      props.drawingRatio = ratio
    })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    const styles = styleOptions(this._drawing.textStyles)
    return [
      ...super.getProperty({ withShapes: false }),
      {
        groupIntlId: 'word.text',
        items: [
          { name: 'firstNumber', intlId: 'noun.partSequence.number', kind: 'int-number' },
          { name: 'customedProps.textStyleId', intlId: 'word.textStyle', kind: 'select', options: styles },
          sizeItem('customedProps.textHeight', 'noun.property.textHeight'),
        ],
      },
    ]
  }

  override getPropertyByKey(key: string): unknown {
    // This key names no stored property. The number lives in the list, so the key is answered
    // before the base class is asked.
    if (key === 'firstNumber') return this.firstNumber
    const value = super.getPropertyByKey(key)
    // A symbol without a text style of its own shows the drawing's standard style. Reading does
    // not store it.
    return key === 'customedProps.textStyleId' ? (value ?? this._drawing.getStandardTextStyleId()) : value
  }

  override setProperty(key: string, value: unknown): void {
    if (key !== 'firstNumber') {
      // A text height that is zero, negative or not a number is dropped silently; other keys pass
      // on to the base class unchecked.
      if (key !== 'customedProps.textHeight' || Number(value) > 0) super.setProperty(key, value)
      return
    }
    // Rounding comes before the test, so 0.4 becomes 0 and is refused while 0.5 becomes 1. Text
    // that is no number gives NaN and fails the test as well.
    const number = Math.round(Number(value))
    if (number > 0)
      this.updateCustomedProps((props) => {
        // Replaces the first entry and keeps the rest: [12, 4] set to 7 gives [7, 4]. An empty
        // list gets its first entry this way.
        props.sequences = [number, ...props.sequences.slice(1)]
      })
  }
}

export const isDbMechanicalSequence = (object: unknown): object is DbMechanicalSequence =>
  object instanceof DbMechanicalSequence
