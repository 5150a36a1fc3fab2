/*
 * Gathers the figures of the whole model: extents, parts, triangles and, once measures are loaded,
 * volume, outline and holes. `getAttr` counts at once but hands out the box and the measured
 * figures as functions, so that this work is done on demand. `prepare` asks for missing measures
 * by an event; `getBasicInfo` is absent from the attributes until a later `getAttr` finds them
 * loaded.
 */
import { Box3 } from 'three'
import { BaseJig } from '../../viewer/frame/baseJig.ts'
import { type HoleRecord, holesOf } from './holes.ts'

export interface BasicInfo {
  totalVolume: number
  outerGirth: number
  holesInfo: HoleRecord[]
}

export interface InfoAttr {
  getBox(): Box3
  /** There when the model has measures. */
  getBasicInfo?: () => BasicInfo
  partCount: number
  uniqueCount: number
  triangleCount: number
}

/** What can be said of the whole model. */
export class InfoJig extends BaseJig {
  override getAttr(): InfoAttr {
    const { sceneView, structureStore } = this.view
    const parts = [...sceneView.meshDataMap.values()].filter(({ mergedMeshes }) => mergedMeshes.length)
    // Parts of the same name count as one kind; a part without a tree node goes by its id.
    const names = parts.map(({ id }) => structureStore.getTreeNodeMap.get(id)?.name ?? id)
    let triangleCount = 0
    // Three corners make a triangle: 36 indices give 12. Without an index the positions themselves
    // are counted.
    for (const { mergedMeshes } of parts)
      for (const { geometry } of mergedMeshes)
        triangleCount += (geometry.index?.count ?? geometry.getAttribute('position').count) / 3
    return {
      // A new box is empty, so the first union yields just the first part's box.
      getBox: () => parts.reduce((box, part) => box.union(part.boxAtRest), new Box3()),
      getBasicInfo: sceneView.measureDataLoaded ? () => this.getBasicInfo() : undefined,
      partCount: parts.length,
      uniqueCount: new Set(names).size,
      triangleCount,
    }
  }

  override prepare(): void {
    // Those of large models are fetched when somebody wants them.
    if (!this.sceneView.measureDataLoaded) this.view.events.emit('loadMeasureData')
  }

  private getBasicInfo(): BasicInfo {
    const { measureDataMap } = this.sceneView
    let [totalVolume, outerGirth] = [0, 0]
    // Volumes add up, while of the outlines the largest counts; a missing value is taken as 0.
    for (const { volume, outerGirth: girth = 0 } of measureDataMap.values()) {
      totalVolume += volume ?? 0
      outerGirth = Math.max(outerGirth, girth)
    }
    return { totalVolume, outerGirth, holesInfo: holesOf(this.sceneView) }
  }
}
