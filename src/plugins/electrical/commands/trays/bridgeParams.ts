import type { ParamField } from '#common/program/paramFields.ts'
import { type BridgeSize, bridgeFields } from '../../objects/trays/fields.ts'

/** What of a tray lies on the clicked points: its centre line, or its left or right side as seen on the way. */
export type HorizontalMode = 'mid' | 'top' | 'bottom'
/** What of it is at the given height. */
export type VerticalMode = 'bottom' | 'mid' | 'top'

export interface BridgeParams extends BridgeSize {
  /** Metres. */
  elevation: number
  horizontalMode: HorizontalMode
  horizontalOffset: number
  verticalMode: VerticalMode
  verticalOffset: number
}

const offset = { kind: 'number', default: 0, min: -100_000, max: 100_000, unit: 'mm' } as const

export const drawingFields: readonly ParamField<BridgeParams>[] = [
  ...bridgeFields,
  {
    ...{ field: 'elevation', message: 'word.elevation', kind: 'number', default: 2.8, unit: 'm', step: 0.1 },
    ...{ min: -1000, max: 1000 },
  },
  {
    ...{ field: 'verticalMode', message: 'electrical.tray.verticalMode', kind: 'select', default: 'bottom' },
    options: ['bottom', 'mid', 'top'].map((value) => ({ value, message: `electrical.tray.vertical.${value}` })),
  },
  { field: 'verticalOffset', message: 'electrical.tray.verticalOffset', ...offset },
  {
    ...{ field: 'horizontalMode', message: 'electrical.tray.horizontalMode', kind: 'select', default: 'mid' },
    options: ['mid', 'top', 'bottom'].map((value) => ({ value, message: `electrical.tray.horizontal.${value}` })),
  },
  { field: 'horizontalOffset', message: 'electrical.tray.horizontalOffset', ...offset },
]

type Heights = Pick<BridgeParams, 'elevation' | 'height' | 'verticalMode' | 'verticalOffset'>

/** Of the bottom, in millimetres. */
export function getBridgeElevation({ elevation, height, verticalMode, verticalOffset }: Heights): number {
  const below = { bottom: 0, mid: height / 2, top: height }[verticalMode]
  // Metres have no exact thousandfold.
  return Math.round((elevation * 1000 + verticalOffset - below) * 1e6) / 1e6
}

type Sides = Pick<BridgeParams, 'width' | 'horizontalMode' | 'horizontalOffset'>

/** How far to the left of the clicked points the centre line runs, for all trays of a run. */
export const changeHorizontalOffset = ({ width, horizontalMode, horizontalOffset }: Sides): number =>
  horizontalOffset + { mid: 0, top: -width / 2, bottom: width / 2 }[horizontalMode]
