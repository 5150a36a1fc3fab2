/*
 * Measures the length of a straight distance or of a path while it is being drawn, and labels it
 * in the drawing. Each update passes the segment under the pointer through showItems, which
 * remembers it for showLabels. Once finish has handed the rows to the measurement,
 * isExternalUIActive is set, and showLabels switches from that one segment to the labels of the
 * result. From then on labels are made again when the size of a pixel in the drawing changes, as
 * it does on zooming.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { readDevice } from '#common/page/device.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { normalizeDegrees, toDegree } from '#geometry/base/angle.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { closingItem } from '#geometry/polyline/items.ts'
import { itemLength, itemPointAt } from '#geometry/polyline/segments.ts'
import type { Keyword } from '../framework/input/vocabulary.ts'
import { pixelsInDrawing } from '../framework/pixels.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import type { InfoRow } from './displayInfo.ts'
import { Measurement } from './measurement.ts'
import { MeasurePathJig } from './measurePathJig.ts'

const LABELS = 'labels'
/** More would cover the drawing. */
const MOST_LABELS = 30

/** From point to point, or along a path of lines and arcs. */
export class DistanceJig extends MeasurePathJig {
  protected readonly measurement = new Measurement(this, 'distance')
  isMultiple = readDevice().isPad
  private current?: PolylineItem
  private labelledAt?: number

  protected ownKeywords(): Keyword[] {
    if (this.isMultiple) return []
    // Once multiple is set, ownKeywords returns nothing, so the choice is not offered a second
    // time.
    const handle = () => {
      this.isMultiple = true
      this.resetStage()
    }
    return [{ intlId: 'cmd.measure.multiple', abbreviation: 'M', handle }]
  }

  /** Two points are enough, unless a path was asked for. */
  override onStartStage(stage: number, repeat?: boolean): void {
    // With one segment in dataArray a plain distance is complete, so the stage that would ask for
    // the next point shows the result instead.
    if (!this.isMultiple && this.data.dataArray.length) this.finish()
    else super.onStartStage(stage, repeat)
  }

  protected onEnterAtStart(): void {
    if (this.attrs.subType) this.finish()
    else this.cancel()
  }

  protected finish(): void {
    const { dataArray, closed } = this.data
    const closing = closingItem(closed, dataArray)
    // The closing segment has to be in dataArray before the sum, or a closed path would be short
    // by its last side.
    if (closing) dataArray.push(closing)
    // Called without a segment, this clears current, so the preview keeps just what is measured.
    this.showItems()
    const total = dataArray.reduce((sum, item) => sum + itemLength(item), 0)
    // A total of zero gives no rows, and report then opens no panel.
    const rows = total ? [this.measurement.length('length', 'word.distance', total), ...this.partRows()] : []
    this.measurement.showResult(rows)
    // Has to follow showResult, which sets the flag that sends showLabels to the labels of the
    // result.
    this.showLabels()
  }

  /** One straight distance also has its parts along the axes, and a direction. */
  private partRows(): InfoRow[] {
    const { dataArray } = this.data
    const [item] = dataArray
    if (dataArray.length !== 1 || item.type !== 'line') return []
    const { coordinate } = this.view
    // The parts follow the axes of the user's coordinate system, so both ends are converted first.
    // From (10, 10) to (40, 50), dx is 30, dy is 40 and the direction about 53.13°, beside a
    // distance of 50. The signs of dx and dy are kept.
    const [start, end] = [item.startPoint, item.endPoint].map((point) => coordinate.applyToPoint(point, 'UCS'))
    const [dx, dy] = [end.x - start.x, end.y - start.y]
    const direction = this.drawing.getAngleUnitStr(normalizeDegrees(toDegree(Math.atan2(dy, dx))), true)
    return [
      this.measurement.length('dx', 'noun.measure.alongX', dx),
      this.measurement.length('dy', 'noun.measure.alongY', dy),
      this.measurement.row('direction', 'word.direction', direction),
    ]
  }

  override showItems(next?: PolylineItem): void {
    this.current = next
    super.showItems(next)
  }

  protected override showLabels(): void {
    const { measurement, current, view, drawing } = this
    if (!measurement.isExternalUIActive) {
      // The length of a straight one stands at the cursor anyway.
      const text = current?.type === 'arc' ? drawing.getLinearUnitStr(itemLength(current)) : ''
      this.setPreviewEntity('label', text && current ? measurement.label(text, itemPointAt(current, 0.5)) : undefined)
      return
    }
    const pixel = pixelsInDrawing(view, 1)
    // Updates also come when the pointer just moves; at an unchanged zoom the labels would come
    // out the same.
    if (pixel === this.labelledAt) return
    this.labelledAt = pixel
    // Takes away the label of the segment that was being drawn.
    this.setPreviewEntity('label')
    this.setPreviewEntities(LABELS, this.resultLabels())
  }

  private resultLabels(): PreviewRecord[] {
    const { measurement, view, drawing } = this
    const { dataArray } = this.data
    const label = (item: PolylineItem) =>
      measurement.label(drawing.getLinearUnitStr(itemLength(item)), itemPointAt(item, 0.5), [
        item.startPoint,
        item.endPoint,
      ])
    const [item] = dataArray
    if (dataArray.length !== 1 || item.type !== 'line') return dataArray.slice(0, MOST_LABELS).map(label)
    const { startPoint, endPoint } = item
    const [start, end] = [startPoint, endPoint].map((point) => view.coordinate.applyToPoint(point, 'UCS'))
    // A line along an axis has one part of no length and the other equal to itself, so its own
    // label is enough.
    if (Math.abs(start.x - end.x) < 1e-9 || Math.abs(start.y - end.y) < 1e-9) return [label(item)]
    // The corner has the x of the end and the y of the start: (40, 10) for a line from (10, 10) to
    // (40, 50). The dashed legs to it are 30 and 40 long. It is worked out in UCS and turned back
    // to WCS, where the previews are drawn.
    const corner = view.coordinate.applyToPoint({ x: end.x, y: start.y }, 'WCS')
    const leg = (from: typeof corner, length: number): PreviewRecord[] => [
      {
        typeName: ObjectNameEnum.Line,
        ...{ x1: from.x, y1: from.y, x2: corner.x, y2: corner.y },
        color: DEFAULT_COLOR.grey,
        lineType: 'DASHED',
      },
      measurement.label(drawing.getLinearUnitStr(Math.abs(length)), midPoint(from, corner), [from, corner]),
    ]
    return [label(item), ...leg(startPoint, end.x - start.x), ...leg(endPoint, end.y - start.y)]
  }
}
