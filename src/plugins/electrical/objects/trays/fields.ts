/*
 * Describes the system, width and height of a tray as parameter fields; the system comes first
 * because bridgeCorner.ts picks it by position.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { bridgeSystems } from '../../settings/trays/bridgeSetting.ts'

/**
 * Shared by width and height, so both are numbers from 1 to 10,000 mm.
 */
const size = { kind: 'number', min: 1, max: 10_000, unit: 'mm' } as const

export interface BridgeSize {
  system: string
  width: number
  height: number
}

/** Of trays that are drawn and of those that are there. */
export const bridgeFields: readonly ParamField<BridgeSize>[] = [
  {
    ...{ field: 'system', message: 'word.system', kind: 'select', default: bridgeSystems[0] },
    options: bridgeSystems.map((value) => ({ value, message: `electrical.tray.system.${value}` })),
  },
  { field: 'width', message: 'word.width', default: 200, ...size },
  { field: 'height', message: 'word.height', default: 100, ...size },
]
