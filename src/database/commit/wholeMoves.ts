import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { boxesMeet, countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { cross, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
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
    if (lines.length < FEWEST_LINES) return undefined
    const points = lines.flatMap(({ from, to }) => from.map((point, i): [Point, Point] => [point, to[i]]))
    if (points.every(([from, to]) => samePoint(from, to, NEAR))) return undefined
    const [[first, goal]] = points
    const [far, farGoal] = points.reduce((best, one) =>
      distance(first, one[0]) > distance(first, best[0]) ? one : best,
    )
    const [was, is] = [sub(far, first), sub(farGoal, goal)]
    // All of them in one line say nothing of a mirror.
    if (!points.some(([point]) => Math.abs(cross(was, sub(point, first))) > NEAR * distance(far, first)))
      return undefined
    const box = countPointsBbox(points.map(([point]) => point))
    for (const isMirrored of [false, true]) {
      const base = isMirrored ? { x: was.x, y: -was.y } : was
      const angle = Math.atan2(cross(base, is), dot(base, is))
      const atFirst = new WholeMove(box, angle, isMirrored, { x: 0, y: 0 }).goalOf(first)
      const move = new WholeMove(box, angle, isMirrored, sub(goal, atFirst))
      if (points.every(([from, to]) => samePoint(move.goalOf(from), to, NEAR)))
        return move.hasLeft(drawing, lines, isNew) ? undefined : move
    }
    return undefined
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
): { taken?: WholeMove; given?: WholeMove } {
  if (!theirs.length) return {}
  const moved = (object: DbObject | undefined, before?: ObjectAttrs, after?: ObjectAttrs): MovedLine[] => {
    const [from, to] = [endsOf(before), endsOf(after)]
    return isJoinedLine(object) && from && to ? [{ object, from, to }] : []
  }
  const taken = WholeMove.of(
    drawing,
    theirs.flatMap(({ object, before, after }) => moved(object, before, after)),
  )
  if (taken) return { taken }
  const own = step.flatMap((one) => {
    const { from, to } = one.own ?? { from: one.from, to: one.payload }
    return one.action === 'update' && one.own !== null ? moved(drawing.getObject(nameOf(one)), from, to) : []
  })
  const made = theirs.flatMap(({ action, object }) => (action === 'create' ? object : []))
  const alongside = new Set([...made, ...step.map((one) => drawing.getObject(nameOf(one)))])
  return { given: WholeMove.of(drawing, own, (line) => alongside.has(line)) }
}
