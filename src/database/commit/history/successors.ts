import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import { known } from '../records/batchItems.ts'
import type { Ends } from '../records/joinedLines.ts'
import { lineIn, withLine } from '../records/lineEnds.ts'
import { textsIn } from '../records/namesInRecords.ts'
import { nameOf } from '../records/patches.ts'

/**
 * Passes divide lines and join them again, so what somebody has changed may have gone, and another one lies in its place.
 */

const NEAR = 1

function areInLine([a, b]: Ends, other: Ends): boolean {
  const way = unit(sub(b, a))
  return other.every((point) => Math.abs(cross(way, sub(point, a))) <= NEAR)
}

/** How much of their way two lines have in common. */
export function shared([a, b]: Ends, other: Ends): number {
  const way = unit(sub(b, a))
  if (!areInLine([a, b], other)) return 0
  const [from, to] = other.map((point) => dot(way, sub(point, a))).sort((one, two) => one - two)
  return Math.min(dot(way, sub(b, a)), to) - Math.max(0, from)
}

/** By name, what lies where the lines were that have gone with these changes. */
export function successorsIn(changes: readonly Change[]): Map<string, DbObject> {
  // What was taken away may have come back since.
  const last = new Map(changes.map((change) => [change.object.selId, change]))
  const there = [...last.values()].flatMap(({ action, object, before, after }) => {
    const ends = action === 'destroy' ? undefined : lineIn(after)
    return ends ? [{ object, ends, was: action === 'create' ? undefined : lineIn(before) }] : []
  })
  const found = new Map<string, DbObject>()
  for (const { action, object, before } of there.length ? changes : []) {
    const isGone = action === 'destroy' && last.get(object.selId)?.action === action
    const ends = isGone ? lineIn(before) : undefined
    if (!ends) continue
    const [best] = there
      // What other objects show may lie alike in its own block.
      .filter((one) => one.object.typeName === object.typeName && one.object.parentId === object.parentId)
      // What has lain there all the time is another one.
      .map(({ object, ends: is, was }) => ({
        object,
        length: shared(ends, is) - Math.max(0, was ? shared(ends, was) : 0),
      }))
      .sort((a, b) => b.length - a.length)
    if (best && best.length > NEAR) found.set(object.selId, best.object)
  }
  return found
}

/** What passes have made again is another object of the same name. */
const isHere = (drawing: DbDrawing, name: string): boolean => known(drawing, name)?.isDestroyed() === false

function renamed<T>(value: T, successors: ReadonlyMap<string, DbObject>): T {
  if (typeof value === 'string') return (successors.get(value)?.selId ?? value) as T
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((one) => renamed(one, successors)) as T
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, renamed(one, successors)])) as T
}

/**
 * What was decided about lines that have gone holds for those in their place. Of a line that lies in other pieces now each
 * end goes where the piece went that had it.
 */
export function decidedOf(step: readonly Decision[], heirs: ReadonlyMap<string, DbObject>): readonly Decision[] {
  // An earlier step that was done again may have brought back what had gone.
  const successors = new Map([...heirs].filter(([name, { drawing }]) => !isHere(drawing, name)))
  const ways = step.flatMap((one) => (one.own === null ? [] : waysOf(one)))
  const decided = new Set(step.flatMap((one) => (one.own === null ? [] : (nameOf(one) ?? []))))
  const isGone = ({ action, object, own }: Decision) =>
    action === 'update' &&
    own !== null &&
    object !== undefined &&
    !isHere(object.drawing, object.selId) &&
    !successors.has(object.selId)
  const gone = new Set(step.flatMap((one) => (isGone(one) ? (nameOf(one) ?? []) : [])))
  const isAll = step.every((one) => one.own === null || !lineIn(partOf(one).from) || gone.has(nameOf(one) ?? ''))
  /** What has only gone along with that, and not with a whole side of the plan. A pipe names what stands on it, and doesn't hang on that. */
  const isLeft = (one: Decision) => {
    if (!gone.size || !isAll || one.action !== 'update' || gone.has(nameOf(one) ?? '')) return false
    const { parent_id: _parent, id: _id, ...record } = partOf(one).from ?? {}
    if (lineIn(record)) return false
    const hosts = [...textsIn(record)].filter((name) => decided.has(name))
    return hosts.length > 0 && hosts.every((name) => gone.has(name))
  }
  return step.flatMap((one): Decision[] => {
    if (isLeft(one)) return []
    const successor = one.action === 'create' ? undefined : successors.get(nameOf(one) ?? '')
    // It was decided about by itself.
    if (successor && (one.own === null || decided.has(successor.selId))) return []
    const { payload, from, own, object } = one
    const there = successors.size
      ? {
          ...one,
          payload: renamed(payload, successors),
          from: renamed(from, successors),
          own: renamed(own, successors),
          object: successor ?? object,
        }
      : one
    return [inPresentPieces(there, ways, successor !== undefined)]
  })
}

interface Way {
  line: Ends
  type?: string
  end: Point
  goal: Point
}

export const partOf = ({ own, from, payload }: Decision) => own ?? { from, to: payload }

function waysOf(one: Decision): Way[] {
  const { from, to } = partOf(one)
  const [line, is] = [lineIn(from), lineIn(to)]
  return one.action === 'update' && line && is ? line.map((end, i) => ({ line, type: one.type, end, goal: is[i] })) : []
}

function inPresentPieces(one: Decision, ways: readonly Way[], isOther: boolean): Decision {
  const present = one.action === 'update' && one.own !== null ? lineIn(one.object?.attrs) : undefined
  const { from, to } = partOf(one)
  const own = present ? waysOf(one) : []
  const isOwn = (point: Point) => own.some(({ end }) => samePoint(end, point, NEAR))
  // One that was moved elsewhere may lie where another one had been.
  if (!present || !from || !to || !own.length || present.every(isOwn) || !areInLine(present, own[0].line)) return one
  const pulled = own.filter(({ end, goal }) => !samePoint(end, goal, NEAR))
  // Who has changed something else about a line hasn't put its successor elsewhere.
  const hasStayed = isOther && !pulled.length
  const goalOf = (point: Point) =>
    [...own, ...ways].find(
      (way) => way.type === one.type && samePoint(way.end, point, NEAR) && areInLine(present, way.line),
    )?.goal
  const goals = present.map((point) => (hasStayed ? point : goalOf(point)))
  // An end that was pulled aside by itself may be no end any more.
  const isLost = isOther && pulled.length === 1 && !areInLine(own[0].line, [pulled[0].goal, pulled[0].end])
  const [start, end] = goals.every(Boolean) || !isLost ? goals : present
  if (!start || !end) return one
  return { ...one, from: withLine(from, present), payload: withLine(to, [start, end]), own: undefined }
}
