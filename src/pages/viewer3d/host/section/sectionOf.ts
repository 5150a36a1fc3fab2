/*
 * Cuts the parts in sight with one plane and returns the result as a structure with one entry for
 * each part that was met. All parts are drawn on the same Sheet; cutPart finds the regions, and
 * describeCut measures them with the records of the faces that were cut.
 */
import { Matrix4, type Plane } from 'three'
import type { StructureNode } from '#common/protocol/models.ts'
import type { ColorIndex } from '#viewer3d/model/meshData.ts'
import { placeMeasure } from '#viewer3d/viewer/loading/placeMeasure.ts'
import type { SceneView } from '#viewer3d/viewer/sceneView.ts'
import { describeCut } from './describeCut.ts'
import { cutPart } from './outlines.ts'
import { Sheet } from './sheet.ts'

/** What a plane cuts through the parts that are shown, where they stand now. */
export function sectionOf(view: SceneView, plane: Plane): { structure?: StructureNode; hasGaps?: boolean } {
  const sheet = new Sheet(plane)
  let hasGaps = false
  const subShapes = [...view.meshDataMap.values()].flatMap((part) => {
    if (!part.visible || !part.alpha || part.box.isEmpty() || !plane.intersectsBox(part.box)) return []
    const { regions, ...cut } = cutPart(part, sheet)
    hasGaps ||= cut.hasGaps
    if (!regions.length) return []
    // Undoes the part's matrix and then applies its place, which carries a record to where the
    // part stands now.
    const way = new Matrix4().copy(part.matrix).invert().premultiply(part.place)
    const recordOf = ({ id }: ColorIndex) => {
      const record = view.measureDataMap.get(id)
      return record && placeMeasure(record, way)
    }
    return [describeCut(`section-${part.id}`, regions, sheet, recordOf)]
  })
  return subShapes.length ? { structure: { id: 'section', type: 'tCompound', subShapes }, hasGaps } : { hasGaps }
}
