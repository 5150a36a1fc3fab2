import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ArchNumberSetting, getNumberSettingPrefix, type NumberingKind } from '../../shared/numberSetting.ts'
import { doorWindowTypes } from '../../shared/openingKinds.ts'
import { isOpening } from './openingProps.ts'

const kinds: Readonly<Record<string, NumberingKind>> = {
  [doorWindowTypes.door]: ArchNumberSetting.DOOR,
  [doorWindowTypes.window]: ArchNumberSetting.WINDOW,
  [doorWindowTypes.hole]: ArchNumberSetting.HOLE,
}

/** What the numbers of a type begin with, whichever list it stands in. */
export function prefixOfType(drawing: DbDrawing, name: string, type: string): string {
  const own = kinds[name] ?? ArchNumberSetting.DOOR
  const lists = [own, ...Object.values(ArchNumberSetting).filter((kind) => kind !== own)]
  for (const kind of lists) {
    const { prefixStr } = getNumberSettingPrefix(drawing, kind, type)
    if (prefixStr && prefixStr !== '-') return prefixStr
  }
  return ''
}

const tenths = (size: number) => String(Math.floor(size / 100 + 0.5)).padStart(2, '0')

/** 900 by 2100 becomes "0921" behind the prefix; without a prefix there is no number. */
export const sizeNumber = (prefix: string, width: number, height: number): string =>
  prefix && prefix + tenths(width) + tenths(height)

/** The first number with this prefix that no other opening has. */
export function nextNumber(opening: DbEntity, prefix: string): number {
  const taken = new Set(
    opening.drawing
      .entities()
      .filter((other) => other.cid !== opening.cid && (!opening.id || other.id !== opening.id) && isOpening(other))
      .map(({ attrs }) => attrs.customedProps.tag),
  )
  let number = 1
  while (taken.has(prefix + number)) number++
  return number
}
