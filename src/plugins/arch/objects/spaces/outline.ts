import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { areParallel } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type EdgeRecord, edgeRecord } from '#geometry/region/record.ts'
import {
  type Axis,
  between,
  directionOf,
  type End,
  endPoint,
  isArc,
  leaving,
  otherEnd,
  reversed,
} from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { shapesOf } from '../wall/content.ts'
import { legsAround } from '../wall/links.ts'
import { axisOf, faceOf } from '../wall/wallAxis.ts'
import { isWall, type Wall } from '../wall/wallProps.ts'
import { loopArea, Territory, withoutNoise } from './loops.ts'

interface Bounded {
  getContoursEntities(): DbEntity[][] | undefined
}

/** A wall on the way round, and the end at which it is entered. The outside is on the right. */
interface Pass {
  wall: Wall
  from: End
}

export interface Outline {
  /** Along the axes of the outer walls; those in line are one. */
  edges: EdgeRecord[]
  walls: Wall[]
  /** What they cover with all that lies between them, to their outer faces. */
  footprint: number
}

const TURN = 2 * Math.PI

/**
 * Some walls as a net in which each knows the next one at its ends. Whoever asks for its outside alone need not search
 * among all of them.
 */
class WallNet {
  private readonly axes: Map<Wall, Axis>

  constructor(walls: readonly Wall[]) {
    this.axes = new Map(walls.map((wall) => [wall, axisOf(wall.customedProps)]))
  }

  private axis(wall: Wall): Axis {
    return this.axes.get(wall)!
  }

  /** The next of these walls at a joint, counter-clockwise; the wall itself when there is no other. */
  private next(pass: Pass): Pass {
    const joint = endPoint(this.axis(pass.wall), pass.from)
    const seen = new Set<Wall>()
    let { wall, from } = pass
    do {
      seen.add(wall)
      const { startLeftId, endRightId } = wall.customedProps
      const other = wall.drawing.getObject((from === 'start' ? startLeftId : endRightId) ?? undefined)
      if (!isWall(other) || seen.has(other)) return pass
      wall = other
      from = distance(wall.customedProps.start, joint) < distance(wall.customedProps.end, joint) ? 'start' : 'end'
    } while (!this.axes.has(wall))
    return { wall, from }
  }

  private around(first: Pass): Pass[] {
    const found = [first]
    for (let pass = this.next(first); pass.wall !== first.wall && found.length < this.axes.size; pass = this.next(pass))
      found.push(pass)
    return found
  }

  /** The walls that hang together. */
  private groups(): Wall[][] {
    const left = new Set(this.axes.keys())
    const found: Wall[][] = []
    for (const wall of left) {
      const group: Wall[] = []
      const open = [wall]
      left.delete(wall)
      for (let one = open.pop(); one; one = open.pop()) {
        group.push(one)
        for (const from of ['start', 'end'] as const)
          for (const { wall: other } of this.around({ wall: one, from })) if (left.delete(other)) open.push(other)
      }
      found.push(group)
    }
    return found
  }

  /** Below the lowest wall is nothing but the outside. The way begins there to the right. */
  private begin(group: readonly Wall[]): Pass {
    const bottomOf = (one: Wall) => this.axis(one).getBbox().minY
    const wall = group.reduce((lowest, one) => (bottomOf(one) < bottomOf(lowest) ? one : lowest))
    const axis = this.axis(wall)
    const from: End = axis.start.y <= axis.end.y ? 'start' : 'end'
    if (isArc(axis) && endPoint(axis, from).y > bottomOf(wall) + JOINT)
      return { wall, from: axis.isSweep ? 'end' : 'start' }
    const fromBelow = (pass: Pass) => (directionOf(leaving(this.axis(pass.wall), pass.from)) + TURN / 4) % TURN
    return this.around({ wall, from }).sort((a, b) => fromBelow(a) - fromBelow(b))[0]
  }

  /** Once round the outside of each group, counter-clockwise, without the walls that only stick out. */
  ways(): Pass[][] {
    return this.groups().flatMap((group) => {
      const way: Pass[] = []
      const first = this.begin(group)
      let pass = first
      do {
        way.push(pass)
        pass = this.next({ wall: pass.wall, from: otherEnd(pass.from) })
      } while ((pass.wall !== first.wall || pass.from !== first.from) && way.length <= 2 * group.length)
      const counts = new Map<Wall, number>()
      for (const { wall } of way) counts.set(wall, (counts.get(wall) ?? 0) + 1)
      const round = way.filter(({ wall }) => counts.get(wall) === 1)
      return round.length ? [round] : []
    })
  }

  along({ wall, from }: Pass): Axis {
    return from === 'start' ? this.axis(wall) : reversed(this.axis(wall))
  }

  /** The outer faces, as if these walls met no others. */
  covered(way: readonly Pass[]): number {
    const own = new Set(way.map(({ wall }) => wall))
    const faces = way.map(({ wall, from }) => {
      const { customedProps } = wall
      const [start, end] = (['start', 'end'] as const).map((at) => legsAround(wall, at, (other) => own.has(other)))
      const shapes = shapesOf({ wall: customedProps, start, end })
      const side = from === 'start' ? 'right' : 'left'
      const face = between(faceOf(this.axis(wall), customedProps, side), shapes.start[side], shapes.end[side])
      return from === 'start' ? face : reversed(face)
    })
    // Where walls of different thickness follow each other, a step leads from face to face.
    const closed = faces.flatMap((face, i) => [face, new GeoLine(face.end, faces[(i + 1) % faces.length].start)])
    return loopArea(closed.map(edgeRecord))
  }
}

function joinedAhead(axes: readonly Axis[]): Axis[] {
  const found: Axis[] = []
  const ends = ({ start, end }: Axis): { p1: Point; p2: Point } => ({ p1: start, p2: end })
  for (const axis of axes) {
    const last = found.at(-1)
    if (last && !isArc(last) && !isArc(axis) && areParallel(ends(last), ends(axis)))
      found[found.length - 1] = new GeoLine(last.start, axis.end)
    else found.push(axis)
  }
  return found
}

/** Neighbours in line as one, all the way round. */
function joined(axes: readonly Axis[]): Axis[] {
  const found = joinedAhead(axes)
  const [first, ...rest] = found
  const last = rest.pop()
  const closing = last ? joinedAhead([last, first]) : []
  return closing.length === 1 ? [...closing, ...rest] : found
}

/** The outline of some rooms. A wing that stands apart has one of its own, a courtyard has none. */
export const outlineOfRooms = (rooms: readonly Bounded[]): Outline =>
  outlineOfWalls([...new Set(rooms.flatMap((room) => room.getContoursEntities()?.flat() ?? []))].filter(isWall))

export function outlineOfWalls(walls: readonly Wall[]): Outline {
  const net = new WallNet(walls)
  const ways = net.ways().map((way) => {
    const edges = joined(way.map((pass) => net.along(pass))).map(edgeRecord)
    return { way, edges, space: new Territory([edges]) }
  })
  const outer = ways.filter(
    ({ way: [{ wall }] }, i) => !ways.some(({ space }, k) => k !== i && space.holds(wall.customedProps.start)),
  )
  return {
    edges: outer.flatMap(({ edges }) => edges),
    walls: outer.flatMap(({ way }) => way.map(({ wall }) => wall)),
    footprint: withoutNoise(outer.reduce((sum, { way }) => sum + net.covered(way), 0)),
  }
}
