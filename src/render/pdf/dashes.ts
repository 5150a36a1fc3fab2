/** The dashes of a line as a page description wants them: a dash, a gap, a dash, … */
export interface PaperDashes {
  dashes: number[]
  phase: number
}

/** No gap may close, or a reader would draw nothing or go on for ever. */
const SMALLEST = 0.01

/**
 * `lengths` are those of the line type: gaps are negative, dots 0. A dot is as long as the line is wide, and takes that
 * from the gaps beside it. `start` is how many patterns lie before the line's beginning.
 */
export function paperDashes(
  lengths: readonly number[],
  period: number,
  start: number,
  width: number,
): PaperDashes | undefined {
  const total = lengths.reduce((sum, length) => sum + Math.abs(length), 0)
  const scale = period / total
  // Neighbours of a kind are one; a text in the line may part them.
  const parts: { isDash: boolean; length: number }[] = []
  for (const length of lengths) {
    const isDash = length >= 0
    const last = parts.at(-1)
    if (last?.isDash === isDash) last.length += Math.abs(length) * scale
    else parts.push({ isDash, length: Math.abs(length) * scale })
  }
  let phase = (((start % 1) + 1) % 1) * period
  if (parts.length < 2) return undefined
  // It has to begin with a dash and to end with a gap.
  if (!parts[0].isDash) {
    const [gap] = parts.splice(0, 1)
    phase = (phase - gap.length + period) % period
    if (parts.at(-1)?.isDash) parts.push(gap)
    else parts[parts.length - 1].length += gap.length
  } else if (parts.at(-1)?.isDash) {
    const last = parts.pop()!
    parts[0].length += last.length
    phase = (phase + last.length) % period
  }
  const count = parts.length
  parts.forEach((part, i) => {
    if (!part.isDash || part.length > 0) return
    const dot = Math.min(width, (parts[(i + 1) % count].length + parts[(i + count - 1) % count].length) / 4)
    part.length = dot
    parts[(i + 1) % count].length -= dot / 2
    parts[(i + count - 1) % count].length -= dot / 2
    // The first one reaches back to before the pattern begins.
    if (i === 0) phase = (phase + dot / 2) % period
  })
  return { dashes: parts.map(({ length }) => Math.max(length, SMALLEST)), phase }
}
