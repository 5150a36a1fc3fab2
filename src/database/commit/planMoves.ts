import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Change } from './changes.ts'
import type { Decision } from './decide.ts'
import { nameOf } from './replay.ts'
import { isPartOf, movedLine, recordedAs, settled, WholeMove, wholeMoveBy } from './wholeMoves.ts'

/** A batch by which somebody has moved, turned or mirrored the plan, and everything that went along. */
export interface PlanMove {
  /** As batches of others are counted. */
  at: number
  move: WholeMove
  readonly moved: Set<string>
  lines: ReadonlySet<DbObject>
}

export function planMoveOf(drawing: DbDrawing, changes: readonly Change[], at: number): PlanMove | undefined {
  const lines = changes.flatMap(({ object, before, after }) => movedLine(object, before, after))
  const made = new Set(changes.flatMap(({ action, object }) => (action === 'create' ? object : [])))
  const move = WholeMove.of(drawing, lines, (line) => made.has(line))
  if (!move) return undefined
  const moved = changes.flatMap(({ action, object }) => (action === 'update' ? object.selId : []))
  return { at, move, moved: new Set(moved), lines: new Set(lines.map(({ object }) => object)) }
}

/** A record of an object as these moves have taken it along. */
export function takenBy(moves: readonly PlanMove[], object: DbObject, record: ObjectAttrs): ObjectAttrs {
  return moves.reduce((there, { move, moved }) => (moved.has(object.selId) ? move.of(object, there) : there), record)
}

/** What the last undo or redo has taken away is known as it was then. */
export const isBefore = ({ since = 0 }: Decision, { at }: PlanMove): boolean => at > since

/** Without those of a part that the step itself moves along with the rest. */
export function movesBeside(
  drawing: DbDrawing,
  moves: readonly PlanMove[],
  step: readonly Decision[],
): readonly PlanMove[] {
  const own = moves.length ? wholeMoveBy(drawing, step, []) : undefined
  return own ? moves.filter(({ lines }) => !isPartOf(lines, own.lines)) : moves
}

/** A step as if it had been made after these moves. What it makes is taken along when it is there. */
export function afterMoves(
  drawing: DbDrawing,
  moves: readonly PlanMove[],
  step: readonly Decision[],
): readonly Decision[] {
  if (!moves.length) return step
  return step.map((one): Decision => {
    const object = one.action === 'create' ? undefined : drawing.getObject(nameOf(one))
    const later = moves.filter((move) => isBefore(one, move))
    if (!object || object.parentId !== drawing.id || !later.some(({ moved }) => moved.has(object.selId))) return one
    return recordedAs(one, (record) => settled(takenBy(later, object, record), object.attrs))
  })
}
