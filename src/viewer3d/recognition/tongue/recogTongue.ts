/*
 * Turns a list of solids into the lettered dimensions and the views of one tongue. The tab is
 * measured first, since its hole centre and faces are the input for everything else. After that
 * the bridge type goes its own way, while the other two share the search for the base and only the
 * bent one has its bends measured. Letters that don't apply to a type are 0 or an empty list, so
 * each result has the same set.
 */
import type { TSolid } from '../../brep/model/shapes.ts'
import type { TongueRecord } from '../shared/results.ts'
import { recognitionBase } from './base.ts'
import { recognitionBentDimension } from './bends.ts'
import { recognitionBridgeTongue } from './bridge.ts'
import { insertNormal, recognitionInsertTab } from './insertTab.ts'
import { getAx2Map, getBentTongueFrontViewAxis, getVerticalInsetView } from './views.ts'

export type TongueType = 'TTongue' | 'BridgeTongue' | 'StereoscopicBentTongue'

export interface Tongue extends TongueRecord {
  /** Model identifiers of the edges by which the bends were measured. */
  highLight: string[]
}

/** Measures the largest of the solids, which are sorted by size; nothing when it has no tab with a hole. */
export function recogTongue(solids: TSolid[], type: TongueType = 'StereoscopicBentTongue'): Tongue | undefined {
  // Sorts the caller's own array in place. An empty list leaves the solid undefined, which ends in
  // the early return below.
  const [solid] = solids.sort((a, b) => b.getSize() - a.getSize())
  const tab = solid && recognitionInsertTab(solid)
  if (!tab) return undefined
  const { A, B, C, F, G } = tab
  const verticalInset = getVerticalInsetView(tab, insertNormal(solid, tab))
  const solidIds = [solid.index()]
  if (type === 'BridgeTongue') {
    const { D, E, H, I, frontViewAxis } = recognitionBridgeTongue(solid, tab)
    return {
      dimensions: { A, B, C, D, E, F, G, H, I, K: 0, L: 0, M: [] },
      highLight: [],
      ax2Map: getAx2Map(type, verticalInset, frontViewAxis),
      solidIds,
    }
  }
  const { length, width, baseViewAxis } = recognitionBase(solid, C, tab.holeCenter, tab.insertingSurfaceIds)
  const bends = type === 'StereoscopicBentTongue' ? recognitionBentDimension(solid, tab) : undefined
  const front = type === 'TTongue' ? verticalInset : baseViewAxis && getBentTongueFrontViewAxis(baseViewAxis)
  return {
    dimensions: {
      ...{ A, B, C, D: 0, E: 0, F, G, H: length, I: width },
      K: bends?.M_bendUnfoldLength ?? 0,
      L: bends?.N_BendTimes ?? 0,
      M: bends?.O_BendAngle ?? [],
    },
    highLight: bends?.highLight ?? [],
    ax2Map: getAx2Map(type, verticalInset, front, baseViewAxis),
    solidIds,
  }
}
