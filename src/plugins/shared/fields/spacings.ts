import { plainSigns } from '#common/page/typing.ts'

/** Lengths and how often each comes, one after the other: [3600, 3, 4200, 1]. */
export type SpacingPairs = readonly number[]

export const getDistAndNumByResultData = (pairs: SpacingPairs): { dists: number[]; nums: number[] } => ({
  dists: pairs.filter((_, i) => i % 2 === 0),
  nums: pairs.filter((_, i) => i % 2 === 1),
})

/** The width of each bay. */
export function handlerDataList(pairs: SpacingPairs): number[] {
  const { dists, nums } = getDistAndNumByResultData(pairs)
  return dists.flatMap((dist, i) => Array<number>(nums[i]).fill(dist))
}

/** More bays than any building has; a count that is mistyped must not stop the page. */
const MOST = 1000

export function spacingText(pairs: SpacingPairs): string {
  const { dists, nums } = getDistAndNumByResultData(pairs)
  return dists.map((dist, i) => (nums[i] === 1 ? `${dist}` : `${nums[i]}*${dist}`)).join(' ')
}

/** Equal neighbours as one: what a list of widths looks like when it is typed. */
export function pairsOf(widths: readonly number[]): number[] {
  const pairs: number[] = []
  for (const width of widths)
    if (pairs.at(-2) === width) pairs[pairs.length - 1]++
    else pairs.push(width, 1)
  return pairs
}

function readPiece(piece: string): number[] | undefined {
  const parts = piece.split('*')
  if (parts.length > 2) return []
  const numbers = parts.map(Number)
  if (!numbers.every((number) => number > 0 && Number.isFinite(number))) return undefined
  if (numbers.length === 1) return [numbers[0], 1]
  const [count, dist] = numbers
  return Number.isInteger(count) && count <= MOST ? [dist, count] : undefined
}

/** "3*3600 4200" as pairs. What can't be read leaves the former pairs, with their text. */
export function updateShowDataList(
  text: string,
  former: SpacingPairs,
): { text: string; pairs: SpacingPairs; isRead: boolean } {
  const pieces = plainSigns(text).split(/\s+/).filter(Boolean).map(readPiece)
  if (pieces.includes(undefined)) return { text: spacingText(former), pairs: former, isRead: false }
  return { text, pairs: pieces.flat() as number[], isRead: true }
}
