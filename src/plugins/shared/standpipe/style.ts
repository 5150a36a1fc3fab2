/** How a standpipe is drawn, as its inner radius tells. */
export type StandpipeStyle = 'solid' | 'single' | 'double'
export const SOLID = -1
export const SINGLE = 0

export const styleOf = (radiusOfSmallCircle: number): StandpipeStyle =>
  radiusOfSmallCircle === SOLID ? 'solid' : radiusOfSmallCircle === SINGLE ? 'single' : 'double'

export const smallCircle = (style: string, radius: number): number =>
  style === 'solid' ? SOLID : style === 'double' ? radius / 2 : SINGLE
