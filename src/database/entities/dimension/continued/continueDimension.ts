/*
 * Holds a row of aligned dimensions as one entity whose record lists the items, and draws them as
 * a block of dimensions and measured points. Motions, grips, trimming and following all read the
 * items in the coordinates of the drawing or the block, compute new ones with the pure helpers
 * around it, and replace the record as a whole. Results in drawing coordinates must be written by
 * writePlaced, which also resets the block's own transform; writeItems is for items in the block's
 * frame. Sizes that depend on the ratio and the rows of crowded texts are worked out only for
 * drawing and stay out of the record.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { clone, objectReplaceForRead } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint, IntersectOptions, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { type FormatOptions, type PropertyGroup, readPath, writePath } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'
import { footRatio } from '#geometry/line/lineMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, distance, lerp, samePoint, sub } from '#geometry/base/vec.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '../../block/customBlockEntity.ts'
import type { IntersectionCache } from '../../base/extend.ts'
import type { DbLine } from '../../line/line.ts'
import { isMove, mirroring, moving, scaling, similarityOf, turning } from '../../base/motions.ts'
import type { DbMultiText } from '../../multiText/multiText.ts'
import { getDelta } from '../../text/delta.ts'
import { type DbAlignedDimension, isDbAlignedDimension } from '../aligned/alignedDimension.ts'
import { dimensionStyleNamed } from '../dimensionStyle.ts'
import { type Following, heldGrips, type PresentNames, type Tie, watchMeasured } from '../following.ts'
import { type AssociationOption, placesOn, runsAcross, turnOfAll } from '../holds.ts'
import { entitiesNamed } from '../links.ts'
import { isStyleKey } from '../properties.ts'
import type { FitGroup, StyleGroups } from '../style.ts'
import { type DbDimensionStyleInfo, meanFactor, unitAfterGrowth } from '../styleInfo.ts'
import {
  type ChainItem,
  EditionType,
  endForRatio,
  headPoints,
  itemAt,
  measuredPoints,
  otherEnd,
  topLine,
  transformItem,
} from './chain.ts'
import { type ChainOrigin, type ChainProps, DEFAULT_RATIO, GeoAxisNetDimension } from './geoAxisNet.ts'
import { DbAxisNetDimensionProperty } from './properties.ts'
import {
  followed,
  goneWithPart,
  handedTo,
  heldPoints,
  heldTies,
  linksTo,
  tiedNames,
  tiesOf,
  isTurn,
  turnOf,
  wayOf,
  withTies,
} from './ties.ts'
import * as texts from './texts.ts'
import * as trimming from './trimming.ts'

/** Axis dimensions keep their texts and lines together, whatever their style says. */
const archFit: FitGroup = {
  dimScale: 1,
  dimtofl: true,
  dimtmove: 2,
  dimsoxd: false,
  dimatfit: 3,
  dimtix: true,
  dimupt: false,
}
/** Of the letters, as a share of the height that a style says. */
export const LETTER_HEIGHT = 0.85
/**
 * Shared by all chains, so it is copied wherever it goes into a record.
 */
const ORIGIN: Point = { x: 0, y: 0 }
/**
 * Between the measured points and not along the dimension line; placeBy compares it before and
 * after a motion.
 */
const measuredLength = ({ linePoint1, linePoint2 }: ChainItem): number => distance(linePoint1, linePoint2)
/** Grips of the dimension line, before those of the measured points. */
const HEADS = 2
const MEASURED_POINT = { pointType: 1, pointSize: 1.5 }

/**
 * A function and not a constant, so that no two chains share the same point objects.
 */
const defaultItem = (): ChainItem => ({
  linePoint1: { ...ORIGIN },
  linePoint2: { ...ORIGIN },
  dimLinePoint: { ...ORIGIN },
  dimensionInfo: {},
})

/**
 * Both must agree before a drawn dimension is taken for that of an item.
 */
const ends = ['linePoint1', 'linePoint2'] as const

/** A row of dimensions that follow each other along one line. */
export class DbContinueDimension extends DbCustomBlockEntity<ChainProps> implements Following {
  static override readonly typeName: string = ObjectNameEnum.ContinueDimension
  /**
   * The items hold ids of their own, so their paths are listed beside those of the block. Ties are
   * named at both ends, since a shared point is noted in the item before it and in the one after
   * it.
   */
  static override readonly refs: readonly RefPath[] = [
    ...DbCustomBlockEntity.refs,
    { path: 'customedProps.alignedDimensions[].styleId', type: RefIdType.DimensionStyle },
    { path: 'customedProps.alignedDimensions[].textStyleId', type: RefIdType.TextStyle },
    { path: 'customedProps.alignedDimensions[].layerId', type: RefIdType.Layer },
    { path: 'customedProps.alignedDimensions[].startTie.on[]', lone: 'drop' },
    { path: 'customedProps.alignedDimensions[].endTie.on[]', lone: 'drop' },
  ]

  /**
   * The helpers work on single dimensions or items and need no chain; they are offered here for
   * the commands that build chains.
   */
  static readonly resetAlignedDimensionTextPt = texts.resetAlignedDimensionTextPt
  static readonly updateTextPt = texts.updateTextPt
  static readonly downAlignedDimensionTextPt = texts.downAlignedDimensionTextPt
  static readonly getTextDirection = texts.getTextDirection
  static readonly isTextWidthBiggerDimensionWidth = texts.isTextWidthBiggerDimensionWidth
  static readonly mirrorTextPt = texts.mirrorTextPt
  static readonly isTextPtPedalOnMid = texts.isTextPtPedalOnMid
  static readonly addOrDeleteTextPt = texts.addOrDeleteTextPt
  /**
   * Changes the first of its two lines in place.
   */
  static readonly extendLine = trimming.joinLines

  /** How the chain stood when the first grip was dragged. */
  declare private originData?: ChainOrigin

  override get isDimension(): boolean {
    return true
  }

  // ----- record -----

  override beforeSetAttrs(record: CustomAttrs<ChainProps>): CustomAttrs<ChainProps> {
    // The base class fills the record first, so that what follows has the last word on it.
    const filled = super.beforeSetAttrs(record)
    delete filled.annos
    const { alignedDimensions, ...props } = filled.customedProps
    // A missing or empty list becomes one item of no length at the origin. Code below relies on
    // there being a first item, for instance when it asks for the style of the chain.
    const given = alignedDimensions?.length ? alignedDimensions : [defaultItem()]
    const isArch = props.dimensionEdition === EditionType.ARCH
    filled.customedProps = {
      ...props,
      drawingRatio: props.drawingRatio ?? DEFAULT_RATIO,
      alignedDimensions: given.map((item) => {
        // The values of the item win over the empty ones, which only close gaps.
        const whole = { ...defaultItem(), ...item }
        // The fit group is exchanged as a whole and again on each write, so an override of it
        // can't last in this edition.
        return isArch ? { ...whole, dimensionInfo: { ...whole.dimensionInfo, fit: archFit } } : whole
      }),
    }
    // Only a chain whose items name an entity has something to watch for.
    if (tiedNames(filled.customedProps.alignedDimensions).length) watchMeasured(this._drawing, false)
    return filled
  }

  /**
   * In the coordinates of the block. Whoever compares them with places in the drawing needs
   * placedItems instead.
   */
  get items(): ChainItem[] {
    return this.customedProps.alignedDimensions
  }
  /**
   * Leaves the transform of the block alone, so it may only be given items in the block's own
   * frame.
   */
  private writeItems(alignedDimensions: ChainItem[]): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, alignedDimensions } })
  }
  /**
   * A deep copy: the grip functions write into what they are given, and the record must not change
   * under them.
   */
  cloneProps(): ChainProps {
    return clone(this.customedProps)
  }

  toAxisNetDimensionGeo(): GeoAxisNetDimension {
    return new GeoAxisNetDimension(this.attrs, this._drawing)
  }

  // ----- content -----

  /** The dimensions are stored in the look of the chain. */
  protected override get contentKeys(): readonly string[] {
    // Both are written into the drawn records, so a change of either has to build the content
    // anew.
    return [...super.contentKeys, 'color', 'lineWeight']
  }

  override buildTemplateEntitiesAttributes(customedProps: ChainProps): TemplateRecord[] {
    const { layerId, color, lineWeight } = this.attrs
    // An unset layer or colour is left out altogether instead of being written as an empty value.
    const own = { ...(layerId && { layerId }), ...(color && { color }) }
    // The arranged and sized items replace the stored ones for the drawing alone; customedProps
    // itself isn't touched.
    const props = { ...customedProps, alignedDimensions: this.drawnItems(customedProps) }
    return new GeoAxisNetDimension({ customedProps: props }, this._drawing).entItems.map((record) => {
      // Layer and colour of the single item are dropped, because the chain shows one look
      // throughout.
      const { layerId: _layer, color: _color, ...shape } = record
      if (record.typeName === ObjectNameEnum.Point) return { ...shape, ...MEASURED_POINT, ...own }
      // Compared with undefined, since a line weight of 0 is a value too. The points above get
      // none.
      return { ...shape, ...own, ...(lineWeight !== undefined && { lineWeight }) }
    })
  }

  /** With the sizes of the drawing's ratio, and with texts that keep out of each other's way. */
  private drawnItems(props: ChainProps): ChainItem[] {
    // Sizes come first: whether a text fits over its distance depends on how large its letters
    // are.
    return texts.arrangedItems(
      props.alignedDimensions.map((item) => this.sizedItem(item, props)),
      this._drawing,
    )
  }
  /**
   * The props are handed through because content can be built for other parameters than those in
   * the record.
   */
  private sizedItem(item: ChainItem, props = this.customedProps): ChainItem {
    return this.measuredItem(this.updateTextHeight(this.updateBeyondLength(item, props), props))
  }
  /** The dimensions lie in the block of the chain: that this is on a sheet they hear from here. */
  private measuredItem(item: ChainItem): ChainItem {
    // Only a chain that lies directly on a sheet needs this; elsewhere the item is returned as it
    // is.
    if (this.parent?.typeName !== ObjectNameEnum.Layout) return item
    const { dimlfac, scaleApplyToLayout } = this.infoOf(item).getPrimaryUnit().linear
    // A factor that is positive and not reserved for sheets already gives the right value.
    if (!scaleApplyToLayout && !(dimlfac < 0)) return item
    // The factor is settled here as a plain positive one, with the sheet rule switched off: -2
    // becomes 2, which then counts inside the block as well.
    const primaryUnit = { linear: { dimlfac: Math.abs(dimlfac), scaleApplyToLayout: false } }
    return { ...item, dimensionInfo: objectReplaceForRead(item.dimensionInfo ?? {}, { primaryUnit }) }
  }

  private styleOf(styleId: string | undefined): DbDimensionStyleInfo {
    return this._drawing.getDimensionInfoById(styleId, ObjectNameEnum.AlignedDimension)
  }

  /**
   * Returns the item itself unless it is of the architecture edition, has a style and carries text
   * settings of its own.
   */
  updateTextHeight(item: ChainItem, { dimensionEdition, drawingRatio } = this.customedProps): ChainItem {
    const { styleId, dimensionInfo } = item
    if (dimensionEdition !== EditionType.ARCH || !styleId || !dimensionInfo?.text) return item
    // The height is taken from the style and not from the item, whose stored height is overwritten
    // below.
    const { height, textStyleId } = this.styleOf(styleId).withLetters(item.textStyleId).getText()
    // Without such a text style in the drawing there is no setting to look up, and the item keeps
    // its height.
    if (!this._drawing.getTextStyleById(textStyleId)) return item
    // One that nobody has stored is only in some windows.
    const setting = this._drawing
      .getUdosByType('archTextStyle')
      .find(({ id, attrs }) => id && (attrs.properties?.textStyleId ?? attrs.textStyleId) === textStyleId)
    // A setting without a factor counts like none. A style height of 10 at a ratio of 100 gives
    // 850, or 500 where the setting says 0.5.
    const factor = setting?.attrs.properties?.westernHeightFactor ?? LETTER_HEIGHT
    const text = { ...dimensionInfo.text, height: height * factor * drawingRatio }
    return { ...item, dimensionInfo: { ...dimensionInfo, text } }
  }

  updateBeyondLength(
    item: ChainItem,
    { dimensionEdition, drawingRatio, alignedDimensions } = this.customedProps,
  ): ChainItem {
    if (dimensionEdition !== EditionType.ARCH) return item
    // The style of the first item decides for all of them, so that the extension lines reach
    // equally far along the whole chain.
    const style = dimensionStyleNamed(this._drawing, alignedDimensions[0]?.styleId)
    const beyondLength = style?.attrs.allDim?.line?.extendLine?.beyondLength
    // A length of 0 is treated like a missing one: the item stays unchanged.
    if (!beyondLength) return item
    // Saved before the line group is replaced, as the new group holds nothing but the extension
    // line.
    const originOffset = item.dimensionInfo?.line?.extendLine?.originOffset
    // With 2 in the style and a ratio of 100 the lines reach 200 beyond the dimension line.
    const extendLine = {
      beyondLength: beyondLength * drawingRatio,
      ...(originOffset !== undefined && { originOffset }),
    }
    return { ...item, dimensionInfo: { ...item.dimensionInfo, line: { extendLine } } }
  }

  /** The dimensions as they are seen, in the order of the chain. What has come back with an undo may lie in another one. */
  private get dimensions(): DbAlignedDimension[] {
    const seen = this.entities().filter(isDbAlignedDimension)
    // The drawn dimensions are in the coordinates of the drawing, so the items must be placed
    // before their ends can be compared.
    const items = this.placedItems
    const places = new Map(
      seen.map((one) => [one, items.findIndex((item) => ends.every((end) => samePoint(item[end], one.attrs[end])))]),
    )
    const placeOf = (one: DbAlignedDimension) => places.get(one) ?? -1
    // If even one of them matches no item, the order of the block is kept, as a half-sorted list
    // would be worse than none. Dimensions with the same ends get the same place and stay in their
    // order, because the sort is stable.
    return seen.some((one) => placeOf(one) < 0) ? seen : seen.sort((a, b) => placeOf(a) - placeOf(b))
  }

  // ----- places in the drawing -----

  /** Chains keep their place in their parameters; others may have moved the block. */
  private get placedItems(): ChainItem[] {
    // After a motion of the chain itself this changes nothing, since writePlaced leaves no
    // transform behind.
    const tf = this.getTransformMatrix()
    return this.items.map((item) => transformItem(item, tf))
  }

  getHeadPoints(): [Point, Point] {
    // When the dimension line runs through the measured points, these are the heads; otherwise
    // they are the two ends of the line.
    return headPoints(this.placedItems)
  }
  getLinePoints(): Point[] {
    return measuredPoints(this.placedItems)
  }
  /**
   * A temporary line made anew on each call. Meeting, extending and trimming treat it as the curve
   * of the chain.
   */
  getTopLine(): DbLine {
    const [{ x: x1, y: y1 }, { x: x2, y: y2 }] = topLine(this.placedItems)
    return this._drawing.createTempEntity<DbLine>(ObjectNameEnum.Line, { x1, y1, x2, y2 })
  }

  /** Items in the coordinates of the drawing. */
  private writePlaced(alignedDimensions: ChainItem[], skipChangedKeys?: boolean): void {
    const customedProps = { ...this.customedProps, alignedDimensions }
    // The points already contain the transform, so it has to go. A point at 50 in a block at x 10
    // is written as 60; with the position kept it would be seen at 70.
    const position = { ...ORIGIN }
    this.replaceAttrs({ ...this.attrs, customedProps, position, rotate: 0, sx: 1, sy: 1 }, skipChangedKeys)
  }
  private place(tf: MatrixRecord, skipChangedKeys?: boolean, more?: (item: ChainItem, i: number) => ChainItem): void {
    // Each item is compared with its state before the motion, which the text needs to find its row
    // again. The optional change comes last and sees the moved item.
    const moved = this.placedItems.map((item) => this.withTextInRow(transformItem(item, tf), item, tf))
    this.writePlaced(more ? moved.map(more) : moved, skipChangedKeys)
  }
  private withTextInRow(item: ChainItem, before: ChainItem, tf: MatrixRecord): ChainItem {
    // A plain move keeps text and line together anyway, and a text at its usual place is set anew
    // when it is drawn.
    if (isMove(tf) || !item.textPt || item.defaultTextPt) return item
    // Both are sized as they are drawn, since the distance of a row from the line depends on the
    // letter height.
    const [old, now] = [before, item].map((one) =>
      GeoAxisNetDimension.createTempDimension(this.sizedItem(one), this._drawing).toGeoDimension(),
    )
    // Turning or mirroring can put a text on the wrong side for reading. With a line going from x
    // 20 to -20, a text at 14 would land at -14; in its row it stands at -26.
    return { ...item, textPt: now.textPointInRowOf(old) }
  }
  override translate(offset: Point): void {
    this.place(moving(offset))
  }
  override rotate(angle: number, base?: Point): void {
    this.place(turning(angle, base))
  }
  override mirror(p1: Point, p2: Point): void {
    this.place(mirroring(p1, p2))
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.place(tf, skipChangedKeys)
  }
  /** Its sizes grow too, as those of single dimensions do. */
  override scale(basePoint: Point, factor: number): void {
    // A negative factor turns the points round, but letters and arrows need a positive size.
    this.place(scaling(basePoint, factor), false, (item) => this.scaledItem(item, Math.abs(factor)))
  }
  /** In a scaled block the written values stay. */
  override placeBy(tf: MatrixRecord): void {
    // Undefined when the block is stretched unevenly; then the sizes grow by a mean factor, while
    // each item gets a growth of its own.
    const even = similarityOf(tf)?.factor
    const factor = even ?? meanFactor(tf)
    // Without a change of size, or without a usable factor, only the places change.
    if (even === 1 || !factor) {
      this.place(tf)
      return
    }
    // Taken before the place is changed, as the growth of each item is measured against them.
    const lengths = this.placedItems.map(measuredLength)
    this.place(tf, false, (item, i) => {
      const scaled = this.scaledItem(item, factor)
      // If only x is doubled, a level item grows by 2 and an upright one by 1, so one factor for
      // all would falsify the values.
      const growth = even ?? measuredLength(item) / lengths[i]
      // An item of no length gives 0 / 0 or a division by zero; it gets the new sizes and keeps
      // its unit.
      if (!growth || !Number.isFinite(growth)) return scaled
      // The unit takes the growth back: a distance of 100 drawn twice as long still reads 100.
      const primaryUnit = unitAfterGrowth(this.infoOf(item).getPrimaryUnit(), growth)
      return { ...scaled, dimensionInfo: { ...scaled.dimensionInfo, primaryUnit } }
    })
  }
  /**
   * The style with the item's own overrides and the temporary ones on top; whatever asks for the
   * effective look of an item goes through here.
   */
  private infoOf({ styleId, dimensionInfo, tempDimensionInfo }: ChainItem): DbDimensionStyleInfo {
    return this.styleOf(styleId).replace(dimensionInfo, tempDimensionInfo)
  }
  private scaledItem(item: ChainItem, factor: number): ChainItem {
    const info = this.infoOf(item)
    info.scale(factor)
    const { text, arrow, line } = info.getGroups()
    const { beyondLength, originOffset } = line.extendLine
    // Only the sizes go into the item. Copying whole groups would freeze the rest of the style,
    // and later changes of it would no longer show.
    const sizes = {
      text: { height: text.height },
      arrow: { size: arrow.size },
      line: { extendLine: { beyondLength, originOffset } },
    }
    return { ...item, dimensionInfo: objectReplaceForRead(item.dimensionInfo ?? {}, sizes) }
  }

  // ----- grips: two heads, the measured points, the texts -----

  override getRelativeGripPoints(): GripPoint[] {
    // The order is a contract: HEADS and fixedGrips count on the two heads coming first and the
    // measured points after them.
    return [...headPoints(this.items), ...measuredPoints(this.items)].map(({ x, y }) => ({ x, y }))
  }
  override getGripPoints(): GripPoint[] {
    // Texts come last because their number varies with the content; the indexes before them stay
    // the same.
    return [...super.getGripPoints(), ...this.getTextPoints()]
  }
  private get fixedGrips(): number {
    // A chain of n items has n + 1 measured points. With two items the fixed grips are 0 to 4, and
    // the first text is grip 5.
    return HEADS + this.items.length + 1
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    if (!rect) return []
    // Holds places of measured points, counted without the heads, hence the index less HEADS
    // below. Such points aren't offered for stretching, as they go with what they are tied to.
    const held = this.isTied ? heldGrips(this) : new Set<number>()
    return this.getGripPoints()
      .slice(0, this.fixedGrips)
      .flatMap(({ x, y }, index) =>
        GeoPoint.isPointInRect({ x, y }, rect) && !held.has(index - HEADS) ? [{ index, point: { x, y } }] : [],
      )
  }
  selectPointType(selectedPoints: readonly SelectPoint[]): { heads: number; lines: number } {
    // Counted by place and not by index, so where the line runs through the measured points one
    // grip can count as a head and as a point.
    const count = (points: Point[]) =>
      selectedPoints.filter(({ point }) => points.some((other) => samePoint(point, other))).length
    return { heads: count(this.getHeadPoints()), lines: count(this.getLinePoints()) }
  }

  saveOriginData(): ChainOrigin {
    // Only the first call stores anything. Later steps of a drag get the same state and so don't
    // add up.
    this.originData ??= {
      dimensionPts: this.items.map(({ linePoint1, linePoint2, dimLinePoint, textPt }) => ({
        linePoint1,
        linePoint2,
        dimLinePoint,
        textPt,
      })),
      textPositions: this.getEditTextsPosition(),
      textGripPos: this.getTextPoints(),
    }
    return this.originData
  }

  /** As the dragged chain was committed. */
  private propsOf(entity: DbEntity | undefined): ChainProps {
    // Without such an entity the current state serves as the start.
    return entity instanceof DbContinueDimension ? entity.cloneProps() : this.cloneProps()
  }

  moveManyGripPointAt(indexes: readonly number[], newPos: Point, _kind?: unknown, entity?: DbEntity): void {
    // Must come before the record is written, or the first step would already be part of the
    // origin.
    const origin = this.saveOriginData()
    const initial = this.propsOf(entity)
    const props = this.cloneProps()
    // Works directly on the cloned props. The target is given in the frame of the block, where the
    // items are stored.
    this.toAxisNetDimensionGeo().moveStretchGripPointAt(props, indexes, this.toOwnFrame(newPos), origin, initial)
    this.writeItems(props.alignedDimensions)
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, entity?: DbEntity): void {
    const origin = this.saveOriginData()
    const initial = this.propsOf(entity)
    const props = this.cloneProps()
    // Items without a text have no grip, so the grip is translated into the place of its item.
    // With three items and none in the middle, textItems is [0, 2], and grip 7 becomes 6 + 2 = 8.
    const at = index < this.fixedGrips ? index : this.fixedGrips + (this.textItems[index - this.fixedGrips] ?? 0)
    this.toAxisNetDimensionGeo().moveGeoGripPointAt(props, at, this.toOwnFrame(newPos), origin, initial)
    this.writeItems(props.alignedDimensions)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity?: DbEntity): void {
    if (!points.length) return
    const [first] = points
    // The target belongs to the first point, so the indexes must stay in the order of the points.
    this.moveManyGripPointAt(
      points.map(({ index }) => index),
      add(first.point, offset),
      undefined,
      originEntity,
    )
  }

  // ----- measured entities -----

  get isTied(): boolean {
    return tiedNames(this.items).length > 0
  }
  get tieNames(): readonly string[] {
    // The ties lie in the record of the chain itself, so it is the only one to be named.
    return [this.selId]
  }
  /** A copy that goes with something copied too may go on measuring from what was not, where it still lies there. */
  override dropLoneRefs(partners: Pick<ReadonlySet<string>, 'has'>): void {
    // One tied entity among the copied ones is enough to keep the other names as well.
    if (!tiedNames(this.items).some((name) => partners.has(name))) super.dropLoneRefs(partners)
  }
  renewTies(present: PresentNames, isKept = false): DbObject[] {
    const former = tiesOf(this.items)
    const held = heldTies(this._drawing, this.placedItems, present)
    // A place that is held by nothing now loses its tie, unless isKept asks for the former one to
    // stay.
    const next = withTies(
      this.items,
      held.map((tie, i) => tie ?? (isKept ? former[i] : undefined)),
    )
    // Compares the objects themselves: an unchanged item comes back as the same one, and then no
    // needless change is recorded.
    if (next.some((item, i) => item !== this.items[i])) this.writeItems(next)
    return []
  }
  /**
   * Compared with all former points and not just the one at the same place, since the order may
   * have changed. Without a former record every point counts as moved.
   */
  hasMoved(place: number): boolean {
    const former: ChainItem[] = this.originAttrs?.customedProps?.alignedDimensions ?? []
    const point = measuredPoints(this.placedItems)[place]
    return !measuredPoints(former).some((one) => samePoint(one, point))
  }
  getAssociatedEntities(withGone = false): DbEntity[] {
    return entitiesNamed(this._drawing, tiedNames(this.items), withGone)
  }
  measuresOne(names: ReadonlySet<string>): boolean {
    return tiedNames(this.items).some((name) => names.has(name))
  }
  getDimensionsByEntity(entity: DbEntity, former: DbEntity = entity): { options: AssociationOption[] }[] {
    const options = linksTo(this._drawing, this.placedItems, entity, former)
    // All links to one entity make a single group, and no link makes none.
    return options.length ? [{ options }] : []
  }
  isCarriedBy(ties: readonly Tie[]): boolean {
    const held = new Set(ties.flatMap(({ options }) => options.map(({ associationType }) => associationType)))
    // Places are counted once however many entities hold them; two items need the places 0, 1 and
    // 2.
    return held.size === this.items.length + 1
  }
  followEntities(ties: readonly Tie[]): DbObject[] {
    // Leads from the place of a measured point to where it should be now. If two ties name the
    // same place, the later one wins.
    const places = new Map(ties.flatMap(placesOn))
    const items = this.placedItems
    const points = heldPoints(items)
    // A point that no tie mentions stays, with an offset of zero. That is what keeps the chain
    // from being moved as a whole when only one end has changed.
    const offsets = points.map((point, i) => sub(places.get(i) ?? point, point))
    const [offset] = offsets
    const turn = turnOf(items, places)
    if (turn) {
      // Turned round the old first point, which therefore stays, so that the offset of that point
      // is still right for the move afterwards.
      this.rotate(turn, points[0])
      this.translate(offset)
      return []
    }
    // With the same offset everywhere the chain is moved in one piece and its texts go along; an
    // offset of zero writes nothing.
    if (offsets.every((one) => samePoint(one, offset))) {
      if (offset.x || offset.y) this.translate(offset)
      return []
    }
    // What has turned as a whole may have other distances now.
    const common = places.size === points.length ? turnOfAll(ties) : 0
    if (isTurn(common)) {
      // The turn only brings the chain into its new direction; the exact places are set by the
      // step below.
      this.rotate(common, points[0])
      this.translate(offset)
    }
    // The items are read again here, because the turn above may have replaced the record.
    this.writePlaced(followed(this.placedItems, places, this.slidingPoints(ties)))
    return []
  }
  goOnFromRest(isMoved: (entity: DbEntity) => boolean): void {
    // The state before the current change. Without it there is nothing to compare with, and the
    // chain stays where it was put.
    const former = this.originAttrs?.customedProps?.alignedDimensions as ChainItem[] | undefined
    if (!former?.length) return
    const next = goneWithPart(this.placedItems, former, (names) => {
      // Takes the first of the names that still exists in the drawing; if none does, the point has
      // nothing to go by.
      const entity = names.map((name) => this._drawing.getObject(name) as DbEntity | undefined).find(Boolean)
      return entity && { entity, isMoved: isMoved(entity) }
    })
    // An undefined result means that nothing needs to be put right, and writing is spared, for
    // instance after an undo.
    if (next) this.writePlaced(next)
  }
  /** Those that hang on a line across the chain, wherever that is. */
  private slidingPoints(ties: readonly Tie[]): Set<number> {
    const items = this.placedItems
    const changed = new Set(ties.map(({ entity }) => entity))
    const resting = this.getAssociatedEntities().filter((entity) => !changed.has(entity))
    // Entities that haven't changed bring no ties along, so their links are looked up from where
    // the chain lies now.
    const all = [
      ...ties,
      ...resting.map((entity) => ({ entity, options: linksTo(this._drawing, items, entity, entity) })),
    ]
    // Judged by the direction of this chain: the same line may run across one chain and along
    // another.
    const across = all.filter(({ entity }) => runsAcross(entity, wayOf(items)))
    return new Set(across.flatMap(({ options }) => options.map(({ associationType }) => associationType)))
  }
  handOver(from: DbEntity, to: DbEntity, grips: readonly number[]): DbObject[] {
    // Only the names in the items change; the points stay where they are.
    this.writeItems(handedTo(this.items, from, to, grips))
    return []
  }
  /** The chain stays as it is and follows nothing any more. */
  dissociate(): void {
    // With no tie given for any place, each one is cleared.
    this.writeItems(withTies(this.items, []))
  }

  // ----- texts -----

  /** The items that show a text: they alone have a grip for it. */
  private get textItems(): number[] {
    // Counts on the dimensions being in the order of the items, so that i is also the place of the
    // item.
    return this.dimensions.flatMap((dimension, i) => (dimension.getEditTexts().length ? [i] : []))
  }
  getEditTexts(): DbMultiText[] {
    // At most one text for each dimension, which makes the index of a text the index in textItems
    // too.
    return this.dimensions.flatMap((dimension) => dimension.getEditTexts().slice(0, 1) as DbMultiText[])
  }
  /** The record after one of the texts was written anew. */
  getAttrsAfterChangingText(written: ObjectAttrs, index: number): CustomAttrs<ChainProps> {
    // The index counts shown texts and must be turned into the place of an item first.
    const place = this.textItems[index]
    const dimension = this.dimensions[place]
    // An index without a text gives the record back unchanged.
    if (!dimension) return this.attrs
    const { dimensionText, dimensionInfo } = dimension.getAttrsAfterChangingText(written)
    // The drawn dimension carries sizes for the ratio that don't belong in the record. Only if the
    // writing has made a new dimensionInfo is its height taken over, and nothing else of it.
    const height = dimensionInfo === dimension.attrs.dimensionInfo ? undefined : dimensionInfo?.text?.height
    const alignedDimensions = this.items.map((item, i) => {
      if (i !== place) return item
      const text = { ...item.dimensionInfo?.text, height }
      return { ...item, dimensionText, ...(height && { dimensionInfo: { ...item.dimensionInfo, text } }) }
    })
    return { ...this.attrs, customedProps: { ...this.customedProps, alignedDimensions } }
  }
  getEditTextsPosition(): Point[] {
    return this.getEditTexts().map(({ attrs }) => attrs.position)
  }
  getTextPoints(): Point[] {
    // The middle of the visible box, where the grip is shown; the position in the record of a text
    // can be another point.
    return this.getEditTexts().map((text) => centerPos(text.bbox()))
  }
  getAlignedDimensionText(index: number): DbMultiText | undefined {
    // Counted by item here, not by shown text as in getAttrsAfterChangingText.
    return this.dimensions[index]?.getEditTexts()[0] as DbMultiText | undefined
  }

  updateContinueDimensionTextPt(dimensions: readonly ChainItem[], drawing: DbDrawing = this._drawing): ChainItem[] {
    return texts.replacedTexts(dimensions, drawing)
  }

  /** Writes a total as so many equal parts. */
  editEquationAnnotation(num: number, index: number): void {
    const [first, ...rest] = getDelta(this.getAlignedDimensionText(index)?.attrs.delta)
    // Takes what stands behind the last equals sign, or the whole text without one. "1000X2=2000"
    // gives 2000.
    const total = Number(first?.insert.split('=').at(-1))
    // Ends without a change for zero parts and for a text that isn't a number.
    if (!num || !Number.isFinite(total / num)) return
    // The look of the first piece is kept for the equation, and further pieces follow as they
    // were.
    const dimensionText = JSON.stringify([{ ...first, insert: `${total / num}X${num}=${total}` }, ...rest])
    this.writeItems(this.items.map((item, i) => (i === index ? { ...item, dimensionText } : item)))
  }

  // ----- as one line: meeting, extending, trimming -----

  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    // Extension lines, arrows and texts don't count, only the dimension line from end to end.
    const top = this.getTopLine()
    return (Array.isArray(other) ? other : [other]).flatMap((entity) => top.intersectWith(entity, options))
  }

  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    const top = this.getTopLine()
    // The line may be met at many places; for each of its ends only the nearest is of use.
    return trimming.nearestAtEnds(top.getEndPoints(), top.getExtendTwoPoints(picks, models, cache, extend))
  }

  override getExtendCurve(points: Point[]): this {
    const items = this.placedItems
    if (!points.length || !items.length) return this
    this.writePlaced(trimming.extended(items, points))
    return this
  }

  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false, trimPts: Point[] = []): Point[] {
    // Without a crossing there is nothing to bound the cut; in quick mode the search goes on with
    // an empty list.
    if (!intersections.length && !quickMode) return []
    // Of two trim points only the second is read, since pos stands for the first. Each pick gives
    // its own bounds.
    return trimming.trimBounds(this.placedItems, trimPts.length === 2 ? [pos, trimPts[1]] : [pos], intersections)
  }

  getTrimIndexs(points: readonly Point[], trimPoint: Point) {
    const find = (point: Point | undefined) => itemAt(this.placedItems, point)
    return { trimIndex: find(trimPoint), startIndex: find(points[0]), endIndex: find(points[1]) }
  }
  getInsertIndexOfContinueDimension(insertPt: Point): number | undefined {
    const items = this.placedItems
    const [a, b] = [otherEnd(items[0]), items[0].dimLinePoint]
    // All items lie on one line, so the foot on the first one's line may fall beyond it. With
    // distances of 50 a point at x 75 has the ratio 1.5 there and belongs to item 1. Outside the
    // chain the result is undefined.
    return itemAt(items, lerp(a, b, footRatio(a, b, insertPt)))
  }

  private chainOf(alignedDimensions: ChainItem[]): CustomAttrs<ChainProps> {
    // Position and turn aren't copied, because the items given here are already in the coordinates
    // of the drawing.
    const { layerId, color, lineWeight, parent_id } = this.attrs
    const style = { layerId, color, lineWeight, parent_id }
    // Unset values are left out, so that the new record doesn't carry keys without a value.
    const known = Object.fromEntries(Object.entries(style).filter(([, value]) => value !== undefined))
    return { ...known, customedProps: { ...this.cloneProps(), alignedDimensions } } as CustomAttrs<ChainProps>
  }

  override getTrimResult(points: (Point | Point[])[]): EntityDescription[] {
    // One chain for each piece that remains, as a description only; creating them is up to the
    // caller.
    return trimming.remainingChains(this.placedItems, points).map((items) => ({
      type: this.typeName,
      attrs: this.chainOf(items),
    })) as unknown as EntityDescription[]
  }
  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    if (points.length < 2) return undefined
    // Shows the part that will be cut away, with the distances at its ends shortened. An empty
    // part has no preview.
    const part = trimming.partBetween(this.placedItems, points)
    return part.length ? this._drawing.createPreviewEntity(this.typeName, this.chainOf(part)) : undefined
  }

  // ----- style and painter -----

  getDimensionStyleInfo(): DbDimensionStyleInfo {
    // The first item stands for the whole chain, in line with getDimStyleIdKey.
    return this.infoOf(this.items[0])
  }
  getDimStyleIdKey(): string {
    return 'customedProps.alignedDimensions.0.styleId'
  }
  getUsedDimensionStyleIds(): string[] {
    return [...new Set(this.items.flatMap(({ styleId }) => styleId || []))]
  }
  updateDimStyleId(styleId: string): void {
    this.writeItems(this.items.map((item) => ({ ...item, styleId })))
  }

  private itemsForRatio(ratio: number): ChainItem[] {
    // A stored ratio of 0 would make the factor infinite, so the default takes its place.
    const factor = ratio / (this.customedProps.drawingRatio || DEFAULT_RATIO)
    // Text places are dropped, as they were chosen for the old distance of the line; the texts go
    // back to their usual place.
    return this.items.map(({ textPt: _text, ...item }) => {
      const { text, arrow, ...info } = item.dimensionInfo ?? {}
      // Only sizes stored in the item are converted. Those taken from the style are multiplied by
      // the ratio when the chain is drawn.
      const dimensionInfo = {
        ...info,
        ...(text && { text: { ...text, ...(text.height && { height: text.height * factor }) } }),
        ...(arrow && { arrow: { ...arrow, ...(arrow.size && { size: arrow.size * factor }) } }),
      }
      return { ...item, dimensionInfo, dimLinePoint: endForRatio(item, factor) }
    })
  }
  override drawingRatioChange(drawingRatio: number): void {
    // Written this way round, it turns away NaN as well as zero and negative values.
    if (!(drawingRatio > 0)) return
    const isArch = this.customedProps.dimensionEdition === EditionType.ARCH
    // Other chains only note the new ratio and keep their sizes and lines.
    const alignedDimensions = isArch ? this.itemsForRatio(drawingRatio) : this.items
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, drawingRatio, alignedDimensions } })
  }

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    if (!(baseModel instanceof DbContinueDimension)) return
    const { drawingRatio, dimensionEdition } = baseModel.customedProps
    const areArch = [dimensionEdition, this.customedProps.dimensionEdition].every((own) => own === EditionType.ARCH)
    const alignedDimensions = areArch ? this.itemsForRatio(drawingRatio) : this.items
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, drawingRatio, alignedDimensions } })
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [...super.getProperty({ withShapes: false }), ...DbAxisNetDimensionProperty.getProperty(this._drawing)]
  }

  override getPropertyByKey(key: string): unknown {
    // The answer is the same for every chain, and setProperty ignores the key to match.
    if (key === 'dimensionalLinkage') return false
    if (key === 'styleId') {
      const { dimensionStyles } = this._drawing
      const { styleId } = this.items[0]
      const own = dimensionStyles.find(({ selId }) => selId === styleId)
      // An item whose style isn't found shows the one named Standard, in whatever case it is
      // written; if that is missing too, the result is undefined.
      return (own ?? dimensionStyles.find(({ attrs }) => /^standard$/i.test(attrs.name)))?.selId
    }
    // Style keys are read from the effective look of the first item, overrides included.
    const groups: StyleGroups | undefined = isStyleKey(key) ? this.getDimensionStyleInfo().getGroups() : undefined
    return groups ? readPath(groups, key) : super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    if (key === 'dimensionalLinkage') return
    if (key === 'styleId') this.updateDimStyleId(String(value))
    else if (!isStyleKey(key)) super.setProperty(key, value)
    else
      this.writeItems(
        this.items.map((item) => {
          // writePath changes the object it is given, so it works on a copy and the stored item
          // stays intact until writeItems replaces it.
          const dimensionInfo = clone(item.dimensionInfo ?? {})
          writePath(dimensionInfo, key, value)
          return { ...item, dimensionInfo }
        }),
      )
  }
}
