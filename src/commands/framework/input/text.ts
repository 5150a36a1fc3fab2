interface Intl {
  formatMessage(id: string | { id: string }, values?: Record<string, unknown>): string
}

/** A message whose values may be messages themselves: "Specify" with "noun.point.first" in it. */
export function messageText(intl: Intl, id: string, values: Record<string, string | number | boolean> = {}): string {
  const texts = Object.entries(values).map(([key, value]) => [
    key,
    typeof value === 'string' ? intl.formatMessage(value) : value,
  ])
  return intl.formatMessage(id, Object.fromEntries(texts))
}
