import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Axis, between, isArc, pointOn, positionOn, reversed } from '#plugins/shared/joints/axis.ts'
import type { JointKind } from '#plugins/shared/joints/joinLines.ts'
import { JOINT, type Spoke } from '#plugins/shared/joints/nearby.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { axisOf, swappedSides } from './wallAxis.ts'
import { formattedKeys, isWall, type Wall, type WallParams } from './wallProps.ts'

/** A wall along the one with which the search began, from 0 to 1 where that one stands. */
interface Piece {
  wall: Wall
  from: number
  to: number
  /** It runs the other way. */
  isReversed: boolean
}

/** Whether the second one could be a stretch of the first: its other end meets this one's, or it runs the same way. */
export function isAlike(kept: Spoke<Wall>, gone: Spoke<Wall>): boolean {
  const own = kept.line.customedProps
  // The other one may run the opposite way.
  const its = kept.end === gone.end ? swappedSides(gone.line.customedProps) : gone.line.customedProps
  const isSameLayer = kept.line.layer === gone.line.layer
  return isSameLayer && formattedKeys.every((key) => (own[key] ?? false) === (its[key] ?? false))
}

/** Nothing when the wall doesn't lie in the same line or round the same arc. */
function along(base: Axis, wall: Wall): Piece | undefined {
  const { axis } = wall
  if (isArc(base) !== isArc(axis)) return undefined
  const [a, middle, b] = [axis.start, pointOn(axis, 0.5), axis.end].map((point) => ({
    point,
    at: positionOn(base, point),
  }))
  if (![a, middle, b].every(({ point, at }) => samePoint(pointOn(base, at), point, JOINT))) return undefined
  return { wall, from: Math.min(a.at, b.at), to: Math.max(a.at, b.at), isReversed: a.at > b.at }
}

/** The walls that go on where this one ends, or lie on it or on each other: all that is left of a divided one. */
function pilePieces(first: Wall, { isAlike }: JointKind<Wall>): Piece[] {
  const base = first.axis
  const slack = JOINT / (base.getLength() || 1)
  const pile: Piece[] = [{ wall: first, from: 0, to: 1, isReversed: false }]
  const known = new Set([first])
  for (const own of pile)
    for (const other of first.drawing.searchEntities(expandBbox(own.wall.axis.getBbox(), JOINT))) {
      if (!isWall(other) || known.has(other) || other.isDestroyed() || other.parentId !== first.parentId) continue
      const piece = along(base, other)
      if (!piece || Math.min(piece.to, own.to) - Math.max(piece.from, own.from) < -slack) continue
      known.add(other)
      const end = piece.isReversed ? 'end' : 'start'
      if (isAlike({ line: first, end: 'end' }, { line: other, end })) pile.push(piece)
    }
  return pile
}

/** The walls that stand now where this one stood alone, when it has only become shorter since. */
export function dividedOff(wall: Wall, former: Axis): Wall[] {
  const slack = JOINT / (former.getLength() || 1)
  const own = along(former, wall)
  const isWithin = ({ from, to }: Piece) => from >= -slack && to <= 1 + slack
  if (!own || !isWithin(own) || own.to - own.from > 1 - slack) return []
  return wall.drawing.searchEntities(expandBbox(former.getBbox(), JOINT)).filter((other): other is Wall & DbEntity => {
    if (!isWall(other) || other === wall || other.isDestroyed() || other.parentId !== wall.parentId) return false
    const piece = along(former, other)
    const end = piece?.isReversed === own.isReversed ? 'start' : 'end'
    return piece !== undefined && isWithin(piece) && isAlike({ line: wall, end: 'end' }, { line: other, end })
  })
}

/** Whether one of these records is that of a wall which runs there as well. */
export const isTakenIn = (
  axis: Axis,
  records: readonly { customType?: string; customedProps?: WallParams }[],
): boolean =>
  records.some(
    ({ customType, customedProps }) =>
      customType === ArchObjectNameEnum.Wall &&
      customedProps !== undefined &&
      axisOf(customedProps).isPtOn(pointOn(axis, 0.5)),
  )

/**
 * When two people divide a wall at once, each shortens it and adds the rest, so that the pieces lie on each other. Each
 * stretch between two of their ends is left to one of them; what is left over goes.
 */
export function untangle(changes: PendingChanges, kind: JointKind<Wall>): void {
  const seen = new Set<Wall>()
  for (const first of [...changes.updateItems.values()]) {
    if (!isWall(first) || first.isDestroyed() || seen.has(first)) continue
    const pile = pilePieces(first, kind)
    for (const { wall } of pile) seen.add(wall)
    if (pile.length < 2) continue
    const base = first.axis
    const slack = JOINT / (base.getLength() || 1)
    const ends = pile.flatMap(({ from, to }) => [from, to]).sort((a, b) => a - b)
    const stops = ends.filter((at, i) => !i || at - ends[i - 1] > slack)
    const left = new Set(pile)
    const taken: { piece: Piece; from: number; to: number }[] = []
    stops.slice(1).forEach((to, i) => {
      const from = stops[i]
      const [piece] = [...left]
        .filter((one) => one.from <= from + slack && one.to >= to - slack)
        .sort((a, b) => a.to - b.to || a.wall.order - b.wall.order)
      const last = taken.at(-1)
      if (piece) {
        left.delete(piece)
        taken.push({ piece, from, to })
      } else if (last) last.to = to
    })
    for (const { piece, from, to } of taken) {
      const { wall, isReversed } = piece
      const axis = between(base, pointOn(base, from), pointOn(base, to))
      const own = isReversed ? reversed(axis) : axis
      if (samePoint(own.start, wall.axis.start, JOINT) && samePoint(own.end, wall.axis.end, JOINT)) continue
      kind.setAxis(wall, own)
      changes.updateEntity(wall)
    }
    for (const { wall, from, to } of left) {
      const heir = taken.find((one) => one.from < to - slack && one.to > from + slack)
      if (heir) kind.merge(heir.piece.wall, wall)
      changes.destroyEntity(wall)
    }
  }
}
