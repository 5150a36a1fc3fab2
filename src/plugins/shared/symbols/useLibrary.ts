import { useCallback, useEffect, useState } from 'react'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

export interface FromLibrary<T> {
  /** Nothing until the library has answered. */
  found?: T
  hasFailed: boolean
  retry(): void
}

/** What a panel shows from the library. `read` is the same function each time. */
export function useLibrary<T>(drawing: DbDrawing, read: (drawing: DbDrawing) => Promise<T>): FromLibrary<T> {
  const [state, setState] = useState<{ found?: T; hasFailed: boolean }>({ hasFailed: false })
  const [attempt, setAttempt] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew
  useEffect(() => {
    let isOpen = true
    setState({ hasFailed: false })
    read(drawing).then(
      (found) => isOpen && setState({ found, hasFailed: false }),
      (error) => {
        console.warn('The symbols could not be read', error)
        if (isOpen) setState({ hasFailed: true })
      },
    )
    return () => {
      isOpen = false
    }
  }, [drawing, read, attempt])
  const retry = useCallback(() => setAttempt((count) => count + 1), [])
  return { ...state, retry }
}
