import type { LayerValues } from '#database/layers/layers.ts'

/** Type names of the objects and settings of an electrical drawing. They are stored, so they stay as they are. */
export const ElecObjectNameEnum = {
  Device: 'device',
  WireLayer: 'wireLayer',
  PLANE_WIRING: 'planeWiring',
  FLASHOVER: 'flashover',
  GROUND_WIRE: 'groundWire',
  SENSATION: 'sensation',
  ELECTRICAL_CABINET: 'cabinet',
  LOOP_NUMBER: 'loopNumber',
  bridgeCorner: 'bridgeCorner',
  bridge: 'bridge',
  device: 'device',
  pipe: 'pipe',
  leadWire: 'leadWire',
  BRIDGED_SETTING: 'bridgeSetting',
  WIRE_SETTING: 'wireSetting',
} as const
export type ElecObjectName = (typeof ElecObjectNameEnum)[keyof typeof ElecObjectNameEnum]

/** The block of all signs that tell how many conductors a wire has. */
export const CONDUCTORS_BLOCK = '导线根数'
/** Stands in the names of all blocks of lead wires. */
export const LEAD_WIRE_NAME = '引线'

/** The discipline as commands that it borrows know it: their `subType`. */
export const ELECTRICAL = 'arch-electrical'

const layer = (name: string, color: string, desc: string) => ({
  name,
  color,
  desc,
  lineType: 'Continuous',
  lineWeight: -3,
})

/**
 * Layers of the objects that have none in a setting; wires and trays have theirs there. `getLayerId` and
 * `upsertLayerByAttrs` find the drawing's layer for such a record, or make it.
 */
export const ElecLayers = {
  DEVICE: layer('VET_DEVICE', '3', '电气设备'),
  CABINET: layer('VET_DEVICE', '3', '电气设备'),
  SENSATION: layer('VET_FIRE', '1', '消防设备'),
  LEAD_WIRE: layer('WIRE-引线', '2', '引线'),
  TEXT: layer('VET_TEXT', '7', '电气标注'),
} as const satisfies Record<string, LayerValues>

/** The text style of what is written at devices, wires and cabinets. */
export const ELEC_TEXT_STYLE = '_VEL_DIM'
