import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Axis, between, type End, otherEnd, positionOn } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { DbBaseConnectionLineEntity, type LineParams } from '../lines/connectionLine.ts'
import { type ConnectionLine, isDevice, isNamed } from '../lines/contacts.ts'
import { type Span, spanAbout } from '../lines/gaps.ts'
import { commonEnd, cornerTriangles, filled } from './corners.ts'
import { followHeights } from './following.ts'
import { isLevel } from './heights.ts'

export interface PipeParams extends LineParams {
  /** The system to which it belongs. */
  type: string
  /** Which of two at one height passes over the other: the greater one. */
  shelter: number
  /** Metres. */
  startElevation?: number
  endElevation?: number
  slope?: number
  drawingRatio?: number
  /** Of a plan, or of a system diagram. */
  modelType?: string
}

const DEFAULT_RATIO = 100
/** Metres, as nobody measures them. */
const NOTHING = 1e-6
const MILLIMETRE = 1e-3
/** On paper, between a pipe that passes over and the interrupted one, to each side. */
const CLEARANCE = 0.5

/**
 * The base of pipes. They lie over and under each other: one that passes below another is drawn interrupted there, and
 * stored whole.
 */
export abstract class DbBaseWaterPipe<P extends PipeParams = PipeParams> extends DbBaseConnectionLineEntity<P> {
  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followHeights, 'runs')
  }

  // ----- what a class gives -----

  /** What is drawn of it without some stretches. */
  protected abstract drawnRecords(hidden: readonly Span[]): TemplateRecord[]
  /** The type of the standpipes that lead from one to another; some kinds have none. */
  get standpipeType(): string | undefined {
    return undefined
  }
  /** What these take over from it. */
  get standpipeSize(): object {
    return {}
  }
  /** In drawing units. */
  getDisplayWidth(): number {
    return 0
  }

  protected override stretchOf(from: Point, to: Point): Partial<P> {
    return { startElevation: this.heightAt(from), endElevation: this.heightAt(to) } as Partial<P>
  }

  // ----- heights -----

  /** What is stored beside level heights is only told: one that has become level had its slope from them. */
  protected override writeProps(props: P): void {
    const former = (this.originAttrs ?? this.attrs).customedProps as P
    const [was, is] = [former, props].map((one) => this.heightsOf(one))
    const isLevelled = was[0] !== was[1] && is[0] === is[1] && props.slope === former.slope
    super.writeProps(isLevelled ? { ...props, slope: 0 } : props)
  }
  heightsOf({ startElevation = 0, endElevation = 0 }: P): readonly [atStart: number, atEnd: number] {
    return [startElevation, endElevation]
  }
  get elevation(): number {
    return this.heightsOf(this.customedProps)[0]
  }
  get endElevation(): number {
    return this.heightsOf(this.customedProps)[1]
  }
  set endElevation(value: number) {
    this.write({ endElevation: value } as Partial<P>)
  }
  heightOfEnd(end: End): number {
    return end === 'start' ? this.elevation : this.endElevation
  }
  setHeight(end: End, height: number): void {
    this.write({ [end === 'start' ? 'startElevation' : 'endElevation']: height } as Partial<P>)
  }
  /** Beyond its ends it is as high as there. */
  heightAt(point: Point): number {
    return this.heightOn((axis) => Math.min(1, Math.max(0, positionOn(axis, point))))
  }
  /** As it falls, also beyond its ends. */
  heightTowards(point: Point): number {
    return this.heightOn((axis) => positionOn(axis, point))
  }
  private heightOn(place: (axis: Axis) => number): number {
    const { elevation, endElevation } = this
    return elevation === endElevation ? elevation : elevation + (endElevation - elevation) * place(this.axis)
  }
  /** Whether two are of one system, and at one height at a place. */
  meets(other: DbBaseWaterPipe, point: Point): boolean {
    const [own, its] = [this, other].map(({ customedProps: { type } }) => type.trim())
    return own === its && isLevel(this.heightAt(point), other.heightAt(point))
  }
  /** Which of two at one height passes over the other, their ranks say. */
  passesOver(other: DbBaseWaterPipe, point: Point): boolean {
    const higher = this.heightAt(point) - other.heightAt(point)
    const rank = this.customedProps.shelter - other.customedProps.shelter
    return (isLevel(higher, 0) && rank ? rank : higher) > NOTHING
  }
  /** Beyond its ends it falls on as before. */
  override getExtendCurve(ends: Point[]): DbEntity {
    const places = ends.filter(Boolean).map((point) => ({ point, height: this.heightTowards(point) }))
    const extended = super.getExtendCurve(ends)
    for (const end of ['start', 'end'] as const) {
      const place = places.find(({ point }) => samePoint(point, this[end], JOINT))
      if (place && place.height !== this.heightOfEnd(end)) this.setHeight(end, place.height)
    }
    return extended
  }
  /** Its nearer end goes on to a point in its line, and it falls on as before. */
  goOnTo(point: Point): void {
    const { axis } = this
    const end = positionOn(axis, point) < 0.5 ? 'start' : 'end'
    const height = this.heightTowards(point)
    this.setByGeoLine(end === 'start' ? between(axis, point, axis.end) : between(axis, axis.start, point))
    this.setHeight(end, height)
  }

  // ----- joints -----

  private endsAt(point: Point): boolean {
    return this.getPoints().some((end) => samePoint(end, point, JOINT))
  }
  /** One that passes over or under is part of the net only where it ends. */
  override canBreakWithOtherLineModel(line: ConnectionLine, point: Point): boolean {
    const other = line as ConnectionLine & DbBaseWaterPipe
    if (!this.meets(other, point)) return false
    return this.customedProps.shelter === other.customedProps.shelter || this.endsAt(point) || other.endsAt(point)
  }
  /** Two of one system at one height look like one, and would be a ring through which water runs twice. */
  override isOneWith(line: ConnectionLine): boolean {
    const other = line as ConnectionLine & DbBaseWaterPipe
    const shared = [...this.getPoints(), ...other.getPoints()].filter((point) =>
      [this, other].every(({ axis }) => axis.getNearest(point).minDist <= JOINT),
    )
    return shared.length > 0 && shared.every((point) => this.meets(other, point))
  }
  /** One that reaches from the far end of the one to that of the other lies where both did. */
  override isAlike(end: End, line: ConnectionLine, itsEnd: End): boolean {
    const other = line as ConnectionLine & DbBaseWaterPipe
    if (this.customedProps.shelter !== other.customedProps.shelter) return false
    const ends = [this.heightOfEnd(otherEnd(end)), other.heightOfEnd(otherEnd(itsEnd))]
    const share = this.axis.getLength() / (this.axis.getLength() + other.axis.getLength())
    const whole = ends[0] + (ends[1] - ends[0]) * share
    return [this.heightOfEnd(end), other.heightOfEnd(itsEnd)].every((one) => Math.abs(one - whole) < MILLIMETRE)
  }
  /** Its axis reaches the far end of the other one already. */
  override takeOver(line: ConnectionLine): void {
    const other = line as ConnectionLine & DbBaseWaterPipe
    const far = other.getPoints().find((point) => samePoint(point, this.start, JOINT))
    if (far) this.setHeight('start', other.heightAt(far))
    else this.setHeight('end', other.heightAt(this.end))
  }

  override shiftEnd(end: End, point: Point, along: ConnectionLine): void {
    const height = (along as ConnectionLine & DbBaseWaterPipe).heightAt(point)
    super.shiftEnd(end, point, along)
    this.setHeight(end, height)
  }

  // ----- what others beside it change in its look -----

  /** How much of a lower pipe it hides, to each side. */
  getDistance(): number {
    return this.getDisplayWidth() / 2 + CLEARANCE * (this.customedProps.drawingRatio || DEFAULT_RATIO)
  }
  /** Where another one passes over it. */
  private coveredBy(other: DbBaseWaterPipe): Point[] {
    return this.axis
      .intersectWith(other.axis)
      .filter((point) => !other.endsAt(point) && !this.endsAt(point) && other.passesOver(this, point))
  }
  /** In a block. */
  private get shownScale(): number {
    return this.axis.getLength() / this.getGeoLine().getLength()
  }
  private corner(other: DbBaseWaterPipe): Point[][] {
    const width = this.getDisplayWidth()
    if (!width || width !== other.getDisplayWidth()) return []
    const shared = this.customedProps.connectIds.some((id) => other.customedProps.connectIds.includes(id))
    const ends = shared ? undefined : commonEnd(this.axis, other.axis)
    return ends && isLevel(this.heightOfEnd(ends[0]), other.heightOfEnd(ends[1]))
      ? cornerTriangles(this.axis, ends[0], other.axis, ends[1], width * this.shownScale)
      : []
  }
  private isPipe(entity: DbEntity): entity is DbBaseWaterPipe {
    return entity.typeName === this.typeName
  }
  override showsBeside(other: DbEntity): boolean {
    if (isDevice(other)) return isNamed(other.lineIds, this) && other.gapOn(this) > 0
    if (!this.isPipe(other) || other === this) return false
    return this.coveredBy(other).length > 0 || this.corner(other).length > 0
  }
  protected override recordsBeside(others: readonly DbEntity[]): TemplateRecord[] | undefined {
    const { axis } = this
    const length = this.getGeoLine().getLength()
    const pipes = others.filter((one) => this.isPipe(one))
    const hidden = pipes.flatMap((pipe) =>
      this.coveredBy(pipe).map((at) => spanAbout(axis, at, 2 * pipe.getDistance(), length)),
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

  override drawingRatioChange(drawingRatio: number): void {
    if (drawingRatio > 0) this.write({ drawingRatio } as Partial<P>)
  }
}
