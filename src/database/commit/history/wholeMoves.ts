import { EspecialTypeEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isPoint } from '#database/core/objects/pulled.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { bboxContain, boxesMeet, countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { cross, distance, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import { type Ends, endsOf, haveSameEnds, isJoinedLine, linesApart } from '../records/joinedLines.ts'
import { lineIn } from '../records/lineEnds.ts'
import { entitiesNamedIn } from '../records/namesInRecords.ts'
import { nameOf } from '../records/patches.ts'
import { partOf, successorsIn } from './successors.ts'

/**
 * Somebody has moved, turned or mirrored a plan as a whole while another one worked at it: what that one has done is then
 * done in the plan as it lies now, with what is new in it.
 */

interface MovedLine {
  object: DbObject
  from: Ends
  to: Ends
}

const NEAR = 1e-2

/** Fewer lines may have gone the same way by chance. */
const FEWEST_LINES = 3
const MOST_TRIED = 50
/** Of the lines that have changed. */
const MOST_LINES = 0.6

function boxOf(entity: DbEntity): Bbox {
  const ends = endsOf(entity.attrs)
  return ends ? countPointsBbox(ends) : entity.bbox()
}

/** Whether nothing takes it along but whoever moves it: a note, a symbol, a piece of furniture. */
const isFree = (one: DbEntity): boolean =>
  one.parentId === one.drawing.id &&
  !isJoinedLine(one) &&
  !one.isDimension &&
  !entitiesNamedIn(one.drawing, one.attrs).size

/** What is known of a plan that was moved. */
interface Gone {
  /** The names of what has gone with it. */
  moved: ReadonlySet<string>
  /** New to whoever has moved it. */
  made?: ReadonlySet<DbObject>
  beside?: readonly Ends[]
  /** What was made in one step, such as the copies of several walls, goes or stays together. */
  isOne?: boolean
}

type Measuring = DbEntity & { measuresOne?(names: ReadonlySet<string>): boolean }
/** Whether it tells something of one of these, beside which it may stand. */
const tellsOfOne = (object: Measuring, names: ReadonlySet<string>): boolean =>
  object.measuresOne?.(names) ||
  [...entitiesNamedIn(object.drawing, object.attrs)].some(({ selId }) => names.has(selId))

/** Whether one end has stayed where it was. */
const isPulled = ({ from, to }: MovedLine): boolean =>
  samePoint(from[0], to[0], NEAR) !== samePoint(from[1], to[1], NEAR)

/** Whether some ends have gone one way and the others have stayed: a side that is pushed over the rest looks mirrored. */
function arePulled(lines: readonly MovedLine[]): boolean {
  // Who turns a plan makes nothing in it longer or shorter.
  if (lines.some((line) => isPulled(line) && Math.abs(distance(...line.from) - distance(...line.to)) > NEAR))
    return true
  const ways = lines.flatMap(({ from, to }) => from.map((end, i) => sub(to[i], end)))
  const gone = ways.filter((way) => !samePoint(way, { x: 0, y: 0 }, NEAR))
  return gone.length < ways.length && gone.every((way) => samePoint(way, gone[0], NEAR))
}

class WholeMove {
  private constructor(
    /** Where the plan had been. */
    private readonly box: Bbox,
    private readonly angle: number,
    private readonly isMirrored: boolean,
    private readonly offset: Point,
  ) {}

  /** Nothing when these lines have gone different ways, or others among them have stayed. */
  static of(
    drawing: DbDrawing,
    lines: readonly MovedLine[],
    isNew = (_line: DbObject) => false,
    theirs: readonly Change[] = [],
  ): WholeMove | undefined {
    const move = WholeMove.mostly(lines, lines.length)
    return move?.hasLeft(drawing, lines, isNew, theirs) ? undefined : move
  }

  /** Of a command that turns or mirrors: then a single line says enough. */
  static turning(lines: readonly MovedLine[], isMirrored: boolean): WholeMove | undefined {
    const [first] = lines
    if (!first) return undefined
    const move = WholeMove.ofLine(countPointsBbox(first.from), first.from, first.to, isMirrored, 0)
    return lines.every((line) => move.has(line)) ? move : undefined
  }

  /** The way that so many of these lines have gone. */
  static mostly(lines: readonly MovedLine[], fewest: number): WholeMove | undefined {
    if (lines.length < FEWEST_LINES) return undefined
    const box = countPointsBbox(lines.flatMap(({ from }) => from))
    const find = (ends: readonly number[], has: (move: WholeMove, line: MovedLine) => boolean) => {
      for (const { from, to } of lines.slice(0, Math.min(lines.length - fewest + 1, MOST_TRIED)))
        for (const isMirrored of [false, true])
          for (const end of ends) {
            const move = WholeMove.ofLine(box, from, to, isMirrored, end)
            const gone = lines.filter((line) => has(move, line))
            // All of them in one line say nothing of a mirror.
            const way = sub(from[1], from[0])
            const isClear = gone.some((line) =>
              line.from.some((point) => Math.abs(cross(way, sub(point, from[0]))) > NEAR * distance(...from)),
            )
            const isMoved = !gone.every((line) => samePoint(line.from[0], line.to[0], NEAR))
            // Of a house that was mirrored at one of its walls all lines have gone so.
            const isPull = gone.length < lines.length && (move.isTurn ? arePulled(gone) : lines.some(isPulled))
            if (gone.length >= fewest && isClear && isMoved && !isPull) return move
          }
      return undefined
    }
    return (
      find([0], (move, line) => move.has(line)) ??
      // In a plan that was turned they may have been cut or made longer since.
      (fewest < lines.length ? find([0, 1], (move, line) => move.isTurn && move.hasTaken(line)) : undefined)
    )
  }

  private static ofLine(box: Bbox, from: Ends, to: Ends, isMirrored: boolean, end: number): WholeMove {
    const [was, is] = [sub(from[1], from[0]), sub(to[1], to[0])]
    const base = isMirrored ? { x: was.x, y: -was.y } : was
    const angle = Math.atan2(cross(base, is), dot(base, is))
    const turn = new WholeMove(box, angle, isMirrored, { x: 0, y: 0 })
    return new WholeMove(box, angle, isMirrored, sub(to[end], turn.goalOf(from[end])))
  }

  get isTurn(): boolean {
    return this.isMirrored || Math.abs(this.angle) > 1e-6
  }

  has({ from, to }: Pick<MovedLine, 'from' | 'to'>): boolean {
    return from.every((end, i) => samePoint(this.goalOf(end), to[i], NEAR))
  }

  /** Whether a line lies in its own as this has moved it, however long it is: it may have been cut since. */
  hasTaken({ from, to }: MovedLine): boolean {
    const [start, end] = from.map((point) => this.goalOf(point))
    const way = unit(sub(end, start))
    return to.every((point) => Math.abs(cross(way, sub(point, start))) < NEAR) && dot(way, sub(to[1], to[0])) > 0
  }

  goalOf({ x, y }: Point): Point {
    const [cos, sin] = [Math.cos(this.angle), Math.sin(this.angle)]
    const up = this.isMirrored ? -y : y
    return { x: cos * x - sin * up + this.offset.x, y: sin * x + cos * up + this.offset.y }
  }

  /** Where the plan had been, and where it is. */
  private get places(): Bbox[] {
    const { minX, minY, maxX, maxY } = this.box
    const corners = [minX, maxX].flatMap((x) => [minY, maxY].map((y) => this.goalOf({ x, y })))
    return [this.box, countPointsBbox(corners)]
  }

  /** Whether other lines among these have stayed, which others may have moved since. */
  hasLeft(
    drawing: DbDrawing,
    lines: readonly MovedLine[],
    isNew: (line: DbObject) => boolean,
    theirs: readonly Change[] = [],
  ): boolean {
    const moved = new Set(lines.map(({ object }) => object))
    const former = new Map<DbObject, Bbox>()
    // What another one lies in place of now hasn't stayed.
    const successors = successorsIn(theirs)
    for (const { object, before } of theirs) {
      const ends = former.has(object) || successors.has(object.selId) ? undefined : endsOf(before)
      if (ends) former.set(object, countPointsBbox(ends))
    }
    return [...drawing.searchEntities(this.box), ...former.keys()].some((one) => {
      if (!isJoinedLine(one) || !endsOf(one.attrs) || moved.has(one) || isNew(one)) return false
      return boxesMeet(former.get(one) ?? boxOf(one), this.box)
    })
  }

  /**
   * What is new in the plan goes along, with what has been built on to that, and what measures something of these names
   * from outside. Answers what does.
   */
  take(objects: readonly DbObject[], { moved, made, beside = [], isOne }: Gone): DbObject[] {
    const taken: DbObject[] = []
    const isKnown = (one: DbEntity) => moved.has(one.selId) || made?.has(one) || objects.includes(one)
    const hasLeftFree = this.places.some((box) =>
      objects[0]?.drawing
        .searchEntities(box)
        .some((one) => isFree(one) && !isKnown(one) && bboxContain(box, one.bbox())),
    )
    const own = objects.filter(
      (one): one is DbEntity => one instanceof DbEntity && !one.isDestroyed() && one.parentId === one.drawing.id,
    )
    const boxes = [this.box, ...beside.map(countPointsBbox)]
    const byName = new Map(own.map((one) => [one.selId, one]))
    for (let left = own, known = -1; known !== left.length; ) {
      known = left.length
      left = left.filter((object) => {
        // An opening goes where its wall does.
        const box = boxOf(byName.get(object.attrs.customedProps?.wallId) ?? object)
        if (hasLeftFree && isFree(object)) return true
        const isAlong = isOne && taken.some(isJoinedLine)
        if (!isAlong && !boxes.some((one) => boxesMeet(one, box)) && !tellsOfOne(object, moved)) return true
        if (isJoinedLine(object) && endsOf(object.attrs)) boxes.push(box)
        // Its texts stand for themselves.
        const parts = objects.filter(({ parentId }) => parentId === object.selId)
        for (const one of new Set([object, ...object.childEntities(), ...parts]))
          one.replaceAttrs(this.of(one, one.attrs))
        taken.push(object)
        return false
      })
    }
    return taken
  }

  /** A record of the object as the plan has taken it along. */
  of<A extends ObjectAttrs>(object: DbObject<A>, record: A): A {
    const copy = object.drawing.createTempEntity(object.typeName, { ...record })
    if (!(copy instanceof DbEntity)) return record
    if (this.isMirrored) copy.mirror?.({ x: 0, y: 0 }, { x: 1, y: 0 })
    if (Math.abs(this.angle) > 1e-9) copy.rotate?.(this.angle, { x: 0, y: 0 })
    copy.translate?.(this.offset)
    return copy.attrs as A
  }
}

/** Numbers that only a calculation has made differ are those that are there. */
function settled<T>(value: T, present: unknown): T {
  if (typeof value === 'number')
    return (typeof present === 'number' && Math.abs(value - present) < 1e-6 ? present : value) as T
  if (typeof value !== 'object' || value === null || typeof present !== 'object' || present === null) return value
  const there = present as Record<string, unknown>
  if (Array.isArray(value)) return value.map((one, i) => settled(one, there[i])) as T
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, settled(one, there[key])])) as T
}

/** A decision with other records in place of its own. */
function recordedAs(one: Decision, there: (record: ObjectAttrs) => ObjectAttrs): Decision {
  const { type, payload, from, own } = one
  // It has no record.
  if (type === EspecialTypeEnum.setEntityMatrix) return one
  return {
    ...one,
    offset: undefined,
    payload: there(payload),
    from: from && there(from),
    own: own && { from: own.from && there(own.from), to: own.to && there(own.to) },
  }
}

const pointsIn = (value: unknown): Point[] =>
  isPoint(value) ? [value] : typeof value === 'object' && value ? Object.values(value).flatMap(pointsIn) : []

/** How far apart two records of an object lie; nothing when they don't tell. */
function apart({ drawing, typeName }: DbObject, one: ObjectAttrs, other: ObjectAttrs): number | undefined {
  if (endsOf(one)) return linesApart(one, other)
  const [places, others] = [one, other].map(pointsIn)
  if (places.length && places.length === others.length)
    return places.reduce((sum, place, i) => sum + distance(place, others[i]), 0)
  const [a, b] = [one, other].map((record) => drawing.createTempEntity(typeName, { ...record }))
  if (!(a instanceof DbEntity && b instanceof DbEntity)) return undefined
  const [was, is] = [a.bbox(), b.bbox()]
  return distance({ x: was.minX, y: was.minY }, { x: is.minX, y: is.minY })
}

/** How something of the plan has gone: with it, or by itself. */
export function hasGone(move: WholeMove, object: DbObject, before: ObjectAttrs, after: ObjectAttrs): boolean {
  const [there, here] = [apart(object, move.of(object, before), after), apart(object, before, after)]
  if (there === undefined || here === undefined) return !sameData(before, after)
  // What lies on the line of a mirror has stayed where it was.
  return there < here || there < NEAR
}

export interface Placed {
  /** How others have moved the plan since the step was made. */
  taken?: WholeMove
  /** How the step itself does, with what they have changed in it. */
  given?: WholeMove
  /** How it turns a part of the plan. */
  turned?: WholeMove
  step: readonly Decision[]
  theirs: readonly Change[]
}

/** How others have moved the plan as a whole, or turned a part of it, and the lines that they have moved. */
export function movedPlan(
  drawing: DbDrawing,
  theirs: readonly Change[],
  shapes: ReadonlyMap<DbObject, ObjectAttrs> = new Map(),
): { move?: WholeMove; lines: readonly MovedLine[]; isPart?: boolean } {
  const joined = theirs.flatMap(({ object, before, after }) => movedLine(object, before, after))
  const things = Array.from(shapes, ([object, from]) => ({ object, from, to: object.attrs }))
  const lines = joined.length ? joined : thingsOf(drawing, things)
  const made = new Set(theirs.flatMap(({ action, object }) => (action === 'create' ? object : [])))
  const move = WholeMove.mostly(lines, joined.length ? Math.ceil(lines.length * MOST_LINES) : lines.length)
  const isPart = move?.hasLeft(drawing, lines, (line) => made.has(line))
  return { move: isPart && !move?.isTurn ? undefined : move, lines, isPart }
}

/** The step, and what else others have done, as if he had made it in the plan where it lies now. */
export function inPlanAsItLies(
  drawing: DbDrawing,
  commandName: string | undefined,
  step: readonly Decision[],
  theirs: readonly Change[],
  shapes: ReadonlyMap<DbObject, ObjectAttrs>,
): Placed {
  const { move, lines } = movedPlan(drawing, theirs, shapes)
  if (!move) return { ...ownMove(drawing, commandName, step, theirs), step, theirs }
  // Whoever moves more takes along what the other one has moved.
  const given = wholeMoveBy(drawing, step, theirs)
  const gone = lines.filter((line) => move.hasTaken(line)).map(({ object }) => object)
  if (given && isPartOf(new Set(gone), given.lines)) return { given: given.move, step, theirs }
  const own = step.map((one): Decision => {
    // What passes make again lies there as well, and is known by that.
    const made = one.action === 'create' && one.own === null && one.payload.parent_id === drawing.id && one.object
    if (made) return recordedAs(one, (record) => move.of(made, record))
    const object = one.action === 'create' ? undefined : drawing.getObject(nameOf(one))
    const was = one.action === 'destroy' ? one.payload : (one.own?.from ?? one.from)
    if (!object || object.isDestroyed() || object.parentId !== drawing.id || !was) return one
    const present = object.attrs
    if (!hasGone(move, object, was, present)) return one
    return recordedAs(one, (record) => settled(move.of(object, record), present))
  })
  const others = theirs.flatMap((change): Change[] => {
    const { object, before, after } = change
    if (!before || !endsOf(before) || (after && !hasGone(move, object, before, after))) return [change]
    const there = move.of(object, before)
    return after && haveSameEnds(there, after) ? [] : [{ ...change, before: there }]
  })
  return { taken: move, ...ownMove(drawing, commandName, own, others), step: own, theirs: others }
}

const isPartOf = (part: ReadonlySet<DbObject>, whole: ReadonlySet<DbObject>): boolean =>
  part.size < whole.size && [...part].every((one) => whole.has(one))

function movedLine(object: DbObject | undefined, before?: ObjectAttrs, after?: ObjectAttrs): MovedLine[] {
  const [from, to] = [endsOf(before), endsOf(after)]
  return isJoinedLine(object) && from && to ? [{ object, from, to }] : []
}

function ownMove(
  drawing: DbDrawing,
  commandName: string | undefined,
  step: readonly Decision[],
  theirs: readonly Change[],
): Pick<Placed, 'given' | 'turned'> {
  const given = wholeMoveBy(drawing, step, theirs)?.move
  return { given, turned: given ? undefined : turnOf(drawing, commandName, step) }
}

/** How a step turns or mirrors all lines that it changes. */
export function turnOf(
  drawing: DbDrawing,
  commandName: string | undefined,
  step: readonly Decision[],
): WholeMove | undefined {
  const lines = changedIn(drawing, step).flatMap(({ object, from, to }) => {
    const [was, is] = [lineIn(from), lineIn(to)]
    return object && was && is ? [{ object, from: was, to: is }] : []
  })
  const isMirrored = commandName === 'MirrorCmd'
  const isTurning = isMirrored || commandName === 'RotateCmd'
  const move = isTurning ? WholeMove.turning(lines, isMirrored) : WholeMove.of(drawing, lines, () => true)
  return move?.isTurn ? move : undefined
}

interface Moved {
  object?: DbObject
  from?: ObjectAttrs
  to?: ObjectAttrs
}

/** What a step changes itself. */
const changedIn = (drawing: DbDrawing, step: readonly Decision[]): Moved[] =>
  step.flatMap((one) =>
    one.action === 'update' && one.own !== null
      ? { object: drawing.getObject(nameOf(one)) ?? one.object, ...partOf(one) }
      : [],
  )

/** More are a plan, and have lines. */
const MOST_THINGS = 500

/** In a detail nothing joins: there all that somebody has moved tells how it has gone. */
function thingsOf(drawing: DbDrawing, changed: readonly Moved[]): MovedLine[] {
  if (changed.length < FEWEST_LINES || changed.length > MOST_THINGS) return []
  const cornersOf = (type: string, record: ObjectAttrs): Ends => {
    const { minX, minY, maxX, maxY } = drawing.createTempEntity(type, record).bbox()
    return [
      { x: minX, y: minY },
      { x: maxX, y: maxY },
    ]
  }
  return changed.flatMap(({ object, from, to }) =>
    object instanceof DbEntity && !object.isDestroyed() && object.parentId === drawing.id && from && to
      ? { object, from: cornersOf(object.typeName, from), to: cornersOf(object.typeName, to) }
      : [],
  )
}

/** How a step moves the plan as a whole, and the lines that it takes along. */
function wholeMoveBy(
  drawing: DbDrawing,
  step: readonly Decision[],
  theirs: readonly Change[],
): { move: WholeMove; lines: ReadonlySet<DbObject> } | undefined {
  const decided = changedIn(drawing, step)
  const lines = decided.flatMap(({ object, from, to }) => movedLine(object, from, to))
  const made = theirs.flatMap(({ action, object }) => (action === 'create' ? object : []))
  const own = lines.length || !made.length ? lines : thingsOf(drawing, decided)
  // Passes divide lines on the way; those that they only changed haven't gone along.
  const changed = step.filter(({ action, own }) => action !== 'update' || own !== null)
  const alongside = new Set([...made, ...changed.map((one) => drawing.getObject(nameOf(one)))])
  const move = WholeMove.of(drawing, own, (line) => alongside.has(line), theirs)
  return move && { move, lines: new Set(own.map(({ object }) => object)) }
}
