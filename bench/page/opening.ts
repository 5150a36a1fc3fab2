import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { now } from './clock.ts'

/** Milliseconds since the address was entered. */
export interface Opening {
  /** The first part of the picture is on the screen. */
  first: number
  complete: number
  /** The longest task until then, without the call that starts the graphics. */
  longest: number
}

declare global {
  interface Window {
    /** When the first call that starts graphics began, and when it ended. */
    graphicsStart?: [from: number, to: number]
  }
}

/** Runs in the page before anything else. */
export function noteGraphicsStart(): void {
  const { getContext } = HTMLCanvasElement.prototype
  HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, ...input: unknown[]) {
    const start = performance.now()
    const context = Reflect.apply(getContext, this, input)
    if (input[0] === 'webgl2') window.graphicsStart ??= [start, performance.now()]
    return context
  } as typeof getContext
}

function longestOf(tasks: readonly PerformanceEntry[]): number {
  const [from, to] = window.graphicsStart ?? [0, 0]
  const lengths = tasks.map(({ startTime, duration }) => {
    const isStart = from >= startTime && to <= startTime + duration
    return isStart ? duration - (to - from) : duration
  })
  return Math.max(0, ...lengths)
}

/** Watches a drawing come in. */
export async function watchOpening(app: () => VelmoraApp | undefined): Promise<Opening> {
  const frame = () => new Promise((resolve) => requestAnimationFrame(resolve))
  const tasks: PerformanceEntry[] = []
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()))
  observer.observe({ type: 'longtask', buffered: true })
  let first = 0
  for (;;) {
    await frame()
    const editor = app()?.editor
    if (!editor) continue
    const { drawing, drawingView: view } = editor
    // The cover over the canvas becomes transparent when there is something to see.
    if (!first && (document.querySelector('.loading-view.pictured') || (drawing.finished && !view.isRendering))) {
      // What was drawn in this frame is shown by the next one.
      await frame()
      first = now()
    }
    if (!drawing.finished || !first || view.isRendering || view.canvas.dirty) continue
    const complete = now()
    // The last tasks are told of a little later.
    await new Promise((resolve) => setTimeout(resolve, 100))
    tasks.push(...observer.takeRecords())
    observer.disconnect()
    return { first, complete, longest: longestOf(tasks.filter(({ startTime }) => startTime < complete)) }
  }
}
