import type { Bbox } from '#geometry/base/types.ts'
import { isWide } from './characters.ts'
import { type Alignment, type Delta, getDelta } from './delta.ts'

/** Mean widths of letters one high; a box that is a little too large is found all the same. */
const WIDTH = 0.95
const WIDE_WIDTH = 1.4
const LINE = 1.7

interface Frame {
  width?: number
  widthFactor?: number
  alignment?: Alignment
  verticalMode?: number
}

/** About where a text lies, without looking at a single glyph: a drawing loads a hundred thousand of them. */
export function estimateBox(content: Delta, fontSize: number, frame: Frame): Bbox {
  let line = 0
  let widest = 0
  let lines = 1
  let size = 0
  const limit = frame.width && frame.width > 0 ? frame.width : Infinity
  for (const { insert, attributes } of getDelta(content)) {
    const height = (attributes?.fontSize || fontSize) * (attributes?.height || 1)
    size = Math.max(size, height)
    for (const character of insert) {
      if (character === '\n') {
        lines++
        line = 0
        continue
      }
      line += height * (frame.widthFactor || 1) * (isWide(character) ? WIDE_WIDTH : WIDTH)
      if (line > limit) {
        lines++
        line = 0
        widest = limit
      }
      widest = Math.max(widest, line)
    }
  }
  const width = Math.max(widest, limit === Infinity ? 0 : limit)
  const height = lines * size * LINE
  const left = frame.alignment === 'middle' ? -width / 2 : frame.alignment === 'end' ? -width : 0
  const bottom = frame.verticalMode === 3 ? -height : frame.verticalMode === 2 ? -height / 2 : -size / 4
  return { minX: left, minY: bottom, maxX: left + width, maxY: bottom + height + size / 4 }
}
