import { shownName } from '#common/storedNames.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/** "1" ordinary, "2" flame-retardant, "3" fire-resistant. */
export type WireMaterialKind = '1' | '2' | '3'

/** What the label of a wire says. */
export interface WireDimension {
  /** Model, such as "BV"; steel is stored by its own name and shown in the user's language. */
  type: string
  /** Cores and cross-section, such as "3x2.5". */
  spec: string
  wiringMode: string
  /** Diameter of the conduit. */
  polingR: string
  layPos: string
  wireMaterialKind: WireMaterialKind
}

/** At crossings a wire lies over the others, which show a gap; or under them, and shows one; or nothing does. */
export const WiringPosition = { over: 0, under: 1, none: 2 } as const
export type WiringPosition = (typeof WiringPosition)[keyof typeof WiringPosition]

/** Where a wire meets devices it ends as it was clicked, or at their places for wires. */
export const ConnectionType = { asClicked: 0, atDevices: 1 } as const
export type ConnectionType = (typeof ConnectionType)[keyof typeof ConnectionType]

export interface WireProps extends WireDimension {
  loopNumber: string
  /** The label, made from the fields above. */
  annotation: string
  /** Its pieces like those of a polyline, in drawing units. */
  dataArray: PolylineItem[]
  wiringName: string
  drawingRatio: number
  connectionType: ConnectionType
  wiringPosition?: WiringPosition
  /** Of two that cross, the higher one lies on top; of equals the one that was drawn later. */
  rank?: number
  /** The sign that tells how many conductors it has. */
  numberOfWires?: string
  /** Its label is that of its layer, and changes with it. */
  wireFollowLayer?: boolean
}

export const noDimension: WireDimension = {
  type: '',
  spec: '',
  wiringMode: '',
  polingR: '',
  layPos: '',
  wireMaterialKind: '1',
}

export const defaultWire: WireProps = {
  ...noDimension,
  loopNumber: '',
  annotation: '',
  dataArray: [],
  wiringName: ElecObjectNameEnum.PLANE_WIRING,
  drawingRatio: 100,
  connectionType: ConnectionType.atDevices,
}

const prefixes: Readonly<Record<string, string>> = { '2': 'ZR-', '3': 'NH-' }

/** What is bought, such as "NH-BV-3x2.5", as the user reads it. */
export const cableOf = ({ type, spec, wireMaterialKind }: WireDimension): string =>
  `${prefixes[wireMaterialKind] ?? ''}${[shownName(type), spec].filter(Boolean).join('-')}`

/** The label of a wire, such as "ZR-BV-3x2.5-SC20-WC". Nothing without a specification. */
export function dimToStr(dimension: Partial<WireDimension> | undefined): string {
  if (dimension?.spec === undefined) return ''
  const { type = '', spec, wiringMode, polingR = '', layPos, wireMaterialKind = '' } = dimension
  const mode = wiringMode ? `-${wiringMode}${polingR}` : ''
  return `${prefixes[wireMaterialKind] ?? ''}${type}-${spec}${mode}${layPos ? `-${layPos}` : ''}`
}

/** As the user reads it. */
export const shownLabel = ({ type, ...dimension }: WireDimension): string =>
  type || dimension.spec ? dimToStr({ ...dimension, type: shownName(type) }) : ''

/** The same wire with another label; without one as it is. */
export function getCustomedPropsBySetWireDimension<P extends Partial<WireProps>>(
  props: P,
  dimension: Partial<WireDimension> | undefined,
  isFollowLayer = false,
): P {
  if (!dimension) return props
  const { type = '', spec = '', wiringMode = '', polingR = '', layPos = '', wireMaterialKind = '1' } = dimension
  const label: WireDimension = { type, spec, wiringMode, polingR, layPos, wireMaterialKind }
  // A wire of which nothing is known has no label.
  const annotation = type || spec ? dimToStr(label) : ''
  return { ...props, ...label, annotation, wireFollowLayer: isFollowLayer }
}
