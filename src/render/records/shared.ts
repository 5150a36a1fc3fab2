/** Block content and letters are written once, as items of their own. */
const BLOCK = 'block '
const LETTER = 'letter '

export const blockItemId = (extractId: string) => BLOCK + extractId
export const letterItemId = (key: string) => LETTER + key

/** The block or the letter that an item holds; nothing for the item of an entity. */
export function readSharedId(id: string): { block: string } | { letter: string } | undefined {
  if (id.startsWith(BLOCK)) return { block: id.slice(BLOCK.length) }
  if (id.startsWith(LETTER)) return { letter: id.slice(LETTER.length) }
  return undefined
}

/** Stands for the colour of the background, whichever it is. */
export const OF_BACKGROUND = ''
