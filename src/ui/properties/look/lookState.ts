/*
 * Keeps the look that the ribbon shows and applies what the user chooses there. Changes of the
 * selection, the drawing or the defaults lead to a refresh, which compares the selected objects in
 * slices and passes the result to `show`. That method stores it and dispatches `changed`. A choice
 * is written to the selected objects, or to the defaults when there are none.
 */
import { Disposers } from '#common/disposers.ts'
import { EventManager } from '#common/events.ts'
import { inSlices, nextFrame } from '#common/slices.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { updateProperty } from '../updateProperty.ts'

export interface Look {
  color: string
  lineType: string
  lineWeight: number
}
/** Nothing where the selected objects differ. */
export type CommonLook = Partial<Look>

/**
 * The property kind that updateProperty is given for each key. The list of keys comes from here
 * too, so both stay in step.
 */
const kinds = { color: 'color', lineType: 'line-type', lineWeight: 'line-weight' } as const
const keys = Object.keys(kinds) as (keyof Look)[]

/** Colour, line type and weight of what is selected; with nothing selected, those of what is drawn next. */
export class LookState {
  readonly changed = new EventManager()
  look: CommonLook
  /**
   * The latest refresh. A newer one aborts it, so an older result cannot overwrite a newer one.
   */
  private work?: AbortController
  private readonly ends = new Disposers()

  constructor(private readonly view: Pick<ViewHost, 'drawing' | 'coordinate'>) {
    const { events, selectSet, defaultAttrsManager } = this.drawing
    this.look = defaultAttrsManager.getDefaultAttrs()
    const refresh = () => void this.refresh()
    const { onColorChange, onLineTypeChange, onLineWeightChange } = defaultAttrsManager.events
    // A commit may have changed the selected objects, so they are read again; with nothing
    // selected it is passed over. The lock does not touch the look and needs only the event.
    this.ends.addAll([
      selectSet.onChange.addEventListener(refresh),
      events.onCompleteCommit.addEventListener(() => selectSet.dataSet.size && refresh()),
      events.lockChange.addEventListener(() => this.changed.dispatch()),
      onColorChange.addEventListener(refresh),
      onLineTypeChange.addEventListener(refresh),
      onLineWeightChange.addEventListener(refresh),
    ])
  }

  /**
   * A refresh that still waits is aborted too, or it would go on reading after its listeners are
   * gone.
   */
  dispose(): void {
    this.work?.abort()
    this.ends.clear()
  }

  private get drawing(): DbDrawing {
    return this.view.drawing
  }
  get isLocked(): boolean {
    return Boolean(this.drawing.lock)
  }

  /**
   * Several events within one frame end in one comparison: each call aborts the one before, and
   * only the last gets past the wait.
   */
  private async refresh(): Promise<void> {
    this.work?.abort()
    const work = new AbortController()
    this.work = work
    await nextFrame()
    if (work.signal.aborted) return
    const { selectSet, defaultAttrsManager } = this.drawing
    const [first, ...others] = selectSet.dataSet
    if (!first) return this.show(defaultAttrsManager.getDefaultAttrs())
    const look = Object.fromEntries(keys.map((key) => [key, first.getPropertyByKey(key)])) as CommonLook
    // The keys in which all objects so far agree. With the colours red, red, blue, the third
    // object removes `color`, and later objects are compared by line type and weight alone.
    let common = keys
    const compare = (entity: typeof first) => {
      for (const key of common) {
        if (entity.getPropertyByKey(key) === look[key]) continue
        delete look[key]
        // A new array is made, so the loop that is running still goes through its old one and
        // skips no key.
        common = common.filter((one) => one !== key)
      }
    }
    // An aborted comparison has seen only some of the objects, so its look is not shown.
    if (await inSlices(others, compare, { signal: work.signal, longest: 32 })) this.show(look)
  }

  private show(look: CommonLook): void {
    // An equal look wakes no listener. A key missing from both counts as equal.
    if (keys.every((key) => look[key] === this.look[key])) return
    this.look = look
    this.changed.dispatch()
  }

  /** Of what is selected, else of what is drawn from now on. */
  choose<K extends keyof Look>(key: K, value: Look[K]): void {
    const { selectSet, defaultAttrsManager: defaults } = this.drawing
    if (selectSet.dataSet.size) {
      // Shown at once, so the field does not wait for the commit. The refresh afterwards replaces
      // it by what the objects then hold, for instance where some of them kept their old value.
      this.show({ ...this.look, [key]: value })
      void updateProperty(this.view, selectSet.data, { key, kind: kinds[key] }, value).then(() => this.refresh())
    } else if (key === 'color') defaults.setDefaultColor(value as string)
    else if (key === 'lineType') defaults.setDefaultLineType(value as string)
    else defaults.setDefaultLineWeight(value as number)
  }
}
