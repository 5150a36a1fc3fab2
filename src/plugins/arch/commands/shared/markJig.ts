import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { _VCH_DIM, previewTextStyle } from '#database/styles/textStyles.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar, samePoint } from '#geometry/base/vec.ts'
import type { Placed } from './archCmd.ts'
import { bringFonts } from './bringFonts.ts'
import { SymbolJig } from '#plugins/shared/placing/symbolJig.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

/** From a point to the one that says in which direction something looks. */
const ASIDE = 1000

/**
 * Draws a mark point by point. `build` makes its record from the points so far, the last of which hangs on the pointer;
 * what it answers for the last click is what is stored.
 */
export abstract class MarkJig<P extends object, D = Placed> extends SymbolJig<P, D> {
  protected points: Point[] = []
  /** With so many points Enter ends the mark. */
  protected get enough(): number {
    return Number.POSITIVE_INFINITY
  }

  /** Whether Enter stores what is seen. */
  protected get isKeptByEnter(): boolean {
    return this.points.length >= this.enough
  }

  /** What the next point is, as a message identifier. Nothing when the mark is complete. */
  protected abstract nextPoint(count: number): string | undefined
  protected abstract build(points: readonly Point[]): Placed | undefined
  protected keywordsFor(_count: number): Keyword[] {
    return []
  }

  /** The next point only says where something looks, and may be given by an angle. */
  protected isDirection(_count: number): boolean {
    return false
  }
  private get pointed(): Point | undefined {
    const last = this.points.at(-1)
    if (!last || !this.isDirection(this.points.length)) return this.acquirePoint()?.point
    const turn = this.acquireAngle()?.turn
    return turn === undefined ? undefined : polar(last, ASIDE, turn)
  }

  /** What every mark takes from the drawing and from how the user looks at it. */
  protected get frame() {
    return {
      drawingRatio: symbolRatio(this),
      drawingRotate: toDegree(this.view.coordinate.currentAngle),
      textStyleId: previewTextStyle(this.drawing, _VCH_DIM),
    }
  }

  override onPrepare(): void {
    super.onPrepare()
    void bringFonts(this.drawing, _VCH_DIM).then((hasCome) => hasCome && this.isRunning && this.update())
  }

  override onStartStage(): void {
    const count = this.points.length
    this.startPos = this.points.at(-1)
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: count < this.enough })
    const next = this.text(this.nextPoint(count) ?? '')
    const rest = this.text(this.isKeptByEnter ? 'arch.mark.end' : 'cmd.exit')
    this.setMessage(this.text('cmd.specify.AorB', { A: next, B: `<${rest}>` }), this.keywordsFor(count))
  }

  override onUpdate(): void {
    const point = this.pointed
    if (point) this.show([...this.points, point])
  }
  protected show(points: readonly Point[]): void {
    const mark = points.length ? this.build(points) : undefined
    this.setPreviewEntity('mark', mark && { color: DEFAULT_COLOR.byLayer, ...mark })
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const point = source === 'click' || this.values.typed ? this.pointed : undefined
    return !!point && this.accepts(point)
  }
  /** Twice the same place says nothing. */
  protected accepts(point: Point): boolean {
    const last = this.points.at(-1)
    const isOther = !last || !samePoint(last, point)
    if (!isOther) this.setHint(this.text('tips.draw.impossible'))
    return isOther
  }

  override onStopStage(): void {
    this.points.push(this.pointed as Point)
    if (this.nextPoint(this.points.length)) this.resetStage(this.points.length)
    else this.finish()
  }
  protected finish(): void {
    this.end(this.build(this.points) as D)
  }

  override onEnterEmpty(source?: StepSource): void {
    if (this.points.length >= this.enough) this.finish()
    else super.onEnterEmpty(source)
  }

  /** The last point, before anything that is stored. */
  stepBack(): boolean {
    if (!this.points.pop()) return false
    this.resetStage(this.points.length)
    return true
  }
}
