import type { EntityAttrs } from '#database/core/objects/entity.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { LineRecord } from '#geometry/base/types.ts'
import { add, distance, mul, sub } from '#geometry/base/vec.ts'
import type { MultiTextAttrs } from '../multiText/multiText.ts'
import type { DbBaseText } from '../text/baseText.ts'
import { type Alignment, type Delta, getDelta, type RunAttributes } from '../text/delta.ts'

/** Records and frames of the texts of a dimension. */

export type PlacedText = Partial<MultiTextAttrs> & { rotate: number; alignment: Alignment; verticalMode: number }

/** `JSON.parse` for pieces that other programs stored; broken ones are left out. */
export function storedRecords(list: readonly unknown[] | undefined): EntityAttrs[] {
  return (list ?? []).flatMap((item) => {
    if (typeof item !== 'string') return typeof item === 'object' && item ? (item as EntityAttrs) : []
    try {
      const record: unknown = JSON.parse(item)
      return typeof record === 'object' && record ? (record as EntityAttrs) : []
    } catch {
      return []
    }
  })
}

export type StoredTexts = readonly unknown[] | undefined

/** Other programs mark runs as written from top to bottom, which a turned text already is. */
export const upright = (delta: Delta): string =>
  JSON.stringify(
    getDelta(delta).map((run) => {
      const { vertical: _vertical, ...attributes } = (run.attributes ?? {}) as RunAttributes & { vertical?: unknown }
      return { ...run, ...(run.attributes && { attributes }) }
    }),
  )

/** Read from the other side, in the same place. */
export function reversedText({ rotate, alignment, verticalMode, ...attrs }: PlacedText): PlacedText {
  const other = alignment === 'start' ? 'end' : alignment === 'end' ? 'start' : alignment
  return { ...attrs, rotate: rotate + 180, alignment: other, verticalMode: 4 - verticalMode }
}

/** From a text to the side of its frame, relative to its height. */
export const FRAME_SIDE = 0.25

export function widenedFrame(text: DbBaseText, above = 0): LineRecord[] {
  const { leftTop, leftBottom, rightBottom, rightTop } = text.getTextAreaAroundPoints()
  const height = distance(leftTop, leftBottom)
  const right = mul(direction(leftBottom, rightBottom), height * FRAME_SIDE)
  const up = mul(direction(leftBottom, leftTop), above)
  const corners = [
    add(sub(leftTop, right), up),
    sub(sub(leftBottom, right), up),
    sub(add(rightBottom, right), up),
    add(add(rightTop, right), up),
  ]
  return corners.map((p, i) => {
    const q = corners[(i + 1) % 4]
    return { x1: p.x, y1: p.y, x2: q.x, y2: q.y }
  })
}
