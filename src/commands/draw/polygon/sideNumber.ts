import { sessionTexts } from '#common/page/storage.ts'
import { lastUsed } from '../../framework/lastUsed.ts'

const KEY = 'polygonSides'

/** Offered for the next polygon while the window is open. */
export const sideNumber = {
  get: (): number => lastUsed.get<number>(KEY, 4, sessionTexts),
  set: (value: number): void => lastUsed.set(KEY, value, sessionTexts),
}
