import { createCid, isSymbolId } from '#common/ids.ts'
import { equal } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { fetchSymbols } from '#database/commit/records/batchItems.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import { LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { tableOf } from '#database/core/tables/tables.ts'
import { type DbExtract, isDbBaseExtract } from '#database/entities/block/definition.ts'
import { entityOf } from '#database/entities/block/nestedRecords.ts'
import type { Point } from '#geometry/base/types.ts'
import { lowerLeft } from '../../framework/lowerLeft.ts'
import { type CopiedRecord, type CopyData, objectNames, recordOf } from './copyData.ts'

/** Copied entities as objects of the drawing that takes them. Nothing of it is stored before a transaction has it. */
export interface PastedData {
  /** The drawing from which the copies come. */
  drawingId?: string
  entities: DbEntity[]
  extracts: DbExtract[]
  /** Layers, styles and the like that the drawing doesn't have. */
  tables: DbObject[]
  /** What ties dimensions to entities. */
  associations: ObjectAttrs[]
  groups: string[][]
  pos: Point
  /** Nobody has chosen `pos`. */
  isHeldByCorner: boolean
  /** Identical blocks of the drawing, by name. */
  equalExtract: Map<string, string>
  replaceSameNameBlock: boolean
}

const symbolNames = /[su]:\d+:[0-9a-f]{32}/g
/** Only one of a drawing's layers and styles is the current one. */
const roles = ['isCurrentLayer', 'isDefault', 'current', 'standard'] as const

/** The layer, style or pattern of that name, which the copies take over. */
function ownOf(drawing: DbDrawing, record: CopiedRecord): DbObject | undefined {
  const { typeName, name } = record
  if (typeName === ObjectNameEnum.DimAssoc || !name) return undefined
  if (typeName === ObjectNameEnum.Layer)
    return drawing.layers.find((layer) => layer.name === name && !layer.isOfReference())
  if (typeName === ObjectNameEnum.HatchPattern) return drawing.getHatchPatternMap().get(name)
  const table = tableOf(drawing, { typeName, attrs: record } as unknown as DbObject)
  return table?.find(({ attrs }) => attrs.name === name && attrs.sub_type === record.sub_type)
}

/** The program's own may be drawn otherwise than those of the other drawing. */
const isKnownLineType = (drawing: DbDrawing, name: string): boolean =>
  name === LINE_TYPE.default || drawing.getLineTypeMap().has(name)

/** Patterns of one name may be different ones: in millimetres and in inches for example. */
function withFreeName(drawing: DbDrawing, record: CopiedRecord): CopiedRecord {
  const patterns = drawing.getHatchPatternMap()
  const own = record.typeName === ObjectNameEnum.HatchPattern ? patterns.get(record.name) : undefined
  if (!own || equal(own.attrs.patternLines, record.patternLines)) return record
  for (let i = 1; ; i++) {
    const name = `${record.name} ${i}`
    const other = patterns.get(name)
    if (!other || equal(other.attrs.patternLines, record.patternLines)) return { ...record, name }
  }
}

function* withNested(records: readonly ObjectAttrs[]): Generator<ObjectAttrs> {
  for (const record of records) {
    yield record
    if (Array.isArray(record.nestedEntities)) yield* withNested(record.nestedEntities)
  }
}

/** Whether the drawing still has the block as it was copied. */
function isUnchanged(drawing: DbDrawing, record: CopiedRecord): boolean {
  const own = drawing.getObject(record.id)
  return own !== undefined && !own.isDestroyed() && JSON.stringify(recordOf(own)) === JSON.stringify(record)
}

/** Gives every object a name of this window, or that of the drawing's own object that stands for it. */
function renamed(data: CopyData, drawing: DbDrawing): CopyData {
  const { entities, groups, standardTextStyle } = data
  const isMissing = standardTextStyle && !drawing.getStandardTextStyle()
  const extracts = data.extracts.filter((record) => !isUnchanged(drawing, record))
  const names = new Map<string, string>()
  const nameOf = ({ id, cid }: ObjectAttrs): string | undefined => id ?? cid
  const given = [...data.tables, ...(isMissing ? [standardTextStyle] : [])]
  const patternNames = new Map<string, string>()
  const free = given.map((record) => {
    const next = withFreeName(drawing, record)
    const name = nameOf(record)
    if (next !== record && name) patternNames.set(name, next.name)
    return next
  })
  const tables = free.filter((record) => {
    if (record.typeName === ObjectNameEnum.LineType) return !isKnownLineType(drawing, record.name)
    const own = ownOf(drawing, record)
    const name = nameOf(record)
    if (own && name) names.set(name, own.selId)
    // The drawing has settings of its own for its own styles.
    return !own && !names.has(record.properties?.textStyleId)
  })
  for (const record of withNested([...entities, ...extracts, ...tables])) {
    const name = nameOf(record)
    if (name) names.set(name, createCid())
  }
  const text = JSON.stringify({ entities, extracts, tables, groups }, (_key, value) => {
    const patternName = patternNames.get(value?.hatchPatternId)
    return patternName ? { ...value, patternName } : value
  })
  const next = JSON.parse(text.replace(objectNames(), (name) => names.get(name) ?? name)) as CopyData
  for (const record of withNested([...next.entities, ...next.extracts, ...next.tables]))
    if (record.id !== undefined) {
      record.cid = record.id
      delete record.id
    }
  return { ...data, ...next }
}

async function loadFonts({ entities, extracts, tables }: CopyData, { fontStore }: DbDrawing): Promise<void> {
  const textStyles = tables.filter(({ typeName }) => typeName === ObjectNameEnum.TextStyle)
  await fontStore?.updateDrawingFont?.({ entities, extracts, textStyles }, false)
}

/** Makes objects of a copy. Records of types that this program doesn't know are left out. */
export async function parseVelmoraData(data: CopyData, drawing: DbDrawing): Promise<PastedData> {
  const symbols = new Set(JSON.stringify([data.entities, data.extracts]).match(symbolNames))
  const wanted = [...symbols].filter((id) => isSymbolId(id))
  await fetchSymbols(
    drawing,
    wanted.map((symbolId) => ({ action: 'create', type: 0, record: { symbolId } })),
  )
  const copy = renamed(data, drawing)
  // What stands beside a text is laid out around it, and stored like that.
  await loadFonts(copy, drawing)
  const isKnown = ({ typeName }: CopiedRecord) => drawing.classes.isRegisteredClass(typeName)
  const associations = copy.tables.filter(({ typeName }) => typeName === ObjectNameEnum.DimAssoc)
  const tables = copy.tables
    .filter((record) => isKnown(record) && !associations.includes(record))
    .map(({ typeName, ...record }) => newTableObject(drawing, typeName, record))
  const extracts = copy.extracts
    .filter(isKnown)
    .map(({ typeName: _type, ...record }) => drawing.createExtract<DbExtract>({ ...record, parent_id: drawing.id }))
  const entities = copy.entities.flatMap(
    (record) => entityOf(drawing, { ...record, parent_id: drawing.id }, 'temp') ?? [],
  )
  return {
    drawingId: copy.drawingId,
    entities,
    extracts,
    tables,
    associations,
    groups: copy.groups,
    pos: copy.pos ?? lowerLeft(entities),
    isHeldByCorner: copy.pos === undefined,
    equalExtract: new Map(),
    replaceSameNameBlock: false,
  }
}

const isSetting = ({ attrs }: DbObject): boolean => attrs.properties?.textStyleId !== undefined

function shownStyles(drawing: DbDrawing, typeName: string): Map<string, DbObject> | undefined {
  if (typeName === ObjectNameEnum.DimensionStyle) return drawing.tempDimensionStyleMap
  return typeName === ObjectNameEnum.MLeaderStyle ? drawing.tempMLeaderStyleMap : undefined
}

function newTableObject(drawing: DbDrawing, typeName: string, record: ObjectAttrs): DbObject {
  const attrs = { ...record, parent_id: drawing.id }
  // Where there is none yet, texts that name no style go on with the one that they had.
  const isFirst = typeName === ObjectNameEnum.TextStyle && record.standard && !drawing.getStandardTextStyle()
  for (const role of roles) if (role in attrs && !isFirst) Object.assign(attrs, { [role]: false })
  if (typeName !== ObjectNameEnum.Layer) {
    const object = drawing.createObject(typeName, attrs)
    // Dimensions and leaders lay out their texts by their style before the drawing has it.
    shownStyles(drawing, typeName)?.set(object.selId, object)
    if (isSetting(object)) drawing.addUDO(object)
    return object
  }
  const layer: DbLayer = drawing.createLayer(attrs as unknown as LayerAttrs)
  // The copies are seen in its colours before the drawing has it.
  drawing.layerMap.set(layer.selId, layer)
  return layer
}

/** Lets the drawing forget those that no transaction has taken. */
export function releaseObjects(objects: readonly DbObject[], drawing: DbDrawing): void {
  for (const object of objects) {
    if (object.id || object.originAttrs) continue
    drawing.forgetEntity(object)
    shownStyles(drawing, object.typeName)?.delete(object.selId)
    if (isSetting(object)) drawing.removeUDO(object)
    if (object.typeName === ObjectNameEnum.Layer) drawing.layerMap.delete(object.selId)
    if (isDbBaseExtract(object)) releaseObjects(object.entities(), drawing)
  }
}
export const releasePastedData = ({ tables, extracts }: PastedData, drawing: DbDrawing): void =>
  releaseObjects([...tables, ...extracts], drawing)
