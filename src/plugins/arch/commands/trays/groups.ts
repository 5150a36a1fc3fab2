/*
 * Sorts trays into groups that hang together and prepares for each group the records and outlines
 * that `toJSON` writes. Trays recognized from side lines are joined by testing their ends against
 * each other, and their outlines also take in the lines that `linkedLines` found at the ends of
 * the sides. Trays drawn by width skip both steps and share one group.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { distanceToSegment } from '#geometry/line/lineMath.ts'
import type { End } from '#plugins/shared/joints/axis.ts'
import { GeoWall } from '../../objects/wall/geoWall.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'
import type { SidedTray } from './recognition.ts'
import { type PipelineRecord, toPipelineJson, type Tray } from './pathRecords.ts'

/** Which trays hang together. */

const TOL = 1

/**
 * Looks at one end of `first` only, from the cheapest test to the widest: joint on joint, joint
 * within the other tray, then the joint and both border corners against the four edges of
 * `second`. The last catches trays that touch with a corner while their axes miss each other: a
 * corner 0.8 away counts, one 1.2 away doesn't.
 */
function meetsAt(end: End, first: Wall, second: Wall): boolean {
  const [own, other] = [first.customedProps, second.customedProps]
  const point = own[end]
  if ([other.start, other.end].some((joint) => samePoint(joint, point, TOL))) return true
  // A branch may begin anywhere in the tray from which it leaves.
  if (GeoWall.isPtOnWall(other, point)) return true
  const { startLeft, startRight, endLeft, endRight } = GeoWall.getOriginWidthData(other)
  const borders = GeoWall.getOriginBorder(other)
  const edges = [{ start: startLeft, end: endLeft }, { start: startRight, end: endRight }, borders.start, borders.end]
  const border = GeoWall.getOriginBorder(own)[end]
  return [point, border.start, border.end].some((corner) =>
    edges.some((edge) => distanceToSegment(edge.start, edge.end, corner) <= TOL),
  )
}

export const checkWallStartIntersection = (first: Wall, second: Wall): boolean => meetsAt('start', first, second)
export const checkWallEndIntersection = (first: Wall, second: Wall): boolean => meetsAt('end', first, second)

const meets = (a: Wall, b: Wall) => checkWallStartIntersection(a, b) || checkWallEndIntersection(a, b)

/** Trays from each of which one gets to all others of its group. */
export function getCidGroup<T extends { model: Wall }>(trays: readonly T[]): T[][] {
  // Each tray leaves `left` as soon as it has a group, so none lands in two, and an object listed
  // twice is taken once.
  const left = new Set(trays)
  const groups: T[][] = []
  for (const first of trays) {
    if (!left.delete(first)) continue
    const group = [first]
    // `group` grows while this loop runs, and the loop reaches the added trays too. If A meets B
    // and B meets C, A brings in B, and B then brings in C. `meets` is asked both ways because a
    // branch ends on the main tray while the ends of the main tray may be far off.
    for (const { model } of group)
      for (const other of left)
        if (meets(model, other.model) || meets(other.model, model)) {
          left.delete(other)
          group.push(other)
        }
    groups.push(group)
  }
  return groups
}

export interface TrayGroup {
  /** Of which the pipelines tell; these know how an arc runs as well. */
  trays: readonly Tray[]
  /**
   * One record for each of `trays`, in the same order.
   */
  pipelines: PipelineRecord[]
  /** Lines and arcs round the trays. */
  outlines: DbEntity[][]
}

export const getCidSet = (walls: readonly Wall[]): Set<string> => new Set(walls.map(({ cid }) => cid))

/** A tray that is drawn by its width has no outline of its own. */
export function groupWidthWall(walls: readonly Wall[], drawing: Pick<DbDrawing, 'getObject'>): TrayGroup {
  // Walls with the same `cid` give one tray: the set keeps the place of the first, the map the
  // object of the last.
  const given = new Map(walls.map((wall) => [wall.cid, wall]))
  const trays = [...getCidSet(walls)].flatMap(
    (cid) => given.get(cid) ?? (drawing.getObject(cid) as Wall | undefined) ?? [],
  )
  return { trays, pipelines: trays.map(toPipelineJson), outlines: [] }
}

/** Lines that touch the ends of a line, by its name. */
export type LinkedLines = ReadonlyMap<string, { start: readonly DbEntity[]; end: readonly DbEntity[] }>

export function linkedLines(sides: readonly DbEntity[], lines: readonly DbEntity[]): LinkedLines {
  const ends = lines.map((line) => ({ line, ends: line.getEndPoints() }))
  return new Map(
    sides.map((side) => {
      // A side also ends at its own end points, so it is left out of its own links.
      const [start, end] = side
        .getEndPoints()
        .map((at) =>
          ends.flatMap(({ line, ends: own }) => (line !== side && own.some((p) => samePoint(p, at, TOL)) ? line : [])),
        )
      return [side.cid, { start, end }]
    }),
  )
}

export const groupGeometryWalls = (trays: readonly SidedTray[], linked: LinkedLines): TrayGroup[] =>
  getCidGroup(trays).map((group) => {
    const sides = group.flatMap((tray) => tray.sides)
    const around = sides.flatMap((side) => {
      const { start = [], end = [] } = linked.get(side.cid) ?? {}
      return [side, ...start, ...end]
    })
    const models = group.map(({ model }) => model)
    // Neighbouring sides can share a line at their ends; the set keeps it once in the group's
    // single outline.
    return { trays: models, pipelines: models.map(toPipelineJson), outlines: [[...new Set(around)]] }
  })
