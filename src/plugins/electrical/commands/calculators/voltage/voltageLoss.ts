import type { ParamField } from '#common/program/paramFields.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import { notPositive } from '../positive.ts'
import { calculatePanelData, elcLineNames, type LineKind, WIRES_380V, wireLayings } from './lineKinds.ts'

/** How much voltage a line loses, or how long it may be. Kilovolts, kilowatts, amperes and kilometres. */

export interface Load {
  loadOrCurrent: number
  lineLength: number
}

export interface VoltageLoss {
  selectedElcLine: string
  selectedElcLineVersion: string
  selectedSectionalArea: number
  selectedResistance: number
  selectedInductance: number
  /** cos φ. */
  selectedRateRatio: number
  /** "1": loads are given as power; "2": as current. */
  selectedMoment: '1' | '2'
  /** "1": the loss is sought; "2": the length. */
  selectedCalculateType: '1' | '2'
  selectedMatchlineShape: string
  threePhaseWireKind: string
  powerLoad: number
  computedCurrent: number
  lineLengthInput: number
  voltageLossInput: number
  multiLoadData: Load[]
  result?: number
  /** The value that has to be above zero and isn't. */
  unfit?: Extract<keyof VoltageLoss, string>
}

/** Their places in this list are what the formulas go by. */
export const matchlineShapesPanel = ['threePhase', 'twoPhaseWithNeutral', 'lineToLine', 'lineToNeutral']

export const VOLTAGE_LOSS = 'archElectrical.voltageLossCalculate'
const name = (field: string) => `${VOLTAGE_LOSS}.${field}`

const kindOf = (lineName: string): LineKind => calculatePanelData[Math.max(elcLineNames.indexOf(lineName), 0)]
export const is380vWire = ({ selectedElcLine }: VoltageLoss): boolean => selectedElcLine === WIRES_380V

const shapeOf = ({ selectedMatchlineShape }: VoltageLoss): number =>
  matchlineShapesPanel.indexOf(selectedMatchlineShape)
/** Only two of the shapes count several loads along the line, and a length is sought for one. */
export const isShowDescriptionOnly = (record: VoltageLoss): boolean =>
  record.selectedCalculateType !== '1' || shapeOf(record) % 2 === 1

const isSought =
  (type: VoltageLoss['selectedCalculateType']) =>
  ({ selectedCalculateType }: VoltageLoss) =>
    selectedCalculateType === type

/** Their choices follow the kind of line. */
export function voltageLossFields(record: Pick<VoltageLoss, 'selectedElcLine'>): readonly ParamField<VoltageLoss>[] {
  const { elcLineVersions, sectionalArea } = kindOf(record.selectedElcLine)
  const select = (field: keyof VoltageLoss, options: readonly { value: string | number; message?: string }[]) => ({
    ...{ field, message: name(field), kind: 'select', default: options[0].value, options },
  })
  const named = (values: readonly string[]) => values.map((value) => ({ value, message: `name.${value}` }))
  const number = (field: keyof VoltageLoss, initial: number, unit?: string) => ({
    ...{ field, message: name(field), kind: 'number', default: initial, min: 0, unit },
  })
  const texts = (field: string, values: readonly string[]) =>
    values.map((value) => ({ value, message: name(`${field}.${value}`) }))
  return [
    select('selectedElcLine', named(elcLineNames)),
    { ...select('threePhaseWireKind', named(wireLayings)), when: is380vWire },
    select('selectedElcLineVersion', named(elcLineVersions)),
    select(
      'selectedSectionalArea',
      sectionalArea.map((value) => ({ value })),
    ),
    number('selectedResistance', 0, 'Ω/km'),
    number('selectedInductance', 0, 'Ω/km'),
    { ...number('selectedRateRatio', 0.8), max: 1, step: 0.05 },
    select('selectedMatchlineShape', texts('shape', matchlineShapesPanel)),
    select('selectedCalculateType', texts('type', ['1', '2'])),
    select('selectedMoment', texts('moment', ['1', '2'])),
    { ...number('powerLoad', 10, 'kW'), when: ({ selectedMoment }) => selectedMoment === '1' },
    { ...number('computedCurrent', 20, 'A'), when: ({ selectedMoment }) => selectedMoment === '2' },
    { ...number('lineLengthInput', 0.1, 'km'), step: 0.01, when: isSought('1') },
    { ...number('voltageLossInput', 5, '%'), when: isSought('2') },
  ]
}

// ----- the line -----

/** Another kind of line begins with its first version and section. */
export function changeElcLineName(lineName: string, record: VoltageLoss): void {
  const kind = kindOf(lineName)
  record.selectedElcLine = lineName
  record.selectedElcLineVersion = kind.elcLineVersions[0]
  record.selectedSectionalArea = kind.sectionalArea[0]
  record.selectedResistance = kind.elecResistance
  record.selectedInductance = kind.inductance
  // Laying is a choice of its own, and stays.
  if (is380vWire(record)) changeLineVersionAndArea(record)
}

export function changeLineVersionAndArea(record: VoltageLoss): void {
  const { selectedElcLineVersion: version, selectedSectionalArea: section, threePhaseWireKind } = record
  const row = kindOf(record.selectedElcLine).relatedData.find(
    ({ elecversion, sectionarea, wirelineType }) =>
      elecversion === version &&
      sectionarea === section &&
      (!is380vWire(record) || wirelineType === threePhaseWireKind),
  )
  if (!row) return
  record.selectedResistance = row.elecresis
  record.selectedInductance = row.induc
}

/** One more load in the table. */
export function increaseLoad(record: VoltageLoss): void {
  const load = record.selectedMoment === '1' ? 'powerLoad' : 'computedCurrent'
  record.unfit = notPositive(record, [load, 'lineLengthInput'])
  if (record.unfit) return
  const row = { loadOrCurrent: record[load], lineLength: record.lineLengthInput }
  record.multiLoadData = [...record.multiLoadData, row]
}

// ----- formulas -----

export const getSinFromCos = (cos: number): number => Math.sqrt(1 - cos ** 2)

/** Factors for current and power, and the voltage between the conductors that are meant. */
function shapeFactors(shape: number, voltage: number): { current: number; power: number; voltage: number } {
  if (shape === 0) return { current: Math.sqrt(3), power: 1, voltage }
  if (shape === 1) return { current: 1.5 * Math.sqrt(3), power: 2.25, voltage }
  return { current: 2, power: 2, voltage: shape === 3 ? voltage / Math.sqrt(3) : voltage }
}

/** What a load of one at a length of one loses, in per cent. */
function lossPerMoment(shape: number, moment: string, U: number, R: number, X: number, cos: number): number {
  const { current, power, voltage } = shapeFactors(shape, U)
  const sin = getSinFromCos(cos)
  if (moment === '2') return (current / (10 * voltage)) * (R * cos + X * sin)
  return (power / (10 * voltage ** 2)) * (R + (X * sin) / cos)
}

/** In per cent of the voltage. */
export function calculateVolLossFunc(
  shape: number,
  moment: string,
  voltage: number,
  resistance: number,
  reactance: number,
  cos: number,
  tableSum: number,
  powerMoment: number,
  currentMoment: number,
): number {
  const single = moment === '2' ? currentMoment : powerMoment
  const sum = shape === 1 || shape === 3 ? single : tableSum
  return roundTo(lossPerMoment(shape, moment, voltage, resistance, reactance, cos) * sum, 3)
}

/** The length at which a single load loses so much. */
export function calculateLineLengthFunc(
  shape: number,
  moment: string,
  voltage: number,
  resistance: number,
  reactance: number,
  cos: number,
  power: number,
  current: number,
  loss: number,
): number {
  const load = moment === '2' ? current : power
  return roundTo(loss / (lossPerMoment(shape, moment, voltage, resistance, reactance, cos) * load), 3)
}

/** Answers the message that says what is missing. */
export function calcutaleRes(record: VoltageLoss): string | undefined {
  const { selectedMoment: moment, selectedCalculateType: type, multiLoadData, powerLoad, computedCurrent } = record
  const isSingle = isShowDescriptionOnly(record)
  const load = moment === '1' ? 'powerLoad' : 'computedCurrent'
  const single = type === '1' ? ([load, 'lineLengthInput'] as const) : ([load, 'voltageLossInput'] as const)
  record.unfit = notPositive(record, ['selectedResistance', 'selectedRateRatio', ...(isSingle ? single : [])])
  record.result = undefined
  if (record.unfit) return undefined
  if (!isSingle && !multiLoadData.length) return `${VOLTAGE_LOSS}.dataNotEnteredCompletely`
  const shape = shapeOf(record)
  const { computedVoltage } = kindOf(record.selectedElcLine)
  const { selectedResistance: R, selectedInductance: X, selectedRateRatio: cos, lineLengthInput: length } = record
  const sum = multiLoadData.reduce((all, { loadOrCurrent, lineLength }) => all + lineLength * loadOrCurrent, 0)
  const line = [shape, moment, computedVoltage, R, X, cos] as const
  record.result =
    type === '1'
      ? calculateVolLossFunc(...line, sum, powerLoad * length, computedCurrent * length)
      : calculateLineLengthFunc(...line, powerLoad, computedCurrent, record.voltageLossInput)
  return undefined
}

/** What follows when the user changes some values. An answer to other values is gone. */
export function changeValues(changes: Partial<VoltageLoss>, record: VoltageLoss): void {
  Object.assign(record, changes, { unfit: undefined, result: undefined })
  if (changes.selectedElcLine !== undefined) changeElcLineName(changes.selectedElcLine, record)
  else if ('selectedElcLineVersion' in changes || 'selectedSectionalArea' in changes || 'threePhaseWireKind' in changes)
    changeLineVersionAndArea(record)
}
