/*
 * Keeps a wall as a record of parameters and ids, and derives its axis, faces, hatch and answers
 * to queries from that record together with the walls, openings and pillars it is linked to. Edits
 * end in write or replaceAttrs on customedProps; drawing then goes through getWallConnectAttrs,
 * which gathers the neighbours, to wallContent. A wall shown by a block is read through seenProps,
 * which has the block's matrix worked in, while links and joints are read from the stored
 * parameters. Grips and stretches move an axis entity first and hand it to edits.takeAxis.
 */
import type { DbEntity, GripPoint, IntersectOptions, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { RefIdType, type OsnapKind } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { atOrigin, isIdentity, type Placement } from '#database/entities/block/placement.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import type { OwnPlace } from '#database/entities/dimension/holds.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { mergeExtents } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { copyPoint, distance, samePoint } from '#geometry/base/vec.ts'
import { sameArc } from '#geometry/arc/arcMath.ts'
import { type Axis, type End, isArc, offsetFrom, pointOn, positionOn, reversed } from '#plugins/shared/joints/axis.ts'
import { axisEntity } from '#plugins/shared/joints/axisEdits.ts'
import { DbAxisLine } from '#plugins/shared/joints/axisLine.ts'
import { getArchSetting } from '../../shared/archSettings.ts'
import { axisTest } from '../../shared/axisLayers.ts'
import type { HostedOpening, HostWall, WallWidthData } from '../../shared/contacts.ts'
import { getWallColumnFillingHatchName, isFilled } from '../../shared/materials.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { shapesOf, type WallContext, wallContent } from './content.ts'
import { widthDataOf } from './corners.ts'
import { isCovered } from './covering.ts'
import * as edits from './edits.ts'
import { GeoWall } from './geoWall.ts'
import { type JoinField, joinFields } from '#plugins/shared/joints/links.ts'
import * as links from './links.ts'
import { followWalls } from './joining.ts'
import * as midLines from './midLines.ts'
import { outlineOf } from './pillars.ts'
import { placeOnWall, pointOnWall, type WallPlace } from './places.ts'
import { wallSnapPoints } from './snaps.ts'
import { axisOf, placedWall, transformedWall, writeAxis } from './wallAxis.ts'
import { defaultWall, formattedKeys, isWall, type Wall, type WallParams } from './wallProps.ts'

const props = (path: string) => `customedProps.${path}`
/**
 * The id fields through which a wall names other entities. The two with [] are the lists that
 * defaultProps starts empty; the others hold one id each.
 */
const loneLinks = [...joinFields, ...links.pillarFields, 'partnerIds[]', 'unitDoorWindowIds[]']
const refs: readonly RefPath[] = [
  ...loneLinks.map((field) => ({ path: props(field), lone: 'drop' as const })),
  { path: props('hatchLayerId'), type: RefIdType.Layer },
]

/** A straight or round wall, drawn by its axis. It joins the walls that it meets by itself. */
export class DbWall extends DbAxisLine<WallParams> implements HostWall {
  /**
   * isWall compares this name and does not use instanceof, so the two have to agree.
   */
  static override readonly typeName: string = ArchObjectNameEnum.Wall
  static override readonly refs = refs
  /**
   * Both ends lie at the origin, so a wall has no length until its points are written. The widths
   * from defaultWall, 100 on each side of the axis, make it 200 thick.
   */
  static override readonly defaultProps: object = {
    ...defaultWall,
    type: 'line',
    start: { x: 0, y: 0 },
    end: { x: 0, y: 0 },
    partnerIds: [],
    unitDoorWindowIds: [],
  }

  override onInitialized(): void {
    this._drawing.followers.add(followWalls, 'joints')
  }

  /** Windows are bent as it is, and may have been measured before it came. */
  override onUpdate(attrs?: this['attrs'], noRender?: boolean): void {
    // The wall's own update comes first, so that the openings are dealt with after it. Their
    // caches are cleared even under noRender, which holds back only the redrawing; an opening
    // already destroyed is not redrawn either.
    super.onUpdate(attrs, noRender)
    if (this.wallType !== 'arc') return
    for (const opening of this.partners()) {
      opening.clearCaches()
      if (!noRender && !opening.isDestroyed()) this._drawing.updateEntity(opening)
    }
  }

  // ----- what it is -----

  readonly dependsOnNeighbours = true
  override get isSeenFromAbove(): boolean {
    return true
  }

  get wallType(): 'line' | 'arc' {
    return this.customedProps.type
  }
  /**
   * Measured from the axis to the left face, not the whole thickness. Offsets count as positive on
   * this side, so the right face lies at -rightWidth.
   */
  get leftWidth(): number {
    return this.customedProps.leftWidth
  }
  get rightWidth(): number {
    return this.customedProps.rightWidth
  }
  largeArc(): boolean {
    return Boolean(this.customedProps.largeArc)
  }
  /** The parameters of the wall that is seen: a block may have placed it. */
  private get seenProps(): WallParams {
    // Without a placement this is the stored record itself, not a copy; takePlacement relies on
    // that identity to see that there is nothing to do.
    const matrix = this.getTransformMatrix()
    return isIdentity(matrix) ? this.customedProps : placedWall(this.customedProps, matrix)
  }
  protected curveOf(props: WallParams): Axis {
    return axisOf(props)
  }
  /**
   * A line writes only type, start and end. The radius, largeArc and sweep of a former arc
   * therefore stay in the record, where axisOf passes over them as long as type is 'line'.
   */
  protected alongCurve(props: WallParams, axis: Axis): WallParams {
    return { ...props, ...writeAxis(axis) }
  }
  protected get freeProps(): WallParams {
    return edits.freeProps(this.customedProps)
  }
  /** The first piece goes on being the wall, so it keeps what is linked to it. */
  protected override trimmedProps(axis: Axis, isFirst: boolean): WallParams {
    return isFirst ? this.alongCurve(this.customedProps, axis) : this.pieceProps(axis)
  }
  /**
   * Reads without an argument and writes with one. The point is copied, so that the caller may go
   * on changing its own. On an arc only this end is written: radius, largeArc and sweep stay as
   * they are.
   */
  start(point?: Point): Point {
    if (point) this.write({ start: copyPoint(point) })
    return this.axis.start
  }
  end(point?: Point): Point {
    if (point) this.write({ end: copyPoint(point) })
    return this.axis.end
  }
  /**
   * Compares straight distances, on an arc too. A point equally far from both ends gives false and
   * so counts for the end.
   */
  isCloserStartPos(point: Point): boolean {
    return distance(point, this.start()) < distance(point, this.end())
  }

  // ----- what it is joined to -----

  private joined(field: JoinField, id?: string): Wall | undefined {
    // Leaving the id out only reads. With an id the field is written first, so the answer is the
    // wall that is linked from now on.
    if (id !== undefined) this.write({ [field]: id })
    return links.linkedWall(this, this.customedProps[field])
  }
  startLeft(id?: string): Wall | undefined {
    return this.joined('startLeftId', id)
  }
  startRight(id?: string): Wall | undefined {
    return this.joined('startRightId', id)
  }
  endLeft(id?: string): Wall | undefined {
    return this.joined('endLeftId', id)
  }
  endRight(id?: string): Wall | undefined {
    return this.joined('endRightId', id)
  }
  /**
   * One neighbour may stand in several fields: if startLeftId and startRightId both hold the id,
   * both names come back.
   */
  linkTypes(id: string): JoinField[] {
    return joinFields.filter((field) => this.customedProps[field] === id)
  }
  /**
   * Looks only at the fields of this wall; whether the other one links back is not asked.
   */
  isConnected(wall: DbEntity): boolean {
    return this.linkTypes(wall.selId).length > 0
  }
  getConnectRelationship(): string[] {
    return links.linkedIds(this)
  }
  /** The walls round a joint, counter-clockwise from this one. */
  getRefWallHasSamePoint(end: End): Wall[] {
    return [this, ...links.around(this, end)]
  }

  /** One that ends in another is drawn up to its face. */
  endingHere(): DbEntity[] {
    // Nothing is filtered out: a wall that meets this one at both ends is listed twice.
    return [...links.around(this, 'start'), ...links.around(this, 'end')]
  }

  /** The openings that stand in it. */
  partners(): HostedOpening[] {
    return links.openingsOf(this)
  }
  addRefDoorWindow(opening: DbEntity): void {
    links.addOpening(this, opening)
  }
  removeRefDoorWindow(opening: DbEntity): void {
    links.removeOpening(this, opening)
  }
  addRefStartPillar(pillar: DbEntity): void {
    // There is one pillar for each end, so this replaces the one linked before.
    this.write({ startPillarId: pillar.selId })
  }
  addRefEndPillar(pillar: DbEntity): void {
    this.write({ endPillarId: pillar.selId })
  }
  removeRefPillar(pillar: DbEntity): void {
    links.removePillar(this, pillar)
  }
  /** Openings that a grip drags along would all go the way of the grip: they find their place at the commit. */
  override getPassiveModels(source?: string): DbEntity[] {
    return source === 'cloneCmd' || source === 'moveVertexCmd' ? [] : links.followersOf(this)
  }

  // ----- lines along it -----

  getMidLine(): DbEntity {
    return this.curve
  }
  getRealMidLine(): DbEntity {
    return axisEntity(this, midLines.realMidLine(this))
  }
  getInnerMidLine(): DbEntity {
    return axisEntity(this, midLines.innerMidLine(this))
  }
  getExtendMidLine(): DbEntity {
    return axisEntity(this, midLines.extendedMidLine(this))
  }
  getOriginWidthData(): WallWidthData {
    // From the parameters alone, as if the wall met no other; widthData takes the joints into
    // account.
    return GeoWall.getOriginWidthData(this.customedProps)
  }

  // ----- content -----

  /** The records of what meets the wall, from which everything that is seen of it follows. */
  getWallConnectAttrs(wall: WallParams = this.customedProps): WallContext {
    // The argument decides only the wall record and its pattern. Legs, pillars and openings are
    // those of this entity, so a changed set of parameters can be drawn among the present
    // neighbours.
    const setting = getArchSetting(this._drawing).properties
    const { hatchVisible, hatchName, drawingRatio, material } = wall
    const isFilling = setting.wallColumnFilling
    // The wall's own hatch goes before that of its material. With hatchVisible false and the
    // setting on, a filled brick wall at ratio 100 gets the name chosen for brick at 100; with
    // hatchVisible true it gets its own hatchName, or SOLID if it has none. Unfilled, the context
    // has no pattern key at all.
    const byMaterial = !hatchVisible && isFilling
    return {
      wall,
      start: links.legsAround(this, 'start'),
      end: links.legsAround(this, 'end'),
      pillars: links.pillarsOf(this).map((pillar) => ({
        curves: pillar.outline().flatMap((part) => (part.toGeo() as GeoCurve | undefined) ?? []),
        points: outlineOf(pillar),
      })),
      gaps: this.partners().flatMap((opening) => {
        const { leftPortPos, rightPortPos } = opening.portPos()
        // An opening with only one known port, or none, leaves no gap.
        return leftPortPos && rightPortPos ? [[leftPortPos, rightPortPos] as [Point, Point]] : []
      }),
      ...(isFilled({ material, drawingRatio, hatchVisible, isFilling }) && {
        pattern: byMaterial ? getWallColumnFillingHatchName(drawingRatio, material) : hatchName || 'SOLID',
      }),
      showsAxis: setting.displayWallLine,
    }
  }

  protected override get isAlikeOnLayers(): boolean {
    return true
  }
  override buildTemplateEntitiesAttributes(wall: WallParams): TemplateRecord[] {
    return wallContent(this.getWallConnectAttrs(wall))
  }

  get hatchVisible(): boolean {
    // Whether a fill is really drawn, so it can be true while the stored hatchVisible is false.
    // Each read gathers the whole context anew, pillars and gaps included.
    return this.getWallConnectAttrs().pattern !== undefined
  }
  get hatchName(): string | undefined {
    return this.getWallConnectAttrs().pattern
  }

  /** As joined to its neighbours; worked out anew only when one of them has changed. */
  get widthData(): WallWidthData {
    const context = {
      wall: this.customedProps,
      start: links.legsAround(this, 'start'),
      end: links.legsAround(this, 'end'),
    }
    // The records that the widths depend on, in a fixed order: the wall, the legs at its start,
    // those at its end. One leg at the start and two at the end make four entries.
    const from = [context.wall, ...[...context.start, ...context.end].map(({ wall }) => wall)]
    const known = this.getCache<{ from: WallParams[]; data: WallWidthData }>('widthData')
    // Records are compared by identity, not by content. That holds only as long as parameters are
    // replaced and never changed in place: a width altered inside the same object would go on
    // giving the old data.
    if (known && known.from.length === from.length && known.from.every((one, i) => one === from[i])) return known.data
    const shapes = shapesOf(context)
    const data = widthDataOf(context.wall, shapes.start, shapes.end)
    this.setCache('widthData', { from, data })
    return data
  }

  /** Joined to its neighbours, and without anything that stands in it or on it. */
  originEntities(): DbEntity[] {
    const [start, end] = (['start', 'end'] as const).map((at) => links.legsAround(this, at))
    // Insulation is switched off in a copy, so the wall itself stays as it is. The context below
    // also has neither pattern nor showsAxis, besides its empty pillars and gaps.
    const bare = { ...this.customedProps, leftInsulation: false, rightInsulation: false }
    return wallContent({ wall: bare, start, end, pillars: [], gaps: [] }).map((record) =>
      this._drawing.createTempEntity(record.typeName, { ...record, parent_id: this.attrs.parent_id }),
    )
  }

  override calculateBbox(): Bbox {
    // The axis can reach past what is drawn, as where the wall ends in another and stops at its
    // face, so the box takes in both.
    return mergeExtents([super.calculateBbox(), this.axis.getBbox()])
  }
  getWallJson() {
    // A list with a single record. For an arc, sweep and largeArc go out under the names isSweep
    // and isLargeArc; a line has neither them nor a radius.
    const { type, start, end, radius, sweep, largeArc } = this.customedProps
    const ends = { start: copyPoint(start), end: copyPoint(end) }
    return [type === 'arc' ? { type, ...ends, radius, isSweep: sweep, isLargeArc: largeArc } : { type, ...ends }]
  }
  isOverlapWith(wall: Wall): boolean {
    return overlaps(this.axis, wall.axis)
  }

  // ----- hits and snaps -----

  isPtOnCurve(point: Point): boolean {
    return this.axis.isPtOn(point) || this.shown().some((part) => isDbCurve(part) && part.isPtOnCurve(point))
  }
  /** Walls meet in their axes, everything else at their faces. */
  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    const all = Array.isArray(other) ? other : [other]
    // The inherited method gets only what is not a wall, or walls would be met at their faces as
    // well. Points on other walls' axes come first in the result.
    const [walls, others] = [all.filter(isWall), all.filter((one) => !isWall(one))]
    const found = walls.flatMap((wall) => this.axis.intersectWith(wall.axis, options))
    return others.length ? [...found, ...super.intersectWith(others, options)] : found
  }

  override getOsnapPoints(
    mode: OsnapKind,
    pos: Point,
    tol: number,
    startPos?: Point,
    options?: Record<string, unknown>,
  ): OsnapPoint[] {
    return wallSnapPoints(this.shown(), () => this.getMidLine(), { mode, pos, tol, startPos, options })
  }

  /** For dimensions. */
  placeOf(point: Point): OwnPlace | undefined {
    // Place and point both go by seenProps, so a place found here has to be turned back by pointAt
    // and not by the stored parameters.
    return placeOnWall(this, this.seenProps, point)
  }
  pointAt(place: OwnPlace, whole?: DbEntity): Point {
    return pointOnWall(this, this.seenProps, place as WallPlace, isWall(whole) ? whole : undefined)
  }
  /** Between its faces nothing is drawn: who clicks there means the wall, not the axis that runs through it. */
  comesBefore(other: DbEntity, point: Point): boolean {
    const { axis, leftWidth, rightWidth } = this
    // The first is the position along the axis, 0 at its start and 1 at its end; the second is the
    // offset, positive to the left. With widths of 100 and 100 an offset of -100 is still inside
    // and -101 is not.
    const [along, beside] = [positionOn(axis, point), offsetFrom(axis, point)]
    if (along < 0 || along > 1 || beside > leftWidth || beside < -rightWidth) return false
    // Only an axis gives way to the wall. This is asked before the openings and pillars are
    // gathered, which takes more work.
    if (!axisTest(this._drawing)(other)) return false
    const { gaps, pillars } = this.getWallConnectAttrs()
    const isOpen = gaps.some((ends) => {
      // The ports may run against the axis, hence the sorting: ports at 0.6 and 0.4 give a gap
      // from 0.4 to 0.6. A point at 0.5 is in the opening, while one at exactly 0.4 still belongs
      // to the wall.
      const [from, to] = ends.map((end) => positionOn(axis, end)).sort((a, b) => a - b)
      return along > from && along < to
    })
    return !isOpen && !pillars.some(({ points }) => isCovered(points, point))
  }
  isMiddleAt(point: Point): boolean {
    // A point without a place on the wall becomes an empty word, which is in neither case a match.
    return ['axis', 'middle'].includes(placeOnWall(this, this.seenProps, point)?.on ?? '')
  }

  // ----- moving -----

  protected override writePlacement(
    _place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // Starts from the wall as seen, so a placement it already had is worked into the parameters,
    // and atOrigin then resets it; otherwise it would count twice. Widths are not scaled by this
    // motion, but a mirror swaps them: 100 left and 200 right become 200 and 100.
    const customedProps = transformedWall(this.seenProps, tf())
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }
  /** Out of a block again: only its parameters say where a wall of the drawing stands. */
  override takePlacement(): void {
    const { seenProps: customedProps } = this
    if (customedProps !== this.customedProps) this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps })
  }
  override drawingRatioChange(drawingRatio: number): void {
    // Zero, negative ratios and NaN are ignored, and the old ratio stays.
    if (drawingRatio > 0) this.write({ drawingRatio })
  }

  // ----- grips and stretching -----

  override getGripPoints(): GripPoint[] {
    const { axis } = this
    return [axis.start, pointOn(axis, 0.5), axis.end].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    if (index < 0 || index > 2) return
    const { wallType } = this
    // A straight wall takes the axis of the original, so that each new position is reckoned from
    // where the drag began. An arc moves its own axis and passes that of the original along for
    // comparison.
    const axis = wallType === 'arc' ? this.getMidLine() : (originEntity as DbWall).getMidLine()
    // The first grip of an arc is its centre.
    const grip = wallType === 'arc' ? index + 1 : index
    axis.moveGripPointsAt(grip, newPos, kind, (originEntity as DbWall).getMidLine())
    edits.takeAxis(this, axis)
  }
  /** With fields at the cursor, which show the new length, the end that stays. */
  override getStartGripPoint(index: number, originEntity: DbEntity = this, isDynamic = false): Point | undefined {
    if (index !== 0 && index !== 2) return undefined
    const { start, end } = (originEntity as DbWall).axis
    // Grip 0 gives the start and grip 2 the end; with isDynamic it is the other way round, 0
    // giving the end and 2 the start. The middle grip has no such point.
    return (index === 0) === isDynamic ? end : start
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getMidLine().getSelectPoints(rect)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    // The axis comes from the original and the result goes to this wall, so the offset is counted
    // from the original.
    const axis = (originEntity as DbWall).getMidLine()
    axis.updateStretchModel(points, offset, axis)
    this.updateByStretchModel(axis)
  }
  /** Answers what ends where it had stood; nothing when something is left of it. */
  pushedTogether(points: SelectPoint[], offset: Point): DbEntity[] | undefined {
    if (!edits.isPushedTogether(this, points, offset)) return undefined
    return (['start', 'end'] as const).flatMap((end) => links.around(this, end))
  }
  updateByStretchModel(axis: DbEntity): void {
    edits.takeAxis(this, axis)
  }

  // ----- offset -----

  override trimOffsetResult(copy: DbEntity): DbEntity[] {
    return edits.offsetWithOpenings(this, copy as DbWall)
  }

  // ----- properties and painter -----

  override getProperty(): PropertyGroup[] {
    const groups = super.getProperty({ withShapes: false })
    // The group appears only once a hatch layer is set. The key is not left to the inherited
    // methods, so reading and setting it are handled separately below.
    if (!this.customedProps.hatchLayerId) return groups
    const item = { name: 'hatchLayerId', intlId: 'noun.property.hatchLayer', kind: 'layer' as const }
    return [...groups, { groupIntlId: 'noun.property.stairInnerLayer', items: [item] }]
  }
  override getPropertyByKey(key: string): unknown {
    return key === 'hatchLayerId' ? this.customedProps.hatchLayerId : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    if (key === 'hatchLayerId') this.write({ hatchLayerId: value as string })
    else super.setProperty(key, value)
  }
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    // Other kinds of entity pass on only what the inherited method takes over. Between walls the
    // listed keys follow; ends, links and the hatch layer are not among them, so the wall stays
    // where it is and joined as it was.
    if (!isWall(baseModel)) return
    const its = baseModel.customedProps
    this.write(Object.fromEntries(formattedKeys.map((key) => [key, its[key]])) as Partial<WallParams>)
  }
}

/**
 * Lines must share both ends, in either direction: (0,0)–(10,0) matches (10,0)–(0,0), but not
 * (0,0)–(5,0), although that lies on it. A line and an arc never overlap.
 */
const overlaps = (a: Axis, b: Axis): boolean => {
  if (isArc(a) && isArc(b)) return sameArc(a, b)
  return !isArc(a) && !isArc(b) && [b, reversed(b)].some((c) => samePoint(a.start, c.start) && samePoint(a.end, c.end))
}
