/*
 * Shared base of commands that edit axis numbers and the dimension chains tied to them. Edits
 * whose row has changed or gone since it was looked at drop out first, then those that would leave
 * the row as it is. The rest are written in one commit, where an empty result destroys the entity.
 * A subclass can add its own work to the same transaction.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import type { AxisDimensionProps } from '../../../objects/annotation/axis/axisProps.ts'
import { bubblesOf, sides } from '../../../objects/annotation/axis/bubbles.ts'
import { ArchCmd, type LayerOf } from '../../shared/archCmd.ts'
import { nameInAxes, onAxes } from '../axisTies.ts'
import type { ChainEdit } from './chains.ts'

type Props = AxisDimensionProps

export interface NumberingEdit {
  numbering: DbAxisDimension
  /** As it was when somebody looked. One whose axes have changed since is left alone. */
  from: Props
  /** Nothing when no number is left. */
  change(props: Props): Props | undefined
  /**
   * Worked out from the props before the change, and asked for only when the numbering itself
   * changes.
   */
  chains?(props: Props): ChainEdit[]
}

/**
 * Two rows are alike when tags, axis starts and opacities match place by place on both sides. A
 * missing opacity equals 0, and no other field makes a difference here.
 */
const signature = (props: Props): string =>
  JSON.stringify(
    sides.map((side) => bubblesOf(props, side).map(({ from, disc }) => [disc.tag, from.start, from.opacity ?? 0])),
  )

const isAlike = (a: Props, b: Props): boolean => a === b || signature(a) === signature(b)

/** Identifiers in the parameters become final whenever the server answers; the axes stay the same. */
export const isCurrent = ({ numbering, from }: Pick<NumberingEdit, 'numbering' | 'from'>): boolean =>
  !numbering.isDestroyed() && isAlike(numbering.customedProps, from)

/** Changes axis numbers in one step, and touches no numbering but those that changed. */
export abstract class NumberingCmd<D = NumberingEdit[]> extends ArchCmd<D> {
  protected change(
    edits: readonly NumberingEdit[],
    more?: (transaction: BatchRequestTransaction, layerOf: LayerOf) => void,
  ): Promise<unknown> {
    const changed = edits.filter(isCurrent).flatMap(({ numbering, change, chains }) => {
      // The change starts from the present props and not from those remembered in the edit, so
      // identifiers that became final meanwhile are kept.
      const { customedProps: before } = numbering
      const to = change(before)
      return to && isAlike(to, before) ? [] : { numbering, to, chains: chains?.(before) ?? [] }
    })
    const chains = changed.flatMap((edit) => edit.chains)
    const models = [...changed.map(({ numbering }) => numbering), ...chains.map(({ chain }) => chain)]
    return this.commit((transaction, layerOf) => {
      const write = (entity: DbAxisDimension | ChainEdit['chain'], customedProps: object) => {
        const props = onAxes(this.drawing, this.editor, customedProps)
        entity.replaceAttrs({ ...entity.attrs, customedProps: props } as never)
        transaction.updateEntity(entity)
        nameInAxes(transaction, entity)
      }
      for (const { numbering, to } of changed)
        if (to) write(numbering, to)
        else transaction.destroyEntity(numbering)
      // A chain is treated like a numbering: with no items left it goes.
      for (const { chain, items } of chains)
        if (items.length) write(chain, { ...chain.customedProps, alignedDimensions: items })
        else transaction.destroyEntity(chain)
      more?.(transaction, layerOf)
    }, models)
  }
}
