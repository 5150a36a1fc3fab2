/*
 * Sets two compared models side by side in tables and lights up the holes behind a row.
 * `getTableInfo` asks the store for the figures, gathers the holes of both sides from the scene
 * and joins them in a map. `updateAttr` looks up a row's title in that map, so no hole can light
 * up before the tables have been fetched. The ids of what is lit are kept, so that the next row,
 * clearing or destroying can put them out.
 */
import { highLightColor } from '../../model/colors.ts'
import { BaseJig, type JigAttr } from '../../viewer/frame/baseJig.ts'
import type { CompareSide } from '../../viewer/host.ts'
import {
  type CombinedHole,
  combineHoles,
  getAttrInfo,
  getBasicInfo,
  getFeatureInfo,
  type InfoRow,
} from './compareInfo.ts'
import { holesOf } from './holes.ts'

export interface CompareTables {
  lFileName: string
  rFileName: string
  attrTableInfo: InfoRow[]
  basicTableInfo: InfoRow[]
  featureTableInfo: InfoRow[]
}

const fileName = ({ filename, type }: CompareSide) => (type ? `${filename}.${type}` : filename)

/** Two models side by side in numbers. */
export class CompareInfoJig extends BaseJig {
  private combinedHoles = new Map<string, CombinedHole>()
  private lit: string[] = []

  override getAttr() {
    return { getTableInfo: () => this.getTableInfo(), combinedHoles: this.combinedHoles }
  }

  async getTableInfo(): Promise<CompareTables> {
    const { host, sceneView, viewerStore } = this.view
    const answer = await viewerStore.getCompareListApi?.()
    // Without an answer the tables are empty but complete, and the holes found earlier stay as
    // they are.
    if (!answer) return { lFileName: '', rFileName: '', attrTableInfo: [], basicTableInfo: [], featureTableInfo: [] }
    const { boxInfo, lSolidInfo, rSolidInfo } = answer
    const { left, right } = host.compare?.sides ?? {}
    // Parts under `same` and `diff` both count, as the rows are about whole models; a side that
    // isn't there has no holes.
    const [first, second] = [left, right].map((side) => (side ? holesOf(sceneView, [...side.same, ...side.diff]) : []))
    this.combinedHoles = combineHoles(first, second)
    return {
      lFileName: fileName(lSolidInfo),
      rFileName: fileName(rSolidInfo),
      attrTableInfo: getAttrInfo(lSolidInfo.information, rSolidInfo.information),
      basicTableInfo: getBasicInfo(boxInfo.leftBox, boxInfo.rightBox),
      featureTableInfo: getFeatureInfo(this.combinedHoles),
    }
  }

  /** Lights up the holes of a row; those of the last one go out first. */
  override updateAttr({ operationId, newItem }: JigAttr): void {
    if (operationId !== 'highlightFeatures') return
    this.putOut()
    // A title that isn't in the map lights up nothing, though the last row has gone out by then.
    this.lit = [...(this.combinedHoles.get(newItem?.title)?.faceIds ?? [])]
    for (const id of this.lit) {
      const mesh = this.sceneView.findMesh(id)
      if (mesh) this.sceneView.highLight(mesh, highLightColor.hover)
    }
  }

  private putOut(): void {
    for (const id of this.lit) {
      // Looked up anew by id, so a face that is no longer in the scene is skipped.
      const mesh = this.sceneView.findMesh(id)
      if (mesh) this.sceneView.removeHighLight(mesh)
    }
    this.lit = []
  }

  override clearJig(): void {
    this.putOut()
  }

  override destroyJig(): void {
    this.putOut()
  }
}
