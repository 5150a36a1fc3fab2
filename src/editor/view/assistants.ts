/*
 * Keeps the additional entities in the scene in step with the selection, remembering for each
 * selected entity the list it was given, so that exactly that list can be taken out later.
 */
import { MAX_GRIP_POINT_SIZE } from '#common/limits.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

interface Scene {
  onAddEntity(entities: DbEntity[]): void
  onDestroyEntity(entities: DbEntity[]): void
}

/** What selected entities show beside themselves, such as the whole ellipse of which one is a part. */
export class SelectionAssistants {
  private readonly shown = new Map<DbEntity, DbEntity[]>()

  constructor(
    private readonly drawing: DbDrawing,
    private readonly scene: Scene,
  ) {}

  /** After a change of these entities or of the selection. */
  refresh(entities: Iterable<DbEntity>): void {
    const { selectSet } = this.drawing
    const isReadable = selectSet.getSelectNum() <= MAX_GRIP_POINT_SIZE
    const gone: DbEntity[] = []
    const fresh: DbEntity[] = []
    // followSelection passes shown and selected entities together, so one may come twice; the set
    // handles it once.
    for (const entity of new Set(entities)) {
      const before = this.shown.get(entity)
      const now = isReadable && selectSet.has(entity) ? entity.getAssistantEntityIfSelected() : undefined
      // Lists are compared by identity: an entity that returns the same array again causes no
      // work, a new array replaces the old one even with equal content.
      if (now === before) continue
      gone.push(...(before ?? []))
      fresh.push(...(now ?? []))
      if (now) this.shown.set(entity, now)
      else this.shown.delete(entity)
    }
    if (gone.length) this.scene.onDestroyEntity(gone)
    if (fresh.length) this.scene.onAddEntity(fresh)
  }

  followSelection(): void {
    const { selectSet } = this.drawing
    // Above the limit nothing counts as selected, and refresh then removes what is still shown.
    const selected = selectSet.getSelectNum() <= MAX_GRIP_POINT_SIZE ? selectSet.data : []
    if (selected.length || this.shown.size) this.refresh([...this.shown.keys(), ...selected])
  }

  /** After all previews were cleared. */
  showAgain(): void {
    for (const entities of this.shown.values()) this.scene.onAddEntity(entities)
  }
}
