import type { ParamField } from '#common/program/paramFields.ts'
import { roundTo } from '#common/numbers/rounding.ts'
import { notPositive } from '../positive.ts'
import { lightSources } from './lightSources.ts'

/** How many fixtures light a room, by the lumen method. Metres, lux, lumens and watts. */

/** Where the size of the room is taken from: a polyline, a room or two points. */
export const RoomType = { polyline: -1, room: 0, rectangle: 1 } as const
export type RoomType = (typeof RoomType)[keyof typeof RoomType]

export interface IlluminanceOptions {
  selectRoomType: RoomType
  roomLong: number
  roomWidth: number
  area: number
  /** From the working plane to the lamps. */
  roomHeight: number
  illuminanceRequirementValue: number
  thePowerDensityCanonicalValue: number
  powerDensityCanonicalValues: number[]
  lightSourceClassify: string
  lightSourcesKinds: string
  modelPower: string
  /** Of one light source. */
  luminousFlux: number
  power: number
  sourcesPerFixture: number
  utilizationfactor: number
  maintenanceFactor: number
  /** What ballasts use, as a part of the power of the light sources. */
  ballastLevel: number
  /** The user says how many fixtures there are. */
  inputLights: boolean
  recommendedNumberOfFixtures: number
  illuminanceValueVerification: number
  powerDensity: number
  convertThePowerDensityLimit: number
  /** The value that has to be above zero and isn't. */
  unfit?: Extract<keyof IlluminanceOptions, string>
}

export const ILLUMINANCE = 'archElectrical.illuminanceCalculate'
const name = (field: string) => `${ILLUMINANCE}.${field}`

const distinct = <T>(values: readonly T[]): T[] => [...new Set(values)]
const choices = (values: readonly (string | number)[]) => values.map((value) => ({ value }))
const named = (values: readonly string[]) => values.map((value) => ({ value, message: `name.${value}` }))

type Chosen = Pick<IlluminanceOptions, 'lightSourceClassify' | 'lightSourcesKinds'>
const kindsOf = ({ lightSourceClassify }: Pick<Chosen, 'lightSourceClassify'>): string[] =>
  distinct(
    lightSources.filter((one) => one.lightSourceClassify === lightSourceClassify).map((one) => one.lightSourcesKinds),
  )
const modelsOf = ({ lightSourceClassify, lightSourcesKinds }: Chosen): string[] =>
  lightSources
    .filter((one) => one.lightSourceClassify === lightSourceClassify && one.lightSourcesKinds === lightSourcesKinds)
    .map(({ modelPower }) => modelPower)

const [usual] = lightSources

type Field = ParamField<IlluminanceOptions>
const number = (field: keyof IlluminanceOptions, initial: number, unit?: string): Field => ({
  ...{ field, message: name(field), kind: 'number', default: initial, min: 0, unit },
})

export const roomFields: readonly Field[] = [
  {
    ...{ field: 'selectRoomType', message: name('selectRoomType'), kind: 'select', default: RoomType.rectangle },
    options: Object.entries(RoomType).map(([key, value]) => ({ value, message: name(`from.${key}`) })),
  },
  { ...number('roomLong', 0, 'm'), message: 'word.length' },
  { ...number('roomWidth', 0, 'm'), message: 'word.width' },
  number('roomHeight', 2.25, 'm'),
]
/** The choices follow the class and the kind. */
export const lampFields = (chosen: Chosen): readonly Field[] => [
  {
    ...{ field: 'lightSourceClassify', message: name('lightSourceClassify'), kind: 'select' },
    ...{
      default: usual.lightSourceClassify,
      options: named(distinct(lightSources.map((one) => one.lightSourceClassify))),
    },
  },
  {
    ...{ field: 'lightSourcesKinds', message: name('lightSourcesKinds'), kind: 'select' },
    ...{ default: usual.lightSourcesKinds, options: named(kindsOf(chosen)) },
  },
  {
    ...{ field: 'modelPower', message: name('modelPower'), kind: 'select', default: usual.modelPower },
    options: choices(modelsOf(chosen)),
  },
  { ...number('sourcesPerFixture', 2), min: 1, max: 20 },
  {
    ...{ field: 'ballastLevel', message: name('ballastLevel'), kind: 'select', default: 0 },
    options: [0, 0.1, 0.15, 0.2].map((value) => ({ value, message: name(`ballast.${value * 100}`) })),
  },
]
export const requirementFields = ({
  powerDensityCanonicalValues,
}: Pick<IlluminanceOptions, 'powerDensityCanonicalValues'>): readonly Field[] => [
  number('illuminanceRequirementValue', 300, 'lx'),
  {
    ...{ field: 'thePowerDensityCanonicalValue', message: name('thePowerDensityCanonicalValue'), kind: 'select' },
    ...{ default: 9, options: choices(powerDensityCanonicalValues) },
  },
]
export const factorFields: readonly Field[] = [
  { ...number('utilizationfactor', 0.6), max: 1.2, step: 0.05 },
  { ...number('maintenanceFactor', 0.8), max: 1, step: 0.05 },
]
export const resultFields: readonly Field[] = [
  { field: 'inputLights', message: name('inputLights'), kind: 'switch', default: false },
  {
    ...number('recommendedNumberOfFixtures', 0),
    ...{ min: 1, step: 1, when: ({ inputLights }) => inputLights },
  },
]

const limits = [9, 8]
export const illuminanceFields: readonly Field[] = [
  ...roomFields,
  ...lampFields(usual),
  ...requirementFields({ powerDensityCanonicalValues: limits }),
  ...factorFields,
  ...resultFields,
  // What else is kept has no field of its own.
  ...(
    [
      ['area', 0],
      ['powerDensityCanonicalValues', limits],
      ['luminousFlux', 2600],
      ['power', 28],
      ['illuminanceValueVerification', 0],
      ['powerDensity', 0],
      ['convertThePowerDensityLimit', 9],
    ] as const
  ).map(([field, initial]) => ({ field, message: '', kind: 'number', default: initial })),
]

// ----- light sources -----

/** Another class has other kinds, another kind other models. */
export function updateLightSourceKinds(record: IlluminanceOptions): void {
  const kinds = kindsOf(record)
  if (!kinds.includes(record.lightSourcesKinds)) record.lightSourcesKinds = kinds[0] ?? ''
  record.modelPower = modelsOf(record)[0] ?? ''
  readLightSourceModelPower(record)
}

/** "T5-28W-2600lm": from the end the flux comes first, then the power. */
export function readLightSourceModelPower(record: IlluminanceOptions): void {
  if (!record.modelPower) return
  const numbers = (record.modelPower.match(/\d+/g) ?? []).map(Number).filter((value) => value > 0)
  record.luminousFlux = numbers.at(-1) ?? 0
  record.power = numbers.at(-2) ?? 0
}

// ----- the room -----

/** Rooms that aren't rectangles count as large as the box around them. */
export function takeRoom(roomLong: number, roomWidth: number, record: IlluminanceOptions): void {
  Object.assign(record, { roomLong, roomWidth, area: roundTo(roomLong * roomWidth, 6) })
}

export const roomIndex = ({ roomLong, roomWidth, roomHeight }: IlluminanceOptions): number =>
  (roomLong * roomWidth) / (roomHeight * (roomLong + roomWidth))

// ----- what the room needs -----

export interface RequirementAnswer {
  illuminanceIsRequired?: number
  currentValueOfPowerDensity: number | '-'
  targetValueOfPowerDensity: number | '-'
}

export function takeRequirement(answer: RequirementAnswer, record: IlluminanceOptions): void {
  const { currentValueOfPowerDensity: current, targetValueOfPowerDensity: target } = answer
  const densities = [current, target].map((density) => (density === '-' ? 0 : density))
  record.illuminanceRequirementValue = answer.illuminanceIsRequired ?? 0
  record.thePowerDensityCanonicalValue = densities[0]
  record.powerDensityCanonicalValues = distinct(densities)
}

/** The number of fixtures, the light that they give and the power that they take. A value of zero changes none of it. */
export function calculateLightsNums(record: IlluminanceOptions): void {
  const { illuminanceRequirementValue: E, area, utilizationfactor: U, maintenanceFactor: K } = record
  record.unfit = notPositive(record, ['maintenanceFactor', 'utilizationfactor', 'area', 'luminousFlux'])
  if (record.unfit) return
  const flux = record.luminousFlux * record.sourcesPerFixture
  if (!record.inputLights) record.recommendedNumberOfFixtures = Math.max(roundTo((E * area) / (flux * U * K), 0), 1)
  const count = record.recommendedNumberOfFixtures
  const power = count * record.power * record.sourcesPerFixture
  record.illuminanceValueVerification = roundTo((count * U * K * flux) / area, 2)
  record.powerDensity = roundTo(((record.ballastLevel + 1) * power) / area, 2)
  record.convertThePowerDensityLimit = record.thePowerDensityCanonicalValue
}

/** What follows when the user changes some values. */
export function changed(before: IlluminanceOptions, changes: Partial<IlluminanceOptions>): IlluminanceOptions {
  const next = { ...before, ...changes }
  if ('roomLong' in changes || 'roomWidth' in changes) takeRoom(next.roomLong, next.roomWidth, next)
  if ('lightSourceClassify' in changes || 'lightSourcesKinds' in changes) updateLightSourceKinds(next)
  if ('modelPower' in changes) readLightSourceModelPower(next)
  calculateLightsNums(next)
  return next
}
