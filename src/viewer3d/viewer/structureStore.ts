import { EventManager } from '#common/events.ts'
import type { StructureNode } from '#common/protocol/models.ts'

/** An assembly or part as the tree shows it. */
export interface TreeNode {
  /** The part; what is placed again has more text behind a ";". */
  id: string
  /** Key of its record in the scene, and of this node. */
  occId: string
  name: string
  type: string
  /** Set where a part repeats one that is defined elsewhere. */
  refName?: string
  /** Whether it is shown. */
  checked: boolean
  hasTriData: boolean
  subShapes: TreeNode[]
}

const shown = new Set(['tCompound', 'tCompSolid', 'tSolid', 'tShell'])
const bodies = new Set(['tSolid', 'tShell'])

/** Assemblies and parts, without the faces and edges below them. */
export const formatTreeData = (nodes: readonly StructureNode[]): TreeNode[] =>
  nodes
    .filter(({ type }) => shown.has(type))
    .map((node) => ({
      id: node.refId === undefined ? node.id : `${node.refId};${node.id}`,
      occId: node.occId ?? node.id,
      name: node.name || node.refName || node.id,
      type: node.type,
      refName: node.refName,
      checked: true,
      hasTriData: Boolean(node.triangulations?.length || node.refId !== undefined),
      subShapes: bodies.has(node.type) ? [] : formatTreeData(node.subShapes ?? []),
    }))

/** The tree of the model. */
export class StructureStore {
  readonly changed = new EventManager()
  private roots: readonly StructureNode[] = []
  structureTreeData: TreeNode[] = []
  /** Tree nodes by the key of their part. */
  private nodes = new Map<string, TreeNode>()

  setTreeStructure(roots: readonly StructureNode[]): void {
    this.roots = roots
    this.structureTreeData = []
    this.nodes.clear()
    this.changed.dispatch()
  }

  /** Leaves one assembly or part, by the key of its node, and says whether it is there. */
  keepOnly(occId: string): boolean {
    const find = (nodes: readonly StructureNode[]): StructureNode | undefined => {
      for (const node of nodes) {
        const found = (node.occId ?? node.id) === occId ? node : find(node.subShapes ?? [])
        if (found) return found
      }
      return undefined
    }
    const node = find(this.roots)
    if (node) this.setTreeStructure([node])
    return Boolean(node)
  }

  /** Builds the tree when it isn't there yet; what was ticked stays ticked. */
  loadStructureTreeData(): TreeNode[] {
    if (this.structureTreeData.length || !this.roots.length) return this.structureTreeData
    this.structureTreeData = formatTreeData(this.roots)
    const note = (node: TreeNode) => {
      this.nodes.set(node.occId, node)
      node.subShapes.forEach(note)
    }
    this.structureTreeData.forEach(note)
    this.changed.dispatch()
    return this.structureTreeData
  }

  get getStructureTreeData(): TreeNode[] {
    return this.loadStructureTreeData()
  }

  get getTreeNodeMap(): ReadonlyMap<string, TreeNode> {
    this.loadStructureTreeData()
    return this.nodes
  }
}
