import type { LibraryFolder } from '#common/protocol/library.ts'

/** A symbol as panels show it. */
export interface PreviewItem {
  id: string
  description?: string
  /** What its maker says about it besides. */
  remark?: string
  /** A picture as the address of an image, drawn when it is first looked at. */
  readonly preview: string
  /** The folder that it lies in. */
  parent?: string
}

/** A folder of the library. The panel that asked for it holds and fills it. */
export interface FolderNode {
  id: string
  label: string
  /** Whether its contents were asked for. */
  hasRequested: boolean
  children: FolderNode[]
  primitives: PreviewItem[]
  hasSubFolders?: boolean
  lastModified?: string
  /** Only puts folders together: the server doesn't know it. */
  isGroup?: boolean
}

/** Stands in a folder until its own folders are known, so that trees show it as one that opens. */
export const nullItem: FolderNode = Object.freeze({
  id: '',
  label: '',
  hasRequested: true,
  children: Object.freeze([]) as never,
  primitives: Object.freeze([]) as never,
})

export const folderNode = (
  { id, name, hasSubFolders, lastModified }: LibraryFolder,
  opens = hasSubFolders,
): FolderNode => ({
  id,
  label: name,
  hasRequested: false,
  children: opens ? [nullItem] : [],
  primitives: [],
  hasSubFolders,
  lastModified,
})

type Nodes = readonly FolderNode[]

function findNode(nodes: Nodes, fits: (node: FolderNode) => boolean): FolderNode | undefined {
  for (const node of nodes) {
    const found = fits(node) ? node : findNode(node.children, fits)
    if (found) return found
  }
  return undefined
}

export const deepFindNode = (nodes: Nodes, id: string) => findNode(nodes, (node) => node.id === id)
export const deepFindNodeByName = (nodes: Nodes, name: string) => findNode(nodes, ({ label }) => label === name)
export const findNodeByLabel = (nodes: Nodes | undefined, label: string) => deepFindNodeByName(nodes ?? [], label)
/** Whether the folder of that name is in one of the given ones, or one of them. */
export const isTargetFolderSon = (nodes: Nodes | undefined, label: string) =>
  findNodeByLabel(nodes, label) !== undefined

/** A folder without its contents. All folders of one level are looked at before those inside them. */
export function findFolderById(folders: Nodes, id: string): FolderNode | undefined {
  const found = folders.find((folder) => folder.id === id)
  if (found) return { id, label: found.label, children: [], primitives: [], hasRequested: false }
  for (const { children } of folders) {
    const inside = children.length ? findFolderById(children, id) : undefined
    if (inside) return inside
  }
  return undefined
}
