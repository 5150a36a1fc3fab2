/*
 * Lets the user draw a stair of runs and landings point by point, and submits it once all its
 * steps are used up. The pointer's place goes through target, which shortens a run to whole steps,
 * and build turns the result into the attributes used for both preview and submission. Between
 * clicks the state lies in drawn and isRun: the latter tells what the part under way is, and each
 * stored point keeps that flag so that a step back can restore it. The command at the end places
 * the submitted stair.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoMultiRunStair, type MultiRunProps } from '../../../objects/stairs/multiRun/geoMultiRunStair.ts'
import type { DrawDataItem } from '../../../objects/stairs/straight/geoLineStair.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { multiRunFields, runEnd } from './multiRunParams.ts'

const ORIGIN = { x: 0, y: 0 }

/** Runs and landings are drawn point by point until all steps have their place. */
export class MultiRunStairJig extends ParamsJig<MultiRunProps, Placed> {
  readonly fields = multiRunFields
  protected override readonly panelKey = 'MULTI_RUN_STAIR'
  /** Each with what begins there. */
  private drawn: DrawDataItem[] = []
  private isRun = true

  protected override get storageKey(): string {
    return 'MultiRunStairDrawParamsJson'
  }
  private propsWith(drawData: DrawDataItem[]): MultiRunProps {
    return { ...this.params, drawData }
  }
  /** With the part under way. */
  private get begun(): DrawDataItem[] {
    // The kind of part can still be switched after its first point is set, so the flag of the last
    // point comes from isRun and not from what was stored. The item is copied, which leaves drawn
    // untouched.
    const { drawn, isRun } = this
    return drawn.map((item, i) => (i === drawn.length - 1 ? { ...item, isStairOrPlatFormTags: isRun } : item))
  }
  /**
   * With stepNum 20 and 13 steps laid out so far, 7 are missing.
   */
  private get missing(): number {
    const { stepNum } = this.params
    return stepNum - new GeoMultiRunStair(this.propsWith(this.drawn)).getTotalStepNums()
  }

  private build(end: Point): Placed {
    const customedProps = this.propsWith([...this.begun, { point: end, isStairOrPlatFormTags: true }])
    return { typeName: ArchType.MULTI_RUN_STAIR, position: ORIGIN, customedProps }
  }
  private get target(): Point | undefined {
    // The first point and the end of a landing are taken as they are. A run without a corner
    // before it, aimed 1000 far with treads of 300, gets 4 steps and ends at 900.1, provided that
    // 4 are left.
    const point = this.acquirePoint()?.point
    return point && this.drawn.length && this.isRun ? runEnd(this.propsWith(this.begun), point) : point
  }

  // ----- steps -----

  private get offers(): Keyword[] {
    const change = () => {
      this.isRun = !this.isRun
      this.resetStage()
    }
    const other = this.isRun
      ? { intlId: 'arch.stair.landing', abbreviation: 'L' }
      : { intlId: 'arch.stair.stepNum', abbreviation: 'S' }
    return [
      { ...other, skipEnter: true, handle: change },
      { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.stepBack() },
    ]
  }

  override onStartStage(stage: number): void {
    this.startPos = this.drawn.at(-1)?.point
    this.setUserInputControls({ DrawAcquireInputLine: stage > 0, PressEnterToCancelJig: !stage })
    if (!stage) this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.startPos' }))
    else {
      const end = this.text(this.isRun ? 'arch.stair.endOfRun' : 'arch.stair.endOfLanding', { count: this.missing })
      this.setMessage(this.text('cmd.specify.AorB', { A: end, B: '[]' }), this.offers)
    }
  }

  override onUpdate(): void {
    const { target } = this
    if (!this.drawn.length || !target) return
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.STAIR, this.drawing)
    const look = { layerId, color: 'ByLayer', lineType: 'ByLayer', parent_id: this.drawing.id }
    this.setPreviewEntity('stair', { ...look, ...this.build(target) })
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (source !== 'click' && !this.values.typed) return false
    const { target, startPos } = this
    // runEnd gives nothing when the pointer is nearer than a step, and a part without length is
    // refused too.
    const isPossible = !!target && !(startPos && samePoint(startPos, target))
    if (startPos && !isPossible) this.setHint(this.text('tips.draw.impossible'))
    return isPossible
  }

  override onStopStage(): void {
    const point = this.target as Point
    // Must come before drawn and isRun change, since target and build both read them.
    const stair = this.build(point)
    this.drawn = [...this.begun, { point, isStairOrPlatFormTags: true }]
    // The first point only starts the stair. From the second on each point ends a part, and a run
    // is followed by a landing and the other way round.
    if (this.drawn.length > 1) this.isRun = !this.isRun
    if (!this.missing) {
      void this.submit(stair)
      this.begin()
    } else this.resetStage(this.drawn.length)
  }

  private begin(): void {
    this.drawn = []
    this.isRun = true
    this.setPreviewEntity('stair')
    this.resetStage(0)
  }

  override onEnterEmpty(source?: StepSource): void {
    // Enter doesn't end a stair that is half drawn; it tells how many steps still need a place.
    if (this.drawn.length) this.setHint(this.text('arch.stair.missing', { count: this.missing }))
    else super.onEnterEmpty(source)
  }

  /** The last point, before anything that is stored. */
  stepBack(): boolean {
    const gone = this.drawn.pop()
    if (!gone) return false
    if (!this.drawn.length) this.begin()
    else {
      // The point that is last now holds what began there, so the part that was undone is under
      // way again.
      this.isRun = this.drawn[this.drawn.length - 1].isStairOrPlatFormTags
      this.resetStage(this.drawn.length)
    }
    return true
  }

  /** Other steps need other places. */
  protected override onParamsChanged(changes: Partial<MultiRunProps>): void {
    // When the points already use up the steps that are asked for, no run could be added, so
    // drawing starts over.
    if (this.isRunning && this.drawn.length && this.missing < 1) this.begin()
    super.onParamsChanged(changes)
  }
}

/** Draws stairs of many runs until it is left, each as one step. */
export default class MultiRunStairCmd extends ArchCmd<Placed> {
  protected readonly label = 'multiRunStairCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.STAIR

  override initJig(attrs: this['attrs']) {
    return new MultiRunStairJig(attrs)
  }
  override onEnd(stair?: Placed): Promise<unknown> | undefined {
    return stair && this.place([stair])
  }
}
