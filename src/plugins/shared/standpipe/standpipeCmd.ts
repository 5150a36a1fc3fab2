/*
 * Stores what the placing of standpipes yields, in one commit per result: a new standpipe, a new
 * standpipe with its label, or a label for one that stands already. Standpipe and label are linked
 * both ways, since linking.ts ignores a link that only one side knows.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbStandpipe } from './standpipe.ts'
import type { PlacedStandpipe } from './standpipeJig.ts'

/** Where a standpipe and its label are put; without a layer on the current one. */
export interface StandpipeLooks {
  layerId?: string
  labelLayerId?: string
  textStyleId?: string
}

/** Stores each standpipe with its label as a step of its own. */
export abstract class StandpipeCmd extends BaseCmd<PlacedStandpipe> {
  protected abstract readonly standpipeType: string
  protected abstract looksOf(pipeType: string, transaction: BatchRequestTransaction): StandpipeLooks

  override onEnd(placed?: PlacedStandpipe): Promise<unknown> | undefined {
    if (!placed) return undefined
    const { drawing, standpipeType } = this
    const { position, props, label, known } = placed
    // A standpipe that stands already and gets no label leaves nothing to store.
    if (known && !label) return undefined
    return commitChanges(this, 'StandpipeCmd', known ? [known] : [], (transaction) => {
      const { layerId, labelLayerId, textStyleId } = this.looksOf(props.type ?? '', transaction)
      const standpipe =
        known ??
        transaction.newEntity<DbStandpipe>(standpipeType, {
          ...{ ...newEntityAttrs(drawing), ...(layerId && { layerId }) },
          ...{ position, rotate: 0, sx: 1, sy: 1, sz: 1, customedProps: props },
        })
      // The standpipe must exist first, as the label needs its selId; the id of the label then
      // goes back into dimensionIds.
      if (label) {
        const { selId } = transaction.newEntity('standpipeDimension', {
          ...{ ...newEntityAttrs(drawing), ...(labelLayerId && { layerId: labelLayerId }) },
          customedProps: { ...label, textStyleId, standPipeId: standpipe.selId },
        })
        standpipe.write({ dimensionIds: [...(known?.customedProps.dimensionIds ?? []), selId] })
        // A new one is in the transaction through newEntity, a known one has to be announced.
        if (known) transaction.updateEntity(known)
      }
    })
  }
}
