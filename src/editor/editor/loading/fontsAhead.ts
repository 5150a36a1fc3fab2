import { getTypeCode } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** Text styles stand among the first records of a drawing. */
const LOOKED_AT = 1000

export interface FontFiles {
  fetchAhead?(families: Iterable<string>): void
}

/** Asks for the fonts of a drawing while its records are still coming in. */
export class FontsAhead {
  private next = 0
  private isListed = false

  /** Whoever has fonts of his own gets those, so the list has to be there first. */
  constructor(
    private readonly fonts: FontFiles | undefined,
    list: Promise<unknown>,
  ) {
    void list.then(() => {
      this.isListed = true
    })
  }

  take(records: readonly ObjectAttrs[]): void {
    if (!this.isListed) return
    const end = Math.min(records.length, LOOKED_AT)
    const families: string[] = []
    for (; this.next < end; this.next++) {
      const { id, fileName, bigFontFileName } = records[this.next]
      if (getTypeCode(id) !== TypeEnum.textStyle) continue
      for (const family of [fileName, bigFontFileName]) if (family) families.push(family)
    }
    if (families.length) this.fonts?.fetchAhead?.(families)
  }
}
