import type { OperateOption } from '#commands/review/comments.ts'
import type { Piece } from '#commands/review/pieces.ts'

export interface PreviewChange {
  operate: OperateOption
  /** What was undone or done again. */
  subOperate?: OperateOption
  data: readonly Piece[]
}

const takesAway = ({ operate, subOperate }: PreviewChange) =>
  operate === 'UNDO' ? subOperate === 'CREATE' : (operate === 'REDO' ? subOperate : operate) !== 'CREATE'

/** The parts of a comment that isn't sent yet, in the order in which they were made. */
export function changePreviews(pieces: readonly Piece[], change: PreviewChange): readonly Piece[] {
  const changed = new Set(change.data.map(({ index }) => index))
  const others = pieces.filter(({ index }) => !changed.has(index))
  return takesAway(change) ? others : [...others, ...change.data].sort((a, b) => a.index - b.index)
}
