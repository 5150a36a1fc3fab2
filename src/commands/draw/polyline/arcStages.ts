/*
 * Gives the next segment of a polyline as an arc. The plain way runs tangent to what came before
 * and needs only an end point; the others first take one value, such as a second point, a centre
 * or an angle, and then the end. The first answer is kept on the stage object until the end point
 * is read. Geometry helpers turn both into an arc record, which becomes the previewed segment and,
 * once accepted, the one the owning jig adds.
 */
import {
  changeArcD,
  getArcByThreePoint,
  getArcBySCE,
  getArcBySEA,
  getArcBySED,
  getArcBySER,
} from '#geometry/arc/arcRecords.ts'
import type { ArcRecord, Point } from '#geometry/base/types.ts'
import { distance, polar, samePoint } from '#geometry/base/vec.ts'
import type { PolylineJig } from './polylineJig.ts'
import { PolylineChildStage } from './stages.ts'

/** An arc that goes on in the direction of the segment before it. */
export class PolylineChildStageArc extends PolylineChildStage {
  /**
   * The base class also reads loopStage on an empty Enter: only when it is set does Enter end the
   * polyline.
   */
  override onPrepare(): void {
    this.loopStage = true
  }

  override onStartStage(): void {
    // One segment is enough to close here, because an arc back to its start can still enclose an
    // area.
    const close = { intlId: 'cmd.close', abbreviation: 'CL', handle: () => this.closePolylineItem() }
    this.ask('noun.point.endPos', [
      this.way('angle', 'word.angle', 'A'),
      this.way('center', 'cmd.polyline.center', 'CE'),
      ...(this.originCount ? [close] : []),
      this.way('direction', 'word.direction', 'D'),
      this.way('half', 'cmd.polyline.halfWidth', 'H'),
      this.way('line', 'cmd.polyline.line', 'L'),
      this.way('radius', 'word.radius', 'R'),
      this.way('3p', 'cmd.polyline.secondPoint', 'S'),
      ...this.undoKeyword,
      this.way('full', 'word.width', 'W'),
    ])
  }

  override onUpdate(): void {
    const { startPos } = this
    const point = this.acquirePoint(startPos)?.point
    // A pointer on the start clears the preview and with it lastData, so that clicking there is
    // refused.
    if (point && startPos) this.updatePreview(samePoint(point, startPos) ? undefined : this.tangentTo(point))
  }

  /** Straight ahead there is no arc. */
  private tangentTo(point: Point) {
    const start = this.startPos as Point
    const step = changeArcD(start, point, this.ownerJig.arcDirectPoints, this.isReverseSweep)
    // Without an arc or a radius the segment becomes a straight line. After a line from (0,0) to
    // (100,0), an end at (100,60) gives half a circle of radius 30.
    if (step.type !== 'arc' || step.radius === undefined) return this.lineTo(point)
    const { radius, isBigCircle: isLargeArc, isClockwise: isSweep } = step
    return this.arc({ start: { ...start }, end: { ...point }, radius, isLargeArc, isSweep })
  }

  /** The last side is round as well. */
  override closePolylineItem(): void {
    const [first] = this.originDataArray
    if (!first) return
    const item = this.tangentTo(first.startPoint)
    // A closing side without length is left out, as when the last segment already ends at the
    // first point. The push comes before the super call, which hands the polyline over for
    // closing.
    if (item && !samePoint(item.startPoint, item.endPoint)) this.ownerJig.data.dataArray.push(item)
    super.closePolylineItem()
  }
}

/** An arc is given by something on the way, and then by its end. */
const END = 1

/** An arc through a second point. */
export class PolylineChildStageArc3P extends PolylineChildStage {
  private middle?: Point

  override onPrepare(): void {
    // Two stages, 0 for the second point and 1 for the end.
    this.maxStage = END + 1
  }

  override onStartStage(stage: number): void {
    if (stage !== END && this.startPos) {
      const { x, y } = this.startPos
      this.ownerJig.arcDirectPoints = [
        { x, y },
        { x: x + 2, y },
      ]
    }
    this.ask(stage === END ? 'cmd.arc.endPointOf' : 'cmd.arc.secondPointOf')
  }

  override onUpdate(stage: number): void {
    const { startPos } = this
    const point = this.acquirePoint(startPos)?.point
    const isAway = point && startPos && !samePoint(point, startPos)
    if (stage !== END) {
      // On the start point middle becomes undefined, which blocks the step to the end. Otherwise a
      // straight line to it serves as the preview, since an arc needs the third point as well.
      this.middle = isAway ? point : undefined
      this.updatePreview(this.middle && this.lineTo(this.middle))
    } else if (isAway && this.middle)
      this.updatePreview(this.arc(getArcByThreePoint(startPos, this.middle, point, this.isReverseSweep)))
    else this.resetPreview()
  }

  override canMoveToNextStage(stage: number): boolean {
    // The first stage depends on middle alone, while the last one needs a finished segment, which
    // the base class checks.
    return stage === END ? super.canMoveToNextStage(stage) : this.middle !== undefined || this.refuse()
  }
}

/**
 * The kind decides the type of value: a point for "point", a number for the others. The casts in
 * the build functions rely on that match.
 */
interface ArcWay {
  /** What is asked before the end point. */
  ask: string
  kind: 'point' | 'distance' | 'angle' | 'direction'
  /**
   * The reverse flag is the side chosen with Ctrl; null means that no arc fits the values.
   */
  build(start: Point, value: Point | number, end: Point, reverse: boolean): ArcRecord | null
}

/** What pointer and keyboard say, from the start of the arc. */
const readers: Readonly<Record<ArcWay['kind'], (jig: PolylineJig, start: Point) => Point | number | undefined>> = {
  point: (jig, start) => jig.acquirePoint(start)?.point,
  distance: (jig, start) => jig.acquireDistance(start)?.distance,
  angle: (jig, start) => jig.acquireAngle(start)?.amount,
  direction: (jig, start) => jig.acquireAngle(start)?.turn,
}

const ways = {
  angle: {
    ask: 'cmd.arc.includedAngle',
    kind: 'angle',
    // A negative angle turns the arc to its other side, and so does reverse, so both together
    // cancel out: -1 gives true without reverse and false with it.
    build: (start, value, end, reverse) => getArcBySEA(start, end, value as number, reverse !== (value as number) < 0),
  },
  center: {
    ask: 'cmd.arc.centerOf',
    kind: 'point',
    build: (start, value, end, reverse) => getArcBySCE(start, value as Point, end, reverse),
  },
  direction: {
    ask: 'cmd.arc.directionOf',
    kind: 'direction',
    // The helper takes a point for the direction, so the angle is laid off from the start. The
    // distance between the ends serves as its length and can't be zero, as onUpdate has ruled out
    // an end on the start.
    build: (start, value, end, reverse) =>
      getArcBySED(start, end, polar(start, distance(start, end), value as number), reverse),
  },
  radius: {
    ask: 'cmd.arc.radiusOf',
    kind: 'distance',
    // A circle that is too small can't reach both ends.
    build: (start, value, end, reverse) =>
      2 * Math.abs(value as number) < distance(start, end) ? null : getArcBySER(start, end, value as number, reverse),
  },
} satisfies Record<string, ArcWay>

/** An arc from one value and its end point. */
abstract class PolylineChildStageArcBy extends PolylineChildStage {
  protected abstract readonly construction: ArcWay
  private value?: Point | number

  override onPrepare(): void {
    this.maxStage = END + 1
  }

  override onStartStage(stage: number): void {
    this.ask(stage === END ? 'cmd.arc.endPointOf' : this.construction.ask)
  }

  override onUpdate(stage: number): void {
    const { startPos, construction, ownerJig: jig } = this
    if (!startPos) return
    if (stage !== END) {
      // Overwritten on every update of the first stage, also with undefined when nothing could be
      // read.
      this.value = readers[construction.kind](jig, startPos)
      return
    }
    const end = this.acquirePoint(startPos)?.point
    // The comparison with undefined matters, because 0 is a valid direction and would fail a plain
    // truth test.
    const isKnown = end && this.value !== undefined && !samePoint(end, startPos)
    const arc = isKnown && construction.build(startPos, this.value as Point | number, end, this.isReverseSweep)
    // When build returns null, the preview and lastData are cleared and the end is refused. A
    // radius of 40 with ends 100 apart does this, as 2 * 40 is less than 100.
    this.updatePreview(arc ? this.arc(arc) : undefined)
  }

  override canMoveToNextStage(stage: number): boolean {
    const { value, startPos } = this
    if (stage === END) return super.canMoveToNextStage(stage)
    // A point has to differ from the start, and a number must be neither 0 nor NaN. The next line
    // makes the exception for direction 0, which is as good as any other angle.
    const isUseful = typeof value === 'object' ? !startPos || !samePoint(value, startPos) : Boolean(value)
    return isUseful || (value === 0 && this.construction.kind === 'direction') || this.refuse()
  }
}

export class PolylineChildStageArcAngle extends PolylineChildStageArcBy {
  protected readonly construction = ways.angle
}
export class PolylineChildStageArcCenter extends PolylineChildStageArcBy {
  protected readonly construction = ways.center
}
export class PolylineChildStageArcDirection extends PolylineChildStageArcBy {
  protected readonly construction = ways.direction
}
export class PolylineChildStageArcRadius extends PolylineChildStageArcBy {
  protected readonly construction = ways.radius
}
