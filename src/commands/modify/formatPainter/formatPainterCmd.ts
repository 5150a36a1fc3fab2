/*
 * Applies the look of the source to the targets the jig has gathered, in one transaction. The jig
 * only formats copies, so stored entities change here and nowhere earlier.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type FormatPainterData, FormatPainterJig } from './formatPainterJig.ts'

/** Sources that put something else in the place of a target. */
type Replacing = DbEntity & {
  formatNeedDeleteTarget?(target: DbEntity): boolean
  specialFormat?(target: DbEntity): DbEntity[]
}

export class FormatPainterCmd extends BaseCmd<FormatPainterData> {
  override initJig(attrs: this['attrs']) {
    return new FormatPainterJig(attrs)
  }

  override onEnd(data?: FormatPainterData): void {
    // A request for the settings ends the command with targets still selected, so it has to be
    // turned away as well as an empty list.
    if (!data?.targetEnts.length || data.setting) return
    const { targetEnts, input } = data
    const source = data.originEnt as Replacing
    void commitChanges(this, 'FormatPainterCmd', targetEnts, (transaction) => {
      for (const target of targetEnts) {
        // Such a source is not copied onto the target: what it makes is added, the target is
        // destroyed, and the source itself is updated.
        if (source.formatNeedDeleteTarget?.(target)) {
          for (const made of source.specialFormat?.(target) ?? []) transaction.newEntityByDbModel(made)
          transaction.destroyEntity(target)
          transaction.updateEntity(source)
        } else {
          target.format(source, { ...input, apply: true })
          transaction.updateEntity(target)
        }
      }
    })
  }
}
