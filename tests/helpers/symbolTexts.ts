import type { LibrarySymbol } from '#server/library/symbolSet.ts'

/** What one reads of a symbol: its name, its description, and the texts and fields in it. */
export function symbolTexts({ name, description, shapes }: LibrarySymbol): string[] {
  const texts = [name, description ?? '']
  for (const shape of shapes as readonly { delta?: string; format?: string }[]) {
    if (shape.delta) for (const { insert } of JSON.parse(shape.delta) as { insert: string }[]) texts.push(insert.trim())
    if (shape.format) texts.push(shape.format)
  }
  return texts
}
