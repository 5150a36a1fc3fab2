import { findBlock, insertionsOf, refuseBlockName } from '#commands/block/blockNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'

/** What the user has said of a new block. */
export interface CreateBlockOptions {
  blockName: string
  basePoint: Point
  /** The point is picked in the drawing afterwards. */
  setBasePositionOnJig: boolean
  /** So are the objects. */
  setSelectionOnJig: boolean
  /** How many were selected before. */
  entityCount: number
  /** Whether a block takes the place of the objects, or they stay as they are beside it. */
  actionAfterCreation: 'convert' | 'add'
  units: number
  /** The block of that name gets this content. */
  replaceSameNameBlock?: boolean
}

/**
 * Why the block can't be made: a message identifier, or as a number how often the block of that name is inserted. The
 * question about that one comes before those about the letters, since it has them already.
 */
export function verifyOptions(
  { blockName, setSelectionOnJig, entityCount }: CreateBlockOptions,
  drawing: DbDrawing,
): string | number | undefined {
  const refusal = refuseBlockName(blockName)
  if (refusal === 'noun.minLength' || refusal === 'noun.maxLength') return refusal
  const known = findBlock(drawing, blockName)
  if (known) return insertionsOf(drawing, known.selId).length
  if (refusal) return refusal
  return setSelectionOnJig || entityCount ? undefined : 'noun.noSelection'
}

/** What the command is told; what is picked in the drawing is left out. */
export const getChangedData = ({
  blockName,
  basePoint,
  setBasePositionOnJig,
  setSelectionOnJig,
  actionAfterCreation,
  units,
  replaceSameNameBlock,
}: CreateBlockOptions) => ({
  ...(setBasePositionOnJig ? { setBasePositionOnJig } : { basePoint }),
  ...(setSelectionOnJig && { setSelectionOnJig }),
  blockName: blockName.trim(),
  actionAfterCreation,
  units,
  ...(replaceSameNameBlock && { replaceSameNameBlock }),
})
