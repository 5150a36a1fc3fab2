import type { FolderNode } from '#database/library/symbolLibrary.ts'

/** Folders as the electrical trade divides them, in its order. */
const GROUPS = {
  强电系统: ['灯具', '应急灯具', '开关', '插座', '动力', '箱柜'],
  弱电系统: ['消防', '广播', '电话', '通信', '安防', '电视', '楼控'],
}
const BESIDE = ['其他', '常用']

/** The folders of the device library: two groups, and behind them what belongs to neither. Others aren't shown. */
export function reBuildTree(folders: readonly FolderNode[]): FolderNode[] {
  const named = (names: readonly string[]) => names.flatMap((name) => folders.find(({ label }) => label === name) ?? [])
  const groups = Object.entries(GROUPS).map(([label, names]) => ({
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
