import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { type FeatureToggle, FeatureToggleKey } from '#common/program/featureToggle.ts'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import type { ShapeOf } from '#common/protocol/endpoints.ts'
import type { FontItem, FontLists } from '#common/protocol/records.ts'
import type { DbDrawing, DrawingOptions } from '#database/core/drawing/drawing.ts'
import type { ClassRegistry } from '#database/core/drawing/drawingTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RecordsListener } from '#database/api/drawingFile.ts'
import { splitFetch } from '#database/api/httpClient.ts'
import { setEMModule } from '#database/wire/byteRecords.ts'
import { findImageHrefSet } from '#database/entities/image/imageReferences.ts'
import { addSymbolRecords, processNestedSymbols, type SymbolSource } from '#database/entities/symbol/nestedSymbols.ts'
import type { DrawingApi, DrawingInformation, RemoteFont } from './api.ts'
import { CustomTypes } from './customTypes.ts'
import { PendingAnswers } from './pendingAnswers.ts'
import { getSymbolIds } from './symbolIds.ts'

type Announce = Parameters<typeof getSymbolIds>[1]

export interface LoaderOptions {
  api: DrawingApi
  user: { readonly id: string; readonly organizationId?: string }
  /** What is switched on for the user. */
  features: Pick<FeatureToggle, 'isOpened'>
  /** Where the browser reads a file that the server keeps. */
  fileAddress(path: string): string
  /** Objects of disciplines need classes that may not be there yet. */
  classes?: Pick<ClassRegistry, 'need'>
  /** Plug-ins add the symbols that their own objects use. */
  announceSymbols: Announce
  /** Standard styles that a drawing lacked and made while it was loaded. */
  createStandardStyles?: DrawingOptions['createStandardStyles']
}

/** Fetches what a drawing is made of. */
export class DrawingLoader {
  private fonts?: Promise<FontLists>
  private readonly matrices = new PendingAnswers<Record<string, string>>()
  /** Addresses of pictures belong to this session, paths to the drawing. */
  private readonly picturePaths = new Map<string, string>()

  constructor(private readonly options: LoaderOptions) {}

  /** Moves change matrices all the time, so only the question that is on its way is shared. */
  getEntitiesMatrixAndCache(drawingId: string): Promise<Record<string, string>> {
    return this.matrices.ask(drawingId, () =>
      this.options.api.http.call(drawingEndpoints.matrices, { path: { id: drawingId } }),
    )
  }

  /** The records of a drawing, and beside them the moves that were never written into them. */
  async getDrawingInfoById(
    drawingId: string,
    versionId?: string,
    onRecords?: RecordsListener,
  ): Promise<DrawingInformation> {
    await setEMModule()
    const { classes, features } = this.options
    const types = new CustomTypes()
    const takeTypes: RecordsListener = (records) => {
      // They come beside the records. Who needs them hears of a failure.
      if (types.take(records)) classes?.need?.(types.names)?.catch(() => undefined)
    }
    let isShownEarly = true
    const take: RecordsListener = async (records) => {
      takeTypes(records)
      // What stumbles over a damaged record only made it quicker.
      if (isShownEarly)
        try {
          await onRecords?.(records)
        } catch (error) {
          isShownEarly = false
          console.error(error)
        }
    }
    const load = async () => {
      const isInitLoad = !versionId && features.isOpened(FeatureToggleKey.InitLoad)
      const info = versionId
        ? await this.getDrawingInfoByVersion(drawingId, versionId, take)
        : await (isInitLoad
            ? this.getDrawingInfoById1(drawingId, takeTypes)
            : this.getDrawingInfoById2(drawingId, take))
      await classes?.need?.(types.names)
      return info
    }
    const [info, matrices] = await Promise.all([load(), this.getEntitiesMatrixAndCache(versionId || drawingId)])
    if (matrices) return { ...info, entityMatrixMap: matrices }
    const { matrices: own, ...record } = info.drawing
    return own ? { ...info, drawing: record, entityMatrixMap: own } : info
  }

  /** In one go: nothing is seen of the drawing before all of it is there. */
  private getDrawingInfoById1(drawingId: string, onRecords: RecordsListener): Promise<DrawingInformation> {
    return this.options.api.files.getDrawingFromPartial({ drawingId, onRecords })
  }
  /** The listener sees the records while they come in. */
  private getDrawingInfoById2(drawingId: string, onRecords?: RecordsListener): Promise<DrawingInformation> {
    return this.options.api.files.getDrawingFromPartial({ drawingId, onRecords })
  }
  /** A version is stored as a drawing of its own. */
  private getDrawingInfoByVersion(
    _drawingId: string,
    versionId: string,
    onRecords?: RecordsListener,
  ): Promise<DrawingInformation> {
    return this.getDrawingInfoById2(versionId, onRecords)
  }

  /** What a drawing calls when it needs more from the server. */
  get hooks(): DrawingOptions {
    return {
      pictureAddress: (path) => this.pictureAddress(path),
      getDrawingDataById: (id) => this.getDrawingInfoById(id),
      getDrawingInfoById: (id, versionId) => this.getDrawingInfoById(id, versionId),
      createStandardStyles: this.options.createStandardStyles,
      initSymbols: (drawing, data, ids) => this.initSymbols(drawing, data as DrawingInformation, ids),
    }
  }

  convertDrawingId(
    drawing: DbDrawing,
    drawingId: string,
    versionId?: string,
    onRecords?: RecordsListener,
  ): Promise<DrawingInformation> {
    Object.assign(drawing.options, { ...this.hooks, ...drawing.options })
    return this.getDrawingInfoById(drawingId, versionId, onRecords)
  }

  getSymbolIds(data: ObjectAttrs): string[] {
    return getSymbolIds(data, this.options.announceSymbols)
  }

  /** Adds the library symbols that are missing, then those that they use in turn. */
  async initSymbols(drawing: DbDrawing, data: DrawingInformation, symbolIds?: string[]): Promise<void> {
    await this.addSymbols(drawing, symbolIds ?? this.getSymbolIds(data.drawing))
  }

  private async addSymbols(drawing: DbDrawing, ids: readonly string[]): Promise<void> {
    const missing = ids.filter((id) => !drawing.getSymbol(id))
    if (missing.length) await addSymbolRecords(drawing, await this.symbolSource.fetch(missing), this.symbolSource)
  }

  private readonly symbolSource: SymbolSource = {
    fetch: async (ids) => {
      const records = await splitFetch(ids, FETCH_SLICE_SIZE, (slice) =>
        this.options.api.http.call(symbolEndpoints.symbols, { body: { ids: slice } }),
      )
      await this.options.classes?.need?.(new CustomTypes().takeAll(records).names)
      return records
    },
    idsIn: (record) => this.getSymbolIds(record),
  }

  processNestedSymbols(drawing: DbDrawing, records: readonly ObjectAttrs[]): Promise<boolean> {
    return processNestedSymbols(drawing, records, this.symbolSource)
  }

  /** The server lists all pictures of a drawing in one answer. */
  async initImages(drawing: DbDrawing, data: ObjectAttrs, drawingId: string): Promise<void> {
    const references = findImageHrefSet({ drawing: data })
    if (!references.size) return
    const images = await this.options.api.http.call(fileEndpoints.images, { path: { id: drawingId } })
    for (const { path, md5 } of images)
      if (references.has(path)) {
        drawing.dataStore.addImage(path, { href: path, md5, url: this.pictureAddress(path) })
      }
  }

  private pictureAddress(path: string): string {
    const url = this.addressOf(path)
    this.picturePaths.set(url, path)
    return url
  }

  addressOf(path: string): string {
    return this.options.fileAddress(path)
  }

  pathOf(address: string): string | undefined {
    return this.picturePaths.get(address)
  }

  /** The fonts of the user, the organisation and the system. */
  async getRemoteFontList(): Promise<RemoteFont[]> {
    const { id, organizationId } = this.options.user
    if (!id && !organizationId) return []
    const lists = await this.getRemoteFontListAllAndCache({
      user_id: id,
      organization_id: organizationId,
      isSystem: true,
    })
    const offered = (kind: RemoteFont['kind'], fonts: FontItem[]): RemoteFont[] =>
      fonts.map((font) => ({ ...font, kind, path: this.addressOf(font.path) }))
    return [...offered('person', lists.private), ...offered('team', lists.company), ...offered('system', lists.system)]
  }

  /** Asked once for the life of the editor. */
  private getRemoteFontListAllAndCache(query: ShapeOf<typeof fileEndpoints.fonts>['query']): Promise<FontLists> {
    this.fonts ??= this.options.api.http.call(fileEndpoints.fonts, { query })
    this.fonts.catch(() => {
      this.fonts = undefined
    })
    return this.fonts
  }
}
