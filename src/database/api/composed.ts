/*
 * Builds larger operations out of the single requests: it picks the request for a file type,
 * chains calls that need each other's answers, cuts long lists of identifiers into slices and
 * hands files to the user. Each function gets the client as its first argument and keeps no state
 * of its own. A failed step rejects the whole call, and earlier steps are not undone.
 */
import type { MessageCipher } from '#common/cipher.ts'
import { FETCH_SLICE_SIZE, PROJECT_SLICE_SIZE } from '#common/limits.ts'
import { getResourceUrl, openDownloadDialog } from '#common/page/page.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { commitBatch, commitPart, commitTransaction, nextBatchCommitTransaction } from './batchWriters.ts'
import { type HttpClient, splitFetch } from './httpClient.ts'
import type { Operations } from './catalogue.ts'
import { type ExportDrawingFileType, type ExportResult, Major, type RegionExport } from './operations.ts'

/**
 * The batch writers need http and cipher; gateway serves the addresses of images.
 */
type Api = Operations & { readonly gateway: string; readonly http: HttpClient; readonly cipher: MessageCipher }

export interface ImageRecord {
  href: string
  md5: string
  url: string
}

/** Operations that take more than one request, or end in a file on the user's disk. */
export const composed = {
  commitBatch,
  commitPart,
  commitTransaction,
  nextBatchCommitTransaction,

  exportDrawing(
    api: Api,
    input: Partial<RegionExport> & { type?: ExportDrawingFileType; drawingId: string },
  ): Promise<ExportResult> {
    // The default for sessionId reaches only the branches that name it; the last one passes the
    // input as it came.
    const { type, drawingId, sessionId = '' } = input
    // sessionId comes after the spread, so that an undefined one in the input can't replace the
    // default.
    if (type === 'pdfRegion') return api.exportDrawingPdfRegion({ ...input, sessionId })
    if (type === 'png') return api.exportDrawingToPng(drawingId, sessionId)
    if (type === 'svg') return api.exportDrawingToSvg(drawingId, sessionId)
    if (type === 'vmd') return api.exportDrawingToVmd(drawingId, sessionId)
    return api.exportDrawingDwgOrPdf(input)
  },

  /** Asked until the file is ready. */
  getExportStatus(
    api: Api,
    { type, target, version }: { type: ExportDrawingFileType; target: string; version?: string },
  ): Promise<ExportResult> {
    if (type === 'pdfRegion') return api.getPdfRegionExportStatus(target)
    if (type === 'png') return api.getPngExportStatus(target)
    if (type === 'svg') return api.getSvgExportStatus(target)
    if (type === 'vmd') return api.getVmdExportStatus(target)
    // Only this request knows versions; for the other types the version is dropped.
    return api.getDwgOrPdfExportStatus(type, target, version)
  },

  continuousPdf(api: Api, input: Partial<RegionExport> & { drawingId: string }, pattern?: unknown): Promise<unknown> {
    // The two corners leave the top level and become the single box of bboxList.
    const { min, max, ...fields } = input
    return api.newContinuousPdf({ ...fields, bboxList: [{ min, max }], pattern })
  },

  /** Only the first drawing is copied. */
  async exportDrawingCopy(api: Api, drawingIds: string[]): Promise<void> {
    // Needs at least one identifier, which names both the request and the file.
    const [id] = drawingIds
    const bytes = await api.copyDrawing(id)
    openDownloadDialog(new Blob([bytes], { type: 'application/zip' }), `drawing_${id}.zip`)
  },

  async getOleImages(
    api: Api,
    input: {
      drawingId: string
      pathFilter?: string[]
      getResourceUrl?(image: { path: string; md5: string }): string
    },
  ): Promise<Record<string, ImageRecord>> {
    // The local name differs from the option's because the default calls the imported
    // getResourceUrl; under the same name it would call itself.
    const { drawingId, pathFilter = [], getResourceUrl: urlOf = (image) => getResourceUrl(image, api.gateway) } = input
    // An empty filter means no images, not all of them, and saves the request.
    if (!pathFilter.length) return {}
    const wanted = new Set(pathFilter)
    const list = (await api.getImages(drawingId)).filter(({ path }) => wanted.has(path))
    return Object.fromEntries(
      list.map((image) => [image.path, { href: image.path, md5: image.md5, url: urlOf(image) }]),
    )
  },

  /** Stores the picture, then makes it one of the drawing's. */
  async uploadOleImage(
    api: Api,
    { drawingId, file, data }: { drawingId: string; file: Blob; data?: object },
  ): Promise<{ id: string; path: string; md5: string }> {
    const path = await api.uploadImageToMinIO({ file })
    // data is spread first, so its fields can't override the ones set here.
    const { id, md5 } = await api.insertImage({ ...data, drawingId, path, type: 'oleImage', clearOld: false })
    return { id, path, md5 }
  },

  async downloadResource(
    api: Api,
    { path, fileName, open, onlyNeedBlob }: { path: string; fileName: string; open?: boolean; onlyNeedBlob?: boolean },
  ): Promise<Blob> {
    const bytes = new Blob([await api.getFile(path)], { type: 'application/pdf' })
    // Returns before the dialog, so open has no effect together with onlyNeedBlob.
    if (onlyNeedBlob) return bytes
    openDownloadDialog(bytes, fileName)
    if (open) window.open(URL.createObjectURL(bytes))
    return bytes
  },

  async getFramesInSameFolder(api: Api, id: string): Promise<ObjectAttrs[]> {
    const frame = await api.getFrame(id)
    if (!frame) return []
    if (frame.parent) return api.getPrimitiveInFolder(frame.parent, Major.frame)
    // A frame outside any folder has its neighbours at the top level of the same owner.
    const { isStandard, userId, organizationId } = frame
    return api.getArchPrimitiveFolder({ major: Major.frame, isStd: isStandard, userId, organizationId })
  },

  async getAvailableFrames(
    api: Api,
    { userId, organizationId }: { userId: string; organizationId?: string },
  ): Promise<Record<'standard' | 'company' | 'user', ObjectAttrs[]>> {
    const ids = await api.getFrameIds(userId, organizationId)
    const lists = { standard: ids.standard, company: ids['company-data'], user: ids['user-data'] }
    // A frame in several lists is fetched once: [a, b] and [b, c] give a, b, c.
    const all = [...new Set(Object.values(lists).flatMap((list) => list ?? []))]
    const frames = await splitFetch(all, FETCH_SLICE_SIZE, (slice) => Promise.all(slice.map((id) => api.getFrame(id))))
    // Results follow the order of frames, not that of the list.
    const among = (list: string[] = []) => frames.filter((f): f is ObjectAttrs => list.includes(f?.id ?? ''))
    return { standard: among(lists.standard), company: among(lists.company), user: among(lists.user) }
  },

  async getProjects(api: Api, account: string): Promise<ObjectAttrs[]> {
    // The method is passed without its object, so it must not rely on this.
    return splitFetch(await api.getProjectIds(account), PROJECT_SLICE_SIZE, api.getProjectsByIds)
  },
}

/**
 * Strips the client from the parameters. The batch writers match too, since Api has all that their
 * Client asks for.
 */
type WithoutApi<F> = F extends (api: Api, ...input: infer I) => infer R ? (...input: I) => R : never
export type Composed = { [N in keyof typeof composed]: WithoutApi<(typeof composed)[N]> }
