/*
 * Starts the stretch jig and commits its result as one change: whole entities are translated, the
 * others have only their caught points moved. An entity that would be pushed together to nothing
 * is replaced by its neighbours instead.
 */
import type { DbEntity, SelectPoint } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { transformModels } from '../../framework/previews/motion.ts'
import { type StretchData, StretchJig } from './stretchJig.ts'

type MayGo = DbEntity & {
  /** When nothing would be left between its ends, what is there in its place. */
  pushedTogether?(points: readonly SelectPoint[], offset: Point): readonly DbEntity[] | undefined
}

export class StretchCmd extends BaseCmd<StretchData> {
  override initJig(attrs: this['attrs']) {
    return new StretchJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: StretchData): void {
    if (!data) return
    const { models, offset } = data
    // A colleague may have erased some of it.
    const parts = [...data.parts].filter(([entity]) => !entity.isDestroyed())
    // Everything that the transaction may change is named up front, including entities that may
    // end up destroyed. With nothing left there is no commit and so no empty undo step.
    const changing = [...models, ...parts.map(([entity]) => entity)]
    if (!changing.length) return
    void commitChanges(this, 'StretchCmd', changing, (transaction) => {
      transformModels(transaction, models, [{ translate: offset }])
      for (const [entity, points] of parts) {
        const neighbours = (entity as MayGo).pushedTogether?.(points, offset)
        if (neighbours) {
          // The heirs are recorded while the entity still exists. After its removal the loop goes
          // on to the next one, since there is nothing left to stretch or update.
          transaction.heirs.set(entity, new Set(neighbours))
          transaction.destroyEntity(entity)
          continue
        }
        entity.updateStretchModel(points, offset)
        transaction.updateEntity(entity)
      }
      transaction.disconnectRefModel()
    })
  }
}
