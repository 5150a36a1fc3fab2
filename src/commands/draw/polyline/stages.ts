/*
 * Holds what the ways of giving a polyline segment have in common, and the straight and width ways
 * themselves. On each update a stage turns the input into a segment and passes it to
 * updatePreview, which both shows it and keeps it as lastData. The owning jig adds lastData when
 * the stage ends, so what is seen is what gets stored. Segments, widths and start point belong to
 * the jig and survive a change of stage; a stage holds only its unfinished answers.
 */
import type { ArcRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseChildStage } from '../../framework/stages/loopStage.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import type { LineWidth, PolylineJig } from './polylineJig.ts'

/** One way of giving the next segment. */
export abstract class PolylineChildStage extends BaseChildStage<PolylineJig> {
  /** The segment as it would be now. */
  declare lastData?: PolylineItem
  /**
   * Flipped by the jig on Ctrl. It belongs to this stage object, so another stage starts with
   * false again.
   */
  isReverseSweep = false

  get originLineWidth(): LineWidth {
    return this.ownerJig.lineWidth
  }
  /**
   * This is the jig's own array and not a copy, so it shows each segment added or undone.
   */
  get originDataArray(): readonly PolylineItem[] {
    return this.ownerJig.data.dataArray
  }
  get originCount(): number {
    return this.originDataArray.length
  }

  /**
   * Needs startPos to be set. Both points are copied, so the segment shares no point object with
   * the start or the input.
   */
  protected lineTo(endPoint: Point): PolylineItem {
    const [startWidth, endWidth] = this.originLineWidth
    return {
      type: 'line',
      startPoint: { ...(this.startPos as Point) },
      endPoint: { ...endPoint },
      startWidth,
      endWidth,
    }
  }
  protected arc({ start, end, radius, isLargeArc, isSweep }: ArcRecord): PolylineItem | undefined {
    // An infinite or NaN radius describes no arc that could be drawn, so there is no segment.
    if (!Number.isFinite(radius)) return undefined
    const [startWidth, endWidth] = this.originLineWidth
    return { type: 'arc', startPoint: start, endPoint: end, radius, isLargeArc, isSweep, startWidth, endWidth }
  }

  updatePreview(item?: PolylineItem): void {
    // Without an item lastData is cleared too, which makes canMoveToNextStage refuse the last
    // step.
    this.lastData = item
    this.ownerJig.showItems(item)
  }
  resetPreview(): void {
    this.updatePreview()
  }
  closePolylineItem(): void {
    // Without a segment there is nothing to close, and the call has no effect.
    if (this.originCount) this.events.onClosePolyline?.()
  }
  ownerJigUndo(): void {
    this.ownerJig.undo()
  }

  /** Leads to another way of giving the segment. */
  protected way(type: string, intlId: string, abbreviation: string): Keyword {
    // For "line" and "arc" the jig also remembers the type as the one to which the ways for a
    // single segment return.
    return { intlId, abbreviation, handle: () => this.ownerJig.changeStage(type) }
  }
  protected get undoKeyword(): Keyword[] {
    return this.originCount ? [{ intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.ownerJigUndo() }] : []
  }

  protected ask(what: string, keywords: Keyword[] = []): void {
    this.ownerJig.setUserInputControls({ DrawAcquireInputLine: false })
    const id = keywords.length ? 'cmd.specify.AorB' : 'cmd.specify.A'
    this.setMessage(this.ownerJig.text(id, { A: what, B: '[]' }), keywords)
  }

  override canMoveToNextStage(stage: number): boolean {
    // Only the last stage must have a segment. With maxStage 2, stage 0 passes at once and stage 1
    // needs one whose ends differ.
    if (stage < this.maxStage - 1) return true
    const { lastData } = this
    return (lastData && !samePoint(lastData.startPoint, lastData.endPoint)) || this.refuse()
  }
  /** Who gives a point from which nothing comes hears of it. */
  protected refuse(): false {
    this.ownerJig.setHint(this.ownerJig.text('tips.draw.impossible'))
    return false
  }

  /** Only the two plain ways let Enter end the polyline. */
  override onEnterEmpty(): void {
    if (this.loopStage) this.ownerJig.end(this.ownerJig.data)
  }
}

/** Straight to the next point. */
export class PolylineChildStageLine extends PolylineChildStage {
  override onPrepare(): void {
    this.loopStage = true
  }

  override onStartStage(): void {
    // Closing is offered from two segments on, since a straight side back over a single line would
    // only cover it again.
    const close = { intlId: 'cmd.close', abbreviation: 'C', handle: () => this.closePolylineItem() }
    this.ask('noun.point.next', [
      this.way('arc', 'cmd.polyline.arc', 'A'),
      ...(this.originCount > 1 ? [close] : []),
      this.way('half', 'cmd.polyline.halfWidth', 'H'),
      this.way('length', 'word.length', 'L'),
      ...this.undoKeyword,
      this.way('full', 'word.width', 'W'),
    ])
  }

  override onUpdate(): void {
    const point = this.acquirePoint(this.startPos)?.point
    if (point) this.updatePreview(this.lineTo(point))
  }
}

/** Straight, over a length. */
export class PolylineChildStageLineLength extends PolylineChildStage {
  override onStartStage(): void {
    this.ask('cmd.polyline.length')
  }

  override onUpdate(): void {
    const { startPos, ownerJig: jig } = this
    // The jig supplies the direction in which the last segment ended, or the user's x axis if
    // there is none, so that a length can go on from there.
    const point = jig.acquireDistance(startPos, { onwards: jig.onwards })?.point
    // A length of zero clears lastData, and the step is then refused.
    if (point && startPos) this.updatePreview(samePoint(point, startPos) ? undefined : this.lineTo(point))
  }
}

/** First the width at the start is asked for, then that at the end. */
const END = 1

/** The widths of the next segment, which stay for those after it. */
export class PolylineChildStageWidth extends PolylineChildStage {
  /** 2 when half widths are asked for. */
  protected factor = 1
  private widths: LineWidth = [0, 0]

  override onPrepare(): void {
    this.maxStage = END + 1
    // Works on a copy, so the jig's widths stay as they are until the end width is done.
    this.widths = [...this.originLineWidth]
  }

  override onStartStage(stage: number): void {
    const what = stage === END ? 'cmd.polyline.endWidth' : 'cmd.polyline.startWidth'
    // The proposal is in the unit asked for: a stored width of 8 is offered as 4 when half widths
    // are given.
    this.setMessage(this.ownerJig.text('cmd.specify.A', { A: what }), [], this.widths[stage] / this.factor)
  }

  override onUpdate(stage: number): void {
    const distance = this.ownerJig.acquireDistance(this.startPos)?.distance
    // Without input the widths stay as they are, which is how Enter accepts the proposal.
    if (distance === undefined) return
    // The sign is dropped and a half width doubled. Typing 2 for the start gives [2, 2], and 5 for
    // the end then makes it [2, 5].
    const width = Math.abs(distance) * this.factor
    // The end is as wide as the start, until something else is said.
    this.widths = stage === END ? [this.widths[0], width] : [width, width]
  }

  /**
   * A width yields no segment, so the base class's check of lastData would refuse the last step.
   */
  override canMoveToNextStage(): boolean {
    return true
  }
  override onStopStage(stage: number): void {
    // Written only after the second stage, when both numbers are known. The jig's setter puts them
    // into session storage, from where later segments and the next polyline take them.
    if (stage === END) this.ownerJig.lineWidth = this.widths
  }
}

export class PolylineChildStageHalfWidth extends PolylineChildStageWidth {
  protected override factor = 2
}
