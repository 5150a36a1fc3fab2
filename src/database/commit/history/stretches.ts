import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isPoint } from '#database/core/objects/pulled.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { boxesMeet, countPointsBbox, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { add, dot, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { vertices } from '#geometry/polyline/items.ts'
import { movedRecord } from '../records/carryOver.ts'
import { lineIn, withLine } from '../records/lineEnds.ts'
import { entitiesNamedIn } from '../records/namesInRecords.ts'

/** The command that moves one side. */
export const STRETCH = 'StretchCmd'

const NEAR = 1e-2
/** Farther than any plan. */
const FAR = 1e9

interface Place {
  from: Point
  to: Point
}

const pathIn = ({ dataArray }: ObjectAttrs): readonly PolylineItem[] | undefined =>
  Array.isArray(dataArray) && isPoint(dataArray[0]?.startPoint) ? dataArray : undefined

/** What is drawn by its points stands at one of them, and where its text does a room. */
const placeIn = ({ position, customedProps: props }: ObjectAttrs): Point | undefined =>
  props?.txtPos ?? props?.position ?? position

export const placesIn = (record: ObjectAttrs): Point[] => {
  const place = placeIn(record)
  return lineIn(record) ?? (place ? [place] : vertices(pathIn(record) ?? []))
}

type Telling = DbObject & { isLabel?: boolean }

/** A step that has moved everything on one side: what is there again was on one of the sides, too. */
export class Stretch {
  private constructor(
    private readonly by: Point,
    /** Towards the side that it moves, of length 1. */
    private readonly way: Point,
    /** How far that way the side begins: anywhere between these. */
    private readonly begins: readonly [last: number, next: number],
    /** Where it has worked. */
    private readonly box: Bbox,
  ) {}

  /** Nothing when the step has done something else. Who drags an end means only that. */
  static of(
    commandName: string | undefined,
    parts: readonly { from?: ObjectAttrs; to?: ObjectAttrs }[],
  ): Stretch | undefined {
    if (commandName !== STRETCH) return undefined
    const lines = parts.flatMap(({ from, to }): Place[][] => {
      const [was, is] = [from, to].map((record) => (record ? placesIn(record) : []))
      return was.length && was.length === is.length ? [was.map((one, i) => ({ from: one, to: is[i] }))] : []
    })
    const hasMoved = ({ from, to }: Place) => !samePoint(from, to, NEAR)
    const longer = lines.filter((line) => line.some(hasMoved) && !line.every(hasMoved)).flat()
    const first = longer.find(hasMoved)
    if (!first) return undefined
    const by = sub(first.to, first.from)
    const goesAlong = ({ from, to }: Place) => samePoint(sub(to, from), by, NEAR)
    if (!longer.every((one) => !hasMoved(one) || goesAlong(one))) return undefined
    const stayed = longer.filter((one) => !hasMoved(one))
    const moved = lines.flat().filter(goesAlong)
    const box = countPointsBbox([...longer, ...moved].map(({ from }) => from))
    // Made longer it goes that way, and made shorter the other one.
    for (const way of [unit(by), unit(sub({ x: 0, y: 0 }, by))]) {
      const far = ({ from }: Place) => dot(from, way)
      const [last, next] = [Math.max(...stayed.map(far)), Math.min(...moved.map(far))]
      if (next > last) return new Stretch(by, way, [last, next], box)
    }
    return undefined
  }

  /** What was there as well and has stayed tells more closely where the side begins. */
  beside(drawing: DbDrawing, hasStayed: (one: DbEntity) => boolean): Stretch {
    const { by, way, begins } = this
    const [last, next] = begins
    const span = (from: number, to: number) =>
      Math.abs(from - to) < 1 ? [-FAR, FAR] : [from, to].sort((a, b) => a - b)
    const [minX, maxX] = span(last * way.x, next * way.x)
    const [minY, maxY] = span(last * way.y, next * way.y)
    const stayed = drawing
      .searchEntities({ minX, maxX, minY, maxY })
      .flatMap((one) => (hasStayed(one) ? placesIn(one.attrs) : []))
      .map((point) => dot(point, way))
    return new Stretch(by, way, [Math.max(last, ...stayed.filter((far) => far < next - NEAR)), next], this.box)
  }

  goalOf(point: Point): Point {
    return this.isOnSide(point) ? { ...point, ...add(point, this.by) } : point
  }
  /** Between what has stayed and what was moved nobody knows where the side begins. */
  isSure(point: Point): boolean {
    const [last, next] = this.begins
    const far = dot(point, this.way)
    return far < last + NEAR || far > next - NEAR
  }
  private isOnSide(point: Point): boolean {
    const [last, next] = this.begins
    return dot(point, this.way) > (last + next) / 2
  }
  /** Those that lie where it has worked, and what is built on to them: far from it nobody means them. */
  among(objects: readonly DbEntity[]): DbEntity[] {
    const boxes = [this.box]
    const found: DbEntity[] = []
    for (let left = objects, known = -1; known !== left.length; ) {
      known = left.length
      left = left.filter((object) => {
        const box = expandBbox(object.bbox(), NEAR)
        if (!boxes.some((one) => boxesMeet(one, box))) return true
        boxes.push(box)
        found.push(object)
        return false
      })
    }
    return found
  }

  /** What tells of a line, and stands where nobody knows, goes only with that. */
  private leaves(object: DbObject, place: Point): boolean {
    if (!(object as Telling).isLabel || dot(place, this.way) > this.begins[1] - NEAR) return false
    return [...entitiesNamedIn(object.drawing, object.attrs)].some((host) => {
      const ends = lineIn(host.attrs)
      return ends?.every((end) => this.isOnSide(end)) === false
    })
  }

  /** Its texts stand for themselves. */
  partOf<A extends ObjectAttrs>(object: DbObject<A>): A {
    return movedRecord(object, object.attrs, this.by)
  }

  /** Of its points those on the side go; what has none that can be moved by themselves goes whole or not at all. */
  private ofPath<A extends ObjectAttrs>(object: DbObject<A>, record: A): A {
    const copy = object.drawing.createTempEntity(object.typeName, { ...record })
    const points = copy.hasStretchPoints ? copy.getSelectPoints() : []
    const gone = points.filter(({ point }) => this.isOnSide(point))
    const [first] = placesIn(record)
    const hasStayed = points.length ? !gone.length : !this.isOnSide(first) || this.leaves(object, first)
    if (hasStayed) return record
    if (points.length) copy.updateStretchModel(gone, this.by)
    else copy.translate?.(this.by)
    return copy.attrs as A
  }

  /** A record of the object as it would have been stretched. */
  of<A extends ObjectAttrs>(object: DbObject<A>, record: A): A {
    const ends = lineIn(record)
    const place = placeIn(record)
    if (!ends && !place && pathIn(record)) return this.ofPath(object, record)
    if (!ends) {
      return place && this.isOnSide(place) && !this.leaves(object, place)
        ? movedRecord(object, record, this.by)
        : record
    }
    const [start, end] = ends.map((one) => this.goalOf(one))
    if (start === ends[0] && end === ends[1]) return record
    // What it shows beside it goes along.
    if (start !== ends[0] && end !== ends[1]) {
      const copy = object.drawing.createTempEntity(object.typeName, { ...record })
      copy.translate?.(this.by)
      return copy.attrs as A
    }
    return withLine(record, [start, end]) as A
  }
}
