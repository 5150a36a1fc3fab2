/*
 * Turns texts that belong together into items of the list. Pieces of sizes that lie loose are
 * merged into one item per group, while notes with technical requirements are chained, joined and
 * split into one item per number. Each item carries a `read` that works its rows out again from
 * the same entities, so it can be called after they have changed.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { contentOf, type ExtractItem, partId, rowOfText } from './entityRows.ts'
import { mergeLooseTexts, type TextRecord } from './looseTexts.ts'
import { dealTechReqTexts, isRequirement, splitMultiText, textOfBlock } from './requirements.ts'

/** Rows that several texts make together. */

type Text = DbBaseText & { getTextContent(): string }

// ----- sizes in pieces -----

/** Whatever a piece of a size may be. */
const PIECE = /^([R⌀∅]?\d[\d.]*|[+±-]\s*[\d.]*)$/

const recordOf = (entity: Text): TextRecord & { entity: Text } => {
  const { minX, maxX } = entity.bbox()
  return {
    entity,
    text: contentOf(entity),
    position: entity.attrs.position,
    fontSize: entity.getFontSize(),
    fontFamily: entity.attrs.fontFamily,
    width: maxX - minX,
    isSingle: !isDbMultiText(entity),
  }
}

export const looseItems = (texts: readonly Text[]): ExtractItem[] =>
  mergeLooseTexts(texts.filter((text) => PIECE.test(contentOf(text))).map(recordOf)).map(({ pieces, text }) => {
    const parts = pieces.map(({ entity }) => entity)
    // The first piece stands for the whole group: the row takes its identifier and type.
    const [content] = parts
    return {
      content,
      parts,
      showText: rowOfText(content.selId, content.typeName, text),
      // Merges again what is left, so a group that lost a piece may come back as several items or
      // none.
      read: () => looseItems(parts.filter((part) => !part.isDestroyed())),
    }
  })

// ----- notes -----

const itemsOfNote = (content: DbEntity, note: string, more: Pick<ExtractItem, 'parts' | 'read'>): ExtractItem[] =>
  splitMultiText(note).map((text, i) => ({
    ...more,
    content,
    showText: rowOfText(partId(content, i), 'multiText', text),
  }))

/** The items of the technical requirements among the texts, and of the first block that holds some. */
export function requirementItems(entities: readonly DbEntity[], texts: readonly Text[], radio: number): ExtractItem[] {
  const notes = texts.filter(isDbMultiText)
  const chains = notes
    .filter((text) => isRequirement(contentOf(text)))
    .map((note) => dealTechReqTexts(note, notes, radio))
  // The closure keeps the whole chain and drops destroyed texts at each read. The identifiers
  // still come from the first note, even when that one is gone. With all of them destroyed the
  // joined text is empty and splits into no items.
  const ofChain = (chain: readonly DbMultiText[]): ExtractItem[] => {
    const parts = chain.filter((text) => !text.isDestroyed())
    return itemsOfNote(chain[0], parts.map(contentOf).join('\n'), { parts, read: () => ofChain(chain) })
  }
  const block = entities.find((entity) => textOfBlock(entity) !== undefined)
  // The block is chosen once, but its text is read anew; without a title in it any more, the empty
  // string gives no items.
  const ofBlock = (): ExtractItem[] => (block ? itemsOfNote(block, textOfBlock(block) ?? '', { read: ofBlock }) : [])
  return [...chains.flatMap(ofChain), ...ofBlock()]
}
