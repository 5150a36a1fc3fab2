import type { DbEntity } from '#database/core/objects/entity.ts'

/**
 * Lets a copy that is shown look like its origin again, down to the texts of its own, so that each move of the pointer
 * begins where the entity stands and not where it was shown last.
 */
export function putBack(copy: DbEntity, origin: DbEntity): void {
  const { id, cid, parent_id } = copy.attrs
  const { id: _id, cid: _cid, ...attrs } = origin.attrs
  copy.replaceAttrs({
    ...attrs,
    ...(id && { id }),
    ...(cid && { cid }),
    ...(parent_id && { parent_id }),
  })
  const children = origin.childEntities()
  const shown = copy.childEntities()
  const isSame = shown.length === children.length && shown.every((child, i) => child.typeName === children[i].typeName)
  if (!isSame) copy.setChildEntities(children.map((child) => child.clone()))
  for (const [i, child] of copy.childEntities().entries()) putBack(child, children[i])
}

/** Notes an entity and its texts as they are now. The answer makes them so again. */
export function remembered(entity: DbEntity): () => void {
  const { attrs } = entity
  const children = entity.childEntities()
  const restore = children.map(remembered)
  return () => {
    entity.replaceAttrs(attrs)
    if (entity.childEntities() !== children) entity.setChildEntities(children)
    for (const one of restore) one()
  }
}
