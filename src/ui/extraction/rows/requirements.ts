import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import { bboxToRect } from '#geometry/base/bboxMath.ts'

/** The numbered notes of a drawing: each is an item of its own in the list. */

const TITLE = /技术规范|技术要求|技术说明|品质要求|technical requirements|технические требования/i

export const isRequirement = (text: string): boolean => TITLE.test(text)

/** Notes within a block, as one text; nothing when the block holds none or begins with something else. */
export function textOfBlock(entity: DbEntity): string | undefined {
  if (entity.typeName !== ObjectNameEnum.BlockReference) return undefined
  const held = definitionOf(entity)?.entities() ?? []
  const texts = held.filter(isDbMultiText).map(({ attrs }) => deltaText(attrs.delta))
  return isDbMultiText(held[0]) && texts.some(isRequirement) ? texts.join('\n') : undefined
}

/** Of the height of the letters, for notes whose lines are texts of their own. */
const LINE = 1.7
const COMPLETE = 20

/** The note with the texts below it that go on with it. `radio` is the scale of the drawing. */
export function dealTechReqTexts(note: DbMultiText, texts: readonly DbMultiText[], radio: number): DbMultiText[] {
  const { height } = bboxToRect(note.bbox())
  const chain = [note]
  if (height > COMPLETE * radio) return chain
  for (let last: DbMultiText | undefined = note; last; ) {
    const box = last.bbox()
    last = texts.find((text) => {
      const below = text.bbox()
      const gap = box.minY - below.maxY
      return !chain.includes(text) && Math.abs(below.minX - box.minX) < LINE * radio && gap > 0 && gap < LINE * radio
    })
    if (last) chain.push(last)
  }
  return chain
}

const ITEM = /\d+[.、](?=\D)/

/** Lines of letters need a blank between them, those of characters none. */
const joined = (first: string, second: string): string =>
  first + (/[\u2e80-\uffef]\s*$/.test(first) ? '' : ' ') + second

/** The items of a note. Its title goes with the first one, and what has no number with the one before. */
export function splitMultiText(note: string): string[] {
  const lines = note
    .replace(/[;；。]/g, '$&\n')
    .replace(/(?<!\d)\./g, '.\n')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
  const items: string[] = []
  for (const line of lines) {
    const last = items.at(-1)
    if (last === undefined || (ITEM.test(line) && ITEM.test(last))) items.push(line)
    else items[items.length - 1] = joined(last, line)
  }
  return items
}
