/*
 * Draws entities as a PNG for a workbook and chooses which of them a picture of the whole drawing
 * shows. `getPreview` lays the printed entities out on a single page and paints it on a canvas.
 * `frameContents` looks for the frame among the longest lines and keeps what lies inside; whenever
 * that fails it falls back to all entities that still exist.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { editorAddress } from '#common/protocol/endpoints.ts'
import type { PictureRecord } from '#common/protocol/extraction.ts'
import { isPrinted } from '#commands/print/content.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLine } from '#database/entities/line/line.ts'
import {
  bboxContain,
  bboxToRect,
  boxesMeet,
  expandBbox,
  getBboxFromPoints,
  mergeBboxArray,
} from '#geometry/base/bboxMath.ts'
import { distance } from '#geometry/base/vec.ts'
import { paintOnCanvas } from '#render/pdf/canvasSurface.ts'
import { layOut } from '#render/pdf/makePdf.ts'

const SIZE = { width: 700, height: 400 }
const PIXELS_PER_MM = 4
/** Workbooks are printed, too. */
const SHARPNESS = 2
/** On white paper this is black. */
const BLACK = '7'

/** The entities in black on white; nothing when there are none. */
export async function getPreview(
  drawing: DbDrawing,
  entities: readonly DbEntity[],
  size = SIZE,
): Promise<PictureRecord | null> {
  // The filter makes a new array, so sorting leaves the caller's list as it was.
  const copies = entities.filter((entity) => isPrinted(entity)).sort((a, b) => a.order - b.order)
  // Unbounded entities are still drawn, but they have no say in how large the region is.
  const bounded = copies.filter((entity) => !entity.isUnbounded)
  if (!bounded.length) return null
  const box = mergeBboxArray(bounded.map((entity) => entity.bbox()))
  // One percent of the longer side: a box of 200 by 50 gets 2 all round. The 1e-3 keeps the region
  // from being empty when the box is a single point.
  const margin = Math.max(box.maxX - box.minX, box.maxY - box.minY, 1e-3) / 100
  const [page] = await layOut([
    {
      copies,
      region: bboxToRect(expandBbox(box, margin)),
      paper: { width: size.width / PIXELS_PER_MM, height: size.height / PIXELS_PER_MM, isCentered: true },
      // Filled areas would hide what is written on them.
      restyle: ({ typeName }) =>
        typeName === ObjectNameEnum.Hatch ? undefined : (style) => ({ ...style, color: BLACK }),
    },
  ])
  const canvas = document.createElement('canvas')
  // Painted at 1400 by 800 by default, while the record still gives 700 by 400 as its size.
  await paintOnCanvas(canvas, page, { width: size.width * SHARPNESS, height: size.height * SHARPNESS })
  const hyperlink = new URL(editorAddress(drawing.id ?? ''), location.origin).href
  return { base64: canvas.toDataURL('image/png'), ...size, hyperlink }
}

const FRAME_LINES = 15
const FRAME_GAP = 5

/** What the frame of a drawing holds; everything when there is none that can be told. */
export function frameContents(entities: readonly DbEntity[]): DbEntity[] {
  const all = entities.filter((entity) => !entity.isDestroyed())
  // Longest first; among lines of equal length, the one whose first end is higher.
  const lines = all
    .filter((entity): entity is DbLine => entity.typeName === ObjectNameEnum.Line)
    .map((line) => {
      const { x1, y1, x2, y2 } = line.attrs
      const ends = [
        { x: x1, y: y1 },
        { x: x2, y: y2 },
      ]
      return { ends, length: distance(ends[0], ends[1]), box: getBboxFromPoints(ends) }
    })
    .sort((a, b) => (Math.abs(a.length - b.length) > 1e-6 ? b.length - a.length : b.ends[0].y - a.ends[0].y))
  if (lines.length < FRAME_LINES) return all
  const [outer, , ...others] = lines.slice(0, FRAME_LINES)
  // Sides that meet the longest line belong to the same outer frame, so the longest line clear of
  // it is taken for a side of the inner one.
  const [inner, ...rest] = others.filter(({ box }) => !boxesMeet(box, outer.box))
  if (!inner) return all
  const corners = rest
    .slice(0, 3)
    .filter(({ box }) => boxesMeet(box, inner.box))
    .flatMap(({ ends }) => ends)
  // Two sides must meet the inner line, and their four ends are its corners. With a frame from
  // (10, 10) to (410, 287), the 400 long line meets both sides of 277 but not its opposite.
  if (corners.length !== 4) return all
  // A negative margin shrinks the box, here to 15 to 405 across, so that the frame's own lines
  // fall outside.
  const box = expandBbox(getBboxFromPoints(corners), -FRAME_GAP)
  const held = all.filter((entity) => !entity.isUnbounded && bboxContain(box, entity.bbox()))
  return held.length ? held : all
}
