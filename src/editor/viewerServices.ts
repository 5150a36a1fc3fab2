/*
 * Builds the services of an editor in which a drawing can be viewed and its entities picked. A
 * pointer press goes to the drawing view's `selectModel`, and `PlainSelect` answers which entities
 * lie at a point or in a rectangle, asking the view for candidates and then testing them. The
 * remaining services accept their calls without effect and give neutral answers. The coordinate,
 * input and authorization objects are shared by all editors, so they must stay free of state,
 * while the others are made anew for each request.
 */
import { CommandTable } from '#common/program/commandTable.ts'
import { EventManager } from '#common/events.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isPointInBbox, modifyBBox, rectToBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import type {
  AuthorizationService,
  CoordinateService,
  EditorServices,
  HotKeyService,
  IdlePointer,
  InputService,
  MacroPort,
  SelectService,
  SnapService,
} from './ports.ts'

interface PickView {
  readonly drawing: { searchEntities(box: Bbox): DbEntity[] }
  getEntitiesFiltered(): DbEntity[]
  getSelectRect(pos: Point, transform?: MatrixRecord): Rect
}

/** Picks what is drawn at a place; the topmost entity wins. */
class PlainSelect implements SelectService {
  private filter?: (entity: DbEntity) => boolean

  constructor(
    private readonly view: PickView,
    filter?: (entity: DbEntity) => boolean,
  ) {
    this.filter = filter
  }

  /**
   * There is one way of fetching here, so the mode is ignored; returning the object keeps chained
   * calls working.
   */
  setFetchEntitiesMode(): this {
    return this
  }

  setFilterFunc(filter?: (entity: DbEntity) => boolean): this {
    this.filter = filter
    return this
  }

  /** The index finds the few entities near a place, however many there are. */
  private near(rect: Rect): DbEntity[] {
    // The search takes a box, so callers still test each candidate's own shape with
    // `isIntersectedWith`.
    return this.view.drawing.searchEntities(rectToBbox(rect)).filter((entity) => entity.selectable)
  }

  private topmost(candidates: DbEntity[], hit: (entity: DbEntity) => boolean): DbEntity | undefined {
    let best: DbEntity | undefined
    for (const entity of candidates) {
      // Comparing the order first spares the filter and the hit test for entities that can't win.
      // On equal order the later candidate wins: of hits with orders 5, 3, 5 the second 5 is
      // returned.
      if (best && best.order > entity.order) continue
      if ((this.filter?.(entity) ?? true) && hit(entity)) best = entity
    }
    return best
  }

  getEntityByPos(
    pos: Point,
    transform?: MatrixRecord,
    excluded: DbEntity[] = [],
    typeNames: string[] = [],
    leaveOut?: (entity: DbEntity) => boolean,
  ): DbEntity | undefined {
    // The view turns the point into a small area, and the same rectangle serves the search and the
    // exact test. Empty `typeNames` admit every type.
    const rect = this.view.getSelectRect(pos, transform)
    return this.topmost(
      this.near(rect),
      (entity) =>
        !excluded.includes(entity) &&
        (!typeNames.length || typeNames.includes(entity.typeName)) &&
        !leaveOut?.(entity) &&
        entity.isIntersectedWith(rect),
    )
  }

  getEntityWithBorder(pos: Point, { width = 0, scale = 1.05 } = {}): DbEntity | undefined {
    // This goes through the view's filtered entities instead of the box search, because a point in
    // the enlarged border may lie outside the entity's real box. An entity without a box is no
    // hit.
    return this.topmost(this.view.getEntitiesFiltered(), (entity) => {
      const box = modifyBBox(entity.bbox(), scale, width)
      return box !== undefined && isPointInBbox(box, pos)
    })
  }

  getEntitiesByRect(rect: Rect): DbEntity[] {
    return this.near(rect).filter((entity) => entity.isIntersectedWith(rect))
  }
}

const nothing = () => undefined

const coordinate: CoordinateService = {
  currentAngle: 0,
  currentRotate: 0,
  // The very point object comes back, not a copy.
  applyToPoint: (point) => point,
  getWCSPoint: (point) => point,
}

const input: InputService = {
  updateCommandLineContent: nothing,
  clearAcquireInput: nothing,
  hideDynamicInput: nothing,
  showDynamicInput: nothing,
  dynamicInput: () => false,
  getDynamicMessage: () => '',
  inputBlur: nothing,
  addHistroy: nothing,
  setAsBackgroundColor: nothing,
}

/** Dialogs write the flag, so every editor has a service of its own. */
const createHotKeys = (): HotKeyService => ({
  canProcessKeyInput: false,
  register: nothing,
  removeRegisteredCommands: nothing,
})
const authorization: AuthorizationService = { loadConfig: nothing, filterCommand: () => false }

const createMacro = (): MacroPort => ({
  recorder: { recordAction: nothing },
  events: { statusChanged: new EventManager() },
  record: nothing,
  load: async () => undefined,
})

const createSnap = (): SnapService => ({
  tempTrackActive: false,
  getPos: (snapPos) => ({ snapPos }),
  cleanupAllSnapStatus: nothing,
})

/** A click selects, a click into the void ends it. */
function createIdlePointer(editor: {
  drawingView: { keyShift: boolean; selectModel(event: PointerEvent): void }
}): IdlePointer {
  return {
    // `drawingView` is looked up at each press, so the pointer can be created before the editor
    // has its view.
    onPointerDown: (event) => editor.drawingView.selectModel(event),
    onPointerMove: nothing,
    onPointerUp: nothing,
    onDoubleClick: nothing,
    pressGrip: () => false,
    cancel: () => false,
  }
}

/** For editors that only show a drawing: one can look and pick, and no command runs. */
export const viewerServices = (): EditorServices => ({
  commands: new CommandTable(),
  createSelect: (view, _mode, filter) => new PlainSelect(view, filter),
  createSnap,
  createCoordinate: () => coordinate,
  createInput: () => input,
  createHotKeys,
  createAuthorization: () => authorization,
  createMacro,
  createIdlePointer,
})
