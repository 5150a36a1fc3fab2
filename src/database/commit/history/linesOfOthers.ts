import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { sameData } from '#database/core/objects/record.ts'
import { bboxContain } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, cross, distance, dot, leftNormal, lerp, mul, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { moveBetween, movedRecord } from '../records/carryOver.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import { type Ends, isJoinedLine, placeOn } from '../records/joinedLines.ts'
import { lineIn, withLine } from '../records/lineEnds.ts'
import { nameOf } from '../records/patches.ts'
import { Stretch } from './stretches.ts'
import { partOf, shared } from './successors.ts'
import { turnOf } from './wholeMoves.ts'

/** What somebody did to lines that others have moved and divided without his knowing, and to these. */

const NEAR = 1

/** What goes sideways of a way. */
function across([start, end]: Ends, by: Point): Point {
  const normal = leftNormal(unit(sub(end, start)))
  return mul(normal, dot(by, normal))
}

/** How far a line has been moved sideways; nothing when it was turned. */
function aside(from: Ends, to: Ends): Point | undefined {
  if (!runsAlong(from, to)) return undefined
  return across(from, sub(to[0], from[0]))
}

/** Where a point of a line goes when its ends go somewhere: along it only when its length stays. */
function carried(from: Ends, to: Ends, point: Point): Point {
  const at = placeOn(from, point) ?? 0
  const goal = lerp(...to, at)
  if (Math.abs(distance(...from) - distance(...to)) < NEAR) return { ...point, ...goal }
  return { ...point, ...add(point, across(from, sub(goal, lerp(...from, at)))) }
}

/** Who has moved a line that others have divided has moved all its pieces. */
function withPiecesOfOthers(
  commandName: string,
  step: readonly Decision[],
  theirs: readonly Change[],
): readonly Decision[] {
  const made = theirs.flatMap(({ action, object }) => {
    const ends = action === 'create' ? lineIn(object.attrs) : undefined
    return ends && !object.isDestroyed() ? [{ object, ends }] : []
  })
  if (!made.length) return step
  const { drawing } = made[0].object
  const decisions = step.filter(({ action, own }) => action === 'update' && own !== null)
  const stretch = Stretch.of(commandName, decisions.map(partOf))
  const turn = stretch ?? turnOf(drawing, commandName, step)
  const decided = new Set(step.flatMap((one) => (one.own === null ? [] : (drawing.getObject(nameOf(one)) ?? []))))
  return step.flatMap((one): Decision[] => {
    const { action, type, own } = one
    const object = drawing.getObject(nameOf(one))
    const { from, to } = partOf(one)
    const [was, is, now] = [from, to, object?.attrs].map(lineIn)
    const by = was && now && aside(was, now)
    if (action !== 'update' || own === null || !from || !to || !is || !by) return [one]
    const former = was.map((end) => add(end, by)) as Ends
    const isPiece = ({ object: piece, ends }: (typeof made)[number]) =>
      !decided.has(piece) &&
      piece.typeName === type &&
      piece.parentId === object?.parentId &&
      shared(former, ends) > NEAR
    const pieces = made.filter(isPiece)
    if (!pieces.length) return [one]
    // One may lie where two lines had met.
    for (const piece of pieces) decided.add(piece.object)
    // They may also have made it longer or shorter.
    const way = unit(sub(was[1], was[0]))
    const points = [now, ...pieces.map(({ ends }) => ends)].flat().toSorted((a, b) => dot(sub(a, b), way))
    const there: Ends = [points[0], points[points.length - 1]]
    const goal = there.map((end, i) => turn?.goalOf(end) ?? add(end, sub(is[i], was[i]))) as Ends
    const goalOf = (point: Point) => {
      if (stretch?.isSure(point)) return stretch.goalOf(point)
      const at = there.findIndex((end) => samePoint(end, point, NEAR))
      return at < 0 ? carried(there, goal, point) : { ...point, ...goal[at] }
    }
    const moved = (ends: Ends) => ends.map(goalOf) as Ends
    const [rest, left] = [withLine(to, moved(now)), withLine(from, now)]
    return [
      ...(sameData(rest, left) ? [] : [{ ...one, from: left, payload: rest, own: undefined }]),
      ...pieces.flatMap(({ object: piece, ends }): Decision[] => {
        const payload = withLine(piece.attrs, moved(ends))
        return sameData(payload, piece.attrs) ? [] : [{ action, type, object: piece, from: piece.attrs, payload }]
      }),
    ]
  })
}

const runsAlong = (line: Ends, other: Ends): boolean =>
  Math.abs(cross(unit(sub(line[1], line[0])), unit(sub(other[1], other[0])))) < 1e-3

/** What somebody has drawn to a line that others have moved meanwhile goes as far as that. */
function drawnToMovedLines(step: readonly Decision[], theirs: readonly Change[]): readonly Decision[] {
  const moved = theirs.flatMap(({ object, before, after }) => {
    const [from, to] = isJoinedLine(object) ? [lineIn(before), lineIn(after)] : []
    return from && to ? [{ from, to, parentId: object.parentId }] : []
  })
  if (!moved.length) return step
  const { drawing } = theirs[0].object
  const gone = new Map<string | undefined, { from: Ends; to: Ends }>()
  const there = step.map((one): Decision => {
    const { action, type, own, payload } = one
    const record = own?.to ?? payload
    const ends = action === 'create' && type ? lineIn(record) : undefined
    if (!ends || !isJoinedLine(one.object ?? drawing.createTempEntity(type as string, record))) return one
    const goals = ends.map((end) => {
      const line = moved.find(({ from, parentId }) => parentId === record.parent_id && placeOn(from, end) !== undefined)
      return line && carried(line.from, line.to, end)
    })
    // An end in the open goes along, so that the line keeps its way.
    const there = ends.map(
      (end, i) => goals[i] ?? { ...end, ...add(end, across(ends, sub(goals[1 - i] ?? ends[1 - i], ends[1 - i]))) },
    ) as Ends
    if (there.every((end, i) => samePoint(end, ends[i], NEAR))) return one
    gone.set(nameOf(one), { from: ends, to: there })
    return { ...one, payload: withLine(record, there), own: own === null ? null : undefined }
  })
  return gone.size ? withWhatStandsThere(there, gone) : there
}

/** Openings of new walls go with these, and their texts with them. */
function withWhatStandsThere(
  step: readonly Decision[],
  lines: ReadonlyMap<string | undefined, { from: Ends; to: Ends }>,
): readonly Decision[] {
  const ways = new Map<string | undefined, Point>()
  for (const one of step) {
    const { position, customedProps } = one.payload
    const line = one.action === 'create' && position ? lines.get(customedProps?.wallId) : undefined
    if (line) ways.set(nameOf(one), sub(carried(line.from, line.to, position), position))
  }
  return step.map((one) => {
    const by = one.object && (ways.get(nameOf(one)) ?? ways.get(one.payload.parent_id))
    return by ? { ...one, payload: movedRecord(one.object as DbObject, one.payload, by), own: undefined } : one
  })
}

/** What he has cut off something that others have moved since, such as a wire in which he has put a lamp, lies there. */
function cutOffMoved(step: readonly Decision[]): readonly Decision[] {
  const made = new Set(step.flatMap(({ action, own, type }) => (action === 'create' && own !== null ? type : [])))
  const moved = step.flatMap(({ action, own, type, from, object }) => {
    const isCut = made.has(type) && action === 'update' && own !== null && from && object instanceof DbEntity
    if (!isCut || isJoinedLine(object) || sameData(from, object.attrs)) return []
    const by = moveBetween(object, from, object.attrs)
    return by ? [{ type, by, box: object.drawing.createTempEntity(object.typeName, from).bbox() }] : []
  })
  if (!moved.length) return step
  return step.map((one): Decision => {
    const { action, type, payload, object } = one
    const cut = action === 'create' && object instanceof DbEntity ? moved.filter((other) => other.type === type) : []
    const box = cut.length ? (object as DbEntity).drawing.createTempEntity(type as string, payload).bbox() : undefined
    const [from] = cut.filter((other) => box && bboxContain(other.box, box))
    return from ? { ...one, payload: movedRecord(object as DbObject, payload, from.by), own: undefined } : one
  })
}

/** The step as he would have made it on the lines as they are now. */
export function onLinesOfOthers(
  commandName: string,
  step: readonly Decision[],
  theirs: readonly Change[] = [],
): readonly Decision[] {
  return drawnToMovedLines(withPiecesOfOthers(commandName, cutOffMoved(step), theirs), theirs)
}
