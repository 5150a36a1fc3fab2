import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getPatternLength, LINE_TYPE } from '#database/core/tables/lineTypes.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, dot, length, sub } from '#geometry/base/vec.ts'
import { type PreviewRecord, PreviewSet } from '../framework/previews/previewSet.ts'
import type { GuideLine } from './guides.ts'

/** A dash with its gap, in pixels. */
const DASH = 9
/** Farther than any screen reaches, in pixels. */
const BEYOND = 10_000

/** The guide lines that the pointer follows, dashed on the screen at every zoom. */
export class GuidePreview {
  private readonly previews: PreviewSet
  private shown: readonly GuideLine[] = []

  constructor(private readonly drawing: DbDrawing) {
    this.previews = new PreviewSet(drawing)
  }

  show(lines: readonly GuideLine[], snapPos: Point, scale: number): void {
    const style = { color: DEFAULT_COLOR.previewColor, lineWeight: 0, lineType: LINE_TYPE.dash, ...this.dashes(scale) }
    for (let i = 0; i < Math.max(lines.length, this.shown.length); i++)
      this.previews.setPreviewEntity(
        `guide${i}`,
        lines[i] && { ...style, ...shapeOf(lines[i], snapPos, BEYOND / scale) },
      )
    this.shown = lines
  }

  /** In steps of two, since every pattern is kept. */
  private dashes(scale: number) {
    const own = getPatternLength(
      LINE_TYPE.dash,
      this.drawing.getLineTypeMap(),
      this.drawing.systemVariable.lineFileType,
    )
    const all = this.drawing.systemVariable.ltscale || 1
    return { lineTypeScale: own ? 2 ** Math.round(Math.log2(DASH / scale / own / all)) : 1 }
  }

  hide(): void {
    if (!this.shown.length) return
    this.previews.clear()
    this.shown = []
  }
}

/** From its start past the pointer to the edge of the view. */
function shapeOf({ start, v, curve }: GuideLine, snapPos: Point, reach: number): PreviewRecord {
  if (curve) return curve.shown
  const way = dot(sub(snapPos, start), v) < 0 ? -1 : 1
  const end = along(snapPos, v, (way * reach) / length(v))
  return { typeName: ObjectNameEnum.Line, x1: start.x, y1: start.y, x2: end.x, y2: end.y }
}
