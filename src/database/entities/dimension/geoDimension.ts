import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { isId } from '#common/ids.ts'
import { stripUndefined } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import { normalizeDegrees } from '#geometry/base/angle.ts'
import { direction, footOnLine } from '#geometry/line/lineMath.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { add, along, distance, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { DbAnnotation } from '../annotation/annotation.ts'
import type { DbInsertedBlock } from '../block/insertedBlock.ts'
import type { DbMultiText, MultiTextAttrs } from '../multiText/multiText.ts'
import type { DbBaseText } from '../text/baseText.ts'
import { type Alignment, deltaText, type TextRun } from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { arrowEntities, arrowShape } from './arrowModels.ts'
import {
  arrowsFit,
  arrowsGoInside,
  arrowsGoInsideByBestFit,
  bothFit,
  calculateTextWidth,
  textFits,
  textGoesInside,
  type Widths,
} from './fit.ts'
import { GeoValue } from './geoValue.ts'
import type { DimensionAttrs } from './record.ts'
import * as steps from './recordSteps.ts'
import { BY_LAYER_WEIGHT, type StyleWeight, type TextVertical, ToleranceMethod } from './style.ts'
import { type PlacedText, reversedText, type StoredTexts, storedRecords, upright, widenedFrame } from './textPieces.ts'
import {
  aroundFrame,
  firstHit,
  getMinMaxLine,
  mergedFrame,
  offsetText,
  placesUp,
  type Segment,
  sidePoint,
} from './textPlacement.ts'

export const weightOf = (weight: StyleWeight | undefined): number => {
  if (weight === LINE_TYPE.byLayer || weight === undefined) return BY_LAYER_WEIGHT
  return weight === LINE_TYPE.byBlock ? -2 : Number.parseInt(String(weight), 10)
}

/** Gaps of no width still keep the text off its line. */
const LEAST_GAP = 0.01
/** A single figure may stand closer to the lines beside it. */
const SINGLE_SCALE = 0.8
/** Of a drawn frame from its text, relative to the gap between text and line. */
const FRAME_GAP = 0.7

/** Makes the picture of a dimension from its record and its style. One builder serves one record. */
export abstract class GeoDimension<A extends DimensionAttrs = DimensionAttrs> extends GeoValue<A> {
  static readonly transformByKeys = steps.transformByKeys
  static readonly transformPointByKeys = steps.transformPointByKeys
  static readonly translateByKeys = steps.translateByKeys
  static readonly updateMultiText = steps.updateMultiText

  // ----- what the kinds supply -----

  /** The lines and arrowheads. */
  abstract uniqueEntities(): DbEntity[]
  /** The point where the style puts the text. */
  protected abstract defaultTextPoint(): Point
  /** Degrees. */
  abstract getTextAngle(): number
  /** Of a level text. */
  protected get levelAngle(): number {
    return this.attrs.readAxis ?? 0
  }
  /** Whether a text at this angle would stand upside down; one that is read from below does not. */
  protected isReversed(angle: number, slack: number): boolean {
    const seen = normalizeDegrees(angle - this.levelAngle)
    return seen > 90 + slack && seen < 270 - slack
  }

  // ----- measuring the text -----

  private makeText(delta: TextRun[], attrs: Partial<MultiTextAttrs>): DbMultiText {
    const { textStyleId, textColor } = this.textStyle()
    return this.drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
      ...this.pieceStyle(),
      color: this.getModelColor(textColor),
      textStyleId: textStyleId ?? '',
      delta: JSON.stringify(delta),
      position: { x: 0, y: 0 },
      width: 0,
      ...attrs,
    })
  }

  /** The room that all texts take as one. */
  getTextWH(): { width: number; height: number } {
    return this.once('size', () => {
      const runs = this.getAllTextDeltas()
      const isSingle = [...deltaText(runs)].length === 1
      const fontSize = this.getFontSize() * (isSingle ? SINGLE_SCALE : 1)
      const text = this.makeText(runs, { alignment: 'start', fontSize })
      const { width, height } = text
      return { width, height }
    })
  }

  getTextOccupyWidth(p1: Point, p2: Point): number {
    const { width, height } = this.getTextWH()
    return calculateTextWidth(p1, p2, this.getFitTextAngle(), width, height)
  }
  /** The angle that the text has while it stands inside. */
  protected getFitTextAngle(): number {
    return this.getTextAngle()
  }
  getArrowOccupyWidth(): number {
    const { first, second } = this.arrowStyle()
    return (arrowShape(first).length + arrowShape(second).length) * this.arrowSize
  }

  // ----- fit -----

  /** The room between the extension lines. */
  getDimensionDistance(p1: Point, p2: Point): number {
    return distance(p1, p2)
  }
  protected widths(p1: Point, p2: Point): Widths {
    return {
      line: this.getDimensionDistance(p1, p2),
      text: this.getTextOccupyWidth(p1, p2),
      arrows: this.getArrowOccupyWidth(),
    }
  }
  checkDepositText(p1: Point, p2: Point): boolean {
    return textFits(this.widths(p1, p2))
  }
  checkDepositArrow(p1: Point, p2: Point): boolean {
    return arrowsFit(this.widths(p1, p2))
  }
  checkDepositTextAndArrow(p1: Point, p2: Point): boolean {
    return bothFit(this.widths(p1, p2))
  }
  checkDepositArrowByDimFit3(p1: Point, p2: Point): boolean {
    return arrowsGoInsideByBestFit(this.widths(p1, p2), this.fitStyle().dimtix)
  }
  canDepositArrowByFit(p1: Point, p2: Point): boolean {
    return arrowsGoInside(this.fitStyle(), this.widths(p1, p2), !this.isDefaultTextPt())
  }
  canDepositTextByFit(p1: Point, p2: Point): boolean {
    return textGoesInside(this.fitStyle(), this.widths(p1, p2))
  }

  // ----- where the text stands -----

  isDefaultTextPt(): boolean {
    return !this.attrs.textPt || this.attrs.defaultTextPt === true
  }

  get textPt(): Point {
    return this.once('textPt', () => this.getTextPt())
  }
  getTextPt(): Point {
    return (!this.isDefaultTextPt() && this.attrs.textPt) || this.defaultTextPoint()
  }

  /** Whether the text point is the middle of the text itself, and not the place on the line that it belongs to. */
  needAdjustText(): boolean {
    return !this.isDefaultTextPt()
  }

  /** Whether the text stands beside the line. */
  enableVerticalModel(): boolean {
    return !this.needAdjustText()
  }

  /** Level texts of slanted lines stand on them, and the line makes room. */
  protected get runsAlongLine(): boolean {
    return true
  }
  protected get isBesideLine(): boolean {
    return this.runsAlongLine && this.enableVerticalModel() && this.textStyle().vertical !== 'middle'
  }

  getTextVerticalMode(): VerticalMode {
    if (!this.isBesideLine) return VerticalMode.middle
    return this.textStyle().vertical === 'bottom' ? VerticalMode.top : VerticalMode.bottom
  }
  getTextAlignment(): Alignment {
    return 'middle'
  }
  /** The direction in which a text keeps off its line, in degrees. */
  getOffsetToLineAngle(vertical: TextVertical): number {
    return this.getTextAngle() + (vertical === 'bottom' ? -90 : 90)
  }

  buildTextOffset(textPt: Point): Point {
    return this.isBesideLine ? this.getTextOffset(textPt, this.textGap) : textPt
  }

  getTextOffset(
    textPt: Point,
    gap: number,
    vertical: TextVertical = this.textStyle().vertical,
    angle: number = this.getOffsetToLineAngle(vertical),
  ): Point {
    return offsetText(textPt, gap || LEAST_GAP * this.textStyle().height, angle, this.getTextAngle())
  }

  /** For a text that was moved by itself when its style puts texts somewhere else. */
  verticalNewTextPos(textPt: Point, newVertical: TextVertical, oldVertical: TextVertical): Point {
    const places = placesUp(newVertical, oldVertical)
    if (this.fitStyle().dimtmove !== 2 || !places) return textPt
    const way = (this.getTextWH().height / 2) * Math.abs(places) + this.textGap
    const up = offsetText(textPt, way, this.getTextAngle() + 90, 0)
    const down = { x: 2 * textPt.x - up.x, y: 2 * textPt.y - up.y }
    return this.getTextSidePos([up, down], places > 0)
  }
  getTextSidePos(points: readonly [Point, Point], isTop: boolean): Point {
    return sidePoint(points, isTop)
  }

  /** Where the dimension line from `p2` towards the text ends. */
  getTextInLineEndPt(p1: Point, p2: Point): Point {
    const foot = footOnLine(p1, p2, this.textPt)
    const { width } = this.getTextWH()
    const away = direction(...((samePoint(foot, p2) ? [p1, p2] : [p2, foot]) as [Point, Point]))
    const shift = this.textStyle().horizontal === 'top' ? -width : width / 2
    return this.getAvoidTextLineHitPoint(p2, along(foot, away, shift))
  }

  getAvoidTextLineHitPoint(base: Point, target: Point): Point {
    return firstHit(this.getTextBboxForDimline(), base, target) ?? target
  }

  // ----- texts -----

  /** What the kind sets of its text. */
  protected getTextAttrs(): Partial<MultiTextAttrs> {
    return {}
  }

  /** Texts of the dimension itself, or those that its record brings, are shown as they are. */
  private get storedTexts(): DbBaseText[] {
    const { texts } = this.context
    return texts?.length ? [...texts] : [...this.buildMultiTexts(), ...this.buildAnnos()]
  }

  getTextModels(): DbBaseText[] {
    return this.once('texts', () => {
      const stored = this.storedTexts
      if (stored.length) return stored
      const runs = this.getAllTextDeltas()
      if (!deltaText(runs).trim()) return []
      const attrs: PlacedText = {
        fontSize: this.getFontSize(),
        position: this.buildTextOffset(this.textPt),
        rotate: this.getTextAngle(),
        alignment: this.getTextAlignment(),
        verticalMode: this.getTextVerticalMode(),
        ...this.getTextAttrs(),
      }
      const isReversed = this.textStyle().viewDirect === 'rightToLeft'
      return this.getExternalTextModels(this.makeText(runs, isReversed ? reversedText(attrs) : attrs))
    })
  }

  /** A text record, with what it lacks taken from its owner. */
  setTextPublicAttrs(textAttrs: EntityAttrs, textOptions: EntityAttrs = {}): EntityAttrs {
    const of = (key: string) => textAttrs[key] ?? textOptions[key]
    return stripUndefined({
      ...textAttrs,
      parent_id: textOptions.parent_id ?? this.attrs.id,
      rotate: of('rotate') ?? 0,
      opacity: of('opacity'),
      color: of('color'),
      layerId: of('layerId'),
    })
  }
  private buildTexts<T extends DbBaseText>(typeName: string, records: EntityAttrs[], options?: EntityAttrs): T[] {
    const { layerId, color, opacity } = this.attrs
    return records.map((record) =>
      this.drawing.createTempEntity<T>(
        typeName,
        this.setTextPublicAttrs(record, options ?? { layerId, color, opacity }),
      ),
    )
  }
  /** From records; a record that only names its texts gives none. */
  buildAnnos(data: StoredTexts = this.attrs.annos, textOptions?: EntityAttrs): DbAnnotation[] {
    return this.buildTexts(ObjectNameEnum.Annotation, storedRecords(data), textOptions)
  }
  buildMultiTexts(texts: StoredTexts = this.attrs.multiTexts, textOptions?: EntityAttrs): DbMultiText[] {
    const records = storedRecords(texts).map((record) => ({ ...record, delta: upright(record.delta) }))
    return this.buildTexts(ObjectNameEnum.MultiText, records, textOptions)
  }

  getExternalTextModels(text: DbMultiText): DbMultiText[] {
    const runs = this.hasTextBelow ? this.getMeasureTextDeltas(true) : []
    if (!runs.length) return [text]
    const below = this.makeText(runs, { ...text.attrs, delta: JSON.stringify(runs) })
    below.replaceAttrs({ ...below.attrs, position: this.getAlternateTextPosition(text, below) })
    return [text, below]
  }

  /** Both texts are at the same position before; their middles differ when one is higher. */
  getAlternateTextPosition(text: DbBaseText, alternate: DbBaseText): Point {
    const [above, below] = [text.getTextAreaAroundPoints(), alternate.getTextAreaAroundPoints()]
    const half = ({ middleMiddle, middlBottom }: typeof above) => distance(middleMiddle, middlBottom)
    const down = unit(sub(above.middlBottom, above.middleMiddle))
    const middle = along(above.middleMiddle, down, half(above) + half(below) + 2 * this.textGap)
    return add(text.attrs.position, sub(middle, below.middleMiddle))
  }

  /** The records of the own texts as the mirrored dimension has them. */
  getMirrorTexts(p1: Point, p2: Point): MultiTextAttrs[] {
    const own = (this.context.texts ?? []).filter((text) => text.typeName === ObjectNameEnum.MultiText)
    return own.map((text) => ({ ...(text.attrs as MultiTextAttrs), ...text.getMirrorText(p1, p2) }))
  }

  /** The middle of the first text, or its place while there is none. */
  getTextCenter(): Point {
    const [text] = this.getTextModels()
    return text ? text.getTextAreaAroundPoints().middleMiddle : this.textPt
  }
  /** By which the text is dragged. */
  getTextGripPoint(): Point {
    return this.getTextCenter()
  }

  // ----- frames -----

  /** The frame of each text, with room on both sides. */
  protected textFrames(): LineRecord[][] {
    return this.once('frames', () => this.getTextModels().map((text) => widenedFrame(text)))
  }
  getTextBboxForDimline(): LineRecord[] {
    return this.textFrames().flat()
  }
  getTextBboxBorders(needMerge = false): LineRecord[] {
    const lines = this.getTextBboxForDimline()
    return needMerge && lines.length > 4 ? mergedFrame(lines) : lines
  }
  getMinMaxLine(lines: readonly LineRecord[]) {
    return getMinMaxLine(lines)
  }

  // ----- pieces -----

  protected pieceStyle(): EntityAttrs {
    const { layerId, opacity } = this.attrs
    return { ...(layerId && { layerId }), ...(opacity !== undefined && { opacity }) }
  }

  /** The look of a piece whose style says only some of it. */
  setAttrsStyle(
    record: EntityAttrs,
    color?: string,
    lineType?: string,
    lineWeight?: StyleWeight,
    opacity?: number,
  ): EntityAttrs {
    const { attrs } = this
    const weight = weightOf(lineWeight)
    return {
      ...record,
      ...this.pieceStyle(),
      color: this.getModelColor(color),
      lineType: lineType && lineType !== LINE_TYPE.byLayer ? lineType : attrs.lineType,
      lineWeight: weight === BY_LAYER_WEIGHT || Number.isNaN(weight) ? attrs.lineWeight : weight,
      opacity: opacity ?? attrs.opacity,
    }
  }

  createLineModel(start: Point, end: Point, color?: string, lineType?: string, lineWeight?: StyleWeight): DbEntity {
    const record = { x1: start.x, y1: start.y, x2: end.x, y2: end.y }
    const isStyled = color !== undefined || lineType !== undefined
    return this.drawing.createTempEntity(
      ObjectNameEnum.Line,
      isStyled ? this.setAttrsStyle(record, color, lineType, lineWeight) : { ...record, ...this.pieceStyle() },
    )
  }

  /** What the texts leave of the segments. */
  protected linesAroundTexts(segments: readonly Segment[]): DbEntity[] {
    const { color, style, weight } = this.lineStyle().dimensionLine
    const left = this.textFrames().reduce(
      (rest, frame) => rest.flatMap((segment) => aroundFrame(segment, frame)),
      segments,
    )
    return left.map(([start, end]) => this.createLineModel(start, end, color, style, weight))
  }

  /** The angle, in radians, is that in which it points. */
  createArrowModel(tip: Point, angle: number, size: number, name?: string): DbEntity[] {
    const { color, weight } = this.lineStyle().dimensionLine
    const style = this.setAttrsStyle({}, color, undefined, weight)
    return arrowEntities(this.drawing, name, { tip, angle, size }, style)
  }

  /** Arrowheads that another program has drawn. */
  getPreviewArrow(): DbEntity[] {
    const { blockReferences, hatches } = this.attrs
    const make = (typeName: string) => (record: EntityAttrs) =>
      this.drawing.createTempEntity(typeName, { ...record, ...this.pieceStyle() })
    return [
      ...storedRecords(blockReferences)
        .filter(({ extractId }) => isId(extractId))
        .map(make(ObjectNameEnum.BlockReference)),
      ...storedRecords(hatches).map(make(ObjectNameEnum.Hatch)),
    ]
  }
  protected get hasPreviewArrow(): boolean {
    const { blockReferences, hatches } = this.attrs
    return Boolean(blockReferences?.length || hatches?.length)
  }
  protected previewLines(): DbEntity[] {
    return storedRecords(this.attrs.lines).map((record) =>
      this.drawing.createTempEntity(ObjectNameEnum.Line, { ...record, ...this.pieceStyle() }),
    )
  }

  /** The block that shows the whole dimension. The points that were measured are in it too, but not shown. */
  protected contentBlock(): DbInsertedBlock | undefined {
    const { extractId, color, opacity, layerId, dimBlockPosition, dimBlockRotation, dimBlockSx, dimBlockSy } =
      this.attrs
    if (!extractId || !this.drawing.hasObject(extractId)) return undefined
    const block = this.drawing.createTempEntity<DbInsertedBlock>(ObjectNameEnum.BlockReference, {
      extractId,
      position: dimBlockPosition ?? { x: 0, y: 0 },
      rotate: dimBlockRotation ?? 0,
      sx: dimBlockSx ?? 1,
      sy: dimBlockSy ?? 1,
      layerId,
      color,
      opacity,
      lineWeight: 1,
    })
    for (const entity of block.definitionEntities())
      if (entity.typeName === ObjectNameEnum.Point) entity.setCustomDisplay(false)
    return block
  }

  private textBackground(): DbEntity[] {
    const { fillColor } = this.textStyle()
    if (!fillColor || fillColor === DEFAULT_COLOR.none || this.context.texts?.length) return []
    return this.textFrames().map((frame) => {
      const loop = frame.map((line) => ({ typeName: ObjectNameEnum.Line, ...line }))
      const fill = this.drawing.createTempEntity(ObjectNameEnum.Hatch, {
        ...this.pieceStyle(),
        color: this.getModelColor(fillColor),
        patternName: 'SOLID',
        solidFill: true,
        pathGraphics: JSON.stringify([loop]),
      })
      return Object.assign(fill, { isBackdrop: true })
    })
  }

  private textBorder(): DbEntity[] {
    const isFramed = this.textStyle().border || this.toleranceStyle().method === ToleranceMethod.BASIC
    if (!isFramed) return []
    const { color, weight } = this.lineStyle().dimensionLine
    // A drawn frame touches neither the letters nor the dimension line.
    const frames = this.getTextModels().flatMap((text) => widenedFrame(text, FRAME_GAP * this.textGap))
    return frames.map(({ x1, y1, x2, y2 }) =>
      this.createLineModel({ x: x1, y: y1 }, { x: x2, y: y2 }, color, undefined, weight),
    )
  }

  get entities(): DbEntity[] {
    return this.once('entities', () => {
      const block = this.contentBlock()
      if (block) return [block]
      return [...this.textBackground(), ...this.getTextModels(), ...this.uniqueEntities(), ...this.textBorder()]
    })
  }

  getEndPoints(): Point[] {
    return []
  }

  /** How far the dimension may reach beyond its points, found without making anything. */
  get reach(): number {
    const { length } = deltaText(this.getAllTextDeltas())
    const { beyondLength } = this.lineStyle().extendLine
    const text = (length + 2) * this.getFontSize() + this.textGap
    return text + 2 * this.arrowSize + beyondLength * this.getDimScale()
  }
}
