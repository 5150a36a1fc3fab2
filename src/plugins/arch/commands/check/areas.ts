/*
 * Turns a selection into closed spaces and works out for each what a check needs: its use, name,
 * outline, cores and doors. `prepareEntities` comes first and groups rooms and texts by the border
 * they stand in; `initArea` then measures those spaces. The use is read from the words in texts,
 * or from a stair, and the order of `kinds` settles it when several match.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { iterateAllEntities } from '#database/core/objects/walk.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { centerPos, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { distance, midPoint } from '#geometry/base/vec.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { outlineOf } from '#geometry/region/inside.ts'
import { borderAround, type SpaceBorder } from '../../objects/spaces/border.ts'
import { isWall } from '../../objects/wall/wallProps.ts'
import { curvesOf, type Loop, Territory } from '../../objects/spaces/loops.ts'
import { type DbRoom, isDbRoom } from '../../objects/spaces/room.ts'
import type { HostedOpening, HostWall } from '../../shared/contacts.ts'
import { ArchType } from '../../shared/names.ts'
import { DOOR_CATEGORY_KEYWORDS, doorWindowTypes } from '../../shared/openingKinds.ts'
import { filterUnnecessaryPoints } from './routes/outlines.ts'
import type { AreaOutline } from './routes/visibility.ts'
import { getAreaEntities } from './routes/wallPoints.ts'

/** What an area is for, by the words in its texts. The first kind that is found counts. */
const kinds: readonly (readonly [kind: string, ...words: string[]])[] = [
  ['疏散距离', '走道'],
  ['疏散大空间', '办公'],
  ['卧室', '卧室', '主卧', '客房'],
  ['卫生间', '卫'],
  ['客厅', '客厅'],
  ['阳台', '阳台'],
  ['厨房', '厨房'],
  ['餐厅', '餐厅'],
  ['楼梯间', '楼梯间'],
  ['其他', '室', '房'],
  ['电梯', '梯'],
]
/**
 * Has to equal a kind in the table above, because `getAreaType` looks its findings up there by
 * kind.
 */
const STAIRWELL = '楼梯间'

const textOf = (entity: DbEntity): string =>
  entity.isText ? ((entity as DbEntity & { getTextContent?(): string }).getTextContent?.() ?? '') : ''

/**
 * The order of the table decides, both within a text and between texts. '办公室' contains '办公' and
 * '室' and counts as '疏散大空间', since that row comes before '其他'. The result is empty if no word is
 * found.
 */
export function getAreaType(entities: Iterable<DbEntity>): string {
  const found = new Set<string | undefined>()
  for (const entity of iterateAllEntities(entities)) {
    if (entity.typeName === ArchType.DOUBLE_RUN_STAIR) {
      // A stair needs no text. Kinds found before it still count, and one that stands higher in
      // the table wins over the stairwell.
      found.add(STAIRWELL)
      break
    }
    const text = textOf(entity)
    // A text without a known word adds `undefined`, which matches no kind below.
    if (text) found.add(kinds.find(([, ...words]) => words.some((word) => text.includes(word)))?.[0])
  }
  return kinds.find(([kind]) => found.has(kind))?.[0] ?? ''
}

/** A closed space, and what tells its use. */
export interface Space {
  border: SpaceBorder
  territory: Territory
  entities: DbEntity[]
}

/** The spaces in which rooms and texts of a selection stand. */
export function prepareEntities(drawing: DbDrawing, selected: readonly DbEntity[]): Space[] {
  const near = (box: Bbox) => drawing.searchEntities(box)
  const spaces: Space[] = []
  const add = (border: SpaceBorder | undefined, entity: DbEntity) => {
    if (border) spaces.push({ border, territory: new Territory(border.loops), entities: [entity] })
  }
  // Rooms go first, so that a text inside one joins its space instead of opening a second space
  // with the same border.
  for (const room of selected.filter(isDbRoom)) add(room.border, room)
  for (const entity of getAreaEntities(selected)) {
    if (isDbRoom(entity) || !getAreaType([entity])) continue
    const place = centerPos(entity.bbox())
    // A space that an earlier text has opened is found here too, so several texts in one border
    // share one space.
    const known = spaces.find(({ territory }) => territory.holds(place))
    if (known) known.entities.push(entity)
    else add(borderAround(place, near), entity)
  }
  return spaces
}

/** What is checked of a space. */
export interface AreaInfo extends AreaOutline {
  kind: string
  name: string
  /** Where a finding points to. */
  place: Point
  /** What people walk around. */
  cores: Point[][]
}

const ARC_STEPS = 8
/** Columns are passed with a step to the side. */
const CORE = 1500

/**
 * Each curve gives its start only, as its end is the start of the next one. Arcs add the inner
 * points of their tessellation, without the first and the last.
 */
const cornersOf = (loop: Loop): Point[] =>
  filterUnnecessaryPoints(
    outlineOf(curvesOf(loop)).flatMap(({ start, splitgeo }) =>
      splitgeo instanceof GeoArc ? [start, ...splitgeo.getTessellationPoints(ARC_STEPS).slice(1, -1)] : [start],
    ),
  )

const isEscapeDoor = (entity: DbEntity): entity is HostedOpening => {
  const { name, type = '' } = (entity.attrs.customedProps ?? {}) as { name?: string; type?: string }
  const isDoor = entity.typeName === ArchType.DOOR_WINDOW && name === doorWindowTypes.door
  // A door without a type counts as a way out; one whose type names an elevator doesn't.
  return isDoor && !type.includes(DOOR_CATEGORY_KEYWORDS.Elevator)
}

/** Where doors stand at an outline: those in its walls that aren't beside it or in another part of the wall. */
function doorsOf(drawing: DbDrawing, { border, territory }: Space, vertices: readonly Point[]): Point[] {
  const walls = new Map<string, HostWall>()
  for (const id of border.ids.flat()) {
    const wall = drawing.getObject(id) as DbEntity | undefined
    if (wall && isWall(wall)) walls.set(id, wall)
  }
  // The box is widened by the thickest wall, so that doors within the walls are found as well. The
  // 0 keeps the result finite when the border has no walls.
  const thickest = Math.max(0, ...[...walls.values()].map((wall) => wall.leftWidth + wall.rightWidth))
  return drawing.searchEntities(expandBbox(territory.bbox, thickest)).flatMap((door) => {
    if (!isEscapeDoor(door)) return []
    const wall = walls.get(door.customedProps.wallId ?? '')
    const { leftPortPos: from, rightPortPos: to } = door.portPos()
    if (!wall || !from || !to) return []
    const middle = midPoint(from, to)
    // The nearest point of every side, the closing one from the last corner to the first included;
    // the closest of them comes first.
    const [nearest] = vertices
      .map((corner, i) => nearestOnSegment(corner, vertices[(i + 1) % vertices.length], middle))
      .sort((a, b) => distance(a, middle) - distance(b, middle))
    // In a wall of 100 + 100 a door whose middle is 100 from the outline counts, and one 900
    // further along the same wall doesn't. The result is the point on the outline, not the middle
    // of the door.
    return nearest && distance(nearest, middle) <= wall.leftWidth + wall.rightWidth ? [nearest] : []
  })
}

const nameOf = (room: DbRoom | undefined): string => {
  const { name = '', number = '' } = room?.customedProps ?? {}
  return `${name} ${number ?? ''}`.trim()
}

export function initArea(drawing: DbDrawing, spaces: readonly Space[]): AreaInfo[] {
  return spaces.map((space) => {
    // The first loop is the outline and the others are holes in it. Without loops there are no
    // corners, and so no doors either.
    const [outer = [], ...holes] = space.border.loops
    const vertices = cornersOf(outer)
    // In a rectangle the corners 0 and 2 are opposite, so this measures the diagonal: 1000 by 1000
    // gives 1414 and is left out, 1200 by 1200 gives 1697 and stays. Fewer than three corners have
    // no `core[2]`.
    const cores = holes.map(cornersOf).filter((core) => core.length > 2 && distance(core[0], core[2]) > CORE)
    return {
      ...{ vertices, cores, escapeDoors: doorsOf(drawing, space, vertices) },
      kind: getAreaType(space.entities) || '其他',
      name: nameOf(space.entities.find(isDbRoom)),
      place: space.territory.innermost(),
    }
  })
}
