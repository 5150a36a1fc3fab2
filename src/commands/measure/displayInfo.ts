import type { Point } from '#geometry/base/types.ts'

/** A line of the measuring panel. */
export interface InfoRow {
  key: string
  label: string
  /** Numbers are lengths, which the panel writes as the drawing does. */
  value: string | number
}

type Text = (id: string, values?: Record<string, string | number>) => string

/** Makes the rows of the measuring panel. */
export const getDisplayInfo = (text: Text) => ({
  getPointsInfo: (points: readonly Point[]): InfoRow[] =>
    points.flatMap(({ x, y }, i) => {
      const label = text('noun.theXPoint', { X: i + 1 })
      return [
        { key: `p${i + 1}X`, label: `${label}: X`, value: x },
        { key: `p${i + 1}Y`, label: `${label}: Y`, value: y },
      ]
    }),
})
