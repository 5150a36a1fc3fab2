import type { DbDrawing } from '#database/core/drawing.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { formatFontFamilyName } from './families.ts'

type TextUser = DbEntity & { lacksLetters?: boolean; getTextFontSet?(): Set<string>; getEditTexts?(): DbEntity[] }

const fontsOf = (entity: TextUser): Set<string> | undefined => entity.getTextFontSet?.()

/** After fonts have arrived: texts that use them are laid out and drawn anew. */
export function reloadTexts(drawing: DbDrawing, fonts: Iterable<string>): void {
  const wanted = new Set([...fonts].map(formatFontFamilyName))
  const uses = (entity: TextUser) =>
    entity.lacksLetters || [...(fontsOf(entity) ?? [])].some((family) => wanted.has(family))
  const changed: DbEntity[] = []
  for (const entity of drawing.activeEntities as TextUser[]) {
    const texts = (entity.getEditTexts?.() ?? [entity]).filter(uses)
    if (!texts.length) continue
    for (const text of texts) text.clearCaches()
    entity.clearCaches()
    changed.push(entity)
  }
  if (!changed.length) return
  drawing.updateEntity(changed)
  drawing.rerenderView()
}
