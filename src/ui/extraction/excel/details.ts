import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Bbox } from '#geometry/base/types.ts'
import { contentOf, isText } from '../rows/entityRows.ts'
import type { Orientation } from './sheetSettings.ts'

/** Finds values in title blocks: "Material" and what stands beside it. */

export interface PlacedText {
  text: string
  box: Bbox
}

type WithPieces = DbEntity & { entities?(): DbEntity[] }

/** The texts of the drawing, and those in its blocks. */
export const textPool = (entities: readonly DbEntity[]): PlacedText[] =>
  entities.flatMap((entity): PlacedText[] => {
    if (entity.isDestroyed()) return []
    if (isText(entity)) return [{ text: contentOf(entity), box: entity.bbox() }]
    return entity.existBlock() ? textPool((entity as WithPieces).entities?.() ?? []) : []
  })

const plain = (text: string) => text.replace(/[\s:：]/g, '').toLowerCase()

/** How far away a box is in a direction; nothing for one that isn't there. */
function gapTo(from: Bbox, to: Bbox, orientation: Orientation): number | undefined {
  const isBeside = to.minY < from.maxY && to.maxY > from.minY
  const isInLine = to.minX < from.maxX && to.maxX > from.minX
  const gaps: Record<Orientation, [boolean, number]> = {
    right: [isBeside, to.minX - from.maxX],
    left: [isBeside, from.minX - to.maxX],
    down: [isInLine, from.minY - to.maxY],
    up: [isInLine, to.minY - from.maxY],
  }
  const [isThere, gap] = gaps[orientation]
  // Letters of neighbours may overlap a little.
  return isThere && gap > -0.1 * (from.maxY - from.minY) ? gap : undefined
}

export function readDetail(pool: readonly PlacedText[], key: string, orientation: Orientation): string {
  const wanted = plain(key)
  const label = wanted ? pool.find(({ text }) => plain(text) === wanted) : undefined
  if (!label) return ''
  let [best, least] = ['', Infinity]
  for (const other of pool) {
    const gap = other === label ? undefined : gapTo(label.box, other.box, orientation)
    if (gap !== undefined && gap < least) [best, least] = [other.text, gap]
  }
  return best
}
