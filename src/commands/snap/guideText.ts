/*
 * Builds the text beside the pointer from the guide lines that it follows, one part for each line.
 * `guideText` puts name and length together and leaves the angle to `angleText`, which measures
 * from the line's start to the snap point and formats it in the drawing's units.
 */
import { AngleUnitEnum, getDegreeToParser } from '#common/numbers/angleUnits.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { directionAngle, normalizeDegrees, toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { type GuideLine, GuideMark } from './guides.ts'

interface TextContext {
  drawing: DbDrawing
  intl: { formatMessage(id: string): string }
  /** Where 0° points, in radians. */
  base: number
  /** Angles count from the last segment. */
  isRelative?: boolean
}

function angleText({ start }: GuideLine, snapPos: Point, { drawing, base }: TextContext): string {
  const { angleUnits = AngleUnitEnum.Degree, anglePrecision = 2, angleDir, angleBase } = drawing.systemVariable
  // Rounded before it is normalised, since a direction 1e-9° below zero would otherwise read as
  // nearly 360°.
  const turn = normalizeDegrees(Number(toDegree(directionAngle(start, snapPos) - base).toFixed(6)))
  const text = getDegreeToParser(angleUnits)(turn, anglePrecision, angleDir, angleBase)
  // `Number` drops trailing zeros, so "90.00" reads 90°; other units keep the text as formatted.
  return angleUnits === AngleUnitEnum.Degree ? `${Number(text)}°` : text
}

/** What the pointer follows: "Endpoint: 120.00 < 90°", or both lines where two cross. */
export function guideText(lines: readonly GuideLine[], snapPos: Point, context: TextContext): string {
  const { drawing, intl, isRelative } = context
  const nameOf = ({ mark, of }: GuideLine) => {
    if (mark === GuideMark.polar) return intl.formatMessage(isRelative ? 'tips.snap.relativePolar' : 'tips.snap.polar')
    return intl.formatMessage(
      mark === GuideMark.hLine || mark === GuideMark.vLine ? `noun.snap.${of}` : `noun.snap.${mark}`,
    )
  }
  const parts = lines.map((line) => {
    // Measured straight from the start, even where the guide is an arc.
    const length = lines.length > 1 ? '' : ` ${drawing.getLinearUnitStr(distance(line.start, snapPos))}`
    return `${nameOf(line)}:${length} < ${angleText(line, snapPos, context)}`
  })
  return parts.join(', ')
}
