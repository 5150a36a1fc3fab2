import type { FolderNode } from '#database/library/symbolLibrary.ts'
import { electricGroups, OTHER_DEVICES } from '#plugins/shared/makeDevice/majors.ts'

const BESIDE = [OTHER_DEVICES, '常用']

/** The folders of the device library: two groups, and behind them what belongs to neither. Others aren't shown. */
export function reBuildTree(folders: readonly FolderNode[]): FolderNode[] {
  const named = (names: readonly string[]) => names.flatMap((name) => folders.find(({ label }) => label === name) ?? [])
  const groups = Object.entries(electricGroups).map(([label, names]) => ({
    // Trees tell their nodes apart by it.
    id: label,
    label,
    isGroup: true,
    hasRequested: true,
    hasSubFolders: true,
    children: named(names),
    primitives: [],
  }))
  return [...groups, ...named(BESIDE)]
}

export const deviceLibrary = { folder: '设备库', order: reBuildTree }
