import { EventManager } from '#common/events.ts'
import { getIdHash, idHashSame, idShortfyToNormal, isId } from '#common/ids.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ActionItem } from '../drawing/drawingEvents.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DrawingAttrs, ExternalReferences } from '../drawing/drawingTypes.ts'
import { DbEntity } from '../objects/entity.ts'
import type { DbLayer, LayerAttrs } from '../tables/layer.ts'
import type { MatrixMap } from '../drawing/loading.ts'
import type { DbObject } from '../objects/object.ts'
import { definitionOf } from '../objects/parametric.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import { showingContent } from '../objects/showing.ts'
import { isArray } from '../objects/walk.ts'

/** What a reference changes of the drawing that it shows, without touching that drawing. */
export interface ReferenceOverride {
  /** A layer, or an entity without the hash of its drawing. */
  id: string
  /** `parent_id` names the drawing of an entity that lies in a nested one. */
  attrs: ObjectAttrs
}

export interface ExternalReference extends DbEntity {
  setExtract(definition: undefined): void
  clearEntities?(): void
}

export type ReferenceStatus = 'hidden' | 'wait' | 'delate' | 'loaded' | 'unloaded'

/** A row of the list of references. */
export interface ReferenceNode {
  id: string
  extractId: string
  name: string
  status: ReferenceStatus
  /** 0 for references of the open drawing itself. */
  level: number
  sourceDrawingId?: string
  children: ReferenceNode[]
}

interface Shown {
  drawing: DbDrawing
  through: readonly DbExternalReferenceManager[]
}

const layerKeys = ['color', 'lineType', 'lineWeight', 'transparency', 'visible', 'locked', 'frozen'] as const

const isReference = (entity: DbEntity): entity is ExternalReference =>
  entity.typeName === ObjectNameEnum.ExternalReference

const storedOverrides = ({ attrs }: DbEntity): readonly ReferenceOverride[] => attrs.changedEntitiesAttrs ?? []

const pickLayer = (attrs: ObjectAttrs): Partial<LayerAttrs> =>
  Object.fromEntries(layerKeys.filter((key) => attrs[key] !== undefined).map((key) => [key, attrs[key]]))

/** The drawings that the references of one drawing show. These may have references of their own. */
export class DbExternalReferenceManager implements ExternalReferences {
  readonly completedEvent = new EventManager()
  /** Fired with the drawing that changed on the server, or with "" when only the list is to be renewed. */
  readonly drawingUpdateEvent = new EventManager<[drawingId: string]>()
  readonly xrefTools = new EventManager<[payload?: unknown]>()
  isCompletedInit = false
  readonly cacheApiRequestData = new Map<string, { drawing?: DrawingAttrs; [key: string]: unknown }>()
  readonly waitForReload = new Set<string>()
  lockedLayers = true
  readonly externalReferenceDrawing = new Map<string, DbDrawing>()
  /** Their names carry the name of their drawing already. */
  private readonly renamedLayers = new WeakSet<DbLayer>()

  constructor(readonly drawing: DbDrawing) {}

  // ----- references -----

  /** Also those inside blocks and arrays. */
  getExternalReferences(entities: readonly DbEntity[] = this.drawing.entities()): ExternalReference[] {
    const opened = new Set<DbObject>()
    const found = new Set<ExternalReference>()
    /** The class of the last entity that holds nothing: most follow others of their kind. */
    let plain: unknown
    const visit = (list: readonly DbEntity[]) => {
      for (let i = 0; i < list.length; i++) {
        const entity = list[i]
        if (entity.constructor === plain) continue
        if (isReference(entity)) found.add(entity)
        else if (isArray(entity)) visit(entity.getEntities())
        else if (entity.typeName === ObjectNameEnum.BlockReference) {
          const block = definitionOf(entity)
          if (!block || opened.has(block)) continue
          opened.add(block)
          visit(block.entities())
        } else plain = entity.constructor
      }
    }
    visit(entities)
    return [...found]
  }

  getExternalReference(id: string): ExternalReference | undefined {
    const direct = this.drawing.getObject(id)
    if (direct instanceof DbEntity && isReference(direct)) return direct
    return this.getExternalReferences().find((reference) => reference.selId === id || reference.attrs.extractId === id)
  }

  getStatus(reference: DbEntity): ReferenceStatus {
    const { extractId, isXRefUnloaded } = reference.attrs
    const { waitForReload, externalReferenceDrawing } =
      (reference.drawing.externalReferenceManager as DbExternalReferenceManager | undefined) ?? this
    if (!reference.display) return 'hidden'
    const shown = externalReferenceDrawing.get(extractId)
    if (waitForReload.has(extractId) || (shown?.sourceDrawingId && waitForReload.has(shown.sourceDrawingId)))
      return 'wait'
    if (!shown) return 'delate'
    return isXRefUnloaded ? 'unloaded' : 'loaded'
  }

  getExternalReferenceTreeData(level = 0, onTheWay: ReadonlySet<DbDrawing> = new Set()): ReferenceNode[] {
    const path = new Set([...onTheWay, this.drawing])
    return this.getExternalReferences().map((reference) => {
      const { extractId } = reference.attrs
      const shown = this.externalReferenceDrawing.get(extractId)
      const inner = shown && !path.has(shown) ? managerOf(shown) : undefined
      return {
        id: reference.selId,
        extractId,
        name: shown?.attrs.name ?? this.cacheApiRequestData.get(extractId)?.drawing?.name ?? '',
        status: this.getStatus(reference),
        level,
        sourceDrawingId: shown?.sourceDrawingId,
        children: inner?.getExternalReferenceTreeData(level + 1, path) ?? [],
      }
    })
  }

  /** Depth first, each node before those below it. */
  flatTreeData<N extends { children?: N[] }>(children: readonly N[]): N[] {
    return children.flatMap((node) => [node, ...this.flatTreeData(node.children ?? [])])
  }

  getAllExtraName(): string[] {
    const drawings = [...this.getAllrefDrawings().values()]
    return drawings.flatMap(({ extracts }) => extracts.map(({ attrs }) => attrs.name ?? '').filter(Boolean))
  }

  // ----- loading -----

  async init(): Promise<void> {
    const { drawing } = this
    // An overlay is for the drawing that it was laid over, not for those who refer to that one.
    const references = this.getExternalReferences().filter(({ attrs }) => !drawing.parentDrawing || !attrs.isOverlaid)
    if (references.length) {
      drawing.events.externalReferenceLoadingProgress.dispatch({ percentage: 45 })
      await this.loadData(references)
      this.loadLayers([...this.getAllrefDrawings().values()])
      drawing.events.externalReferenceLoadingProgress.dispatch({ percentage: 60 })
      for (const reference of references) this.updateChangedLayers(reference)
      this.updateChangedEntitiesInData(references)
      // Until now nobody knew how large they are.
      for (const reference of references) this.updateXrefCache(reference, drawing)
    }
    if (this.isCompletedInit) return
    this.isCompletedInit = true
    this.drawingUpdateEvent.addEventListener((id) => {
      if (id) this.waitForReload.add(id)
    })
    drawing.events.onCompleteCommit.addEventListener((actions) => void this.follow(actions))
  }

  /** References that somebody inserts, turns to another version or erases while the drawing is open. */
  private async follow(actions: readonly ActionItem[]): Promise<void> {
    // While another version is shown, this manager is parked with the drawing's other data.
    if (this.drawing.externalReferenceManager !== this) return
    const changed = new Map<ExternalReference, ObjectAttrs | undefined>()
    for (const { entity, oldEntityAttrs } of actions)
      if (entity instanceof DbEntity && isReference(entity)) changed.set(entity, oldEntityAttrs)
    if (!changed.size) return
    const present = () => [...changed.keys()].filter((reference) => !reference.isDestroyed())
    const missing = present().filter(({ attrs }) => !this.externalReferenceDrawing.has(attrs.extractId))
    if (missing.length) await this.loadData(missing)
    const entered = this.renewTable()
    const former = [...changed].flatMap(([reference, earlier]) => [
      ...this.overridesOf(reference),
      ...this.overridesOf(reference, earlier?.changedEntitiesAttrs),
    ])
    this.renewLooks([...entered.map(({ selId }) => selId), ...former.map(({ id }) => id)])
    if (!missing.length) return
    this.showLoaded(missing.filter((reference) => !reference.isDestroyed()))
    this.drawingUpdateEvent.dispatch('')
  }

  /** All that is reached through these references. */
  private drawingsOf(references: readonly DbEntity[]): DbDrawing[] {
    const shown = references.flatMap(({ attrs: { extractId } }) => {
      const drawing = this.externalReferenceDrawing.get(extractId)
      return drawing ? [[extractId as string, drawing] as const] : []
    })
    return [...this.getAllrefDrawings(new Map(shown)).values()]
  }

  private showLoaded(references: ExternalReference[]): void {
    this.renewLooks(this.renewTable().map(({ selId }) => selId))
    this.updateChangedEntitiesInData(references)
    for (const reference of references) this.updateXrefCache(reference, this.drawing)
    if (!references.length) return
    const blocks = new Set(references.flatMap(({ parent }) => (parent && parent !== this.drawing ? parent : [])))
    for (const block of blocks) block.clearCaches()
    this.drawing.updateEntity([...references, ...showingContent(this.drawing, [...blocks])])
  }

  /** The open drawing and those that led here: one that shows itself would never end. */
  private get hosts(): Set<string> {
    const ids = new Set<string>()
    for (let host: DbDrawing | undefined = this.drawing; host; host = host.parentDrawing)
      for (const id of [host.id, host.sourceDrawingId]) if (id) ids.add(id)
    return ids
  }

  /** Those whose drawing can't be read keep their status; the others don't wait for them. */
  async loadData(
    references: readonly DbEntity[],
    { force = false }: { force?: boolean } = {},
    _flag?: boolean,
  ): Promise<void> {
    const read = this.drawing.options.getDrawingDataById
    if (!read) return
    const { hosts } = this
    const ids = new Set(references.map(({ attrs }) => attrs.extractId as string))
    await Promise.all(
      [...ids].map(async (id) => {
        if (!id || hosts.has(id) || (!force && this.externalReferenceDrawing.has(id))) return
        try {
          const data = (await read(id)) as { drawing?: DrawingAttrs; entityMatrixMap?: MatrixMap } | undefined
          if (!data?.drawing) return
          const shown = await this.drawing.loadExternalReferenceToDrawing({ ...data, drawing: data.drawing })
          shown.sourceDrawingId ??= data.drawing.sourceDrawingId ?? data.drawing.id
          this.cacheApiRequestData.set(id, { drawing: { ...data.drawing, nestedEntities: undefined } })
          await managerOf(shown)?.init()
          this.externalReferenceDrawing.set(id, shown)
          this.waitForReload.delete(id)
          if (shown.sourceDrawingId) this.waitForReload.delete(shown.sourceDrawingId)
        } catch (error) {
          console.error('A referenced drawing could not be read', id, error)
          tell('noun.externalReference.partsMissing', {}, 'warning')
        }
      }),
    )
  }

  async reloadByExtractId(id: string, force = false): Promise<void> {
    if (!this.drawing.options.getDrawingDataById) return
    const topId = this.topIdOf(id)
    if (!topId) return
    const references = this.getExternalReferences().filter(({ attrs }) => attrs.extractId === topId)
    await this.loadData(references, { force })
    this.getAllrefDrawings().get(id)?.clearCaches()
    this.showLoaded(references)
  }

  /** The drawing that this one refers to itself and through which the given one is reached. */
  private topIdOf(id: string): string | undefined {
    if (this.externalReferenceDrawing.has(id) || this.getExternalReferences().some((r) => r.attrs.extractId === id))
      return id
    for (const [topId, shown] of this.externalReferenceDrawing)
      if (this.getRefDrawingIds(shown, new Set(), id)) return topId
    return undefined
  }

  clearCache(): void {
    this.cacheApiRequestData.clear()
  }

  /** Looked up and measured anew, for the reference and for whoever searches by area. */
  updateXrefCache(reference: DbEntity, drawing?: DbDrawing): void {
    const { extractId } = reference.attrs
    ;(reference as ExternalReference).setExtract(undefined)
    this.waitForReload.delete(extractId)
    if (reference.status !== 'normal') return
    reference.oldBbox = reference.bbox()
    reference.clearCaches()
    if (drawing?.hasObject(reference.selId)) drawing.onSyncItem(reference, 'update', reference.originAttrs)
  }

  // ----- drawings reached -----

  /** By identifier, nested ones included. */
  getAllrefDrawings(
    drawings: ReadonlyMap<string, DbDrawing> = this.externalReferenceDrawing,
    found: Map<string, DbDrawing> = new Map(),
  ): Map<string, DbDrawing> {
    for (const [id, shown] of drawings) {
      if (found.has(id)) continue
      found.set(id, shown)
      const inner = managerOf(shown)
      if (inner) this.getAllrefDrawings(inner.externalReferenceDrawing, found)
    }
    return found
  }

  /** Whether `drawing` is the target or leads to it; the drawings on such a way are added to `ids`. */
  getRefDrawingIds(drawing: DbDrawing, ids: Set<string>, targetId: string, onTheWay = new Set<DbDrawing>()): boolean {
    if (onTheWay.has(drawing)) return false
    onTheWay.add(drawing)
    let isHit = drawing.id === targetId
    for (const shown of managerOf(drawing)?.externalReferenceDrawing.values() ?? [])
      if (this.getRefDrawingIds(shown, ids, targetId, onTheWay)) isHit = true
    onTheWay.delete(drawing)
    if (isHit && drawing.id) ids.add(drawing.id)
    return isHit
  }

  getAllXRefSet(drawing: DbDrawing, found: Set<DbDrawing> = new Set()): Set<DbDrawing> {
    if (found.has(drawing)) return found
    found.add(drawing)
    const manager = managerOf(drawing)
    for (const { attrs } of manager?.getExternalReferences() ?? []) {
      const shown = manager?.externalReferenceDrawing.get(attrs.extractId)
      if (shown) this.getAllXRefSet(shown, found)
    }
    return found
  }

  updateXrefDrawings(drawing: DbDrawing = this.drawing): void {
    for (const shown of this.getAllrefDrawings().values())
      shown.updateAttrs((draft) => {
        draft.systemVariable = { ...draft.systemVariable, ...drawing.systemVariable }
      }, true)
  }

  // ----- layers -----

  /** Layers of other drawings stand in the table under the name of their drawing, and are locked. */
  loadLayers(drawings: Iterable<DbDrawing>): void {
    for (const shown of drawings) {
      const name = shown.attrs.name ?? ''
      const own = shown.drawingLayers.filter((layer) => layer.name !== '0' || this.renamedLayers.has(layer))
      for (const layer of own) {
        if (this.isRenamed(layer)) continue
        this.renamedLayers.add(layer)
        const locked = layer.attrs.locked || this.lockedLayers
        layer.rewriteRecords((record) => ({ ...record, name: `${name}|${record.name}`, locked }))
      }
      this.drawing.loadLayers(own, name)
    }
  }
  /** A nested drawing is known to the managers of all that lead to it. */
  private isRenamed(layer: DbLayer): boolean {
    if (this.renamedLayers.has(layer)) return true
    return [...this.getAllrefDrawings().values()].some((shown) => managerOf(shown)?.renamedLayers.has(layer))
  }

  /** The table has the layers of all drawings that are reached through these references, and of no others. Answers new ones. */
  private renewTable(references: readonly DbEntity[] = this.getExternalReferences()): DbLayer[] {
    const reached = new Set(this.drawingsOf(references))
    const before = new Set(this.drawing.layers)
    for (const layer of before)
      if (layer.drawing !== this.drawing && !reached.has(layer.drawing)) this.drawing.destroyLayer(layer)
    this.loadLayers(reached)
    return this.drawing.layers.filter((layer) => !before.has(layer))
  }

  /** After a reference was deleted. Drawings that others still show keep their layers. */
  deleteLayers(reference: DbEntity): void {
    this.renewTable(this.getExternalReferences().filter((other) => other !== reference && !other.isDestroyed()))
  }

  removeUnusedExtractStyles(ids?: ReadonlySet<string>): void {
    if (!ids) this.renewTable()
    else
      for (const layer of this.drawing.layers)
        if (ids.has(layer.attrs.parent_id ?? '')) this.drawing.destroyLayer(layer)
  }

  // ----- what references change of the drawings that they show -----

  /**
   * What a layer is called in the version that a reference shows. It may have been changed in another one, in which all
   * are numbered alike.
   */
  private namingIn({ attrs: { extractId } }: DbEntity): (id: string) => string {
    const shown = this.externalReferenceDrawing.get(extractId)
    const reached = shown ? [...this.getAllrefDrawings(new Map([[extractId, shown]])).keys()] : []
    const isKnown = (id: string) => !shown || !isId(id) || reached.some((drawingId) => idHashSame(drawingId, id))
    return (id) => (isKnown(id) ? id : id.replace(getIdHash(id) ?? '', getIdHash(extractId) ?? ''))
  }
  private overridesOf(reference: DbEntity, list = storedOverrides(reference)): ReferenceOverride[] {
    if (!list.length) return []
    const nameOf = this.namingIn(reference)
    return list.map(({ id, attrs }) => ({ id: nameOf(id), attrs }))
  }

  updateChangedLayersInData(reference: DbEntity, drawingData: { layers?: ObjectAttrs[] }): void {
    for (const { id, attrs } of this.overridesOf(reference)) {
      const record = drawingData.layers?.find((layer) => layer.id === id)
      if (record) Object.assign(record, pickLayer(attrs))
    }
  }

  updateChangedLayers(reference: DbEntity): void {
    const overrides = this.overridesOf(reference)
    for (const { drawing, through } of overrides.length ? this.shown() : []) {
      const changed = overrides.flatMap(({ id, attrs }) => {
        const layer = drawing.layerMap.get(id)
        layer?.rewriteRecords((record) => ({ ...record, ...pickLayer(attrs) }))
        return layer ?? []
      })
      // Whatever contains it inside has been measured already.
      if (through.length && changed.length) drawing.updateLayer(changed)
    }
  }

  /** After a reference got other overrides than it had, by an undo or a colleague. */
  renewLayers(reference: DbEntity, earlier: readonly ReferenceOverride[] = []): void {
    this.renewLooks([...this.overridesOf(reference, earlier), ...this.overridesOf(reference)].map(({ id }) => id))
  }

  /**
   * What is attached, also inside, with the managers inside that lead to it. A drawing is there twice when it is attached
   * here and to an attached one.
   */
  private *shown(through: readonly DbExternalReferenceManager[] = []): Generator<Shown> {
    for (const drawing of this.externalReferenceDrawing.values()) {
      yield { drawing, through }
      const inner = managerOf(drawing)
      if (inner) yield* inner.shown([inner, ...through])
    }
  }

  /** Layers look as their drawings have them, with what is changed of them on the way here, and here. */
  private renewLooks(ids: Iterable<string>): void {
    const overrides = (manager: DbExternalReferenceManager) =>
      manager.getExternalReferences().flatMap((reference) => manager.overridesOf(reference))
    const changedHere = overrides(this)
    const wanted = new Set([...ids, ...changedHere.map(({ id }) => id)])
    if (!wanted.size) return
    const ownLook = this.ownLooks()
    for (const { drawing, through } of this.shown()) {
      const changes = [...through.flatMap(overrides), ...changedHere]
      const changed = [...wanted].flatMap((id) => {
        const layer = drawing.layerMap.get(id)
        const own = layer?.drawing === drawing && ownLook(id)
        if (!layer || !own) return []
        const looks = [own, ...changes.filter((one) => one.id === id).map(({ attrs }) => attrs)].reverse()
        const look = Object.fromEntries(
          layerKeys.map((key) => [key, looks.find((one) => one[key] !== undefined)?.[key]]),
        )
        if (layerKeys.every((key) => layer.attrs[key] === look[key])) return []
        layer.replaceAttrs({ ...layer.attrs, ...look }, true)
        layer.setAttrsToOrigin()
        return [layer]
      })
      if (changed.length) drawing.updateLayer(changed)
    }
  }

  /** As the referenced drawings themselves have their layers; here nobody draws on them. */
  private ownLooks(): (id: string) => ObjectAttrs | undefined {
    const managers = [this, ...Array.from(this.shown(), ({ drawing }) => managerOf(drawing) ?? [])].flat()
    const drawings = managers.flatMap(({ cacheApiRequestData }) => [...cacheApiRequestData.values()])
    const stored = new Map(
      drawings.flatMap(({ drawing }) => ((drawing?.layers ?? []) as ObjectAttrs[]).map((layer) => [layer.id, layer])),
    )
    return (id) => {
      const own = stored.get(id)
      return own && { ...own, locked: own.locked || this.lockedLayers }
    }
  }

  private shownEntity(reference: DbEntity, { id, attrs }: ReferenceOverride): DbEntity | undefined {
    const shown = attrs.parent_id
      ? this.getAllrefDrawings().get(attrs.parent_id)
      : this.externalReferenceDrawing.get(reference.attrs.extractId)
    const hash = getIdHash(shown?.id ?? '')
    const entity = hash ? shown?.getObject(idShortfyToNormal(id, hash)) : undefined
    return entity instanceof DbEntity ? entity : undefined
  }

  updateChangedEntitiesInData(references: readonly DbEntity[]): void {
    for (const reference of references)
      for (const override of this.overridesOf(reference)) {
        const entity = this.shownEntity(reference, override)
        if (!entity) continue
        entity.replaceAttrs({ ...entity.attrs, visibility: override.attrs.visibility }, true)
        entity.drawing.updateEntity(entity)
      }
  }

  /** Shows or hides entities of a referenced drawing here alone. Answers what changed, after what was noted earlier. */
  updateExternalExternalEntities(
    drawing: DbDrawing,
    overrides: readonly ReferenceOverride[],
    earlier: ActionItem[] = [],
    _force = false,
    visibility = false,
    apply = true,
  ): ActionItem[] {
    const hash = getIdHash(drawing.id ?? '') ?? ''
    const actions = overrides.flatMap(({ id }): ActionItem[] => {
      const entity = drawing.getObject(idShortfyToNormal(id, hash))
      if (!entity) return []
      const oldEntityAttrs = entity.originAttrs
      entity.replaceAttrs({ ...entity.attrs, visibility }, true)
      return [{ action: 'update', type: entity.typeName, payload: entity.attrs, entity, oldEntityAttrs }]
    })
    if (!visibility && apply) {
      const entities = actions.map(({ entity }) => entity).filter((entity) => entity instanceof DbEntity)
      for (const entity of entities) entity.clearCaches()
      if (entities.length) drawing.updateEntity(entities)
    }
    return [...earlier, ...actions]
  }

  /** The references through which a changed layer is seen; each keeps the change. */
  updateXrefsWhenLayerChanged(layerAttrs: ObjectAttrs): ExternalReference[] {
    const ids = new Set<string>()
    for (const shown of this.externalReferenceDrawing.values())
      this.getRefDrawingIds(shown, ids, layerAttrs.parent_id ?? '')
    const host = this.drawing.id ?? ''
    const { id } = layerAttrs
    // Only what differs: others may be changing the rest.
    const own = this.ownLooks()(id as string)
    const look = pickLayer(layerAttrs)
    const attrs = own ? Object.fromEntries(Object.entries(look).filter(([key, value]) => value !== own[key])) : look
    const found = this.getExternalReferences().filter(
      (reference) => ids.has(reference.attrs.extractId) && idHashSame(reference.attrs.parent_id ?? host, host),
    )
    for (const reference of found) {
      const nameOf = this.namingIn(reference)
      const known = storedOverrides(reference)
      const name = known.find((one) => nameOf(one.id) === id)?.id ?? id
      const others = known.filter((one) => one.id !== name)
      const overrides = Object.keys(attrs).length ? [...others, { id: name, attrs: { ...attrs, id: name } }] : others
      reference.replaceAttrs({ ...reference.attrs, changedEntitiesAttrs: overrides } as ObjectAttrs)
    }
    return found
  }

  /** Takes over what the server last said of the layers of a referenced drawing. */
  updateExternalDataByApiData(reference: DbEntity): void {
    const { extractId } = reference.attrs
    const known = this.cacheApiRequestData.get(extractId)?.drawing
    const shown = this.externalReferenceDrawing.get(extractId)
    if (!known || !shown) return
    const layers = structuredClone((known.layers as ObjectAttrs[] | undefined) ?? [])
    this.updateChangedLayersInData(reference, { layers })
    const changed = new Set(this.overridesOf(reference).map(({ id }) => id))
    const updated = layers.flatMap((record) => {
      const layer = changed.has(record.id ?? '') ? shown.layerMap.get(record.id ?? '') : undefined
      if (!layer) return []
      const { name } = layer.attrs
      layer.replaceAttrs({ ...layer.attrs, ...record, name, locked: this.lockedLayers }, true)
      return [layer]
    })
    if (updated.length) shown.updateLayer(updated)
  }

  /** An opacity for a definition and everything inside it. */
  setExtractOpacity(definition: DbObject, drawing: DbDrawing, opacity: number): void {
    const opened = new Set<DbObject>()
    const open = (block: DbObject & { entities?(): DbEntity[]; clearCaches(): void }) => {
      if (opened.has(block)) return
      opened.add(block)
      if (block.attrs.nestedEntities?.length)
        block.rewriteRecords((record) => ({
          ...record,
          nestedEntities: record.nestedEntities.map((inner: ObjectAttrs) => ({ ...inner, opacity })),
        }))
      for (const entity of block.entities?.() ?? []) {
        const inner = definitionOf(entity) ?? drawing.getObject(entity.attrs.extractId)
        if (inner) open(inner)
        const styleId =
          entity.typeName === ObjectNameEnum.MLeader
            ? drawing.mLeaderStyles.find((style) => style.attrs.parent_id === entity.attrs.parent_id)?.id
            : entity.attrs.styleId
        entity.replaceAttrs({ ...entity.attrs, opacity, ...(styleId && { styleId }) }, true)
      }
      block.clearCaches()
    }
    open(definition)
  }
}

const managerOf = (drawing: DbDrawing): DbExternalReferenceManager | undefined =>
  drawing.externalReferenceManager as DbExternalReferenceManager | undefined
