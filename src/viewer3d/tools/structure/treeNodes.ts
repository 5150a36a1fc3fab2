import type { TreeNode } from '../../viewer/structureStore.ts'

type Node = Pick<TreeNode, 'occId'> & { subShapes: readonly Node[] }

/** The parts under a node, each once; a node without any is one itself. */
export function leavesOf(node: Node): string[] {
  const found = new Set<string>()
  const visit = ({ occId, subShapes }: Node) => {
    if (!subShapes.length) found.add(occId)
    for (const sub of subShapes) visit(sub)
  }
  visit(node)
  return [...found]
}

/** Depth first. */
export function getDataOfTreeData<N extends { occId: string; subShapes: readonly N[] }>(
  treeData: readonly N[],
  nodeId: string,
): N | undefined {
  for (const node of treeData) {
    const found = node.occId === nodeId ? node : getDataOfTreeData(node.subShapes, nodeId)
    if (found) return found
  }
  return undefined
}
