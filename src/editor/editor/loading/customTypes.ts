import type { ObjectAttrs } from '#database/core/objects/record.ts'

const isTypeKey = (key: string) => key === 'customType' || key === 'sub_type' || key === 'subType'

/** Records within records may be texts themselves. */
const NAMED = /"(?:customType|sub_type|subType)\\*":\\*"([^"\\]+)/g

/** The types of discipline objects that records name. */
export class CustomTypes {
  readonly names = new Set<string>()
  private next = 0

  /** Takes what has come to a list since the last time. Answers whether there is a new name. */
  take(records: readonly ObjectAttrs[]): boolean {
    const { names } = this
    const before = names.size
    for (; this.next < records.length; this.next++) {
      const record = records[this.next]
      const { customType, sub_type, subType } = record
      if (customType) names.add(customType)
      if (sub_type) names.add(sub_type)
      if (subType) names.add(subType)
      if (record.nestedEntities || record.graphics || record.dataArray) this.takeAll(record)
    }
    return names.size > before
  }

  /** At any depth. */
  takeAll(value: unknown): this {
    if (typeof value === 'string') {
      if (value.includes('Type') || value.includes('sub_type'))
        for (const [, name] of value.matchAll(NAMED)) this.names.add(name)
    } else if (Array.isArray(value)) {
      // Most lists are long ones of numbers.
      if (typeof value[0] !== 'number') for (const one of value) this.takeAll(one)
    } else if (value) {
      const record = value as ObjectAttrs
      for (const key in record) {
        const one = record[key]
        if (one && typeof one === 'string' && isTypeKey(key)) this.names.add(one)
        else if (typeof one === 'object' || typeof one === 'string') this.takeAll(one)
      }
    }
    return this
  }
}
