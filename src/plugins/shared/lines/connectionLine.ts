import type { DbEntity, IntersectOptions, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { OsnapKind } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { entityOf } from '#database/entities/block/nestedRecords.ts'
import { atOrigin, combined, isIdentity, type Placement } from '#database/entities/block/placement.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { directionAngle, toDegree } from '#geometry/base/angle.ts'
import { boxesMeet, expandBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import { type Axis, between, type End, isArc, transformedAxis } from '../joints/axis.ts'
import { DbAxisLine } from '../joints/axisLine.ts'
import { JOINT } from '../joints/nearby.ts'
import { besides, type Neighbour, redrawNeighbours, type Watcher, watch } from './beside.ts'
import { type ConnectionLine, type Device, isDevice, isNamed, linked } from './contacts.ts'
import { followLines } from './relations.ts'

export interface LineParams {
  /** What sits on it. */
  connectIds: string[]
}

/** Where a line was and where it is now are looked through as one place, unless they lie further apart. */
const NEAR = 10_000

/**
 * The base of what runs straight or round from one joint to the next and carries devices: pipes, ducts, trays, beams. All
 * of them are divided, joined and tied to their devices by one pass before each commit.
 */
export abstract class DbBaseConnectionLineEntity<P extends LineParams = LineParams & Record<string, any>>
  extends DbAxisLine<P>
  implements ConnectionLine, Neighbour, Watcher
{
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.connectIds[]', lone: 'drop' }]

  declare watchers?: Set<Watcher>
  declare seenAs?: object | null
  get isNeighbour(): true {
    return true
  }
  get joinsOthers(): true {
    return true
  }

  override onInitialized(): void {
    this._drawing.followers.add(followLines, 'joints')
    redrawNeighbours(this)
  }

  // ----- what a class gives, besides its curve -----

  abstract get jointKeys(): readonly string[]

  /** What belongs to a part of the line. */
  protected stretchOf(_from: Point, _to: Point): Partial<P> {
    return {}
  }
  protected movedBy(props: P, tf: MatrixRecord): P {
    return this.alongCurve(props, transformedAxis(this.curveOf(props), tf))
  }

  isMyDevice(_entity: DbEntity): boolean {
    return true
  }
  canBreakWithOtherLineModel(_other: ConnectionLine, _point: Point): boolean {
    return false
  }
  isOneWith(_other: ConnectionLine): boolean {
    return false
  }
  isAlike(_end: End, _other: ConnectionLine, _itsEnd: End): boolean {
    return false
  }
  keepStretch(from: Point, to: Point): void {
    this.write(this.stretchOf(from, to))
  }
  takeOver(_other: ConnectionLine): void {}
  shiftEnd(end: End, point: Point, _along: ConnectionLine): void {
    const { axis } = this
    this.setByGeoLine(end === 'start' ? between(axis, point, axis.end) : between(axis, axis.start, point))
  }

  // ----- where it runs -----

  getGeoLine(): Axis {
    return this.curveOf(this.customedProps)
  }
  get formerAxis(): Axis | undefined {
    const former = this.originAttrs?.customedProps
    return former && this.curveOf(former)
  }
  get start(): Point {
    return this.axis.start
  }
  set start(point: Point) {
    this.moveEnd('start', point)
  }
  get end(): Point {
    return this.axis.end
  }
  set end(point: Point) {
    this.moveEnd('end', point)
  }
  getPoints(): Point[] {
    return [this.start, this.end]
  }
  /** A round one keeps its radius. */
  protected moveEnd(end: End, point: Point): void {
    const { axis } = this
    const [start, stop] = end === 'start' ? [point, axis.end] : [axis.start, point]
    if (samePoint(start, stop)) return
    const { radius = 0, isLargeArc, isSweep } = axis as Partial<GeoArc>
    const moved = isArc(axis)
      ? new GeoArc(start, stop, radius, Boolean(isLargeArc), Boolean(isSweep))
      : new GeoLine(start, stop)
    this.setByGeoLine(moved)
  }

  /** It begins at its start, and runs in its direction. */
  protected override get ownPlace() {
    const { axis } = this
    return { point: axis.start, rotate: isArc(axis) ? undefined : toDegree(directionAngle(axis.start, axis.end)) }
  }

  get geoLine(): Axis {
    return this.getGeoLine()
  }
  /** From the parameters alone: what is drawn may depend on neighbours that aren't loaded yet. */
  override calculateBbox(): Bbox {
    return this.axis.getBbox()
  }
  override takePlacement(): void {
    if (!isIdentity(this.getTransformMatrix())) this.writePlacement(this.attrs, () => new Matrix())
  }

  // ----- what it shows of others beside it -----

  showsBeside(_other: DbEntity): boolean {
    return false
  }
  /** How far from its axis others may be that change what it shows. */
  protected get sight(): number {
    return JOINT
  }
  /** What is drawn because of them, in place of what is stored; nothing when that is the same. */
  protected recordsBeside(
    _others: readonly DbEntity[],
    _stored: () => readonly DbEntity[],
  ): TemplateRecord[] | undefined {
    return undefined
  }
  forgetNeighbours(): void {
    this.setCache('beside', null)
    this.clearEntities()
  }
  protected override blockContent(): DbEntity[] {
    if (this.status !== 'normal') return super.blockContent()
    const known = this.getCache<{ content?: DbEntity[] }>('beside')
    if (known) return known.content ?? super.blockContent()
    const others = watch(this, expandBbox(this.axis.getBbox(), this.sight))
    const records = others.length ? this.recordsBeside(others, () => super.blockContent()) : undefined
    const parent_id = this.definition?.selId
    const content = records?.flatMap((record) => entityOf(this._drawing, { ...record, parent_id }, 'temp') ?? [])
    // Nobody tells when something changes in a block or on a sheet.
    if (this.parent === this._drawing) this.setCache('beside', { content })
    return content ?? super.blockContent()
  }

  // ----- devices -----

  /**
   * Also those that name the line and are missing in its list, since two people may have written it at once, and those
   * on a stretch that this step has taken away.
   */
  getDevices(): Device[] {
    const devicesOf = (ids: readonly string[] = []) =>
      ids.flatMap((id) => {
        const found = linked(this, id)
        return isDevice(found) ? found : []
      })
    const listed = devicesOf(this.customedProps.connectIds)
    // A label stands beside its line.
    const former: Device[] = devicesOf(this.originAttrs?.customedProps?.connectIds)
    const places = [this.axis, this.formerAxis ?? this.axis].map((axis) => axis.getBbox())
    const isNear = boxesMeet(expandBbox(places[0], NEAR), places[1])
    const beside = (isNear ? [mergeBboxArray(places)] : places).flatMap((box) => besides(this, expandBbox(box, JOINT)))
    const naming = [...former, ...beside].filter(
      (one): one is Device & DbEntity => isDevice(one) && isNamed(one.lineIds, this),
    )
    return [...new Set([...listed, ...naming])].filter((one) => !one.isDestroyed())
  }
  setDevices(devices: readonly Device[]): void {
    const connectIds = devices.map(({ selId }) => selId)
    const before = this.customedProps.connectIds
    if (connectIds.length !== before.length || connectIds.some((id) => !before.includes(id)))
      this.write({ connectIds } as Partial<P>)
  }

  /** What is dragged by a grip finds its place at the commit. What stands on other lines as well stays with them. */
  override getPassiveModels(source?: string): DbEntity[] {
    if (source === 'cloneCmd' || source === 'moveVertexCmd') return []
    return this.getDevices().filter((device) => {
      const isOwn = isNamed(device.lineIds, this) && device.parentId === this.parentId
      return isOwn && (device.lineIds.length === 1 || !device.isLikePillar())
    })
  }

  // ----- moving -----

  protected override writePlacement(_: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean): void {
    const whole = combined(tf(), this.getTransformMatrix())
    const customedProps = this.movedBy(this.customedProps, whole)
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getPoints().flatMap((point, i) =>
      !rect || GeoPoint.isPointInRect(point, rect) ? [{ index: i + 1, point }] : [],
    )
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    const { axis } = originEntity as unknown as DbBaseConnectionLineEntity
    const indexes = new Set(points.map(({ index }) => index))
    if (indexes.size === 2) this.translate(offset)
    else if (indexes.has(1)) this.moveEnd('start', add(axis.start, offset))
    else if (indexes.has(2)) this.moveEnd('end', add(axis.end, offset))
  }

  // ----- hits and snaps: those of the whole line -----

  isPtOnCurve(point: Point): boolean {
    return this.axis.isPtOn(point)
  }
  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    return this.curve.intersectWith(other, options)
  }
  override getHatchGeoObject(): CurveRecord[] {
    return this.locked || !this.display ? [] : [{ id: this.selId, geo: this.axis }]
  }
  override getOsnapPoints(
    mode: OsnapKind,
    pos: Point,
    tol: number,
    startPos?: Point,
    options?: Record<string, unknown>,
  ): OsnapPoint[] {
    return this.curve.getOsnapPoints(mode, pos, tol, startPos, options)
  }

  /** A piece that was cut when something was put there lies on top of that, and is not meant. */
  givesWayTo(other: DbEntity): boolean {
    return isDevice(other) && isNamed(other.lineIds, this)
  }

  // ----- cutting -----

  protected get freeProps(): P {
    return { ...this.customedProps, connectIds: [] }
  }
  protected override pieceProps(axis: Axis): P {
    return this.alongCurve({ ...this.freeProps, ...this.stretchOf(axis.start, axis.end) }, axis)
  }
  /** What stands on it is no edge at which it is cut. */
  override getMarks(): DbEntity[] {
    return this.getDevices().filter(({ isParting }) => !isParting)
  }
}
