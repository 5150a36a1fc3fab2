import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** In records within records, which may be texts themselves. */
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
    for (const [, name] of JSON.stringify(value).matchAll(NAMED)) this.names.add(name)
    return this
  }
}
