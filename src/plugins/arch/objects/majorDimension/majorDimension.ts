import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'

interface MajorDimensionProps {
  /** How large its dimension is drawn. */
  drawingRatio: number
}

/** Holds the dimension of a radius or a diameter that a discipline has placed in its own style. */
class DbMajorDimension extends DbCustomBlockEntity<MajorDimensionProps> {
  static override readonly defaultProps = { drawingRatio: 100 }

  override buildTemplateEntitiesAttributes(): TemplateRecord[] {
    return []
  }
}
export class DbMajorRadialDimension extends DbMajorDimension {
  static override readonly typeName: string = 'majorRadialDimension'
}
export class DbMajorDiametricDimension extends DbMajorDimension {
  static override readonly typeName: string = 'majorDiametricDimension'
}
