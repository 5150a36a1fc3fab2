/*
 * Answers which entities lie at a point, in a rectangle or in a lasso, and which grip is nearest.
 * For an area, candidates are fetched by its box, reduced to those that may be selected, tested
 * against the exact shape, passed through the instance's own test and sorted by draw order. A pick
 * at a point takes the same path with a small square, then turns the order round and rearranges
 * it. The setters change settings that all later queries of the instance share; `clone` gives a
 * copy to set up differently.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { DbIcon } from '#database/core/objects/icon.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import type { SelectService } from '#editor/ports.ts'
import { countPointsBbox, isPointInBbox, modifyBBox } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { findEntityInPolygon, findEntityInRect } from './hits.ts'
import * as screen from './screenSize.ts'

/** Where candidates come from. */
export const FetchEntitiesMode = {
  all: 'all',
  inScreen: 'inScreen',
  filtered: 'filtered',
  BrokenUp: 'BrokenUp',
  Nested: 'Nested',
} as const
export type FetchEntitiesMode = keyof typeof FetchEntitiesMode

export interface SelectView {
  readonly drawing: DbDrawing
  getTransformInActiveViewport(): MatrixRecord
  getSelectRect(pos: Point, transform?: MatrixRecord, range?: number): Rect
  getSelectRectBySnapRange(pos: Point, transform?: MatrixRecord): Rect | undefined
  getEntitiesInScreen(): DbEntity[]
  getEntitiesFiltered(): DbEntity[]
  getEntitiesBrokenUp(): DbEntity[]
  getEntitiesNested(): DbEntity[]
}

export interface RectOptions {
  /** "intersect" takes what the area touches, anything else only what it holds. */
  mode?: string
  /** The program picks, not the user's window. */
  builtinSelect?: boolean
  /**
   * Replaces the search for candidates, extra entities included. Whether each may be selected and
   * edited is still checked.
   */
  entities?: readonly DbEntity[]
  /** Leaves out the entities for which it answers true. */
  filterFunc?: (entity: DbEntity) => boolean
}

/** Pixels of the square in which something counts as under the pointer and not beside it. */
const UNDER_POINTER = 4

type Body = DbEntity & { comesBefore?(other: DbEntity, pos: Point): boolean }

type EntityTest = (entity: DbEntity) => boolean

/**
 * Children come before their parent: for A holding B, which holds C, the result is C, B, A.
 */
const allNested = (entity: DbEntity): DbEntity[] => [...entity.childEntities().flatMap(allNested), entity]

/** Finds entities at a point, in a window and in a lasso, and grips under the cursor. */
export class SelectUtil implements SelectService {
  static findEntityInRect = findEntityInRect
  static findEntityInPolygon = findEntityInPolygon
  static isInViewBBox = screen.isInViewBBox
  static filterByViewBox = screen.filterByViewBox
  static filterDimensionByViewBox = screen.filterDimensionByViewBox
  static filterBlockReferenceByViewBox = screen.filterBlockReferenceByViewBox
  static breakupBlockReference = screen.breakupBlockReference

  /** Candidates besides the drawing's own. */
  extraEntities: DbEntity[] = []
  /** Takes the place of the drawing's entities. */
  initModels?: readonly DbEntity[]
  /**
   * For picks at points and in areas only an explicit false admits what can't be edited; undefined
   * is as strict as true.
   */
  requireEditable?: boolean
  private test?: EntityTest

  constructor(
    private readonly view: SelectView,
    private mode: FetchEntitiesMode = FetchEntitiesMode.all,
    test?: EntityTest,
  ) {
    this.test = test
  }

  setRequireEditable(value?: boolean): this {
    this.requireEditable = value
    return this
  }
  /**
   * The string isn't checked. A mode that no branch knows behaves like `all`.
   */
  setFetchEntitiesMode(mode: string): this {
    this.mode = mode as FetchEntitiesMode
    return this
  }
  setFilterFunction(test?: EntityTest): this {
    this.test = test
    return this
  }
  setInitModels(models?: readonly DbEntity[]): this {
    this.initModels = models
    return this
  }

  clone(): SelectUtil {
    const copy = new SelectUtil(this.view, this.mode, this.test).setRequireEditable(this.requireEditable)
    // Copied, so that adding to one instance's list leaves the other's alone.
    copy.extraEntities = [...this.extraEntities]
    return copy.setInitModels(this.initModels)
  }

  filter(list: DbEntity[]): DbEntity[] {
    return this.test ? list.filter(this.test) : list
  }

  // ----- candidates -----

  /** The entities of a sheet whose viewports all sleep. */
  private get sheetEntities(): DbEntity[] | undefined {
    const layout = this.view.drawing.activeLayout
    // Undefined both without a sheet and with an active viewport; the callers then turn to the
    // drawing.
    return layout && !layout.activeViewport ? layout.entities() : undefined
  }

  get entities(): DbEntity[] {
    const { view } = this
    // The order matters: a sheet without an active viewport wins, then an active viewport gives
    // the drawing's entities, and the mode counts only after both.
    const onSheet = this.sheetEntities
    if (onSheet) return onSheet
    if (view.drawing.isActiveViewPort) return view.drawing.entities()
    switch (this.mode) {
      case 'inScreen':
        return view.getEntitiesInScreen()
      case 'filtered':
        return view.getEntitiesFiltered()
      case 'BrokenUp':
        return view.getEntitiesBrokenUp()
      case 'Nested':
        return view.getEntitiesNested()
      default:
        return view.drawing.entities()
    }
  }

  /** The spatial index answers for an area, so that a pick doesn't walk through the drawing. */
  private near(area: Bbox): readonly DbEntity[] {
    // Given models are the whole answer: neither the area, the mode nor the extra entities play a
    // part.
    if (this.initModels) return this.initModels
    // A sheet's entities come unsearched, whatever the area. The exact test that follows sorts
    // them out.
    const found = this.sheetEntities ?? this.view.drawing.searchEntities(area)
    // `BrokenUp` puts the parts of a block in its place, while `Nested` keeps the container behind
    // its children. The other modes leave the found entities as they are.
    const parts =
      this.mode === 'BrokenUp'
        ? found.flatMap((entity) => (screen.isReference(entity) ? screen.breakupBlockReference(entity) : [entity]))
        : this.mode === 'Nested'
          ? found.flatMap(allNested)
          : found
    return this.extraEntities.length ? [...parts, ...this.extraEntities] : parts
  }

  private allowed(candidates: readonly DbEntity[]): DbEntity[] {
    return candidates.filter((entity) => entity.selectable && (this.requireEditable === false || entity.editable))
  }

  // ----- areas -----

  /** In draw order. */
  getEntitiesInRect(rect: Rect, { mode, builtinSelect, entities, filterFunc }: RectOptions = {}): DbEntity[] {
    // `filterFunc` works the other way round from the instance's test: true leaves an entity out
    // here, but keeps it in `filter`.
    const near = entities ?? this.near(boxOfRect(rect))
    const candidates = this.allowed(filterFunc ? near.filter((entity) => !filterFunc(entity)) : near)
    return this.inOrder(findEntityInRect(rect, candidates, mode === 'intersect', builtinSelect))
  }

  getEntitiesInPolygon(
    points: readonly Point[],
    { mode, entities }: Pick<RectOptions, 'mode' | 'entities'> = {},
  ): DbEntity[] {
    // With fewer than three points the finder returns an empty list.
    const candidates = this.allowed(entities ?? this.near(countPointsBbox(points)))
    return this.inOrder(findEntityInPolygon(points, candidates, mode === 'intersect'))
  }

  private inOrder(found: DbEntity[]): DbEntity[] {
    // Sorts in place, and without a test `filter` hands back the very list it was given. The
    // finders build a new list each time, so no caller's array is reordered.
    return this.filter(found).sort((a, b) => a.order - b.order)
  }

  // ----- points -----

  /** The square around a point that counts as hit. */
  getSelectRect(pos: Point, transform?: MatrixRecord, range?: number): Rect {
    return this.view.getSelectRect(pos, transform, range)
  }

  /** Where an outline is touched, the hatch that it bounds gives way, and a line to what stands on it. */
  private outlinesFirst(found: DbEntity[]): DbEntity[] {
    if (found.length < 2) return found
    // Each entity is asked about the others found, never about itself.
    const isUnder = (entity: DbEntity & { givesWayTo?(other: DbEntity): boolean }) =>
      found.some((other) => other !== entity && entity.givesWayTo?.(other))
    const touched = new Set<unknown>(found)
    // `assocIds` may hold lists of ids, hence the flattening by one level. One touched object
    // among them is enough: for a hatch above its touched outline, [hatch, outline] becomes
    // [outline, hatch].
    const isBounded = ({ attrs: { assocIds } }: DbEntity) =>
      Array.isArray(assocIds) && assocIds.flat().some((id) => touched.has(this.view.drawing.getObject(id)))
    const behind = found.filter((entity) => isBounded(entity) || isUnder(entity))
    // Both groups keep their order among themselves.
    return behind.length ? [...found.filter((entity) => !behind.includes(entity)), ...behind] : found
  }

  /** What has a body, such as a wall, is meant between its outlines as well, before an axis that runs through it. */
  private bodiesFirst(found: DbEntity[], near: readonly Body[], pos: Point): DbEntity[] {
    // The bodies come from all candidates near the point, not just from those hit, so a wall can
    // appear although none of its outlines was touched. It needs a found entity to go before; an
    // empty result stays empty.
    const before = (other: DbEntity) => near.filter((body) => body !== other && body.comesBefore?.(other, pos))
    // The set keeps the first mention. For [axis, wall], with the wall before the axis, the list
    // [wall, axis, wall] shrinks to [wall, axis].
    return [...new Set(found.flatMap((other) => [...before(other), other]))]
  }

  /** Letters are taken by their box. Where that only lies beside the pointer, everything else comes first. */
  private lettersLast(found: DbEntity[], pos: Point, transform: MatrixRecord): DbEntity[] {
    const lettered = found.filter(
      (entity: DbEntity & { isPickedByName?: boolean }) => entity.isText || entity.isPickedByName,
    )
    if (found.length < 2 || !lettered.length) return found
    // Tests the lettered entities once more with the smaller square. Those that only the larger
    // hit square reached go to the end.
    const under = new Set(findEntityInRect(this.getSelectRect(pos, transform, UNDER_POINTER), lettered, true, true))
    const beside = new Set(lettered.filter((entity) => !under.has(entity)))
    return beside.size ? [...found.filter((entity) => !beside.has(entity)), ...beside] : found
  }

  /** Topmost first. */
  getEntitiesByPos(
    pos: Point,
    transform: MatrixRecord = this.view.getTransformInActiveViewport(),
    excludeEntities: readonly DbEntity[] = [],
    filterFunc?: EntityTest,
  ): DbEntity[] {
    const rect = this.view.getSelectRect(pos, transform)
    // Excluded entities go before anything else is done, so they can't come back as bodies either.
    const entities = this.near(boxOfRect(rect)).filter((entity) => !excludeEntities.includes(entity))
    const found = this.getEntitiesInRect(rect, { mode: 'intersect', builtinSelect: true, entities, filterFunc })
    // `bodiesFirst` may add entities that the area test didn't return, so the same conditions have
    // to be applied to its candidates here.
    const offered = this.filter(this.allowed(entities)).filter((entity) => !filterFunc?.(entity))
    // The areas answer in draw order, so reversing puts the topmost first. Each step then works on
    // the order left by the one before, and the letters, moved last, give way even to bodies.
    return this.lettersLast(this.outlinesFirst(this.bodiesFirst(found.reverse(), offered, pos)), pos, transform)
  }

  getEntityByPos(
    pos: Point,
    transform?: MatrixRecord,
    excludeEntities?: readonly DbEntity[],
    filterTypeNames: readonly string[] = [],
    filterFunc?: EntityTest,
  ): DbEntity | undefined {
    // The type is looked for down the whole list, so a suitable entity is found even beneath
    // another one. No type names means that any type will do.
    return this.getEntitiesByPos(pos, transform, excludeEntities, filterFunc).find(
      (entity) => !filterTypeNames.length || filterTypeNames.includes(entity.typeName),
    )
  }

  /** The topmost entity whose enlarged box holds the point. */
  getEntityWithBorder(pos: Point, { width = 1, scale = 1.05, minRadio = 0.2 } = {}): DbEntity | undefined {
    // Goes through all entities of the current mode instead of searching by area.
    const hits = [...this.entities, ...this.extraEntities].filter((entity) => {
      if (!entity.selectable || (this.requireEditable && !entity.editable)) return false
      const box = modifyBBox(entity.bbox(), scale, width, minRadio)
      return box !== undefined && isPointInBbox(box, pos)
    })
    // Where two have the same order, the earlier one stays.
    return this.filter(hits).reduce<DbEntity | undefined>(
      (top, entity) => (top && top.order >= entity.order ? top : entity),
      undefined,
    )
  }

  // ----- grips -----

  selectGripPoints(
    pos: Point,
    transform: MatrixRecord | undefined,
    gripPointMap: ReadonlyMap<string, DbIcon[]>,
  ): { modelId: string; icon: DbIcon } | null {
    const square = this.view.getSelectRectBySnapRange(pos, transform)
    if (!square) return null
    // Half the diagonal of the square, so its corners are within reach: a side of 10 gives about
    // 7.07.
    let reach = (square.width * Math.SQRT2) / 2
    let best: { modelId: string; icon: DbIcon } | null = null
    for (const [modelId, icons] of gripPointMap)
      for (const icon of icons) {
        const d = distance(icon.position, pos)
        // `reach` shrinks to the best distance so far, so later grips have to be nearer. At the
        // same distance the first one stays, while a grip exactly at the initial reach still
        // counts.
        if (d > reach || (best && d === reach)) continue
        reach = d
        best = { modelId, icon }
      }
    return best
  }

  /** A grip that starts a command of its own. */
  getCmdGripPointMap(
    pos: Point,
    transform: MatrixRecord | undefined,
    cmdGripPointMap: ReadonlyMap<string, DbIcon[]>,
    drawing: DbDrawing = this.view.drawing,
  ): (GripPoint & { point: Point; action?: string }) | undefined {
    const side = this.view.getSelectRect(pos, transform).width
    for (const [id, icons] of cmdGripPointMap) {
      // The icons only lead to the entity, whose own grips decide. An icon must be within half the
      // side, a grip within the whole side: 5 and 10 for a side of 10.
      if (!icons.some((icon) => distance(icon.position, pos) <= side / 2)) continue
      const entity = drawing.getObject(id) as (DbEntity & { getCommandGripPoints?(): any[] }) | undefined
      if (!entity || entity.isDestroyed()) return undefined
      const hits = (entity.getCommandGripPoints?.() ?? [])
        .map((grip) => ({ grip, d: distance(grip.point, pos) }))
        .filter(({ d }) => d <= side)
      // Of two equally near grips the later one wins. If the entity has none in range, the search
      // goes on with the next id.
      if (hits.length) return hits.reduce((best, hit) => (hit.d <= best.d ? hit : best)).grip
    }
    return undefined
  }
}
