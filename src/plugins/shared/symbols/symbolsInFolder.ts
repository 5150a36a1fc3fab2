import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import {
  type FolderNode,
  getPrimitiveWithPreview,
  getRootFolder,
  getSubFolder,
  type Major,
  type PreviewItem,
  SymbolSourceType,
} from '#database/library/symbolLibrary.ts'

/** A folder of a discipline's library with those inside it, by the names that lead to it. */
export async function folderAt(major: Major, ...path: string[]): Promise<FolderNode | undefined> {
  let inside: readonly FolderNode[] = await getRootFolder(SymbolSourceType.system, major)
  let folder: FolderNode | undefined
  for (const name of path) {
    folder = inside.find(({ label }) => label === name)
    if (!folder) return undefined
    inside = folder.hasSubFolders ? (await getSubFolder(folder, major)).children : []
  }
  return folder
}

/** The symbols in a folder of a discipline's library. A folder that isn't there has none. */
export async function symbolsInFolder(major: Major, drawing: DbDrawing, ...path: string[]): Promise<PreviewItem[]> {
  const folder = await folderAt(major, ...path)
  return folder ? getPrimitiveWithPreview(folder.id, major, drawing) : []
}
