import { asList } from '#common/objects.ts'
import { getTypeName, ObjectNameEnum } from '#common/objectTypes.ts'
import { nextTurn } from '#common/slices.ts'
import type { DbDrawing, DrawingAttrs, LayoutLike } from './drawing.ts'
import { DbEntity } from '../objects/entity.ts'
import type { DbLayer, LayerAttrs } from '../tables/layer.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import type { LineTypeRecord } from '../objects/renderer.ts'
import { enterTable } from '../tables/tables.ts'
import { definitionOf } from '../objects/parametric.ts'
import { localTypeName } from '../objects/typeNames.ts'

/** Entity identifier to the JSON text of its six matrix numbers. */
export type MatrixMap = Record<string, string>

/** Milliseconds after which the page gets its turn, and objects between two looks at the clock. */
const SLICE = 50
const STEP = 200

/** Objects that others look up while they are built come first; whatever names entities comes last. */
const early = [
  'lineTypes',
  'hatchPatterns',
  'textStyles',
  'dimensionStyles',
  'mLeaderStyles',
  'tableStyles',
  'layers',
  'layerGroups',
  'extracts',
]
const late = ['groups', 'dimAssocs', 'layouts']
const otherTables = ['plotSettings', 'UCSs', 'UDOs', 'sharedUDOs', 'viewports']
const fixedKeys = new Set([...early, ...late, ...otherTables, 'nestedEntities', 'sortEntTable', 'matrices'])

/** Pairs of a type name and its records, as a drawing or layout record lists them. */
export function* iterateEntities(drawing: DbDrawing, attrs: ObjectAttrs): Generator<[string, ObjectAttrs[]]> {
  for (const [typeName, key] of drawing.classes.drawingNameMap) yield [typeName, attrs[key] ?? []]
  for (const record of attrs.nestedEntities ?? []) {
    const typeName = record.id ? getTypeName(record.id.split(':', 1)[0]) : undefined
    if (typeName) yield [typeName, [record]]
  }
}

/** Makes the object of one record. The record is adopted, not copied. Null when it is damaged. */
function build(drawing: DbDrawing, record: ObjectAttrs, listed?: string): DbObject | null | undefined {
  const typeName = localTypeName(drawing, record) ?? listed
  if (!typeName || !drawing.classes.isRegisteredClass(typeName)) return undefined
  // Called for every object of a drawing: a closure for each would take its time.
  try {
    return drawing.dataStore.createNormalObject(typeName, record)
  } catch (error) {
    drawing.dataStore.leaveOut(nameOf(record), typeName, error)
    return null
  }
}

const nameOf = ({ id, cid }: ObjectAttrs): string => id ?? cid ?? ''

/** Nothing when the work fails on a damaged record, which must keep nobody from the others. */
function sound<T>(drawing: DbDrawing, record: ObjectAttrs, typeName: string, work: () => T): T | null {
  try {
    return work()
  } catch (error) {
    drawing.dataStore.leaveOut(nameOf(record), typeName, error)
    return null
  }
}

/** An entity that can't be measured can't be shown either. Of a block that is only its damaged part. */
export function isSound(
  entity: DbEntity,
  measure: (entity: DbEntity) => void = (e) => e.bbox(),
  looked?: ReadonlySet<unknown>,
): boolean {
  try {
    measure(entity)
    return true
  } catch (error) {
    const definition = definitionOf(entity)
    if (definition?.setChildEntities && !looked?.has(definition)) {
      const inner = new Set([...(looked ?? []), definition])
      const parts = definition.entities()
      const kept = parts.filter((part) => isSound(part, undefined, inner))
      if (kept.length < parts.length) {
        definition.setChildEntities(kept)
        return isSound(entity, measure, inner)
      }
    }
    entity.drawing.dataStore.forget(entity)
    entity.drawing.dataStore.leaveOut(entity.selId, entity.typeName, error)
    return false
  }
}

/**
 * One pass over all records: no recipes and no change keys, and the area index takes all boxes at once. Types without
 * a class stay on the server untouched and are named in the answer.
 */
export function loadContent(...input: Parameters<typeof contentSteps>): { unknownTypes: string[] } {
  const steps = contentSteps(...input)
  for (;;) {
    const { done, value } = steps.next()
    if (done) return value
  }
}

/** The same without holding up the page. Nobody may look at the drawing before it is over. */
export async function loadContentInSlices(...input: Parameters<typeof contentSteps>): Promise<void> {
  const steps = contentSteps(...input)
  let start = performance.now()
  while (!steps.next().done) {
    if (performance.now() - start < SLICE) continue
    await nextTurn()
    start = performance.now()
  }
  // Whatever somebody has asked for meanwhile was not all.
  input[0].childrenChange()
}

/** Pauses after every few objects. */
function* contentSteps(
  drawing: DbDrawing,
  attrs: ObjectAttrs = drawing.attrs,
  entitiesMatrix: MatrixMap | null | undefined = attrs.matrices,
  zeroLayer?: DbLayer,
): Generator<void, { unknownTypes: string[] }> {
  const unknown = new Set<string>()
  const model = drawing.entities()
  const take = function* (list: unknown, typeName?: string): Generator<void> {
    const records = asList(list as ObjectAttrs | ObjectAttrs[])
    for (let i = 0; i < records.length; i++) {
      if (i % STEP === STEP - 1) yield
      const record = records[i]
      if (typeof record !== 'object' || !record) continue
      const object = build(drawing, record, typeName)
      if (object === undefined) unknown.add(getTypeName(record.id?.split(':', 1)[0]) ?? typeName ?? '')
      if (!object) continue
      if (object instanceof DbEntity && object.typeName !== ObjectNameEnum.Viewport) {
        model.push(object)
      } else enterTable(drawing, object)
    }
  }

  drawing.childrenChange()
  yield* take(attrs.lineTypes, ObjectNameEnum.LineType)
  loadLineTypes(drawing, attrs.lineTypes)
  loadHatchPatterns(drawing, attrs.hatchPatterns)
  loadTextStyles(drawing, attrs.textStyles)
  loadTable(drawing, drawing.dimensionStyles, attrs.dimensionStyles, ObjectNameEnum.DimensionStyle)
  loadTable(drawing, drawing.mLeaderStyles, attrs.mLeaderStyles, ObjectNameEnum.MLeaderStyle)
  loadTable(drawing, drawing.tableStyles, attrs.tableStyles, ObjectNameEnum.TableStyle)
  loadLayers(
    drawing,
    asList<LayerAttrs>(attrs.layers).flatMap(
      (record) => sound(drawing, record, ObjectNameEnum.Layer, () => drawing.createLayer(record)) ?? [],
    ),
  )
  loadLayers(drawing, drawing.project.layers)
  loadTable(drawing, drawing.layerGroups, attrs.layerGroups, ObjectNameEnum.LayerGroup)
  const { project } = drawing
  loadTable(drawing, project.layerGroups, project.attrs.layerGroups, ObjectNameEnum.LayerGroup)
  for (const group of project.layerGroups) drawing.addLayerGroup(group)
  drawing.zeroLayer = zeroLayer ?? drawing.project.getZeroLayer() ?? drawing.layers.find((l) => l.name === '0')
  yield* take(attrs.extracts, ObjectNameEnum.Extract)
  // A definition makes its entities when it is first asked; colleagues may change them before that.
  const definitions = drawing.extracts as (DbObject & { entities?(): unknown })[]
  for (let i = 0; i < definitions.length; i++) {
    if (i % STEP === STEP - 1) yield
    const definition = definitions[i]
    sound(drawing, definition.attrs, definition.typeName, () => definition.entities?.())
  }
  if (attrs.sortEntTable) drawing.sortentsTable = build(drawing, attrs.sortEntTable) ?? undefined
  for (const key of otherTables) yield* take(attrs[key])
  for (const [typeName, key] of drawing.classes.drawingNameMap)
    if (!fixedKeys.has(key)) yield* take(attrs[key], typeName)
  yield* take(attrs.nestedEntities)
  if (!(yield* indexModel(drawing, model))) model.sort((a, b) => a.order - b.order)
  for (const layout of asList<ObjectAttrs>(attrs.layouts)) {
    const object = build(drawing, layout, ObjectNameEnum.Layout) as LayoutLike | undefined
    if (!object) continue
    enterTable(drawing, object)
    sound(drawing, layout, ObjectNameEnum.Layout, () => loadLayout(drawing, object))
  }
  yield* take(attrs.dimAssocs)
  yield* take(attrs.groups)
  for (const group of drawing.groups)
    sound(drawing, group.attrs, group.typeName, () => drawing.dataStore.handleGroupCommit(group, 'create'))
  handleEntitiesMatrix(drawing, entitiesMatrix)
  if (attrs === drawing.attrs || attrs.id === drawing.id) dropContent(drawing)
  if (unknown.size) console.warn('No class for objects of these types:', [...unknown].join(', '))
  return { unknownTypes: [...unknown] }
}

/** Leaves out what can't be measured. Answers whether the others stand in their order. */
function* indexModel({ dataStore }: DbDrawing, model: DbEntity[]): Generator<void, boolean> {
  const enter = (entity: DbEntity) => dataStore.indexEntity(entity)
  dataStore.reserve(model.length)
  let kept = 0
  let last = Number.NEGATIVE_INFINITY
  let isSorted = true
  // Each entity is asked for everything while it is at hand.
  for (let i = 0; i < model.length; i++) {
    if (i % STEP === STEP - 1) yield
    const entity = model[i]
    if (!isSound(entity, enter)) continue
    model[kept++] = entity
    const { order } = entity
    if (order < last) isSorted = false
    last = order
  }
  model.length = kept
  return isSorted
}

/** The attributes of a drawing without the lists of its objects. */
export function withoutContent(attrs: DrawingAttrs, listKeys: Iterable<string> = []): DrawingAttrs {
  const keys = new Set([...fixedKeys, ...listKeys])
  return Object.fromEntries(Object.entries(attrs).filter(([key]) => !keys.has(key)))
}

/** The records are objects now; in the drawing's own record they would only be sent back with its next change. */
function dropContent(drawing: DbDrawing): void {
  const own = withoutContent(
    drawing.attrs,
    [...drawing.classes.drawingNameMap].map(([, key]) => key),
  )
  if (Object.keys(own).length === Object.keys(drawing.attrs).length) return
  drawing.replaceAttrs(own, true)
  drawing.setAttrsToOrigin()
}

export function loadLayout(drawing: DbDrawing, layout: LayoutLike): void {
  const { nestedEntities, viewports } = layout.attrs
  if (nestedEntities?.length && viewports?.length)
    layout.updateAttrs((draft) => {
      draft.viewports = []
    })
  const entities = layout.entities()
  for (const [typeName, records] of iterateEntities(drawing, layout.attrs))
    for (const record of records) {
      const object = typeof record === 'string' ? undefined : build(drawing, record, typeName)
      if (object instanceof DbEntity && isSound(object)) entities.push(object)
    }
  const sorted = layout as LayoutLike & {
    loadSortentsTable?(store: unknown, table: unknown): void
    sortEntitiesByOrder?(): void
  }
  if (layout.attrs.sortEntTable) sorted.loadSortentsTable?.(drawing.dataStore, layout.attrs.sortEntTable)
  sorted.sortEntitiesByOrder?.()
}

/** Stored matrices are moves that were never written into their records. */
export function handleEntitiesMatrix(drawing: DbDrawing, entitiesMatrix?: MatrixMap | null): void {
  for (const [id, text] of Object.entries(entitiesMatrix ?? {})) {
    const entity = drawing.getObject(id)
    if (!(entity instanceof DbEntity)) continue
    try {
      const matrix: unknown = typeof text === 'string' ? JSON.parse(text) : text
      if (!Array.isArray(matrix) || !matrix.length) continue
      entity.setEntityMatrix(matrix)
      entity.setAttrsToOrigin()
      if (entity.parent === drawing) drawing.dataStore.reindexEntity(entity)
    } catch {
      console.error('Entity Matrice Data Illegal', id)
    }
  }
}

// ----- tables -----

/** A known record renews its object, an unknown one makes a new object at the end of the table. */
export function loadTable(
  drawing: DbDrawing,
  table: DbObject[],
  records: ObjectAttrs | ObjectAttrs[] | null | undefined,
  typeName: string,
): void {
  for (const record of asList(records)) {
    const known = drawing.getObject(record.id)
    if (known) {
      known.replaceAttrs(known.beforeSetAttrs(known.toMutable(record)))
      // This is what the server has; only a command leaves changes of its own.
      known.setAttrsToOrigin()
    } else if (drawing.classes.isRegisteredClass(typeName)) {
      const made = sound(drawing, record, typeName, () => drawing.dataStore.createNormalObject(typeName, record))
      if (made) table.push(made)
    }
  }
}

export function loadTextStyles(drawing: DbDrawing, records: ObjectAttrs | ObjectAttrs[] | null | undefined): void {
  loadTable(drawing, drawing.textStyles, records, ObjectNameEnum.TextStyle)
  for (const record of asList(records)) drawing.textStyleMap.set(record.fileName, record)
}

/** Layers of a referenced drawing (`parentName`) are never current in this one. */
export function loadLayers(drawing: DbDrawing, layers: DbLayer[], parentName?: string): void {
  const seen = new Set(drawing.layers.map((l) => l.selId))
  for (const layer of layers) {
    if (layer.id && drawing.layerMap.has(layer.id)) continue
    if (parentName) layer.attrs = { ...layer.attrs, isCurrentLayer: false }
    if (layer.id) drawing.layerMap.set(layer.id, layer)
    if (seen.has(layer.selId)) continue
    seen.add(layer.selId)
    drawing.layers.push(layer)
  }
  if (layers.length) drawing.layersChanged()
}

export function loadLineTypes(drawing: DbDrawing, records: ObjectAttrs | ObjectAttrs[] | null | undefined): void {
  const map = drawing.getLineTypeMap() as Map<string, LineTypeRecord>
  for (const record of asList(records)) {
    const { shapeItems } = record
    const isEmpty = shapeItems && !Array.isArray(shapeItems) && !Object.keys(shapeItems).length
    map.set(record.name, { ...record, ...(isEmpty ? { shapeItems: [] } : {}) } as unknown as LineTypeRecord)
  }
}

export function loadHatchPatterns(drawing: DbDrawing, records: ObjectAttrs | ObjectAttrs[] | null | undefined): void {
  const patterns: DbObject[] = []
  loadTable(drawing, patterns, records, ObjectNameEnum.HatchPattern)
  for (const pattern of patterns) drawing.addHatchPattern(pattern)
}

// ----- the whole drawing -----

type Fonts = { fontPath?: string; updateDrawingFont?(attrs: ObjectAttrs, flag?: boolean): Promise<unknown> } | undefined

export async function loadDrawing(
  drawing: DbDrawing,
  attrs: DrawingAttrs,
  projectAttrs?: ObjectAttrs | null,
  isLoadFont = true,
  entitiesMatrix?: MatrixMap | null,
): Promise<void> {
  drawing.initData(undefined, projectAttrs)
  if (attrs.revision !== undefined) drawing.revision = attrs.revision
  drawing.clearTempAttrs()
  const fonts = drawing.fontStore as Fonts
  if (attrs.fontPath && fonts) fonts.fontPath = attrs.fontPath
  if (isLoadFont) await fonts?.updateDrawingFont?.(attrs)
  await loadContentInSlices(drawing, attrs, entitiesMatrix)
  drawing.choices.begin()
  await (drawing.externalReferenceManager as { init?(): Promise<unknown> } | undefined)?.init?.()
  if (drawing.currentLayer) return
  const first = drawing.layers.find((l) => l.attrs.isDefault)
  if (!first) return
  first.attrs = { ...first.attrs, isCurrentLayer: true }
  first.setAttrsToOrigin()
  drawing.layersChanged()
}

/** The drawing that an external reference shows. It takes the host's system variables and layer "0". */
export async function loadReferencedDrawing(
  host: DbDrawing,
  drawing: DbDrawing,
  data: { drawing: DrawingAttrs; entityMatrixMap?: MatrixMap },
): Promise<DbDrawing> {
  drawing.updateAttrs((draft) => {
    draft.systemVariable = { ...draft.systemVariable, ...host.systemVariable }
  })
  drawing.parentDrawing = host
  await drawing.options.initSymbols?.(drawing, data)
  const fonts = drawing.fontStore as Fonts
  await fonts?.updateDrawingFont?.(data.drawing, false)
  if (data.drawing.fontPath && fonts) fonts.fontPath = data.drawing.fontPath
  loadContent(drawing, data.drawing, data.entityMatrixMap, host.zeroLayer)
  return drawing
}
