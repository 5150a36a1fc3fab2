/*
 * Keeps shape, sizes, place and wall links of a pillar in one attribute record and derives its
 * lines, circle and hatch from that. Grips, scaling and the painter write a changed copy of the
 * record instead of touching the drawn content. A standard pillar is built from its parameters
 * round its own centre, whereas any other type carries its outline in drawing coordinates, which
 * therefore has to be moved whenever the placement changes. Where a wall is divided, the pillar
 * also hands the links of its neighbours from one piece to the other.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, OsnapPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind, RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import { angleItem, lengthItem, sizeItem } from '#database/entities/base/propertyRows.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import { type Placement, placementMatrix } from '#database/entities/block/placement.ts'
import { pointsToMinDistRes } from '#database/entities/block/snap.ts'
import { parseLoops } from '#database/entities/hatch/loops.ts'
import { directionAngle, toDegree, toRadian } from '#geometry/base/angle.ts'
import { centerPos, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import {
  add,
  copyPoint,
  distance,
  distinct,
  dot,
  midPoint,
  polar,
  rotateVector,
  samePoint,
  sub,
} from '#geometry/base/vec.ts'
import type { HostWall, JointPillar, WallProps } from '../../shared/contacts.ts'
import { MaterialNameEnum } from '../../shared/materials.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { DbBasePillar } from './basePillar.ts'
import { isFilling, isPillarFilled, patternByMaterial, pillarHatch } from './filling.ts'
import {
  cornersOf,
  defaultPillar,
  GeoPillar,
  movedPath,
  type PillarProps,
  PillarShape,
  roundDegrees,
  STANDARD,
} from './geoPillar.ts'

export type PillarAttrs = CustomAttrs & PillarProps

/** From which the content is made; all of them are attributes of the entity itself. */
const contentKeys = [
  'type',
  'shape',
  'horizontalSpace',
  'verticalSpace',
  'radius',
  'sideNum',
  'material',
  'hatchVisible',
  'patternName',
  'drawingRatio',
  'pathGraphics',
  'hatchLayerId',
] as const

/**
 * What the painter takes over from another pillar. Position and wall links are not among them, so
 * the painted pillar stays where it is and keeps its walls.
 */
const formattedKeys = [
  'hatchVisible',
  'height',
  'horizontalSpace',
  'material',
  'patternName',
  'radius',
  'rotate',
  'shape',
  'type',
  'verticalSpace',
  'usage',
] as const

/** For whoever commits the step: records as they were, and objects that were changed. */
interface ConnectedItems {
  /**
   * Takes the record of an object before that object is changed; adding it later would note the
   * new state.
   */
  initialItems: { add(record: object): unknown }
  updateItems: { add(entity: DbEntity): unknown }
}

/**
 * Merges into the wall's own properties, so links that are not given stay as they are.
 */
const linkWall = (wall: HostWall, links: Partial<WallProps>): void =>
  wall.updateAttrs((draft) => void Object.assign(draft.customedProps, links))

/** A column: a rectangle, a regular polygon, a circle, or the outline of a closed curve. */
export class DbPillar extends DbBasePillar {
  static override readonly typeName: string = ArchObjectNameEnum.Pillar
  static override readonly refs: readonly RefPath[] = [
    { path: 'wallIds[]', lone: 'drop' },
    { path: 'hatchLayerId', type: RefIdType.Layer },
  ]

  /**
   * Kept outside the attributes, so a preview does not change the record. Being declared only, it
   * starts undefined, which counts as not switched off.
   */
  declare private isHatchOff?: boolean

  override get attrs(): PillarAttrs {
    return super.attrs as unknown as PillarAttrs
  }
  override set attrs(next: PillarAttrs) {
    super.attrs = next as unknown as CustomAttrs
  }

  override beforeSetAttrs(record: CustomAttrs): CustomAttrs {
    // The defaults come first and the record wins over them. The list of walls is a new array each
    // time, so no two pillars share one.
    return super.beforeSetAttrs({ ...defaultPillar, wallIds: [], ...record } as CustomAttrs)
  }
  protected override get isAlikeOnLayers(): boolean {
    return true
  }
  protected override get contentKeys(): readonly string[] {
    return [...super.contentKeys, ...contentKeys]
  }
  /**
   * Builds a new record and leaves the old object as it was, so whoever noted the former
   * attributes still has them.
   */
  private write(changes: Partial<PillarAttrs>): void {
    this.replaceAttrs({ ...this.attrs, ...changes } as unknown as CustomAttrs)
  }

  get isStandard(): boolean {
    return this.attrs.type === STANDARD
  }

  // ----- content -----

  override buildTemplateEntitiesAttributes(): TemplateRecord[] {
    // Without edges there is nothing to fill, so an unreadable outline gives empty content and no
    // lone hatch.
    const edges = this.ownOutline()
    const { hatchVisible, attrs } = this
    return hatchVisible && edges.length ? [...edges, pillarHatch(edges, this.hatchPattenName, attrs)] : edges
  }
  /** In the pillar's own frame. */
  private ownOutline(): TemplateRecord[] {
    const { attrs } = this
    if (!this.isStandard) {
      // The stored path is in drawing coordinates, while the content is placed again when shown.
      // Undoing the placement first keeps it from being moved twice: a circle at (100, 0) of a
      // pillar at (100, 0) becomes one at (0, 0).
      const inside = movedPath(this._drawing, attrs.pathGraphics, placementMatrix(attrs).inverse())
      return (parseLoops(inside) ?? []).flat() as TemplateRecord[]
    }
    if (attrs.shape === PillarShape.circle)
      return [{ typeName: ObjectNameEnum.Circle, cx: 0, cy: 0, radius: attrs.radius }]
    const corners = cornersOf(attrs)
    return corners.map(({ x, y }, i) => {
      // The remainder leads from the last corner back to the first and closes the ring.
      const to = corners[(i + 1) % corners.length]
      return { typeName: ObjectNameEnum.Line, x1: x, y1: y, x2: to.x, y2: to.y }
    })
  }

  /** For previews: never filled. */
  setHatchVisible(isVisible: boolean): void {
    this.isHatchOff = !isVisible
    // The switch is no attribute, so the content has to be marked for rebuilding here.
    this.needUpdateAnonymous = true
  }
  get hatchVisible(): boolean {
    return !this.isHatchOff && isPillarFilled(this._drawing, this.attrs, true)
  }
  get hatchPattenName(): string {
    // This is the stored choice of the user and not the getter above. Without that choice the
    // material decides, provided the drawing fills by material; otherwise the pillar's own pattern
    // counts, or a solid fill.
    const { hatchVisible, patternName } = this.attrs
    if (!hatchVisible && isFilling(this._drawing)) return patternByMaterial(this.attrs)
    return patternName ?? MaterialNameEnum.SOLID
  }

  /** The curves of the outline, in the drawing. */
  outline(): DbEntity[] {
    return this.entities().filter(({ typeName }) => typeName !== ObjectNameEnum.Hatch)
  }
  override getHatchGeo(): GeoCurve[] {
    const edges = this.outline()
    // A single curve, such as a circle, is passed on as it is; several lines are joined into one
    // polyline.
    if (edges.length === 1) return [edges[0].toGeo() as GeoCurve]
    const items = edges.flatMap(({ attrs, typeName }) => {
      if (typeName !== ObjectNameEnum.Line) return []
      const ends = { startPoint: { x: attrs.x1, y: attrs.y1 }, endPoint: { x: attrs.x2, y: attrs.y2 } }
      return { type: 'line' as const, ...ends, startWidth: 1, endWidth: 1 }
    })
    return [new GeoPolyline(items)]
  }
  /** The corners of a rectangle. */
  toVertPoints(): Point[] {
    if (!this.isStandard || this.attrs.shape !== PillarShape.rect) return []
    // Four sides give eight end points, of which each corner occurs twice; distinct leaves four.
    return distinct(this.outline().flatMap((edge) => edge.getEndPoints()))
  }

  getBbox(): Bbox | undefined {
    return this.isStandard ? mergeBboxArray(this.outline().map((edge) => edge.bbox())) : undefined
  }
  override center(): Point {
    // For other types the position is a mere point of reference, so the middle of the box is
    // taken.
    return this.isStandard ? copyPoint(this.attrs.position) : centerPos(this.bbox())
  }

  // ----- moving -----

  /** Sizes are parameters, and every shape is its own mirror image. */
  protected override writePlacement(
    place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    const { attrs } = this
    const { position = attrs.position, sx = 1, sy = 1 } = place
    // Only the amount of the scale goes into the sizes; its sign is dealt with as a turn.
    const [fx, fy] = [sx, sy].map(Math.abs)
    // As each shape is its own image from left to right, a negative sx changes nothing, and a
    // negative sy equals half a turn.
    const turned = (place.rotate ?? attrs.rotate) + (sy < 0 ? 180 : 0)
    // A move or a plain scale keeps the stored angle untouched instead of rounding it again.
    const rotate = place.rotate === undefined && sy > 0 ? attrs.rotate : roundDegrees(turned % 360)
    const sizes = fx !== 1 || fy !== 1
    // The factors are worked into the sizes and not stored as a scale, or they would count twice.
    // The radius takes the root of their product, so that a circle's area grows with both: factors
    // 4 and 1 double it. The matrix is asked for only when there is a stored outline to move.
    const next = {
      ...attrs,
      position,
      rotate,
      ...(sizes && {
        horizontalSpace: attrs.horizontalSpace * fx,
        verticalSpace: attrs.verticalSpace * fy,
        radius: attrs.radius * Math.sqrt(fx * fy),
      }),
      ...(!this.isStandard && { pathGraphics: movedPath(this._drawing, attrs.pathGraphics, tf()) }),
    }
    this.replaceAttrs(next as unknown as CustomAttrs, skipChangedKeys)
  }
  override mirror(p1: Point, p2: Point): this {
    super.mirror(p1, p2)
    return this
  }
  override drawingRatioChange(drawingRatio: number): void {
    // A ratio of zero or less is ignored. A valid one may change the pattern, since the content
    // depends on it.
    if (drawingRatio > 0) this.write({ drawingRatio })
  }

  // ----- grips and snaps -----

  /** For dimensions. */
  isMiddleAt(point: Point, way: Point): boolean {
    // Measures how far the centre lies from the point along the given direction; the limit is a
    // length as long as that direction has length 1. With the centre at (0, 0), the point (0, 500)
    // and the direction (1, 0) the result is 0, and the pillar counts as centred.
    return this.isStandard && Math.abs(dot(sub(this.attrs.position, point), way)) < 1e-3
  }
  /**
   * The order is relied on by moveGripPointsAt, which gets nothing but an index. Index 0 is the
   * position; in a rectangle corners and side middles then alternate from the lower left corner,
   * giving 1 to 8.
   */
  override getGripPoints(): GripPoint[] {
    const { attrs } = this
    const { position, shape, radius, rotate } = attrs
    const first = copyPoint(position)
    if (!this.isStandard) return [first]
    if (shape === PillarShape.circle)
      return [first, ...[0, 90, 180, 270].map((angle) => polar(position, radius, toRadian(angle + rotate)))]
    const edges = GeoPillar.explode(attrs).map((edge) => edge.attrs as { start: Point; end: Point })
    if (shape === PillarShape.polygon) return [first, ...edges.map(({ start }) => start)]
    return [first, ...edges.flatMap(({ start, end }) => [start, midPoint(start, end)])]
  }

  /**
   * Shape, size and grip are read from the origin entity, so repeated calls during one drag start
   * from the same state and do not add up.
   */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = (originEntity as DbPillar).attrs
    const grip = (originEntity as DbPillar).getGripPoints()[index]
    // Translating is relative to the present place, hence the difference to this pillar's position
    // and not to the origin's.
    if (index === 0) this.translate(sub(newPos, this.attrs.position))
    else if (!grip) return
    else if (origin.shape === PillarShape.rect) this.dragSide(origin, index, newPos)
    else {
      const { position, rotate } = origin
      const radius = distance(position, newPos)
      // The angle between the old and the new direction of the grip, seen from the centre. A grip
      // dragged from 0 to -90 degrees gives -90, which the next line turns into 270.
      const turn = toDegree(directionAngle(position, newPos) - directionAngle(position, grip))
      // On the centre itself there is no direction and no size, so the pillar stays as it was.
      if (radius > 0) this.write({ position, radius, rotate: roundDegrees(rotate + ((turn + 360) % 360)) })
    }
  }

  /** What lies opposite of the dragged side or corner stays. */
  private dragSide(origin: PillarAttrs, index: number, newPos: Point): void {
    const { position, rotate, horizontalSpace, verticalSpace } = origin
    // Turned back into the pillar's own frame, where the sides run along the axes.
    const { x, y } = rotateVector(sub(newPos, position), -toRadian(rotate))
    // Of the grips, from the lower left corner round.
    const [right, up] = [
      [-1, -1],
      [0, -1],
      [1, -1],
      [1, 0],
      [1, 1],
      [0, 1],
      [-1, 1],
      [-1, 0],
    ][index - 1]
    // From the fixed side to the pointer: a width of 600 with the right side dragged to x = 500
    // gives 300 + 500 = 800. A pointer beyond the fixed side gives a negative value.
    const wide = right ? horizontalSpace / 2 + right * x : horizontalSpace
    const high = up ? verticalSpace / 2 + up * y : verticalSpace
    if (!wide || !high) return
    // The centre moves by half of the change. From 600 to 800 that is 100, so the box from -300 to
    // 300 becomes -300 to 500.
    const offset = { x: (right * (wide - horizontalSpace)) / 2, y: (up * (high - verticalSpace)) / 2 }
    // Dragged across the fixed side the rectangle unfolds beyond it: the right side at x = -500
    // gives a width of -200 and an offset of -400, hence a box from -500 to -300.
    this.write({
      position: add(position, rotateVector(offset, toRadian(rotate))),
      horizontalSpace: Math.abs(wide),
      verticalSpace: Math.abs(high),
    })
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    const found = super.getOsnapPoints(mode, pos, tol, startPos)
    const center = pointsToMinDistRes([this.center()], pos)
    // The centre is offered here at any distance, whereas for the nearest point it has to lie
    // within the tolerance.
    if (mode === OsnapEnum.geoCenter) return [...found, ...center]
    return mode === OsnapEnum.nearest ? [...found, ...center.filter(({ minDist }) => minDist <= tol)] : found
  }

  // ----- its walls -----

  get wallIds(): readonly string[] {
    return this.attrs.wallIds
  }
  protected writeWalls(wallIds: string[]): void {
    this.write({ wallIds })
  }
  addRefWall(wall: DbEntity): void {
    this.addWall(wall.selId)
  }
  removeRefWall({ id, cid }: DbEntity): void {
    // The list may hold a wall under either of its names, so both are taken out.
    for (const name of [id, cid]) if (name) this.replaceWall(name)
  }
  /** Stands where a wall was divided: the first piece ends in it, the second one begins there. */
  connectWalls(wall: HostWall, newWall: HostWall, res: ConnectedItems): void {
    // Has to be read before the first piece is given this pillar as its end. The pillar at the far
    // end now belongs to the second piece.
    const far = this._drawing.getObject(wall.customedProps.endPillarId ?? undefined) as JointPillar | undefined
    if (far) {
      res.initialItems.add(far.attrs)
      far.replaceWall(wall.selId, newWall.selId)
      res.updateItems.add(far)
    }
    for (const one of [wall, newWall]) this.addWall(one.selId)
    wall.addRefEndPillar(this)
    newWall.addRefStartPillar(this)
    // At the new joint each piece has just the other one as its neighbour, on the left as well as
    // on the right.
    linkWall(wall, { endLeftId: newWall.selId, endRightId: newWall.selId })
    linkWall(newWall, { startLeftId: wall.selId, startRightId: wall.selId })
    // The second piece must already carry the end links of the undivided wall. One neighbour may
    // stand on both sides, and the set makes sure that it is handled once.
    const { endLeftId, endRightId } = newWall.customedProps
    for (const id of new Set([endLeftId, endRightId])) {
      const neighbour = this._drawing.getObject(id ?? undefined) as HostWall | undefined
      if (!neighbour) continue
      res.initialItems.add(neighbour.attrs)
      // The neighbour still names the first piece; where it touches the end of the second one,
      // that name is exchanged.
      this.replaceId(newWall, neighbour, wall, newWall.end())
      res.updateItems.add(neighbour)
    }
  }
  /** What a neighbour notes of one wall at a joint goes to the other one. */
  replaceId(newWall: HostWall, partner: HostWall, { selId }: HostWall, joint: Point): void {
    const own = partner.customedProps
    // Only an end that stands at the joint is considered, so a link to the same wall at the
    // partner's other end survives.
    const fields = [
      ...(samePoint(partner.start(), joint) ? (['startLeftId', 'startRightId'] as const) : []),
      ...(samePoint(partner.end(), joint) ? (['endLeftId', 'endRightId'] as const) : []),
    ]
    const found = fields.filter((field) => own[field] === selId)
    if (found.length) linkWall(partner, Object.fromEntries(found.map((field) => [field, newWall.selId])))
  }

  override getRefEntities(models: DbEntity[]): DbEntity[] {
    // Ids that lead to no object are passed over.
    const walls = this.wallIds.flatMap((id) => (this._drawing.getObject(id) as DbEntity | undefined) ?? [])
    return walls.filter((wall) => !wall.isDestroyed() && !models.includes(wall))
  }

  // ----- properties and painter -----

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    // Objects of other kinds have no pillar attributes to copy, so the work of the base class is
    // all they give.
    if (!isDbPillar(baseModel)) return
    const its = baseModel.attrs
    this.write(Object.fromEntries(formattedKeys.map((key) => [key, its[key]])) as Partial<PillarAttrs>)
  }

  protected override ownProperties(): PropertyGroup[] {
    const { shape } = this.attrs
    // Width and depth mean something for rectangles alone, so other shapes do not show them.
    const isRect = this.isStandard && shape === PillarShape.rect
    const items = [
      lengthItem('height', 'arch.pillar.pillarHeight'),
      angleItem('rotate', 'word.turn'),
      ...(isRect
        ? [
            sizeItem('horizontalSpace', 'arch.pillar.horizontalSpace', { reload: true }),
            sizeItem('verticalSpace', 'arch.pillar.verticalSpace', { reload: true }),
          ]
        : []),
      lengthItem('area', 'word.area', { disabled: true }),
      lengthItem('perimeter', 'noun.perimeter', { disabled: true }),
    ]
    return [{ groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    if (key === 'perimeter')
      return this.outline().reduce((sum, edge) => sum + (isDbCurve(edge) ? edge.getLength() : 0), 0)
    if (key !== 'area') return super.getPropertyByKey(key)
    // A temporary hatch measures the outline, so the area is known for unfilled pillars too. The
    // pillar's own frame will do, since moving and turning leave an area as it is.
    const hatch = this._drawing.createTempEntity(ObjectNameEnum.Hatch, pillarHatch(this.ownOutline(), 'SOLID', {}))
    return (hatch as DbEntity & { getArea?(): number }).getArea?.() ?? 0
  }
  override setProperty(key: string, value: unknown): void {
    const isSize = key === 'horizontalSpace' || key === 'verticalSpace'
    // Sizes of zero or less are ignored, and so is text that is no number, because NaN > 0 is
    // false.
    if (!isSize || Number(value) > 0) super.setProperty(key, value)
  }
}

export const isDbPillar = (object: unknown): object is DbPillar => object instanceof DbPillar
