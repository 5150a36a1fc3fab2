/*
 * Sorts the selected objects into rows with a name, a specification and a quantity. Each builder
 * picks its kind of object from the drawing's selection and hands it to `grouped` with a key, a
 * description and, for lengths, a measure; statisticRows joins the results and numbers them. The
 * fire count has its own path, which groups the devices it is given by symbol alone.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { $intl } from '#common/program/messages.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbDevice, isDbDevice } from '#database/entities/device/device.ts'
import { distance } from '#geometry/base/vec.ts'
import { itemLength } from '#geometry/polyline/segments.ts'
import { ElecObjectNameEnum, type ElecObjectName, LEAD_WIRE_NAME } from '../../names.ts'
import { isDbCabinet } from '../../objects/cabinets/cabinet.ts'
import { DetectorKind, isDbSensation } from '../../objects/devices/sensation.ts'
import { isDbBridge } from '../../objects/trays/bridge.ts'
import { isDbBridgeCorner } from '../../objects/trays/bridgeCorner.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from '../../objects/wires/planeWiring.ts'
import { tipsOf } from '../../objects/wires/gaps.ts'
import { goesOn } from '../../objects/wires/partedWires.ts'
import { cableOf } from '../../objects/wires/props.ts'

/** What the selected objects of an electrical plan are, and how many or how long. */

export interface StatisticRow {
  /**
   * Stays 0 until statisticRows has joined the rows of all builders.
   */
  no: number
  /** The symbol or block in the column of pictures. */
  preview?: string
  /** An object without a block of its own that stays, and shows what they look like. */
  sample?: string
  name: string
  specification: string
  unit: string
  /** Of all floors, with allowances. */
  num: number
  /** Of one floor; lengths in metres. */
  rowNum: number
  remark: string
  /**
   * Decides on rounding, allowances and the usual unit, not on what the object is: trays go as
   * PLANE_WIRING to be treated as lengths, cabinets as SENSATION to be counted in pieces.
   */
  type: ElecObjectName
}

export interface StatisticParam {
  standardLayers: number
  /** Decimals of lengths. */
  precision: number
  /** Metres that are added to each row of wires. */
  wireMargin: number
  /** Allowances for wires and conduits in per cent. */
  wire: number
  inserting: number
}

/**
 * Drawing units in a metre: a tray of 500 counts as 0.5.
 */
const METRE = 1000
const text = (id: string): string => $intl.formatMessage({ id })

export function getUnitByType(kind: string): string {
  // Takes a stored device type as well as a row type; whatever isn't listed is counted in pieces.
  const units: Readonly<Record<string, string>> = { 灯具: 'lampUnit', [ElecObjectNameEnum.PLANE_WIRING]: 'wireUnit' }
  return text(`archElectrical.statistic.${units[kind] ?? 'deviceUnit'}`)
}

/**
 * Rows of these types are rounded and get margins and allowances; the others are plain counts.
 */
export const lengthTypes: readonly ElecObjectName[] = [
  ElecObjectNameEnum.PLANE_WIRING,
  ElecObjectNameEnum.GROUND_WIRE,
  ElecObjectNameEnum.pipe,
]

/**
 * What a builder must supply; the rest has defaults in `grouped`.
 */
type Described = Pick<StatisticRow, 'name' | 'type'> & Partial<StatisticRow>

/** One row for each key, in the order in which they are met; keys that are whole numbers come first. */
function grouped<T extends DbEntity>(
  entities: readonly T[],
  { standardLayers, precision }: StatisticParam,
  keyOf: (entity: T) => string | number,
  describe: (first: T, key: string) => Described,
  sizeOf: (entity: T) => number = () => 1,
): StatisticRow[] {
  // A plain object puts keys that are whole numbers first, in ascending order. That is why
  // detectors are ordered by kind and not by which was selected first.
  const groups: Record<string, T[]> = {}
  for (const entity of entities) {
    const key = keyOf(entity)
    groups[key] ??= []
    groups[key].push(entity)
  }
  return Object.entries(groups).map(([key, members]) => {
    // The first member speaks for its group, so the key has to cover everything that should keep
    // rows apart.
    const row = describe(members[0], key)
    const rowNum = members.reduce((sum, one) => sum + sizeOf(one), 0)
    const all = rowNum * standardLayers
    // Floors are multiplied before rounding: 1.234 m on 3 floors give 3.702 and then 3.7, not 3
    // times 1.23. rowNum stays unrounded for later changes.
    const num = lengthTypes.includes(row.type) ? roundTo(all, precision) : all
    // The description may replace the defaults before it, such as the unit, but not the two
    // quantities after it.
    return { no: 0, specification: '', unit: getUnitByType(row.type), remark: '', ...row, rowNum, num }
  })
}

type Builder = (drawing: DbDrawing, param: StatisticParam) => StatisticRow[]

/**
 * The symbol's description goes before the name stored with the device, which serves when the
 * symbol or its description isn't there.
 */
const symbolName = (drawing: DbDrawing, { attrs: { symbolId, customedProps } }: DbDevice): string =>
  shownName(drawing.getSymbol(symbolId)?.attrs.description ?? customedProps.name)

/**
 * Detectors are left out because SensationStatistic counts them; they would appear twice
 * otherwise. The unit follows the device type, so lamps get their own.
 */
export const DeviceStatistic: Builder = (drawing, param) =>
  grouped(
    drawing.selectSet.data.filter(isDbDevice).filter((one) => !isDbSensation(one)),
    param,
    ({ attrs }) => attrs.symbolId ?? '',
    (first, preview) => ({
      ...{ name: symbolName(drawing, first), preview, type: ElecObjectNameEnum.device },
      unit: getUnitByType(first.attrs.customedProps.deviceType),
    }),
  )

/**
 * Grouped by kind, not by symbol: detectors of one kind share a row even if drawn differently, and
 * the first one gives the picture. Keys arrive as strings, hence the conversion before comparing;
 * a kind other than heat is named smoke.
 */
export const SensationStatistic: Builder = (drawing, param) =>
  grouped(
    drawing.selectSet.data.filter(isDbSensation),
    param,
    ({ kind }) => kind,
    ({ attrs }, key) => ({
      name: text(`archElectrical.warmSmokeSensation.${Number(key) === DetectorKind.heat ? 'warm' : 'smoke'}`),
      ...{ preview: attrs.symbolId, type: ElecObjectNameEnum.SENSATION },
    }),
  )

/**
 * Fittings are counted in pieces, one row for each width and height.
 */
export const BridgeCornerStatistic: Builder = (drawing, param) =>
  grouped(
    drawing.selectSet.data.filter(isDbBridgeCorner),
    param,
    ({ customedProps: { width, height } }) => `${width}x${height}`,
    (_first, specification) => ({
      ...{ name: text('archElectrical.bridgeCorner'), specification, type: ElecObjectNameEnum.bridgeCorner },
    }),
  )

/**
 * Trays are measured from start to end. Their type makes them lengths in metres, so the wire
 * margin and allowance apply to them as well.
 */
export const BridgeStatistic: Builder = (drawing, param) =>
  grouped(
    drawing.selectSet.data.filter(isDbBridge),
    param,
    ({ customedProps: { width, height } }) => `${width}x${height}`,
    (_first, specification) => ({
      ...{ name: text('archElectrical.bridge'), specification, type: ElecObjectNameEnum.PLANE_WIRING },
    }),
    ({ customedProps: { start, end } }) => distance(start, end) / METRE,
  )

export const ElectricalCabinetStatistic: Builder = (drawing, param) =>
  grouped(
    drawing.selectSet.data.filter(isDbCabinet),
    param,
    ({ customedProps: { length, thickness, height } }) => `${length}x${thickness}x${height}`,
    // Its own block goes with it: the table shows one that stays.
    ({ selId: sample }, specification) => ({
      ...{ name: text('archElectrical.electricalCabinet'), specification, sample },
      type: ElecObjectNameEnum.SENSATION,
    }),
  )

const blockName = (drawing: DbDrawing, { attrs }: DbEntity): string =>
  drawing.getObject(attrs.extractId)?.attrs.name ?? ''
/**
 * A lead wire has no type of its own: it is a block reference whose block name contains
 * LEAD_WIRE_NAME.
 */
const isLeadWire = (entity: DbEntity): boolean =>
  entity.typeName === ObjectNameEnum.BlockReference && blockName(entity.drawing, entity).includes(LEAD_WIRE_NAME)

/**
 * The filter lets through just one typeName, so all lead wires fall into one row, with the block
 * of the first as its picture.
 */
export const LeadWireStatistic: Builder = (drawing, param) =>
  grouped(
    drawing.selectSet.data.filter(isLeadWire),
    param,
    ({ typeName }) => typeName,
    ({ attrs }) => ({
      ...{ name: text('archElectrical.leadWire'), preview: attrs.extractId, type: ElecObjectNameEnum.leadWire },
    }),
  )

/** In older drawings a wire may be cut where others lie over it: to each part belongs half of the gap. */
function lengthOf(wire: DbPlaneWiring): number {
  // A tip with nothing beyond it is measured against itself and adds 0. For a gap of 100, a part
  // whose tip finds the other side gets 50.
  const gaps = tipsOf(wire).map((tip) => distance(tip.point, goesOn(tip)?.point ?? tip.point) / 2)
  return [...wire.pieces.map(itemLength), ...gaps].reduce((sum, length) => sum + length, 0) / METRE
}

/** Wires by model and specification, then the conduits in which they lie by size. */
export const PlaneWireStatistic: Builder = (drawing, param) => {
  const wires = drawing.selectSet.data.filter(isDbPlaneWiring)
  // Given explicitly because ground wires and conduits would get the unit for pieces from
  // getUnitByType.
  const unit = getUnitByType(ElecObjectNameEnum.PLANE_WIRING)
  const labelOf = ({ customedProps }: DbPlaneWiring) => cableOf(customedProps)
  const isPlain = ({ customedProps }: DbPlaneWiring) => customedProps.wiringName === ElecObjectNameEnum.PLANE_WIRING
  const conduitOf = ({ customedProps: { wiringMode, polingR } }: DbPlaneWiring) => `${wiringMode}${polingR}`
  // A wire with a conduit goes into both lists: 1 m and 2.5 m of one cable in SC20 give 3.5 m of
  // wire and 3.5 m of conduit. The wire key includes wiringName, so the same cable under another
  // wiring name gets a row of its own.
  return [
    ...grouped(
      wires,
      param,
      (wire) => `${wire.customedProps.wiringName} ${labelOf(wire)}`,
      (first) => ({
        name: text(isPlain(first) ? 'kind.planeWiring' : `cmd.${first.customedProps.wiringName}`),
        type: isPlain(first) ? ElecObjectNameEnum.PLANE_WIRING : ElecObjectNameEnum.GROUND_WIRE,
        ...{ specification: labelOf(first), unit },
      }),
      lengthOf,
    ),
    ...grouped(
      wires.filter(({ customedProps: { wiringMode, polingR } }) => wiringMode && polingR),
      param,
      conduitOf,
      (first) => ({
        ...{ name: text('archElectrical.statistic.pipe'), specification: conduitOf(first), unit },
        type: ElecObjectNameEnum.pipe,
      }),
      lengthOf,
    ),
  ]
}

/**
 * The order here is the order of the kinds in the table.
 */
const builders = [
  ...[PlaneWireStatistic, LeadWireStatistic, SensationStatistic, DeviceStatistic],
  ...[BridgeCornerStatistic, BridgeStatistic, ElectricalCabinetStatistic],
]
/**
 * Serves as the selection filter and has to accept what the builders look for; a new kind needs an
 * entry both here and in `builders`.
 */
export const isCounted = (entity: DbEntity): boolean =>
  [isDbDevice, isDbPlaneWiring, isDbBridge, isDbBridgeCorner, isDbCabinet, isLeadWire].some((isOne) => isOne(entity))

/** All rows in the order of the table, numbered from 1. */
export const statisticRows = (drawing: DbDrawing, param: StatisticParam): StatisticRow[] =>
  builders.flatMap((build) => build(drawing, param)).map((row, i) => ({ ...row, no: i + 1 }))

// ----- detectors and what else belongs to fire protection -----

export interface FireItem {
  /** In the column of pictures. */
  symbol: string
  name: string
  num: number
}

/**
 * Compared with the type as stored in the drawing, which doesn't go through the messages of the
 * chosen language.
 */
export const isFireDevice = (entity: DbEntity): entity is DbDevice =>
  isDbSensation(entity) || (isDbDevice(entity) && entity.attrs.customedProps.deviceType === '消防')

export function fireItems(devices: readonly DbDevice[]): FireItem[] {
  // A Map keeps the symbols in the order in which they are met. Devices of one symbol share an
  // item whatever their kind, and the first gives the name: two detectors drawn alike become one
  // item with 2.
  const found = new Map<string, FireItem>()
  for (const device of devices) {
    const symbol = device.attrs.symbolId ?? ''
    const item = found.get(symbol) ?? { symbol, name: symbolName(device.drawing, device), num: 0 }
    item.num++
    // Setting a known symbol again leaves its place in the order unchanged.
    found.set(symbol, item)
  }
  return [...found.values()]
}
