/*
 * Places symbols freely or against a line. Along a line the first click fixes the line and a foot
 * point on it, and the second picks the side; otherwise the first click already places. The
 * position is derived from that state and the pointer in one getter, which serves both the preview
 * and the placing. After each placing the state is cleared and the first stage starts again, ready
 * for the next one.
 */
import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { SymbolJig } from '../../../shared/placing/symbolJig.ts'
import { wayUnder } from '../outside/runs.ts'
import { backToLine, type BackToLine } from './besideLine.ts'

const [PLACE, SIDE] = [0, 1]

/** Things that stand anywhere, or with their back to a line: a click takes the line, the next one the side. */
export abstract class BesideLineJig<P extends object> extends SymbolJig<P, Placed> {
  private axis?: Axis
  private foot?: Point

  protected abstract get isAlongLine(): boolean
  /** Between the line and the back, in millimetres. */
  protected abstract get gap(): number
  /** From the back to its own place. Without a line that is where the pointer is, so that the next one can be level. */
  protected get middle(): number {
    return 0
  }
  protected abstract placed(place: BackToLine): Placed
  /** What is shown around it. */
  protected around(_place: BackToLine): TemplateRecord[] {
    return []
  }
  /** Where on the line it stands. */
  protected footOn(axis: Axis, pointer: Point): Point {
    return axis.getNearest(pointer).snapPos
  }

  private get place(): BackToLine | undefined {
    const point = this.acquirePoint()?.point
    const { axis, foot } = this
    // Once the line is taken the pointer only decides the side; the foot stays where the first
    // click put it.
    if (point && axis && foot) return backToLine(axis, foot, point, this.gap)
    if (!point || this.isAlongLine) return undefined
    const rotate = this.view.coordinate.currentRotate
    // With a `middle` of 100 and an unturned view, a pointer at (500, 300) gives the position
    // (500, 200). In a turned view the offset turns along.
    const position = add(point, rotateVector({ x: 0, y: -this.middle }, toRadian(rotate)))
    return { position, rotate, isMirrored: false }
  }

  override onStartStage(stage: number): void {
    this.setCursor('cross')
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    const prompt =
      stage === SIDE ? 'selectInsertDirection' : this.isAlongLine ? 'selectLineToInsert' : 'selectPositionToInsert'
    this.setMessage(this.text(`wsd.fireHydrant.${prompt}`), this.ownKeywords)
  }
  protected get ownKeywords(): Keyword[] {
    return []
  }
  override onUpdate(): void {
    const { place } = this
    const records = place && this.hasSymbol ? [this.placed(place), ...this.around(place)] : []
    // The preview colour comes first in the spread, so a record that brings its own colour keeps
    // it.
    this.setPreviewEntities(
      'held',
      records.map((record) => ({ color: DEFAULT_COLOR.previewColor, ...record })),
    )
  }
  private get hasSymbol(): boolean {
    return Boolean(this.symbolId && this.drawing.getSymbol(this.symbolId))
  }

  /** Whoever picks the line needs none yet. */
  protected override get awaitsSymbol(): boolean {
    return (this.currentStage === SIDE || !this.isAlongLine) && super.awaitsSymbol
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = this.acquirePoint()?.point
    // Anything but a click needs a typed value to go on, so Enter alone places nothing.
    if (!point || (source !== 'click' && !this.values.typed)) return false
    const isMissing = stage === PLACE && this.isAlongLine && !wayUnder(this.view, point)
    if (isMissing) this.setHint(this.text('wsd.fireHydrant.selectLineToInsert'))
    return !isMissing
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    if (stage === PLACE && this.isAlongLine) {
      // The same search at the pointer as in `canMoveToNextStage`, which holds the stage back
      // while no line is found.
      this.axis = wayUnder(this.view, point)?.piece
      this.foot = this.axis && this.footOn(this.axis, point)
      this.resetStage(SIDE)
      return
    }
    // Has to be read before `begin` clears the line and the foot. The submit is not awaited, so
    // the next one can be started meanwhile.
    const { place } = this
    if (place) void this.submit(this.placed(place))
    this.begin()
  }
  protected begin(): void {
    this.axis = undefined
    this.foot = undefined
    this.resetStage(PLACE)
  }
  override onEsc(): void {
    // With a line taken, Esc only lets go of that line; the inherited handling comes with the next
    // Esc.
    if (this.axis) this.begin()
    else super.onEsc()
  }
}
