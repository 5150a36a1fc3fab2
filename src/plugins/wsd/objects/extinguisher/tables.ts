/** What the trade offers. */

export const extinguisherDegrees = ['1A', '21B']
/**
 * Compared letter by letter with the names of the text styles in the drawing.
 */
export const extinguisherFontStyle = ['STANDARD', '_VCH_DIM', '_VCH_LABEL', 'ASHADE']
/**
 * Kept as text because they are the values of a select; they become numbers when the label is
 * written.
 */
export const extinguisherFontHeights = ['1.0', '2.0', '2.5', '3.0', '3.5', '5.0', '7.0', '10.0', '14.0', '20.0']

/** Carried, on wheels, and both with their gas under pressure. */
export const ExtinguisherType = { hand: '1', car: '2', handPressure: '3', carPressure: '4' } as const
/**
 * Shares its name with the constant, and stands for its values '1' to '4', not for its keys.
 */
export type ExtinguisherType = (typeof ExtinguisherType)[keyof typeof ExtinguisherType]

/** By their kind; the number is what they hold, in kilograms or litres. */
export const extinguisherModels: Readonly<Record<keyof typeof ExtinguisherType, readonly string[]>> = {
  hand: ['MF/ABC1', 'MF/ABC2', 'MF/ABC3', 'MF/ABC4', 'MF/ABC5', 'MF/ABC6', 'MF/ABC8', 'MF/ABC10'],
  car: ['MFT/ABC20', 'MFT/ABC50', 'MFT/ABC100', 'MFT/ABC125'],
  handPressure: ['MFZ/ABC1', 'MFZ/ABC2', 'MFZ/ABC3', 'MFZ/ABC4', 'MFZ/ABC5', 'MFZ/ABC6', 'MFZ/ABC8', 'MFZ/ABC10'],
  carPressure: ['MFTZ/ABC20', 'MFTZ/ABC50', 'MFTZ/ABC100', 'MFTZ/ABC125'],
}

export interface BoxModel {
  type: string
  height: number
  width: number
}
/**
 * The name follows from the place in the list, three to a group: index 4 gives the series with
 * 2-3, for 660 by 200.
 */
const boxes = (series: string, sizes: readonly (readonly [number, number])[]): BoxModel[] =>
  sizes.map(([height, width], i) => ({ type: `${series}${Math.floor(i / 3) + 1}-${(i % 3) + 2}`, height, width }))
/**
 * Height first, then width. Reordering these would rename the boxes.
 */
const sizes = [
  [290, 160],
  [410, 160],
  [530, 160],
  [460, 200],
  [660, 200],
  [860, 200],
  [520, 200],
  [750, 220],
  [980, 220],
] as const

export const extinguisherBoxModelLand = boxes('XMDF', sizes)
export const extinguisherBoxModelWall = boxes('XMQK', sizes)
