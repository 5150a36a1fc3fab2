/*
 * Replaces each selected object with its parts in a single commit. The parts are worked out before
 * the commit, so that objects without any can be counted, reported and left as they are.
 */
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { SelectionJig } from '../../framework/stages/selectThenActJig.ts'
import { addToGroupsOf } from '../trimBase/pieces.ts'

/** Takes everything: what has no parts is counted in the end. */
export class ExplodeJig extends SelectionJig {
  readonly operation = 'edit'
}

/**
 * An object that may not be exploded, has no such method or yields nothing gives an empty list,
 * which onEnd counts as left.
 */
const partsOf = (entity: DbEntity): DbEntity[] => (entity.canSelect('explode') && entity.explodeModel?.()) || []

/** Puts the parts of the objects in their place, one level at a time. */
export class ExplodeCmd extends BaseCmd<{ entities: DbEntity[] }> {
  override initJig(attrs: this['attrs']) {
    return new ExplodeJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: { entities: DbEntity[] }): void {
    const entities = data?.entities.filter((entity) => !entity.isDestroyed()) ?? []
    if (!entities.length) return
    // The selection would otherwise go on holding objects that are about to be destroyed.
    this.drawing.selectSet.reset()
    const taken = entities.flatMap((entity) => {
      const parts = partsOf(entity)
      return parts.length ? [{ entity, parts }] : []
    })
    const left = entities.length - taken.length
    // A warning if nothing at all could be exploded, a mere note if something was.
    if (left) tell('cmd.explode.left', { count: left }, taken.length ? 'info' : 'warning')
    void commitChanges(
      this,
      'ExplodeCmd',
      taken.map(({ entity }) => entity),
      (transaction) => {
        for (const { entity, parts } of taken) {
          for (const part of parts) part.tellPlace?.()
          const made = parts.map((part) => transaction.newEntityByDbModel(part))
          // The parts join the groups of the object before it is destroyed.
          addToGroupsOf(transaction, entity, made)
          transaction.destroyEntity(entity)
        }
        transaction.disconnectRefModel()
      },
    )
  }
}
