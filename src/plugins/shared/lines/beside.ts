import { asList } from '#common/objects.ts'
import { inSlices, nextTurn } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { boxesMeet, type DbEntity } from '#database/core/objects/entity.ts'
import type { Bbox } from '#geometry/base/types.ts'

/**
 * What a line shows may depend on what lies beside it: others that pass over it, corners, devices that hide it. None of
 * that is stored. Each window works it out by itself when somebody looks, and again when something beside it changes.
 */

/** Of the model and of all sheets. */
export const entitiesOfType = (drawing: DbDrawing, typeName: string): DbEntity[] => [
  ...drawing.getModelsByTypeName(typeName),
  ...drawing.layouts.flatMap((sheet) => sheet.entities().filter((one) => one.typeName === typeName)),
]

/** An entity of which others show something. */
export interface Neighbour extends DbEntity {
  /** Those that have looked at it for what they show. */
  watchers?: Set<Watcher>
  /** The record that they have seen; nothing while it was hidden. */
  seenAs?: object | null
  /** The record with which it was made or loaded. */
  cameAs?: object
  /** Whether others may show something of it. */
  readonly isNeighbour: true
}

export interface Watcher extends DbEntity {
  /** Whether it looks different because of the other one. */
  showsBeside(other: DbEntity): boolean
  forgetNeighbours(): void
}

const isNeighbour = (object: DbEntity): object is Neighbour => 'isNeighbour' in object
const isWatcher = (object: DbEntity): object is Watcher => 'showsBeside' in object

/** What lies in a space. Sheets and blocks have no index. */
export function entitiesIn(drawing: DbDrawing, parentId: string | undefined, box: Bbox): DbEntity[] {
  if (!parentId || parentId === drawing.id) return drawing.searchEntities(box)
  const owner = drawing.getObject(parentId) as { entities?(): DbEntity[] } | undefined
  return (owner?.entities?.() ?? []).filter((entity) => boxesMeet(entity.bbox(), box))
}
export const besides = ({ drawing, parentId }: DbEntity, box: Bbox): DbEntity[] => entitiesIn(drawing, parentId, box)

/** Where one draws at present: the model, or the open sheet. */
export const spaceHere = ({ activeLayout: sheet, id }: DbDrawing): string | undefined =>
  sheet && !sheet.activeViewport ? sheet.selId : id
export const entitiesHere = (drawing: DbDrawing, box: Bbox): DbEntity[] => entitiesIn(drawing, spaceHere(drawing), box)

export function watch(watcher: Watcher, box: Bbox): DbEntity[] {
  const found = besides(watcher, box).filter(
    (one) => one !== watcher && !one.isDestroyed() && one.display && watcher.showsBeside(one),
  )
  for (const one of found)
    if (isNeighbour(one)) {
      one.watchers ??= new Set()
      one.watchers.add(watcher)
    }
  return found
}

/** What is only drawn anew hasn't changed, and what stands beside it looks as before. */
let isRedrawing = false

/**
 * Where one is, and where it was before the first change that is heard of: the picture that a drawing brings along was
 * drawn by somebody else, so nobody here has looked yet.
 */
function placesOf(one: Neighbour, isNew: boolean): Bbox[] {
  const { drawing, typeName, seenAs, cameAs, attrs } = one
  const isMoved = seenAs === undefined && cameAs && cameAs !== attrs && !isNew && !one.isDestroyed()
  return [one.bbox(), ...(isMoved ? [drawing.createTempEntity(typeName, cameAs).bbox()] : [])]
}

/** More than this wait until all are measured, which is done a while at a time. */
const AT_ONCE = 300
/** Milliseconds of looking at a time. */
const LOOKING_TIME = 30

const takesLong = (changed: readonly DbEntity[]): boolean =>
  changed.length > AT_ONCE || (changed.length > 0 && changed[0].drawing.dataStore.isBehind)

/** Looks around what has changed. */
export const lookRound = (changed: DbEntity | DbEntity[], look: () => void): void => {
  const list = asList(changed)
  if (takesLong(list)) void list[0].drawing.dataStore.whenMeasured(look)
  else look()
}

/** Draws anew what stood and what stands beside the changed ones. */
function redrawBeside(changed: DbEntity | DbEntity[], isNew = false): void {
  if (isRedrawing) return
  const list = asList(changed)
  const together = new Set<DbEntity>(list)
  const stale = new Set<Watcher>()
  const fresh: Neighbour[] = []
  const look = (one: DbEntity) => {
    if (!isNeighbour(one) || one.status !== 'normal') return
    const seen = one.isDestroyed() || !one.display ? null : one.attrs
    if (one.seenAs === seen) return
    const places = placesOf(one, isNew)
    one.seenAs = seen
    fresh.push(one)
    const watchers = [...(one.watchers ?? [])]
    for (const watcher of watchers) stale.add(watcher)
    // Those that came with it have looked already.
    one.watchers = new Set(watchers.filter((watcher) => together.has(watcher)))
    for (const place of places)
      for (const other of besides(one, place)) if (isWatcher(other) && other.showsBeside(one)) stale.add(other)
  }
  const show = () => {
    // These are drawn anew already.
    for (const one of fresh) stale.delete(one as DbEntity as Watcher)
    const shown = [...stale].filter((one) => !one.isDestroyed())
    for (const one of shown) one.forgetNeighbours()
    if (!shown.length) return
    isRedrawing = true
    try {
      shown[0].drawing.updateEntity(shown)
    } finally {
      isRedrawing = false
    }
  }
  if (takesLong(list))
    lookRound(list, () => void inSlices(together, look, { budget: LOOKING_TIME, step: 8, pause: nextTurn }).then(show))
  else {
    together.forEach(look)
    show()
  }
}

const showNew = (added: DbEntity | DbEntity[]) => redrawBeside(added, true)
const showChanged = (changed: DbEntity | DbEntity[]) => redrawBeside(changed)

/** Entered by each such entity; the drawing keeps one listener for all. */
export function redrawNeighbours(one: Neighbour): void {
  one.cameAs = one.attrs
  const { events } = one.drawing
  events.onAddEntity.addEventListener(showNew)
  for (const event of [events.onUpdateEntity, events.onDestroyEntity]) event.addEventListener(showChanged)
}
