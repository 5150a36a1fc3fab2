/*
 * Turns what is known of two models into rows that set them side by side, each with a similarity.
 * Sizes, attributes and holes each have their own way in, and all of them build their rows through
 * rowOf, which puts a dash for a missing value. Holes take two steps: combineHoles merges both
 * lists by their measures, and getFeatureInfo makes rows of the result.
 */
import type { CompareBox } from '../../viewer/host.ts'
import type { HoleRecord } from './holes.ts'

export interface InfoRow {
  /** A message identifier, the name of an attribute or what a hole measures. */
  title: string
  /** Of the first model and of the second. */
  fileFis: number | string
  fileSnd: number | string
  similarity: number
}

export interface CombinedHole {
  aperture: number
  depth: number
  /**
   * Left unset when the first model has no such hole, which then shows as a dash; rnum does the
   * same for the second.
   */
  lnum?: number
  rnum?: number
  faceIds: string[]
}

type Value = number | string | undefined

const round = (value: number) => Math.round(1000 * value) / 1000

/** Between 0 and 1, with three decimals. */
export function computeSimilarity(a: unknown, b: unknown): number {
  if (typeof a === 'number' && typeof b === 'number') {
    if (a === b) return 1
    const [small, large] = a < b ? [a, b] : [b, a]
    // The smaller as a share of the larger: 2 and 3 give 0.667. Dividing only by a positive number
    // avoids a division by 0, and -2 beside 4 is raised from -0.5 to 0.
    return large > 0 ? Math.max(0, round(small / large)) : 0
  }
  return a !== undefined && a === b ? 1 : 0
}

const rowOf = (title: string, a: Value, b: Value): InfoRow => ({
  title,
  fileFis: a ?? '-',
  fileSnd: b ?? '-',
  similarity: computeSimilarity(a, b),
})

function valuesOf({ box, length, volume }: CompareBox): Record<string, number | undefined> {
  const sizes = box && [box.max.x - box.min.x, box.max.y - box.min.y, box.max.z - box.min.z].map(round)
  const rounded = (value?: number) => (value === undefined ? undefined : round(value))
  return {
    xDimension: sizes?.[0],
    yDimension: sizes?.[1],
    zDimension: sizes?.[2],
    minDimension: sizes && Math.min(...sizes),
    maxDimension: sizes && Math.max(...sizes),
    materialThick: undefined,
    outerGirth: rounded(length),
    volumn: rounded(volume),
  }
}

export function getBasicInfo(left: CompareBox, right: CompareBox): InfoRow[] {
  const [a, b] = [valuesOf(left), valuesOf(right)]
  // A row needs a value other than 0 on at least one side. Beside such a value, a 0 is still shown
  // as 0 and not as a dash.
  return Object.keys(a).flatMap((name) =>
    a[name] || b[name] ? rowOf(`compareBasicInfo.${name}`, a[name], b[name]) : [],
  )
}

export function getAttrInfo(
  left: Readonly<Record<string, unknown>> = {},
  right: Readonly<Record<string, unknown>> = {},
): InfoRow[] {
  // Unlike the sizes above, an attribute that is 0, false or empty shows as a dash.
  const shown = (value: unknown) => (value ? (value as number | string) : undefined)
  return [...new Set([...Object.keys(left), ...Object.keys(right)])].flatMap((title) => {
    const [a, b] = [left[title], right[title]]
    return a || b ? { ...rowOf(title, shown(a), shown(b)), similarity: computeSimilarity(a, b) } : []
  })
}

/** Holes of one diameter and depth in both models are one row. */
export function combineHoles(left: readonly HoleRecord[], right: readonly HoleRecord[]): Map<string, CombinedHole> {
  const found = new Map<string, CombinedHole>()
  for (const [side, holes] of [
    ['lnum', left],
    ['rnum', right],
  ] as const)
    for (const { aperture, depth, number, faceIds } of holes) {
      // The title is also the key, so holes count as equal when they agree to three decimals:
      // 5.0001 and 5.0004 are both D=5.000mm.
      const title = `D=${aperture.toFixed(3)}mm, L=${depth.toFixed(3)}mm`
      const known = found.get(title)
      if (known) {
        known[side] = number
        // Faces of both models end up in one list. It was copied when the entry was made, so the
        // records keep their own.
        known.faceIds.push(...faceIds)
      } else found.set(title, { aperture, depth, [side]: number, faceIds: [...faceIds] })
    }
  return found
}

export const getFeatureInfo = (holes: ReadonlyMap<string, CombinedHole>): InfoRow[] =>
  [...holes].map(([title, { lnum, rnum }]) => rowOf(title, lnum, rnum))
