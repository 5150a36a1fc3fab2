import { nameInMeasured } from '#commands/dimension/measured.ts'
import type { EditorHost } from '#commands/framework/host.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { associativeDimensionsIsOpen } from '#database/entities/dimension/association.ts'
import { type ChainItem, measuredPoints } from '#database/entities/dimension/continued/chain.ts'
import { isTied } from '#database/entities/dimension/following.ts'
import type { AxisDimensionProps } from '../../objects/annotation/axis/axisProps.ts'
import { axesAt, chainOnAxes, startsOf, withAxes } from '../../objects/annotation/axis/ties.ts'

type Props = Partial<AxisDimensionProps & { alignedDimensions: ChainItem[] }>

/** The numbers of axes, or the distances between them, as they go with the axes; unless dimensions stay where they are. */
export function onAxes<P extends Props>(drawing: DbDrawing, editor: EditorHost, props: P): P {
  if (!associativeDimensionsIsOpen(editor)) return props
  const { alignedDimensions: items } = props
  if (items?.length) return { ...props, alignedDimensions: chainOnAxes(items, axesAt(drawing, measuredPoints(items))) }
  if (!props.lefts) return props
  const whole = props as unknown as AxisDimensionProps
  return withAxes(whole, axesAt(drawing, startsOf(whole))) as unknown as P
}

/** Lets the axes know who goes with them. Queues only. */
export function nameInAxes(transaction: BatchRequestTransaction, follower: DbEntity): void {
  if (isTied(follower)) nameInMeasured(transaction, follower, follower.getAssociatedEntities())
}
