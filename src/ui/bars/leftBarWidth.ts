import { localTexts } from '#common/page/storage.ts'

export const WIDTH_KEY = 'leftbarWidth'
export const NARROW = 36
/** From here on there is room for names. */
export const WIDE = 120
/** And from here on for short names as well. */
export const ROOMY = 170
const WIDEST = 320

/** Between the two there is no width: names would be cut. */
export const settle = (width: number) =>
  width < (NARROW + WIDE) / 2 ? NARROW : Math.min(WIDEST, Math.max(WIDE, width))
export const leftBarWidth = () => settle(Number(localTexts.getItem(WIDTH_KEY)) || NARROW)
