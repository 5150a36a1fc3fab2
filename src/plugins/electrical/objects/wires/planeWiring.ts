/*
 * Keeps a wire as a row of straight and round pieces in dataArray and makes it behave like a
 * polyline that carries electrical values. Dragging, stretching, cutting, extending and joining
 * are handed to a temporary polyline built from the pieces in drawing coordinates, and the outcome
 * is written back with the placement reset to the origin. For display the wire looks for others
 * that lie over it and leaves gaps at the crossings, and the result is cached until
 * forgetNeighbours is called. The stored pieces stay whole throughout. The sign with the
 * conductors belongs to one wire, so copies are made without it.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { CmdTypeEnum } from '#database/core/objects/enums.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { IntersectionCache } from '#database/entities/base/extend.ts'
import type { ChamferItem } from '#database/entities/base/fillet.ts'
import { lengthItem, shapeGroup } from '#database/entities/base/propertyRows.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { entityOf } from '#database/entities/block/nestedRecords.ts'
import { atOrigin, combined, type Placement } from '#database/entities/block/placement.ts'
import { type DbLine, isDbLine } from '#database/entities/line/line.ts'
import { boxOf } from '#database/entities/polyline/draw.ts'
import { type DbPolyline, isDbPolyline } from '#database/entities/polyline/polyline.ts'
import type { EntityEntry, EntityFilletResult } from '#geometry/fillet/entities.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { ArcRecord, Bbox, MatrixRecord, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { lineItem, transformItems } from '#geometry/polyline/items.ts'
import type { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { besides, type Neighbour, redrawNeighbours, type Watcher, watch } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { isWired } from './wiredEntity.ts'
import { followDevices } from './followDevices.ts'
import { followWires, marksOf } from './following.ts'
import { crossingsOf, GAP, gapped } from './stretches.ts'
import { ConnectionType, defaultWire, shownLabel, type WireDimension, type WireProps, WiringPosition } from './props.ts'

/**
 * Stands in where a wire has no ratio of its own, or 0.
 */
const DEFAULT_RATIO = 100
/** Drawing units. */
const AT_DEVICE = 1

/**
 * What the format painter carries from wire to wire. The loop number is not among them, so a
 * painted wire keeps its own.
 */
const labelKeys = ['annotation', 'type', 'spec', 'wiringMode', 'polingR', 'layPos', 'wireMaterialKind'] as const

/**
 * A wire: straight and round pieces on the layer of its kind. Where another one lies over it, it is shown with a gap, which
 * each window works out by itself.
 */
export class DbPlaneWiring extends DbCustomBlockEntity<WireProps> implements Neighbour, Watcher {
  static override readonly typeName: string = ElecObjectNameEnum.PLANE_WIRING
  static override readonly defaultProps: object = defaultWire
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.numberOfWires', lone: 'drop' }]

  override onInitialized(): void {
    this._drawing.followers.add(followDevices, 'joints')
    this._drawing.followers.add(followWires, 'notes')
    redrawNeighbours(this)
  }
  /** Its loop number on a leader and the sign with its conductors stay at it. */
  override getPassiveModels(source?: string): DbEntity[] {
    return source === 'moveVertexCmd' ? [] : marksOf(this)
  }
  override getMarks(): DbEntity[] {
    return marksOf(this)
  }

  // ----- where it runs -----

  /** In the drawing: others may have placed its block. */
  get pieces(): PolylineItem[] {
    return transformItems(this.customedProps.dataArray, this.getTransformMatrix())
  }
  /** The same pieces as a polyline, which knows how to be dragged, cut and extended. */
  private get curve(): DbPolyline {
    // Built from the placed pieces at first use and then cached. Whoever wants to change it has to
    // work on a clone, as edit does, or the cached curve would no longer agree with dataArray.
    return (
      this.getCache<DbPolyline>('curve') ??
      (this.setCache(
        'curve',
        this._drawing.createTempEntity<DbPolyline>(ObjectNameEnum.PolylinePlus, {
          ...{ dataArray: this.pieces, closed: false, parent_id: this.attrs.parent_id },
        }),
      ) as DbPolyline)
    )
  }
  override toGeo(): GeoPolyline {
    return this.curve.toGeo()
  }
  override getEndPoints(): Point[] {
    return this.curve.getEndPoints()
  }
  override toPolylineItem(): PolylineItem[] {
    return this.pieces
  }
  /** The direction of travel in radians. */
  tangentAt(point: Point): number {
    return this.curve.getTangentAngleAtPoint(point) ?? 0
  }
  /** Without its content, which most wires need only when they are drawn. */
  override calculateBbox(): Bbox {
    const { pieces } = this
    return boxOf(pieces, false, () => pieces)
  }
  /** Its dashes and letters belong to it, not to a block around it. */
  protected override get contentKeys(): readonly string[] {
    return [...super.contentKeys, 'lineTypeScale']
  }
  override buildTemplateEntitiesAttributes({ dataArray }: WireProps): TemplateRecord[] {
    return this.recordsOf(dataArray)
  }
  private recordsOf(dataArray: PolylineItem[]): TemplateRecord[] {
    // An empty path gives no record, so no polyline without pieces is ever made from it.
    if (!dataArray.length) return []
    const { lineTypeScale = 1 } = this.attrs
    return [{ typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: false, lineTypeScale }]
  }

  // ----- its gaps -----

  declare watchers?: Set<Watcher>
  declare seenAs?: object | null
  get isNeighbour(): true {
    return true
  }
  /** Where both cross; some wires neither make gaps nor have any. */
  private passesOver(other: DbPlaneWiring): boolean {
    // Decides which of two wires stays whole. A higher rank wins, a missing one counts as 0, and
    // between equal ranks the higher order wins: with ranks 0 and 0 and orders 7 and 5, the first
    // passes over. A wire whose wiringPosition is none neither wins nor loses.
    const [own, its] = [this.customedProps, other.customedProps]
    if ([own, its].some(({ wiringPosition }) => wiringPosition === WiringPosition.none)) return false
    const higher = (own.rank ?? 0) - (its.rank ?? 0)
    return higher > 0 || (higher === 0 && this.order > other.order)
  }
  showsBeside(other: DbEntity): boolean {
    // True only for a wire that lies over this one, as the lower of the two bears the gap. The
    // crossings are worked out last, after the cheaper questions.
    return isDbPlaneWiring(other) && other !== this && other.passesOver(this) && crossingsOf(this, other).length > 0
  }
  forgetNeighbours(): void {
    // Both have to go: the cached content, so that the crossings are sought again, and the
    // entities that were made from it.
    this.setCache('beside', null)
    this.clearEntities()
  }
  /** What one sees of it: its pieces between the gaps. Where nothing would be left it stays whole. */
  private partsBeside(others: readonly DbEntity[]): PolylineItem[][] {
    const { dataArray, drawingRatio } = this.customedProps
    // Crossings are found in drawing coordinates while dataArray is in the frame of the wire, so
    // each point is brought into that frame before the pieces are cut.
    const points = others.filter(isDbPlaneWiring).flatMap((other) => crossingsOf(this, other))
    const gap = GAP * (drawingRatio || DEFAULT_RATIO)
    const parts = points.length
      ? gapped(
          dataArray,
          points.map((point) => this.toOwnFrame(point)),
          gap,
        )
      : []
    return parts.length ? parts : [dataArray]
  }
  protected override blockContent(): DbEntity[] {
    // Only a wire in its normal state gets gaps; in other states it is shown whole and nothing is
    // cached.
    if (this.status !== 'normal') return super.blockContent()
    // The cache holds an object around the content, because "no gaps" is an answer too. An object
    // without content means that the whole wire is to be shown; no object means that nobody has
    // looked yet.
    const known = this.getCache<{ content?: DbEntity[] }>('beside')
    if (known) return known.content ?? super.blockContent()
    const others = watch(this, this.bbox())
    const parent_id = this.definition?.selId
    // The temporary entities get the id of the block definition as parent, as the ordinary content
    // would be placed. Records from which no entity comes are left out.
    const content = others.length
      ? this.partsBeside(others)
          .flatMap((dataArray) => this.recordsOf(dataArray))
          .flatMap((record) => entityOf(this._drawing, { ...record, parent_id }, 'temp') ?? [])
      : undefined
    // Nobody tells when something changes in a block or on a sheet.
    if (this.parent === this._drawing) this.setCache('beside', { content })
    return content ?? super.blockContent()
  }

  /** Puts some parameters in place of the present ones. */
  write(changes: Partial<WireProps>): void {
    // Works on fresh objects instead of changing the present ones. Parameters that are not named
    // stay, but one given as undefined replaces the old value.
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }
  /**
   * Expects pieces in drawing coordinates, because the placement goes back to the origin in the
   * same step. A piece that starts at 0 in a wire placed at x = 100 must come in starting at 100;
   * with the old placement kept it would land at 200.
   */
  setPieces(dataArray: PolylineItem[], skipChangedKeys?: boolean): void {
    const customedProps = { ...this.customedProps, dataArray }
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }
  /** Another wire with the same values, on which no sign stands yet. */
  copyAlong(dataArray: PolylineItem[]): this {
    const copy = this.clone()
    // The id of the sign is taken out, or two wires would claim the same sign and renewing it on
    // one would remove it from the other.
    const { numberOfWires: _sign, ...customedProps } = this.customedProps
    copy.replaceAttrs({ ...copy.attrs, ...atOrigin(), customedProps: { ...customedProps, dataArray } })
    return copy
  }

  // ----- moving: the pieces keep the place -----

  protected override writePlacement(_: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean): void {
    // The move is joined with the present placement and worked into the points, so after it the
    // pieces alone say where the wire runs.
    const whole = combined(tf(), this.getTransformMatrix())
    this.setPieces(transformItems(this.customedProps.dataArray, whole), skipChangedKeys)
  }
  /** Widths and dashes are millimetres on paper. */
  override drawingRatioChange(drawingRatio: number): void {
    // Written this way round, the test turns away NaN as well as zero and negative ratios.
    if (!(drawingRatio > 0)) return
    // From 100 to 200 the factor is 2: a width of 3 becomes 6 and a dash scale of 1 becomes 2. The
    // points are not touched, only what is measured on paper.
    const factor = drawingRatio / (this.customedProps.drawingRatio || DEFAULT_RATIO)
    const dataArray = this.customedProps.dataArray.map((item) => ({
      ...item,
      startWidth: (item.startWidth ?? 0) * factor,
      endWidth: (item.endWidth ?? 0) * factor,
    }))
    const lineTypeScale = (this.attrs.lineTypeScale ?? 1) * factor
    const customedProps = { ...this.customedProps, drawingRatio, dataArray }
    this.replaceAttrs({ ...this.attrs, lineTypeScale, customedProps })
  }

  override getGripPoints(option?: unknown): GripPoint[] {
    return this.curve.getGripPoints(option)
  }
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    // Starts from originEntity rather than from the wire as it is now, so repeated calls during
    // one drag don't add up.
    this.edit((curve, origin) => curve.moveGripPointsAt(index, newPos, kind, origin), originEntity)
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.curve.getSelectPoints(rect)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    this.edit((curve, origin) => curve.updateStretchModel(points, offset, origin), originEntity)
  }
  /** The devices at which it ends. */
  fastenings(): { point: Point; to: DbEntity }[] {
    if (this.customedProps.connectionType !== ConnectionType.atDevices) return []
    return this.getEndPoints().flatMap((point) => {
      // Each end yields at most one device, the first found with a place for wires within one
      // unit. An end 0.5 beside such a place along x is fastened, one 3 beside it is not.
      const to = besides(this, boxAbout(point, AT_DEVICE)).find(
        (one) => isWired(one) && one.getTightPoints().some((place) => samePoint(place, point, AT_DEVICE)),
      )
      return to ? [{ point, to }] : []
    })
  }
  /** As it would change a polyline with the pieces that the wire had. */
  private edit(change: (curve: DbPolyline, origin: DbPolyline) => void, originEntity: DbEntity): void {
    // The origin has to be a wire, since its curve is read here. The change gets a clone to alter
    // and the untouched curve to measure from.
    const { curve: origin } = originEntity as DbPlaneWiring
    const copy = origin.clone()
    change(copy, origin)
    this.setPieces(copy.attrs.dataArray)
  }

  // ----- cutting, extending, offset -----

  /** The wire itself when the points don't divide it. */
  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    const { curve } = this
    const found = curve.getBreakCurves(pos1, pos2) as DbPolyline[]
    // The polyline hands back itself when nothing is divided. That case is told by identity and
    // answered with the wire, so that no copy takes its place.
    return found.map((piece) => (piece === curve ? this : this.copyAlong(piece.attrs.dataArray)))
  }
  getTrimTwoPoints(pos: Point, meetings: readonly Point[], quickMode = false): Point[] | undefined {
    const { curve } = this
    // The click may lie beside the wire, so it is first moved to the nearest point on the curve.
    return curve.getTrimTwoPoints(curve.toGeo().getNearest(pos).snapPos, meetings, quickMode)
  }
  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    const stretch = this.curve.createTrimPreviewEntity(points)
    return stretch && this.copyAlong((stretch as DbPolyline).attrs.dataArray)
  }
  /** The first piece stays the wire, and keeps what stands on it. */
  override getTrimResult(spans: (Point | Point[])[]): EntityDescription[] {
    const { numberOfWires: _sign, ...customedProps } = this.customedProps
    return this.toGeo()
      .getTrimResult(spans)
      .map(({ attrs: { dataArray } }, i) => {
        // Index 0 takes the full parameters with the id of the sign, all later pieces the ones
        // without it.
        const props = { ...(i ? customedProps : this.customedProps), dataArray }
        return { type: this.typeName, attrs: { ...atOrigin(), customedProps: props } }
      }) as unknown as EntityDescription[]
  }
  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    return this.curve.getExtendTwoPoints(picks, models, cache, extend)
  }
  override getExtendCurve(points: Point[]): DbEntity {
    // Changes this wire and returns it, unlike the offset below, which makes new wires.
    this.edit((curve) => curve.getExtendCurve(points), this)
    return this
  }
  override getOffsetCurves(distance: number, point?: Point): DbEntity[] {
    const found = this.curve.getOffsetCurves(distance, point) as DbPolyline[]
    return found.map(({ attrs }) => this.copyAlong(attrs.dataArray))
  }

  // ----- fillet and chamfer -----

  override isSpecialCmd(kind: CmdTypeEnum): boolean {
    return kind === 'CHAMFER' || super.isSpecialCmd(kind)
  }
  /** Each straight piece can be picked. */
  getChamferPreviewEntity(): ChamferItem[] {
    const straight = this.pieces.filter(({ type }) => type === 'line')
    // Round pieces are not offered. Each straight one becomes a small wire for picking, with the
    // whole wire beside it as parent.
    return straight.map((piece) => ({ entity: this.copyAlong([piece]), parent: this }))
  }
  /** Joined to another curve, both become one wire. */
  getCurveChamferResult(...args: Parameters<DbPolyline['getCurveChamferResult']>): EntityFilletResult {
    const { numberOfWires: _sign, ...own } = this.customedProps
    const asWire = ({ index, ent }: EntityEntry): EntityEntry => {
      // An arc is turned into a single piece and a polyline brings its own. An entry that has
      // neither, such as a plain line, is passed on as it came.
      const path =
        ent.typeName === ObjectNameEnum.Arc ? [GeoArc.toGeo(ent as ArcRecord).toPolylineItem()] : ent.dataArray
      if (!path) return { index, ent }
      // An entry with an index keeps the sign, one without gets none. Every piece takes the width
      // with which this wire begins, so new corners and foreign curves match it.
      const customedProps = { ...(index ? this.customedProps : own), dataArray: withWidth(path, own) }
      return { index, ent: { typeName: this.typeName, ...atOrigin(), customedProps } }
    }
    const result = this.curve.getCurveChamferResult(...args)
    return { ...result, updateEnts: result.updateEnts.map(asWire), createEnts: result.createEnts.map(asWire) }
  }

  override explodeModel(): DbEntity[] {
    // These are set after the attributes of each exploded piece and so win over them: the pieces
    // land on the layer and in the parent of the wire.
    const { layerId, parent_id } = this.attrs
    // As one sees it.
    return this.partsBeside(watch(this, this.bbox()))
      .flatMap((dataArray) => this.copyAlong(dataArray).curve.explode())
      .map(({ typeName, attributes }) =>
        this._drawing.createNormalEntity(typeName, { ...attributes, layerId, parent_id }),
      )
  }

  // ----- palette -----

  override getProperty(): PropertyGroup[] {
    const reload = { reload: true }
    return [
      ...super.getProperty({ withShapes: false }),
      {
        groupIntlId: 'noun.property.data',
        items: [
          { name: 'loopNumber', intlId: 'electrical.loopNumber', kind: 'string', ...reload },
          { name: 'annotation', intlId: 'electrical.wire.label', kind: 'string', disabled: true },
        ],
      },
      shapeGroup([
        lengthItem('startLineWidth', 'noun.property.startLineWidth', { ...reload, min: 0 }),
        lengthItem('endLineWidth', 'noun.property.endLineWidth', { ...reload, min: 0 }),
      ]),
    ]
  }
  override getPropertyByKey(key: string): unknown {
    // Position and widths are those of the first piece, in drawing coordinates. For a wire without
    // pieces they are undefined.
    const [first] = this.pieces
    if (key === 'x1' || key === 'y1') return first?.startPoint[key === 'x1' ? 'x' : 'y']
    if (key === 'startLineWidth') return first?.startWidth
    if (key === 'endLineWidth') return first?.endWidth
    if (key === 'loopNumber') return this.customedProps.loopNumber
    if (key === 'annotation') return shownLabel(this.customedProps)
    return super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    if (key === 'loopNumber') this.write({ loopNumber: String(value) })
    else if (key === 'startLineWidth' || key === 'endLineWidth') {
      const width = Number(value)
      const [first, ...rest] = this.customedProps.dataArray
      // Negative widths and text that is no number change nothing, while 0 is allowed. Both widths
      // belong to the first piece; the other pieces keep theirs.
      if (!first || !(width >= 0)) return
      this.write({ dataArray: [{ ...first, [key === 'startLineWidth' ? 'startWidth' : 'endWidth']: width }, ...rest] })
    } else super.setProperty(key, value)
  }

  // ----- format painter -----

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    // From an entity that is no wire only the general format above is taken.
    if (!isDbPlaneWiring(baseModel)) return
    const { customedProps: source } = baseModel
    // All label values are copied, even those missing in the source, so no part of the old label
    // is left among the new ones.
    const label = Object.fromEntries(labelKeys.map((key) => [key, source[key]])) as unknown as WireDimension
    const dataArray = withWidth(this.customedProps.dataArray, source)
    this.write({ ...label, wireFollowLayer: source.wireFollowLayer, dataArray })
  }
  override formatNeedDeleteTarget(target: DbEntity): boolean {
    // These targets are replaced by the new wire from specialFormat, whereas a wire is changed in
    // place by format.
    return isDbLine(target) || isDbPolyline(target)
  }
  /** A wire of this kind along the target. */
  override specialFormat(target: DbEntity): DbEntity[] {
    // Anything but a line or a polyline gives an empty path, and then no wire is made.
    const path = isDbPolyline(target) ? target.dataArray() : isDbLine(target) ? [lineOf(target)] : []
    if (!path.length) return []
    const made = this.copyAlong(withWidth(path, this.customedProps))
    // The copy comes from this wire, so it has to be put where the target lies, which may be
    // another parent.
    if (target.parentId) made.setParentId(target.parentId, true)
    return [made]
  }
}

const lineOf = ({ attrs: { x1, y1, x2, y2 } }: DbLine) => lineItem({ x: x1, y: y1 }, { x: x2, y: y2 })

/** The pieces as wide as another wire begins. */
function withWidth(items: readonly PolylineItem[], { dataArray: [like] }: WireProps): PolylineItem[] {
  // Only the start of the first piece counts: if a wire begins with 3 and ends with 5, all pieces
  // get 3 at both ends. A wire without pieces gives 0.
  const width = like?.startWidth ?? 0
  return items.map((item) => ({ ...item, startWidth: width, endWidth: width }))
}

export const isDbPlaneWiring = (object: unknown): object is DbPlaneWiring => object instanceof DbPlaneWiring
