import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { putBack } from '../framework/previews/putBack.ts'

/** Each is drawn anew at every move of the pointer. */
export const MAX_CHANGED_COPIES = 500

/** Shows what a command will make of entities, where no matrix can say it. Of very many only the first are shown. */
export class ChangedCopies {
  private shown: { origin: DbEntity; copy: DbEntity }[] = []

  constructor(private readonly drawing: DbDrawing) {}

  setSources(entities: readonly DbEntity[]): void {
    this.clear()
    this.shown = entities.slice(0, MAX_CHANGED_COPIES).map((origin) => {
      const copy = origin.clone()
      copy.status = 'preview'
      return { origin, copy }
    })
  }

  /** The change begins where the entity stands, not where it was shown last. */
  show(change: (copy: DbEntity, origin: DbEntity) => void): void {
    for (const { origin, copy } of this.shown) {
      putBack(copy, origin)
      change(copy, origin)
    }
    if (this.shown.length) this.drawing.updateEntity(this.shown.map(({ copy }) => copy))
  }

  clear(): void {
    if (this.shown.length) this.drawing.events.onDestroyEntity.dispatch(this.shown.map(({ copy }) => copy))
    this.shown = []
  }
}
