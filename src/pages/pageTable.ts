import type { ComponentType } from 'react'

/** A page of the program. The address may set the properties that it declares, and no others. */
export interface PageModule {
  default: ComponentType<any>
  /** Names of properties that are texts, numbers or yes and no. */
  declaredProps?: readonly string[]
}

export type PageLoader = () => Promise<PageModule>

const plain = new Set(['string', 'number', 'boolean'])

/** The properties that an address gives a page. What the page doesn't declare never reaches it. */
export function readPageProps(text: string | null, declared: readonly string[] = []): Record<string, unknown> {
  let given: unknown
  try {
    given = JSON.parse(text ?? '{}')
  } catch {
    return {}
  }
  if (typeof given !== 'object' || given === null) return {}
  return Object.fromEntries(
    declared.flatMap((name) => {
      const value = Object.hasOwn(given, name) ? (given as Record<string, unknown>)[name] : undefined
      return plain.has(typeof value) ? [[name, value]] : []
    }),
  )
}
