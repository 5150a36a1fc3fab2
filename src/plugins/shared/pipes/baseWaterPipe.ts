import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type End, endPoint, positionOn } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import { DbBaseConnectionLineEntity, type LineParams } from '../lines/connectionLine.ts'
import { type ConnectionLine, isDevice, isNamed } from '../lines/contacts.ts'
import { type Span, spanAbout } from '../lines/gaps.ts'
import { commonEnd, cornerTriangles, filled } from './corners.ts'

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

  /** What is drawn of it without some stretches. */
  protected abstract drawnRecords(hidden: readonly Span[]): TemplateRecord[]
  /** In drawing units. */
  getDisplayWidth(): number {
    return 0
  }

  protected override stretchOf(from: Point, to: Point): Partial<P> {
    return { startElevation: this.heightAt(from), endElevation: this.heightAt(to) } as Partial<P>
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
  protected setHeight(end: End, height: number): void {
    this.write({ [end === 'start' ? 'startElevation' : 'endElevation']: height } as Partial<P>)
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
    if (!isLevel(this.heightAt(point), other.heightAt(point))) return false
    return own.shelter === its.shelter || this.endsAt(point) || other.endsAt(point)
  }
  /** Two of one system at one height look like one, and would be a ring through which water runs twice. */
  override isOneWith(line: ConnectionLine): boolean {
    const other = line as ConnectionLine & DbBaseWaterPipe
    if (this.customedProps.type.trim() !== other.customedProps.type.trim()) return false
    if (this.elevation === this.endElevation && other.elevation === other.endElevation)
      return isLevel(this.elevation, other.elevation)
    const shared = [...this.getPoints(), ...other.getPoints()].filter((point) =>
      [this, other].every(({ axis }) => axis.getNearest(point).minDist <= JOINT),
    )
    return shared.every((point) => isLevel(this.heightAt(point), other.heightAt(point)))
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

  override drawingRatioChange(drawingRatio: number): void {
    if (drawingRatio > 0) this.write({ drawingRatio } as Partial<P>)
  }
}
