import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbBaseText } from '../text/baseText.ts'
import { deltaText, getDelta, type TextRun } from '../text/delta.ts'
import {
  angleDeviation,
  DimensionTypeEnum,
  formatByAlternateUnit,
  getPrefix,
  MEASURED_OR_PART,
  primaryValueRuns,
  toleranceRuns,
} from './formatting.ts'
import { dimensionFrameScale } from './frameSetting.ts'
import type { DimensionAttrs } from './record.ts'
import type { DbDimensionStyleInfo } from './styleInfo.ts'

/** What the picture of a dimension is made from, besides its record. */
export interface DimensionContext {
  drawing: DbDrawing
  style: DbDimensionStyleInfo
  /** On a layout, where the factor of some styles counts alone. */
  isOnSheet?: boolean
  /** Texts that the dimension owns. They are shown as they are. */
  texts?: readonly DbBaseText[]
}

/** Neighbours without a look of their own are one run. */
function joinedRuns(runs: readonly TextRun[]): TextRun[] {
  const joined: TextRun[] = []
  for (const run of runs) {
    const last = joined.at(-1)
    if (last && !last.attributes && !run.attributes) joined[joined.length - 1] = { insert: last.insert + run.insert }
    else if (run.insert) joined.push(run)
  }
  return joined
}

/** The style of a dimension and what it writes. */
export abstract class GeoValue<A extends DimensionAttrs = DimensionAttrs> {
  readonly type: DimensionTypeEnum = DimensionTypeEnum.Normal
  private readonly known = new Map<string, unknown>()

  constructor(
    readonly attrs: A,
    readonly context: DimensionContext,
  ) {}

  get drawing(): DbDrawing {
    return this.context.drawing
  }

  protected once<T>(key: string, make: () => T): T {
    if (!this.known.has(key)) this.known.set(key, make())
    return this.known.get(key) as T
  }

  abstract getMeasurement(): number

  // ----- style -----

  lineStyle() {
    return this.context.style.getLine()
  }
  arrowStyle() {
    return this.context.style.getArrow()
  }
  textStyle() {
    return this.context.style.getText()
  }
  fitStyle() {
    return this.context.style.getFit()
  }
  primaryUnitStyle() {
    return this.context.style.getPrimaryUnit()
  }
  alternateUnitStyle() {
    return this.context.style.getAlternateUnit()
  }
  toleranceStyle() {
    return this.context.style.getTolerance()
  }

  /** By which all sizes of the style are multiplied. */
  getDimScale(): number {
    return this.once('scale', () => (this.fitStyle().dimScale || 1) * dimensionFrameScale(this.drawing))
  }
  get arrowSize(): number {
    return this.arrowStyle().size * this.getDimScale()
  }
  get textGap(): number {
    return this.textStyle().offsetToLine * this.getDimScale()
  }

  getFontSize(): number {
    const { textStyleId, height } = this.textStyle()
    return this.drawing.getTextStyleById(textStyleId)?.attrs.textSize || height * this.getDimScale()
  }

  /** Whether the text is level, however the line runs. */
  isLevel(): boolean {
    return this.textStyle().textAlign === 'level'
  }

  /** Colours by block are those of the dimension, which its pieces take when they are drawn. */
  getModelColor(color?: string): string {
    return color || DEFAULT_COLOR.byBlock
  }

  // ----- the value -----

  /** As it is written: with the factor of the style, or as the record has it. */
  getTransformMeasurement(): number {
    return this.attrs.measurement ?? this.scaledMeasurement()
  }

  private scaledMeasurement(): number {
    const value = this.getMeasurement()
    const { dimlfac = 1, scaleApplyToLayout } = this.primaryUnitStyle().linear ?? {}
    // Other programs write a factor for sheets alone as less than 0.
    const isForSheets = scaleApplyToLayout || dimlfac < 0
    const counts = this.type !== DimensionTypeEnum.Angular && (!isForSheets || this.context.isOnSheet)
    return counts ? value * Math.abs(dimlfac) : value
  }

  getAlternateTextValue(): string {
    const value = this.attrs.alternateMeasurement ?? this.scaledMeasurement()
    return formatByAlternateUnit(value, this.alternateUnitStyle(), this.type)
  }

  get ownText(): string {
    return deltaText(this.attrs.dimensionText)
  }

  /** The runs of the measured value, or of the value in the other unit. */
  getMeasureTextDeltas(isAlternate = false): TextRun[] {
    if (isAlternate) {
      const { prefix, suffix } = this.alternateUnitStyle()
      const runs = this.alternateRuns
      return runs.length ? joinedRuns([{ insert: `[${prefix}` }, ...runs, { insert: `${suffix}]` }]) : []
    }
    const unit = this.primaryUnitStyle()
    const { prefix, suffix = '' } = unit.linear ?? {}
    const { fractionHeightScale } = this.textStyle()
    const write = (value: number) => primaryValueRuns(value, unit, this.type, fractionHeightScale)
    const value = this.getTransformMeasurement()
    const tolerance = this.toleranceStyle()
    const deviation = this.type === DimensionTypeEnum.Angular ? angleDeviation(tolerance, unit) : undefined
    const runs = toleranceRuns(value, write(value), tolerance, (v) => deltaText(write(v)), deviation)
    const before = getPrefix(prefix, this.type, this.ownText)
    const after = this.type === DimensionTypeEnum.Angular ? '' : suffix
    return joinedRuns([{ insert: before }, ...runs, { insert: after }])
  }

  /** The value in the other unit, with its tolerance. */
  private get alternateRuns(): TextRun[] {
    const value = this.getAlternateTextValue()
    if (!value) return []
    const unit = this.alternateUnitStyle()
    const { scaleFactor } = unit
    const tolerance = this.toleranceStyle()
    const least = 0.5 / 10 ** tolerance.altPrecision
    if (Math.max(tolerance.upper, tolerance.lower) * scaleFactor < least) return [{ insert: value }]
    return toleranceRuns(
      (this.attrs.alternateMeasurement ?? this.scaledMeasurement()) * scaleFactor,
      [{ insert: value }],
      {
        ...tolerance,
        precision: tolerance.altPrecision,
        leading: tolerance.altLeading,
        trailing: tolerance.altTrailing,
        upper: tolerance.upper * scaleFactor,
        lower: tolerance.lower * scaleFactor,
      },
      (v) => formatByAlternateUnit(v / scaleFactor, unit, this.type),
    )
  }

  /** Whether the value in the other unit is a text of its own. */
  protected get hasTextBelow(): boolean {
    const { enable, placement } = this.alternateUnitStyle()
    const { Angular, ArcLength } = DimensionTypeEnum
    return enable && placement === 'below' && this.type !== Angular && this.type !== ArcLength
  }

  private get valueRuns(): TextRun[] {
    const { enable } = this.alternateUnitStyle()
    const runs = this.getMeasureTextDeltas()
    if (!enable || this.hasTextBelow) return runs
    const others = this.getMeasureTextDeltas(true)
    const isNewLine = others[0]?.insert.startsWith('\n')
    return others.length ? [...runs, ...(isNewLine ? [] : [{ insert: ' ' }]), ...others] : runs
  }

  /** Of an equation the value of each part, as the whole one is written. */
  private partRuns(count: number): TextRun[] {
    const { fractionHeightScale } = this.textStyle()
    return primaryValueRuns(
      this.getTransformMeasurement() / count,
      this.primaryUnitStyle(),
      this.type,
      fractionHeightScale,
    )
  }

  /** All that is written beside the line. */
  getAllTextDeltas(): TextRun[] {
    return this.once('runs', () => {
      const own = getDelta(this.attrs.dimensionText)
      if (!own.length) return this.valueRuns
      return own.flatMap((run): TextRun[] => {
        // Texts and numbers of parts by turns.
        const parts = run.insert.split(MEASURED_OR_PART)
        if (parts.length === 1) return [run]
        return parts.flatMap((part: string | undefined, i) => {
          if (i % 2 === 0) return part ? [{ ...run, insert: part }] : []
          const value = part ? this.partRuns(Number(part)) : this.valueRuns
          return value.map((one) => ({
            ...one,
            ...(run.attributes && { attributes: { ...run.attributes, ...one.attributes } }),
          }))
        })
      })
    })
  }
}
