/*
 * Translates between the text a tolerance frame stores and the separate values that are edited.
 * The first row is split at the cell separator into sign, value and datums, and later rows are
 * carried along untouched. The field lists describe the same values for the panel, with two more
 * for frames that have texts around them.
 */
import type { ParamField } from '#common/program/paramFields.ts'

export interface ToleranceParams {
  /** The run with the sign of what is toleranced, as frames store it. */
  sign: string
  value: string
  first: string
  second: string
  third: string
  topText: string
  bottomText: string
  /** Further rows, which the panel leaves as they are. */
  rows?: string
}

const CELL = '%%v'
/**
 * The whole cell has to be one font run; anything else counts as the value.
 */
const SIGN = /^\{\\F(?:gb)?gdt;[^{}]*\}$/i
const sign = (letter: string) => `{\\Fgdt;${letter}}`

const signs = {
  straightness: 'u',
  flatness: 'c',
  roundness: 'e',
  cylindricity: 'g',
  lineProfile: 'k',
  surfaceProfile: 'd',
  parallelism: 'f',
  squareness: 'b',
  angularity: 'a',
  position: 'j',
  concentricity: 'r',
  symmetry: 'i',
  runout: 'h',
  totalRunout: 't',
} as const

const text = (field: Exclude<keyof ToleranceParams, 'rows'>, value = ''): ParamField<ToleranceParams> => ({
  field,
  message: `noun.tolerance.${field}`,
  kind: 'text',
  default: value,
})

export const frameFields: readonly ParamField<ToleranceParams>[] = [
  {
    field: 'sign',
    message: 'noun.tolerance.sign',
    kind: 'select',
    default: sign(signs.position),
    options: Object.entries(signs).map(([name, letter]) => ({
      value: sign(letter),
      message: `noun.tolerance.sign.${name}`,
    })),
  },
  text('value', '0.05'),
  text('first'),
  text('second'),
  text('third'),
]
export const toleranceFields: readonly ParamField<ToleranceParams>[] = [
  ...frameFields,
  text('topText'),
  text('bottomText'),
]

/** What a frame says with these values. */
export function textOf({ sign, value, first, second, third, rows }: ToleranceParams): string {
  // Empty values drop out with their separators, so a lone value of 0.7 gives just "0.7".
  const row = [sign, value, first, second, third].filter(Boolean).join(CELL)
  // The test is for undefined, not for empty: "0.7\n" has an empty second row, which is written
  // back.
  return rows === undefined ? row : `${row}\n${rows}`
}

/** The way back. Cells beyond the last field stay in it. */
export function paramsOfText(content: string): Omit<ToleranceParams, 'topText' | 'bottomText'> {
  const [row, ...rows] = content.split('\n')
  const cells = row.split(CELL)
  const sign = SIGN.test(cells[0].trim()) ? (cells.shift() ?? '').trim() : ''
  // The rest goes to `third`, so cells A, B, C and D give "C%%vD" there.
  const [value = '', first = '', second = '', ...third] = cells
  return { sign, value, first, second, third: third.join(CELL), ...(rows.length && { rows: rows.join('\n') }) }
}
