import { sessionTexts } from '#common/page/storage.ts'
import { lastUsed } from '../../framework/lastUsed.ts'

const KEY = 'circleRadius'

/** Offered for the next circle while the window is open. */
export const lastRadius = {
  get(factor = 1): number | undefined {
    return lastUsed.get<number>(KEY, 0, sessionTexts) * factor || undefined
  },
  set(radius: number): void {
    lastUsed.set(KEY, Number(radius.toFixed(4)), sessionTexts)
  },
}
