/*
 * Draws a dashed grey rectangle around the bounding box of each picked group, as previews rather
 * than stored entities. The frames are built anew whenever the selection changes or a commit
 * completes, so they keep up with moved or edited members.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbGroup } from '#database/core/tables/group.ts'
import { GroupSnapDisplayMode } from '#database/core/drawing/selectSet.ts'
import { bboxToPoints } from '#geometry/base/bboxMath.ts'
import { type PreviewRecord, PreviewSet } from '../framework/previews/previewSet.ts'

const frameOf = (group: DbGroup): PreviewRecord => {
  const frame = { typeName: ObjectNameEnum.Polygon, points: bboxToPoints(group.bbox()), closed: true }
  return { ...frame, color: DEFAULT_COLOR.grey, lineType: 'DASHED', lineWeight: 0 }
}

/** Frames the picked groups as long as the user wants to see their borders. Returns what ends it. */
export function showGroupBorders(drawing: DbDrawing): () => void {
  const { selectSet, events } = drawing
  const previews = new PreviewSet(drawing)
  const show = () => {
    const isWanted = selectSet.groupSnapDisplayMode === GroupSnapDisplayMode.CenterSnapAndBorder
    const groups = isWanted ? ([...selectSet.groups] as DbGroup[]) : []
    previews.setPreviewEntities('borders', groups.map(frameOf))
  }
  // The display mode has no listener here: GroupBorderCmd empties and refills the selection around
  // its change, which runs show again. An unwanted border then yields an empty list that replaces
  // the old frames.
  const ends = [selectSet.onChange.addEventListener(show), events.onCompleteCommit.addEventListener(show)]
  return () => {
    for (const end of ends) end()
    previews.clear()
  }
}
