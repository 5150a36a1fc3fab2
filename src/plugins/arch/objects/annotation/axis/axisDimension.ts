/*
 * Keeps a row of numbered bubbles at both ends of a set of axes as one custom block, whose content
 * lives in `customedProps`. Edits hand these props to row functions that return changed props, and
 * `write` stores the result if it is a new object. Drawn entities, grips and editable texts are
 * all derived from the same props. Stored points are in the block's own frame, so they pass
 * `toDrawing` on the way out, and a dragged grip passes `toOwnFrame` on the way in. Text places
 * count the bubbles of the first end before those of the other end.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { similarityOf } from '#database/entities/base/motions.ts'
import { sizeItem } from '#database/entities/base/propertyRows.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { type Following, type Tie, watchMeasured } from '#database/entities/dimension/following.ts'
import { type AssociationOption, placesOn } from '#database/entities/dimension/holds.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaOf, deltaText } from '#database/entities/text/delta.ts'
import { mergeExtents } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { GeoSelect } from '#database/core/objects/geoSelect.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { type AxisDimensionProps, CircleWriting, DEFAULT_COEFFICIENT, wholeProps } from './axisProps.ts'
import { AixsProperties, DbAxisProperty } from './axisProperties.ts'
import * as rows from './bubbles.ts'
import { GeoAxisDimension } from './geoAxisDimension.ts'
import { BLANK, fitted, measuring, partsOf, renamed } from './numbers.ts'
import { axisNames, linksToAxis, startsOf, withAxes, withMovedAxes } from './ties.ts'

const styles = (list: string): RefPath => ({ path: `customedProps.${list}[].textStyleId`, type: RefIdType.TextStyle })

/** The numbered bubbles at both ends of a row of axes. */
export class DbAxisDimension extends DbCustomBlockEntity<AxisDimensionProps> implements Following {
  static override readonly typeName: string = ArchType.AXIS_DIMENSION
  /**
   * Centre (`position`) and leader end (`end`) are listed separately because they differ once a
   * bubble has stepped aside.
   */
  static override readonly points = [
    ...['lefts[].start', 'lIndexNames[].position', 'lIndexNames[].end', 'lMultiTexts[].position'],
    ...['rights[].start', 'rIndexNames[].position', 'rIndexNames[].end', 'rMultiTexts[].position'],
  ]
  /**
   * The text style of each number and the axes named by each leader start count as references,
   * besides those of the base class.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbCustomBlockEntity.refs,
    styles('lMultiTexts'),
    styles('rMultiTexts'),
    { path: 'customedProps.lefts[].on[]', lone: 'drop' },
    { path: 'customedProps.rights[].on[]', lone: 'drop' },
  ]

  /** The text that is being written, by its place in `getEditTexts`. */
  declare editingTextIndex?: number

  override beforeSetAttrs(record: CustomAttrs<AxisDimensionProps>): CustomAttrs<AxisDimensionProps> {
    const filled = super.beforeSetAttrs(record)
    // Missing parameters are filled in before `axisNames` reads the lists; a record without a
    // radius, for instance, gets 4 on paper.
    filled.customedProps = wholeProps(filled.customedProps)
    // A row that names no axis does not ask the drawing to watch anything.
    if (axisNames(filled.customedProps).length) watchMeasured(this._drawing, false)
    return filled
  }
  override getDefaultLayer() {
    return getLayerAttrsByType(LayerTranslateKeyEnum.AXIS_DIMENSION, this._drawing)
  }

  /**
   * Row functions return the very props they were given when there is nothing to change, and this
   * comparison by identity then skips the write. Props changed in place would be skipped too, so a
   * change has to arrive as a new object.
   */
  private write(customedProps: AxisDimensionProps): void {
    if (customedProps !== this.customedProps) this.replaceAttrs({ ...this.attrs, customedProps })
  }
  private get measure() {
    return measuring(this._drawing)
  }
  /**
   * One `measure` is taken from the drawing and serves the bubbles of both ends.
   */
  private refitted(props: AxisDimensionProps): AxisDimensionProps {
    const { measure } = this
    return rows.withAll(props, (bubble) => fitted(bubble, measure))
  }

  // ----- content -----

  toAxisDimensionGeo(customedProps = this.customedProps): GeoAxisDimension {
    return new GeoAxisDimension({ customedProps }, this._drawing)
  }
  protected override get isAlikeOnLayers(): boolean {
    return true
  }
  override buildTemplateEntitiesAttributes(props: AxisDimensionProps): TemplateRecord[] {
    return this.toAxisDimensionGeo(props).entItems
  }

  /**
   * Entities that are not displayed add no box, so they do not widen the extents.
   */
  override calculateBbox(): Bbox {
    const boxes = this.entities().flatMap((entity) => (entity.display ? entity.bbox() : []))
    return mergeExtents(boxes)
  }

  /** What is picked beside the lines and letters: a bubble without a number, and the room between both parts of one. */
  private soughtTexts(): DbMultiText[] {
    // Cached under its own name, so repeated hit tests do not build the texts again.
    const known = this.getCache<DbMultiText[]>('soughtTexts')
    if (known) return known
    const found = this.getEditTexts().flatMap((text) => {
      const written = text.getNormalString()
      // An ordinary number in one part is left out here, because the base test already meets its
      // drawn letters.
      if (!text.display || (written !== BLANK && !partsOf(written))) return []
      // A blank has no letters to hit, so an 'A' with the same place and size takes its part in
      // the test. Opacity 0 is the shown state here; a slot that shows nothing has 100.
      return written === BLANK ? this.newText({ ...text.attrs, delta: deltaOf('A') }, 0, text.attrs.fontSize) : text
    })
    return this.setCache('soughtTexts', found) as DbMultiText[]
  }
  override isIntersectedWith(rect: Rect): boolean {
    const meets = (text: DbMultiText) => GeoSelect.contain(text, rect) || text.isIntersectedWith(rect)
    return super.isIntersectedWith(rect) || this.soughtTexts().some(meets)
  }

  // ----- moving -----

  /** Circles and numbers grow with the distances. */
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // The base class writes first, so the sizes below are scaled on top of the attributes it has
    // stored.
    super.writePlacement(place, tf, skipChangedKeys)
    // A transform that is no similarity counts as factor 1 and leaves the sizes alone. With factor
    // 2, a radius of 4 becomes 8, a diameter of 8 becomes 16 and a font size of 560 becomes 1120,
    // while `drawingRatio` stays the same.
    const { factor = 1 } = similarityOf(tf()) ?? {}
    if (factor !== 1)
      this.replaceAttrs({ ...this.attrs, customedProps: rows.scaledSizes(this.customedProps, factor) }, skipChangedKeys)
  }

  /**
   * The place in this array is the index that `moveGripPointsAt` receives, and both go through
   * `gripsOf`, so the order must stay the same between them. Empty slots have no grips. With two
   * shown bubbles at each end, grips 0 to 3 belong to the first, 4 to 6 to the second, and the
   * other end begins at 7.
   */
  override getRelativeGripPoints(): Point[] {
    return rows.gripsOf(this.customedProps).map(({ point }) => point)
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    this.write(rows.moveGrip(this.customedProps, index, this.toOwnFrame(newPos)))
  }

  /**
   * Index 1 or 2 stands for the whole row of one end, 3 or 4 for a single axis at that end;
   * `canMove` and `stretched` rely on these numbers. A row is taken as soon as one of its leader
   * ends lies in the rectangle, and it is represented by the leader end of its first bubble.
   * Single axes are taken by the start of their leader.
   */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    if (!rect) return []
    const both = rows.sides.map((side) =>
      rows
        .bubblesOf(this.customedProps, side)
        .map(({ from, disc }) => [disc.end, from.start].map((p) => this.toDrawing(p))),
    )
    const isInside = (point: Point) => GeoPoint.isPointInRect(point, rect)
    const whole = both.flatMap((row, side) =>
      row.some(([end]) => isInside(end)) ? { index: side + 1, point: row[0][0] } : [],
    )
    const single = both.flatMap((row, side) =>
      row.flatMap(([, start]) => (isInside(start) ? { index: side + 3, point: start } : [])),
    )
    return [...whole, ...single]
  }
  /** One end of an axis takes the other along. */
  canMove(selected: readonly SelectPoint[], at: number): boolean {
    const { index, point } = selected[at]
    if (index < 3) return true
    const isOther = (one: SelectPoint) =>
      one.index === 7 - index && (GeoPoint.pointXEqual(one.point, point) || GeoPoint.pointYEqual(one.point, point))
    return !selected.slice(0, at).some(isOther)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    this.write(rows.stretched(this.customedProps, points, offset))
  }

  /**
   * Zero, negative and non-finite ratios are ignored, as `withRatio` turns the ratio into a factor
   * for all sizes. From 100 to 50 a font size of 560 becomes 280 and leaders halve in the drawing,
   * while the radius on paper stays 4. `spread` comes last because it compares distances between
   * axes with the new drawn radius.
   */
  override drawingRatioChange(ratio: number): void {
    if (ratio > 0 && Number.isFinite(ratio)) this.write(this.spread(rows.withRatio(this.customedProps, ratio)))
  }
  /** Larger bubbles may touch. Without connectors nobody would know to which axis one belongs that stepped aside. */
  private spread(props: AxisDimensionProps): AxisDimensionProps {
    return props.hasLine ? rows.setApart(props) : props
  }

  // ----- its axes -----

  get isTied(): boolean {
    return axisNames(this.customedProps).length > 0
  }
  get tieNames(): readonly string[] {
    return [this.selId]
  }
  /**
   * An axis can be named at both ends, so the set keeps it from being returned twice. Names the
   * drawing does not know are dropped in any case, destroyed axes unless `withGone` is set.
   */
  getAssociatedEntities(withGone = false): DbEntity[] {
    const names = new Set(axisNames(this.customedProps))
    const axes = [...names].map((name) => this._drawing.getObject(name) as DbEntity | undefined)
    return axes.filter((one): one is DbEntity => one !== undefined && (withGone || !one.isDestroyed()))
  }
  measuresOne(names: ReadonlySet<string>): boolean {
    return axisNames(this.customedProps).some((name) => names.has(name))
  }
  /**
   * No link gives an empty list, not an entry with empty options.
   */
  getDimensionsByEntity(entity: DbEntity, former: DbEntity = entity): { options: AssociationOption[] }[] {
    const options = linksToAxis(this._drawing, this.customedProps, entity, former)
    return options.length ? [{ options }] : []
  }
  /**
   * Compares the number of different association types among the ties with the number of starts.
   * The set matters because two ties with the same type must count once. With neither ties nor
   * starts, the answer is true.
   */
  isCarriedBy(ties: readonly Tie[]): boolean {
    const held = new Set(ties.flatMap(({ options }) => options.map(({ associationType }) => associationType)))
    return held.size === startsOf(this.customedProps).length
  }
  /**
   * All ties are gathered into one map and written in one step. If two ties give a place under the
   * same key, the later one wins.
   */
  followEntities(ties: readonly Tie[]): DbObject[] {
    this.write(withMovedAxes(this.customedProps, new Map(ties.flatMap(placesOn))))
    return []
  }
  /** Axes are lines, and their pieces are axes of their own. */
  handOver(): DbObject[] {
    return []
  }
  dissociate(): void {
    this.write(withAxes(this.customedProps, () => undefined))
  }

  // ----- numbers -----

  newText(attrs: ObjectAttrs, opacity: number, fontSize: number): DbMultiText {
    const { fontFamily, color, verticalMode, alignment, delta, rotate, position, textStyleId, widthFactor } = attrs
    const look = { fontFamily, color, verticalMode, alignment, delta, rotate, position, textStyleId, widthFactor }
    const given = Object.fromEntries(Object.entries(look).filter(([, value]) => value !== undefined))
    return this._drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, { ...given, opacity, fontSize })
  }
  /** One for each bubble. */
  getEditTexts(): DbMultiText[] {
    return rows.sides.flatMap((side) =>
      rows.bubblesOf(this.customedProps, side).map(({ from, number }) => {
        const position = this.toDrawing(number.position)
        return this.newText({ ...number, position }, from.opacity ?? 0, number.fontSize)
      }),
    )
  }
  /** Those that show the number that is being written. */
  getTextsByEditingTextIndex(): DbEntity[] {
    const { editingTextIndex } = this
    if (editingTextIndex === undefined) return []
    const texts = this.entities().filter(isDbMultiText)
    // A number in two parts takes two drawn texts, any other takes one, and `entities()` has to
    // give them in the order of `getEditTexts`. With counts 1, 2, 1 and index 2, the sum before it
    // is 3, so the fourth text is returned. An index past the end gives an empty list.
    const counts = this.getEditTexts().map((text) => (partsOf(text.getNormalString()) ? 2 : 1))
    const from = counts.slice(0, editingTextIndex).reduce<number>((sum, count) => sum + count, 0)
    return texts.slice(from, from + (counts[editingTextIndex] ?? 0))
  }

  /** The number stands at both ends of its axis. */
  private withNumber(props: AxisDimensionProps, place: number, written: string): AxisDimensionProps {
    // Turns a place among all texts into a place within one row. With three bubbles at the first
    // end, place 4 is index 1, the second axis seen from its other end.
    const count = rows.bubblesOf(props, 0).length
    const index = place < count ? place : place - count
    // Line breaks are removed and not replaced by spaces, and a text with nothing left becomes
    // `BLANK`.
    const tag = written.replaceAll('\n', '').trim() || BLANK
    // An end without a bubble at this index counts as agreeing. Returning the same props tells
    // `write` and `getAttrsAfterChangingText` that nothing changed.
    if (rows.sides.every((side) => (rows.bubblesOf(props, side)[index]?.disc.tag ?? tag) === tag)) return props
    const { measure } = this
    return rows.withAll(props, (bubble, i) => (i === index ? fitted(renamed(bubble, tag), measure) : bubble))
  }
  /**
   * Stores nothing itself; the result is the current `attrs` object when the number stays the
   * same.
   */
  getAttrsAfterChangingText({ delta }: ObjectAttrs, index: number): CustomAttrs<AxisDimensionProps> {
    const customedProps = this.withNumber(this.customedProps, index, deltaText(delta))
    return customedProps === this.customedProps ? this.attrs : { ...this.attrs, customedProps }
  }
  /**
   * The change goes into a clone, so this row keeps its own number.
   */
  getIncrementTextEntity(index: number, content: string): this {
    const copy = this.clone()
    copy.write(copy.withNumber(copy.customedProps, index, content))
    return copy
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    // The first group of the base class gets the drawing ratio as an extra row; further groups
    // from there are not passed on.
    const [{ groupIntlId, items }] = super.getProperty({ withShapes: false })
    const scale = sizeItem(AixsProperties.DRAWING_RATIO, 'arch.noun.outputScale', { reload: true })
    return [{ groupIntlId, items: [...items, scale] }, ...DbAxisProperty.getProperty(this._drawing)]
  }

  override getPropertyByKey(key: string): unknown {
    // The first number at the first end speaks for the text style of the whole row.
    const { radius, circleWriting, textFontSizeCoefficient, hideText, lMultiTexts } = this.customedProps
    switch (key) {
      case AixsProperties.TEXT_STYLE_ID:
        return this._drawing.getTextStyleById(lMultiTexts[0]?.textStyleId)?.selId
      case AixsProperties.RADIUS:
        return radius
      case AixsProperties.LEADER_LINE_LENGTH_1:
        return this.toAxisDimensionGeo().getLeaderLineLength(0)
      case AixsProperties.LEADER_LINE_LENGTH_2:
        return this.toAxisDimensionGeo().getLeaderLineLength(1)
      case AixsProperties.CIRCLE_WRITING:
        return circleWriting ?? CircleWriting.STANDARD
      case AixsProperties.TEXT_FONTSIZE_COEFFICIENT:
        return textFontSizeCoefficient ?? DEFAULT_COEFFICIENT
      case AixsProperties.HIDE_TEXT:
        return hideText ?? false
      default:
        return super.getPropertyByKey(key)
    }
  }

  /** The parameters with the value; nothing when it makes no sense. */
  private withValue(key: string, value: unknown): AxisDimensionProps | undefined {
    const { customedProps: props } = this
    // Palette values may come as strings. An empty string or null becomes 0 and fails `isSize`, as
    // does anything that is not a finite number.
    const number = Number(value)
    const isSize = number > 0 && Number.isFinite(number)
    switch (key) {
      case AixsProperties.TEXT_STYLE_ID: {
        const textStyleId = String(value)
        const styled = rows.withAll(props, ({ number: text, ...rest }) => ({
          ...rest,
          number: { ...text, textStyleId },
        }))
        return this.refitted(styled)
      }
      case AixsProperties.RADIUS:
        // The order counts: `withRadius` puts each bubble back on its leader, so `spread` must
        // follow to move crowded ones aside again. From 4 to 5 at ratio 100, the foot of the
        // circle stays and the centre moves 100 further out.
        return isSize ? this.spread(this.refitted(rows.withRadius(props, number))) : undefined
      case AixsProperties.LEADER_LINE_LENGTH_1:
      case AixsProperties.LEADER_LINE_LENGTH_2: {
        const side = key === AixsProperties.LEADER_LINE_LENGTH_1 ? 0 : 1
        // Zero is allowed here, unlike for the radius. A length of 10 at ratio 100 with radius 4
        // puts the leader end 1000 + 400 = 1400 from the start.
        return number >= 0 && Number.isFinite(number) ? rows.withLeaderLength(props, number, side) : undefined
      }
      case AixsProperties.CIRCLE_WRITING:
        return rows.withWriting(props, number)
      case AixsProperties.TEXT_FONTSIZE_COEFFICIENT:
        return isSize ? { ...props, textFontSizeCoefficient: number } : undefined
      case AixsProperties.HIDE_TEXT:
        return { ...props, hideText: value === true || value === 'true' }
    }
    return undefined
  }
  override setProperty(key: string, value: unknown): void {
    // The ratio is tested first because its key is also one of `AixsProperties`, and `withValue`
    // has no case for it. Own keys with a senseless value end here without a write, and unknown
    // keys go to the base class.
    if (key === AixsProperties.DRAWING_RATIO) this.drawingRatioChange(Number(value))
    else if (Object.values(AixsProperties).some((own) => own === key)) {
      const next = this.withValue(key, value)
      if (next) this.write(next)
    } else super.setProperty(key, value)
  }

  /** How bubbles and numbers look, never what the numbers are. */
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!isDbAxisDimension(baseModel)) return
    const keys = ['TEXT_STYLE_ID', 'RADIUS', 'CIRCLE_WRITING', 'TEXT_FONTSIZE_COEFFICIENT', 'HIDE_TEXT'] as const
    // The ratio comes before the other keys, so a new radius is laid out at the final scale.
    this.drawingRatioChange(baseModel.customedProps.drawingRatio)
    for (const key of keys) {
      const value = baseModel.getPropertyByKey(AixsProperties[key])
      // Equal values are skipped, since setting even the same radius would pull bubbles that
      // stepped aside back onto their leaders.
      if (value !== undefined && value !== this.getPropertyByKey(AixsProperties[key]))
        this.setProperty(AixsProperties[key], value)
    }
  }
}

export const isDbAxisDimension = (object: unknown): object is DbAxisDimension => object instanceof DbAxisDimension
