import type { PipelineKind } from '../../settings/kinds.ts'
import { kindKey, nozzleKinds, nozzleSymbol, systemSymbol } from '../fixtures/nozzleKinds.ts'

export const WarnLevelEnum = {
  Light: 'Light',
  MiddleFirst: 'MiddleFirst',
  MiddleSecond: 'MiddleSecond',
  Serious: 'Serious',
  Custom: 'Custom',
} as const
export type WarnLevel = (typeof WarnLevelEnum)[keyof typeof WarnLevelEnum]

/** How far apart sprinklers may stand, in millimetres. */
export const hazardSpacings: Readonly<Record<WarnLevel, number>> = {
  Light: 4400,
  MiddleFirst: 3600,
  MiddleSecond: 3400,
  Serious: 3400,
  Custom: 3400,
}

/** Along what the sprinklers of a grid are joined by pipes. */
export const ConnectPipeWayEnum = { RowConnect: 'RowConnect', ColConnect: 'ColConnect', None: 'None' } as const
export type ConnectPipeWay = (typeof ConnectPipeWayEnum)[keyof typeof ConnectPipeWayEnum]

/** Free ones show how far it is to the last one. */
export const ArrangeTypeEnum = { Free: 'Free', Plain: 'Plain' } as const

/** What the panels beside all commands that place sprinklers ask for. */
export interface NozzleParams {
  /** Of `nozzleKinds`, by its key. */
  kind: string
  /** Metres. */
  elevation: number
  /** The system on whose layer they come. */
  pipeLineType: PipelineKind
  isProtectionRadius: boolean
  /** How it is drawn in plans; there once the library has been read. */
  symbolId?: string
  /** How it is drawn in system diagrams. */
  associateSystemId?: string
}
export interface FreeNozzleParams extends NozzleParams {
  connectPipe: boolean
  angleByLastLine: boolean
  showsDistance: boolean
}
export interface RectNozzleParams extends NozzleParams {
  warnLevel: WarnLevel
  maxRowSpacing: number
  maxColSpacing: number
  rowAngle: number
  connectPipeWay: ConnectPipeWay
}
export interface IntersectNozzleParams extends NozzleParams {
  auxiliaryLineAsLayer: boolean
  pipeLineAsAuxiliaryLine: boolean
}

interface Symbols {
  plan: readonly { id: string; description?: string }[]
  system: readonly { id: string; description?: string }[]
}

const kindOf = (key: string) => nozzleKinds.find((one) => kindKey(one) === key) ?? nozzleKinds[0]

/** The symbols that belong to a kind. While the library is being read there are none. */
export const symbolsOfKind = (kind: string, symbols?: Symbols) => ({
  symbolId: (symbols && nozzleSymbol(kindOf(kind), symbols.plan)) ?? '',
  associateSystemId: (symbols && systemSymbol(kindOf(kind), symbols.system)) ?? '',
})

/** Symbols chosen last time stay, as long as the library has them. */
export function knownSymbols({ kind, symbolId, associateSystemId }: NozzleParams, symbols: Symbols) {
  const usual = symbolsOfKind(kind, symbols)
  const known = (list: Symbols['plan'], id?: string) => list.find((one) => one.id === id)?.id
  return {
    symbolId: known(symbols.plan, symbolId) ?? usual.symbolId,
    associateSystemId: known(symbols.system, associateSystemId) ?? usual.associateSystemId,
  }
}

/** A hazard level brings its spacings. Spacings of one's own belong to no level. */
export function onChangeWarn(changes: Partial<RectNozzleParams>): Partial<RectNozzleParams> {
  const { warnLevel } = changes
  if (warnLevel) {
    const spacing = hazardSpacings[warnLevel]
    return { ...changes, maxRowSpacing: spacing, maxColSpacing: spacing }
  }
  const isOwn = 'maxRowSpacing' in changes || 'maxColSpacing' in changes
  return isOwn ? { ...changes, warnLevel: WarnLevelEnum.Custom } : changes
}

/** What a command places, and how it places it. Made anew from the values of its panel whenever they change. */
export function nozzleRecord<P extends NozzleParams & { showsDistance?: boolean }>(params: P) {
  const { kind, elevation, symbolId = '', associateSystemId = '', showsDistance, ...options } = params
  const arrangement = showsDistance ? ArrangeTypeEnum.Free : ArrangeTypeEnum.Plain
  return {
    nozzleData: { symbolId, customedProps: { ...kindOf(kind), elevation, associateSystemId } },
    jigData: { ...options, ...(showsDistance !== undefined && { arrangement }) },
  }
}
