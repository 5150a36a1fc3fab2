/*
 * Turns a dimension into the row that the list shows: nominal size, deviations, limits and the
 * text as drawn. The measure is rounded as the style asks and put into the dimension's own text,
 * which is then analysed; a tolerance from the style fills in where the text gives none.
 * `buildShowText` prefers the analysed size and falls back to the measure. The same intermediate
 * values serve `isSuspicious`, which tells whether a typed number hides or distorts the measure.
 */
import { roundTo } from '#common/numbers/rounding.ts'
import type { DbDimension } from '#database/entities/dimension/dimension.ts'
import { MEASURED } from '#database/entities/dimension/formatting.ts'
import type { GeoDimension } from '#database/entities/dimension/geoDimension.ts'
import { ToleranceMethod, UnitFormat } from '#database/entities/dimension/style.ts'
import { symbolReplace } from '#database/entities/text/controlCodes.ts'
import { getDelta, type TextRun } from '#database/entities/text/delta.ts'
import {
  analysisDimensionTextValue,
  type DimensionTextValue,
  type Reading,
  splitDimensionText,
  tidy,
} from './dimensionText.ts'
import { type ExtractRow, isAngle, textRow } from './row.ts'

/** What a row may say of a dimension. The text counts more than the measure. */
export interface AllShowText {
  dimensionTextValue: DimensionTextValue | null
  measuredValue: { type: string; primary: number }
}

/** Of values that are not written as decimal numbers. */
const USUAL_PRECISION = 4

/** What a reader sees, a stack in one line: "25 +0.1/-0.2". */
export const readableText = (runs: readonly TextRun[]): string =>
  symbolReplace(
    runs
      .map(({ insert, attributes }, i) =>
        attributes?.stack === 'up' ? `${i ? ' ' : ''}${insert.trim()}/` : attributes?.stack ? insert.trim() : insert,
      )
      .join(''),
  ).trim()

/**
 * Rounds to the unit's precision for decimal units, and to whole numbers when the unit or its
 * precision is missing. Other unit formats get four decimal places.
 */
function measureOf(geo: GeoDimension, typeName: string): number {
  const { linear, angular } = geo.primaryUnitStyle()
  const unit = isAngle(typeName) ? angular : linear
  const isDecimal = !unit || unit.unitFormat === UnitFormat.DECIMAL
  return tidy(roundTo(geo.getTransformMeasurement(), isDecimal ? (unit?.precision ?? 0) : USUAL_PRECISION))
}

/** The tolerance that the style writes behind the measure. */
function toleranceOf(geo: GeoDimension): Pick<Reading, 'upper' | 'lower' | 'toleranceType'> {
  // The style keeps the lower deviation as an amount to subtract, so its sign turns here: 0.2 and
  // 0.1 become +0.2 and -0.1.
  const { method, upper, lower } = geo.toleranceStyle()
  if (method === ToleranceMethod.SYMMETRICAL) return { upper, lower: -upper, toleranceType: 'symmetrical' }
  if (method === ToleranceMethod.DEVIATION) return { upper, lower: -lower, toleranceType: 'deviation' }
  if (method === ToleranceMethod.LIMITS) return { upper, lower: -lower, toleranceType: 'limits' }
  return { upper: 0, lower: 0, toleranceType: 'none' }
}

const ownRuns = ({ attrs }: DbDimension): TextRun[] => getDelta(attrs.dimensionText)
const ownText = (dimension: DbDimension): string => readableText(ownRuns(dimension))

/** The text with the measure in it, as if somebody had typed it. */
function typedText(text: string, measure: number): string {
  // A hyphen right behind a number would make a count of it.
  return text.replace(/<>(?=[-+])/g, `${MEASURED} `).replaceAll(MEASURED, String(measure))
}

function textValueOf(dimension: DbDimension, geo: GeoDimension, measure: number): DimensionTextValue | null {
  // An empty own text means the bare measure. Text without the marker, such as `90`, gets no
  // tolerance from the style, since that tolerance belongs to the measure.
  const text = ownText(dimension) || MEASURED
  const ofStyle = text.includes(MEASURED) ? toleranceOf(geo) : undefined
  // Null tells `buildShowText` that there is nothing beyond the measure to read.
  if (text === MEASURED && ofStyle?.toleranceType === 'none') return null
  const analysed = analysisDimensionTextValue(splitDimensionText(typedText(text, measure)))
  if (!analysed) return null
  const { textValue, bracketsValue } = analysed
  // A tolerance in the text wins; that of the style only fills the gap.
  if (textValue.toleranceType === 'none' && ofStyle)
    return {
      ...textValue,
      toleranceType: ofStyle.toleranceType,
      primaryUpper: ofStyle.upper,
      primaryLower: ofStyle.lower,
    }
  // "20H7(+0.021/0)" says in brackets what the class means.
  if (textValue.toleranceType === 'fit' && bracketsValue?.toleranceType === 'deviation' && !bracketsValue.primary)
    return { ...textValue, primaryUpper: bracketsValue.primaryUpper, primaryLower: bracketsValue.primaryLower }
  // The nominal value between two limits is the measure.
  const { primary, primaryUpper, primaryLower } = textValue
  // With limits of 100.2 and 99.9 around a measure of 100, the row gets 100 with +0.2 and -0.1. A
  // measure outside the limits leaves the reading as it was analysed.
  const [high, low] = [primary + primaryUpper, primary + primaryLower]
  if (textValue.toleranceType === 'limits' && low <= measure && measure <= high)
    return { ...textValue, primary: measure, primaryUpper: tidy(high - measure), primaryLower: tidy(low - measure) }
  return textValue
}

/** The columns of a size. A class without its deviations has no limits that we know. */
export function sizeColumns(
  { basic, upper, lower, toleranceType }: Reading,
  typeName: string,
): Pick<ExtractRow, 'measurement' | 'upper' | 'lower' | 'upperLimit' | 'lowerLimit'> {
  const written = (value: number) => `${tidy(value)}${isAngle(typeName) ? '°' : ''}`
  const measurement = written(basic)
  if (toleranceType === 'fit' && !upper && !lower)
    return { measurement, upper: '', lower: '', upperLimit: '', lowerLimit: '' }
  return {
    measurement,
    upper: written(upper),
    lower: written(lower),
    upperLimit: written(basic + upper),
    lowerLimit: written(basic + lower),
  }
}

export function buildShowText(id: string, all: AllShowText, specification: string): ExtractRow {
  const { dimensionTextValue: text, measuredValue } = all
  const { type, primary } = measuredValue
  // A missing reading and one whose size is 0 both fall back to the measure without deviations, so
  // `see A` on a measure of 100 gives 100, 0 and 0.
  const reading: Reading = text?.primary
    ? {
        basic: text.primary,
        upper: text.primaryUpper,
        lower: text.primaryLower,
        style: text.primaryStyle,
        toleranceType: text.toleranceType,
      }
    : { basic: primary, upper: 0, lower: 0, style: null, toleranceType: 'none' }
  return { ...textRow(id, type, specification), ...sizeColumns(reading, type) }
}

export function getDimensionInfo(
  dimension: DbDimension,
  id = dimension.selId,
): { geo: GeoDimension; allShowText: AllShowText; showText: ExtractRow } {
  const geo = dimension.toGeoDimension()
  const type = dimension.typeName
  const primary = measureOf(geo, type)
  const allShowText = {
    dimensionTextValue: textValueOf(dimension, geo, primary),
    measuredValue: { type, primary },
  }
  // The specification comes from the texts of the geometry, not from the analysed reading.
  return { geo, allShowText, showText: buildShowText(id, allShowText, readableText(geo.getAllTextDeltas())) }
}

/**
 * A share of the measure: at 100, a nominal size of 100.4 passes and one of 100.6 stands out.
 */
const MOST_DIFFERENCE = 0.005

/** Whether somebody typed a number over the measure, or beside it. */
export function isSuspicious(dimension: DbDimension, { dimensionTextValue, measuredValue }: AllShowText): boolean {
  const text = ownText(dimension)
  if (text && !text.includes(MEASURED)) return true
  // A digit right beside the marker merges with the measure: `1<>` on 100 reads as 1100. `2x<>`
  // passes this check, as the x lies between.
  if (/\d<>|<>\d/.test(text)) return true
  const measure = dimension.toGeoDimension().getTransformMeasurement()
  const nominal = dimensionTextValue?.primary || measuredValue.primary
  // A zero on either side gives no ratio to judge, so it doesn't stand out here.
  return Boolean(nominal && measure) && Math.abs(measure - nominal) / Math.abs(measure) > MOST_DIFFERENCE
}
