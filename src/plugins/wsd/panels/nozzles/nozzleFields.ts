/*
 * Lists the fields of the sprinkler panels, with their defaults, limits and options. The three
 * ways of placing begin with the same common fields and add their own; dimensioning has a separate
 * list. Options built from an enumeration use its values as the ends of their message keys, so
 * each value needs a text in feature.ts. Fields are put together by spreading, where a later
 * property replaces an earlier one.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { heightField, yesNo } from '../../../shared/objects/fields.ts'
import { ConnectModeEnum, NozzleStyleEnum } from '../../objects/valve/nozzle.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { systemOptions } from '../../settings/translated.ts'
import { kindKey } from '../fixtures/nozzleKinds.ts'
import {
  ConnectPipeWayEnum,
  type FreeNozzleParams,
  hazardSpacings,
  type IntersectNozzleParams,
  type NozzleParams,
  type RectNozzleParams,
  WarnLevelEnum,
} from './nozzleRecord.ts'

/** What the panels ask for. The commands beside which they stand hand these in, and begin with their defaults. */

const common: readonly ParamField<NozzleParams>[] = [
  {
    ...{ field: 'kind', message: 'wsd.nozzle.style', kind: 'select' },
    default: kindKey({ style: NozzleStyleEnum.Close, connectMode: ConnectModeEnum.Below }),
  },
  {
    ...{ field: 'pipeLineType', message: 'standpipe.system', kind: 'select' },
    ...{ default: PipelineKind.spray, options: systemOptions },
  },
  heightField,
  yesNo('isProtectionRadius', 'wsd.nozzle.isProtectionRadius'),
]

/**
 * The distance to the last sprinkler is shown unless switched off: its default is set after the
 * spread of yesNo and so replaces the one from there.
 */
export const freeNozzleFields: readonly ParamField<FreeNozzleParams>[] = [
  ...(common as readonly ParamField<FreeNozzleParams>[]),
  yesNo('connectPipe', 'wsd.jl.shieldingLine'),
  yesNo('angleByLastLine', 'wsd.nozzle.angleByLastLine'),
  { ...yesNo('showsDistance', 'wsd.nozzle.showsDistance'), default: true },
]

/**
 * Shared by the largest spacing of rows and of columns, which are asked for in millimetres. The
 * const assertion keeps kind the literal 'number' instead of any string.
 */
const spacing = { kind: 'number', min: 100, max: 100_000, step: 100, unit: 'mm' } as const

/**
 * The defaults of the level and of both spacings have to agree, so all three name MiddleFirst,
 * which gives 3600 mm. Changing only one of them would open the panel with a level that doesn't
 * fit its spacings. Later on, onChangeWarn keeps them together.
 */
export const rectNozzleFields: readonly ParamField<RectNozzleParams>[] = [
  ...(common as readonly ParamField<RectNozzleParams>[]),
  {
    ...{ field: 'warnLevel', message: 'wsd.nozzle.warnLevel', kind: 'select', default: WarnLevelEnum.MiddleFirst },
    options: Object.values(WarnLevelEnum).map((value) => ({ value, message: `wsd.nozzle.hazard.${value}` })),
  },
  {
    ...{ field: 'maxRowSpacing', message: 'wsd.nozzle.maxRowSpacing', ...spacing },
    default: hazardSpacings.MiddleFirst,
  },
  {
    ...{ field: 'maxColSpacing', message: 'wsd.nozzle.maxColSpacing', ...spacing },
    default: hazardSpacings.MiddleFirst,
  },
  {
    ...{ field: 'rowAngle', message: 'wsd.nozzle.rowAngle', kind: 'number', default: 0 },
    ...{ min: -360, max: 360, unit: '°' },
  },
  {
    ...{ field: 'connectPipeWay', message: 'wsd.nozzle.connectPipeWay', kind: 'select' },
    default: ConnectPipeWayEnum.RowConnect,
    options: Object.values(ConnectPipeWayEnum).map((value) => ({ value, message: `wsd.nozzle.${value}` })),
  },
]

/**
 * Beyond the common fields, only two switches about which lines serve as guide lines.
 */
export const intersectNozzleFields: readonly ParamField<IntersectNozzleParams>[] = [
  ...(common as readonly ParamField<IntersectNozzleParams>[]),
  yesNo('auxiliaryLineAsLayer', 'wsd.nozzle.auxiliaryLineAsLayer'),
  yesNo('pipeLineAsAuxiliaryLine', 'wsd.nozzle.pipeLineAsAuxiliaryLine'),
]

/**
 * The values that nozzleSizeFields asks for. The last two matter only while the first is true.
 */
export interface NozzleSizeParams {
  /** Whether the distances from the outer sprinklers to what is beside them are given too. */
  isSideNeedDimension: boolean
  /**
   * Also the end of the message key: 'axis' is shown with wsd.nozzle.to.axis.
   */
  sideDimensionType: 'wall' | 'axis'
  /** How far away that may be, in metres. */
  maxDistance: number
}

/**
 * The first field governs the other two. Since it is on by default, all three apply when the panel
 * opens.
 */
export const nozzleSizeFields: readonly ParamField<NozzleSizeParams>[] = [
  { ...yesNo('isSideNeedDimension', 'wsd.nozzle.isSideNeedDimension'), default: true },
  {
    ...{ field: 'sideDimensionType', message: 'wsd.nozzle.sideDimensionType', kind: 'select', default: 'wall' },
    options: ['wall', 'axis'].map((value) => ({ value, message: `wsd.nozzle.to.${value}` })),
    // Without distances at the ends there is nothing to choose a target for.
    when: ({ isSideNeedDimension }) => isSideNeedDimension,
  },
  {
    ...{ field: 'maxDistance', message: 'wsd.nozzle.maxDistance', kind: 'number', default: 3 },
    ...{ min: 0.1, max: 100, step: 0.1, unit: 'm' },
    // The same condition as for the target, so both fields come and go together.
    when: ({ isSideNeedDimension }) => isSideNeedDimension,
  },
]
