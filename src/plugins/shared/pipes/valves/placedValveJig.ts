/*
 * Adds to the valve loop the loading of the symbol named in the parameters, a check that no pipes
 * meet at the place, and a further stage for valves that may stand upright. For those a click only
 * stores insertPos and opens DIRECTION; the answer sets isAligned, inserts the valve at the stored
 * place and returns to placing, where insertPos is cleared. Other valves go straight through the
 * steps of the base class.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { JOINT } from '../../joints/nearby.ts'
import { symbolRatio } from '../../placing/symbolRatio.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'
import type { PipeKind } from '../drawing/kind.ts'
import { pipesAt } from '../drawing/searching.ts'
import { BaseValveJig, OperateMode } from '../valveJig.ts'
import { DbPlacedValve, placedAngle, type PlacedValveProps } from './placedValve.ts'

/** The step in which the valve stands already, and only its direction is open. */
const DIRECTION = 4

/**
 * Counts the pipes at the point that have one of their own points within JOINT of it. Two pipes
 * joined at a corner give true, the free end of a single pipe false; pipes that cross there
 * without such a point do not count.
 */
export const checkIfTwoWaterPipeIntersect = (point: Point, drawing: DbDrawing, kind: PipeKind): boolean =>
  pipesAt(point, drawing, kind).filter((pipe) => pipe.getPoints().some((end) => samePoint(end, point, JOINT))).length >
  1

/** Puts valves on pipes. Those that stand on their pipe may be turned along it or stay upright. */
export abstract class PlacedValveJig<P extends { symbolId: string }> extends BaseValveJig<P> {
  protected abstract readonly kind: PipeKind
  /**
   * Kept from valve to valve, so the last answer is the default of the next question.
   */
  private isAligned = true

  protected override accepts(pipe: DbEntity): pipe is DbBaseWaterPipe {
    return this.kind.isPipe(pipe)
  }
  protected override get unit(): number {
    return symbolRatio(this)
  }
  /**
   * To the base class each stage but placing is a replacement, yet here a new valve is still being
   * put.
   */
  override get operateMode(): OperateMode {
    return this.currentStage === DIRECTION ? OperateMode.Insert : super.operateMode
  }

  // ----- symbol -----

  override onPrepare(): void {
    super.onPrepare()
    this.view.snapUtil.enableSnapOptions?.([OsnapEnum.nearest])
    const { params, drawing } = this
    if (!params.symbolId) return
    // What was used last may come from another drawing. Without a connection the panel says that it is missing.
    const show = () => this.isRunning && this.takeSymbol()
    // Loading takes time and the jig may have ended by then, which show checks. After a failure
    // the jig goes on without a valve until the parameters name a symbol that the drawing has.
    loadSymbols(drawing, [params.symbolId]).then(show, (error) => console.warn('The symbol could not be loaded', error))
  }
  protected override onParamsChanged(): void {
    if (this.isRunning) this.takeSymbol()
  }
  private takeSymbol(): void {
    const { symbolId } = this.params
    // A symbol that the drawing lacks leaves the present valve as it is, and the same symbol again
    // does not rebuild it.
    if (!this.drawing.getSymbol(symbolId) || symbolId === this.device?.customedProps.symbolId) return
    // chooseSymbol keeps sx and sy but replaces the properties, so the scales are carried over to
    // match them.
    const { horizontalScale = 1, verticalScale = 1 } = (this.device?.customedProps ?? {}) as Partial<PlacedValveProps>
    this.chooseSymbol({ symbolId, horizontalScale, verticalScale, drawingRatio: this.unit }, this.unit)
  }

  // ----- place -----

  private get isSpecial(): boolean {
    const { device } = this
    return device instanceof DbPlacedValve && device.mayStandUpright(device.customedProps.symbolId)
  }
  /** Where pipes meet there is no room for it. */
  protected override placed(): ReturnType<BaseValveJig['placed']> {
    const found = super.placed()
    // The foot on the axis is tested, not the pointer. Without a result the click is refused and
    // handleInsert does nothing.
    if (!found || checkIfTwoWaterPipeIntersect(found.attrs.position, this.drawing, this.kind)) return undefined
    return found
  }
  /** Some stay upright as one sees the drawing. */
  protected override angleOn(pipe: DbBaseWaterPipe, foot: Point): number {
    if (this.isSpecial && !this.isAligned) return this.view.coordinate.currentRotate
    // A pipe drawn downwards at 270 degrees gives 450, which is the same direction as 90, so
    // symbols do not stand on their heads.
    return placedAngle(super.angleOn(pipe, foot))
  }

  override onStartStage(stage: number): void {
    if (stage !== DIRECTION) {
      // Left in place, it would hold the next valve at the spot of the last one.
      this.insertPos = undefined
      super.onStartStage(stage)
      return
    }
    // The base class is not called, as it would take this stage for a selection of valves.
    this.setUserInputControls({ DrawAcquireInputLine: false })
    this.setMessage(
      this.text('wsd.valve.isAligned'),
      [
        { intlId: 'noun.yes', abbreviation: 'Y', skipEnter: true, handle: () => this.handleDirection(true) },
        { intlId: 'noun.no', abbreviation: 'N', skipEnter: true, handle: () => this.handleDirection(false) },
      ],
      this.isAligned ? 'Y' : 'N',
    )
  }
  private handleDirection(isAligned: boolean): void {
    this.isAligned = isAligned
    // The order matters: angleOn reads isAligned, and placed() needs insertPos, which the return
    // to stage 0 clears.
    this.handleInsert()
    this.resetStage(0)
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    return stage === DIRECTION ? source === 'enter' : super.canMoveToNextStage(stage, source)
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point
    if (stage === DIRECTION) this.handleDirection(this.isAligned)
    else if (stage === 0 && this.isSpecial && point) {
      this.insertPos = { x: point.x, y: point.y }
      // Going on to the base class here would insert the valve before its direction is known.
      this.resetStage(DIRECTION)
    } else super.onStopStage(stage)
  }
}
