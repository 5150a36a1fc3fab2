/*
 * Creates drawings, layers, groups and plot settings, and takes drawings in and out as files. New
 * objects within the open drawing are made in a fresh transaction and committed at once; a new
 * drawing goes straight to the server, which then gets its first layer. Import and export start
 * work on the server and then ask for its status until it ends. The functions keep no state
 * between calls, so everything they need comes in as arguments.
 */
import { tell } from '#common/program/notify.ts'
import { sleep } from '#common/page/page.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { RestfulApiService } from '#database/api/apiService.ts'
import type { ExportDrawingFileType, ExportResult } from '#database/api/operations.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { isDbBaseBlockReference } from '#database/entities/block/baseReference.ts'
import { DbBaseBlockEntity } from '#database/entities/block/blockEntity.ts'
import type { DrawingEditor } from '../editor/drawingEditor.ts'
import type { DownloadPort } from '../ports.ts'

/** What panels ask of the drawing and its server without knowing the editor. */

export const DEFAULT_DRAWING_ATTRS = { name: '', status: 'loaded' } as const
/**
 * Spread before the attributes of the caller, which therefore win. The name '0' serves the first
 * layer of a new drawing; createLayer always puts a free name in its place.
 */
export const DEFAULT_LAYER_ATTRS = {
  name: '0',
  color: '7',
  lineType: 'Continuous',
  lineWeight: -3,
  visible: true,
  frozen: false,
  vpFrozen: false,
  locked: false,
  printing: true,
} as const

/**
 * Just the members used here, so a caller needn't have a whole editor.
 */
type Editor = Pick<DrawingEditor, 'drawing' | 'drawingView' | 'intl'>

/**
 * Each operation gets a transaction of its own, so its commit carries nothing left over from
 * another one.
 */
const transactionOf = ({ drawing, drawingView }: Editor) => new BatchRequestTransaction(drawing, drawingView)

/** A name that none of the objects has: the text with the first free number. */
function freeName(text: string, taken: readonly DbObject[]): string {
  const names = new Set(taken.map((object) => object.attrs.name))
  let number = 1
  // Gaps are filled: with 'Group_1' and 'Group_3' taken, the answer is 'Group_2'.
  while (names.has(`${text}${number}`)) number++
  return `${text}${number}`
}

export async function createDrawing(
  api: RestfulApiService,
  drawingAttrs: ObjectAttrs,
  layerAttrs: ObjectAttrs,
  owner: string,
): Promise<string | undefined> {
  // `owner` stands last and so overrides one in the attributes, as `parent_id` does for the layer
  // below.
  const made = await api.createDrawing({ ...DEFAULT_DRAWING_ATTRS, ...drawingAttrs, owner })
  // The layer needs the id of the drawing as its parent, so without one nothing more is sent.
  if (!made?.id) return undefined
  await api.createLayer({
    drawingId: made.id,
    layerAttrs: { ...DEFAULT_LAYER_ATTRS, ...layerAttrs, parent_id: made.id },
  })
  return made.id
}

/** Nothing when the server refused it. */
async function committed<T extends DbObject>(
  transaction: BatchRequestTransaction,
  object: T | null,
  commandName: string,
): Promise<T | undefined> {
  if (!object) return undefined
  try {
    // Must be awaited inside the `try`: returned without it, a refusal would get past the `catch`
    // and reach the caller as a rejection.
    await transaction.commit(commandName, undefined, undefined, true)
    return object
  } catch (error) {
    console.error(error)
    return undefined
  }
}

export function createLayer(editor: Editor, attrs: ObjectAttrs, commandName: string): Promise<DbObject | undefined> {
  const { drawing, intl } = editor
  const transaction = transactionOf(editor)
  // Only the layers of this drawing are looked at. The word comes from the language of the user,
  // so the same drawing may hold layers numbered under different words.
  const name = freeName(intl.formatMessage('noun.layer', { upper: true }), drawing.layers)
  const layer = transaction.newLayer({ ...DEFAULT_LAYER_ATTRS, ...attrs, name, parent_id: drawing.layerParent })
  return committed(transaction, layer, commandName)
}

export function createLayerGroup(editor: Editor, ids: string[]): Promise<DbObject | undefined> {
  const { drawing } = editor
  const transaction = transactionOf(editor)
  const name = freeName('Group_', drawing.layerGroups)
  // The group is made while the arguments are evaluated, so it is already in the transaction when
  // `committed` sends it. Groups share their parent with the layers.
  return committed(transaction, transaction.newLayerGroup({ name, ids, parent_id: drawing.layerParent }), '')
}

/**
 * Unlike `committed`, this logs the error and throws it again, so callers must expect a rejection.
 */
async function commitPlotSetting(transaction: BatchRequestTransaction, editor: Editor): Promise<void> {
  try {
    await transaction.commit('', undefined, editor.drawing.id, true)
  } catch (error) {
    console.error('batchERR:', error)
    throw error
  }
}

export async function newBuildPlotSetting(editor: Editor, attrs: ObjectAttrs): Promise<DbObject | null> {
  // Written into the object of the caller, which keeps the parent afterwards.
  attrs.parent_id = editor.drawing.id
  const transaction = transactionOf(editor)
  const plotSetting = transaction.newPlotSetting(attrs)
  await commitPlotSetting(transaction, editor)
  return plotSetting
}

export async function updatePlotSetting(editor: Editor, plotSetting: DbObject): Promise<DbObject> {
  const transaction = transactionOf(editor)
  // Enters the object into the transaction; the commit that follows sends it, and the same object
  // is returned once that succeeds.
  transaction.updateEntity(plotSetting)
  await commitPlotSetting(transaction, editor)
  return plotSetting
}

// ----- files -----

export interface ImportOptions {
  identify?: boolean
  transform?: boolean
}

/**
 * These three sets hold the states that end the wait in importDrawing. Any other state, including
 * one unknown here, means to ask again.
 */
const imported = new Set(['imported', 'loaded'])
const failed = new Set(['import_failed', 'error'])
const closed = new Set(['unloading', 'unloaded'])

/** The identifier of the new drawing, or false. */
export async function importDrawing(
  api: RestfulApiService,
  file: Blob,
  options: ImportOptions,
  userId: string,
  timeout: number,
): Promise<string | false> {
  const { target } = (await api.importDrawing({ file, userId, options })) as { target?: string }
  if (!target) return false
  // The number of tries has no limit; only a final state or a failing request ends the loop.
  for (;;) {
    const answer = await api.getImportDrawingStatus(target)
    // The answer may name the drawing itself; otherwise the identifier from the start of the
    // import serves.
    if (imported.has(answer.status)) return answer.target ?? target
    if (failed.has(answer.status)) return false
    if (closed.has(answer.status)) {
      tell('tips.drawingUnloaded', {}, 'warning')
      return false
    }
    // The pause follows the check, so an import that is already done returns without waiting.
    await sleep(timeout)
  }
}

export interface ExportInput {
  fileType: ExportDrawingFileType
  fileName?: string
  needDownload?: boolean
  /** What is shown of the drawing. */
  [field: string]: unknown
}

/**
 * Statuses are compared through Number, so '2' counts like 2.
 */
const READY = 2
const NOT_YET = 1
const ASK_AGAIN = 2000

/** What the names of such files end in, where it isn't the kind itself. */
const endings: Partial<Record<ExportDrawingFileType, string>> = { pdfRegion: 'pdf', continuePdf: 'pdf' }

/** The server converts the drawing. With `needDownload` the file is saved as well. */
export async function exportDrawing(
  api: RestfulApiService,
  drawing: DbDrawing,
  { fileType, fileName, needDownload, ...view }: ExportInput,
  downloads?: DownloadPort,
): Promise<ExportResult | undefined> {
  const drawingId = drawing.id as string
  const sessionId = drawing.sessionMap.get(drawingId) ?? ''
  // The fixed fields follow the view, so none of its extra fields can replace the type or the
  // identifiers.
  const begin = () => api.exportDrawing({ ...view, type: fileType, drawingId, sessionId })
  // Without a download the first answer of the server is returned as it is, even if the conversion
  // is still running.
  if (!needDownload || !downloads) return begin()
  let result: ExportResult | undefined
  await downloads.initNotification({
    drawingId,
    type: fileType,
    fileName: fileName ?? `${drawing.attrs.name || 'drawing'}.${endings[fileType] ?? fileType}`,
    // Runs when the download port calls it, and hands its outcome to the enclosing function
    // through `result`. If it is never called, the export isn't started and the answer is
    // undefined.
    async exportDrawing() {
      result = await begin()
      // A path ends the wait whatever the status says. So does a status other than NOT_YET, a
      // missing one included, since Number makes NaN of it.
      while (!result.path && Number(result.status) === NOT_YET) {
        await sleep(ASK_AGAIN)
        // Each answer replaces the last, and its `target` is what the next question asks for.
        result = await api.getExportStatus({ type: fileType, target: result.target })
      }
      const isReady = result.path && Number(result.status) === READY
      // Neither awaited nor allowed to reject: a message that can't be delivered must not fail an
      // export that is done.
      void downloads
        .notify({ drawingId, type: fileType, stage: isReady ? 4 : -1, path: result.path })
        .catch(() => undefined)
    },
  })
  return result
}

export const getExternalExist = (drawing?: DbDrawing): boolean =>
  drawing?.entities().some((entity) => entity.typeName === ObjectNameEnum.ExternalReference) ?? false

const isBlock = (entity: DbEntity) => isDbBaseBlockReference(entity) || entity instanceof DbBaseBlockEntity

/** The block definitions behind the selected references. */
export function selectedDefinitions(drawing: DbDrawing): string[] {
  const ids = drawing.selectSet.data.filter(isBlock).map((entity) => entity.attrs.extractId as string | undefined)
  // Blocks without a definition drop out and repeated ids are kept once, in the order of the
  // selection: 'd1', 'd1', undefined, 'd2' gives 'd1', 'd2'.
  return [...new Set(ids.filter((id): id is string => Boolean(id)))]
}
