/*
 * Colours the entities that an open area would take, and gives them back their look once it no
 * longer does. `follow` may be called on every move: one timer at a time runs the search, and
 * `show` then alters just the difference to what was lit before. `clear` ends it all and has to
 * stop the timer too, or a late search would light entities again.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { SelectionArea } from './selectionArea.ts'
import type { SelectUtil } from './selectUtil.ts'

interface HighlightView {
  readonly drawing: DbDrawing
  onSetModelRenderColor(entities: DbEntity[], color: string): void
}

/** Where an area takes more, nobody looks at single entities. */
const MAX_HIGHLIGHTED = 15_000
/** Milliseconds between two looks, which take at most this share of the time. */
const INTERVAL = 30
/**
 * A search of 20 ms makes the next wait 20 / 0.2 = 100 ms; one of 4 ms would give 20, so the 30 of
 * `INTERVAL` hold.
 */
const SHARE = 0.2

/** Lights up what an open window or lasso would take. */
export class AreaHighlight {
  private shown = new Set<DbEntity>()
  private timer?: ReturnType<typeof setTimeout>
  private interval = INTERVAL

  constructor(private readonly view: HighlightView) {}

  follow(area: SelectionArea, select: SelectUtil): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      const start = performance.now()
      this.show(area.find(select, true))
      this.interval = Math.max(INTERVAL, (performance.now() - start) / SHARE)
    }, this.interval)
  }

  private show(found: readonly DbEntity[]): void {
    const { selectSet } = this.view.drawing
    // Above the limit the set is empty, which also puts out what was lit before.
    const next = new Set(found.length > MAX_HIGHLIGHTED ? [] : found.filter((entity) => !selectSet.has(entity)))
    const added = [...next].filter((entity) => !this.shown.has(entity))
    this.restore([...this.shown].filter((entity) => !next.has(entity)))
    if (added.length) this.view.onSetModelRenderColor(added, DEFAULT_COLOR.previewColor)
    this.shown = next
  }

  private restore(entities: DbEntity[]): void {
    const { events, selectSet } = this.view.drawing
    // Entities selected meanwhile keep the look of the selection, and destroyed ones are not
    // passed on.
    const plain = entities.filter((entity) => !selectSet.has(entity) && !entity.isDestroyed())
    if (plain.length) events.onResetSelect.dispatch(plain)
  }

  clear(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    this.restore([...this.shown])
    this.shown.clear()
  }
}
