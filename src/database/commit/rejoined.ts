import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import type { Change } from './changes.ts'
import type { Decision } from './decide.ts'
import { type Ends, endsOf, isJoinedLine, placeOn, withEnds } from './joinedSince.ts'
import { nameOf } from './replay.ts'
import type { DbTransaction } from './transaction.ts'

const NEAR = 1e-2

/** The line that two make which lie in one and touch each other. */
function joined(line: Ends, piece: Ends): Ends | undefined {
  for (const i of [0, 1])
    for (const k of [0, 1]) {
      if (!samePoint(line[i], piece[k], NEAR)) continue
      const [far, goal] = [line[1 - i], piece[1 - k]]
      if (placeOn([far, goal], line[i]) === undefined || distance(far, goal) < NEAR) continue
      return i ? [far, goal] : [goal, far]
    }
  return undefined
}

interface Line {
  object: DbObject
  /** As it was in one piece. */
  was: Ends
}

/** What the person himself had moved was whole as he had left it, the rest before his step. */
const wholeIn = ({ own, payload }: Decision): Ends | undefined =>
  own === undefined ? undefined : endsOf(own ? own.from : payload)

const linesIn = (drawing: DbDrawing, step: readonly Decision[], action: Decision['action']): Line[] =>
  step.flatMap((one) => {
    const was = one.action === action && (one.own === null || action === 'update') ? wholeIn(one) : undefined
    const object = was && drawing.getObject(nameOf(one))
    return was && isJoinedLine(object) && !object.isDestroyed() ? [{ object, was }] : []
  })

/**
 * Lines that a step had divided at what it moved are whole again when that is taken back: otherwise the pieces would go
 * along. Where something else ends at them they are divided anew. Answers what others have done, as it is then.
 */
export function joinDivided(
  transaction: DbTransaction,
  step: readonly Decision[],
  theirs: readonly Change[],
): readonly Change[] {
  const { drawing } = transaction
  const wholes = linesIn(drawing, step, 'update')
  const pieces = new Set(wholes.length ? linesIn(drawing, step, 'destroy') : [])
  const changed = new Set<DbObject>()
  for (let known = -1; known !== pieces.size; ) {
    known = pieces.size
    for (const piece of pieces)
      for (const { object, was } of wholes) {
        const [line, end] = [endsOf(object.attrs), endsOf(piece.object.attrs)]
        const whole = piece.was.every((point) => placeOn(was, point) !== undefined) && line && end && joined(line, end)
        if (!whole || piece.object.typeName !== object.typeName) continue
        object.replaceAttrs(withEnds(object.attrs, whole))
        transaction.updateEntity(object)
        transaction.destroyEntity(piece.object)
        pieces.delete(piece)
        changed.add(object).add(piece.object)
        break
      }
  }
  if (!changed.size) return theirs
  return theirs.flatMap((change) => {
    if (!changed.has(change.object)) return [change]
    return change.object.isDestroyed() ? [] : [{ ...change, after: change.object.attrs }]
  })
}
