import { feature } from '#common/feature.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'

/** A parametric object as small as it gets: as many strokes of one length as its parameters say. */
export class DbRack extends DbCustomBlockEntity<{ width: number; shelves: number }> {
  static override readonly typeName = 'rack'
  static override readonly defaultProps = { width: 100, shelves: 2 }

  override buildTemplateEntitiesAttributes({ width, shelves }: this['customedProps']) {
    return Array.from({ length: shelves }, (_, y) => ({ typeName: 'line', x1: 0, y1: y, x2: width, y2: y }))
  }

  /** Whether it is drawn once, as its parameters are now. */
  get isWhole(): boolean {
    const { width, shelves } = this.customedProps
    const strokes = this.definition?.entities() ?? []
    return strokes.length === shelves && strokes.every(({ attrs }) => attrs.x2 === width)
  }
}

export const racks = feature({ customClasses: [DbRack] })
