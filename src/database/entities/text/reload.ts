import { isPause, type Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { type BlockContent, contentOf } from '../block/content.ts'
import { formatFontFamilyName } from './families.ts'

type TextUser = DbEntity & {
  lacksLetters?: boolean
  getTextFontSet?(): Set<string>
  parseText?(): string
  getEditTexts?(): DbEntity[]
  handleRenderAnnos?(): DbEntity[]
}

/** Letters that come from other fonts than the text's own, more often than not. */
const SPECIAL = /%%|[^ -~\s]/

/** A text, or the texts that an entity shows without a block, such as the labels of a device. */
const textsOf = (entity: TextUser): TextUser[] =>
  entity.getEditTexts?.() ?? [entity, ...(entity.handleRenderAnnos?.() ?? []), ...entity.childEntities()]

/** What the entities show, the blocks inside blocks included. */
function contentsIn(entities: readonly DbEntity[]): Set<BlockContent> {
  const found = new Set<BlockContent>()
  const add = (content: BlockContent) => {
    if (found.has(content)) return
    found.add(content)
    content.nested().forEach(add)
  }
  for (const entity of entities) {
    const definition = entity.existBlock() ? definitionOf(entity) : undefined
    if (definition) add(contentOf(definition))
  }
  return found
}

/** After fonts have arrived: texts that use them are laid out and drawn anew, also those in blocks. */
export function reloadTexts(drawing: DbDrawing, fonts: Iterable<string>): void {
  const wanted = new Set([...fonts].map(formatFontFamilyName))
  const { longSteps } = drawing
  const reload = () => void longSteps.run(reloading(drawing, wanted))
  // The next font may come while a large drawing still looks for the texts of the last one.
  if (longSteps.isBusy) void longSteps.whenOver().then(reload)
  else reload()
}

function* reloading(drawing: DbDrawing, wanted: ReadonlySet<string>): Parts<void> {
  // Texts that their owner makes when somebody asks, and new records of drawn ones, don't know what was missing.
  const mayHaveLacked = (text: TextUser, owner: TextUser) =>
    (text !== owner || text.lacksLetters === undefined) && SPECIAL.test(text.parseText?.() ?? '')
  const uses = (text: TextUser, owner: TextUser) =>
    text.lacksLetters ||
    [...(text.getTextFontSet?.() ?? [])].some((family) => wanted.has(family)) ||
    mayHaveLacked(text, owner)
  let done = 0
  function* clear(owners: readonly TextUser[]): Parts<TextUser[]> {
    const cleared: TextUser[] = []
    for (const owner of owners) {
      const texts = textsOf(owner).filter((text) => uses(text, owner))
      for (const text of texts) text.clearCaches()
      if (texts.length) owner.clearCaches()
      if (texts.length) cleared.push(owner)
      if (isPause(++done)) yield
    }
    return cleared
  }
  // Sheets that aren't shown now would come up with the old letters.
  const entities = [drawing, ...drawing.layouts].flatMap((space) => space.entities()) as TextUser[]
  const contents = contentsIn(entities)
  const versions = new Map([...contents].map((content) => [content, content.version]))
  // A block that changed says so to those that contain it.
  for (const content of contents) if ((yield* clear(content.owner.entities())).length) content.changed()
  const changed = new Set<DbEntity>(yield* clear(entities))
  for (const entity of entities) {
    const definition = entity.existBlock() ? definitionOf(entity) : undefined
    const content = definition && contentOf(definition)
    if (content && content.version !== versions.get(content)) changed.add(entity)
    if (isPause(++done)) yield
  }
  if (!changed.size) return
  for (const entity of changed) entity.clearCaches()
  // Laying out thousands of texts takes its time: those that draw them do it, a while at a time.
  const { dataStore } = drawing
  dataStore.measureLater(() => {
    for (const entity of changed) if (entity.parent === drawing) dataStore.reindexEntity(entity)
  })
  drawing.updateEntity([...changed])
  drawing.rerenderView()
}
