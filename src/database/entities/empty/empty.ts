import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { EntityRenderer, RenderGeometry } from '#database/core/objects/renderer.ts'

/** Holds the place of an entity that shows nothing. */
export class DbEmpty extends DbEntity {
  static override readonly typeName: string = ObjectNameEnum.Empty
  static override readonly drawingAttributeName: string = 'empties'

  /** A dot without size: the view expects a geometry for every entity. */
  override draw(renderer: EntityRenderer): RenderGeometry {
    return renderer.drawPoint({ x: 0, y: 0 }, this.color, 0)
  }

  override translate(): void {}
  override scale(): void {}
  override updateAssociateCidToId(): void {}
}

export const isDbEmpty = (object: unknown): object is DbEmpty => object instanceof DbEmpty
