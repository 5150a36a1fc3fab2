import type { DbEntity, IntersectOptions, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { OsnapKind } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { IntersectionCache } from '#database/entities/base/extend.ts'
import { atOrigin, combined, type Placement } from '#database/entities/block/placement.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { expandBbox, isPointInBbox } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { MatrixRecord, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { add, distance, samePoint } from '#geometry/base/vec.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import { type Axis, between, type End, endPoint, isArc, positionOn, transformedAxis } from '../joints/axis.ts'
import { axisEntity, brokenAxes } from '../joints/axisEdits.ts'
import { JOINT } from '../joints/nearby.ts'
import { DbBaseConnectionLineEntity, type LineParams } from './connectionLine.ts'
import { type ConnectionLine, isDevice, isNamed } from './contacts.ts'
import { commonEnd, cornerTriangles, filled } from './corners.ts'
import { type Span, spanAbout } from './gaps.ts'

export interface PipeParams extends LineParams {
  /** The system to which it belongs. */
  type: string
  /** Which of two at one height passes over the other: the greater one. */
  shelter: number
  /** Metres. */
  startElevation?: number
  endElevation?: number
  drawingRatio?: number
}

const DEFAULT_RATIO = 100
const SAME_HEIGHT = 1e-6
/** On paper, between a pipe that passes over and the interrupted one, to each side. */
const CLEARANCE = 0.5

const isLevel = (a: number, b: number) => Math.abs(a - b) < SAME_HEIGHT

/**
 * The base of pipes. They lie over and under each other: one that passes below another is drawn interrupted there, and
 * stored whole.
 */
export abstract class DbBaseWaterPipe<P extends PipeParams = PipeParams> extends DbBaseConnectionLineEntity<P> {
  // ----- what a class gives -----

  protected abstract curveOf(props: P): Axis
  /** The parameters of the same pipe along another curve. */
  protected abstract alongCurve(props: P, axis: Axis): P
  /** What is drawn of it without some stretches. */
  protected abstract drawnRecords(hidden: readonly Span[]): TemplateRecord[]
  /** In drawing units. */
  getDisplayWidth(): number {
    return 0
  }
  /** What belongs to a part of the pipe. */
  protected stretchOf(from: Point, to: Point): Partial<P> {
    return { startElevation: this.heightAt(from), endElevation: this.heightAt(to) } as Partial<P>
  }
  protected movedBy(props: P, tf: MatrixRecord): P {
    return this.alongCurve(props, transformedAxis(this.curveOf(props), tf))
  }

  // ----- where it runs -----

  getGeoLine(): Axis {
    return this.curveOf(this.customedProps)
  }
  setByGeoLine(axis: Axis): void {
    this.writeProps(this.alongCurve(this.customedProps, axis))
  }
  get formerAxis(): Axis | undefined {
    const former = this.originAttrs?.customedProps
    return former && this.curveOf(former)
  }
  protected writeProps(customedProps: P): void {
    this.replaceAttrs({ ...this.attrs, customedProps })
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
  /** A round pipe keeps its radius. */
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

  // ----- heights -----

  get elevation(): number {
    return this.customedProps.startElevation ?? 0
  }
  get endElevation(): number {
    return this.customedProps.endElevation ?? 0
  }
  set endElevation(value: number) {
    this.write({ endElevation: value } as Partial<P>)
  }
  heightAt(point: Point): number {
    const { elevation, endElevation } = this
    if (elevation === endElevation) return elevation
    const at = Math.min(1, Math.max(0, positionOn(this.axis, point)))
    return elevation + (endElevation - elevation) * at
  }
  passesOver(other: DbBaseWaterPipe): boolean {
    const [own, its] = [this.elevation, other.elevation]
    return own > its || (own === its && this.customedProps.shelter > other.customedProps.shelter)
  }

  // ----- joints -----

  private endsAt(point: Point): boolean {
    return this.getPoints().some((end) => samePoint(end, point, JOINT))
  }
  /** One that passes over or under is part of the net only where it ends. */
  override canBreakWithOtherLineModel(line: ConnectionLine, point: Point): boolean {
    const other = line as ConnectionLine & DbBaseWaterPipe
    const [own, its] = [this.customedProps, other.customedProps]
    if (own.type.trim() !== its.type.trim()) return false
    if (!isLevel(this.elevation, other.elevation) && !isLevel(this.heightAt(point), other.heightAt(point))) return false
    return own.shelter === its.shelter || this.endsAt(point) || other.endsAt(point)
  }
  override isAlike(end: End, line: ConnectionLine, itsEnd: End): boolean {
    const other = line as ConnectionLine & DbBaseWaterPipe
    const fall = (pipe: DbBaseWaterPipe) => (pipe.endElevation - pipe.elevation) / pipe.axis.getLength()
    const sameFall = end === itsEnd ? -fall(other) : fall(other)
    const joint = endPoint(this.axis, end)
    return (
      this.customedProps.shelter === other.customedProps.shelter &&
      isLevel(this.heightAt(joint), other.heightAt(joint)) &&
      isLevel(fall(this), sameFall)
    )
  }
  override keepStretch(from: Point, to: Point): void {
    this.write(this.stretchOf(from, to))
  }
  /** Its axis reaches the far end of the other one already. */
  override takeOver(line: ConnectionLine): void {
    const other = line as ConnectionLine & DbBaseWaterPipe
    const far = other.getPoints().find((point) => samePoint(point, this.start, JOINT))
    if (far) this.write({ startElevation: other.heightAt(far) } as Partial<P>)
    else this.write({ endElevation: other.heightAt(this.end) } as Partial<P>)
  }

  // ----- what others beside it change in its look -----

  /** How much of a lower pipe it hides, to each side. */
  getDistance(): number {
    return this.getDisplayWidth() / 2 + CLEARANCE * (this.customedProps.drawingRatio || DEFAULT_RATIO)
  }
  private crossings(other: DbBaseWaterPipe): Point[] {
    return this.axis.intersectWith(other.axis).filter((point) => !other.endsAt(point) && !this.endsAt(point))
  }
  /** In a block. */
  private get shownScale(): number {
    return this.axis.getLength() / this.getGeoLine().getLength()
  }
  private corner(other: DbBaseWaterPipe): Point[][] {
    const width = this.getDisplayWidth()
    if (!width || width !== other.getDisplayWidth() || !isLevel(this.elevation, other.elevation)) return []
    const shared = this.customedProps.connectIds.some((id) => other.customedProps.connectIds.includes(id))
    const ends = shared ? undefined : commonEnd(this.axis, other.axis)
    return ends ? cornerTriangles(this.axis, ends[0], other.axis, ends[1], width * this.shownScale) : []
  }
  private isPipe(entity: DbEntity): entity is DbBaseWaterPipe {
    return entity.typeName === this.typeName
  }
  override showsBeside(other: DbEntity): boolean {
    if (isDevice(other)) return isNamed(other.lineIds, this) && other.gapOn(this) > 0
    if (!this.isPipe(other) || other === this) return false
    return other.passesOver(this) ? this.crossings(other).length > 0 : this.corner(other).length > 0
  }
  protected override recordsBeside(others: readonly DbEntity[]): TemplateRecord[] | undefined {
    const { axis } = this
    const length = this.getGeoLine().getLength()
    const pipes = others.filter((one) => this.isPipe(one))
    const hidden = pipes.flatMap((pipe) =>
      pipe.passesOver(this)
        ? this.crossings(pipe).map((at) => spanAbout(axis, at, 2 * pipe.getDistance(), length))
        : [],
    )
    for (const device of others)
      if (isDevice(device)) hidden.push(spanAbout(axis, device.position, device.gapOn(this), length))
    // Where three or more end there is no notch.
    const corners = this.getPoints().flatMap((joint) => {
      const ending = pipes.filter((pipe) => pipe.endsAt(joint))
      return ending.length === 1 ? this.corner(ending[0]) : []
    })
    if (!hidden.length && !corners.length) return undefined
    return [
      ...this.drawnRecords(hidden),
      ...(corners.length ? [filled(corners.map((loop) => loop.map((point) => this.toOwnFrame(point))))] : []),
    ]
  }
  override buildTemplateEntitiesAttributes(_props: P): TemplateRecord[] {
    return this.drawnRecords([])
  }

  // ----- moving -----

  protected override writePlacement(_: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean): void {
    const whole = combined(tf(), this.getTransformMatrix())
    const customedProps = this.movedBy(this.customedProps, whole)
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }
  override drawingRatioChange(drawingRatio: number): void {
    if (drawingRatio > 0) this.write({ drawingRatio } as Partial<P>)
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getPoints().flatMap((point, i) =>
      !rect || GeoPoint.isPointInRect(point, rect) ? [{ index: i + 1, point }] : [],
    )
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    const { axis } = originEntity as unknown as DbBaseWaterPipe
    const indexes = new Set(points.map(({ index }) => index))
    if (indexes.size === 2) this.translate(offset)
    else if (indexes.has(1)) this.moveEnd('start', add(axis.start, offset))
    else if (indexes.has(2)) this.moveEnd('end', add(axis.end, offset))
  }

  // ----- hits and snaps: those of the whole pipe -----

  private get curve(): DbEntity {
    return axisEntity(this, this.axis)
  }
  isPtOnCurve(point: Point): boolean {
    return this.axis.isPtOn(point)
  }
  override getNearest(point: Point, tol: number): SnapResult | undefined {
    const found = this.axis.getNearest(point)
    return found.minDist <= tol ? found : undefined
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

  // ----- cutting, extending, offset -----

  /** The pipe along another curve, on its own: what stands on it finds its piece at the commit. */
  protected pieceProps(axis: Axis): P {
    const stretch = this.stretchOf(axis.start, axis.end)
    return this.alongCurve({ ...this.customedProps, ...stretch, connectIds: [] }, axis)
  }
  protected withProps(customedProps: P): this {
    const copy = this.clone()
    copy.replaceAttrs({ ...copy.attrs, ...atOrigin(), customedProps })
    return copy
  }

  override getEndPoints(): Point[] {
    return this.axis.getEndPoints()
  }
  override getBreakCurves(pos1: Point, pos2: Point): DbEntity[] {
    return brokenAxes(this.axis, pos1, pos2).map((axis) => this.withProps(this.pieceProps(axis)))
  }
  /** What stands on it is no edge at which it is cut. */
  getTrimTwoPoints(pos: Point, meetings: readonly Point[], quickMode = false): Point[] | undefined {
    const standing = this.getDevices().filter(({ isParting }) => !isParting)
    const boxes = standing.map((device) => expandBbox(device.bbox(), JOINT))
    const edges = meetings.filter((point) => !boxes.some((box) => isPointInBbox(box, point)))
    return this.axis.getTrimTwoPoints(this.axis.getNearest(pos).snapPos, edges, quickMode)
  }
  override createTrimPreviewEntity([from, to]: Point[]): DbEntity | undefined {
    return from && to && this.withProps(this.pieceProps(between(this.axis, from, to)))
  }
  override getTrimResult(spans: (Point | Point[])[]): EntityDescription[] {
    return this.axis.getTrimResult(spans).map(({ attrs }) => {
      const axis = isArc(this.axis) ? GeoArc.toGeo(attrs as never) : GeoLine.toGeo(attrs as never)
      return { type: this.typeName, attrs: { customedProps: this.pieceProps(axis) } } as unknown as EntityDescription
    })
  }
  override getExtendTwoPoints(
    picks: Point[],
    models?: DbEntity[],
    cache?: IntersectionCache,
    extend?: boolean,
  ): Point[] {
    return this.curve.getExtendTwoPoints(picks, models, cache, extend)
  }
  /** In the direction that the pipe had. */
  override getExtendCurve([first, second]: Point[]): DbEntity {
    if (!first || !second) return this
    const { axis } = this
    const isKept =
      distance(first, axis.start) + distance(second, axis.end) <=
      distance(first, axis.end) + distance(second, axis.start)
    this.setByGeoLine(isKept ? between(axis, first, second) : between(axis, second, first))
    return this
  }
  override getOffsetCurves(offset: number, point?: Point): DbEntity[] {
    const [moved] = this.curve.getOffsetCurves?.(offset, point) ?? []
    const axis = moved?.toGeo() as Axis | undefined
    return axis ? [this.withProps(this.alongCurve({ ...this.customedProps, connectIds: [] }, axis))] : []
  }
}
