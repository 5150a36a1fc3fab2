/*
 * Asks for one point after the other and makes a wire segment from two of them, or from three for
 * an arc, with the values that the panel has at that moment. There is one stage, which restarts
 * after each accepted point: canMoveToNextStage checks the point, onStopStage uses it, and
 * goOnFrom sets the next start. The start, the open arc end and the round switch together decide
 * what the next click means, what is asked and what the preview shows. Subclasses receive the
 * finished segments in lay and say whether there is something to step back to.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { sectionBetween } from '#plugins/arch/commands/shared/pathJig.ts'
import { dashScale, type WireSegment } from '../../objects/wires/createWires.ts'
import { currentWireLayer, setCurrentWireLayer, wireLayerOf } from '../../settings/wireSetting.ts'
import { categoryOf, nextLayer, type WiringParams, wiringFields, withFollowing } from './wiringParams.ts'

/** Draws wires one behind the other, straight or round. What the panel says counts from the next one on. */
export abstract class WiringJig extends ParamsJig<WiringParams, WireSegment[]> {
  readonly fields = wiringFields
  protected override readonly panelKey: string = 'wiringPanel'
  /** Where the next wire begins. */
  protected from?: Point
  /** Of a round one, which then asks for a point between its ends. */
  private arcEnd?: Point
  /**
   * Stays on after an arc is laid, so the next wire is round as well until the word L turns it
   * off.
   */
  private isRound = false

  // ----- what a command does with them -----

  protected abstract lay(segment: WireSegment, from: Point): void
  protected abstract get canStepBack(): boolean
  /** Words beside those that all have. */
  protected moreKeywords(): Keyword[] {
    return []
  }

  protected override get storageKey(): string {
    return 'lastPlaneWiring'
  }
  override onPrepare(): void {
    const { name: wireLayer, loopNumber } = currentWireLayer(this.drawing)
    const { params } = this
    // A number that somebody has given the layer since counts more than the one that was used last.
    const isNew = params.wireLayer !== wireLayer || params.layerLoop !== loopNumber
    const wiringCategory = categoryOf(wireLayer, this.drawing)
    // Say the last run used WL4 on a layer that had WL1. If the layer still has WL1, WL4 stays; if
    // it has WL2 by now, both loopNumber and layerLoop become WL2.
    this.changeParams({ wireLayer, wiringCategory, ...(isNew && { loopNumber, layerLoop: loopNumber }) })
    super.onPrepare()
  }

  /** With all that follows from it. */
  private change(changes: Partial<WiringParams>): void {
    this.changeParams(withFollowing(this.params, changes, this.drawing))
  }
  protected override onParamsChanged(changes: Partial<WiringParams>): void {
    // Done on every change of the panel, so another wiring command begins with this layer even if
    // nothing was drawn.
    setCurrentWireLayer(this.params.wireLayer)
    super.onParamsChanged(changes)
  }

  // ----- prompts -----

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    const snaps = [OsnapEnum.end, OsnapEnum.mid, OsnapEnum.nearest, OsnapEnum.perpendicular]
    this.view.snapUtil.enableSnapOptions?.(snaps)
    // The open arc end is asked about first, because the start is set at that time too.
    const prompt = this.arcEnd ? 'arch.path.through' : this.from ? 'electrical.wires.next' : 'electrical.wires.start'
    this.setMessage(this.text(prompt), this.words())
  }
  protected words(): Keyword[] {
    const word = (abbreviation: string, intlId: string, handle: () => void): Keyword => ({
      ...{ abbreviation, intlId, skipEnter: true, handle },
    })
    // Drops an arc end that waits for its third point but keeps the start, so the chain goes on
    // from the same place in the other shape.
    const turn = () => {
      this.isRound = !this.isRound
      this.arcEnd = undefined
      this.goOnFrom(this.from)
    }
    // U is offered as soon as there is a start, even if nothing is laid yet. D and F go round
    // their values: position 2 leads to (2 + 1) % 3 = 0.
    return [
      this.isRound ? word('L', 'electrical.wires.line', turn) : word('A', 'arch.path.arc', turn),
      ...(this.canStepBack || this.from ? [word('U', 'cmd.undo', () => void this.editor.undo())] : []),
      word('W', 'electrical.wires.nextLayer', () =>
        this.change({ wireLayer: nextLayer(this.params, 1, this.drawing) }),
      ),
      word('S', 'electrical.wires.formerLayer', () =>
        this.change({ wireLayer: nextLayer(this.params, -1, this.drawing) }),
      ),
      word('D', 'electrical.wiringPosition', () =>
        this.change({ wiringPosition: ((this.params.wiringPosition + 1) % 3) as WiringParams['wiringPosition'] }),
      ),
      word('F', 'electrical.connectionType', () =>
        this.change({ connectionType: ((this.params.connectionType + 1) % 2) as WiringParams['connectionType'] }),
      ),
      ...this.moreKeywords(),
    ]
  }

  // ----- what is shown -----

  protected segmentOf(path: readonly PolylineItem[]): WireSegment {
    const { wireLayer: category, loopNumber, wiringPosition, connectionType } = this.params
    return { path, category, loopNumber, wiringPosition, connectionType }
  }
  /** As it will be, on a layer that the drawing may not have yet. */
  protected recordOf({ path, category = '' }: WireSegment) {
    const { color, lineType, lineWeight } = wireLayerOf(category, this.drawing)
    // A weight of 30 at a paper ratio of 100 gives a width of 30. Negative weights, such as the -3
    // in the layer records, count as 0.
    const width = (Math.max(0, lineWeight) / 100) * paperRatio(this.drawing)
    const dataArray = (path as readonly PolylineItem[]).map((item) => ({ ...item, startWidth: width, endWidth: width }))
    return {
      typeName: ObjectNameEnum.PolylinePlus,
      closed: false,
      dataArray,
      color,
      lineType,
      lineTypeScale: dashScale(this.drawing),
    }
  }
  private sectionTo(point: Point): PolylineItem | undefined {
    const { from, arcEnd: end } = this
    // With an open arc end, the point is the one on the way and not the end. Without a start there
    // is no section, and so no preview.
    return from && (end ? sectionBetween(from, end, point) : sectionBetween(from, point))
  }
  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    const section = point && this.sectionTo(point)
    this.setPreviewEntity('wire', section && this.recordOf(this.segmentOf([section])))
  }

  // ----- clicks -----

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Anything but a click, Enter for example, counts as a point only when values have been typed.
    if (source !== 'click' && !this.values.typed) return false
    const point = this.acquirePoint()?.point
    // A second click on the start is refused, as the wire would have no length.
    return point !== undefined && !(this.from && !this.arcEnd && samePoint(this.from, point))
  }
  override onStopStage(): void {
    const point = this.acquirePoint()?.point as Point
    const { from, arcEnd: end } = this
    // The first click of an arc gives its end. It is kept and the stage restarts without laying
    // anything.
    if (from && this.isRound && !end) {
      this.arcEnd = point
      this.resetStage(0)
      return
    }
    // Has to come before arcEnd is cleared, because sectionTo reads it to tell an arc from a
    // straight wire.
    const section = this.sectionTo(point)
    this.arcEnd = undefined
    this.setPreviewEntity('wire')
    // The very first click has no start before it, so it lays nothing and just becomes the start.
    if (from && section) this.lay(this.segmentOf([section]), from)
    // After an arc the chain goes on from its end, not from the point on the way that was clicked
    // last.
    this.goOnFrom(end ?? point)
  }
  /** The fields at the cursor know by the start that a length is asked for. */
  protected goOnFrom(point: Point | undefined): void {
    // Set before the restart, since the prompt and the words of the new stage depend on it.
    this.from = point
    this.startPos = point
    this.resetStage(0)
  }

  /** Drops what is open. Answers whether that was anything. */
  protected dropOpen(): boolean {
    // A start alone does not count as open; the answer is true only when an arc end was waiting,
    // and the start is kept.
    if (!this.arcEnd) return false
    this.arcEnd = undefined
    this.goOnFrom(this.from)
    return true
  }
}
