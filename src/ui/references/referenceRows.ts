import type { VersionRecord } from '#common/protocol/versions.ts'
import type { RestfulApiService } from '#database/api/apiService.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ExternalReference, ReferenceNode } from '#database/core/references/externalReferences.ts'
import { newestOf, referencesIn } from '#editor/app/referenceVersions.ts'

/** Transparency of references, in percent. Nothing would be seen of one that is paler. */
export const DbExternalReferenceOpacity = { DEFAULT: 0, MAX: 90 } as const

export interface ReferenceRow extends ReferenceNode {
  /** Of the same drawing; nothing when this is the latest. */
  newer?: string
  /** None while it shows the drawing as it is now. */
  version?: VersionRecord
  children: ReferenceRow[]
}

export type RowAction =
  | 'open'
  | 'load'
  | 'unload'
  | 'reload'
  | 'versions'
  | 'update'
  | 'type'
  | 'bind'
  | 'insert'
  | 'attachAgain'
  | 'reattach'
  | 'remove'

/** What can't be done with a reference now. Those inside other references belong to the drawings that hold them. */
export function isDisabledButton(
  { level, status }: Pick<ReferenceRow, 'level' | 'status'>,
  action: RowAction,
  isInDrawing = true,
): boolean {
  const isNested = level > 0
  const isMissing = status === 'delate'
  switch (action) {
    case 'unload':
      return isMissing || status === 'unloaded'
    case 'load':
      return status !== 'unloaded'
    case 'remove':
      return isNested || !isInDrawing
    case 'reattach':
      return isNested || !isMissing
    case 'bind':
    case 'insert':
      return isNested || isMissing || status === 'unloaded'
    case 'type':
    case 'versions':
    case 'update':
      return isNested || isMissing
    default:
      return isMissing
  }
}

/** The digits of what was typed, within the bounds. */
export function readOpacity(typed: string): number {
  const { DEFAULT, MAX } = DbExternalReferenceOpacity
  return Math.min(MAX, Math.max(DEFAULT, Number(typed.replace(/\D/g, ''))))
}

export function findReference(drawing: DbDrawing, { id }: Pick<ReferenceNode, 'id'>): ExternalReference | undefined {
  const manager = referencesIn(drawing)
  const drawings = [drawing, ...manager.getAllrefDrawings().values()]
  return drawings.flatMap((one) => referencesIn(one).getExternalReferences()).find((one) => one.selId === id)
}

/** The references with what the server knows of their drawings. What it doesn't answer is left out. */
export async function loadRows(
  api: Pick<RestfulApiService, 'getVersions' | 'getExternalReference'>,
  drawing: DbDrawing,
): Promise<ReferenceRow[]> {
  const tree = referencesIn(drawing).getExternalReferenceTreeData()
  const versions = new Map<string, Promise<VersionRecord[]>>()
  const names = new Map<string, Promise<string>>()
  const ask = <T>(known: Map<string, Promise<T>>, id: string, question: () => Promise<T>, otherwise: T): Promise<T> => {
    const asked = known.get(id) ?? question().catch(() => otherwise)
    known.set(id, asked)
    return asked
  }
  const complete = async (node: ReferenceNode): Promise<ReferenceRow> => {
    const { extractId, sourceDrawingId: source } = node
    const children = await Promise.all(node.children.map(complete))
    if (!source) {
      const asked = () => api.getExternalReference(extractId).then(({ referenceName }) => referenceName)
      return { ...node, name: node.name || (await ask(names, extractId, asked, '')), children }
    }
    const all = await ask(versions, source, () => api.getVersions(source), [])
    const newest = newestOf(all)?.versionDrawingId ?? source
    return {
      ...node,
      children,
      version: all.find(({ versionDrawingId }) => versionDrawingId === extractId),
      ...(newest !== extractId && { newer: newest }),
    }
  }
  return Promise.all(tree.map(complete))
}
