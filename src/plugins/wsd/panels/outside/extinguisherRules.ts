import {
  extinguisherBoxModelLand,
  extinguisherBoxModelWall,
  extinguisherModels,
  ExtinguisherType,
} from '../../objects/extinguisher/tables.ts'

type Values = Record<string, any>

/** What the panel calls a metre is a hundred in its record. */
export const RADIUS_UNITS = 100

/** The numbers that the panel checks, and what each is when something else was typed. */
export const extinguisherNumbers = { protectiveRadius: 10, scale: 1, boxWidth: 300, boxLength: 400 }
const numbers = Object.entries(extinguisherNumbers)

/** Nothing is drawn at a size of 0; without a radius there is no circle. */
const isFit = ([field, value]: [string, unknown]) =>
  String(value ?? '').trim() !== '' &&
  Number.isFinite(Number(value)) &&
  (Number(value) > 0 || field === 'protectiveRadius')

/** Somebody is about to type a number: the field is empty, or begins with a zero. */
export const isUnfinished = (values: Values): boolean =>
  numbers.some(([field]) => values[field] !== undefined && Number(values[field]) === 0)

/** What there is of a kind. */
export function modelsOf(type: unknown): readonly string[] {
  const kinds = Object.keys(ExtinguisherType) as (keyof typeof ExtinguisherType)[]
  return extinguisherModels[kinds.find((kind) => ExtinguisherType[kind] === type) ?? 'hand']
}

/** The model is one of its kind: the first, unless it is one already. */
export function setModelType(values: Values): Values {
  const models = modelsOf(values.type)
  return models.includes(values.model) ? values : { ...values, model: models[0] }
}

/** What else changes with a value: a box of the trade has its size, and one of another size is none of these. */
export function changeBox(changes: Values): Values {
  const box = [...extinguisherBoxModelLand, ...extinguisherBoxModelWall].find(({ type }) => type === changes.boxModel)
  if (box) return { ...changes, boxWidth: box.width, boxLength: box.height }
  return 'boxWidth' in changes || 'boxLength' in changes ? { ...changes, boxModel: '' } : changes
}

/** The values that the panel shows from now on, and the record for the command when all of them make sense. */
export function needChange(shown: Values): { shown: Values; record?: Values } {
  const wrong = numbers.find(([field]) => !isFit([field, shown[field]]))
  if (wrong) return { shown: { ...shown, [wrong[0]]: wrong[1] } }
  const record = { ...shown, ...Object.fromEntries(numbers.map(([field]) => [field, Number(shown[field])])) }
  return { shown, record: { ...record, protectiveRadius: Number(shown.protectiveRadius) * RADIUS_UNITS } }
}
