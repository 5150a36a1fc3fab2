/** Metres. Whoever lays one pipe over another leaves more between them: what differs less comes from a fall. */
const SAME_HEIGHT = 0.03

/** Whether pipes at these heights meet. */
export const isLevel = (a: number, b: number): boolean => Math.abs(a - b) < SAME_HEIGHT

/** Whether something at a height lies between two others, which may come in any order. */
export const isBetween = (height: number, [a, b]: readonly [number, number]): boolean =>
  height > Math.min(a, b) - SAME_HEIGHT && height < Math.max(a, b) + SAME_HEIGHT
