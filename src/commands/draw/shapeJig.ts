import type { CommitResult } from '#database/commit/sending/queue.ts'
import type { BaseCmd } from '../framework/baseCmd.ts'
import { BaseChildStageJig } from '../framework/stages/childStageJig.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import type { StageClass } from '../framework/stages/loopStage.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import type { ShapeChildStage } from './shapeStage.ts'
import { drawnAttrs, drawnLook } from './drawnLook.ts'

export type Ways = Readonly<Record<string, StageClass<any, ShapeChildStage>>>

/** Draws one shape in any of several ways. The sub-type of the command says which; keywords change it on the way. */
export abstract class ShapeJig<R extends object = any, D = R> extends BaseChildStageJig<D> {
  declare currentChildStage?: ShapeChildStage<R>
  abstract readonly typeName: string
  abstract readonly ways: Ways
  abstract readonly defaultWay: string
  /** What has been said so far. Another way goes on with it. */
  answers: unknown[] = []

  override onPrepare(): void {
    this.changeStage(Object.hasOwn(this.ways, this.subType) ? this.subType : this.defaultWay)
  }

  override createChildStage(type: string): ShapeChildStage<R> {
    const stage: ShapeChildStage<R> = new this.ways[type](this, this.view, this.intl, {
      onEndStage: () => this.finish(stage),
      onChangeStage: (next) => this.changeStage(next),
    })
    return stage
  }

  protected finish({ lastData }: ShapeChildStage<R>): void {
    this.end(lastData as D | undefined)
  }

  previewOf(shape: object, typeName: string = this.typeName): PreviewRecord {
    return { ...drawnLook(this.drawing), ...shape, typeName }
  }
  showPreview(record?: PreviewRecord): void {
    this.setPreviewEntity('shape', record)
  }
}

/** The end of most drawing commands: one new entity that looks as the drawing says. */
export const commitEntity = (
  cmd: BaseCmd,
  name: string,
  typeName: string,
  attrs: object,
): Promise<CommitResult | undefined> =>
  commitChanges(cmd, name, [], (transaction) =>
    transaction.newEntity(typeName, { ...drawnAttrs(cmd.drawing), ...attrs }),
  )
