import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { readPath } from '#database/core/objects/properties.ts'

/** Styles that are settings of the drawing have the mark among their properties, or under another name. */
const isCurrent = ({ attrs }: DbObject): boolean =>
  ['current', 'isCurrent', 'properties.current'].some((path) => Boolean(readPath(attrs, path)))

/** The current one, and what anything in the drawing names: objects, also in blocks and on sheets, and other styles. */
export function usedStyles<S extends DbObject>(drawing: DbDrawing, styles: readonly S[]): S[] {
  const wanted = new Set(styles.map(({ selId }) => selId))
  const used = new Set(styles.filter(isCurrent).map(({ selId }) => selId))
  const look = (value: unknown, own: string): void => {
    if (typeof value === 'string') {
      if (wanted.has(value) && value !== own) used.add(value)
    } else if (typeof value === 'object' && value !== null) for (const inner of Object.values(value)) look(inner, own)
  }
  for (const object of drawing.dataStore.objects()) {
    if (used.size === wanted.size) break
    if (!object.isDestroyed() && !object.isList) look(object.attrs, object.selId)
  }
  return styles.filter(({ selId }) => used.has(selId))
}
