/*
 * Tells which operators suit a kind of property and turns a condition into a test for objects.
 * `fits` prepares the wanted text and the pattern once, and the function it returns can then run
 * over many objects. Texts are compared regardless of case.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyKind } from '#database/core/objects/properties.ts'
import { isSameValue } from '../formData.ts'

/** How a property of an object is compared. */
export const operators = [
  { op: 'include', label: 'noun.include', of: 'string' },
  { op: '=', label: 'noun.equal' },
  { op: '<>', label: 'noun.notEqual' },
  { op: '.', label: 'noun.all' },
  { op: '>', label: 'noun.biggerThan', of: 'number' },
  { op: '<', label: 'noun.smallerThan', of: 'number' },
  { op: '*', label: 'noun.match', of: 'string' },
] as const
export type Operator = (typeof operators)[number]['op']

/** Lengths and angles are numbers as well. */
const families: Partial<Record<PropertyKind, 'string' | 'number'>> = {
  string: 'string',
  text: 'string',
  number: 'number',
  'int-number': 'number',
  'linear-unit': 'number',
  'angle-unit': 'number',
  'to-angle': 'number',
}

/**
 * Operators without `of` suit every kind. A kind without a family, such as 'switch', gets only
 * those.
 */
export const operatorsFor = (kind: PropertyKind) =>
  operators.filter((operator) => !('of' in operator) || operator.of === families[kind])

/** "*" stands for any text, "?" for one sign. */
function patternOf(text: string): RegExp {
  // Leaves "*" and "?" unescaped for the next step. 'a.?' becomes ^a\..$, which fits 'a.b' but not
  // 'axb'.
  const escaped = text.replace(/[.+^${}()|[\]\\]/g, '\\$&')
  return new RegExp(`^${escaped.replaceAll('*', '.*').replaceAll('?', '.')}$`, 'is')
}

export interface Condition {
  /** Only objects of this type. */
  typeName?: string
  key: string
  op: Operator
  value: unknown
}

/** Whether an object fits. One without the property never does. */
export function fits({ typeName, key, op, value }: Condition): (entity: DbEntity) => boolean {
  const wanted = String(value ?? '').toLowerCase()
  const pattern = op === '*' ? patternOf(wanted) : undefined
  const isWanted = (own: unknown): boolean => {
    switch (op) {
      case '.':
        return true
      case '>':
        // Text such as 'Room' becomes NaN, and comparing with NaN is false, so neither '>' nor '<'
        // finds it.
        return Number(own) > Number(value)
      case '<':
        return Number(own) < Number(value)
      case 'include':
        return String(own).toLowerCase().includes(wanted)
      case '*':
        return pattern?.test(String(own)) ?? false
      default: {
        const isSame = isSameValue(own, value) || (typeof own === 'string' && own.toLowerCase() === wanted)
        // Serves both operators: '=' needs isSame to be true, '<>' needs it to be false.
        return isSame === (op === '=')
      }
    }
  }
  return (entity) => {
    if (typeName && entity.typeName !== typeName) return false
    const own = entity.getPropertyByKey(key)
    // 0, false and an empty text count as values; only undefined and null mean that the property
    // is missing.
    return own !== undefined && own !== null && isWanted(own)
  }
}
