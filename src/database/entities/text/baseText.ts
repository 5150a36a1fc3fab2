import { isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbEntity, type GripPoint, type OsnapPoint, type SelectPoint } from '#database/core/objects/entity.ts'
import { type CmdTypeEnum, IconEnum, OsnapEnum, type OsnapKind, RefIdType } from '#database/core/objects/enums.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { toRadian, turnedDegrees } from '#geometry/base/angle.ts'
import {
  bboxContain,
  getBboxFromPoints,
  isIntersected,
  isPointInBbox,
  mergeBboxArray,
  transformBbox,
} from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { convexHull } from '#geometry/polygon/polygonMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, LineRecord, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, distance, rotateAbout, rotateVector, transform } from '#geometry/base/vec.ts'
import { place } from '../block/copies.ts'
import { mirroring, mirrors, moving, scaling, similarityOf, turning } from '../base/motions.ts'
import { pointItems, shapeGroup, styleOptions } from '../base/propertyRows.ts'
import { type AlignmentOption, alignmentOptionOf, alignmentOptions } from './alignments.ts'
import type { BaseTextAttrs, TextAreaPoints } from './baseTextAttrs.ts'
import { hasDecoration } from './decoration.ts'
import { type Delta, deltaText, getDelta } from './delta.ts'
import { estimateBox } from './estimate.ts'
import { formatFontFamilyName } from './families.ts'
import { DbFontStore } from './fontStore.ts'
import { areaPoints, boxOfRows, cornersOf, frameOutline, widened } from './frame.ts'
import { drawPolygonText } from './drawPolygonText.ts'
import { letterCorners, polylineMeets, rectMeetsRows, sticksOut } from './hits.ts'
import { layoutText } from './layout.ts'
import { drawLayout, entitiesBesideLetters, entitiesOfLetter, letterAt, letterPolygons } from './letterEntities.ts'
import { directionOf, type LayoutOptions, type Letter, type TextRow } from './layoutTypes.ts'
import { placeText, stretchBetween, type TextPlacement } from './placement.ts'
import { reloadTexts } from './reload.ts'
import { DbTextStyle, type TextStyleAttrs } from './textStyle.ts'

export type * from './baseTextAttrs.ts'

/** How far a hatch keeps off, relative to the height of the letters. */
const HATCH_MARGIN = 0.5

const isMissing = ({ face, placeholderWidth }: Letter) =>
  (!face.glyph || face.isMakeshift) && face.kind !== 'blank' && face.kind !== 'break' && placeholderWidth === undefined

/** What texts of one and of many lines have in common: a box of letters that is placed as a whole. */
export abstract class DbBaseText<A extends BaseTextAttrs = BaseTextAttrs> extends DbEntity<A> {
  static override readonly refs: readonly RefPath[] = [{ path: 'textStyleId', type: RefIdType.TextStyle }]

  /** The letters take much room, so they go when the text was drawn; its box stays. */
  declare private _rows?: TextRow[]
  declare private _origin?: Bbox
  /** With the heads and feet of letters that stand out of the box. */
  declare private _seen?: Bbox
  declare private _isGuessed?: boolean
  declare hasOtherText?: boolean
  /** Some letters wait for a font. Not known before the text was laid out for the first time. */
  declare lacksLetters?: boolean

  override get standsByRecord(): boolean {
    return true
  }
  override get isText(): boolean {
    return true
  }
  /** False while `bbox` only says about where it lies. */
  get hasExactBox(): boolean {
    return !this._isGuessed
  }

  override beforeSetAttrs(attrs: A): A {
    super.beforeSetAttrs(attrs)
    attrs.position ??= { x: 0, y: 0 }
    return attrs
  }

  // ----- what the two kinds supply -----

  protected abstract getContent(): Delta
  /** Degrees. */
  abstract getAngle(): number
  protected abstract setAngle(attrs: A, degrees: number): A
  abstract getFontSize(): number
  abstract getIsSingle(): boolean
  abstract getVertical(): boolean

  getBackwards(): boolean {
    return this.attrs.backwards ?? this.styleAttrs.backwards ?? false
  }
  getUpsideDown(): boolean {
    return this.attrs.upsideDown ?? this.styleAttrs.upsideDown ?? false
  }

  get fonts(): DbFontStore {
    return (this._drawing.fontStore as DbFontStore | undefined) ?? DbFontStore.getInstance()
  }

  // ----- style -----

  private get symbol(): (DbObject & { ownTextStyle?(id: string | undefined): DbObject | undefined }) | undefined {
    const { parent_id } = this.attrs
    if (!parent_id || parent_id === this._drawing.id) return undefined
    const parent = this.parent
    return parent?.typeName === ObjectNameEnum.Symbol && parent.id ? parent : undefined
  }

  getTextStyleById(id: string | undefined): DbObject {
    const drawing = this._drawing
    return (
      this.symbol?.ownTextStyle?.(id) ??
      (id ? drawing.getTextStyleById(id) : undefined) ??
      drawing.getStandardTextStyle() ??
      DbTextStyle.defaultTextStyle(drawing)
    )
  }

  private get styleAttrs(): TextStyleAttrs {
    const { textStyleId: id } = this.attrs
    const drawing = this._drawing
    const { tempTextStyleMap: temporaries } = drawing
    const temporary = temporaries.size && isCid(id) ? temporaries.get(id) : undefined
    return (temporary ?? this.getTextStyleById(id)).attrs as TextStyleAttrs
  }

  /** The attributes of the style in force, with its fonts as the font store names them. */
  getDefaultStyleInfo(): TextStyleAttrs {
    const style = this.styleAttrs
    return {
      ...style,
      fileName: formatFontFamilyName(style.fileName),
      bigFontFileName: formatFontFamilyName(style.bigFontFileName),
    }
  }

  override checkUsingTextStyle(id: string): boolean {
    const own = this.attrs.textStyleId
    if (!id || !own) return !own && (!id || this._drawing.getStandardTextStyleId() === id)
    return own === id
  }

  /** A colour of a run as it is drawn. */
  getColor(color?: string): string {
    if (!color || color === 'ByBlock') return this.color
    return color === 'ByLayer' ? (this.shownLayer?.attrs.color ?? '7') : color
  }

  // ----- layout -----

  private get fontNames(): Pick<LayoutOptions, 'fontFamily' | 'bigFontFileName'> {
    const { textStyleId, fontFamily, bigFontFileName } = this.attrs
    // An empty identifier names the standard style; only drawings from before there were styles have none at all.
    if (textStyleId === undefined && fontFamily) return { fontFamily, bigFontFileName }
    const style = this.styleAttrs
    return { fontFamily: style.fileName, bigFontFileName: style.bigFontFileName }
  }

  createOptions(): LayoutOptions {
    const { attrs } = this
    const style = this.styleAttrs
    return {
      fontSize: this.getFontSize(),
      ...this.fontNames,
      width: attrs.width,
      widthFactor: attrs.widthFactor || style.widthFactor,
      lineSpacingFactor: attrs.lineSpacingFactor || 1,
      lineSpacingStyle: attrs.lineSpacingStyle,
      alignment: attrs.alignment,
      verticalMode: attrs.verticalMode,
      verticalDirection: directionOf(attrs.verticalMode),
      rotate: this.getAngle(),
      oblique: attrs.oblique ?? style.obliquingAngle,
      dx: attrs.dx === undefined ? undefined : String(attrs.dx),
      dy: attrs.dy === undefined ? undefined : String(attrs.dy),
      isSingle: this.getIsSingle(),
      vertical: this.getVertical(),
      firstFaceLeftGap: attrs.firstFaceLeftGap,
      inEdit: attrs.inEdit,
      forceSliceLine: attrs.customedProps?.forceSliceLine,
    }
  }

  getTextLayout(): TextRow[] {
    if (!this._rows) {
      this.setRows(layoutText(this.getContent(), this.createOptions(), this.fonts))
    }
    return this._rows as TextRow[]
  }

  /** Rows that somebody else laid out, for temporary texts. */
  setRows(rows: TextRow[]): void {
    this._rows = rows
    this.hasOtherText = rows.some((row) => row.letters.some(hasDecoration))
    this.lacksLetters = rows.some((row) => row.letters.some(isMissing))
    this._origin = boxOfRows(rows, this.getIsSingle())
    const beyond = rows.flatMap((row) => row.letters.filter(sticksOut))
    if (beyond.length) this._seen = mergeBboxArray([this._origin, getBboxFromPoints(beyond.flatMap(letterCorners))])
    else if (this._seen) this._seen = undefined
  }

  /** The box of the letters: the position is the origin, nothing is turned. */
  getOriginBbox(): Bbox {
    if (!this._origin) this.getTextLayout()
    return this._origin as Bbox
  }

  /** As laid out. */
  get width(): number {
    const { minX, maxX } = this.getOriginBbox()
    return maxX - minX
  }
  get height(): number {
    const { minY, maxY } = this.getOriginBbox()
    return maxY - minY
  }
  protected get frameWidth(): number {
    return this.attrs.width || this.width
  }

  override clearCaches(): void {
    super.clearCaches()
    this._rows = undefined
    this._origin = undefined
  }

  getMatrix(): Matrix {
    const { position } = this.attrs
    return new Matrix()
      .scale(this.getBackwards() ? -1 : 1, this.getUpsideDown() ? -1 : 1)
      .rotate(toRadian(this.getAngle()))
      .translate(position?.x ?? 0, position?.y ?? 0)
  }

  getRenderOptions(style?: DrawStyle) {
    const { lineType, lineWeightValue, color } = this.getDrawStyle(style)
    return {
      lineType,
      lineWeightValue,
      color,
      verticalDirection: directionOf(this.attrs.verticalMode),
      vertical: this.getVertical(),
      matrix: this.getMatrix(),
    }
  }

  /** Lines that belong to the text, and texts in circles with their circles. */
  getOtherModels(): DbEntity[] {
    if (this._origin && !this.hasOtherText) return []
    const rows = this.getTextLayout()
    if (!this.hasOtherText) return []
    return (
      this.getCache<DbEntity[]>('otherModels') ??
      (this.setCache('otherModels', entitiesBesideLetters(this, rows)) as DbEntity[])
    )
  }

  // ----- drawing -----

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const geometries = drawPolygonText(this.getTextLayout(), renderer, this.getMatrix(), {
      ...this.getDrawStyle(style),
      getColor: (color) => this.getColor(color),
    })
    for (const model of this.getOtherModels()) geometries.push(model.draw(renderer, options))
    this.settle()
    return geometries.length === 1 ? geometries[0] : renderer.drawSubGeometries(geometries)
  }

  /** A loaded text was found by a guessed box until now. */
  private settle(): void {
    if (this.status !== 'normal') return
    if (this._isGuessed) {
      const guessed = this.bbox()
      this._isGuessed = undefined
      this.setCacheBbox()
      const box = this.bbox()
      if (this.attrs.parent_id === this._drawing.id && !bboxContain(guessed, box))
        this._drawing.dataStore.reindexEntity(this)
    }
    this._rows = undefined
  }

  // ----- box and frame -----

  /** Texts in blocks are few, and the boxes of all references are made of theirs. */
  private get isAsLoaded(): boolean {
    const { id, parent_id } = this.attrs
    return (
      this.status === 'normal' && id !== undefined && parent_id === this._drawing.id && this.originAttrs === this.attrs
    )
  }

  override calculateBbox(): Bbox {
    const matrix = this.getMatrix()
    if (!this._origin && this.lacksLetters === undefined && this.isAsLoaded) {
      this._isGuessed = true
      const guess = estimateBox(this.getContent(), this.getFontSize(), this.attrs)
      return transformBbox(guess, matrix)
    }
    const own = this.getOriginBbox()
    const box = transformBbox(this._seen ?? own, matrix)
    if (!Number.isFinite(box.minX + box.minY + box.maxX + box.maxY)) {
      const { x, y } = this.attrs.position ?? { x: 0, y: 0 }
      return { minX: x, minY: y, maxX: x, maxY: y }
    }
    if (!this.hasOtherText) return box
    return mergeBboxArray([box, ...this.getOtherModels().map((model) => model.bbox())])
  }

  getTextAreaAroundPoints(): TextAreaPoints {
    return areaPoints(this.getOriginBbox(), this.getMatrix())
  }

  private corners(): Point[] {
    return cornersOf(this.getTextAreaAroundPoints())
  }

  override isSpecialCmd(kind: CmdTypeEnum): boolean {
    return kind === 'HATCH'
  }
  /** A hatch stays clear of the letters. */
  override getHatchGeo(): GeoPolyline[] {
    return [GeoPolyline.fromPoints(widened(this.corners(), this.getFontSize() * HATCH_MARGIN), true)]
  }

  getTextBorderLines(): DbEntity[] {
    const corners = widened(this.corners(), this.getFontSize() / 4)
    return corners.map((p, i) => {
      const q = corners[(i + 1) % corners.length]
      const line: LineRecord = { x1: p.x, y1: p.y, x2: q.x, y2: q.y }
      return this._drawing.createTempEntity(ObjectNameEnum.Line, { ...line })
    })
  }

  getLeftTopPoint(): Point {
    const width = this.frameWidth
    const { alignment } = this.attrs
    const x = alignment === 'middle' ? -width / 2 : alignment === 'end' ? -width : 0
    return transform({ x, y: this.getOriginBbox().maxY }, this.getMatrix())
  }

  /** The outline shown while a grip moves; its last point is its first. */
  drawRectPoints(): Point[] {
    return frameOutline(this)
  }

  /** Frames of the text and of its letters, for looking into a layout. */
  getDebugRender(renderer: EntityRenderer, options: RenderOptions): RenderGeometry {
    return drawLayout(this, renderer, options)
  }

  override polygonBorder(): Point[] {
    return this.getCache<Point[]>('border') ?? (this.setCache('border', convexHull(this.corners())) as Point[])
  }

  // ----- letters -----

  /** The row and the letter with a running number. */
  getIndexRowAndLetters(index: number): { row: TextRow; letter: Letter } | undefined {
    return letterAt(this.getTextLayout(), index)
  }

  getCharBBoxByIndex(index: number): Rect | undefined {
    const letter = this.getIndexRowAndLetters(index)?.letter
    if (!letter) return undefined
    const { position } = this.attrs
    const { x, y, width, height, glyphBottom } = letter
    return { x: x + position.x, y: position.y + y + height + glyphBottom, width, height }
  }

  getPolygonsPoints(): { points: Point[]; color: string }[] {
    return letterPolygons(this)
  }

  /** Letters as polylines and filled areas. */
  letterToEntities(letter: Letter): DbEntity[] {
    return entitiesOfLetter(this, letter)
  }

  // ----- hits -----

  isHit(polyline: readonly Point[], points: readonly Point[]): boolean {
    return polylineMeets(points, polyline)
  }

  override isIntersectedWith(rect: Rect): boolean {
    if (!isIntersected(boxOfRect(rect), this.bbox())) return false
    if (rectMeetsRows(rect, this.getTextLayout(), this.getMatrix())) return true
    return this.getOtherModels().some((model) => model.isIntersectedWith(rect))
  }

  /** Under the matrix of a block, whose mirrored letters no text can have by itself. */
  isSeenIn(rect: Rect, tf: MatrixRecord): boolean {
    return (
      rectMeetsRows(rect, this.getTextLayout(), this.getMatrix().prepend(tf)) ||
      this.getOtherModels().some((model) => place(model.clone(), tf).isIntersectedWith(rect))
    )
  }

  override isIntersectedWithPolyline(polyline: { getEndPoints(): Point[] }): boolean {
    const corners = this.corners()
    const points = polyline.getEndPoints()
    return this.isHit(points, corners) || polylineMeets(points, corners)
  }

  // ----- snapping and grips -----

  getInsert(pos: Point, _tol?: number): OsnapPoint | undefined {
    if (!isPointInBbox(this.bbox(), pos)) return undefined
    const { position } = this.attrs
    return { snapPos: { ...position }, minDist: distance(position, pos), type: OsnapEnum.insert }
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number): OsnapPoint[] {
    const found = mode === OsnapEnum.insert ? this.getInsert(pos, tol) : undefined
    return found ? [found] : []
  }

  override getGripPoints(): GripPoint[] {
    const { position, alignment } = this.attrs
    const angle = this.getAngle()
    const width = this.frameWidth
    const x = alignment === 'end' ? -width : alignment === 'middle' ? width / 2 : width
    const arrow = add(position, rotateVector({ x, y: 0 }, toRadian(angle)))
    const rotate = (angle - 90 + (alignment === 'end' ? 180 : 0)) % 360
    return [{ ...position }, { ...arrow, type: IconEnum.vertexArrow, rotate }]
  }

  override moveGripPointsAt(index: number, pos: Point): void {
    const { attrs } = this
    if (index !== 1) {
      this.replaceAttrs({ ...attrs, position: { x: pos.x, y: pos.y } })
      return
    }
    const { alignment, position } = attrs
    const x = rotateAbout(position, pos, -toRadian(this.getAngle())).x - position.x
    this.replaceAttrs({ ...attrs, width: alignment === 'end' ? -x : alignment === 'middle' ? 2 * x : x })
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const { position } = this.attrs
    return !rect || GeoPoint.isPointInRect(position, rect) ? [{ index: 0, point: { ...position } }] : []
  }

  // ----- moving, turning, mirroring -----

  private place({ position, rotate }: TextPlacement, more: Partial<A> = {}, quiet?: boolean): void {
    this.replaceAttrs(this.setAngle({ ...this.attrs, ...more, position }, rotate), quiet)
  }

  /** Everything that grows with the text. */
  protected abstract scaledAttrs(scale: number): Partial<A>

  override translate(offset: Point): void {
    // The letters stay where they are in the text.
    const { _rows, _origin, hasOtherText } = this
    this.place(placeText(this.attrs.position, this.getAngle(), moving(offset)))
    Object.assign(this, { _rows, _origin, hasOtherText })
  }
  override rotate(angle: number, base?: Point): void {
    const { position } = placeText(this.attrs.position, 0, turning(angle, base))
    this.place({ position, rotate: turnedDegrees(this.getAngle(), angle) })
  }
  override scale(basePoint: Point, scale: number): void {
    const position = transform(this.attrs.position, scaling(basePoint, scale))
    this.place({ position, rotate: this.getAngle() }, this.scaledAttrs(Math.abs(scale)))
  }
  override mirror(p1: Point, p2: Point): void {
    this.place(this.getMirrorText(p1, p2))
  }
  getMirrorText(p1: Point, p2: Point): TextPlacement {
    return placeText(this.attrs.position, this.getAngle(), mirroring(p1, p2), this.placedBox)
  }
  /** As the letters stand about the position, mirrored letters included. */
  private get placedBox(): Bbox {
    const { minX, minY, maxX, maxY } = this.getOriginBbox()
    const x = this.getBackwards() ? [-maxX, -minX] : [minX, maxX]
    const y = this.getUpsideDown() ? [-maxY, -minY] : [minY, maxY]
    return { minX: x[0], minY: y[0], maxX: x[1], maxY: y[1] }
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    const placement = placeText(this.attrs.position, this.getAngle(), tf, mirrors(tf) ? this.placedBox : undefined)
    const scale = Math.abs(Matrix.create(tf).extract().scaleX)
    this.place(placement, scale === 1 ? {} : this.scaledAttrs(scale), skipChangedKeys)
  }

  /** In an unevenly scaled block letters are stretched, and slanted where its corners aren't square any more. */
  override placeBy(tf: MatrixRecord): void {
    const { widthFactor = 1, oblique = 0 } = this.createOptions()
    const { width } = this.attrs
    const angle = this.getAngle()
    this.transformBy(tf)
    if (similarityOf(tf)) return
    const { across, high, lean } = stretchBetween(tf, angle, this.getAngle())
    if (!high) return
    this.replaceAttrs({
      ...this.attrs,
      ...this.scaledAttrs(high / Math.abs(Matrix.create(tf).extract().scaleX)),
      ...(width && { width: width * across }),
      widthFactor: (widthFactor * across) / high,
      oblique: Math.atan((Math.tan(oblique) * across) / high + lean),
    })
  }

  // ----- fonts -----

  getTextFontSet(): Set<string> {
    const { fontFamily, bigFontFileName } = this.fontNames
    const own = getDelta(this.getContent()).flatMap((run) => run.attributes?.font?.split(',') ?? [])
    return new Set([...own, bigFontFileName, fontFamily].map(formatFontFamilyName).filter(Boolean))
  }

  /** Draws every text again that uses one of the fonts. */
  reloadFontRelatedText(fonts: Iterable<string>): void {
    reloadTexts(this._drawing, fonts)
  }

  async loadFontAndUpdateEntity(): Promise<void> {
    const families = [...this.getTextFontSet()].filter((family) => this.fonts.canLoadFont(family))
    this.clearCaches()
    await Promise.all(families.map((family) => this.fonts.addFontFamily(family)))
    this.reloadFontRelatedText(families)
  }

  // ----- properties -----

  /** What is written, codes included. */
  parseText(): string {
    return deltaText(this.getContent())
  }

  protected placementItems(): PropertyItem[] {
    const styles = styleOptions(this._drawing.textStyles)
    const alignments = alignmentOptions.map(({ value, labelIntlId }) => ({ value, labelIntlId }))
    return [
      { name: 'textStyleId', intlId: 'word.textStyle', kind: 'select', options: styles, reload: true },
      {
        name: 'alignment',
        intlId: 'noun.property.textAlignment',
        kind: 'select',
        options: alignments,
        reload: true,
      },
    ]
  }
  getPropertyGroupForGeometric(): PropertyGroup {
    return shapeGroup(pointItems('position.x', 'position.y', 'noun.property.positionPointCoordinates'))
  }

  override getPropertyByKey(key: string): unknown {
    const { attrs } = this
    if (key === 'alignment') return alignmentOptionOf(attrs.alignment, attrs.verticalMode ?? 1)?.value
    if (key === 'delta-text') return this.parseText()
    if (key === 'fontSize') return this.getFontSize()
    if (key === 'widthFactor') return attrs.widthFactor ?? this.getDefaultStyleInfo().widthFactor
    if (key === 'textStyleId') return this.getTextStyleById(attrs.textStyleId).selId
    if (key === 'customedProps.forceSliceLine') return attrs.customedProps?.forceSliceLine ?? false
    return super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    if (key !== 'alignment') {
      super.setProperty(key, value)
      return
    }
    const option = alignmentOptions.find((one) => one.value === value)
    if (!option) return
    this.updateAttrs((draft) => void Object.assign(draft, this.aligned(option)))
  }
  protected aligned({ alignment, verticalMode }: AlignmentOption): Partial<A> {
    return { alignment, verticalMode } as Partial<A>
  }

  override getRefIds() {
    const { fontFamily } = this.attrs
    const font = fontFamily ? [{ type: RefIdType.FontFamily, value: fontFamily }] : []
    return [...super.getRefIds(), ...font]
  }
}
