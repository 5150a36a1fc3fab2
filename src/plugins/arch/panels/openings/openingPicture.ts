/*
 * Draws small pictures of openings for the panels. An opening is turned into a preview entity at
 * the origin, cut loose from its wall, and set between two stubs of wall made of plain lines;
 * drawPreview makes the image of them. The line and opening helpers are also used on their own for
 * larger scenes.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import { type OpeningRecord, widthInWall } from '../../commands/openings/openingSettings.ts'
import { ArchType } from '../../shared/names.ts'

export const WHITE = '7'

export type PicturedOpening = OpeningRecord & { extractId?: string }

interface Size {
  width: number
  height: number
}

/** Lines through these points. */
export function linesThrough(drawing: DbDrawing, points: readonly (readonly [x: number, y: number])[]): DbEntity[] {
  const own = { parent_id: drawing.id, color: WHITE }
  // Leaving out the first point shifts the index by one, so points[i] is the point before the
  // current one. Four points give three lines; fewer than two give none.
  return points.slice(1).map(([x2, y2], i) => {
    const [x1, y1] = points[i]
    return drawing.createPreviewEntity(ObjectNameEnum.Line, { ...own, x1, y1, x2, y2 })
  })
}

/** Without its wall, its number and its place. */
export function shownOpening(drawing: DbDrawing, { customedProps, ...record }: PicturedOpening, y = 0): DbEntity {
  // Colour, parent, place and rotation follow the record and override its own. Wall, tag and
  // doorway parameters are emptied in the same way, whatever the record brings.
  return drawing.createPreviewEntity(ArchType.DOOR_WINDOW, {
    ...{ ...record, parent_id: drawing.id, color: WHITE, position: { x: 0, y }, rotate: 0 },
    customedProps: { ...customedProps, wallId: '', tag: '', doorwayParam: undefined },
  })
}

/** An opening between the ends of its wall. */
export function openingPicture(drawing: DbDrawing, record: PicturedOpening, thickness: number, size: Size): string {
  const { width = 0, specialDoor } = record.customedProps
  // Half the gap in the wall and half the wall's thickness, as everything is laid out around the
  // origin. The gap comes from widthInWall and may differ from the opening's width.
  const [end, half] = [widthInWall(specialDoor, width) / 2, thickness / 2]
  // Bay windows reach farther in front of their wall.
  const far = Math.max(end, width / 2) + Math.max(thickness, width / 6)
  // Each side gives three lines, along one face, across the end and back along the other face. The
  // far end stays open, as if the wall went on. If the gap is as wide as an opening of 1800 in a
  // wall of 200, the stubs run from 900 to 900 + 300 = 1200.
  const wall = [-1, 1].flatMap((side) =>
    linesThrough(drawing, [
      [side * far, half],
      [side * end, half],
      [side * end, -half],
      [side * far, -half],
    ]),
  )
  return drawPreview(drawing, [...wall, shownOpening(drawing, record)], size)
}
