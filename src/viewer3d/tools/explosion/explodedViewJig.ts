import { Box3, Vector3 } from 'three'
import { SOLID_TYPE } from '../../model/kinds.ts'
import { RoomForModel } from '../../viewer/camera/roomForModel.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import type { TreeNode } from '../../viewer/structureStore.ts'
import { pointFacing } from '../handle/ray.ts'
import { leavesOf } from '../structure/treeNodes.ts'

export interface ExplodedAttr {
  /** 0: each part by itself; 1: the assemblies of a level as one. */
  mode: 0 | 1
  /** 0 away from the middle, 1 along x, 2 along y, 3 along z. */
  dir: 0 | 1 | 2 | 3
  /** Of the tree; 1 is what the model consists of. */
  level: number
  intensity: number
}

/** How far something moves, for an intensity of 1. */
interface ExplosiveItem {
  boxCenter: Vector3
  distance: number
  /** Unit vector, or nothing for what stays. */
  v: Vector3
}

const SHARE = 0.3

interface Drag {
  id: string
  from: Vector3
  offset: Vector3
}

/** Pulls an assembly apart. Everything is reckoned from where the parts were loaded, so it goes together exactly. */
export class ExplodedViewJig extends BaseJig {
  override dlgAttr: ExplodedAttr = { mode: 0, dir: 0, level: 1, intensity: 0 }
  private readonly explodedCenter = new Vector3()
  /** By the keys of the parts. */
  private explosiveItemInfoMap = new Map<string, ExplosiveItem>()
  private drag?: Drag
  private readonly room = new RoomForModel(this.sceneView)

  override takePointer(): void {
    this.selectJig.selectType = [SOLID_TYPE]
  }

  override prepare(): void {
    this.updateItems()
    this.explode(this.dlgAttr.intensity)
  }

  override updateAttr(attr: Partial<ExplodedAttr>): void {
    super.updateAttr(attr)
    if (attr.mode !== undefined || attr.dir !== undefined || attr.level !== undefined) this.updateItems()
    this.explode(this.dlgAttr.intensity)
  }

  /** Where something was when it was loaded. */
  private loadedBox(ids: readonly string[]): Box3 {
    const box = new Box3()
    for (const id of ids) {
      const part = this.sceneView.meshDataMap.get(id)
      if (part) box.union(part.boxAtRest)
    }
    return box
  }

  private updateItems(): void {
    const all = [...this.sceneView.meshDataMap.keys()]
    this.loadedBox(all).getCenter(this.explodedCenter)
    this.explosiveItemInfoMap = new Map()
    const { mode, dir, level } = this.dlgAttr
    const groups = mode === 1 ? this.groupsOf(level) : []
    const grouped = new Set(groups.flat())
    for (const ids of [...groups, ...all.filter((id) => !grouped.has(id)).map((id) => [id])]) {
      const box = this.loadedBox(ids)
      if (box.isEmpty()) continue
      const boxCenter = box.getCenter(new Vector3())
      const way = mode === 1 ? dir : 0
      const item = {
        boxCenter,
        distance: this.getItemDistance(way, boxCenter),
        v: this.getItemExplodeDir(way, boxCenter),
      }
      for (const id of ids) this.explosiveItemInfoMap.set(id, item)
    }
  }

  /** The parts of each assembly of a level; what ends above it stands for itself. */
  private groupsOf(level: number): string[][] {
    const at = (nodes: readonly TreeNode[], left: number): string[][] =>
      nodes.flatMap((node) => (left > 0 && node.subShapes.length ? at(node.subShapes, left - 1) : [leavesOf(node)]))
    return at(this.view.structureStore.getStructureTreeData, level)
  }

  getItemExplodeDir(dir: number, boxCenter: Vector3): Vector3 {
    const { x, y, z } = boxCenter.clone().sub(this.explodedCenter).normalize()
    const ways = [new Vector3(x, y, z), new Vector3(x, 0, 0), new Vector3(0, y, 0), new Vector3(0, 0, z)]
    return (ways[dir] ?? ways[0]).normalize()
  }

  getItemDistance(dir: number, boxCenter: Vector3): number {
    const { x, y, z } = boxCenter.clone().sub(this.explodedCenter)
    return [Math.hypot(x, y, z), Math.abs(x), Math.abs(y), Math.abs(z)][dir] ?? 0
  }

  /** Parts that were dragged come along: they go where the others expect them. */
  explode(intensity: number): void {
    this.room.keep(() => {
      for (const id of this.sceneView.meshDataMap.keys()) {
        const { v, distance } = this.explosiveItemInfoMap.get(id) ?? {}
        const way = v && distance && intensity ? v.clone().multiplyScalar(distance * SHARE * intensity) : undefined
        this.sceneView.setOffsetFromLoaded(id, way)
      }
    })
  }

  override _onMouseDown(event: PointerEvent): void {
    if (event.button !== 0) return
    const { intersectObj } = this.selectJig.getIntersect(event)
    const part = this.sceneView.meshDataMap.get(intersectObj?.solidId ?? '')
    this.selectJig.removeSelectSet()
    if (!part || !intersectObj?.point) return
    this.drag = { id: part.id, from: intersectObj.point.clone(), offset: part.offset.clone() }
    this.sceneView.canvas?.setPointerCapture(event.pointerId)
  }

  override _onMouseMove(event: PointerEvent): void {
    const { drag } = this
    // Released where nobody heard of it.
    if (!event.buttons) this.drag = undefined
    else if (drag) {
      const way = pointFacing(this.view, event, drag.from).sub(drag.from)
      this.sceneView.setOffsetFromLoaded(drag.id, way.add(drag.offset))
    }
  }

  override _onMouseUp(): void {
    this.drag = undefined
  }

  /** The model is whole while the panel is closed. */
  override clearJig(): void {
    this.drag = undefined
    this.selectJig.removeHover()
    this.explode(0)
  }

  override destroyJig(): void {
    this.clearJig()
  }
}
