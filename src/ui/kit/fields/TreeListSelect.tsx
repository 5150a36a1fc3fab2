/*
 * Wraps the tree select so that `useOpenList` overrides its opening, closing and keys.
 */
import { TreeSelect, type TreeSelectProps } from 'antd'
import { useOpenList } from './openList.ts'

/** Folders to choose from. */
export function TreeListSelect<V>(props: TreeSelectProps<V>) {
  return <TreeSelect<V> {...props} {...useOpenList(props)} />
}
