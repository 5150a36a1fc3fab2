import { applyCopyDataToTransaction } from '#commands/edit/clipboard/applyCopyData.ts'
import {
  type CopiedRecord,
  type CopyData,
  getCopyDataFromEntities,
  objectNames,
} from '#commands/edit/clipboard/copyData.ts'
import { type PastedData, parseVelmoraData, releasePastedData } from '#commands/edit/clipboard/pastedData.ts'
import { checkExtractNames } from '#commands/edit/clipboard/readCopyData.ts'
import { applyMotions, isPlan, type Motion } from '#commands/framework/previews/motion.ts'
import { ColorBase } from '#common/colors/color.ts'
import { formatMessage } from '#common/program/messages.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing, DrawingAttrs } from '#database/core/drawing/drawing.ts'
import { compareDrawingXref } from '#database/entities/block/compare.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { cross, dot, length, polar, sub } from '#geometry/base/vec.ts'
import { BOOK_LAYER, createBorder, type DbCalculationFileInfo } from '../../objects/frame/calculationFileInfo.ts'
import type {
  CalcFileInfoRow,
  CalcFileListRow,
  CalculationFileImportParams,
  FolderChoice,
  SortOrder,
} from '../../objects/frame/params.ts'
import { getCalcBookLayerSetting, layerNames } from '../../settings/settings.ts'
import { DEFAULT_GAP, validNumber } from './choosing.ts'

export interface ImportOptions {
  params: CalculationFileImportParams
}

/** A calculation drawing as an object of its own, as long as its content is needed. */
export interface LoadedBook {
  drawing: DbDrawing
  name: string
  folder: FolderChoice
}

const colorFields = ['mergerAddColor', 'mergerSubColor', 'settingColorVal'] as const

/** Colours as numbers of the palette. One that has none stays as it is. */
export function updateAci({ params }: ImportOptions): void {
  for (const field of colorFields)
    try {
      params[field] = String(new ColorBase(params[field]).aci().data)
    } catch (error) {
      console.warn(`The colour ${params[field]} has no number`, error)
    }
}

/** Nothing for a group without content, which takes no room. */
export function groupBox(drawings: readonly Pick<DbDrawing, 'entities'>[]): Bbox | undefined {
  const boxes = drawings.flatMap((drawing) => drawing.entities().map((entity) => entity.bbox()))
  const box = boxes.length ? mergeBboxArray(boxes) : undefined
  return box && Number.isFinite(box.maxX - box.minX + box.maxY - box.minY) ? box : undefined
}

const sizeWithin = ({ minX, minY, maxX, maxY }: Bbox, margin: number) => ({
  w: maxX - minX + 2 * margin,
  h: maxY - minY + 2 * margin,
})

/** Moves the corner of the next group past this one. */
export function updateOffest(box: Bbox | undefined, offest: Point, { params }: ImportOptions): void {
  if (!box) return
  const { outsideDis, outsideOffestDis, sortOrder } = params
  const gapOf = (length: number) => (outsideDis === DEFAULT_GAP ? length / 4 : Number(outsideDis))
  const { w, h } = sizeWithin(box, outsideOffestDis)
  const across = w + gapOf(box.maxX - box.minX)
  const upwards = h + gapOf(box.maxY - box.minY)
  if (sortOrder === '0') offest.y += upwards
  else if (sortOrder === '1') offest.y -= upwards
  else if (sortOrder === '2') offest.x += across
  else if (sortOrder === '3') offest.x -= across
}

/** The corner from which groups grow: the one that faces away from the next group, else the lower left one. */
export const cornerOf = ({ minX, minY, maxX, maxY }: Bbox, sortOrder: SortOrder): Point => ({
  x: sortOrder === '3' ? maxX : minX,
  y: sortOrder === '1' ? maxY : minY,
})

export interface GroupPlace {
  corner: Point
  /** About the corner. */
  motions?: readonly Motion[]
}

/** How much larger a frame is than it was made. Somebody may have pulled at a side, which says nothing of the content. */
function scaleOf({ customedProps: { size } }: DbCalculationFileInfo, width: number, height: number): number {
  if (!size) return 1
  const [across, upwards] = [width / size[0], height / size[1]]
  return across > 0 && Math.abs(across - upwards) <= TOL * across ? across : 1
}

/** Where a frame stands by now, and how it was scaled, turned or mirrored since it came. */
export function placeOf(frame: DbCalculationFileInfo, sortOrder: SortOrder): GroupPlace {
  const [top, start, end] = frame.dataArray().map(({ startPoint }) => startPoint)
  const [base, up] = end ? [sub(end, start), sub(top, start)] : []
  // Somebody may have pulled at its corners.
  if (!base || !up || Math.abs(dot(base, up)) > TOL * length(base) * length(up))
    return { corner: cornerOf(frame.bbox(), sortOrder) }
  const corner = { '1': top, '3': end }[sortOrder as '1' | '3'] ?? start
  const angle = Math.atan2(base.y, base.x)
  const scale = scaleOf(frame, length(base), length(up))
  const scaled: Motion[] = Math.abs(scale - 1) > TOL ? [{ scale, base: corner }] : []
  if (cross(base, up) < 0) return { corner, motions: [...scaled, { mirror: [corner, polar(corner, 1, angle / 2)] }] }
  return { corner, motions: [...scaled, ...(angle ? [{ rotate: angle, base: corner }] : [])] }
}

/** How far the content of a group moves, so that its frame has that corner. */
function motionTo(box: Bbox, offest: Point, { outsideOffestDis: margin, sortOrder }: CalculationFileImportParams) {
  const corner = cornerOf(
    { minX: box.minX - margin, minY: box.minY - margin, maxX: box.maxX + margin, maxY: box.maxY + margin },
    sortOrder,
  )
  return { x: offest.x - corner.x, y: offest.y - corner.y }
}

/** Layers of a merged drawing that the user doesn't want from it. */
export function collectIgnoreLayers(drawing: DbDrawing, { params }: ImportOptions, host: DbDrawing): Set<string> {
  const { beamText, colText, wallText, wallBeamText } = getCalcBookLayerSetting(host).properties
  const names = [
    ...(params.ignoreBeam ? layerNames(beamText) : []),
    ...(params.ignoreColumn ? layerNames(colText) : []),
    ...(params.ignoreWallHole ? [wallText, wallBeamText].flatMap(layerNames) : []),
  ]
  return new Set(drawing.layers.filter(({ name }) => names.includes(name)).map(({ selId }) => selId))
}

export function ignoreLayers(drawings: readonly DbDrawing[], opts: ImportOptions, host: DbDrawing): void {
  for (const drawing of drawings.slice(1)) {
    const ignored = collectIgnoreLayers(drawing, opts, host)
    const gone = drawing.entities().filter(({ attrs }) => ignored.has(attrs.layerId ?? ''))
    if (gone.length) drawing.destroyEntity(gone)
  }
}

const TOL = 1e-3

/** Takes out of each drawing what those before it have already. */
export function compareDrawings(drawings: readonly DbDrawing[]): void {
  if (drawings.length < 2) return
  const known = [...drawings[0].entities()]
  for (const drawing of drawings.slice(1)) {
    const repeated = new Set(
      compareDrawingXref(known, drawing.dataStore, undefined, TOL).map((match) => match.compared),
    )
    if (repeated.size) drawing.destroyEntity([...repeated])
    for (const entity of drawing.entities()) known.push(entity)
  }
}

const message = (key: string) => formatMessage(`structure.calculationFile.import.${key}`)

/** What the frame tells of its group. */
export function getInfo(items: readonly Pick<LoadedBook, 'name' | 'folder'>[], { params }: ImportOptions, now: string) {
  const [base, ...merged] = items
  const rows: CalcFileInfoRow[] = [
    { key: message('currentFolder'), value: params.currentFolder.label },
    { key: message('baseFile'), value: base.name },
    ...merged.flatMap(({ name, folder }) => [
      { key: message('mergeFolder'), value: folder.label },
      { key: message('mergeFile'), value: name },
    ]),
    { key: message('time'), value: now },
  ]
  return rows
}

const nameOf = ({ drawingName }: CalcFileListRow) => drawingName.replace(/\.dwg$/, '')

async function loadBook(host: DbDrawing, row: CalcFileListRow, currentFolder: FolderChoice): Promise<LoadedBook> {
  const { drawingId, drawingName } = row
  const answer = drawingId ? await host.options.getDrawingDataById?.(drawingId) : undefined
  const data = answer as { drawing?: DrawingAttrs } | undefined
  if (!data?.drawing) throw new Error(`There is no drawing ${drawingName}`)
  const drawing = await host.loadExternalReferenceToDrawing({ ...data, drawing: data.drawing })
  return { drawing, name: nameOf(row), folder: row.folder ?? currentFolder }
}

/** Named objects of this import that the drawing gets with its commit, so that no second one of the name comes. */
type Known = Map<string, string>

const keyOf = ({ typeName, name, sub_type }: Record<string, any>): string | undefined =>
  name && typeName !== ObjectNameEnum.DimAssoc ? `${typeName} ${sub_type ?? ''} ${name}` : undefined

function withKnown(data: CopyData, known: Known): CopyData {
  const names = new Map<string, string>()
  const isNew = (record: CopiedRecord) => {
    const own = known.get(keyOf(record) ?? '')
    const name = record.id ?? record.cid
    if (own && name) names.set(name, own)
    return !own
  }
  const standardTextStyle = data.standardTextStyle && isNew(data.standardTextStyle) ? data.standardTextStyle : undefined
  const tables = data.tables.filter(isNew).filter(({ properties }) => !names.has(properties?.textStyleId))
  const { entities, extracts } = data
  if (!names.size) return { ...data, tables, standardTextStyle }
  const text = JSON.stringify({ entities, extracts, tables }).replace(objectNames(), (name) => names.get(name) ?? name)
  return { ...data, standardTextStyle, ...JSON.parse(text) }
}

/** Blocks are called after their drawing. One that has changed since an earlier import doesn't change what that shows. */
function nameBlocks(pasted: PastedData, drawing: DbDrawing, known: Known): void {
  checkExtractNames(pasted, drawing)
  const taken = new Set([...drawing.extracts.map(({ attrs }) => attrs.name), ...known.keys()])
  for (const extract of pasted.extracts) {
    const { name = '', anonymous } = extract.attrs
    if (anonymous || pasted.equalExtract.has(name)) continue
    let free = name
    for (let i = 2; taken.has(free); i++) free = `${name}_${i}`
    if (free !== name) extract.replaceAttrs({ ...extract.attrs, name: free }, true)
    taken.add(free)
    known.set(free, extract.selId)
  }
}

/** Everything of a group, ready to be stored. */
export interface ImportedGroup {
  parts: PastedData[]
  /** Where the content is before it moves. */
  box: Bbox
  info: CalcFileInfoRow[]
  /** Of this group alone. */
  params: CalculationFileImportParams
}

/** Loads the drawings of a group and makes copies of them. Nothing when there is nothing in them. */
export async function readGroup(
  host: DbDrawing,
  rows: readonly CalcFileListRow[],
  given: CalculationFileImportParams,
  known: Known,
  now: string,
): Promise<ImportedGroup | undefined> {
  const params = { ...validNumber(given), drawings: rows.map((row) => ({ ...row, titleSelected: false })) }
  const books = await Promise.all(rows.map((row) => loadBook(host, row, params.currentFolder)))
  const drawings = books.map(({ drawing }) => drawing)
  ignoreLayers(drawings, { params }, host)
  compareDrawings(drawings)
  const base = { x: 0, y: 0 }
  const motions: Motion[] = [
    ...(params.scale === 1 ? [] : [{ scale: params.scale, base }]),
    ...(params.rotate ? [{ rotate: (params.rotate * Math.PI) / 180, base }] : []),
  ]
  if (motions.length)
    for (const drawing of drawings) {
      const entities = drawing.entities()
      const areInPlan = isPlan(entities)
      for (const entity of entities) applyMotions(entity, motions, areInPlan)
    }
  const box = groupBox(drawings)
  if (!box) return undefined
  const parts: PastedData[] = []
  for (const [i, { drawing, name }] of books.entries()) {
    const data = getCopyDataFromEntities(drawing.entities(), drawing, base)
    if (i > 0) data.entities = data.entities.map((record) => ({ ...record, color: params.mergerAddColor }))
    data.extracts = data.extracts.map((record) =>
      record.anonymous || !record.name ? record : { ...record, name: `${name}_${record.name}` },
    )
    const pasted = await parseVelmoraData(withKnown(data, known), host)
    nameBlocks(pasted, host, known)
    for (const object of pasted.tables) {
      const key = keyOf({ ...object.attrs, typeName: object.typeName })
      if (key) known.set(key, object.selId)
    }
    parts.push(pasted)
  }
  return { parts, box, info: getInfo(books, { params }, now), params }
}

/** Stores a group with its frame, which has the corner there. */
export function queueGroup(
  transaction: BatchRequestTransaction,
  { parts, box, info, params }: ImportedGroup,
  offest: Point,
  motions: readonly Motion[] = [],
): DbCalculationFileInfo {
  const { drawing } = transaction
  const offset = motionTo(box, offest, params)
  const ids: string[] = []
  for (const part of parts) {
    const { idMap } = applyCopyDataToTransaction(transaction, drawing, { ...part, offset, motions })
    for (const { selId } of part.entities) ids.push(idMap.get(selId) ?? selId)
  }
  const placed = {
    ...{ minX: box.minX + offset.x, minY: box.minY + offset.y },
    ...{ maxX: box.maxX + offset.x, maxY: box.maxY + offset.y },
  }
  const frame = createBorder(placed, transaction, { params }, upsertLayerByAttrs(transaction, BOOK_LAYER), info)
  applyMotions(frame, motions)
  frame.updateEntitiesIds(ids, { ...params, offest: { ...offest } })
  return frame
}

export const releaseGroup = ({ parts }: ImportedGroup, drawing: DbDrawing): void => {
  for (const part of parts) releasePastedData(part, drawing)
}
