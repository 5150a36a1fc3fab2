/** The parameters of the page address. */

export interface QueryHandler {
  key: string
  handle(query: { values: string[] }): void
}

/** These may stand in the address of a link, and must not stay in it: addresses are shown, shared and logged. */
export const SECRET_PARAMETERS = ['token', 'password', 'ticket'] as const

/** A list may be given as several parameters of one name, or as one with commas. */
const valuesOf = (params: URLSearchParams, key: string): string[] =>
  params.getAll(key).flatMap((value) => (value ? value.split(',') : ['']))

export class AddressQueries {
  private handlers: QueryHandler[] = []

  register(handler: QueryHandler): void {
    this.handlers.push(handler)
  }

  /** Runs the handlers of the parameters that the address has, in the order of their registration and each once. */
  run(search: string): void {
    const params = new URLSearchParams(search)
    const { handlers } = this
    this.handlers = []
    for (const { key, handle } of handlers) if (params.has(key)) handle({ values: valuesOf(params, key) })
  }
}

/** The address without its secrets; the same text when it has none. */
export function withoutSecrets(href: string): string {
  const url = new URL(href)
  const found = SECRET_PARAMETERS.filter((name) => url.searchParams.has(name))
  for (const name of found) url.searchParams.delete(name)
  return found.length ? url.href : href
}
