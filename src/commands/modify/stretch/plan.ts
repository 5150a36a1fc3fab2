import { boxesMeet, type DbEntity, type SelectPoint } from '#database/core/objects/entity.ts'
import { GeoSelect } from '#database/core/objects/geoSelect.ts'
import { heldGrips, isTied } from '#database/entities/dimension/following.ts'
import { rectToBbox } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { withPassives } from '../../framework/withPassives.ts'

export interface StretchPlan {
  whole: DbEntity[]
  /** Of what stays in part where it is, the points that move. */
  parts: Map<DbEntity, SelectPoint[]>
}

interface Picks {
  windows: readonly Rect[]
  /** What was clicked, and so is meant as a whole. */
  picked: ReadonlySet<DbEntity>
}

/** Whether it is a dimension that everything it measures takes along, so that nobody has to stretch it. */
function followsAlone(entity: DbEntity): boolean {
  if (!isTied(entity)) return false
  const ties = entity.getAssociatedEntities().map((measured) => ({
    entity: measured,
    options: entity.getDimensionsByEntity(measured).flatMap(({ options }) => options),
  }))
  return ties.length > 0 && entity.isCarriedBy(ties)
}

/** What has no points to stretch goes by this one. */
function anchorOf(entity: DbEntity): Point | undefined {
  const { position } = entity.attrs as { position?: Point }
  return position ?? [entity.center() ?? []].flat()[0] ?? entity.getGripPoints()[0]
}

type WithOwnRule = DbEntity & {
  /** One of several points that belong together may take the others along. */
  canMove?(selected: readonly SelectPoint[], at: number): boolean
  /** Others that end in it. Nothing is drawn of them there, so that a window may miss them. */
  endingHere?(): DbEntity[]
  /** Where it ends at others that go as a whole: when one of them stays, that end stays with it. */
  fastenings?(): readonly { point: Point; to: DbEntity }[]
}

function pointsInside(entity: WithOwnRule, windows: readonly Rect[]): SelectPoint[] {
  const found = new Map<string, SelectPoint>()
  for (const window of windows)
    for (const one of entity.getSelectPoints(window)) found.set(`${one.index}:${one.point.x}:${one.point.y}`, one)
  const points = [...found.values()]
  return entity.canMove ? points.filter((_, i) => entity.canMove?.(points, i)) : points
}

/** Whose ends lie in a window that shows nothing of them there. What is seen in it is selected, or was let go. */
function missed(entities: readonly DbEntity[], windows: readonly Rect[]): DbEntity[] {
  const known = new Set<WithOwnRule>(entities)
  const isMissed = (entity: DbEntity) =>
    entity.selectable &&
    !entity.locked &&
    pointsInside(entity, windows).length > 0 &&
    !windows.some((window) => entity.isIntersectedWith(window))
  for (const entity of known)
    for (const other of entity.endingHere?.() ?? []) if (!known.has(other) && isMissed(other)) known.add(other)
  return [...known].slice(entities.length)
}

/** What would go along with something locked, and so stays with it. */
function heldBack([first]: readonly DbEntity[], windows: readonly Rect[]): ReadonlySet<DbEntity> {
  const boxes = windows.map(rectToBbox)
  const locked = (first?.drawing.activeEntities ?? []).filter(
    (entity) => entity.locked && boxes.some((box) => boxesMeet(entity.bbox(), box)),
  )
  return new Set(withPassives(locked, 'stretchCmd'))
}

const isAnchoredIn = (entity: DbEntity, windows: readonly Rect[]): boolean => {
  const anchor = anchorOf(entity)
  return anchor !== undefined && windows.some((window) => GeoPoint.isPointInRect(anchor, window))
}

const isTaken = (entity: DbEntity, { windows, picked }: Picks): boolean =>
  picked.has(entity) || isAnchoredIn(entity, windows) || windows.some((window) => GeoSelect.contain(entity, window))

/** The ends that stay with what the windows have touched at most, though they lie in them. */
const heldEnds = (entity: WithOwnRule, picks: Picks): Point[] =>
  (entity.fastenings?.() ?? []).flatMap(({ point, to }) => (isTaken(to, picks) ? [] : point))

/** Whether a dimension measures something that stays, also where nothing holds its other end. */
const measuresResting = (entity: DbEntity, picks: Picks): boolean =>
  isTied(entity) && heldGrips(entity).size > 0 && !entity.getAssociatedEntities().every((one) => isTaken(one, picks))

/** What windows and clicks mean for each of the entities. Some stay, though a window has touched them. */
export function planStretch(entities: readonly DbEntity[], { windows, picked }: Picks): StretchPlan {
  const whole: DbEntity[] = []
  const parts: StretchPlan['parts'] = new Map()
  const held = heldBack(entities, windows)
  for (const entity of windows.length ? [...entities, ...missed(entities, windows)] : entities) {
    if (followsAlone(entity) || (held.has(entity) && !picked.has(entity))) continue
    const ends = windows.length && !picked.has(entity) ? heldEnds(entity, { windows, picked }) : []
    const isWhole =
      picked.has(entity) ||
      (windows.some((window) => GeoSelect.contain(entity, window)) && !measuresResting(entity, { windows, picked }))
    if (isWhole && !ends.length) whole.push(entity)
    else if (entity.hasStretchPoints) {
      const points = pointsInside(entity, windows).filter(({ point }) => !ends.some((end) => samePoint(end, point)))
      if (points.length) parts.set(entity, points)
    } else if (isAnchoredIn(entity, windows)) whole.push(entity)
  }
  return { whole, parts }
}
