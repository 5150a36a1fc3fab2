import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'

/** What one draws at a time. What follows from it is done before the next step. */
export type Draw = (transaction: BatchRequestTransaction) => void | Promise<void>

export const at = ([x, y]: readonly [number, number]) => ({ x, y })
