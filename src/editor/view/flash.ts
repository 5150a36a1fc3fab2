/*
 * Alternates an entity between two colours on a timer until the duration has passed or the caller
 * ends it, then runs the clean-up. The view paints and cleans up unless the options bring their
 * own functions.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'

export interface FlashOptions {
  startColor?: string
  flashColor?: string
  /** Milliseconds. */
  interval?: number
  duration?: number
  setColor?(entity: DbEntity, color: string): void
  onCleanUp?(entity: DbEntity): void
}

interface FlashView {
  onSetModelRenderColor(entity: DbEntity, color: string): void
  onInitModelRenderColor(entities: DbEntity[]): void
}

/** Draws the eye to an entity. Returns the function that ends it early. */
export function flashEntityColor(view: FlashView, entity: DbEntity, options: FlashOptions = {}): () => void {
  const { startColor = '#FF0000', flashColor = '#00FF00', interval = 60, duration = 3000 } = options
  const show = options.setColor ?? ((e, color) => view.onSetModelRenderColor(e, color))
  const cleanUp = options.onCleanUp ?? ((e) => view.onInitModelRenderColor([e]))
  const start = performance.now()
  let flashing = false
  let timer: ReturnType<typeof setInterval> | undefined
  const end = () => {
    // The timer marks a running flash, so a second call doesn't clean up again.
    if (timer === undefined) return
    clearInterval(timer)
    timer = undefined
    cleanUp(entity)
  }
  show(entity, startColor)
  timer = setInterval(() => {
    // Checked only on a tick: an interval of 60 with a duration of 100 ends at about 120.
    if (performance.now() - start >= duration) return end()
    flashing = !flashing
    show(entity, flashing ? flashColor : startColor)
  }, interval)
  return end
}
