/*
 * Draws the coordinates of a point as two texts on a level line at the end of a leader, with an
 * optional number beside the point. The texts are stored attributes; after a move tellPlace
 * computes them anew from startPoint if the drawing's setting is dynamic. The stored endPoint
 * gives the side and the least length of the level line, while reach gives the end that is drawn,
 * stretched to fit the texts. The number of decimals is not stored but read from topText, so both
 * texts share it.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { directionAngle, normalizeDegrees } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, copyPoint, distance, rotateAbout, sub } from '#geometry/base/vec.ts'
import {
  draggedEnd,
  leaderAngle,
  LEFT,
  levelEnd,
  movedTail,
  sideAfterTurn,
  tailSide,
} from '#plugins/shared/leaders/levelTail.ts'
import { textBesideLine, type TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { DbDimensionWithArchText } from '../../../shared/annotation/archTextDimension.ts'
import { GeoSymbolDimension } from '../../../shared/annotation/geoSymbolDimension.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'
import type { Writing } from '../../../shared/annotation/writings.ts'
import { getHandleDimensionType } from '../../../shared/archSettings.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import * as coordinates from './coordinates.ts'

export interface PositionAttrs extends SymbolDimensionAttrs, coordinates.Coordinates {
  /** Whose coordinates are shown. */
  startPoint: Point
  /**
   * Where the leader bends into the level line; the line is laid out from here to one side or the
   * other.
   */
  turnPoint: Point
  /** Of the level line that carries the texts. */
  endPoint: Point
  /** A running number beside the point. */
  startNum: string
  /**
   * If absent, it is filled in by beforeSetAttrs.
   */
  startNumPos: Point
  /** On paper. */
  fontHeight: number
  /** From the line to the texts, relative to their height. */
  baseLineRatio: number
  showType?: unknown
}

const DEFAULT_BASELINE_RATIO = 0.3
const ORIGIN: Point = { x: 0, y: 0 }

class GeoPositionDimension extends GeoSymbolDimension<PositionAttrs> {
  override get entities(): DbEntity[] {
    // The end is already the stretched one here, because toGeoSymbolDimension hands over reach in
    // its place.
    const { startPoint, turnPoint, endPoint } = this.attrs
    return [this.createLineModel(startPoint, turnPoint), this.createLineModel(turnPoint, endPoint)]
  }
}

/** One text keeps its letter whatever is written into it. */
const value = (content: 'topText' | 'bottomText'): Writing<PositionAttrs> => ({
  content,
  fontSize: 'fontHeight',
  read(text, attrs) {
    // An untouched text yields no change, so it is not parsed and cut again.
    if (text === attrs[content]) return {}
    // With two decimals, 77.777 written into Y=1000.00 gives Y=77.77. Input that begins with no
    // number leaves the old text.
    return { [content]: coordinates.withValue(attrs[content], text, coordinates.precisionOf(attrs)) ?? attrs[content] }
  },
})

/** The coordinates of a point at the end of a leader. */
export class DbPositionDimension extends DbDimensionWithArchText<PositionAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.PositionDimension
  static override readonly points = ['startPoint', 'turnPoint', 'endPoint', 'startNumPos']
  static override readonly layerKey = LayerTranslateKeyEnum.COORDINATION
  /**
   * The three decimals of the top text are also the starting precision, since there is no
   * attribute for it.
   */
  static override readonly defaultAttrs = {
    ...{ startPoint: ORIGIN, turnPoint: ORIGIN, endPoint: ORIGIN, startNum: '', startNumPos: ORIGIN },
    ...{ topText: 'X=0.000', bottomText: 'Y=0.000', positionType: coordinates.POSITION_TYPE.measure },
    ...{ fontHeight: 3.5, textColor: '7', baseLineRatio: DEFAULT_BASELINE_RATIO },
  }
  static override readonly sizes = ['fontHeight']
  static override readonly looks = ['baseLineRatio', 'showType']
  /**
   * The order matters: textPlaces lists its places in the same order, and reach measures the first
   * two texts as the coordinates.
   */
  static override readonly writings = [
    value('topText'),
    value('bottomText'),
    { content: 'startNum', fontSize: 'fontHeight' },
  ]

  override beforeSetAttrs(record: PositionAttrs): PositionAttrs {
    const { startPoint, fontHeight = 3.5, drawingRatio = 100 } = record
    // A position that was given is kept. Otherwise the number goes one text height to the left,
    // scaled to the drawing: height 3 at ratio 100 puts it 300 units from the point.
    if (startPoint) record.startNumPos ??= add(startPoint, { x: -fontHeight * drawingRatio, y: 0 })
    return super.beforeSetAttrs(record)
  }

  // ----- content -----

  /** The level line is as long as the longer text at least. */
  private get reach(): Point {
    const { turnPoint, endPoint, drawingRotate } = this.attrs
    // Only the two coordinates stand on the line; the running number has its own place and must
    // not stretch it.
    const widths = this.getMultiTexts()
      .slice(0, 2)
      .map((text) => {
        const { leftBottom, rightBottom } = text.getTextAreaAroundPoints()
        return distance(leftBottom, rightBottom)
      })
    // A stored line of 500 under texts 800 and 650 wide is drawn 800 long. The stored endPoint is
    // not changed by this, so the line can shrink again when the texts do.
    const length = Math.max(distance(turnPoint, endPoint), ...widths)
    return levelEnd(turnPoint, length, tailSide(turnPoint, endPoint, drawingRotate), drawingRotate)
  }
  override toGeoSymbolDimension(): GeoPositionDimension {
    return new GeoPositionDimension({ ...this.attrs, endPoint: this.reach }, this._drawing)
  }
  protected override textPlaces(): TextPlace[] {
    const { turnPoint, endPoint, drawingRotate, baseLineRatio, fontHeight, drawingRatio, startNumPos } = this.attrs
    const { reach } = this
    const isLeft = tailSide(turnPoint, endPoint, drawingRotate) === LEFT
    // The line is handed over from left to right on either side of the bend, so that a text at its
    // start begins at the left end and reads along the line. For a tail to the left, that is the
    // outer end.
    const [from, to] = isLeft ? [reach, turnPoint] : [turnPoint, reach]
    // The gap is in drawing units: ratio 0.3 with text height 3 at drawing ratio 100 gives 90.
    const look = { at: 'start', gap: baseLineRatio * fontHeight * drawingRatio, layout: drawingRotate } as const
    return [
      textBesideLine(from, to, look),
      textBesideLine(from, to, { ...look, isBelow: true }),
      { position: startNumPos, rotate: drawingRotate, alignment: 'middle', verticalMode: 2 },
    ]
  }

  // ----- moving -----

  private write(changes: Partial<PositionAttrs>, skipChangedKeys?: boolean): void {
    // The changes are laid over a copy of the current attributes, so those not named keep their
    // values.
    this.replaceAttrs({ ...this.attrs, ...changes }, skipChangedKeys)
  }

  /** However the leader is turned, its line stays level and points away from what it names. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    super.transformBy(tf, skipChangedKeys)
    // Plain shifts and enlargements leave the line level and on its side, so what the base class
    // did is enough. Turns and mirrorings go on to lay the line anew.
    if (tf.b === 0 && tf.a > 0 && !mirrors(tf)) return
    const { startPoint, turnPoint, endPoint, drawingRotate } = this.attrs
    // The side follows from the direction of the leader after the transformation, measured against
    // the rotation of the drawing. The old side would not do: after a half turn the point lies on
    // the other side of the bend, and the line must change over too.
    const side = sideAfterTurn.position(normalizeDegrees(leaderAngle(turnPoint, startPoint) - drawingRotate))
    // Measured on the transformed points, so a scaling that comes with the turn is kept in the
    // length.
    const length = distance(turnPoint, endPoint)
    this.write({ endPoint: levelEnd(turnPoint, length, side, drawingRotate) }, skipChangedKeys)
  }

  /** Marks go on telling where their points lie, unless they are to stay as they were written. */
  override tellPlace(): void {
    if (getHandleDimensionType(this._drawing) === 'DYNAMIC_DIMENSION') this.updateTextByPosition(this.attrs.startPoint)
  }
  override translate(offset: Point): void {
    // The base class has to move startPoint first, because the texts are computed from where it
    // lies now. The same order holds for rotate, scale and mirror.
    super.translate(offset)
    this.tellPlace()
  }
  override rotate(angle: number, base?: Point): void {
    super.rotate(angle, base)
    this.tellPlace()
  }
  override scale(basePoint: Point, factor: number): void {
    super.scale(basePoint, factor)
    this.tellPlace()
  }
  override mirror(p1: Point, p2: Point): this {
    super.mirror(p1, p2)
    this.tellPlace()
    return this
  }

  override getGripPoints(): GripPoint[] {
    const { startPoint, turnPoint, startNum, startNumPos } = this.attrs
    // The third grip sits at the drawn end, not at the stored one. The number comes last and only
    // when there is one, so the other indices stay the same without it. The points are copied so
    // that the grips do not share objects with the attributes.
    return [startPoint, turnPoint, this.reach, ...(startNum ? [startNumPos] : [])].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { startPoint, turnPoint, endPoint, startNumPos, drawingRotate } = this.attrs
    const to = copyPoint(newPos)
    if (index === 0) {
      // The number moves by as much as the point: from (1000, 2000) to (1100, 2100) it goes from
      // (700, 2000) to (800, 2100). The bend and the level line stay.
      this.write({ startPoint: to, startNumPos: add(startNumPos, sub(to, startPoint)) })
      this.tellPlace()
    } else if (index === 1) {
      // The number turns about the point by the angle the leader turns, so it keeps its place
      // relative to the leader. The point itself stays, and so the texts need no update.
      const turned = directionAngle(startPoint, to) - directionAngle(startPoint, turnPoint)
      this.write({
        turnPoint: to,
        endPoint: movedTail(
          { turn: turnPoint, end: endPoint },
          to,
          tailSide(turnPoint, endPoint, drawingRotate),
          drawingRotate,
        ),
        startNumPos: rotateAbout(startPoint, startNumPos, turned),
      })
    } else if (index === 2) this.write({ endPoint: draggedEnd(turnPoint, to, drawingRotate) })
    else this.write({ startNumPos: to })
  }

  override drawingRatioChange(ratio: number): void {
    const { turnPoint, endPoint, drawingRatio, drawingRotate } = this.attrs
    if (!(ratio > 0 && Number.isFinite(ratio))) return
    // The line keeps its length on paper: 7000 units at ratio 100 become 3500 at ratio 50.
    const length = (distance(turnPoint, endPoint) * ratio) / drawingRatio
    const side = tailSide(turnPoint, endPoint, drawingRotate)
    this.write({ drawingRatio: ratio, endPoint: levelEnd(turnPoint, length, side, drawingRotate) })
  }
  override changeDrawingRotate(value: number): void {
    const { turnPoint, endPoint, drawingRotate } = this.attrs
    // The side is read under the old rotation and the line is then laid out under the new one. The
    // new rotation itself is not stored here, which is left to the caller, as in format.
    const side = tailSide(turnPoint, endPoint, drawingRotate)
    this.write({ endPoint: levelEnd(turnPoint, distance(turnPoint, endPoint), side, value) })
  }

  // ----- coordinates -----

  updateTextByPosition(pos: Point): void {
    const texts = coordinates.textsAt(pos, this.attrs)
    const { topText, bottomText } = this.attrs
    // Nothing is written when both texts already tell the right place.
    if (texts.topText !== topText || texts.bottomText !== bottomText) this.write(texts)
  }
  changePositionType(type: string): void {
    this.write(coordinates.withType(this.attrs, type))
  }
  changePositionText(type: 'topText' | 'bottomText', given: unknown): void {
    // Undefined when the input begins with no number, and then the old text stays.
    const text = coordinates.withValue(this.attrs[type], given, coordinates.precisionOf(this.attrs))
    if (text) this.write({ [type]: text })
  }
  /** Values that were typed give way to those of the point. */
  changePrecision(precision: number): void {
    const isSound = Number.isInteger(precision) && precision >= 0 && precision <= 20
    // Choosing the present number of decimals again does nothing, so typed values survive it. NaN,
    // fractions and numbers outside 0 to 20 are refused as well.
    if (!isSound || precision === coordinates.precisionOf(this.attrs)) return
    this.write(coordinates.withPrecision(this.attrs.startPoint, this.attrs, precision))
  }
  getTextByPrecision(text: string, precision: number): string {
    return coordinates.getTextByPrecision(text, precision)
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The label key is built from the type, so a new position type also needs a message of that
    // name.
    const types = Object.values(coordinates.POSITION_TYPE).map((type) => ({
      value: type,
      labelIntlId: `arch.positionDimension.${type}`,
    }))
    const items: PropertyGroup['items'] = [
      {
        name: 'positionType',
        intlId: 'arch.positionDimension.type',
        kind: 'select',
        options: types,
        reload: true,
      },
      { name: 'topText', intlId: 'arch.positionDimension.north', kind: 'string', reload: true },
      { name: 'bottomText', intlId: 'arch.positionDimension.east', kind: 'string', reload: true },
      { name: 'precision', intlId: 'arch.positionDimension.precision', kind: 'number', reload: true },
      sizeItem('associatedTextHeight', 'wsd.common.textHeight'),
      {
        name: 'textStyleId',
        intlId: 'word.textStyle',
        kind: 'select',
        options: styleOptions(this._drawing.textStyles),
      },
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }

  override getPropertyByKey(key: string): unknown {
    const precision = coordinates.precisionOf(this.attrs)
    if (key === 'precision') return precision
    if (key !== 'topText' && key !== 'bottomText') return super.getPropertyByKey(key)
    const { x, y } = this.attrs.startPoint
    // The value comes from the point and not from the text, and the point is rounded to whole
    // drawing units first. With millimetres and two decimals, a y of 2345.6 becomes 2346 and is
    // given as 2.35.
    const whole = { x: Math.round(x), y: Math.round(y) }
    return coordinates.valuesAt(whole, this.attrs)[key].toFixed(precision)
  }
  override setProperty(key: string, given: unknown): void {
    // These two keys have effects beyond one attribute: the type also changes the letters and the
    // precision rewrites both texts. Text that is no number becomes NaN, which changePrecision
    // refuses.
    if (key === 'positionType') this.changePositionType(String(given))
    else if (key === 'precision') this.changePrecision(Number(given))
    else super.setProperty(key, given)
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    // Another kind of object has no position type or decimals to take over.
    if (!isDbPositionDimension(baseModel)) {
      super.format(baseModel, options)
      return
    }
    const { drawingRatio, drawingRotate, positionType } = baseModel.attrs
    this.drawingRatioChange(drawingRatio)
    // This must come before drawingRotate is written, because the side of the line is still read
    // with the old rotation.
    this.changeDrawingRotate(drawingRotate)
    this.write({ drawingRotate })
    super.format(baseModel, options)
    this.changePositionType(positionType)
    // If the decimals differ, both texts are written anew from this object's own point; if they
    // agree, its values stay. The values of the model are not taken over in either case.
    this.changePrecision(coordinates.precisionOf(baseModel.attrs))
  }
}

export const isDbPositionDimension = (object: unknown): object is DbPositionDimension =>
  object instanceof DbPositionDimension
