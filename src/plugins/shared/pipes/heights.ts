/** Metres. Whoever lays one pipe over another leaves more between them: what differs less comes from a fall. */
const SAME_HEIGHT = 0.03

/** Whether pipes at these heights meet. */
export const isLevel = (a: number, b: number): boolean => Math.abs(a - b) < SAME_HEIGHT

interface Falling {
  /** In drawing units. */
  length: number
  /** Of a level one, in older drawings, for its label alone. */
  slope: number
}

/** How far a pipe falls from its start to its end, in metres for a metre. */
export const slopeBetween = ([start, end]: readonly [number, number], { length, slope }: Falling): number =>
  start === end || !length ? slope : Math.round(((start - end) * 1e9) / length) / 1e6
export const heightAfter = (start: number, { length, slope }: Falling): number => start - (slope * length) / 1000

/** Whether something at a height lies between two others, which may come in any order. */
export const isBetween = (height: number, [a, b]: readonly [number, number]): boolean =>
  height > Math.min(a, b) - SAME_HEIGHT && height < Math.max(a, b) + SAME_HEIGHT
