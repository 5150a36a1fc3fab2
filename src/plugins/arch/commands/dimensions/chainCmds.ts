/*
 * Three commands that change continued dimensions: one writes equations, one takes an item out,
 * one joins two chains. The base class has the chains picked by a jig, then runs the subclass's
 * edit within one commit. The edits compute new item lists with the functions of chainEdits and
 * store them through write.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import type { DbContinueDimension } from '#database/entities/dimension/continued/continueDimension.ts'
import { tell } from '#common/program/notify.ts'
import { ArchCmd } from '../shared/archCmd.ts'
import { connected, withEquations, withoutItem } from './chainEdits.ts'
import { ChainPickJig, type PickedChain } from './chainJigs.ts'

/** Changes chains that are picked for it. */
abstract class ChainEditCmd extends ArchCmd<PickedChain[]> {
  /**
   * Spread over the jig's attributes last, so these win. The edits take their chains from the
   * picked list without checking its length, so count has to suit them.
   */
  protected readonly pick: { count?: number; prompts?: string[]; isWhole?: boolean } = {}
  protected abstract edit(picked: PickedChain[], transaction: BatchRequestTransaction): void

  override initJig(attrs: this['attrs']) {
    return new ChainPickJig({ ...attrs, ...this.pick })
  }
  override onEnd(picked?: PickedChain[]): Promise<unknown> | undefined {
    // A colleague may have erased one of them.
    if (!picked || picked.some(({ chain }) => chain.isDestroyed())) return undefined
    return this.commit(
      (transaction) => this.edit(picked, transaction),
      picked.map(({ chain }) => chain),
    )
  }
  protected write(transaction: BatchRequestTransaction, chain: DbContinueDimension, items: ChainItem[]): void {
    // Only the items change; the other attributes and props are carried over into new objects.
    chain.replaceAttrs({ ...chain.attrs, customedProps: { ...chain.customedProps, alignedDimensions: items } })
    transaction.updateEntity(chain)
  }
}

export class EquationAnnotationCmd extends ChainEditCmd {
  protected readonly label = 'EquationAnnotationCmd'
  protected override readonly pick = { isWhole: true }

  protected override edit([{ chain }]: PickedChain[], transaction: BatchRequestTransaction): void {
    this.write(transaction, chain, withEquations(chain.customedProps.alignedDimensions))
  }
}

/** Takes one dimension out of its chain. */
export class CancelDimensionCmd extends ChainEditCmd {
  protected readonly label = 'CancelDimensionCmd'

  protected override edit([{ chain, index }]: PickedChain[], transaction: BatchRequestTransaction): void {
    // Up to two runs of items come back. With none left the chain is erased; with one it is
    // rewritten; with two the second becomes a chain of its own.
    const [first, second] = withoutItem(chain.customedProps.alignedDimensions, index)
    if (!first) {
      transaction.destroyEntity(chain)
      return
    }
    if (second) {
      // The ids stay with the old chain; the new one must not claim them.
      const { id: _id, cid: _cid, extractId: _extract, ...attrs } = chain.attrs
      const customedProps = { ...chain.customedProps, alignedDimensions: second }
      transaction.newEntity(chain.typeName, { ...attrs, customedProps })
    }
    this.write(transaction, chain, first)
  }
}

export class ConnectDimensionCmd extends ChainEditCmd {
  protected readonly label = 'ConnectDimensionCmd'
  protected override readonly pick = {
    ...{ count: 2, isWhole: true },
    prompts: ['arch.sizeDimension.select', 'arch.chain.selectSecond'],
  }

  protected override edit([first, second]: PickedChain[], transaction: BatchRequestTransaction): void {
    const [a, b] = [first, second].map(({ chain }) => chain.customedProps.alignedDimensions)
    const items = connected(a, b)
    // Leaving before the first write keeps both chains as they were.
    if (!items) {
      tell('arch.chain.notInLine', {}, 'warning')
      return
    }
    // The chain picked first survives with its own attributes and takes in the items of both.
    this.write(transaction, first.chain, items)
    transaction.destroyEntity(second.chain)
  }
}
