import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getPrimitiveWithPreview, type PreviewItem } from '#database/library/symbolLibrary.ts'
import { folderAt, symbolsInFolder } from '../../../shared/symbols/symbolsInFolder.ts'

const ROOT = 'VWTSYS'
const sortKey = ({ description = '' }: PreviewItem) => description.toUpperCase()

/** What lies in each of the folders inside one. */
async function symbolsBelow(drawing: DbDrawing, ...path: string[]) {
  const folders = (await folderAt('wsd', ...path))?.children ?? []
  return Promise.all(
    folders.map(async ({ id, label }) => {
      const symbols = await getPrimitiveWithPreview(id, 'wsd', drawing)
      return { label, symbols: symbols.sort((a, b) => (sortKey(a) < sortKey(b) ? -1 : 1)) }
    }),
  )
}

export const wellSymbols = async (drawing: DbDrawing): Promise<PreviewItem[]> =>
  (await symbolsBelow(drawing, ROOT, '室外', '井')).flatMap(({ symbols }) => symbols)

export const hydrantSymbols = (drawing: DbDrawing): Promise<PreviewItem[]> =>
  symbolsInFolder('wsd', drawing, ROOT, '平面消火栓')

/** In the order of the kinds, with which the names of their folders begin. */
const extinguisherFolders = ['手提式', '推车式', '手提贮压式', '推车贮压式']

/** The symbols that show the box of an extinguisher, since its panel was opened. */
export const extinguisherBox: string[] = []

/** One list for each kind of extinguisher. */
export async function extinguisherSymbols(drawing: DbDrawing): Promise<PreviewItem[][]> {
  const [folders, boxes] = await Promise.all([
    symbolsBelow(drawing, ROOT, '灭火器'),
    symbolsInFolder('wsd', drawing, ROOT, '灭火器箱'),
  ])
  extinguisherBox.splice(0, extinguisherBox.length, ...boxes.map(({ id }) => id))
  return extinguisherFolders.map((kind) =>
    folders.filter(({ label }) => label.startsWith(kind)).flatMap(({ symbols }) => symbols),
  )
}
