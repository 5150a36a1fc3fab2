import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { boxesMeet, countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { cross, distance, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Change } from './changes.ts'
import type { Decision } from './decide.ts'
import { type Ends, endsOf, isJoinedLine } from './joinedSince.ts'
import { nameOf } from './replay.ts'

/**
 * Somebody has moved, turned or mirrored a plan as a whole while another one worked at it: what that one has done is then
 * done in the plan as it lies now, with what is new in it.
 */

export interface MovedLine {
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

export class WholeMove {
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
  ): WholeMove | undefined {
    const move = WholeMove.mostly(lines, lines.length)
    return move?.hasLeft(drawing, lines, isNew) ? undefined : move
  }

  /** The way that so many of these lines have gone. */
  static mostly(lines: readonly MovedLine[], fewest: number): WholeMove | undefined {
    if (lines.length < FEWEST_LINES) return undefined
    const box = countPointsBbox(lines.flatMap(({ from }) => from))
    for (const { from, to } of lines.slice(0, Math.min(lines.length - fewest + 1, MOST_TRIED))) {
      const [was, is] = [sub(from[1], from[0]), sub(to[1], to[0])]
      for (const isMirrored of [false, true]) {
        const base = isMirrored ? { x: was.x, y: -was.y } : was
        const angle = Math.atan2(cross(base, is), dot(base, is))
        const atFirst = new WholeMove(box, angle, isMirrored, { x: 0, y: 0 }).goalOf(from[0])
        const move = new WholeMove(box, angle, isMirrored, sub(to[0], atFirst))
        const gone = lines.filter((line) => move.has(line))
        // All of them in one line say nothing of a mirror.
        const isClear = gone.some((line) =>
          line.from.some((end) => Math.abs(cross(was, sub(end, from[0]))) > NEAR * distance(...from)),
        )
        if (gone.length >= fewest && isClear && !gone.every((line) => samePoint(line.from[0], line.to[0], NEAR)))
          return move
      }
    }
    return undefined
  }

  get isTurn(): boolean {
    return this.isMirrored || Math.abs(this.angle) > 1e-6
  }

  has({ from, to }: Pick<MovedLine, 'from' | 'to'>): boolean {
    return from.every((end, i) => samePoint(this.goalOf(end), to[i], NEAR))
  }

  /** Whether a record lies in its line as this has moved it, however long it has become. */
  hasTaken(was: ObjectAttrs, is: ObjectAttrs): boolean {
    const [from, to] = [endsOf(was), endsOf(is)]
    if (!from || !to) return true
    const [start, end] = from.map((point) => this.goalOf(point))
    const way = unit(sub(end, start))
    return to.every((point) => Math.abs(cross(way, sub(point, start))) < NEAR) && dot(way, sub(to[1], to[0])) > 0
  }

  private goalOf({ x, y }: Point): Point {
    const [cos, sin] = [Math.cos(this.angle), Math.sin(this.angle)]
    const up = this.isMirrored ? -y : y
    return { x: cos * x - sin * up + this.offset.x, y: sin * x + cos * up + this.offset.y }
  }

  private hasLeft(drawing: DbDrawing, lines: readonly MovedLine[], isNew: (line: DbObject) => boolean): boolean {
    const moved = new Set(lines.map(({ object }) => object))
    return drawing
      .searchEntities(this.box)
      .some(
        (one) =>
          isJoinedLine(one) && endsOf(one.attrs) && !moved.has(one) && !isNew(one) && boxesMeet(boxOf(one), this.box),
      )
  }

  /** What is new in the plan goes along, with what has been built on to that. Answers what does. */
  take(objects: readonly DbObject[]): DbObject[] {
    const taken: DbObject[] = []
    const own = objects.filter(
      (one): one is DbEntity => one instanceof DbEntity && !one.isDestroyed() && one.parentId === one.drawing.id,
    )
    const boxes = [this.box]
    for (let left = own, known = -1; known !== left.length; ) {
      known = left.length
      left = left.filter((object) => {
        const box = boxOf(object)
        if (!boxes.some((one) => boxesMeet(one, box))) return true
        if (isJoinedLine(object) && endsOf(object.attrs)) boxes.push(box)
        object.replaceAttrs(this.of(object, object.attrs))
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

/**
 * How others have moved the plan since a step was made, or else how the step itself did, while others worked at it.
 */
export function wholeMoves(
  drawing: DbDrawing,
  step: readonly Decision[],
  theirs: readonly Change[],
): { taken?: WholeMove; given?: WholeMove; turned?: WholeMove } {
  const moved = (object: DbObject | undefined, before?: ObjectAttrs, after?: ObjectAttrs): MovedLine[] => {
    const [from, to] = [endsOf(before), endsOf(after)]
    return isJoinedLine(object) && from && to ? [{ object, from, to }] : []
  }
  const lines = theirs.flatMap(({ object, before, after }) => moved(object, before, after))
  const taken = WholeMove.of(drawing, lines)
  if (taken) return { taken }
  const own = step.flatMap((one) => {
    const { from, to } = one.own ?? { from: one.from, to: one.payload }
    return one.action === 'update' && one.own !== null ? moved(drawing.getObject(nameOf(one)), from, to) : []
  })
  const made = theirs.flatMap(({ action, object }) => (action === 'create' ? object : []))
  // Passes divide lines on the way; those that they only changed haven't gone along.
  const changed = step.filter(({ action, own }) => action !== 'update' || own !== null)
  const alongside = new Set([...made, ...changed.map((one) => drawing.getObject(nameOf(one)))])
  const given = WholeMove.of(drawing, own, (line) => alongside.has(line))
  if (given) return { given }
  // They may have gone on working at it since.
  const most = WholeMove.mostly(lines, Math.ceil(lines.length * MOST_LINES))
  return most?.isTurn ? { turned: most } : {}
}
