import { type ChainPick, nameChain, tiedItems } from '#commands/dimension/continue/chainTies.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ChainProps } from '#database/entities/dimension/continued/geoAxisNet.ts'
import { styleIn } from './look.ts'

/** A chain as it was shown, and what its points go with. */
export interface NewChain {
  props: ChainProps
  picks: ChainPick[]
}

interface ChainLook {
  typeName: string
  color: string
  layerId: string | undefined
  /** Of the single dimensions, where they have another one. */
  itemLayerId?: string
}

/** Queues a chain that goes with what it measures. */
export function queueChain(
  cmd: Parameters<typeof tiedItems>[0],
  transaction: BatchRequestTransaction,
  { props, picks }: NewChain,
  { typeName, color, layerId, itemLayerId }: ChainLook,
): void {
  const styled = props.alignedDimensions.map((item) => ({
    ...item,
    ...{ styleId: styleIn(transaction, item.styleId), ...(itemLayerId && { layerId: itemLayerId }) },
  }))
  const alignedDimensions = tiedItems(cmd, styled, picks)
  const chain = transaction.newEntity<DbEntity>(typeName, {
    ...newEntityAttrs(transaction.drawing),
    ...(layerId && { layerId }),
    ...{ color, customedProps: { ...props, alignedDimensions } },
  })
  nameChain(transaction, chain, alignedDimensions)
}
