/*
 * Groups styles by the drawing that owns them and sorts each group on its own, so equal names from
 * different drawings never mix.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { sortStyleList } from '#database/styles/sortStyleList.ts'

/** By name: first the drawing's own styles, then those of each referenced drawing. */
export function inOrder<S extends DbObject>(drawing: DbDrawing, styles: readonly S[], nameOf: (style: S) => string) {
  // A Set keeps insertion order, so putting drawing.id first puts its styles first.
  const owners = new Set([drawing.id, ...styles.map(({ attrs }) => attrs.parent_id)])
  const named = styles.map((style) => ({ style, attrs: { name: nameOf(style) } }))
  return [...owners].flatMap((owner) =>
    sortStyleList(named.filter(({ style }) => style.attrs.parent_id === owner)).map(({ style }) => style),
  )
}
