/*
 * Describes the settings of a lift: the fields the panel offers, the kinds with their usual sizes,
 * and the link between them. Choosing a kind through linkElevator overwrites the door type and the
 * three sizes but leaves autoSize as it was; changing another field touches that field alone. An
 * unknown kind brings no sizes and is stored as it is.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { defaultElevator, type ElevatorProps } from '../../objects/elevator/geoElevator.ts'

/** What the panel asks. */
export type ElevatorSettings = Pick<
  ElevatorProps,
  'elevatorCategory' | 'doorType' | 'doorWidth' | 'elevatorWidth' | 'elevatorDepth'
> & {
  /** The car takes its size from the shaft. */
  autoSize: boolean
}

/** How doors of lifts open, as the descriptions of their symbols say it. */
export const DOOR_TYPES = ['中分', '旁开'] as const

/** Whether a symbol of the library is the door of such a lift. */
export const isLiftDoor = (description: string, { doorType }: Pick<ElevatorSettings, 'doorType'>): boolean =>
  description.includes('电梯') && description.includes(doorType)

/**
 * The full message key doubles as the stored value of the kind: "guestElevator" becomes
 * "arch.elevator.guestElevator", which linkElevator compares and the select shows. Renaming a key
 * therefore changes the value too.
 */
const category = (
  elevatorCategory: string,
  doorType: (typeof DOOR_TYPES)[number],
  [doorWidth, elevatorWidth, elevatorDepth]: readonly [number, number, number],
): Omit<ElevatorSettings, 'autoSize'> => ({
  elevatorCategory: `arch.elevator.${elevatorCategory}`,
  ...{ doorType, doorWidth, elevatorWidth, elevatorDepth },
})

/** With the usual sizes of the trade. */
export const editableParams = [
  category('buildingElevator', '中分', [900, 1600, 1400]),
  category('guestElevator', '中分', [1100, 2000, 1500]),
  category('doctorElevator', '旁开', [1200, 1400, 2400]),
  category('goodsElevator', '旁开', [1500, 2000, 2300]),
]

/** A category brings its sizes. */
export const linkElevator = (settings: ElevatorSettings, field: string, value: unknown): ElevatorSettings => ({
  ...settings,
  ...(field === 'elevatorCategory' && editableParams.find(({ elevatorCategory }) => elevatorCategory === value)),
  [field]: value,
})

type Field = ParamField<ElevatorSettings>
/**
 * The default comes from defaultElevator and not from the first kind, so these two have to be kept
 * in step by hand. What is passed in more wins over the common part.
 */
const length = (field: 'doorWidth' | 'elevatorWidth' | 'elevatorDepth', more: Partial<Field> = {}): Field => ({
  ...{
    field,
    message: `arch.elevator.${field}`,
    kind: 'number',
    default: defaultElevator[field],
    min: 100,
    unit: 'mm',
  },
  ...more,
})
/**
 * The width of the door doesn't use this condition, since it is still needed with autoSize, as the
 * upper limit.
 */
const isSized = ({ autoSize }: ElevatorSettings) => !autoSize

export const elevatorFields: readonly Field[] = [
  {
    ...{ field: 'elevatorCategory', message: 'arch.elevator.category', kind: 'select' },
    default: editableParams[0].elevatorCategory,
    options: editableParams.map(({ elevatorCategory: value }) => ({ value, message: value })),
  },
  {
    ...{ field: 'doorType', message: 'arch.elevator.doorType', kind: 'select', default: DOOR_TYPES[0] },
    options: [
      { value: DOOR_TYPES[0], message: 'arch.elevator.centerOpening' },
      { value: DOOR_TYPES[1], message: 'arch.elevator.sideOpening' },
    ],
  },
  length('doorWidth'),
  { field: 'autoSize', message: 'arch.elevator.autoSize', kind: 'switch', default: false },
  length('elevatorWidth', { when: isSized }),
  length('elevatorDepth', { when: isSized }),
]
