import type { VersionRecord } from '#common/protocol/versions.ts'
import type { RestfulApiService } from '#database/api/apiService.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbExternalReferenceManager, ExternalReference } from '#database/core/references/externalReferences.ts'
import type { VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'

export const referencesIn = (drawing: DbDrawing): DbExternalReferenceManager =>
  drawing.externalReferenceManager as DbExternalReferenceManager

export interface ReferenceStatistics {
  /** Different drawings that are referred to. */
  xrefNumber: number
  /** How many of them have a later version. */
  noLatest: number
  /** From those to their latest versions. */
  noLatestMap: Map<string, string>
  /** References of other drawings to the open one, and how many of them show an older state. */
  citedNumber: number
  citedNoLatest: number
}

type Api = Pick<RestfulApiService, 'getVersions' | 'drawingXrefInformation'>

export const newestOf = (versions: readonly VersionRecord[]): VersionRecord | undefined =>
  versions.reduce<VersionRecord | undefined>(
    (newest, version) => (newest && newest.createdAt >= version.createdAt ? newest : version),
    undefined,
  )

/** The drawing itself while it has no version. */
export async function latestVersion(api: Api, sourceDrawingId: string): Promise<string> {
  return newestOf(await api.getVersions(sourceDrawingId))?.versionDrawingId ?? sourceDrawingId
}

export async function statisticsXrefStatus(api: Api, drawing: DbDrawing): Promise<ReferenceStatistics> {
  const manager = referencesIn(drawing)
  const ids = new Set(manager.getExternalReferences().map(({ attrs }) => attrs.extractId as string))
  const noLatestMap = new Map<string, string>()
  const cited = api.drawingXrefInformation(drawing.id ?? '')
  await Promise.all(
    [...ids].map(async (id) => {
      const source = manager.externalReferenceDrawing.get(id)?.sourceDrawingId
      const latest = source && (await latestVersion(api, source))
      if (latest && latest !== id) noLatestMap.set(id, latest)
    }),
  )
  const { totalRefCount, notLatestVersionReferences } = await cited
  return {
    xrefNumber: ids.size,
    noLatest: noLatestMap.size,
    noLatestMap,
    citedNumber: totalRefCount,
    citedNoLatest: notLatestVersionReferences.length,
  }
}

/** Reads a drawing without showing it. Answers whether it is there. */
export async function loadVersion(drawing: DbDrawing, id: string): Promise<DbDrawing | undefined> {
  const manager = referencesIn(drawing)
  const sample = drawing.createTempEntity('externalReference', { extractId: id })
  await manager.loadData([sample])
  return manager.externalReferenceDrawing.get(id)
}

/**
 * Lets references show other versions, which have been read before: one step, whatever their number. Where they stand
 * stays. Answers how many there were; a refusal is told, and counts none.
 */
export async function switchVersions(
  { drawing, drawingView }: Pick<VelmoraEditor2d, 'drawing' | 'drawingView'>,
  references: readonly ExternalReference[],
  versions: ReadonlyMap<string, string>,
): Promise<number> {
  const manager = referencesIn(drawing)
  const meant = references.filter((one) => !one.isDestroyed() && versions.has(one.attrs.extractId))
  if (!meant.length) return 0
  const transaction = new BatchRequestTransaction(drawing, drawingView, meant)
  for (const reference of meant) {
    reference.setExtract(undefined)
    reference.replaceAttrs({ ...reference.attrs, extractId: versions.get(reference.attrs.extractId) })
    transaction.updateEntity(reference)
  }
  const committed = transaction.commit('updateExternalReference')
  for (const reference of meant) manager.updateXrefCache(reference, drawing)
  drawing.updateEntity(meant)
  if (!(await committed)) return 0
  const used = new Set(manager.getExternalReferences().map(({ attrs }) => attrs.extractId))
  for (const id of versions.keys()) if (!used.has(id)) manager.externalReferenceDrawing.delete(id)
  manager.drawingUpdateEvent.dispatch('')
  return meant.length
}

/** Lets every reference show the latest version of its drawing. */
export async function updateLatestRef(
  editor: Pick<VelmoraEditor2d, 'drawing' | 'drawingView'>,
  { noLatestMap }: Pick<ReferenceStatistics, 'noLatestMap'>,
): Promise<number> {
  const { drawing } = editor
  const found = await Promise.all(
    [...noLatestMap].map(async ([old, id]) => ((await loadVersion(drawing, id)) ? old : '')),
  )
  const readable = new Map([...noLatestMap].filter(([old]) => found.includes(old)))
  return switchVersions(editor, referencesIn(drawing).getExternalReferences(), readable)
}
