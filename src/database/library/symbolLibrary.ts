import { isSymbolId } from '#common/ids.ts'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import { ownNames, recordsIn } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { type LibraryFolder, libraryEndpoints, Major, openingFolders } from '#common/protocol/library.ts'
import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { splitFetch } from '#database/api/httpClient.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import {
  addSymbolRecords,
  processNestedSymbols as processNested,
  type SymbolSource,
} from '#database/entities/symbol/nestedSymbols.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import { type FolderNode, folderNode, type PreviewItem } from './folderTree.ts'
import { kept } from './kept.ts'

export { Major }
export * from './folderTree.ts'

/** The symbols on the server, for panels and plug-ins. Folders belong to whoever asked, symbols to the drawing. */

export const SymbolSourceType = {
  /** For everybody, part of the program. */
  system: 1,
  enterprise: 2,
  personal: 3,
} as const
export type SymbolSourceType = (typeof SymbolSourceType)[keyof typeof SymbolSourceType]

/** Kinds by which `getSymbolIdsByType` finds symbols wherever they are kept. */
export const symbolType = ownNames(['ElevatorDoor', 'Nozzle', 'BathFitting'])

interface ReqParam {
  isStd: boolean
  major: Major
  organizationId?: string
  userId?: string
}

const DEFAULT_SIZE = 100
const DOORS_AND_WINDOWS_SIZE = 80
/** What doors that don't swing say of themselves. */
const COMPRESSED_DOORS = ['卷帘', '推拉', '电梯']

export function getReqParam(type: SymbolSourceType, major: Major): ReqParam {
  const { id: userId, organizationId } = DbUser.instance
  if (type === SymbolSourceType.enterprise) return { isStd: false, major, organizationId }
  if (type === SymbolSourceType.personal) return { isStd: false, major, userId }
  return { isStd: true, major }
}

// ----- folders -----

export async function getRootFolder(type: SymbolSourceType, major: Major): Promise<FolderNode[]> {
  const folders = await kept<LibraryFolder[]>(`${major}.${type}`, () =>
    ApiService.instance.getArchPrimitiveFolder(getReqParam(type, major)),
  )
  return folders.map((folder) => folderNode(folder, true))
}

/** Fills the folder. One whose request fails may be asked for again. */
async function fill(folder: FolderNode, load: () => Promise<LibraryFolder[]>): Promise<FolderNode> {
  folder.hasRequested = true
  try {
    const found = await load()
    folder.children = found.map((inside) => folderNode(inside))
    folder.primitives = []
    return folder
  } catch (error) {
    folder.hasRequested = false
    throw error
  }
}

const foldersIn = (id: string, major: Major): Promise<LibraryFolder[]> =>
  kept(`folders.${id}`, () => ApiService.instance.getPrimitiveFoldersInFolder(id, major))

export const getSubFolder = (folder: FolderNode, major: Major): Promise<FolderNode> =>
  fill(folder, () => foldersIn(folder.id, major))

/** Two levels as one: folders that have some of their own give way to these. */
export const getAllSubFolder = (folder: FolderNode, major: Major): Promise<FolderNode> =>
  fill(folder, async () => {
    const merged: LibraryFolder[] = []
    for (const inside of await foldersIn(folder.id, major))
      merged.push(...(inside.hasSubFolders ? await foldersIn(inside.id, major) : [inside]))
    return merged
  })

// ----- symbols -----

export const getNestedSymbolIds = (records: readonly ObjectAttrs[]): string[] => {
  const used = records.flatMap(({ graphics, nestedEntities }) => [
    ...recordsIn(graphics?.blockReferences),
    ...recordsIn(nestedEntities),
  ])
  return [...new Set(used.flatMap(({ symbolId }) => (symbolId ? [symbolId as string] : [])))]
}

const source: SymbolSource = {
  fetch: (ids) =>
    splitFetch(ids, FETCH_SLICE_SIZE, (slice) =>
      kept(`symbols.${slice.join()}`, () => ApiService.instance.getSymbolByIds(slice)),
    ),
  idsIn: (record) => getNestedSymbolIds([record]),
}

/** Loads the fonts of symbols and adds the symbols that they use, at every depth. */
export async function processNestedSymbols(drawing: DbDrawing, records: readonly ObjectAttrs[]): Promise<boolean> {
  return processNested(drawing, records, source)
}

/** Brings symbols into the drawing, once each, so that references can show them. */
export async function loadSymbols(drawing: DbDrawing, ids: readonly string[]): Promise<void> {
  const missing = ids.filter((id) => isSymbolId(id) && !drawing.getSymbol(id))
  if (missing.length) await addSymbolRecords(drawing, await source.fetch(missing), source)
}

/** A symbol of the library by its name, which is in the drawing afterwards. */
export async function findSymbolByName(drawing: DbDrawing, name: string): Promise<string | undefined> {
  const { http } = ApiService.instance
  const ask = () => http.call(libraryEndpoints.symbolsByName, { query: { name } }, { silent: true })
  const [record] = await kept(`named.${name}`, ask)
  if (record) await addSymbolRecords(drawing, [record], source)
  return record?.id
}

export interface PreviewLook {
  /** The text style that texts of the symbols take. */
  styleId?: string
  imageWidth?: number
  imageHeight?: number
}

/** A picture of a symbol with the texts that a device made of it would have. */
export function getSymbolPreview(drawing: DbDrawing, id: string, look: PreviewLook = {}): string {
  const { styleId, imageWidth: width = DEFAULT_SIZE, imageHeight: height = DEFAULT_SIZE } = look
  const symbol = drawing.getSymbol(id) as DbSymbol | undefined
  if (!symbol) return ''
  const texts = symbol.getAnnosWithTypeName(symbol.getVisibleAnnosJson(), true)
  const shown = drawing.createTempEntity(ObjectNameEnum.Device, {
    parent_id: drawing.id,
    symbolId: id,
    position: { x: 0, y: 0 },
    color: '7',
    layerId: drawing.zeroLayer?.selId,
    nestedEntities: texts.map((text) => (styleId ? { ...text, textStyleId: styleId } : text)),
  })
  return drawPreview(drawing, [shown], { width, height })
}

/** Most cards of a folder are never scrolled to, so each draws its picture when it is looked at. */
function previewItem(drawing: DbDrawing, record: ObjectAttrs, look: PreviewLook): PreviewItem {
  const { id, description, remark, parent } = record
  let picture: string | undefined
  return {
    id: id as string,
    description,
    remark,
    parent,
    get preview() {
      picture ??= getSymbolPreview(drawing, id as string, look)
      return picture
    },
  }
}

/** Symbols whose records are at hand. Afterwards the drawing has them. */
export async function cardsOf(drawing: DbDrawing, records: ObjectAttrs[], look: PreviewLook): Promise<PreviewItem[]> {
  const shown = records.filter(({ isShow }) => isShow === null || isShow === true)
  await addSymbolRecords(drawing, shown, source)
  return shown.map((record) => previewItem(drawing, record, look))
}

/** The symbols of a folder. Afterwards the drawing has them. */
export async function getPrimitiveWithPreview(
  folderId: string,
  major: Major,
  drawing: DbDrawing,
  _drawingView?: unknown,
  styleId?: string,
  imageWidth?: number,
  imageHeight?: number,
): Promise<PreviewItem[]> {
  const records = await kept<ObjectAttrs[]>(`symbolsIn.${folderId}`, () =>
    ApiService.instance.getPrimitiveInFolder(folderId, major),
  )
  return cardsOf(drawing, records, { styleId, imageWidth, imageHeight })
}

/** Everything that a folder holds. */
export async function getFolderChildrenAndPrimitives(
  folder: FolderNode,
  major: Major,
  drawing: DbDrawing,
  drawingView?: unknown,
  styleId?: string,
): Promise<FolderNode> {
  await getSubFolder(folder, major)
  try {
    folder.primitives = await getPrimitiveWithPreview(folder.id, major, drawing, drawingView, styleId)
  } catch (error) {
    folder.hasRequested = false
    throw error
  }
  return folder
}

export async function getDoorWindows(
  drawing: DbDrawing,
  drawingView: unknown,
  major: Major,
  type: 'door' | 'window',
): Promise<FolderNode | undefined> {
  const name = openingFolders[type]
  const folder = (await getRootFolder(SymbolSourceType.system, major)).find(({ label }) => label === name)
  if (!folder) return undefined
  await getSubFolder(folder, major)
  const size = DOORS_AND_WINDOWS_SIZE
  if (!folder.children.length)
    folder.primitives = await getPrimitiveWithPreview(folder.id, major, drawing, drawingView, undefined, size, size)
  return folder
}

/** Whether a symbol is pressed flat into its wall: every window, and doors that roll or slide. */
export const isNeedCompressSymbol = (type: string, description?: string): boolean =>
  type === 'window' || COMPRESSED_DOORS.some((word) => description?.includes(word))

// ----- favourites -----

function favoritesOf(type: SymbolSourceType, major: Major, favoriteKey: string) {
  const { major: _major, ...owner } = getReqParam(type, major)
  return { ...owner, type: favoriteKey }
}

export const addFavorites = (type: SymbolSourceType, major: Major, favoriteKey: string, componentId: string) =>
  ApiService.instance.addFavorites({ ...favoritesOf(type, major, favoriteKey), componentId })

export const deleteFavorites = (type: SymbolSourceType, major: Major, favoriteKey: string, componentId: string) =>
  ApiService.instance.deleteFavorites({ ...favoritesOf(type, major, favoriteKey), componentId })

export async function getFavorites(
  type: SymbolSourceType,
  major: Major,
  favoriteKey: string,
  drawing: DbDrawing,
  _drawingView?: unknown,
  styleId?: string,
  imageWidth?: number,
  imageHeight?: number,
): Promise<PreviewItem[]> {
  const records = await kept<ObjectAttrs[]>(`favorites.${major}.${type}.${favoriteKey}`, () =>
    ApiService.instance.getFavorites(favoritesOf(type, major, favoriteKey)),
  )
  return cardsOf(drawing, records, { styleId, imageWidth, imageHeight })
}
