import { tell } from '#common/program/notify.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { checkBlockSimilar } from '#database/entities/block/similar.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { sameNamed } from './applyCopyData.ts'
import type { CopyData } from './copyData.ts'
import { type PastedData, parseVelmoraData } from './pastedData.ts'
import { readTableText, tableOfTexts } from './tableText.ts'

const STORE_KEY = 'clipboard'

/** Pages from a plain http address get no system clipboard: there copies stay within the browser. */
type SystemClipboard = Pick<Clipboard, 'readText' | 'writeText'> & Partial<Pick<Clipboard, 'write'>>
const systemClipboard = (): SystemClipboard | undefined => globalThis.navigator?.clipboard

/** Safari takes a text only within the key press: what isn't written yet then is promised. */
async function writeSystem(system: SystemClipboard, text: Promise<string>): Promise<void> {
  if (!system.write || typeof ClipboardItem === 'undefined') return system.writeText(await text)
  const type = 'text/plain'
  await system.write([new ClipboardItem({ [type]: text.then((written) => new Blob([written], { type })) })])
}

/** What this browser keeps for the program. */
const ownStore = ({ options }: DbDrawing): KeyValueStore | undefined =>
  options.store ?? (options.unsentStore as KeyValueStore | undefined)

export async function writeCopyData(data: CopyData, drawing: DbDrawing): Promise<void> {
  const system = systemClipboard()
  const store = ownStore(drawing)
  if (!system && !store) throw new Error('There is no clipboard')
  const text = Promise.resolve(ApiService.instance.cipher.encryptMessage(JSON.stringify(data)))
  const kept = text.then((written) => store?.set(STORE_KEY, written))
  if (!system) {
    await kept
    return
  }
  // For browsers that let nobody read what was copied.
  kept.catch(() => undefined)
  await writeSystem(system, text)
}

async function readClipboard(drawing: DbDrawing): Promise<string | undefined> {
  const own = () => ownStore(drawing)?.get<string>(STORE_KEY)
  const system = systemClipboard()
  if (!system) return own()
  try {
    return await system.readText()
  } catch (error) {
    const text = await own()
    if (text) return text
    throw error
  }
}

/** What this program has copied, here or in another window. */
async function tryParseVelmoraData(text: string): Promise<CopyData | undefined> {
  try {
    const data = JSON.parse(await ApiService.instance.cipher.decryptMessage(text))
    const lists = [data?.entities, data?.extracts, data?.tables, data?.groups]
    return lists.every(Array.isArray) ? data : undefined
  } catch {
    return undefined
  }
}

function tryParseTableData(text: string, drawing: DbDrawing): CopyData | undefined {
  const rows = readTableText(text)
  const attrs = rows && tableOfTexts(rows, drawing)
  if (rows && !attrs) tell('cmd.paste.tableTooLarge', {}, 'warning')
  if (!attrs) return undefined
  const table = { ...drawing.defaultAttrsManager.getDefaultAttrs(), ...attrs, typeName: ObjectNameEnum.Table }
  return { entities: [table], extracts: [], tables: [], groups: [], silentModels: [] }
}

/** The given copy, or what stands on the clipboard, as objects of the drawing. */
export async function readCopyData(
  editor: { readonly drawing: DbDrawing },
  copyData?: CopyData,
  drawing: DbDrawing = editor.drawing,
): Promise<PastedData | undefined> {
  try {
    if (copyData) return await parseVelmoraData(copyData, drawing)
    const text = await readClipboard(drawing)
    if (!text) return undefined
    const data = (await tryParseVelmoraData(text)) ?? tryParseTableData(text, drawing)
    return data && (await parseVelmoraData(data, drawing))
  } catch (error) {
    console.error('The clipboard could not be read', error)
    if ((error as Error).name === 'NotAllowedError') tell('cmd.paste.noAccess', {}, 'warning')
    return undefined
  }
}

const BLOCK_TOL = 1e-4

/** Finds the blocks that the drawing has already. True when it has other ones under the same names. */
export function checkExtractNames({ extracts, equalExtract }: PastedData, drawing: DbDrawing): boolean {
  let hasConflict = false
  for (const extract of extracts) {
    const own = extract.attrs.anonymous ? undefined : sameNamed(drawing, extract)
    if (!own) continue
    const [first, second] = [own.entities(), extract.entities()]
    if (first.length === second.length && checkBlockSimilar(first, second, new Matrix(), BLOCK_TOL))
      equalExtract.set(extract.attrs.name as string, own.selId)
    else hasConflict = true
  }
  return hasConflict
}
