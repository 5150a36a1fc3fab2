import { getDelta, type RunAttributes } from '#database/entities/text/delta.ts'

/**
 * Multileaders keep the height of their text beside it, and runs of other sizes count from there. Gives the runs so, and
 * the height, when the first run has one of its own.
 */
export function relativeText(delta: string): { delta: string; fontSize?: number } {
  const runs = getDelta(delta)
  const first = runs[0]?.attributes
  if (!first?.fontSize) return { delta }
  const size = first.fontSize * (first.height || 1)
  const resized = runs.map(({ insert, attributes = {} }, i) => {
    const { fontSize, height, ...rest } = attributes as RunAttributes
    const relative = ((fontSize || first.fontSize || size) * (height || 1)) / size
    return { insert, attributes: i ? { ...rest, height: relative } : rest }
  })
  return { delta: JSON.stringify(resized), fontSize: size }
}
