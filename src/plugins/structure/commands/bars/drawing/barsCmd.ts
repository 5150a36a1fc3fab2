import type { CommitResult } from '#database/commit/sending/queue.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { MarkJig } from '../../../../arch/commands/shared/markJig.ts'
import { type Drawn, previewsOf, queueDrawn } from '../../../shared/drawn.ts'

/** Draws bars point by point. `shapesOf` says what comes of the points so far, the last of which hangs on the pointer. */
export abstract class BarsJig<D, P extends object = object> extends MarkJig<P, D> {
  readonly fields: readonly ParamField<P>[] = []

  protected abstract shapesOf(points: readonly Point[]): readonly Drawn[]
  /** For the command; nothing where there is no room for what is wanted. */
  protected abstract resultOf(points: readonly Point[]): D | undefined

  override onPrepare(): void {
    if (this.fields.length) super.onPrepare()
  }
  protected build(): undefined {}
  protected override show(points: readonly Point[]): void {
    this.setPreviewEntities('bars', previewsOf(this.shapesOf(points)))
  }
  protected override finish(): void {
    const result = this.resultOf(this.points)
    if (result) {
      this.end(result)
      return
    }
    this.points.pop()
    this.resetStage(this.points.length)
    this.setHint(this.text('structure.bars.noRoom'))
  }
}

/** Stores what its jig has shown, and begins again. */
export abstract class BarsCmd<D> extends ArchCmd<D> {
  protected store(shapes: readonly Drawn[]): Promise<CommitResult | undefined> {
    return this.commit((transaction) => void queueDrawn(transaction, shapes))
  }
}
