/*
 * Draws and edits a note whose texts stand above and below a level baseline, with leaders running
 * from the start of that line to what they explain. GeoLeadDimension turns the attributes into
 * lines and arrowheads; DbLeadDimension owns the attributes, places the texts and handles motions,
 * grips and the property palette. The side to which the baseline runs is not stored but worked out
 * from its two ends and the layout angle. Changes that move or turn the baseline therefore find
 * the side first and then write a new level end.
 */
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { mirrors } from '#database/entities/base/motions.ts'
import { lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { arrowOptions } from '#database/entities/dimension/properties.ts'
import { directionAngle, normalizeDegrees, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, along, copyPoint, distance, dot, midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import {
  draggedEnd,
  leaderAngle,
  levelEnd,
  type Side,
  sideAfterMirror,
  sideAfterTurn,
  tailSide,
} from '#plugins/shared/leaders/levelTail.ts'
import { textBesideLine, type TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { DbDimensionWithArchText } from '../../../shared/annotation/archTextDimension.ts'
import { GeoSymbolDimension } from '../../../shared/annotation/geoSymbolDimension.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'

/** Where a leader bends and what it points to. A straight one bends at the start of the baseline. */
export type Leader = [bend: Point, tip: Point]

export interface LeadAttrs extends SymbolDimensionAttrs {
  /** Of the baseline that carries the texts; the leaders leave it here. */
  start: Point
  /**
   * Lies level with the start, as seen in the layout turned by drawingRotate.
   */
  end: Point
  /**
   * The order matters: after a turn the first leader decides to which side the baseline runs.
   */
  polylines: Leader[]
  upText: string
  downText: string
  alignment: 'start' | 'middle' | 'end'
  /** From the baseline to the texts, relative to their height. */
  distRatio: number
  /**
   * With 'none' no arrowheads are built; otherwise each leader gets one at its tip.
   */
  arrow1: string
  /** On paper. */
  arrowSize: number
  /** Of texts that were slid along the baseline: how far from its end they stand, on paper. */
  upTextDis?: number | null
  /**
   * Null or absent means that the text follows the alignment; 0 is a real slide, right at the end.
   */
  downTextDis?: number | null
}

const ORIGIN: Point = { x: 0, y: 0 }
const places = ['start', 'middle', 'end'] as const
/**
 * In the order of textPlaces: the text above the line, then the one below.
 */
const slides = ['upTextDis', 'downTextDis'] as const
/**
 * Written to send both texts back to the place that the alignment gives them.
 */
const unslid = { upTextDis: null, downTextDis: null }

export class GeoLeadDimension extends GeoSymbolDimension<LeadAttrs> {
  getLeadLines(): DbEntity[] {
    const { start, polylines } = this.attrs
    // Where the bend is the start itself, a plain line will do; otherwise the path runs over three
    // points.
    return polylines.map(([bend, tip]) =>
      samePoint(bend, start) ? this.createLineModel(bend, tip) : this.createPolylineModel([start, bend, tip]),
    )
  }
  buildArrows(): DbEntity[] {
    const { polylines, arrow1, arrowSize, drawingRatio } = this.attrs
    if (arrow1 === 'none') return []
    const size = arrowSize * drawingRatio
    // The arrowhead follows the last stretch, from bend to tip, so a bent leader does not point
    // from the baseline.
    return polylines.flatMap(([bend, tip]) => this.createArrowModel(tip, directionAngle(bend, tip), size, arrow1))
  }
  override get entities(): DbEntity[] {
    const { start, end } = this.attrs
    return [this.createLineModel(start, end), ...this.getLeadLines(), ...this.buildArrows()]
  }
}

/** Texts on a level line, from which leaders run to what they explain. */
export class DbLeadDimension extends DbDimensionWithArchText<LeadAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.LeadDimension
  /**
   * Within a leader, 0 is the bend and 1 the tip.
   */
  static override readonly points = ['start', 'end', 'polylines[].0', 'polylines[].1']
  static override readonly layerKey = LayerTranslateKeyEnum.LEAD_DIMENSION
  static override readonly defaultAttrs = {
    ...{ start: ORIGIN, end: ORIGIN, polylines: [], upText: '', downText: '' },
    ...{ alignment: 'start', distRatio: 0.3, arrow1: 'closedFilled', arrowSize: 3 },
  }
  /**
   * The slides are lengths on paper, so they are listed with the other sizes and keep their
   * proportion when the object is scaled.
   */
  static override readonly sizes = ['fontSize', 'arrowSize', ...slides]
  static override readonly looks = ['alignment', 'arrow1', 'arrowSize', 'distRatio']
  /**
   * The order is that of the slides and of textPlaces, which match texts by index.
   */
  static override readonly writings = [{ content: 'upText' }, { content: 'downText' }]

  override toGeoSymbolDimension(): GeoLeadDimension {
    return new GeoLeadDimension(this.attrs, this._drawing)
  }
  getLeadLines(): DbEntity[] {
    return this.toGeoSymbolDimension().getLeadLines()
  }
  protected override textPlaces(): TextPlace[] {
    const { start, end, alignment: at, distRatio, fontSize, drawingRatio, drawingRotate: layout } = this.attrs
    // The gap is in drawing units: 0.3 times a height of 5 at a ratio of 100 is 150.
    const look = { at, gap: distRatio * fontSize * drawingRatio, layout }
    // The point of the baseline that the alignment stands for; a slid text is shifted from here.
    const usual = { start, middle: midPoint(start, end), end }[at]
    return [textBesideLine(start, end, look), textBesideLine(start, end, { ...look, isBelow: true })].map(
      (place, i) => {
        const slid = this.attrs[slides[i]]
        // Tests the type and not the truth of the value, since a slide of 0 must count.
        if (typeof slid !== 'number') return place
        // Only the part along the baseline changes, so the gap stays. With the end at (3000, 0), a
        // slide of 20 and a ratio of 100, the point on the line is (1000, 0), and a text at (0,
        // 150) moves to (1000, 150).
        return { ...place, position: add(place.position, sub(along(end, this.way, -slid * drawingRatio), usual)) }
      },
    )
  }
  /** Along the baseline, away from the leaders. */
  private get way(): Point {
    // A tail of length 1 from the origin is the direction itself.
    return levelEnd(ORIGIN, 1, this.side, this.attrs.drawingRotate)
  }

  // ----- moving: the baseline stays level -----

  private write(changes: Partial<LeadAttrs>, skipChangedKeys?: boolean): void {
    // Merges the changes into the present attributes and replaces them in one go, so values that
    // belong together, such as scale and end, should be passed in one call.
    this.replaceAttrs({ ...this.attrs, ...changes }, skipChangedKeys)
  }
  private get side(): Side {
    const { start, end, drawingRotate } = this.attrs
    return tailSide(start, end, drawingRotate)
  }

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    // Has to be read before the points move: afterwards the baseline may be slanted, and its side
    // could no longer be told from its ends.
    const { side: before } = this
    super.transformBy(tf, skipChangedKeys)
    const isMirrored = mirrors(tf)
    // A plain move or enlargement leaves the baseline level, so nothing needs to be put right.
    if (tf.b === 0 && tf.a > 0 && !isMirrored) return
    const { start, end, polylines, drawingRotate } = this.attrs
    // Without leaders a turn keeps this side. For a mirror in a vertical line the matrix shows 180
    // degrees, so the line used below stands at 90.
    let side = before
    // A mirror's own line stands at half the angle that its matrix shows.
    if (isMirrored) side = sideAfterMirror(before, [ORIGIN, unitAt(Math.atan2(tf.b, tf.a) / 2)], true)
    else if (polylines[0]) side = sideAfterTurn.lead(normalizeDegrees(leaderAngle(...polylines[0]) - drawingRotate))
    // The length comes from the moved points and only the direction is made level. After a turn of
    // 60 degrees the first leader of a right-hand baseline may point to 240, and an end at (3000,
    // 0) becomes (-3000, 0).
    this.write({ end: levelEnd(start, distance(start, end), side, drawingRotate) }, skipChangedKeys)
  }

  /** Both ends of the baseline, the bends and tips of the leaders, then the texts. */
  private grips(): { point: Point; leader?: number; part?: 0 | 1; text?: number }[] {
    const { start, end, polylines, upText, downText } = this.attrs
    // The position in this list is the grip's index, and it depends on the attributes: a straight
    // leader adds one grip, a bent one two, an empty text none.
    return [
      { point: start },
      { point: end },
      ...polylines.flatMap(([bend, tip], leader) => [
        ...(samePoint(bend, start) ? [] : [{ point: bend, leader, part: 0 as const }]),
        { point: tip, leader, part: 1 as const },
      ]),
      ...this.textPlaces().flatMap(({ position }, text) => ([upText, downText][text] ? { point: position, text } : [])),
    ]
  }
  override getGripPoints(): GripPoint[] {
    return this.grips().map(({ point }) => copyPoint(point))
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Positions and grips are read from the origin while the result is written to this object, so
    // repeated calls with the same unchanged origin do not add up.
    const origin = originEntity as DbLeadDimension
    const { start, end, polylines, drawingRotate, drawingRatio } = origin.attrs
    const to = copyPoint(newPos)
    const grip = origin.grips()[index]
    if (index === 0) {
      // A straight leader stays straight because its bend goes with the start; the tips keep their
      // place.
      const leaders = polylines.map(([bend, tip]): Leader => [samePoint(bend, start) ? to : bend, tip])
      // The end moves by the same offset, which keeps the length, the level and the side.
      this.write({ start: to, end: add(end, sub(to, start)), polylines: leaders })
    } else if (index === 1) this.write({ end: draggedEnd(start, to, drawingRotate) })
    else if (grip?.leader !== undefined) {
      const [bend, tip] = polylines[grip.leader]
      // Part 1 is the tip and part 0 the bend; the other leaders are taken over as they are.
      this.write({ polylines: polylines.with(grip.leader, grip.part ? [bend, to] : [to, tip]) })
    } else if (grip?.text !== undefined)
      // A text slides along the baseline, up to its end.
      this.write({ [slides[grip.text]]: Math.max(0, dot(sub(end, to), origin.way)) / drawingRatio })
  }

  override drawingRatioChange(ratio: number): void {
    const { start, end, drawingRatio, drawingRotate } = this.attrs
    // Also turns away NaN. A ratio of 0 would shrink the baseline to a point and make later
    // divisions by the ratio fail.
    if (!(ratio > 0 && Number.isFinite(ratio))) return
    // The baseline keeps its length on paper: 3000 at 100 becomes 1500 at 50. The bends and tips
    // are points of the drawing and stay.
    const length = (distance(start, end) * ratio) / drawingRatio
    this.write({ drawingRatio: ratio, end: levelEnd(start, length, this.side, drawingRotate) })
  }
  override changeDrawingRotate(value: number): void {
    const { start, end } = this.attrs
    // The side is still judged by the old angle, then the end is set by the new one. From 0 to 90
    // degrees an end at (3000, 0) goes to (0, 3000).
    this.write({ end: levelEnd(start, distance(start, end), this.side, value), drawingRotate: value })
  }

  // ----- palette and painter -----

  override getProperty(): PropertyGroup[] {
    // The value is also the last part of the message key, so the two must be renamed together.
    const alignments = places.map((value) => ({ value, labelIntlId: `arch.leadDimension.${value}` }))
    const styles = styleOptions(this._drawing.textStyles)
    const items: PropertyGroup['items'] = [
      { name: 'upText', intlId: 'arch.leadDimension.upText', kind: 'string' },
      { name: 'downText', intlId: 'arch.leadDimension.downText', kind: 'string' },
      sizeItem('associatedTextHeight', 'wsd.common.textHeight'),
      { name: 'textStyleId', intlId: 'word.textStyle', kind: 'select', options: styles },
      { name: 'alignment', intlId: 'arch.leadDimension.alignment', kind: 'select', options: alignments },
      { name: 'distRatio', intlId: 'arch.leadDimension.gap', kind: 'number', min: 0 },
      { name: 'arrow1', intlId: 'arch.leadDimension.arrow', kind: 'select', options: arrowOptions },
      lengthItem('arrowSize', 'arch.leadDimension.arrowSize', { min: 0 }),
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override setProperty(key: string, value: unknown): void {
    // Choosing an alignment drops the slides even if it is the present one, unlike
    // editEntityByUIParams, which drops them only on a change.
    if (key === 'alignment') this.write({ ...unslid, alignment: value as LeadAttrs['alignment'] })
    else if (key !== 'distRatio' && key !== 'arrowSize') super.setProperty(key, value)
    else if (Number.isFinite(Number(value)) && Number(value) >= 0) this.write({ [key]: Number(value) })
  }
  /** Texts that get another place on the baseline go there. */
  override editEntityByUIParams(params: ObjectAttrs): void {
    // Parameters without an alignment count as unchanged, so an edit of the text alone leaves slid
    // texts where they are.
    const { alignment = this.attrs.alignment } = params
    super.editEntityByUIParams(alignment === this.attrs.alignment ? params : { ...params, ...unslid })
  }
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    if (isDbLeadDimension(baseModel)) {
      // Scale and layout angle go through their own methods, because each has to set the end of
      // the baseline anew.
      this.drawingRatioChange(baseModel.attrs.drawingRatio)
      this.changeDrawingRotate(baseModel.attrs.drawingRotate)
      // Must come before the base class copies the looks, which include the alignment: after that
      // the two would no longer differ and the old slides would stay.
      if (baseModel.attrs.alignment !== this.attrs.alignment) this.write(unslid)
    }
    super.format(baseModel, options)
  }
}

export const isDbLeadDimension = (object: unknown): object is DbLeadDimension => object instanceof DbLeadDimension
