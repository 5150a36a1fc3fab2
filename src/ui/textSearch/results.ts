import type { TextSearchResult } from '#database/entities/text/baseText.ts'

const labels: Readonly<Record<string, string>> = {
  annotations: 'noun.replace.annotation',
  child: 'noun.replace.blockAttribute',
  text: 'word.text',
  table: 'noun.replace.tableEntity',
  dimension: 'noun.replace.dimension',
}

/** The message that names the kind of object; empty for kinds without a name. */
export const getObjectTypeIntl = (objectType: string): string =>
  Object.hasOwn(labels, objectType) ? labels[objectType] : ''

/** The same hit has the same key in the next search. */
export const keyOf = ({ objectId, textId, objectProps }: TextSearchResult): string =>
  [objectId, textId, objectProps?.cellIndex].join()

export const replaceable = (results: readonly TextSearchResult[]): TextSearchResult[] =>
  results.filter((result) => result.canEdit)

/** Of a long list only what is seen is made, and a row on either side. */
export const visibleRows = (top: number, height: number, row: number, count: number): [from: number, to: number] => [
  Math.max(0, Math.min(Math.floor(top / row) - 1, count - 1)),
  Math.min(count, Math.ceil((top + height) / row) + 1),
]
