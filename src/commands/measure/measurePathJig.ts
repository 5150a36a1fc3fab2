import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { type LineWidth, PolylineJig } from '../draw/polyline/polylineJig.ts'
import type { Keyword, StepSource } from '../framework/input/vocabulary.ts'
import type { Measurement } from './measurement.ts'

const FIRST_POINT = 0
const widthKeywords = new Set(['word.width', 'cmd.polyline.halfWidth'])

/** Is drawn like a polyline, segment after segment, and measured instead of stored. */
export abstract class MeasurePathJig extends PolylineJig {
  protected abstract readonly measurement: Measurement
  /** Measures what has been drawn. */
  protected abstract finish(): void
  /** What can be chosen besides the next segment. */
  protected abstract ownKeywords(isFirst: boolean): Keyword[]
  /** Enter in place of the first point. */
  protected abstract onEnterAtStart(): void
  /** What is shown changes its size with the view. */
  protected showLabels(): void {}

  protected get isFirst(): boolean {
    return this.currentStage === FIRST_POINT
  }

  // What is measured has no width, and leaves that of polylines alone.
  override get lineWidth(): LineWidth {
    return [0, 0]
  }
  override set lineWidth(_width: LineWidth) {}

  override setMessage(...[message, keywords = [], ...rest]: Parameters<PolylineJig['setMessage']>): void {
    const { isExternalUIActive } = this.measurement
    const own = isExternalUIActive ? [] : this.ownKeywords(this.isFirst)
    super.setMessage(message, [...keywords.filter(({ intlId }) => !widthKeywords.has(intlId)), ...own], ...rest)
  }

  protected outline(dataArray: readonly PolylineItem[], closed = false) {
    const look = { color: DEFAULT_COLOR.previewColor, lineType: 'Continuous' }
    return { ...look, typeName: ObjectNameEnum.PolylinePlus, dataArray: [...dataArray], closed }
  }
  override showItems(next?: PolylineItem): void {
    const items = next ? [...this.data.dataArray, next] : this.data.dataArray
    this.setPreviewEntity('polyline', items.length ? this.outline(items) : undefined)
  }

  override onUpdate(stage: number): void {
    if (!this.measurement.isExternalUIActive) super.onUpdate(stage)
    this.showLabels()
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    return !this.measurement.isExternalUIActive && super.canMoveToNextStage(stage, source)
  }

  override onEnterEmpty(): void {
    if (this.measurement.isExternalUIActive) this.measurement.again()
    else if (this.isFirst) this.onEnterAtStart()
    else if (this.childStageType === this.lastGeometryType) this.finish()
    else super.onEnterEmpty()
  }
  override close(): void {
    this.data.closed = true
    this.finish()
  }
  override undo(): void {
    if (!this.measurement.isExternalUIActive) super.undo()
  }
  /** Nothing of it is kept. */
  override confirmed(): undefined {
    return undefined
  }
}
