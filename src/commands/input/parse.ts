import { readAngle, readLength } from '#common/numbers/numberForms.ts'
import { plainSigns } from '#common/page/typing.ts'
import type { SystemVariable } from '#database/core/drawing/drawing.ts'
import { CoordinateType } from '#editor/settings/defaults.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'

export type ParsedInput =
  /** `coordinate` is set when the text itself says from where it counts. */
  | { type: 'point'; value: Point; coordinate?: CoordinateType }
  | { type: 'number'; value: number }
  /** Degrees, counter-clockwise from the x axis. */
  | { type: 'angle'; value: number }
  | { type: 'text'; value: string }

/** The units in which a drawing reads what is typed. */
export type InputUnits = Pick<SystemVariable, 'linearUnits' | 'angleUnits' | 'angleDir' | 'angleBase'>

const origins: Record<string, CoordinateType> = { '@': CoordinateType.RELATIVE, '#': CoordinateType.ABSOLUTE }

function readPoint(text: string, units: InputUnits): Point | undefined {
  const [length, angle, ...rest] = text.split('<')
  if (angle === undefined) {
    if (!text.includes(',')) return undefined
    const [x, y] = text.split(',').map((part) => readLength(part.trim(), units))
    return Number.isFinite(x + y) ? { x, y } : undefined
  }
  if (rest.length || !length.trim()) return undefined
  const p = polar({ x: 0, y: 0 }, readLength(length, units), toRadian(readAngle(angle, units)))
  return Number.isFinite(p.x + p.y) ? p : undefined
}

/**
 * What a typed text means: `10,20` and `50<30` are points, `@` before them counts from the last point, `#` from the
 * origin; `<30` is a direction; numbers may be calculations; everything else is a word. With `isAngle` numbers are
 * directions too. Where a single value is asked for (`isValue`), the comma of `1,5` is a decimal sign; a point that shows
 * the value begins with `@` or `#` there.
 */
export function parseInput(typed: string, units: InputUnits = {}, isAngle = false, isValue = false): ParsedInput {
  const text = plainSigns(typed).trim()
  const coordinate = origins[text[0]]
  const isPoint = coordinate || !(isValue || isAngle) || text.includes('<')
  const point = isPoint ? readPoint(coordinate ? text.slice(1) : text, units) : undefined
  if (point) return { type: 'point', value: point, ...(coordinate && { coordinate }) }
  const isDirection = isAngle || text.startsWith('<') || /\d\s*°$/.test(text)
  const number = isDirection ? readAngle(text.replace('<', ''), units) : readLength(text, units)
  if (Number.isFinite(number)) return { type: isDirection ? 'angle' : 'number', value: number }
  return { type: 'text', value: typed.trim() }
}

/** A quick look for a pair of coordinates; pieces after the second don't count. */
export function isPos(text?: string): boolean {
  if (!text) return false
  const [x, y] = plainSigns(text).split(',')
  const isNumber = (part?: string) => Boolean(part?.trim()) && Number.isFinite(Number(part))
  return isNumber(x) && isNumber(y)
}
