import { noDimension, type WireDimension } from '../objects/wires/props.ts'

/** What a layer of wires has, and the wires on it. */
export interface WireLayerAttrs {
  name: string
  color: string
  lineType: string
  /** Hundredths of a millimetre, as layers have it, or a negative code. */
  lineWeight: number
  desc: string
  /** Offered where wires are drawn. */
  checked: boolean
  loopNumber: string
  dimesion: WireDimension
  /** Its line type tells what it is for, and stays. */
  useLineTypeAndSegment: boolean
}
export interface WireLayerRow {
  attrs: WireLayerAttrs
}
/** A list for each kind of wiring: power, weak current, fire alarm. */
export type WireSettingTable = WireLayerRow[][]

const PREFIX = 'WIRE-'

/** Layers about whose wires only model and specification are asked for: grounding and lightning protection. */
export const JDFL = { jd: `${PREFIX}接地`, js: `${PREFIX}接闪` } as const

type Label = Partial<WireDimension>
type More = Partial<Omit<WireLayerAttrs, 'name' | 'color' | 'loopNumber' | 'dimesion'>>

const row = (category: string, color: string, loopNumber: string, label: Label, more: More = {}): WireLayerRow => ({
  attrs: {
    ...{ name: PREFIX + category, color, loopNumber, desc: category, lineType: 'Continuous', lineWeight: 30 },
    ...{ checked: true, useLineTypeAndSegment: false },
    ...more,
    dimesion: { ...noDimension, ...label },
  },
})
const lettered = (lineType: string): More => ({ lineType, useLineTypeAndSegment: true })

const inWall: Label = { wiringMode: 'SC', polingR: '20', layPos: 'WC' }
const inCeiling: Label = { wiringMode: 'SC', polingR: '20', layPos: 'CC' }
const underFloor: Label = { wiringMode: 'SC', polingR: '20', layPos: 'FC' }

/**
 * The usual layers of the trade with their usual cables. Cross-sections and conduits are to be checked by whoever plans
 * with them. Drawings store what they change by its place here, so rows are only ever added at the end of a list.
 */
export const defaultWireLayers: Readonly<WireSettingTable> = [
  [
    row('照明', '2', 'WL1', { type: 'BV', spec: '3x2.5', ...inCeiling }),
    row(
      '应急照明',
      '1',
      'WLE1',
      { type: 'BV', spec: '3x2.5', ...inCeiling, wireMaterialKind: '3' },
      {
        lineType: 'ELECTRIC_EMERGENCY',
      },
    ),
    row('插座', '3', 'WX1', { type: 'BV', spec: '3x4', ...underFloor }),
    row('动力', '4', 'WP1', { type: 'YJV', spec: '5x6', ...underFloor, polingR: '32' }),
    row('接地', '6', '', { type: '热镀锌扁钢', spec: '40x4' }, lettered('ELECTRIC_PE')),
    row('接闪', '5', '', { type: '热镀锌圆钢', spec: 'φ10' }, lettered('ELECTRIC_LP')),
    row('其他', '7', '', {}),
  ],
  [
    row('电话', '4', 'TP1', { type: 'HYV', spec: '2(2x0.5)', ...inWall }, lettered('ELECTRIC_TP')),
    row('网络', '3', 'TD1', { type: 'UTP', spec: '1(4x2x0.5)', ...inWall }, lettered('ELECTRIC_TD')),
    row('电视', '6', 'TV1', { type: 'SYWV', spec: '1(75-5)', ...inWall }, lettered('ELECTRIC_TV')),
    row('广播', '2', 'BC1', { type: 'RVS', spec: '1(2x1.5)', ...inCeiling }, lettered('ELECTRIC_BC')),
    row('安防', '5', 'SA1', { type: 'RVVP', spec: '1(4x1.0)', ...inCeiling }, lettered('ELECTRIC_SA')),
    row('楼控', '30', 'BA1', { type: 'RVVP', spec: '1(2x1.0)', ...inCeiling }, lettered('ELECTRIC_BA')),
  ],
  [
    row(
      '消防报警',
      '1',
      'S1',
      { type: 'RVS', spec: '2x1.5', ...inCeiling, wireMaterialKind: '3' },
      lettered('ELECTRIC_F'),
    ),
    row(
      '消防联动',
      '10',
      'K1',
      { type: 'KVV', spec: '4x1.5', ...inCeiling, wireMaterialKind: '3' },
      {
        lineType: 'ELECTRIC_CONTROL',
      },
    ),
    row(
      '消防广播',
      '30',
      'FB1',
      { type: 'RVS', spec: '2x1.5', ...inCeiling, wireMaterialKind: '3' },
      lettered('ELECTRIC_FB'),
    ),
    row(
      '消防电话',
      '6',
      'FT1',
      { type: 'RVVP', spec: '2x1.0', ...inCeiling, wireMaterialKind: '3' },
      lettered('ELECTRIC_FT'),
    ),
  ],
]

/** Of the category, such as "照明", or of the layer of that name. */
export const isLayerOf = ({ attrs }: WireLayerRow, category: string): boolean =>
  attrs.name === category || attrs.name === PREFIX + category
