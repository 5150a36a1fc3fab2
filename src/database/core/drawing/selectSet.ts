/*
 * Keeps the picked entities in one set and tells the drawing through events what to highlight,
 * what to give grips and what to show normally again. Adding and removing first widen a pick to
 * whole groups, then hand over to the Imp methods, which change dataSet before they touch grips
 * and select points and tell the listeners last. Grips and select points live in maps beside
 * dataSet, so a change made to dataSet directly would leave them stale. A call that adds or
 * removes nothing returns early and sends no selection event.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { EventManager } from '#common/events.ts'
import { MAX_GRIP_POINT_SIZE } from '#common/limits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Rect } from '#geometry/base/types.ts'
import { countWithChildren } from '../objects/capabilities.ts'
import type { DbDrawing } from './drawing.ts'
import { boxesMeet, DbEntity, type GripPoint, type SelectPoint } from '../objects/entity.ts'
import { IconEnum } from '../objects/enums.ts'
import { DbIcon } from '../objects/icon.ts'
import { DbObject } from '../objects/object.ts'

/**
 * With EntitySnap the members of a picked group get grips of their own; in the other two modes the
 * group object itself is asked for them.
 */
export const GroupSnapDisplayMode = { EntitySnap: 0, CenterSnap: 1, CenterSnapAndBorder: 2 } as const
export type GroupSnapDisplayMode = (typeof GroupSnapDisplayMode)[keyof typeof GroupSnapDisplayMode]

/**
 * In Group mode picking one member takes its whole group; in Entity mode groupsOf answers with an
 * empty list, so each entity stands alone.
 */
export const GroupPickMode = { Entity: 0, Group: 1 } as const
export type GroupPickMode = (typeof GroupPickMode)[keyof typeof GroupPickMode]

/** Above this many entities, block content counted, no dashed copies are made of what area coverages hide. */
const MAX_EXTENSION_ENTITIES = 200

/**
 * Both methods are optional: an object without them simply gets no icons in addGripPoints.
 */
type Gripped = DbObject & { getGripPoints?(): GripPoint[]; getCommandGripPoints?(): GripPoint[] }

/** What the user has picked; every editing command works on it. */
export class DbSelectSet extends DbObject {
  extensionEntities: DbEntity[] = []
  selectAll = false
  readonly dataSet = new Set<DbEntity>()
  /**
   * The selIds as they were after the latest addition. Removal and reset leave them alone, so they
   * outlast the selection itself.
   */
  readonly lastSelection = new Set<string>()
  readonly gripPointMap = new Map<string, DbIcon[]>()
  readonly cmdGripPointMap = new Map<string, DbIcon[]>()
  readonly selectGripPointMap = new Map<string, DbIcon[]>()
  /**
   * Keyed by cid, unlike the icon maps above, which go by selId.
   */
  readonly selectPointMap = new Map<string, SelectPoint[]>()
  readonly groups = new Set<DbObject>()
  /** The windows by which it was made, in the coordinates of the drawing. */
  windows: Rect[] = []
  /** Lists of what came in without one: by click, by name, all. */
  pickedLists: (readonly DbEntity[])[] = []
  groupSnapDisplayMode: GroupSnapDisplayMode = GroupSnapDisplayMode.EntitySnap
  groupPickMode: GroupPickMode = GroupPickMode.Group
  lastCreate?: string
  /** Runs once for every change of the selection, whoever made it. */
  readonly onChange = new EventManager<[DbEntity[]]>()

  constructor(drawing: DbDrawing) {
    super({}, drawing)
    this.status = 'temp'
  }

  /**
   * A new array each time, so a caller may remove entities while going through it. To test for one
   * entity, has() avoids the copy.
   */
  get data(): DbEntity[] {
    return [...this.dataSet]
  }
  getSelectNum(): number {
    return this.dataSet.size
  }
  getSelectNumWithChildren(): number {
    return countWithChildren(this.dataSet)
  }
  has(entity: DbEntity): boolean {
    return this.dataSet.has(entity)
  }
  isPickGroup(): boolean {
    return this.groupPickMode === GroupPickMode.Group
  }
  hasGripPoint(entity: DbObject): boolean {
    return this.gripPointMap.has(entity.selId)
  }

  private groupsOf(entity: DbEntity): DbObject[] {
    return this.isPickGroup() ? this._drawing.getEntityParentGroups(entity) : []
  }

  /**
   * Adds to the set it is given, so several groups can be merged without duplicates. Ids that lead
   * to no entity, or to a destroyed one, are skipped.
   */
  getGroupEntities(group: DbObject, set: Set<DbEntity> = new Set()): Set<DbEntity> {
    for (const id of (group.attrs.ids as string[] | undefined) ?? []) {
      const entity = this._drawing.getObject(id)
      if (entity instanceof DbEntity && !entity.isDestroyed()) set.add(entity)
    }
    return set
  }

  /**
   * Only works out what a pick would take, groups included; the selection stays as it is.
   */
  getAllSelectEntities(entities: Iterable<DbEntity>): DbEntity[] {
    const all = new Set<DbEntity>()
    for (const entity of entities) {
      const groups = this.groupsOf(entity)
      if (groups.length) for (const group of groups) this.getGroupEntities(group, all)
      else all.add(entity)
    }
    return [...all]
  }

  /**
   * For an entity already selected nothing happens at all, so its window isn't noted either,
   * whereas addEntities notes the window in any case.
   */
  addEntity(entity: DbEntity, rect?: Rect | null, hideGripPoints = false): void {
    if (!this.dataSet.has(entity)) this.addEntities([entity], rect, hideGripPoints)
  }

  addEntities(entities: Iterable<DbEntity>, rect?: Rect | null, hideGripPoints = false): void {
    // A second window may hold other parts of what the first one has taken.
    if (rect) this.windows.push(rect)
    const all = new Set<DbEntity>()
    const withGrips: DbObject[] = []
    const groupsWithGrips = new Set<DbObject>()
    const ownSnap = this.groupSnapDisplayMode === GroupSnapDisplayMode.EntitySnap
    for (const entity of entities) {
      // Picking two members of a group of three: the first brings in all three, and the second is
      // found in `all` and skipped.
      if (this.dataSet.has(entity) || all.has(entity)) continue
      const groups = this.groupsOf(entity)
      if (!groups.length) {
        all.add(entity)
        withGrips.push(entity)
        continue
      }
      for (const group of groups) {
        this.groups.add(group)
        const members = this.getGroupEntities(group)
        for (const member of members) all.add(member)
        // An entity in two groups may be listed twice here; addGripPoints passes over objects
        // whose grips are already in its map.
        if (ownSnap) withGrips.push(...members)
        else groupsWithGrips.add(group)
      }
    }
    this.addEntitiesImp([...all], rect, hideGripPoints ? [] : withGrips, hideGripPoints ? [] : [...groupsWithGrips])
  }

  /**
   * Takes the entities as they are, without looking for groups. The grip lists are separate
   * because a group can carry grips though it is never in dataSet itself.
   */
  addEntitiesImp(
    entities: DbEntity[],
    rect?: Rect | null,
    entitiesToAddSnap: DbObject[] = [],
    groupsToAddSnap: DbObject[] = [],
  ): void {
    const fresh = entities.filter((e) => !this.dataSet.has(e))
    if (!fresh.length) return
    if (!rect) this.pickedLists.push(fresh)
    this.checkExtensionEntities(fresh)
    // Must come before the grips: addGripPoints compares the size of the whole selection with its
    // limit, so the new entities have to be counted already.
    for (const entity of fresh) this.dataSet.add(entity)
    this.highlightSelectedEntities(fresh)
    if (entitiesToAddSnap.length) this.addGripPoints(entitiesToAddSnap)
    if (groupsToAddSnap.length) this.addGripPoints(groupsToAddSnap)
    this.addSelectPoints(fresh, rect)
    this.addLastSelection()
    this.noticeCompleteSelectEvent()
  }

  /** Entities under an area coverage can't be seen; while selected they show as dashed copies. */
  checkExtensionEntities(entities: DbEntity[]): void {
    const drawing = this._drawing
    const covers = drawing.getModelsByTypeName(ObjectNameEnum.AreaCoverage)
    // Exactly 200 entities still get copies, 201 get none. The count covers the entities of this
    // call, not the whole selection.
    if (!covers.length || countWithChildren(entities) > MAX_EXTENSION_ENTITIES) return
    for (const entity of entities) {
      if (entity.typeName === ObjectNameEnum.AreaCoverage) continue
      if (!covers.some((cover) => boxesMeet(cover.bbox(), entity.bbox()))) continue
      // The copy must not carry the identity of its original, so id and cid are left out.
      const { id: _id, cid: _cid, ...attrs } = entity.toJSON()
      const copy = drawing.createTempEntity(entity.typeName, {
        ...attrs,
        color: DEFAULT_COLOR.selectColor,
        parent_id: '',
      })
      copy.lineTypeName = 'DASHED'
      this.extensionEntities.push(copy)
      drawing.updateEntity(copy)
    }
  }

  clearExtensionEntities(): void {
    if (!this.extensionEntities.length) return
    this._drawing.events.onDestroyEntity.dispatch(this.extensionEntities)
    this.extensionEntities = []
  }

  private forgetPicks(): void {
    // A new array instead of emptying the old one, so whoever still holds the earlier list keeps
    // its contents.
    if (this.windows.length) this.windows = []
    if (this.pickedLists.length) this.pickedLists = []
  }

  override reset(): void {
    // Field initialisers run only after the base constructor has returned, so a reset called from
    // there would find no dataSet yet.
    if (!this.dataSet) return
    this.forgetPicks()
    if (!this.dataSet.size) return
    // Entities and groups are copied first, because the events and the grip removal need them and
    // the sets are emptied below.
    const entities = this.data
    const groups = [...this.groups]
    this.resetSelectModel(entities)
    this.removeGripPoints([...entities, ...groups])
    this.dataSet.clear()
    this.selectPointMap.clear()
    this.groups.clear()
    this.noticeCompleteSelectEvent()
    this.clearExtensionEntities()
  }

  removeEntity(entity: DbEntity): void {
    if (this.dataSet.has(entity)) this.removeEntities([entity])
  }

  /**
   * In Group mode removing one member removes its whole group, just as picking one takes it.
   */
  removeEntities(entities: Iterable<DbEntity>): void {
    const all = new Set<DbEntity>()
    const groups = new Set<DbObject>()
    for (const entity of entities) {
      const own = this.groupsOf(entity)
      all.add(entity)
      for (const group of own) {
        groups.add(group)
        this.getGroupEntities(group, all)
      }
    }
    this.removeEntitiesImp([...all], [...groups])
  }

  removeEntitiesImp(entities: DbEntity[], groups: DbObject[] = []): void {
    // delete() answers true only for what was in the set, so this removes and at the same time
    // sorts out those that were never selected.
    const gone = entities.filter((e) => this.dataSet.delete(e))
    if (!gone.length) return
    // As long as something remains selected, the windows and lists stay, even if they also cover
    // entities that have left.
    if (!this.dataSet.size) this.forgetPicks()
    for (const group of groups) this.groups.delete(group)
    this.resetSelectModel(gone)
    this.removeGripPoints([...gone, ...groups])
    this.removeSelectPoints(gone)
    this.noticeCompleteSelectEvent()
  }

  /** Deleted entities leave in one pass; nobody draws them normally again. */
  dropDestroyed(entities: Iterable<DbEntity>): void {
    const gone = [...entities].filter((e) => this.dataSet.delete(e))
    if (!gone.length) return
    if (!this.dataSet.size) this.forgetPicks()
    this.removeGripPoints(gone)
    this.removeSelectPoints(gone)
    this.noticeCompleteSelectEvent()
  }

  removeUnOperableEntities(operation: string): void {
    // Goes past removeEntities on purpose of effect: a locked member leaves alone and the rest of
    // its group stays selected.
    this.removeEntitiesImp(this.data.filter((e) => !e.canSelect(operation) || e.locked))
  }
  removeUnEditAbleEntities(): void {
    this.removeEntitiesImp(this.data.filter((e) => !e.editable || e.locked))
  }

  // ----- what the user sees -----

  highlightSelectedEntities(entities: DbEntity | DbEntity[]): void {
    this._drawing.events.onRerenderSelect.dispatch(entities)
  }
  resetSelectModel(entities: DbEntity[]): void {
    this._drawing.events.onResetSelect.dispatch(entities)
  }
  addHighlightEntity(entity: DbEntity): void {
    this.highlightSelectedEntities(entity)
  }
  removeHighlightEntity(entity: DbEntity): void {
    // A selected entity keeps its highlight, which belongs to the selection and not to a passing
    // emphasis.
    if (!this.dataSet.has(entity)) this.resetSelectModel([entity])
  }

  addGripPoints(list: Iterable<DbObject>): void {
    const shown = [...list]
    // Once the selection exceeds the limit, the grips shown so far go too, so either the selection
    // is small enough for grips or its entities have none.
    if (this.dataSet.size > MAX_GRIP_POINT_SIZE) {
      this.removeGripPoints([...this.dataSet])
      return
    }
    for (const object of shown as Gripped[]) {
      if (this.gripPointMap.has(object.selId)) continue
      const put = (map: Map<string, DbIcon[]>, points: GripPoint[] | undefined) => {
        if (!points?.length) return
        const icons = DbIcon.createByPoints(this._drawing, IconEnum.vertex, points)
        map.set(object.selId, icons)
        this._drawing.events.onAddIcon.dispatch(icons)
      }
      put(this.gripPointMap, object.getGripPoints?.())
      put(this.cmdGripPointMap, object.getCommandGripPoints?.())
    }
  }

  removeGripPoints(entities: Iterable<DbObject>): void {
    // Happens even when there are no grips to remove, so any call here, also from addGripPoints or
    // rerender, ends the select-all state.
    this.selectAll = false
    // Of thousands no grips are shown.
    const maps = [this.gripPointMap, this.cmdGripPointMap, this.selectGripPointMap].filter(({ size }) => size)
    if (!maps.length) return
    const groups = new Set<DbObject>()
    for (const object of entities) {
      for (const map of maps) {
        const icons = map.get(object.selId)
        if (!icons) continue
        this._drawing.events.onRemoveIcon.dispatch(icons)
        map.delete(object.selId)
      }
      for (const group of this._drawing.getEntityParentGroups(object))
        if (this.gripPointMap.has(group.selId)) groups.add(group)
    }
    // Grips of a parent group go with those of its member. The recursion ends because each round
    // deletes the groups it was given from gripPointMap, and only groups found there are passed
    // on.
    if (groups.size) this.removeGripPoints(groups)
  }

  addSelectPoints(entities: DbEntity[], rect?: Rect | null): void {
    // Here the length of this one list counts, not the size of the selection as for grips.
    if (entities.length > MAX_GRIP_POINT_SIZE) return
    for (const entity of entities) this.selectPointMap.set(entity.cid, entity.getSelectPoints(rect ?? undefined))
  }
  removeSelectPoints(entities: DbEntity[]): void {
    if (this.selectPointMap.size) for (const entity of entities) this.selectPointMap.delete(entity.cid)
  }

  rerender(entity: DbObject): void {
    if (this.groups.has(entity)) {
      this.removeGripPoints([entity])
      // Only in this mode does a changed group get its own grips back.
      if (this.groupSnapDisplayMode === GroupSnapDisplayMode.CenterSnapAndBorder) this.addGripPoints([entity])
      return
    }
    if (!(entity instanceof DbEntity) || !this.dataSet.has(entity)) return
    this.highlightSelectedEntities(entity)
    // Grips are rebuilt only where some were shown, so an entity picked with hidden grips doesn't
    // gain them by a change.
    if (!this.hasGripPoint(entity)) return
    this.removeGripPoints([entity])
    this.addGripPoints([entity])
  }

  /** After a full redraw, which knows nothing of the selection. */
  showAgain(): void {
    if (!this.dataSet.size) return
    this.highlightSelectedEntities(this.data)
    // The icons are still in the map and are only announced again; nothing is computed anew.
    for (const icons of this.gripPointMap.values()) this._drawing.events.onAddIcon.dispatch(icons)
  }

  addLastSelection(): void {
    this.lastSelection.clear()
    for (const entity of this.dataSet) this.lastSelection.add(entity.selId)
  }

  noticeCompleteSelectEvent(): void {
    // Both events receive the same array, so a listener that changed it would change it for the
    // next one as well.
    const { data } = this
    this.onChange.dispatch(data)
    this._drawing.events.onCompleteSelect.dispatch(data)
  }
}
