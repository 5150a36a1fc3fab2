import { ExpressionResult } from './expression.ts'
import { plainNumber } from '../page/typing.ts'

/** Half a unit of the last place goes up, also where binary fractions end a hair below it. */
export function roundTo(value: number, places: number): number {
  const scale = 10 ** places
  return Math.floor(value * scale + 0.5 + 1e-9) / scale
}

/** A number with a fixed number of decimal places, rounded alike on both sides of zero. */
export function toFixedText(value: number, places = 0): string {
  const text = roundTo(Math.abs(value), places).toFixed(places)
  return value < 0 && Number(text) !== 0 ? `-${text}` : text
}

/** A typed number or a calculation with numbers; NaN for anything else. */
export function readNumber(typed: string): number {
  const text = plainNumber(typed)
  const value = /\d/.test(text) ? ExpressionResult(text) : Number.NaN
  return Number.isFinite(value) ? value : Number.NaN
}
