import type { DbEntity } from '#database/core/objects/entity.ts'
import { cloneDimAssocInTransaction } from '#database/entities/dimension/association.ts'
import type { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { copyModels, type Motion, transformModels } from '../framework/previews/motion.ts'

/** Moves the models in one step. `keepLinks` leaves other entities as they are. */
export function commitMotions(
  cmd: BaseCmd,
  name: string,
  models: DbEntity[],
  motions: readonly Motion[],
  { keepLinks = false } = {},
): void {
  void commitChanges(cmd, name, models, (transaction) => {
    transaction.addPassiveModelsBeforeOperation(models)
    transformModels(transaction, models, motions)
    if (keepLinks) return
    transaction.disconnectRefModel()
  })
}

/** Leaves the models where they are and puts a copy of them at each place, all in one step. */
export function commitCopies(cmd: BaseCmd, name: string, models: DbEntity[], places: readonly Motion[][]): void {
  void commitChanges(cmd, name, [], (transaction) => {
    for (const motions of places) {
      const copies = copyModels(transaction, models, motions)
      const idMap = new Map(models.map((model, i) => [model.selId, copies[i].cid]))
      cloneDimAssocInTransaction(copies, transaction, idMap)
    }
  })
}
