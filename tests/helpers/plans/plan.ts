import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { FreeSpace } from './space.ts'

/** What a drawing holds of a plan, as plain shapes and written figures. */

export interface PlanWall {
  id: string
  start: Point
  end: Point
  left: number
  right: number
}
export interface PlanOpening {
  id: string
  at: Point
  /** Along its wall. */
  way: Point
  width: number
  /** Across its wall. */
  depth: number
}
export interface PlanPillar {
  id: string
  ring: Point[]
}
export interface PlanAxis {
  id: string
  start: Point
  end: Point
}
export interface PlanDimension {
  id: string
  /** In which it measures. */
  way: Point
  ends: Point[]
  /** One between each end and the next. */
  figures: string[]
}
export interface PlanRoom {
  id: string
  title: Point
  /** In square metres as written; nothing when it says that the room is open. */
  written?: string
  area: number
}

interface WithTexts extends DbEntity {
  getEditTexts(): DbEntity[]
}

const add = (a: Point, b: Point, factor = 1): Point => ({ x: a.x + factor * b.x, y: a.y + factor * b.y })
const sub = (a: Point, b: Point): Point => add(a, b, -1)
const dot = (a: Point, b: Point): number => a.x * b.x + a.y * b.y
const cross = (a: Point, b: Point): number => a.x * b.y - a.y * b.x
export const lengthOf = ({ x, y }: Point): number => Math.hypot(x, y)
const unit = (a: Point): Point => ({ x: a.x / lengthOf(a), y: a.y / lengthOf(a) })
const turned = ({ x, y }: Point): Point => ({ x: -y, y: x })
const near = (a: Point, b: Point): boolean => lengthOf(sub(a, b)) < 1

export const nameOf = ({ typeName, selId }: DbEntity): string => `${typeName} ${selId}`
const writtenIn = (text: DbEntity | undefined): string => {
  const { delta, format } = text?.attrs ?? {}
  const runs: { insert: string }[] = delta ? JSON.parse(delta) : [{ insert: format ?? '' }]
  return runs.map(({ insert }) => insert).join('')
}

function dimensionOf(entity: DbEntity): PlanDimension {
  const { linePoint1, linePoint2, rotation = 0, customedProps } = entity.attrs
  const figures = (entity as WithTexts).getEditTexts().map(writtenIn)
  const items: { linePoint1: Point; linePoint2: Point }[] = customedProps?.alignedDimensions ?? []
  const ends = items.length ? [items[0].linePoint1, ...items.map((item) => item.linePoint2)] : [linePoint1, linePoint2]
  const own = { x: Math.cos(rotation), y: Math.sin(rotation) }
  const way = items.length ? unit(sub(ends[ends.length - 1], ends[0])) : own
  return { id: nameOf(entity), way, ends, figures }
}

function pillarOf(entity: DbEntity): PlanPillar {
  const { position, horizontalSpace: w, verticalSpace: h, rotate = 0 } = entity.attrs
  const angle = (rotate * Math.PI) / 180
  const way = { x: Math.cos(angle), y: Math.sin(angle) }
  const corner = (x: number, y: number) => add(add(position, way, (x * w) / 2), turned(way), (y * h) / 2)
  return { id: nameOf(entity), ring: [corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)] }
}

function roomOf(entity: DbEntity): PlanRoom {
  const { txtPos, area } = entity.attrs.customedProps
  const { txt } = entity as DbEntity & { txt?: DbEntity }
  return { id: nameOf(entity), title: txtPos, area, written: /([\d.]+)m²/.exec(writtenIn(txt))?.[1] }
}

export class Plan {
  readonly walls: PlanWall[]
  readonly openings: PlanOpening[]
  readonly pillars: PlanPillar[]
  readonly axes: PlanAxis[]
  readonly dimensions: PlanDimension[]
  readonly rooms: PlanRoom[]
  readonly floors: { id: string; rooms: string[]; area: number }[]
  /** What nobody finds where it lies: no click and no window reaches it. */
  readonly lost: string[]
  private readonly ids: ReadonlySet<string>
  private known?: FreeSpace

  constructor(entities: readonly DbEntity[]) {
    const all = (...types: string[]) => entities.filter(({ typeName }) => types.includes(typeName))
    this.ids = new Set(entities.map(nameOf))
    this.lost = entities.filter((one) => !one.drawing.searchEntities(one.bbox()).includes(one)).map(nameOf)
    this.walls = all('wall').map((wall) => {
      const { start, end, leftWidth: left, rightWidth: right } = wall.attrs.customedProps
      return { id: nameOf(wall), start, end, left, right }
    })
    this.openings = all('customDoorWindow').map((opening) => {
      const { position, rotate = 0, sx, sy } = opening.attrs
      const angle = (rotate * Math.PI) / 180
      const way = { x: Math.cos(angle), y: Math.sin(angle) }
      return { id: nameOf(opening), at: position, way, width: Math.abs(sx), depth: Math.abs(sy) }
    })
    this.pillars = all('pillar').map(pillarOf)
    this.axes = all('line').map((line) => {
      const { x1, y1, x2, y2 } = line.attrs
      return { id: nameOf(line), start: { x: x1, y: y1 }, end: { x: x2, y: y2 } }
    })
    this.dimensions = all('rotatedDimension', 'continueDimension', 'AxisNetDimension').map(dimensionOf)
    this.rooms = all('room').map(roomOf)
    this.floors = all('floor').map((floor) => {
      const { roomsIds, area } = floor.attrs.customedProps
      return { id: nameOf(floor), rooms: roomsIds.map((id: string) => `room ${id}`), area }
    })
  }

  has(id: string): boolean {
    return this.ids.has(id)
  }

  /** Whether a wall or an axis runs another way than in a plan before. */
  hasTurned(id: string, { walls, axes }: Plan): boolean | undefined {
    const find = (list: readonly { id: string; start: Point; end: Point }[]) => list.find((one) => one.id === id)
    const [now, then] = [find([...this.walls, ...this.axes]), find([...walls, ...axes])]
    return now && then && Math.abs(cross(unit(sub(now.end, now.start)), unit(sub(then.end, then.start)))) > 1e-3
  }

  /** What is built on: the body of each wall, the outer corners where two of them meet, and pillars. */
  get freeSpace(): FreeSpace {
    this.known ??= new FreeSpace([
      ...this.walls.map(bodyOf),
      ...this.walls.flatMap((wall, i) =>
        this.walls.slice(i + 1).flatMap((other) => cornersOf(wall, other, this.walls)),
      ),
      ...this.pillars.map(({ ring }) => ring),
    ])
    return this.known
  }

  /** What has a side or a line where a dimension ends, so that this can be what it measures; farther away, or just there. */
  holders({ way, ends }: PlanDimension, index: number, reach = REACH): string[] {
    const end = ends[index]
    const holds = (point: Point, from: Point, to: Point, within = reach): boolean => {
      if (Math.abs(dot(sub(point, end), way)) > 0.5) return false
      const across = turned(way)
      const places = [from, to].map((one) => dot(sub(one, end), across))
      return Math.min(...places) < within && Math.max(...places) > -within
    }
    const isAcross = ({ start, end: to }: PlanAxis) => Math.abs(dot(unit(sub(to, start)), way)) < 1e-3
    return [
      ...this.walls.filter((wall) => {
        const { start, end: to, left, right } = wall
        if (!isAcross(wall)) return isOnFace(wall, end) || [start, to].some((point) => holds(point, point, point))
        const normal = turned(unit(sub(to, start)))
        return [0, left, -right].some((offset) => holds(add(start, normal, offset), start, to))
      }),
      ...this.openings.filter(({ at, way: along, width, depth }) =>
        [-0.5, 0, 0.5].some(
          (share) =>
            holds(add(at, along, share * width), at, at) || holds(add(at, turned(along), share * depth), at, at),
        ),
      ),
      ...this.pillars.filter(({ ring: [a, b, c, d] }) => {
        const middle = add(a, sub(c, a), 0.5)
        return [a, b, c, d, middle].some((place) => holds(place, place, place))
      }),
      // An axis means its whole line, and its numbers stand a little beyond its ends.
      ...this.axes.filter((axis) =>
        [axis.start, axis.end].some((point) =>
          holds(point, axis.start, axis.end, reach < REACH ? reach + 3000 : Number.POSITIVE_INFINITY),
        ),
      ),
    ].map(({ id }) => id)
  }
}

/** Of a slanted wall a dimension measures one point. */
function isOnFace({ start, end, left, right }: PlanWall, point: Point): boolean {
  const way = unit(sub(end, start))
  const [along, aside] = [dot(sub(point, start), way), dot(sub(point, start), turned(way))]
  return (
    along > -1 && along < lengthOf(sub(end, start)) + 1 && [0, left, -right].some((at) => Math.abs(aside - at) < 0.5)
  )
}

/** Dimension lines stand beside what they measure. */
const REACH = 6000

export function bodyOf({ start, end, left, right }: PlanWall): Point[] {
  const normal = turned(unit(sub(end, start)))
  return [add(start, normal, left), add(end, normal, left), add(end, normal, -right), add(start, normal, -right)]
}

const ends = ({ start, end, left, right }: PlanWall) => [
  { joint: start, way: unit(sub(end, start)), left, right },
  { joint: end, way: unit(sub(start, end)), left: right, right: left },
]

/**
 * The outer corner that two walls make which end at one point; one of them alone stops there, and so do two with a third
 * one outside.
 */
function cornersOf(a: PlanWall, b: PlanWall, walls: readonly PlanWall[]): Point[][] {
  for (const one of ends(a))
    for (const other of ends(b)) {
      const turn = cross(one.way, other.way)
      if (!near(one.joint, other.joint) || Math.abs(turn) < 1e-3) continue
      const isOutside = (way: Point) => cross(one.way, way) * turn < -1e-3 || cross(way, other.way) * turn < -1e-3
      if (walls.some((wall) => ends(wall).some(({ joint, way }) => near(joint, one.joint) && isOutside(way)))) continue
      // The faces that look away from the other wall.
      const [p, q] = turn > 0 ? [-one.right, other.left] : [one.left, -other.right]
      const [from, to] = [add(one.joint, turned(one.way), p), add(other.joint, turned(other.way), q)]
      const along = cross(sub(to, from), other.way) / turn
      return [[one.joint, from, add(from, one.way, along), to]]
    }
  return []
}
