import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, distance, lerp, samePoint, sub, unit } from '#geometry/base/vec.ts'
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
  /** As the step had left it, where the person himself had moved it. */
  left?: Ends
}

const isBeside = ([a, b]: Ends, point: Point): boolean => Math.abs(cross(unit(sub(b, a)), sub(point, a))) < NEAR

/** The line as it was, with what others have done to its pieces since; nothing where these no longer lie in one line. */
function wholeOf(was: Ends, parts: readonly { left: Ends; now: Ends }[]): Ends | undefined {
  const [{ now }] = parts
  if (samePoint(...now, NEAR) || !parts.every((part) => part.now.every((end) => isBeside(now, end)))) return undefined
  const ends = parts.flatMap((part) => part.left.map((left, i) => ({ left, now: part.now[i] })))
  const [start, end] = was.map((point) => {
    const [nearest] = ends.toSorted((a, b) => distance(a.left, point) - distance(b.left, point))
    return add(point, sub(nearest.now, nearest.left))
  })
  return samePoint(start, end, NEAR) ? undefined : [start, end]
}

/** What the person himself had moved was whole as he had left it, the rest before his step. */
const wholeIn = ({ own, payload }: Decision): Ends | undefined =>
  own === undefined ? undefined : endsOf(own ? own.from : payload)

const linesIn = (drawing: DbDrawing, step: readonly Decision[], action: Decision['action']): Line[] =>
  step.flatMap((one) => {
    const was = one.action === action && (one.own === null || action === 'update') ? wholeIn(one) : undefined
    const object = was && drawing.getObject(nameOf(one))
    const left = one.own ? endsOf(one.from) : undefined
    return was && isJoinedLine(object) && !object.isDestroyed() ? [{ object, was, left }] : []
  })

/**
 * Lines that a step had divided at what it moved are whole again when that is taken back: otherwise the pieces would go
 * along. Where something else ends at them they are divided anew. Answers the step and what others have done, as they are
 * then.
 */
export function joinDivided(
  transaction: DbTransaction,
  step: readonly Decision[],
  theirs: readonly Change[],
): { step: readonly Decision[]; theirs: readonly Change[] } {
  const { drawing } = transaction
  const wholes = linesIn(drawing, step, 'update')
  const pieces = new Set(wholes.length ? linesIn(drawing, step, 'destroy') : [])
  const changed = new Set<DbObject>()
  for (const { object, was, left } of wholes) {
    // What lies on that which is left of it belongs to another line.
    const isPart = ({ was: ends }: Line) => {
      const middle = lerp(ends[0], ends[1], 0.5)
      const isLeft = left && placeOn(left, middle) !== undefined
      return ends.every((end) => isBeside(was, end)) && placeOn(was, middle) !== undefined && !isLeft
    }
    const own = left ? [...pieces].filter((piece) => piece.object.typeName === object.typeName && isPart(piece)) : []
    const parts = own.map((piece) => ({ left: piece.was, now: endsOf(piece.object.attrs) ?? piece.was }))
    const whole = left && own.length ? wholeOf(was, [{ left, now: endsOf(object.attrs) ?? left }, ...parts]) : undefined
    if (!whole) continue
    object.replaceAttrs(withEnds(object.attrs, whole))
    transaction.updateEntity(object)
    for (const piece of own) {
      transaction.destroyEntity(piece.object)
      transaction.heirs.set(piece.object, new Set([object]))
      pieces.delete(piece)
      changed.add(object).add(piece.object)
    }
  }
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
        transaction.heirs.set(piece.object, new Set([object]))
        pieces.delete(piece)
        changed.add(object).add(piece.object)
        break
      }
  }
  if (!changed.size) return { step, theirs }
  const asWhole = (one: Decision): Decision => {
    const object = one.own && one.from ? drawing.getObject(nameOf(one)) : undefined
    const ends = object && changed.has(object) ? endsOf(one.own?.from) : undefined
    return ends ? { ...one, from: withEnds(one.from as ObjectAttrs, ends) } : one
  }
  return {
    step: step.map(asWhole),
    theirs: theirs.flatMap((change) => {
      if (!changed.has(change.object)) return [change]
      return change.object.isDestroyed() ? [] : [{ ...change, after: change.object.attrs }]
    }),
  }
}
