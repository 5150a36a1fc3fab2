import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import { clone } from '#common/objects.ts'
import type { FontLists, WriteAuth } from '#common/protocol/records.ts'
import type { DbDrawing, DrawingOptions } from '#database/core/drawing.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { splitFetch } from '#database/api/httpClient.ts'
import type { DrawingApi, DrawingInformation, RemoteFont, WriteAuthQuestion } from './api.ts'
import { getImageReferences } from './imageReferences.ts'
import { getSymbolIds } from './symbolIds.ts'

type Announce = Parameters<typeof getSymbolIds>[1]

export interface LoaderOptions {
  api: DrawingApi
  user: { readonly id: string; readonly organizationId?: string }
  /** Plug-ins add the symbols that their own objects use. */
  announceSymbols: Announce
  /** Standard styles that a drawing lacked and made while it was loaded. */
  createStandardStyles?: DrawingOptions['createStandardStyles']
  /** Symbols that symbols use, with their fonts. */
  processNestedSymbols?(drawing: DbDrawing, symbols: unknown[]): Promise<void>
}

type WithContent = DbDrawing & {
  getSymbol?(id: string): unknown
  addSymbol?(id: string, record: ObjectAttrs): unknown
  addImage?(href: string, record: unknown): void
}

/** Fetches what a drawing is made of. */
export class DrawingLoader {
  private readonly fonts = new Map<string, Promise<FontLists>>()
  private readonly matrices = new Map<string, Promise<Record<string, string> | undefined>>()

  constructor(private readonly options: LoaderOptions) {}

  // A shared answer would let one drawing change the fonts of another; a failure is asked again.
  async getRemoteFontListAllAndCache(question: {
    user_id?: string
    isSystem?: boolean
    organization_id?: string
  }): Promise<FontLists> {
    const key = [question.organization_id, question.isSystem, question.user_id].join('-')
    const asked = this.fonts.get(key) ?? this.options.api.getRemoteFontListAll(question)
    this.fonts.set(key, asked)
    asked.catch(() => this.fonts.delete(key))
    return clone(await asked)
  }

  /** Moves change matrices all the time, so only the question that is on its way is shared. */
  getEntitiesMatrixAndCache(drawingId: string): Promise<Record<string, string> | undefined> {
    const pending = this.matrices.get(drawingId)
    if (pending) return pending
    const asked = this.options.api.getEntitiesMatrix(drawingId).finally(() => this.matrices.delete(drawingId))
    this.matrices.set(drawingId, asked)
    return asked
  }

  /** Rights may be given and taken while the page is open: asked afresh every time. */
  checkHasDrawingWriteAuthAndCache(question: WriteAuthQuestion): Promise<WriteAuth['data']> {
    return this.options.api.checkHasDrawingWriteAuth(question)
  }

  /** A version of a drawing is stored as a drawing of its own. */
  getDrawingInfoById(drawingId: string, versionId?: string): Promise<DrawingInformation> {
    return this.options.api.files.getDrawingFromPartial({ drawingId: versionId || drawingId })
  }

  /** What a drawing calls when it needs more from the server. */
  get hooks(): DrawingOptions {
    return {
      getDrawingDataById: (id) => this.getDrawingInfoById(id),
      getDrawingInfoById: (id, versionId) => this.getDrawingInfoById(id, versionId),
      createStandardStyles: this.options.createStandardStyles,
      initSymbols: (drawing, data, ids) => this.initSymbols(drawing, data as DrawingInformation, ids),
    }
  }

  async convertDrawingId(drawing: DbDrawing, drawingId: string, versionId?: string): Promise<DrawingInformation> {
    Object.assign(drawing.options, { ...this.hooks, ...drawing.options })
    const [info, matrices] = await Promise.all([
      this.getDrawingInfoById(drawingId, versionId),
      this.getEntitiesMatrixAndCache(versionId || drawingId),
    ])
    if (matrices) return { ...info, entityMatrixMap: matrices }
    const { matrices: own, ...record } = info.drawing
    return own ? { ...info, drawing: record, entityMatrixMap: own } : info
  }

  getSymbolIds(data: ObjectAttrs): string[] {
    return getSymbolIds(data, this.options.announceSymbols)
  }

  async initSymbols(drawing: DbDrawing, data: DrawingInformation, symbolIds?: string[]): Promise<void> {
    const target = drawing as WithContent
    const ids = (symbolIds ?? this.getSymbolIds(data.drawing)).filter((id) => !target.getSymbol?.(id))
    if (!ids.length || !target.addSymbol) return
    const records = await splitFetch(ids, FETCH_SLICE_SIZE, (slice) => this.options.api.getSymbolByIds(slice))
    const symbols = records.map((record) => target.addSymbol?.(record.id as string, record))
    await this.options.processNestedSymbols?.(drawing, symbols)
  }

  async initImages(drawing: DbDrawing, data: ObjectAttrs, drawingId: string): Promise<void> {
    const references = getImageReferences(data)
    if (!references.length) return
    const images = await splitFetch(references, FETCH_SLICE_SIZE, async (pathFilter) =>
      Object.values(await this.options.api.getOleImages({ drawingId, pathFilter })),
    )
    for (const image of images) drawing.dataStore.addImage(image.href, image)
  }

  async getRemoteFontList(): Promise<RemoteFont[]> {
    const { id, organizationId } = this.options.user
    if (!id && !organizationId) return []
    const lists = await this.getRemoteFontListAllAndCache({
      user_id: id,
      isSystem: true,
      organization_id: organizationId,
    })
    const kinds = [
      ['person', lists.private],
      ['team', lists.company],
      ['system', lists.system],
    ] as const
    return kinds.flatMap(([kind, list]) => (list ?? []).map((font) => ({ ...font, kind })))
  }
}
