/*
 * Fills an area with a colour, a gradient or pattern lines, inside a boundary kept in the record
 * as JSON text. The text is turned into loops of curves, these are nested into regions of an outer
 * loop and its holes, and the regions become rings of points; each stage is cached under its own
 * key. Measures, hit tests and drawing start from the stage that suits them. Edits go the other
 * way: the curves are moved or replaced, turned back into records and written through replaceAttrs
 * together with the pattern's origin, scale and angle. An associative hatch also keeps the
 * identifiers of the entities it follows, which have to be translated when entities are copied or
 * renumbered.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { numberEqual } from '#common/numbers/tolerance.ts'
import { CopyMap } from '#database/core/references/copyMap.ts'
import { DbEntity, type GripPoint, type IntersectOptions, type SelectPoint } from '#database/core/objects/entity.ts'
import { PrecisionLevel, RefIdType } from '#database/core/objects/enums.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type {
  DrawStyle,
  EntityRenderer,
  GradientRecord,
  PatternLine,
  RenderGeometry,
  RenderOptions,
} from '#database/core/objects/renderer.ts'
import { iterateAllEntities } from '#database/core/objects/walk.ts'
import { type IdMap, idLookup } from '#database/core/references/refs.ts'
import { toDegree, toRadian } from '#geometry/base/angle.ts'
import {
  bboIntersect,
  bboxContain,
  bboxToRect,
  centerPos,
  isIntersected,
  isPointInBbox,
  mergeBboxArray,
  rectToBbox,
} from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { convexHull, isPointInPoly, polygonArea } from '#geometry/polygon/polygonMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, rotateAbout, sub, transform } from '#geometry/base/vec.ts'
import { checkBlockSimilar } from '../block/similar.ts'
import type { DbCurve } from '../base/curve.ts'
import { mirroring, moving, scaling, similarityOf, turning } from '../base/motions.ts'
import { followBoundaries, isBoundarySource } from './associative.ts'
import { isSepcialConFunction, modifyCorrectGraphics } from './contours.ts'
import { cornerGrips, movedGrip } from './grips.ts'
import { GradientType, type HatchAttrs } from './hatchAttrs.ts'
import {
  checkAreasNeedSort,
  findNearCurve,
  type HatchRegion,
  boundaryCurve,
  largestFirst,
  type LoopRecord,
  loopsOf,
  nestRings,
  parseLoops,
  recordOf,
  ringOf,
  toCurves,
} from './loops.ts'
import { readHatchProperty, hatchGroups, writtenProperty } from './palette.ts'
import {
  getPatternMaxZoomLen,
  getTransformPattern,
  isIntersectedWithHatchPattern,
  mappedPattern,
  type PatternLineData,
} from './patternLines.ts'
import type { DbHatchPattern } from './hatchPattern.ts'
import { getPattern, hasName } from './patterns.ts'

/** Beyond so many curves a hatch shows neither grips nor outlines. */
const MAX_SHOWN_CURVES = 500
/** More entities or grips in all than can be searched for regions at once. */
export const GENERATE_CONTOUR_ENTITY_LIMIT = 10_000
/**
 * Put over the hatch's own style on the preview curves that outline it while it is selected.
 */
const OUTLINE_OPACITY = 65
const SOLID = 'SOLID'
const ORIGIN: Point = { x: 0, y: 0 }

/** A region as rings of points. */
interface Area {
  /**
   * Where one curve joins the next the shared point stands once, as ringOf leaves out the first
   * point of every further curve.
   */
  outer: Point[]
  holes: Point[][]
}

/** As its record and its layer say. That of the block around it is known only once it was drawn. */
const ownColor = ({ attrs: { color }, layer }: DbEntity): string | undefined =>
  color && color !== 'ByLayer' ? color : layer?.attrs.color

/** An area filled with a colour, a gradient or the lines of a pattern. */
export class DbHatch extends DbEntity<HatchAttrs> {
  static override readonly typeName: string = ObjectNameEnum.Hatch
  static override readonly drawingAttributeName: string = 'hatches'
  static override readonly refs = [{ path: 'hatchPatternId', type: RefIdType.HatchPattern }]

  static readonly findNearCurve = findNearCurve

  /** For overlays: the colour is shown as it is, above everything else. */
  declare fixColor?: boolean
  declare displayInTopLevel?: boolean
  /** For what lies behind a text. */
  declare isBackdrop?: boolean
  /** The pattern after an uneven scaling, which is not stored. */
  declare private transformedPattern?: PatternLineData[]
  /** The lines as an unevenly scaled block shows them. */
  declare private placedPattern?: PatternLineData[]

  /**
   * Later code leans on these defaults. A scale of 0 becomes 1 just as a missing one does, while
   * an angle of 0 stays. The origin is copied, so that no two records share the constant. Null
   * gradient colours become an empty list, because the default in drawSolidHatch catches undefined
   * only.
   */
  override beforeSetAttrs(record: HatchAttrs): HatchAttrs {
    const base = super.beforeSetAttrs(record)
    return {
      ...base,
      patternAngle: base.patternAngle ?? 0,
      patternScale: base.patternScale || 1,
      originPoint: base.originPoint ?? { ...ORIGIN },
      assocIds: base.assocIds ?? [],
      ...(base.gradientColors === null && { gradientColors: [] }),
    }
  }

  override onInitialized(): void {
    // Every hatch hands over the same imported function, not one bound to itself.
    this._drawing.followers.add(followBoundaries, 'areas')
  }

  /** One list of curves for every stored loop. */
  getNoSortHatchCons(): DbCurve[][] {
    // Unreadable text gives no loops at all. A record that yields no bounded curve is dropped from
    // its loop, so a loop can be shorter than it is stored, or empty, but it keeps its place: loop
    // numbers here are those of the stored text.
    const known = this.getCache<DbCurve[][]>('loops')
    return (
      known ??
      (this.setCache('loops', toCurves(this._drawing, parseLoops(this.attrs.pathGraphics) ?? [])) as DbCurve[][])
    )
  }

  /** Whether the stored loops don't follow each other as regions do. */
  checkAreasNeedSort(
    list = largestFirst(this.getNoSortHatchCons().map((loop) => this.getBorderPoints(loop))),
  ): boolean {
    // Only the largest loop is tested against the others. If it is stored at 0 with its hole at 1,
    // the answer is no; with the hole at 2 and something else at 1, or with the largest at 2 and
    // the hole at 0, it is yes.
    return checkAreasNeedSort(list)
  }

  getGraphics(): HatchRegion[] {
    return this.getCache<HatchRegion[]>('regions') ?? (this.setCache('regions', this.findRegions()) as HatchRegion[])
  }

  /**
   * Nesting goes by how many rings lie around each one. Of three squares inside each other the
   * largest has none around it and is filled, the middle one has one and is its hole, and the
   * smallest has two and starts a region of its own, so two regions come out.
   */
  private findRegions(): HatchRegion[] {
    // Empty loops have to go first, since nestRings looks for a point beside the longest side of
    // each ring and an empty ring has no sides.
    const loops = this.getNoSortHatchCons().filter((loop) => loop.length > 0)
    if (loops.length === 1) return [{ models: loops[0], holes: [] }]
    // The numbers from nestRings count the loops left after the filter, not the stored ones.
    const regions = nestRings(loops.map((loop) => this.getBorderPoints(loop))).map(({ outer, holes }) => ({
      models: loops[outer],
      holes: holes.map((hole) => loops[hole]),
    }))
    // The test gets every loop with its box as one group, and decides whether the nested regions
    // are reworked before they are cached.
    const areas = loops.map((area) => ({ area, bbox: mergeBboxArray(area.map((curve) => curve.bbox())) }))
    return isSepcialConFunction([areas]) ? modifyCorrectGraphics(regions, this._drawing) : regions
  }

  /**
   * The precision is fixed here, so areas and hits don't depend on the render options; draw asks
   * the curves for their drawn points instead.
   */
  getBorderPoints(loop: readonly DbCurve[]): Point[] {
    return ringOf(loop.map((curve) => curve.getTessellationPoints(PrecisionLevel.high)))
  }

  private areas(): Area[] {
    const known = this.getCache<Area[]>('areas')
    if (known) return known
    // These rings serve the convex border and the hit tests, so that curves are not tessellated
    // anew for every pointer position.
    const areas = this.getGraphics().map(({ models, holes }) => ({
      outer: this.getBorderPoints(models),
      holes: holes.map((hole) => this.getBorderPoints(hole)),
    }))
    return this.setCache('areas', areas) as Area[]
  }

  // ----- measures -----

  override calculateBbox(): Bbox {
    // The box needs no nesting and is taken from the loops as stored, which spares the search for
    // regions.
    return mergeBboxArray(this.getNoSortHatchCons().flatMap((loop) => loop.map((curve) => curve.bbox())))
  }

  override polygonBorder(): Point[] {
    const known = this.getCache<Point[]>('border')
    // Holes are left out because they lie within the outer rings and can't widen the hull. A
    // concave outline is given by its hull too, not by its true shape.
    return known ?? (this.setCache('border', convexHull(this.areas().flatMap(({ outer }) => outer))) as Point[])
  }

  /**
   * The middle of the box, not of the filled surface: it can fall into a hole. It is also the grip
   * with index 0.
   */
  getCenter(): Point {
    return centerPos(this.bbox())
  }

  /** What the loops enclose, each for itself. */
  getConsArea(loops: readonly DbCurve[][]): number {
    // Expects at least one loop, as taking the first curve out of an empty list would throw. A
    // lone circle or ellipse is asked for its own area, because the polygon of its points only
    // comes near it.
    const [[first]] = loops
    const isRound = first?.typeName === ObjectNameEnum.Circle || first?.typeName === ObjectNameEnum.Ellipse
    if (loops.length === 1 && isRound) return first.getArea()
    return loops.reduce((sum, loop) => sum + polygonArea(this.getBorderPoints(loop)), 0)
  }

  getArea(): number {
    // A 10 by 10 square with a 4 by 4 hole gives 100 - 16 = 84. A 2 by 2 island in that hole is a
    // region of its own and adds 4, which makes 88.
    return this.getGraphics().reduce(
      (sum, { models, holes }) =>
        sum + this.getConsArea([models]) - holes.reduce((inner, hole) => inner + this.getConsArea([hole]), 0),
      0,
    )
  }

  // ----- pattern -----

  isSolidFill(): boolean {
    // A hatch that says nothing, with neither a name nor solidFill, counts as solid. With
    // solidFill set to false and no name it doesn't. A pattern identifier outweighs the name
    // SOLID, but not solidFill set to true.
    const { solidFill, hatchPatternId } = this.attrs
    const patternName = this.attrs.patternName || (solidFill === undefined ? SOLID : undefined)
    return solidFill || (!hatchPatternId && patternName === SOLID)
  }

  getPatternName(): string {
    // A name is kept if it is SOLID, stands in the table or belongs to a pattern of the drawing.
    // Everything else, a missing name included, falls back to ANGLE, so callers can rely on
    // getting a name.
    const { patternName } = this.attrs
    if (patternName === SOLID || hasName(patternName)) return patternName
    return patternName && this._drawing.getHatchPatternMap().has(patternName) ? patternName : 'ANGLE'
  }

  private ownPattern(): DbHatchPattern | undefined {
    const { hatchPatternId: id } = this.attrs
    if (!id) return undefined
    // The map of pattern identifiers is asked first, then the objects of the drawing at large.
    return (this._drawing.getHatchPatternIdMap().get(id) ?? this._drawing.getObject(id)) as DbHatchPattern | undefined
  }

  /**
   * Gives the lines before the scale and angle of the record are applied. The first source that
   * has any wins: the unevenly scaled lines, the pattern named by identifier, the table, a pattern
   * of the drawing with that name. An empty list is the last resort, so that callers can map over
   * the result.
   */
  getOriginPattern(): readonly PatternLineData[] {
    if (this.transformedPattern) return this.transformedPattern
    const name = this.getPatternName()
    const named = this._drawing.getHatchPatternMap().get(name) as DbHatchPattern | undefined
    return this.ownPattern()?.getPatternLinesData() ?? getPattern(name) ?? named?.getPatternLinesData() ?? []
  }

  /** The pattern as it is drawn about the origin of the hatch. */
  getPattern(): readonly PatternLineData[] {
    // These lines already contain scale and angle; applying them again below would count them
    // twice.
    if (this.placedPattern) return this.placedPattern
    const { patternScale: scale = 1, patternAngle: angle = 0 } = this.attrs
    const { gridSpace } = this._drawing.config
    const isGrid = this.getPatternName() === 'GRID' && !this.ownPattern()
    return this.getOriginPattern().map((line, i) => {
      // For the built-in grid the last number of the first two lines, the spacing when there are
      // no dashes, is replaced by the grid of the drawing: y for the first line, x for the second.
      // The pattern scale is applied to it afterwards like to any other length.
      const own = isGrid && i < 2 ? [...line.slice(0, -1), i ? gridSpace.x : gridSpace.y] : line
      // Everything but the angle in first place is a length and gets scaled; a scale of 0 leaves
      // the numbers alone. With scale 3 and a quarter turn, [45, 1, 0, 0, 2] becomes [45, 3, 0, 0,
      // 6] and then [135, 0, 3, 0, 6]. The record's angle is in radians, that of a line in
      // degrees.
      const [degrees, x, y, ...rest] = own.map((value, k) => (k && scale ? value * scale : value))
      const base = rotateAbout(ORIGIN, { x, y }, angle)
      return [degrees + toDegree(angle), base.x, base.y, ...rest]
    })
  }

  /** A pixel longer than this shows the hatch as a plain area. */
  getMaxZoomLen(): number {
    const scale = Math.abs(this.attrs.patternScale || 1)
    // Unevenly scaled lines belong to this hatch alone, so they must not enter the map that all
    // hatches of the drawing share.
    if (this.transformedPattern) return getPatternMaxZoomLen(this.transformedPattern) * scale
    const known = this._drawing.getHatchPatternMaxZoomLenMap()
    // The shared value is that of the unscaled pattern, and each hatch multiplies it by its own
    // scale. A stored length of 5 gives 10 for a hatch with scale 2.
    const key = this.attrs.hatchPatternId || this.getPatternName()
    if (!known.has(key)) known.set(key, getPatternMaxZoomLen(this.getOriginPattern()))
    return known.get(key)! * scale
  }

  // ----- drawing -----

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    // Curves are sampled for the current render options here, so these rings are not the cached
    // ones of areas().
    const ring = (loop: DbCurve[]) => ringOf(loop.map((curve) => curve.getDrawnPoints(options)))
    const areas = this.getGraphics().map(({ models, holes }) => ({ outer: ring(models), holes: holes.map(ring) }))
    const parts = this.isSolidFill()
      ? areas.map(({ outer, holes }) => this.drawSolidHatch(renderer, outer, holes, style))
      : this.drawPattern(renderer, areas, style)
    // A single part is returned as it is; several, or none, are grouped.
    return parts.length === 1 ? parts[0] : renderer.drawSubGeometries(parts)
  }

  drawSolidHatch(
    renderer: EntityRenderer,
    points: Point[],
    holePoints: readonly Point[][],
    style?: DrawStyle,
  ): RenderGeometry {
    const { gradient, gradientName = GradientType.linear, gradientColors = [] } = this.attrs
    const { color } = this.getDrawStyle(style)
    // A gradient needs its flag and at least one colour. A colour given by the style replaces it
    // with a plain fill, as otherwise that colour would not show.
    const isShaded = gradient && gradientColors.length > 0 && !style?.color
    const fill = isShaded ? { type: gradientName, colors: gradientColors.map((c) => this.resolveColor(c)) } : color
    return this.fill(renderer, { outer: points, holes: [...holePoints] }, fill, style)
  }

  private fill(
    renderer: EntityRenderer,
    { outer, holes }: Area,
    color: string | GradientRecord,
    style?: DrawStyle,
    isBackdrop = this.isBackdrop,
  ): RenderGeometry {
    // The renderer gets all points in one list and the index at which each hole begins. An outer
    // ring of 4 points with holes of 3 and 5 gives the starts 4 and 7 in a list of 12.
    let start = outer.length
    const starts = holes.map((hole) => {
      start += hole.length
      return start - hole.length
    })
    const { fixColor, displayInTopLevel } = this
    const { opacity } = this.getDrawStyle(style)
    const bbox = this.bbox()
    return renderer.drawMeshPoints([...outer, ...holes.flat()], color, {
      holes: starts,
      opacity,
      bbox,
      fixColor,
      isBackdrop,
      displayInTopLevel,
    })
  }

  /**
   * ByLayer and ByBlock name a source, not a colour. When the layer or the surrounding block
   * offers none, the colour of the hatch itself steps in; every other value passes unchanged.
   */
  private resolveColor(color: string): string {
    if (color === DEFAULT_COLOR.byLayer) return this.shownLayer?.attrs.color ?? this.color
    return color === DEFAULT_COLOR.byBlock ? (this.parentStyle?.color ?? this.color) : color
  }

  /**
   * Decides more than the drawing: a patterned hatch with a background is hit anywhere in its
   * area, not just on its lines.
   */
  private hasBackground(): boolean {
    const { backgroundColor } = this.attrs
    return !!backgroundColor && backgroundColor !== DEFAULT_COLOR.none
  }

  private drawPattern(renderer: EntityRenderer, areas: readonly Area[], style?: DrawStyle): RenderGeometry[] {
    if (!areas.length) return []
    const { originPoint = ORIGIN, backgroundColor } = this.attrs
    // Here the numbers of a line get their meaning: direction, base point, shift and spacing to
    // the next parallel line, then the dashes. The origin is added last, since getPattern turns
    // the base points about zero.
    const patterns = this.getPattern().map(
      ([degrees, x, y, shift, spacing, ...dashes]): PatternLine => ({
        angle: toRadian(degrees),
        base: add({ x, y }, originPoint),
        offset: { x: shift, y: spacing },
        dashes,
      }),
    )
    // Outer rings and holes go in as one flat list, without saying which is which.
    const loops = areas.flatMap(({ outer, holes }) => [outer, ...holes])
    const lines = renderer.drawHatchPattern({ patterns, loops, bbox: this.bbox() }, this.getDrawStyle(style))
    if (!this.hasBackground()) return [lines]
    const background = this.resolveColor(backgroundColor as string)
    // The backgrounds come before the lines in the list and are marked as backdrop, whatever the
    // hatch itself says.
    return [...areas.map((area) => this.fill(renderer, area, background, style, true)), lines]
  }

  // ----- transformations -----

  override get standsByRecord(): boolean {
    return true
  }

  /** Changes every curve of the boundary, which may put another in its place, and the rest of the record. */
  private change(
    changes: Partial<HatchAttrs>,
    move: (curve: DbCurve) => DbEntity | void,
    skipChangedKeys?: boolean,
  ): void {
    // These are the cached curves themselves, and a move that returns nothing has changed them in
    // place.
    const stored = this.getNoSortHatchCons()
    // Regions have to be found before the first curve moves, because half-moved loops would nest
    // wrongly. If holes are not stored right behind the largest loop, the text is written anew
    // region by region; otherwise the stored order stays.
    const isMixed = stored.length > 1 && this.checkAreasNeedSort()
    const loops = (isMixed ? loopsOf(this.getGraphics()) : stored).map((loop) =>
      loop.map((curve) => recordOf((move(curve) as DbCurve | undefined) ?? curve)),
    )
    // What can't be read is kept as it is.
    const pathGraphics = loops.length ? JSON.stringify(loops) : this.attrs.pathGraphics
    this.replaceAttrs({ ...this.attrs, ...changes, pathGraphics }, skipChangedKeys)
  }

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    const { scaleX, scaleY, rotation } = Matrix.create(tf).extract()
    const { originPoint = ORIGIN, patternScale = 1, patternAngle = 0 } = this.attrs
    // An even scaling has one factor, which goes into the record: scale 1.5 under a factor of 2
    // becomes 3. An uneven one has none, so patternScale stays and the lines themselves are
    // reshaped. Origin and angle follow the matrix in both cases.
    const factor = similarityOf(tf)?.factor
    if (factor === undefined)
      this.transformedPattern ??= getTransformPattern(this.getOriginPattern(), Math.abs(scaleX), Math.abs(scaleY))
    const changes = {
      originPoint: transform(originPoint, tf),
      patternScale: patternScale * (factor ?? 1),
      patternAngle: patternAngle + toRadian(rotation),
    }
    this.change(changes, (curve) => curve.transformBy(tf), skipChangedKeys)
  }

  override placeBy(tf: MatrixRecord): void {
    // Has to be worked out before transformBy, which changes the scale and angle that getPattern
    // reads. It is set afterwards, and a similarity clears it, since the record can then describe
    // the pattern by itself.
    const shown = similarityOf(tf) ? undefined : mappedPattern(this.getPattern(), tf)
    this.transformBy(tf)
    this.placedPattern = shown
  }

  override translate(offset: Point): void {
    const tf = moving(offset)
    // The origin goes along with the curves, so the lines keep their place within the boundary.
    this.change({ originPoint: transform(this.attrs.originPoint ?? ORIGIN, tf) }, (curve) => curve.transformBy(tf))
  }

  override rotate(angle: number, base?: Point): void {
    const tf = turning(angle, base)
    const { originPoint = ORIGIN, patternAngle = 0 } = this.attrs
    // The angle is simply added and not brought back into one turn.
    const changes = { originPoint: transform(originPoint, tf), patternAngle: patternAngle + angle }
    this.change(changes, (curve) => curve.transformBy(tf))
  }

  override scale(basePoint: Point, factor: number): void {
    const tf = scaling(basePoint, factor)
    this.change({ patternScale: (this.attrs.patternScale ?? 1) * factor }, (curve) => curve.transformBy(tf))
  }

  /** The pattern itself keeps its direction. */
  override mirror(p1: Point, p2: Point): this {
    const tf = mirroring(p1, p2)
    this.change({}, (curve) => curve.transformBy(tf))
    return this
  }

  // ----- hits -----

  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    // Curves of holes count as well as outer ones; pattern lines don't.
    return loopsOf(this.getGraphics())
      .flat()
      .flatMap((curve) => curve.intersectWith(other, options))
  }

  checkGeometryContainPoint(pos: Point): boolean {
    // A point in a hole is outside that region, yet it may lie on an island there, which is a
    // region of its own. So all regions are asked until one holds it.
    return this.areas().some(
      ({ outer, holes }) => isPointInPoly(pos, outer) && !holes.some((hole) => isPointInPoly(pos, hole)),
    )
  }

  /** Whether an outer curve meets the rectangle, and the part of the rectangle to look for pattern lines in. */
  getHatchIntersectRect(rect: Rect): { isIntersectedWithContours: boolean; rect: Rect } {
    // Holes are not asked here; isIntersectedWith tests them separately. Without a meeting the
    // rectangle comes back uncut.
    const isMet = this.getGraphics().some(({ models }) => models.some((curve) => curve.isIntersectedWith(rect)))
    if (!isMet) return { isIntersectedWithContours: false, rect }
    // A turned window, as a turned block makes it, overlaps the box in no rectangle.
    const part = rect.angle ? rect : bboxToRect(bboIntersect(rectToBbox(rect), this.bbox()))
    return { isIntersectedWithContours: true, rect: part }
  }

  /** A hatch of lines is hit on its lines only. */
  override isIntersectedWith(rect: Rect): boolean {
    const box = boxOfRect(rect)
    // The boxes are compared first, which spares most of the work for hatches far from the window.
    if (!isIntersected(box, this.bbox())) return false
    const { isIntersectedWithContours, rect: part } = this.getHatchIntersectRect(rect)
    const center = centerPos(box)
    const isTouched = (curve: DbCurve) => isIntersected(box, curve.bbox()) && curve.isIntersectedWith(rect)
    // A window that crosses no curve lies wholly on one side of the boundary, so its centre can
    // speak for it. That finds a small window in the middle of the filling. The curves of holes
    // come last, for a window whose centre is in a hole but which reaches over its edge.
    const isMet =
      isIntersectedWithContours ||
      (isPointInBbox(this.bbox(), center) && this.checkGeometryContainPoint(center)) ||
      this.getGraphics().some(({ holes }) => holes.some((hole) => hole.some(isTouched)))
    // A solid filling or a background is hit wherever the area is. For bare lines the result so
    // far only means that a line might be there, and the lines have to be searched.
    if (!isMet || this.isSolidFill() || this.hasBackground()) return isMet
    const loops = this.areas().flatMap(({ outer, holes }) => [outer, ...holes])
    return isIntersectedWithHatchPattern(part, this.getPattern(), this.attrs.originPoint ?? ORIGIN, loops)
  }

  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.getGraphics().some(({ models }) => models.some((curve) => curve.isIntersectedWithPolyline(polyline)))
  }

  // ----- grips -----

  private shownCurves(): DbCurve[][] {
    const loops = this.getNoSortHatchCons()
    // The limit counts the curves of all loops together: 500 are still shown, 501 are not. An
    // associative hatch shows none, so its centre is its only grip.
    const isShown = !this.attrs.associative && loops.reduce((sum, { length }) => sum + length, 0) <= MAX_SHOWN_CURVES
    return isShown ? loops : []
  }

  override createAssistantEntityIfSelected(): DbEntity[] {
    const style = { ...this.cloneStyleAttrs(), opacity: OUTLINE_OPACITY }
    // The style is spread after the attributes of the curve, so the outline takes the look of the
    // hatch and not that of the record.
    return this.shownCurves()
      .flat()
      .map((curve) => this._drawing.createPreviewEntity(curve.typeName, { ...curve.attrs, ...style }))
  }

  /** The centre, then those of every curve. */
  override getGripPoints(): GripPoint[] {
    // The centre takes index 0, which moves the grips of the curves up by one. It is there even
    // when no curves are shown.
    return [
      this.getCenter(),
      ...this.shownCurves()
        .flat()
        .flatMap((curve) => curve.getGripPoints()),
    ]
  }

  override moveGripPointsAt(index: number, newPos: Point): void {
    // Grip 0 carries the whole hatch; the others lose the one that the centre added before they
    // are looked up among the curves.
    if (index === 0) this.translate(sub(newPos, this.getCenter()))
    else this.updatePathGraphic(movedGrip(this.shownCurves(), index - 1, newPos))
  }

  /** Puts new records in place of curves, each named by its loop and its place there. */
  updatePathGraphic(updates: readonly [loop: number, curve: number, record: LoopRecord][]): void {
    // Places refer to the stored order, the same that shownCurves gives, and not to the sorted
    // regions. Curves without an update are written back unchanged, and of two updates for one
    // place the first wins.
    const loops = this.getNoSortHatchCons().map((loop, i) =>
      loop.map((curve, k) => updates.find(([l, c]) => l === i && c === k)?.[2] ?? recordOf(curve)),
    )
    this.replaceAttrs({ ...this.attrs, pathGraphics: JSON.stringify(loops) })
  }

  /** All of the hatch, or the corners inside the rectangle. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    // With the whole hatch inside, the centre alone is enough: a stretch then moves everything
    // once, instead of corner by corner.
    if (!rect || bboxContain(rectToBbox(rect), this.bbox())) return [{ index: 0, point: this.getCenter() }]
    return cornerGrips(this.shownCurves(), rect).map(({ index, point }) => ({ index: index + 1, point }))
  }

  override updateStretchModel(points: readonly SelectPoint[], offset: Point): void {
    // Targets are reckoned from the points handed in, so they have to be those from before the
    // stretch. Each step writes the record and the next one reads it again.
    for (const { index, point } of points) this.moveGripPointsAt(index, add(point, offset))
  }

  // ----- the record -----

  override validAttrs(): string[] {
    const errors = super.validAttrs()
    const loops = parseLoops(this.attrs.pathGraphics)
    if (!loops) errors.push("字段 'pathGraphics' 需要是一个非空数据")
    // Only the first record that gives no bounded curve is reported, not all of them.
    const wrong = loops?.flat().find((record) => !boundaryCurve(this._drawing, record))
    if (wrong)
      errors.push(
        `字段 'type' 的取值是 ${wrong.typeName}，但是取值范围是 Line | Circle | Arc | Ellipse | EllipseArc | Spline | Rect | Polyline`,
      )
    return errors
  }

  override format(source: DbEntity, options?: FormatOptions): void {
    super.format(source, options)
    if (!isDbHatch(source) || options?.setHatch === false) return
    const { patternName, patternAngle, patternScale, hatchPatternId, backgroundColor } = source.attrs
    const { solidFill, gradient, gradientName, gradientColors } = source.attrs
    // Values missing in the source are taken over as undefined, so a gradient here disappears if
    // the source has none. Boundary and origin are not part of the format and stay.
    const fill = { patternName, patternAngle, patternScale, hatchPatternId, backgroundColor }
    this.replaceAttrs({ ...this.attrs, ...fill, solidFill, gradient, gradientName, gradientColors })
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean {
    if (!isDbHatch(target) || ownColor(target) !== ownColor(this)) return false
    const { patternName, patternAngle = 0, patternScale = 0 } = this.attrs
    const other = target.attrs
    // Only the outer curves of both hatches are compared. Their number is checked before
    // checkBlockSimilar, the costliest step, gets to run.
    const [outer, others] = [this, target].map((hatch) => hatch.getGraphics().flatMap(({ models }) => models))
    return (
      other.patternName === patternName &&
      numberEqual(other.patternAngle ?? 0, patternAngle, tol) &&
      numberEqual(other.patternScale ?? 0, patternScale, tol) &&
      others.length === outer.length &&
      checkBlockSimilar(outer, others, tf, tol)
    )
  }

  override getProperty(): PropertyGroup[] {
    return [...super.getProperty(), ...hatchGroups(this.attrs)]
  }
  override getPropertyByKey(key: string): unknown {
    // The area stands in no attribute and is measured on request; for a single hatch the
    // cumulative area is the same number.
    if (key === 'area' || key === 'cumulativeArea') return this.getArea()
    // Undefined means that the key is not one of the hatch's own, and the base class answers
    // instead.
    const own = readHatchProperty(this.attrs, key)
    return own === undefined ? super.getPropertyByKey(key) : own
  }
  override setProperty(key: string, value: unknown): void {
    const changes = writtenProperty(this.attrs, key, value)
    if (changes) this.replaceAttrs({ ...this.attrs, ...changes })
    else super.setProperty(key, value)
  }

  // ----- what the hatch follows -----

  /** Whether the stored identifiers still fit the boundary and name what can bound it. */
  isValidAssocObj(): boolean {
    return this.fitsAssocIds() && this.getAssociateIds().every((id) => isBoundarySource(this._drawing.getObject(id)))
  }

  private fitsAssocIds(): boolean {
    const { associative, assocIds } = this.attrs
    // There must be one identifier for every curve of the first loop: a boundary of four lines
    // needs four. Lists for holes are not compared. An empty list fails before its first entry is
    // read.
    return !!associative && !!assocIds?.length && assocIds[0].length === this.getNoSortHatchCons()[0]?.length
  }

  haveAssocObjById(ids: ReadonlySet<string>): boolean {
    // The cheap tests come first, as the last one may have to parse the boundary.
    return ids.size > 0 && this.getAssociateIds().some((id) => ids.has(id)) && this.fitsAssocIds()
  }

  private getAssociateIds(): string[] {
    // One entity can stand for several curves and so be listed repeatedly; ['a', 'a', 'b'] gives
    // 'a' and 'b'.
    return [...new Set(this.attrs.assocIds?.flat())]
  }

  getAssociateModels(): DbEntity[] {
    // Identifiers without an entity are dropped, so the result can be shorter than the list of
    // identifiers.
    return this.getAssociateIds()
      .map((id) => this._drawing.getObject(id))
      .filter((object) => object instanceof DbEntity)
  }

  /** A copy follows the copies of what the original follows, when all of it was copied too. */
  override updateRelationShipAtrerClone(copies: ReadonlyMap<DbEntity, DbEntity>): void {
    if (!this.attrs.associative) return
    const links = copies instanceof CopyMap ? copies : new CopyMap(copies)
    if (!links.hasCopy(this)) return
    // One followed entity without a copy is enough to cut the link: the copy then becomes an
    // ordinary hatch with no identifiers, instead of following entities of the original.
    const isWhole = this.getAssociateIds().every((id) => links.copyOf(id))
    const assocIds = isWhole ? this.attrs.assocIds!.map((list) => list.map((id) => links.copyOf(id)!.selId)) : []
    this.replaceAttrs({ ...this.attrs, associative: isWhole, assocIds }, true)
  }

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    const { assocIds } = this.attrs
    if (!assocIds?.flat().some(isCid)) return
    // A temporary identifier is looked up among the new items, then in the drawing. If neither
    // knows it, the empty list makes flatMap drop it; the list gets shorter and may no longer fit
    // the curves of the boundary.
    const idOf = (id: string) => (isCid(id) ? ((createItems.get(id) ?? this._drawing.getObject(id))?.selId ?? []) : id)
    this.replaceAttrs({ ...this.attrs, assocIds: assocIds.map((list) => list.flatMap(idOf)) }, true)
  }

  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    const { associative, assocIds = [] } = this.attrs
    const look = idLookup(idMap)
    // Identifiers that the map doesn't know stay as they are. A hatch that follows nothing loses
    // its list, and one whose list is empty stops being associative.
    const next = associative ? assocIds.map((list) => list.map((id) => look(id) ?? id)) : []
    this.replaceAttrs({ ...this.attrs, assocIds: next, associative: !!associative && next.length > 0 })
  }

  /** Whether the entities, with all that they contain, are too many to be searched for regions. */
  static isLimitMaxEntity(entities: readonly DbEntity[]): boolean {
    // The plain count is tested first, as it needs no walk through nested entities.
    if (entities.length > GENERATE_CONTOUR_ENTITY_LIMIT) return true
    let grips = 0
    for (const entity of iterateAllEntities(entities)) {
      grips += entity.getGripPoints().length
      // Stops as soon as the sum is too high, so a huge selection is not walked to its end.
      // Exactly 10,000 grips are still allowed.
      if (grips > GENERATE_CONTOUR_ENTITY_LIMIT) return true
    }
    return false
  }
}

export const isDbHatch = (object: unknown): object is DbHatch => object instanceof DbHatch
