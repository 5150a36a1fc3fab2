import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO, getUDO, setUDO } from '#database/core/tables/udo.ts'
import type { Redrawn } from '#database/styles/tables.ts'

/**
 * Settings of which a drawing stores only what differs from the built-in values, so that better ones reach every
 * drawing that has none of its own. Lists are compared by place: their difference is a record of places.
 */

type Held = Record<string, unknown>
const isHolder = (value: unknown): value is Held => typeof value === 'object' && value !== null
const isDate = (value: unknown): value is Date => value instanceof Date
const isEmpty = (value: unknown): boolean => isHolder(value) && !isDate(value) && !Object.keys(value).length

/** What makes `rhs` of `lhs`. What `rhs` lacks is there without a value. A key may be left out at every depth. */
export function diff(lhs: unknown, rhs: unknown, excludeKey?: string): any {
  if (lhs === rhs) return {}
  if (!isHolder(lhs) || !isHolder(rhs)) return rhs
  if (isDate(lhs) || isDate(rhs)) return lhs.valueOf() === rhs.valueOf() ? {} : rhs
  const result: Held = {}
  for (const key of Object.keys(lhs)) if (key !== excludeKey && !Object.hasOwn(rhs, key)) result[key] = undefined
  for (const [key, value] of Object.entries(rhs)) {
    if (key === excludeKey) continue
    const changed = Object.hasOwn(lhs, key) ? diff(lhs[key], value, excludeKey) : value
    const isEmptied = isEmpty(value) && !isEmpty(lhs[key])
    if (!Object.hasOwn(lhs, key) || !isEmpty(changed) || isEmptied) result[key] = changed
  }
  return result
}

/** The other way round: new values, so that nobody writes into the built-in ones. */
function merged(base: unknown, change: unknown): unknown {
  if (change === undefined) return structuredClone(base)
  if (!isHolder(base) || !isHolder(change) || isDate(base) || isDate(change)) return structuredClone(change)
  const result = (Array.isArray(base) ? [...base] : { ...base }) as Held
  for (const key of Object.keys(base)) result[key] = merged(base[key], change[key])
  for (const key of Object.keys(change)) if (!Object.hasOwn(base, key)) result[key] = structuredClone(change[key])
  return result
}

/** The settings in force, or one branch of them. A difference that the caller knows takes the place of the stored one. */
export function getUDOFullData(
  drawing: DbDrawing,
  defaultValue: Record<string, any>,
  type: string,
  key?: string,
  ductSetting?: Record<string, any>,
): any {
  const stored = findUDO(drawing, type)?.properties
  if (!key) return merged(defaultValue, ductSetting ?? stored)
  return merged(defaultValue[key], ductSetting?.[key] ?? stored?.[key] ?? undefined)
}

/** The same, made once for each stored state. Nobody writes into it. */
export function keptFullData<T extends object>(drawing: DbDrawing, defaultValue: T, type: string): Readonly<T> {
  const stored = findUDO(drawing, type)
  if (!stored) return defaultValue
  const known = stored.getCache<{ from: object; full: T }>('full')
  if (known?.from === stored.properties) return known.full
  const full: T = getUDOFullData(drawing, defaultValue, type)
  stored.setCache('full', { from: stored.properties, full })
  return full
}

/** Stores the settings in a step without a name. A value that is the built-in one again is no longer stored. */
export function setUDODiff(
  { drawing, view }: { drawing: DbDrawing; view?: Redrawn },
  type: string,
  { newValue, defaultVal }: { newValue: object; defaultVal: object },
  excludeKey?: string,
): void {
  const transaction = new BatchRequestTransaction(drawing, view)
  const setting = getUDO(drawing, type)
  const { properties } = setting
  const kept = excludeKey && Object.hasOwn(properties, excludeKey) ? { [excludeKey]: properties[excludeKey] } : {}
  setting.updateProperties(() => ({ ...diff(defaultVal, newValue, excludeKey), ...kept }))
  setUDO(setting, transaction, type)
  void transaction.commit()
}
