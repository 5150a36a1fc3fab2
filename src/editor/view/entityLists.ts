import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isIntersected } from '#geometry/base/bboxMath.ts'
import type { Bbox } from '#geometry/base/types.ts'

/** What snapping and picking choose from. They ask at every move, so the lists last until something changes. */
export class EntityLists {
  private readonly known = new Map<string, DbEntity[]>()

  constructor(
    private readonly drawing: DbDrawing,
    private readonly visible: () => Bbox,
  ) {}

  private listed(name: string, make: () => DbEntity[]): DbEntity[] {
    const known = this.known.get(name)
    if (known) return known
    const list = make()
    this.known.set(name, list)
    return list
  }

  clear(): void {
    if (this.known.size) this.known.clear()
  }

  /** The spatial index knows the model; a sheet has few entities of its own. */
  get inScreen(): DbEntity[] {
    const { drawing } = this
    return this.listed('inScreen', () => {
      const box = this.visible()
      if (!drawing.activeLayout || drawing.isActiveViewPort) return drawing.searchEntities(box)
      return drawing.activeLayout.entities().filter((entity) => isIntersected(entity.bbox(), box))
    })
  }
  get filtered(): DbEntity[] {
    return this.listed('filtered', () => this.inScreen.filter((entity) => entity.selectable))
  }
  /** The content of blocks in place of the blocks. */
  get brokenUp(): DbEntity[] {
    const leaves = (entity: DbEntity): DbEntity[] => {
      const children = entity.childEntities()
      return children.length ? children.flatMap(leaves) : [entity]
    }
    return this.listed('BrokenUp', () => this.filtered.flatMap(leaves))
  }
  /** Blocks and their content. */
  get nested(): DbEntity[] {
    const all = (entity: DbEntity): DbEntity[] => [...entity.childEntities().flatMap(all), entity]
    return this.listed('Nested', () => this.filtered.flatMap(all))
  }
}
