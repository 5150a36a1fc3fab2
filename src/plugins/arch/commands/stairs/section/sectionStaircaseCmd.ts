/*
 * Places stairs in section with the pointer and can take their measures from the drawing. Without
 * a question open, a click submits the pieces and the next stair appears, turned round if steering
 * asks for it. While asking is set, a click picks a plan stair or measures the stairwell instead,
 * and leave ends that with new parameters or a hint. A change of parameters drops the question and
 * starts the stage again, so state that has to outlive it must be set afterwards. The command
 * stores the pieces of one stair in one commit.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { isDbDoubleRunStair } from '../../../objects/stairs/doubleRun/doubleRunStair.ts'
import { isDbMultiRunStair } from '../../../objects/stairs/multiRun/multiRunStair.ts'
import { isDbNewLineStair } from '../../../objects/stairs/straight/lineStair.ts'
import { createPreviewLayerByFunction, type LayerTranslateKey } from '../../../shared/layers.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { isRefusal } from '../../../objects/stairs/refusal.ts'
import {
  linkSection,
  nextBasePoint,
  type SectionParams,
  sectionFields,
  steered,
  withStairwayLength,
} from './sectionParams.ts'
import { type SectionPiece, sectionPieces } from './sectionParts.ts'

const ORIGIN = { x: 0, y: 0 }

/** A stair in section hangs on the pointer: its flights with landings, rails and hatches. */
export class SectionStaircaseJig extends ParamsJig<SectionParams, SectionPiece[]> {
  readonly fields = sectionFields
  protected override readonly panelKey = 'SECTION_STAIRCASE'
  /** What is taken from the drawing in between: a stair of a plan, or how long the stairwell is. */
  private asking?: 'flat' | 'length'
  /**
   * Set once the first of the two measuring points is given; it decides which point is asked for
   * next.
   */
  private lengthStart?: Point

  protected override get storageKey(): string {
    return 'sectionStaircase'
  }

  private pieces(at: Point): SectionPiece[] {
    const { drawing, params, view } = this
    const layerOf = (purpose: LayerTranslateKey) => createPreviewLayerByFunction(purpose, drawing).selId
    // The angle of the current coordinate system makes the stair stand upright along the user's
    // axes.
    return sectionPieces(drawing, params, at, layerOf, view.coordinate.currentAngle)
  }
  private showStair(): void {
    // Built once around the origin; from then on the container is moved, so following the pointer
    // doesn't need the pieces to be built anew.
    this.addEntitiesToPreviewContainer(this.pieces(ORIGIN).map(({ entity }) => entity))
    if (this.mousePos) this.modelContainer.setPosition(this.mousePos)
  }

  // ----- steps -----

  /** What is measured shows among the details. */
  private ask(asking: typeof this.asking, lengthStart?: Point): void {
    // Has to come first, because onParamsChanged clears both fields that are set below.
    this.changeParams({ hasDetails: true })
    this.asking = asking
    this.lengthStart = lengthStart
    this.resetStage(0)
  }
  private get offers(): Keyword[] {
    const ask = (asking: 'flat' | 'length') => () => this.ask(asking)
    const turn = () => this.changeParams({ basePtType: nextBasePoint(this.params.basePtType) })
    return [
      { intlId: 'arch.section.fromPlan', abbreviation: 'P', skipEnter: true, handle: ask('flat') },
      { intlId: 'arch.section.drawLength', abbreviation: 'L', skipEnter: true, handle: ask('length') },
      { intlId: 'arch.section.otherBasePoint', abbreviation: 'T', skipEnter: true, handle: turn },
    ]
  }

  override onStartStage(): void {
    const { asking, lengthStart } = this
    this.startPos = lengthStart
    this.setCursor(asking === 'flat' ? 'rect' : 'cross')
    // A plan stair is picked as a whole, so snapping to points is off for it.
    this.setIsUseSnapControls(asking !== 'flat')
    this.setUserInputControls({ DrawAcquireInputLine: Boolean(lengthStart), PressEnterToCancelJig: !asking })
    if (asking === 'flat') this.setMessage(this.text('arch.section.pointToAnyStraightFlightOfStairs'))
    else if (asking)
      this.setMessage(this.text(lengthStart ? 'arch.section.stairwayLengthSecondPoint' : 'arch.section.stairwayLength'))
    else this.setMessage(this.text('cmd.specify.AorB', { A: 'arch.dRunStair.pointPos', B: '[]' }), this.offers)
    // The stair would hide what is to be picked or measured.
    if (asking) this.modelContainer.clear()
    else this.showStair()
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    // While a question is open there is no stair on the pointer to move.
    if (!point || this.asking) return
    this.modelContainer.setPosition(point)
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (source !== 'click' && !this.values.typed) return false
    return !!this.acquirePoint()?.point
  }

  override onStopStage(): void {
    const point = this.acquirePoint()?.point as Point
    if (this.asking === 'flat') this.takeFlight(point)
    else if (this.asking) this.takeLength(point)
    else {
      // The pieces on the pointer lie around the origin, so new ones are built at the chosen
      // point.
      void this.submit(this.pieces(point))
      const next = steered(this.params)
      // Changed parameters start the stage through onParamsChanged. When steering has nothing to
      // change, it must be started here.
      if (Object.keys(next).length) this.changeParams(next)
      else this.resetStage(0)
    }
  }

  private leave(changes?: Partial<SectionParams>, wrong = ''): void {
    this.asking = undefined
    this.lengthStart = undefined
    if (changes) this.changeParams(changes)
    else this.resetStage(0)
    // Comes last, after the stage has begun again and set its own message.
    if (wrong) this.setHint(this.text(wrong))
  }

  private takeLength(point: Point): void {
    const { lengthStart, params } = this
    if (lengthStart) {
      // The distance counts in whatever direction the two points lie. When it is too short, the
      // parameters stay and the question ends with a hint.
      const changes = withStairwayLength(params, distance(lengthStart, point))
      this.leave(changes, changes ? '' : 'arch.section.tooShort')
    } else {
      // The same question goes on, now asking for the second point.
      this.lengthStart = point
      this.resetStage(0)
    }
  }

  /** Its steps, as many as one flight of it has. */
  private takeFlight(point: Point): void {
    const { view, params } = this
    const stair = view.getSelectUtil().getEntityByPos(point, view.getTransformInActiveViewport())
    // The three kinds keep the steps of a flight under different names, which are brought together
    // as stepCount here. A multi-run stair without a cutting stair leaves the present number.
    const found = isDbNewLineStair(stair)
      ? { ...stair.customedProps, stepCount: stair.customedProps.stepNum }
      : isDbDoubleRunStair(stair)
        ? { ...stair.customedProps, stepCount: stair.customedProps.oneRunStepNum }
        : isDbMultiRunStair(stair)
          ? { ...stair.customedProps, stepCount: stair.getCuttingStair()?.customedProps.stepNum ?? params.stepCount }
          : undefined
    // The question stays open, so another stair can be picked.
    if (!found) {
      this.setHint(this.text('arch.section.noFlight'))
      return
    }
    const { stepCount, stepWidth } = found
    const stepHeight = Math.round(found.stepHeight)
    // The height is made from the rounded riser so that linkSection arrives at the same one: 10
    // steps of 166.7 become 1670 high, and 1670 / 10 is 167 again. It also recalculates the
    // length.
    const next = linkSection({ ...params, stairwayHeight: stepCount * stepHeight, stepWidth }, 'stepCount', stepCount)
    this.leave(isRefusal(next) ? undefined : next, isRefusal(next) ? next.refused : '')
  }

  override onEsc(): void {
    // The first Esc ends only the question; without one it ends the command's jig.
    if (this.asking) this.leave()
    else this.cancel()
  }
  override onEnterEmpty(source?: StepSource): void {
    if (this.asking) this.leave()
    else super.onEnterEmpty(source)
  }

  protected override onParamsChanged(): void {
    // Read before the fields are cleared, because an interrupted question is asked again with the
    // same first point.
    const { asking, lengthStart, params } = this
    if (!this.isRunning) return
    this.asking = undefined
    this.lengthStart = undefined
    // They can't be folded meanwhile.
    if (asking && !params.hasDetails) this.ask(asking, lengthStart)
    else this.resetStage(0)
  }
}

/** Places stairs in section until it is left. All that belongs to one is one step. */
export default class SectionStaircaseCmd extends ArchCmd<SectionPiece[]> {
  protected readonly label = 'SectionStaircaseCmd'

  override initJig(attrs: this['attrs']) {
    return new SectionStaircaseJig(attrs)
  }
  override onEnd(pieces?: SectionPiece[]): Promise<unknown> | undefined {
    if (!pieces?.length) return undefined
    return this.commit((transaction, layerOf) => {
      // The layers used for the preview are replaced by those of this commit, both for each piece
      // and inside its properties.
      const surfaceLayerId = layerOf('BUILDING_SECTION_SURFACE')
      for (const { purpose, entity } of pieces) {
        // The identifiers belong to the preview entity and must not be carried into the new one.
        const { id: _id, cid: _cid, extractId: _extract, ...attrs } = entity.attrs
        transaction.newEntity(entity.typeName, {
          ...newEntityAttrs(this.drawing),
          ...attrs,
          layerId: layerOf(purpose),
          ...(attrs.customedProps && { customedProps: { ...attrs.customedProps, surfaceLayerId } }),
        })
      }
    })
  }
}
