/*
 * Keeps, moves or drops the stored picture of a dimension, which consists of lists of pieces and a
 * block with its own placement. `hasPicture` tells whether there is one, `withoutPicture` gives a
 * record that has none, and `movedPicture` gives just the attributes that a transform changes.
 * Pieces may be stored as JSON text or as objects, and keep their form when moved.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { EntityAttrs } from '#database/core/objects/entity.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import { combined, placementMatrix, placementOf } from '../block/placement.ts'
import type { DimensionAttrs } from './record.ts'

/** What another program drew for a dimension. It is shown until the dimension changes, and moves with it. */

type Picture = Pick<
  DimensionAttrs,
  | 'multiTexts'
  | 'annos'
  | 'lines'
  | 'hatches'
  | 'blockReferences'
  | 'extractId'
  | 'dimBlockPosition'
  | 'dimBlockRotation'
  | 'dimBlockSx'
  | 'dimBlockSy'
>

const lists = ['multiTexts', 'annos', 'lines', 'hatches', 'blockReferences'] as const

/**
 * Empty lists don't count, so a record from `withoutPicture` has no picture.
 */
export const hasPicture = (attrs: DimensionAttrs): boolean =>
  Boolean(attrs.extractId) || lists.some((key) => attrs[key]?.length)

export function withoutPicture<A extends DimensionAttrs>(attrs: A): A {
  // Works on a shallow copy and puts new arrays in it, which leaves the lists of the given record
  // as they were.
  const next = { ...attrs }
  for (const key of lists) if (next[key]?.length) next[key] = []
  for (const key of ['extractId', 'dimBlockPosition', 'dimBlockRotation', 'dimBlockSx', 'dimBlockSy'] as const)
    delete next[key]
  return next
}

function moved(drawing: DbDrawing, typeName: string, item: unknown, tf: MatrixRecord): unknown {
  const isText = typeof item === 'string'
  try {
    const record = (isText ? JSON.parse(item) : item) as EntityAttrs
    const piece = drawing.createTempEntity(typeName, { ...record })
    piece.transformBy(tf)
    const { attrs } = piece
    // Keeps just the keys the record came with, so other attributes of the temporary entity aren't
    // stored.
    const next = Object.fromEntries(Object.keys(record).map((key) => [key, attrs[key]]))
    return isText ? JSON.stringify(next) : next
  } catch {
    // A piece that can't be read or transformed is returned as it was, and the others still move.
    return item
  }
}

/** The stored pieces after a transform; nothing for a dimension that draws itself. */
export function movedPicture(attrs: DimensionAttrs, drawing: DbDrawing, tf: MatrixRecord): Partial<Picture> {
  const next: Partial<Picture> = {}
  const move = <T>(list: T[], typeName: string) => list.map((item) => moved(drawing, typeName, item, tf) as T)
  if (attrs.lines?.length) next.lines = move(attrs.lines, ObjectNameEnum.Line)
  if (attrs.hatches?.length) next.hatches = move(attrs.hatches, ObjectNameEnum.Hatch)
  if (attrs.blockReferences?.length) next.blockReferences = move(attrs.blockReferences, ObjectNameEnum.BlockReference)
  // Without a block there is no placement to change.
  if (!attrs.extractId) return next
  const { dimBlockPosition: position, dimBlockRotation: rotate, dimBlockSx: sx, dimBlockSy: sy } = attrs
  const placed = placementOf(combined(tf, placementMatrix({ position, rotate, sx, sy })), sy)
  return {
    ...next,
    dimBlockPosition: placed.position,
    dimBlockRotation: placed.rotate,
    dimBlockSx: placed.sx,
    dimBlockSy: placed.sy,
  }
}

/** Records of the arrows that are blocks; an unreadable one counts as empty. */
export const arrowBlocks = ({ blockReferences = [] }: Partial<Picture>): { extractId?: string }[] =>
  (blockReferences ?? []).map((text) => {
    // One result for each text, in the same order, so indices still match.
    try {
      return JSON.parse(text)
    } catch {
      return {}
    }
  })
