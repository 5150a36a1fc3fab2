/** Offered until somebody has a list of his own. */
export const LOOP_NUMBERS: readonly string[] = [
  ...['WL1', 'WL2', 'WL3', 'WLE1', 'WLE2', 'WX1', 'WX2', 'WX3', 'WP1', 'WP2', 'WP3'],
  ...['TP1', 'TD1', 'TV1', 'BC1', 'S1', 'K1'],
]

const ranges = ['az', 'AZ', '19'].map((ends) => [ends.charCodeAt(0), ends.charCodeAt(1)] as const)

/** The next or the former loop number. Only its last sign changes, in a circle; other signs than these stay. */
export function stepLoopNumber(text: string, step: 1 | -1): string {
  const code = text.charCodeAt(text.length - 1)
  const range = ranges.find(([first, last]) => code >= first && code <= last)
  if (!range) return text
  const [first, last] = range
  const count = last - first + 1
  return text.slice(0, -1) + String.fromCharCode(first + ((code - first + step + count) % count))
}
