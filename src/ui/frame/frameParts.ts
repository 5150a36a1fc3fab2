import { startTransition, useCallback, useEffect, useLayoutEffect, useState } from 'react'
import { sleep } from '#common/page/page.ts'
import { nextFrame, nextTurn } from '#common/slices.ts'
import { whenIdle } from '#editor/cache/idleTime.ts'
import type { ProgressRecord } from '#editor/editor/events.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { useEvent } from '../kit/context.ts'
import type { DialogManager } from '../kit/dialogs/dialogs.ts'
import { HeldNotices } from '../kit/state/heldNotices.ts'

type Parts = typeof import('./Surroundings.tsx')

/** What surrounds the canvas is built in so many steps, since each holds up the page. */
const STEPS = 3
/** From here on the drawing is being built, which nothing may hold up. */
const ALL_FETCHED = 40
/** Milliseconds that a busy page lets their scripts wait. */
const LONGEST_WAIT = 500
/** Milliseconds until a server that does not answer is asked again. */
const PATIENCE = 3000

const fetchParts = (): Promise<Parts> =>
  import('./Surroundings.tsx').catch(async (error) => {
    console.warn(error)
    await sleep(PATIENCE)
    return fetchParts()
  })

/** Milliseconds without anything to do in which a part can be built. */
const LONG_PAUSE = 20

/** Waits for time that the drawing doesn't need, as long as there is one to wait for. */
class Pauses {
  private end?: () => void
  private readonly ended = new Promise<void>((resolve) => {
    this.end = resolve
  })

  hurry(): void {
    this.end?.()
  }

  async next(): Promise<void> {
    for (;;) {
      const idle = await Promise.race([this.ended, whenIdle()])
      if (!idle || idle.timeRemaining() > LONG_PAUSE) return
    }
  }
}

export interface FrameParts {
  /** Says what had to wait for the widgets. */
  speak(): void
  bars?: Parts
  tools?: Parts
  panels?: Parts
}

/**
 * The parts of the frame, as far as they are there. Whoever opens a drawing wants to see the drawing: they come after its
 * picture, or while the rest of a large one is awaited. Without a drawing they come at once.
 */
export function useFrameParts({ events }: VelmoraApp, dialogs: DialogManager, isWithoutDrawing: boolean): FrameParts {
  const [step, setStep] = useState(0)
  const [parts, setParts] = useState<Parts>()
  const [pauses] = useState(() => new Pauses())
  const beginInPauses = useCallback(() => {
    // First the picture is shown.
    void Promise.all([fetchParts(), nextFrame().then(() => pauses.next())]).then(([fetched]) =>
      startTransition(() => {
        setParts(fetched)
        setStep((known) => known || 1)
      }),
    )
  }, [pauses])
  const begin = useCallback(() => {
    pauses.hurry()
    beginInPauses()
  }, [pauses, beginInPauses])
  const [notices] = useState(() => new HeldNotices())
  useLayoutEffect(() => notices.listen(begin), [notices, begin])
  useEvent(dialogs.changed, begin)
  useEvent(events.drawingRenderCompleted, begin)
  useEvent(events.cacheRenderCompleted, begin)
  useEvent(
    events.drawingLoadingProgress,
    useCallback(
      ({ isPictured, percentage }: ProgressRecord) => {
        if (isPictured && percentage < ALL_FETCHED) beginInPauses()
      },
      [beginInPauses],
    ),
  )
  useEffect(() => {
    // While records are awaited there is time for it. Soon there may be no server any more.
    void whenIdle(LONGEST_WAIT).then(fetchParts)
  }, [])
  useEffect(() => {
    if (isWithoutDrawing) begin()
  }, [isWithoutDrawing, begin])
  useEffect(() => {
    if (!step || step === STEPS) return
    let isShown = true
    void pauses
      .next()
      .then(nextTurn)
      .then(() => isShown && startTransition(() => setStep(step + 1)))
    return () => {
      isShown = false
    }
  }, [step, pauses])
  return {
    speak: notices.release,
    bars: parts,
    tools: step > 1 ? parts : undefined,
    panels: step === STEPS ? parts : undefined,
  }
}
