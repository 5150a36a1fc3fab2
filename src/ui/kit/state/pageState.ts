import { EventManager } from '#common/events.ts'
import { useCallback } from 'react'
import { useEventValue, useKit } from '../context.ts'

/** What several panels of a page share. Features add theirs: `declare module '#ui/kit/state/pageState.ts'`. */
export interface PageStates {
  /** The palette with the properties of the selection. */
  propertyVisible: boolean
}

const firstStates: Partial<PageStates> = { propertyVisible: false }

export class PageState {
  readonly changed = new EventManager<[key: keyof PageStates]>()

  constructor(private readonly states: Partial<PageStates> = { ...firstStates }) {}

  get<K extends keyof PageStates>(key: K): PageStates[K] | undefined {
    return this.states[key]
  }
  set<K extends keyof PageStates>(key: K, value: PageStates[K]): void {
    if (this.states[key] === value) return
    this.states[key] = value
    this.changed.dispatch(key)
  }
}

declare module '#common/feature.ts' {
  interface EditorParts {
    pageState: PageState
  }
}

/** A state and what changes it, as `useState` gives them. */
export function usePageState<K extends keyof PageStates>(key: K) {
  const { state } = useKit()
  const value = useEventValue(state?.changed, () => state?.get(key))
  const change = useCallback((next: PageStates[K]) => state?.set(key, next), [state, key])
  return [value, change] as const
}
