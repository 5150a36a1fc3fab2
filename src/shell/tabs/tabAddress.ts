import type { Tab } from '../protocol.ts'

/** Sets parameters of an address. The sign-in page takes its key for that of the page to come back to, so it gets none. */
export function setQueryParameters(url: string, params: Readonly<Record<string, string>>): string {
  const address = new URL(url)
  for (const [name, value] of Object.entries(params))
    if (name !== 'key' || !url.includes('login')) address.searchParams.set(name, value)
  return address.href
}

/** What a tab loads; `local` is the page that shows the program's own pages. */
export const tabAddress = ({ url, type, params }: Omit<Tab, 'id'>, local: string): string =>
  setQueryParameters(url ?? local, { ...params, key: type })

/** The kind of page at an address of a drawing server; "Online" are those that lead into the program. */
export function typeOf(url: string): string {
  const { searchParams, pathname } = new URL(url)
  return searchParams.get('key') ?? /(\w+)\.html$/.exec(pathname)?.[1] ?? 'Online'
}

export const isWebAddress = (text: unknown): text is string =>
  typeof text === 'string' && URL.canParse(text) && /^https?:$/.test(new URL(text).protocol)
