/*
 * Leads through the two steps of labelling a pipe: the first click chooses the pipe, the second
 * the place of the label. Subclasses supply `shown` for the preview and `made` for the data to
 * submit. `pipe` is set when the first stage stops and cleared by `leave`, which goes back to that
 * stage, so labels can follow one another until the command is cancelled.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { pipeUnder } from '../onPipes/ontoPipe.ts'

const PIPE = 0
const PLACE = 1

/** A pipe is clicked, then the place of what is told of it. */
export abstract class PipeLabelJig<P extends object, D> extends ParamsJig<P, D> {
  protected pipe?: DbWaterPipe

  protected abstract shown(pipe: DbWaterPipe, pointer: Point): readonly TemplateRecord[]
  protected abstract made(pipe: DbWaterPipe, pointer: Point): D
  protected readonly placePrompt: string = 'wsd.pipeLabel.place'

  override onStartStage(stage: number): void {
    this.setCursor(stage === PIPE ? 'rect' : 'cross')
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    this.setMessage(this.text(stage === PIPE ? 'wsd.pipeLabel.pick' : this.placePrompt))
  }
  override onUpdate(stage: number): void {
    // Further steps select, which a point would end.
    if (stage > PLACE) return
    const point = this.acquirePoint()?.point
    const { pipe } = this
    const records = stage === PLACE && pipe && point ? this.shown(pipe, point) : []
    // The colour of the preview comes first, so a record with its own colour keeps it. An empty
    // list stands for no label.
    this.setPreviewEntities(
      'label',
      records.map((record) => ({ color: DEFAULT_COLOR.previewColor, ...record })),
    )
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const point = source === 'click' ? this.acquirePoint()?.point : undefined
    if (!point) return false
    // The pipe may have been destroyed since it was clicked, and then no label is made.
    if (stage === PLACE) return Boolean(this.pipe && !this.pipe.isDestroyed())
    if (pipeUnder(point, this)) return true
    this.setHint(this.text('wsd.pipe.none'))
    return false
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point as Point
    if (stage === PIPE) {
      this.pipe = pipeUnder(point, this)
      this.resetStage(PLACE)
      return
    }
    const { pipe } = this
    // `made` runs before `leave` clears the pipe; the submission itself is not waited for.
    if (pipe) void this.submit(this.made(pipe, point))
    this.leave()
  }
  protected leave(): void {
    this.pipe = undefined
    this.setPreviewEntities('label', [])
    this.resetStage(PIPE)
  }
  override onEsc(): void {
    // With a pipe chosen, Esc just gives that up; without one it ends the command.
    if (this.pipe) this.leave()
    else this.cancel()
  }
}
