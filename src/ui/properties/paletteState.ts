import { Disposers } from '#common/disposers.ts'
import { EventManager } from '#common/events.ts'
import { inSlices, nextFrame } from '#common/slices.ts'
import { kindName } from '#commands/query/list/kindName.ts'
import type { Text } from '#commands/query/list/rowText.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbUCS } from '#database/core/tables/ucs.ts'
import { CommonRows, type PropertyFormGroup, type PropertyFormItem } from './formData.ts'
import { seenFrom } from './inUCS.ts'
import { updateProperty } from './updateProperty.ts'

/** Objects of one kind in the selection. */
export interface SelectedKind {
  typeName: string
  name: string
  count: number
}

export interface PaletteContent {
  groups: readonly PropertyFormGroup[]
  kinds: readonly SelectedKind[]
  /** How many objects are shown. */
  count: number
  /** Only this kind is shown. */
  filter?: string
}

const nothing: PaletteContent = { groups: [], kinds: [], count: 0 }

type Focusable = DbEntity & { focusProperty?(key: string): void }

/** The properties of what is selected. It follows the selection and every change of it, once a frame. */
export class PaletteState {
  readonly changed = new EventManager()
  content = nothing
  private entities: readonly DbEntity[] = []
  private filter?: string
  private work?: AbortController
  private readonly ends = new Disposers()

  constructor(
    private readonly view: Pick<ViewHost, 'drawing' | 'coordinate'>,
    private readonly text: Text,
  ) {
    const { drawing } = view
    const { selectSet, events } = drawing
    const refresh = () => void this.refresh()
    const refreshFor = (list: Iterable<unknown>) => {
      if (!selectSet.dataSet.size) return
      for (const entity of list) if (selectSet.dataSet.has(entity as DbEntity)) return refresh()
    }
    const { CoordinateChanged } = (view.coordinate as { events?: Record<string, EventManager<any[]>> }).events ?? {}
    this.ends.addAll([
      // Also told when the focus moves within a selected object.
      events.onCompleteSelect.addEventListener(refresh),
      events.onUpdateEntity.addEventListener((list) => refreshFor([list].flat())),
      // Undone and refused steps, and those of colleagues.
      events.onCompleteCommit.addEventListener((actions) => refreshFor(actions.map(({ entity }) => entity))),
      events.lockChange.addEventListener(refresh),
      events.onSystemSettingChange.addEventListener(refresh),
      ...(CoordinateChanged ? [CoordinateChanged.addEventListener(refresh)] : []),
    ])
    refresh()
  }

  dispose(): void {
    this.work?.abort()
    this.ends.clear()
  }

  /** Shows only objects of this kind, or all. */
  choose(filter?: string): void {
    this.filter = filter
    void this.refresh()
  }

  /** A selection of thousands is read in pauses, and given up when another comes. */
  private async refresh(): Promise<void> {
    this.work?.abort()
    const work = new AbortController()
    this.work = work
    await nextFrame()
    if (work.signal.aborted) return
    const { drawing, coordinate } = this.view
    const selected = drawing.selectSet.data
    const byType = new Map<string, SelectedKind>()
    for (const entity of selected) {
      const { typeName } = entity
      const kind = byType.get(typeName)
      if (kind) kind.count++
      else byType.set(typeName, { typeName, name: kindName(entity, this.text), count: 1 })
    }
    if (!this.filter || !byType.has(this.filter)) this.filter = undefined
    const { filter } = this
    const shown = filter ? selected.filter(({ typeName }) => typeName === filter) : selected
    const isSame = shown.length === this.entities.length && shown.every((entity, i) => entity === this.entities[i])
    this.entities = shown
    const content = { kinds: [...byType.values()], filter, count: shown.length }
    if (!shown.length) return this.show({ ...content, groups: [] })

    const ucs = coordinate.ucsHere as DbUCS | undefined
    const rows = new CommonRows(seenFrom(ucs, shown[0]), this.text)
    let isClear = isSame
    const merging = inSlices(shown.slice(1), (entity) => rows.add(seenFrom(ucs, entity)), {
      signal: work.signal,
      // Nobody works in the drawing before he sees what he has selected.
      longest: 32,
      // What others have in common isn't known yet.
      pause: () => {
        if (!isClear) this.show({ ...content, groups: [] })
        isClear = true
        return nextFrame()
      },
    })
    if (await merging) this.show({ ...content, groups: rows.formGroups })
  }

  private show(content: PaletteContent): void {
    this.content = content
    this.changed.dispatch()
  }

  /** Whether nothing may be changed now. */
  get isLocked(): boolean {
    return Boolean(this.view.drawing.lock)
  }

  change(item: PropertyFormItem, value: unknown): void {
    if (this.isLocked || item.disabled) return
    if (item.nonCommit) for (const entity of this.entities) entity.setProperty(item.key, value)
    else void updateProperty(this.view, this.entities, item, value)
    void this.refresh()
  }

  focus(key: string): void {
    for (const entity of this.entities as readonly Focusable[]) entity.focusProperty?.(key)
  }
}
