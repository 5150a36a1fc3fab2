/*
 * Builds constant tables of line types by name from short lists of dash lengths. Positive numbers
 * are dashes, negative ones gaps and 0 a dot. The helpers turn such lists into records with their
 * total length, and the tables at the end collect them. The lookups in `lineTypes.ts` go through
 * these tables in turn.
 */
import type { LineTypeRecord, ShapeItem } from '../objects/renderer.ts'

/** The line types that come with the program, in drawing units at scale 1. */

export type LineTypeTable = ReadonlyMap<string, LineTypeRecord>

/**
 * Gaps count by their size: 0.5, -0.25 gives 0.75. No items give 0, as for Continuous.
 */
const record = (name: string, shapeItems: ShapeItem[]): LineTypeRecord => ({
  name,
  patternLength: shapeItems.reduce((sum, { dashLength }) => sum + Math.abs(dashLength), 0),
  shapeItems,
})

const pattern = (name: string, ...dashes: number[]) =>
  record(
    name,
    dashes.map((dashLength) => ({ dashLength })),
  )

/** A line with a word in a gap: a pipe system or a cable named along its run. */
const lettered = (name: string, text: string, dash = 12, size = 1) => {
  // For "TV" the width is 2 * 0.8 * 3 = 4.8. Each half of the gap is then 3.4, which leaves 1 unit
  // beside the word at either end, and the whole pattern is 12 + 6.8 = 18.8 long.
  const width = text.length * 0.8 * 3 * size
  return record(name, [
    { dashLength: dash },
    { dashLength: -(width / 2 + 1), text, scale: size, offset: { x: -width / 2, y: -1.5 * size } },
    { dashLength: -(width / 2 + 1) },
  ])
}

/**
 * A later record would replace an earlier one of the same name.
 */
const table = (...records: LineTypeRecord[]): LineTypeTable => new Map(records.map((r) => [r.name, r]))

/** A pattern in its three sizes: as named, half ("2") and double ("X2"). */
const sizes = (name: string, ...dashes: number[]) => [
  pattern(name, ...dashes),
  pattern(`${name}2`, ...dashes.map((d) => d / 2)),
  pattern(`${name}X2`, ...dashes.map((d) => d * 2)),
]

const imperial = 25.4

/**
 * Base values, not yet in drawing units: the tables below multiply them, so the 1.25 of CENTER
 * becomes 31.75 in one and 31.25 in the other.
 */
const standard = [
  ...sizes('BORDER', 0.5, -0.25, 0.5, -0.25, 0, -0.25),
  ...sizes('CENTER', 1.25, -0.25, 0.25, -0.25),
  ...sizes('DASHDOT', 0.5, -0.25, 0, -0.25),
  ...sizes('DASHED', 0.5, -0.25),
  ...sizes('DIVIDE', 0.5, -0.25, 0, -0.25, 0, -0.25),
  ...sizes('DOT', 0, -0.25),
  ...sizes('HIDDEN', 0.25, -0.125),
  ...sizes('PHANTOM', 1.25, -0.25, 0.25, -0.25, 0.25, -0.25),
]

/**
 * The first number goes into the name and the rest are the dashes: [2, 12, -3] becomes
 * ACAD_ISO02W100.
 */
const isoPatterns: [number, ...number[]][] = [
  [2, 12, -3],
  [3, 12, -18],
  [4, 24, -3, 0, -3],
  [5, 24, -3, 0, -3, 0, -3],
  [6, 24, -3, 0, -3, 0, -3, 0, -3],
  [7, 0, -3],
  [8, 24, -3, 6, -3],
  [9, 24, -3, 6, -3, 6, -3],
  [10, 12, -3, 0, -3],
  [11, 12, -3, 12, -3, 0, -3],
  [12, 12, -3, 0, -3, 0, -3],
  [13, 12, -3, 12, -3, 0, -3, 0, -3],
  [14, 12, -3, 0, -3, 0, -3, 0, -3],
  [15, 12, -3, 12, -3, 0, -3, 0, -3, 0, -3],
]

const isoWidth = isoPatterns.map(([n, ...dashes]) => pattern(`ACAD_ISO${String(n).padStart(2, '0')}W100`, ...dashes))

const pens = [
  ['08', [2, -1]],
  ['09', [4, -1]],
  ['02', [1, -1]],
] as const
/**
 * Widths stay text so that names keep "1.0", which a number would print as "1". Kind 08 at 1.25
 * gives dashes of 2.5 and -1.25.
 */
const jis = pens.flatMap(([kind, dashes]) =>
  ['0.7', '1.0', '1.25', '2.0', '4.0'].map((width) =>
    pattern(`JIS_${kind}_${width}`, ...dashes.map((d) => d * Number(width))),
  ),
)

/** Of axes, in metres: they multiply it by 1000. */
const axisDots = pattern('DOTE', 1.2, -0.3, 0, -0.3)

/**
 * Continuous must stay in this table: unknown names fall back to it, and the metric table has no
 * entry for it.
 */
export const lineTypeMap: LineTypeTable = table(
  pattern('Continuous'),
  axisDots,
  ...standard.map(({ name, shapeItems }) => pattern(name, ...shapeItems.map((s) => s.dashLength * imperial))),
  ...isoWidth,
  ...jis,
)

/** The same names in metric measure; in force in drawings that use the metric line-type file. */
export const isoLineTypeMap: LineTypeTable = table(
  axisDots,
  ...standard.map(({ name, shapeItems }) => pattern(name, ...shapeItems.map((s) => s.dashLength * 25))),
  ...isoWidth,
  ...jis,
)

export const electricLineTypeMap: LineTypeTable = table(
  lettered('ELECTRIC_F', 'F'),
  lettered('ELECTRIC_V', 'V'),
  lettered('ELECTRIC_TV', 'TV'),
  lettered('ELECTRIC_TP', 'TP'),
  lettered('ELECTRIC_PE', 'PE'),
  ...['LP', 'TD', 'BC', 'SA', 'BA', 'FB', 'FT'].map((code) => lettered(`ELECTRIC_${code}`, code)),
  pattern('ELECTRIC_EMERGENCY', 18, -3, 3, -3),
  pattern('ELECTRIC_CONTROL', 9, -3),
)

/**
 * The prefix keeps equal codes apart: RH and N occur among the water systems too, and a lookup
 * stops at the first table that knows the name.
 */
export const hvacLineTypeMap: LineTypeTable = table(
  lettered('HVAC_LG', 'LG'),
  lettered('HVAC_LH', 'LH'),
  lettered('HVAC_RG', 'RG'),
  lettered('HVAC_RH', 'RH'),
  lettered('HVAC_N', 'N'),
  pattern('HVAC_RETURN', 12, -4),
)

/** The letters of a water system. */
const waterLine = (code: string) => lettered(`WSD_${code}`, code, 24)

export const wsdLineTypeMap: LineTypeTable = table(
  ...['J', 'W', 'F', 'Y', 'XH', 'ZP', 'RJ', 'RH', 'HY', 'ZJ', 'X', 'N', 'ZY', 'YW', 'YF', 'YY', 'SZ', 'XJ'].map(
    waterLine,
  ),
  ...['L', 'QT', 'Z', 'YL', 'T', 'SJ', 'S', 'Q'].map(waterLine),
  pattern('WSD_DRAIN', 12, -4),
)
