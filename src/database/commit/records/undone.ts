import type { DrawingBatch } from '#common/protocol/records.ts'

export const isUndoOrRedo = (commandName: string): boolean => /^(undo|redo)-/.test(commandName)

/** A longer row of steps is met one by one. */
const MOST = 50

/**
 * How many of the first batches somebody has done and taken back again, or the other way round, one after the other. Whoever was away meets them
 * as one, which changes nothing; one by one they would leave traces in what he has done meanwhile.
 */
export function countUndone(batches: readonly Pick<DrawingBatch, 'sessionId' | 'commandName'>[]): number {
  const open: string[] = []
  for (const [i, { sessionId, commandName }] of batches.slice(0, MOST).entries()) {
    if (sessionId !== batches[0].sessionId) return 0
    const last = open.at(-1)
    const [, redone] = /^redo-(.*)$/s.exec(commandName) ?? []
    if (commandName === `undo-${last}` || (redone && last === `undo-${redone}`)) open.pop()
    else open.push(redone ?? commandName)
    if (!open.length) return i + 1
  }
  return 0
}
