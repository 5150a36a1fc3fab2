import { rowLabel, type Text } from '#commands/query/list/rowText.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'

/** What the palette shows of its objects: rows under titles, merged from as many objects as there are. */

/** Whatever describes itself by rows. */
export type Described = Pick<DbEntity, 'getProperty' | 'getPropertyByKey'>

export interface PropertyFormItem extends Omit<PropertyItem, 'name' | 'intlId' | 'intlParams'> {
  /** The attribute path, or a key that the class answers itself. */
  key: string
  displayName: string
  value: unknown
  /** The objects differ in it. */
  isMultiEntityEdit?: boolean
}

export interface PropertyFormGroup {
  name: string
  items: PropertyFormItem[]
}

/** Rows whose values are added up. */
const SUMMED = 'cumulativeArea'

/** Enabled where one of the records fits. */
export const getItemConditionsRes = (
  conditions: readonly Record<string, unknown>[],
  valueOf: (key: string) => unknown,
): boolean => conditions.some((record) => Object.entries(record).every(([key, value]) => valueOf(key) === value))

function isDisabled({ disabled, enableEdit }: PropertyItem, entity: Described): boolean {
  if (enableEdit) return !getItemConditionsRes(enableEdit, (key) => entity.getPropertyByKey(key))
  return disabled ?? false
}

/** Two lengths that come out of different calculations are never the same to the last digit. */
const TOLERANCE = 1e-9
export function isSameValue(a: unknown, b: unknown): boolean {
  if (typeof a !== 'number' || typeof b !== 'number') return a === b
  return a === b || Math.abs(a - b) <= TOLERANCE * Math.max(1, Math.abs(a), Math.abs(b))
}

function hasSameParams({ intlParams: a = {} }: PropertyItem, { intlParams: b = {} }: PropertyItem): boolean {
  for (const key in a) if (a[key] !== b[key]) return false
  for (const key in b) if (!(key in a)) return false
  return true
}
/** Thousands are compared, so texts are only made where the messages differ. */
const isSameLabel = (a: PropertyItem, b: PropertyItem, text: Text): boolean =>
  (a.intlId === b.intlId && hasSameParams(a, b)) || rowLabel(a, text) === rowLabel(b, text)

interface Row {
  item: PropertyItem
  value: unknown
  disabled: boolean
  /** In one of the objects at least. */
  someDisabled: boolean
  differs: boolean
}
interface Rows {
  groupIntlId: string
  rows: Row[]
}

/** Most often it stands where it stood in the first object. */
function findFrom<T>(list: readonly T[], place: number, test: (one: T) => boolean): T | undefined {
  const near = list[place]
  return near !== undefined && test(near) ? near : list.find(test)
}

/**
 * What objects have in common. It begins with the rows of the first one. A row that another lacks drops out, and one in
 * which they differ is read no further, so that thousands are soon merged.
 */
export class CommonRows {
  private readonly groups: Rows[]

  constructor(
    first: Described,
    private readonly text: Text,
  ) {
    this.groups = first.getProperty().map(({ groupIntlId, items }) => ({
      groupIntlId,
      rows: items.map((item) => {
        const disabled = isDisabled(item, first)
        return { item, value: first.getPropertyByKey(item.name), disabled, someDisabled: disabled, differs: false }
      }),
    }))
  }

  add(entity: Described): void {
    const groups = entity.getProperty()
    this.groups.forEach((own, i) => {
      if (!own.rows.length) return
      const other = findFrom(groups, i, ({ groupIntlId }) => groupIntlId === own.groupIntlId)
      own.rows = other ? this.merged(own.rows, other, entity) : []
    })
  }

  private merged(rows: Row[], { items }: PropertyGroup, entity: Described): Row[] {
    let isWhole = true
    rows.forEach((row, i) => {
      const { item } = row
      const other = findFrom(items, i, (one) => one.name === item.name && isSameLabel(one, item, this.text))
      if (!other) {
        isWhole = false
        rows[i] = undefined as never
      } else if (item.name === SUMMED) {
        row.value = (Number(row.value) || 0) + (Number(entity.getPropertyByKey(item.name)) || 0)
      } else {
        row.differs ||= !isSameValue(row.value, entity.getPropertyByKey(item.name))
        row.someDisabled ||= isDisabled(other, entity)
      }
    })
    return isWhole ? rows : rows.filter(Boolean)
  }

  get formGroups(): PropertyFormGroup[] {
    const { text } = this
    const varies = `*${text('noun.property.multi')}*`
    return this.groups.flatMap(({ groupIntlId, rows }) => {
      const items = rows.map(({ item, value, differs, ...row }): PropertyFormItem => {
        const { name: key, intlId: _id, intlParams: _params, ...more } = item
        const shown = differs ? { value: varies, isMultiEntityEdit: true } : { value }
        // Where they agree the first object speaks for all.
        const disabled = differs ? row.someDisabled : row.disabled
        return { ...more, key, displayName: rowLabel(item, text), disabled, ...shown }
      })
      return items.length ? [{ name: text(groupIntlId), items }] : []
    })
  }
}

/** The rows that all objects have, at once. */
export function entitiesToFormData([first, ...others]: readonly Described[], text: Text): PropertyFormGroup[] {
  if (!first) return []
  const rows = new CommonRows(first, text)
  for (const entity of others) rows.add(entity)
  return rows.formGroups
}
