/*
 * Turns the server's records of projects, folders and drawings into one shape of node, and puts
 * lists of such nodes in order. The identifier alone settles the kind, and icon, project
 * identifier and leaf flag follow from that kind.
 */
import { isDrawingId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { Resource } from '#common/protocol/projects.ts'

export type ResourceKind = 'project' | 'folder' | 'file'

/** A project, folder or drawing as the lists show it. */
export interface ResourceNode {
  id: string
  type: ResourceKind
  icon: string
  name: string
  createdAt: string
  updatedAt: string
  owner: string
  projectId: string
  parentId?: string
  parentName?: string
  projectName?: string
  /** Can't be chosen. */
  disabled: boolean
  isLeaf: boolean
  thumbnailPath?: string
}

export function parseTypeById(id: string): ResourceKind {
  // Whatever is neither a project nor a drawing counts as a folder, a malformed identifier
  // included.
  if (id.startsWith(`${TypeEnum.project}:`)) return 'project'
  return isDrawingId(id) ? 'file' : 'folder'
}

const icons: Readonly<Record<ResourceKind, string>> = { project: 'ProjectBuild', folder: 'refFolder', file: 'drawing' }

export function formatDataToTreeNode(record: Resource, parent?: ResourceNode, project?: ResourceNode): ResourceNode {
  const type = parseTypeById(record.id)
  return {
    id: record.id,
    type,
    icon: icons[type],
    name: record.name,
    createdAt: record.createAt,
    updatedAt: record.lastUpdate,
    owner: record.owner,
    projectId: type === 'project' ? record.id : record.projectId,
    parentId: record.parentId,
    parentName: parent?.name,
    ...(type === 'file' && { projectName: project?.name ?? '' }),
    disabled: false,
    isLeaf: type === 'file',
    thumbnailPath: record.thumbnailPath,
  }
}

export const sortings = ['Name_Asc', 'Name_Desc', 'UTime_Desc', 'UTime_Asc', 'CTime_Desc', 'CTime_Asc'] as const
export type Sorting = (typeof sortings)[number]

/**
 * An empty or unreadable time parses to NaN, which no comparison can order. As 0 it stands with
 * 1970.
 */
const timeOf = (time: string) => Date.parse(time) || 0

export function sortList(sortBy: Sorting, list: readonly ResourceNode[]): ResourceNode[] {
  const [kind, order] = sortBy.split('_')
  const compare = (a: ResourceNode, b: ResourceNode): number => {
    // Digits compare as numbers, so "Plan 2" comes before "Plan 10".
    if (kind === 'Name') return a.name.localeCompare(b.name, undefined, { numeric: true })
    return kind === 'CTime' ? timeOf(a.createdAt) - timeOf(b.createdAt) : timeOf(a.updatedAt) - timeOf(b.updatedAt)
  }
  // Sorting works in place, so a copy keeps the caller's read-only list as it was.
  const sorted = [...list].sort(compare)
  // Reversing also turns round nodes that compare as equal.
  return order === 'Asc' ? sorted : sorted.reverse()
}
