import { isCid } from '#common/ids.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { contentOf, type ContentOwner } from '#database/entities/block/content.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'

const MAX_NAME_LENGTH = 250
const FORBIDDEN = /[\\<>/?":;*|,=`]/

/** The blocks that have a name of their own and can be inserted. */
export const namedBlocks = (drawing: DbDrawing): DbExtract[] =>
  (drawing.extracts as DbExtract[]).filter(({ attrs }) => attrs.name && !attrs.anonymous && !attrs.isTemplate)

export function findBlock(drawing: DbDrawing, name: string, except?: DbExtract): DbExtract | undefined {
  const wanted = name.trim().toLowerCase()
  return namedBlocks(drawing).find((block) => block !== except && block.attrs.name?.toLowerCase() === wanted)
}

/** In the model, on sheets and in other blocks. */
export const insertionsOf = (drawing: DbDrawing, blockId: string): DbEntity[] =>
  [drawing, ...drawing.layouts, ...namedBlocks(drawing)]
    .flatMap((owner) => owner.entities())
    .filter(({ attrs }) => attrs.extractId === blockId)

/** The message that says why a block can't be called so; nothing when it can. */
export function refuseBlockName(name: string): string | undefined {
  const trimmed = name.trim()
  if (!trimmed) return 'noun.minLength'
  if (trimmed.length > MAX_NAME_LENGTH) return 'noun.maxLength'
  return FORBIDDEN.test(trimmed) ? 'noun.TheCharactersAreNotSupported' : undefined
}

/** The same for a name that no other block may have. `renamed` may keep its own, or change its case. */
export const refuseNewBlockName = (drawing: DbDrawing, name: string, renamed?: DbExtract): string | undefined =>
  refuseBlockName(name) ?? (findBlock(drawing, name, renamed) ? 'tips.block.nameTaken' : undefined)

/** A name that nobody had to think of. */
export function freeBlockName(drawing: DbDrawing, stem: string): string {
  const taken = new Set(namedBlocks(drawing).map(({ attrs }) => attrs.name))
  for (let number = 1; ; number++) if (!taken.has(`${stem}${number}`)) return `${stem}${number}`
}

/** Whether the block would show itself if these were in it. */
export const wouldContainItself = (block: ContentOwner, entities: readonly DbEntity[]): boolean =>
  entities.some((entity) => {
    const shown = entity.existBlock() ? (definitionOf(entity) as ContentOwner | undefined) : undefined
    return shown !== undefined && contentOf(shown).contains(contentOf(block))
  })

/** What can't be inserted now: while a block is edited in place, everything in which it stands. */
export function blocksAroundEdited(drawing: DbDrawing): ReadonlySet<string> {
  const { editingExtractId } = drawing
  return new Set(editingExtractId && !isCid(editingExtractId) ? drawing.findNestedExtracts(editingExtractId) : [])
}
