/** What can be measured, with the letters that choose it at the command line. */
export const measureKinds = {
  distance: 'D',
  radius: 'R',
  angle: 'A',
  arcLength: 'L',
  area: 'AR',
  coordinate: 'C',
} as const
export type MeasureKind = keyof typeof measureKinds
