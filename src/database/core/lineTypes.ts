/*
 * Turns line type names and line weights into what strokes are drawn with. An entity's line type
 * name is looked up in its drawing's own map, then among the standard types, and ends at
 * 'Continuous', so a lookup yields a record whatever the name. Scaling comes last and works on a
 * copy, because the standard records are shared.
 */
import type { DbEntity } from './entity.ts'
import type { LineTypeRecord } from './renderer.ts'

/**
 * Positive numbers are dashes, negative ones gaps, and 0 a dot. Gaps count towards the length by
 * their absolute value: 12.7 and -6.35 give 19.05. Without dashes the length is 0 and the list
 * empty.
 */
const pattern = (name: string, ...dashes: number[]): LineTypeRecord => ({
  name,
  patternLength: dashes.reduce((sum, d) => sum + Math.abs(d), 0),
  shapeItems: dashes.map((dashLength) => ({ dashLength })),
})

const table = (...records: LineTypeRecord[]) => new Map(records.map((r) => [r.name, r]))

export const LINE_TYPE = { default: 'Continuous', byLayer: 'ByLayer', byBlock: 'ByBlock', dash: 'DASHED' } as const
export const LineFileType = { ACAD: 'acad', ACADISO: 'acadiso' } as const

/** Standard line types, in drawing units at scale 1. */
export const lineTypeMap: ReadonlyMap<string, LineTypeRecord> = table(
  pattern('Continuous'),
  pattern('DASHED', 12.7, -6.35),
  pattern('DASHED2', 6.35, -3.175),
  pattern('DASHEDX2', 25.4, -12.7),
  pattern('HIDDEN', 6.35, -3.175),
  pattern('HIDDEN2', 3.175, -1.5875),
  pattern('CENTER', 31.75, -6.35, 6.35, -6.35),
  pattern('CENTER2', 19.05, -3.175, 3.175, -3.175),
  pattern('DASHDOT', 12.7, -6.35, 0, -6.35),
  pattern('DASHDOT2', 6.35, -3.175, 0, -3.175),
  pattern('DOT', 0, -6.35),
  pattern('DOT2', 0, -3.175),
  pattern('PHANTOM', 31.75, -6.35, 6.35, -6.35, 6.35, -6.35),
  pattern('DIVIDE', 12.7, -6.35, 0, -6.35, 0, -6.35),
)

export interface LineTypeTables {
  iso: ReadonlyMap<string, LineTypeRecord>
  electric: ReadonlyMap<string, LineTypeRecord>
  hvac: ReadonlyMap<string, LineTypeRecord>
  wsd: ReadonlyMap<string, LineTypeRecord>
}

const wide = new Map<number, number>([
  [140, 13.5],
  [158, 14],
  [200, 16],
  [211, 16.5],
])

/** Stroke width in screen pixels of a weight in hundredths of a millimetre. */
export function getStrokeWidth(value: number): number {
  // Weights up to 25, and so the negative by-layer codes, give one pixel. Above that it's a tenth,
  // 50 giving 5, except for the listed heavy weights: 211 gives 16.5, not 21.1.
  return value <= 25 ? 1 : (wide.get(value) ?? Math.max(1, value / 10))
}

export function getStrokeDashArray(
  name: string,
  own?: ReadonlyMap<string, LineTypeRecord>,
  _lineFileType?: string,
): LineTypeRecord {
  // Names must match exactly, case included; a drawing's own type hides a standard one of the same
  // name.
  return own?.get(name) ?? lineTypeMap.get(name) ?? (lineTypeMap.get(LINE_TYPE.default) as LineTypeRecord)
}

export function getLineTypeOf(entity: DbEntity): LineTypeRecord {
  const { drawing } = entity
  return getStrokeDashArray(entity.lineTypeName, drawing.getLineTypeMap(), drawing.systemVariable.lineFileType)
}

export function getScaledLineTypeOf(entity: DbEntity): LineTypeRecord {
  const record = getLineTypeOf(entity)
  const scale = record.shapeItems.length ? entity.getLineTypeScale() : 1
  // This is the shared record itself, so callers must not change it.
  if (scale === 1) return record
  // At scale 2, 'DASHED' becomes 25.4 and -12.7 with length 38.1.
  return {
    ...record,
    patternLength: record.patternLength * scale,
    shapeItems: record.shapeItems.map((item) => ({ ...item, dashLength: item.dashLength * scale })),
  }
}

/** The standard line weights; plot styles name them by place, from 1. */
export const lineWeightList = [
  0, 5, 9, 13, 15, 18, 20, 25, 30, 35, 40, 50, 53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211,
] as const

export const LineWeight = {
  getStrokeWidth,
  defaults: lineWeightList,
  /** Label in a selector to value. */
  mappings: {
    ByLayer: -1,
    ByBlock: -2,
    Default: -3,
    ...Object.fromEntries(lineWeightList.map((w) => [`${(w / 100).toFixed(2)} mm`, w])),
  } as Record<string, number>,
}
