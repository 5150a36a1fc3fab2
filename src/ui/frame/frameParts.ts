import { startTransition, useCallback, useEffect, useState } from 'react'
import { nextFrame } from '#common/slices.ts'
import type { ProgressRecord } from '#editor/editor/events.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { useEvent } from '../kit/context.ts'

/** What surrounds the canvas comes in so many parts, since each holds up the page while it is built. */
export const FRAME_PARTS = 3

/** From here on the drawing is being built, which nothing may hold up. */
const ALL_FETCHED = 40

/**
 * How many parts of the frame are there. Whoever opens a drawing wants to see the drawing: they come after its picture, or
 * while the rest of a large one is awaited. Without a drawing they come at once.
 */
export function useFrameParts({ events }: VelmoraApp, isWithoutDrawing: boolean): number {
  const [parts, setParts] = useState(0)
  const begin = useCallback(() => {
    // First the picture is shown.
    void nextFrame().then(() => startTransition(() => setParts((known) => known || 1)))
  }, [])
  useEvent(events.drawingRenderCompleted, begin)
  useEvent(events.cacheRenderCompleted, begin)
  useEvent(
    events.drawingLoadingProgress,
    useCallback(
      ({ isPictured, percentage }: ProgressRecord) => {
        if (isPictured && percentage < ALL_FETCHED) begin()
      },
      [begin],
    ),
  )
  useEffect(() => {
    if (isWithoutDrawing) begin()
  }, [isWithoutDrawing, begin])
  useEffect(() => {
    if (!parts || parts === FRAME_PARTS) return
    const timer = setTimeout(() => startTransition(() => setParts(parts + 1)))
    return () => clearTimeout(timer)
  }, [parts])
  return parts
}
