import type { DbCustomDoorWindow } from '../../../objects/opening/opening.ts'

const inOrder = new Intl.Collator(undefined, { numeric: true })

/** One row for each number, with how many openings have it. Sizes that differ under one number show in rows of their own. */
export function scheduleRows(openings: readonly DbCustomDoorWindow[]): [string, string, string, string][] {
  const counts = new Map<string, number>()
  for (const { customedProps } of openings) {
    const { tag = '', width, height } = customedProps
    const key = JSON.stringify([tag, String(Math.round(width)), String(Math.round(height))])
    counts.set(key, (counts.get(key) ?? 0) + 1)
  }
  return [...counts]
    .map(([key, count]): [string, string, string, string] => {
      const [tag, width, height] = JSON.parse(key) as string[]
      return [tag, width, height, String(count)]
    })
    .sort((a, b) =>
      !a[0] === !b[0] ? inOrder.compare(a.slice(0, 3).join(' '), b.slice(0, 3).join(' ')) : a[0] ? -1 : 1,
    )
}
