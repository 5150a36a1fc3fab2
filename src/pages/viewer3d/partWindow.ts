/*
 * Answers newWindowOpen by opening the present address with part set to the node's occId. Given a
 * part, it also reduces the model to that part after afterInitModel; if keepOnly reports no
 * success, the model stays whole.
 */
import { Group } from 'three'
import { leavesOf } from '#viewer3d/tools/structure/treeNodes.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'

/** Opens parts in windows of their own, and leaves only the given one in this window. */
export function showPart(view: FileView, part: string | null): void {
  view.events.on('newWindowOpen', ({ occId }) => {
    const address = new URL(location.href)
    address.searchParams.set('part', occId)
    window.open(address)
  })
  if (!part) return
  view.events.on('afterInitModel', () => {
    const { sceneView, structureStore } = view
    if (!structureStore.keepOnly(part)) return
    // Read after keepOnly, so that the tree is taken as that call left it; meshes outside it are
    // cleared.
    const kept = new Set(structureStore.getStructureTreeData.flatMap(leavesOf))
    const others = [...sceneView.meshDataMap].filter(([id]) => !kept.has(id))
    sceneView.clearStructure({ meshDataMap: new Map(others), topoMeshes: new Map(), group: new Group() })
    sceneView.showAll()
  })
}
