import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity, EntityAttrs } from '#database/core/objects/entity.ts'
import { arrowEntities } from '#database/entities/dimension/arrowModels.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'

/** Lines and arrowheads of an annotation, made from its record alone. They take its layer, colour and line type. */
export class GeoSymbolDimension<A extends object = EntityAttrs> {
  constructor(
    readonly attrs: A,
    readonly drawing: DbDrawing,
  ) {}

  /** In the order in which they are drawn, without the texts. */
  get entities(): DbEntity[] {
    return []
  }

  protected make(typeName: string, attrs: object): DbEntity {
    return this.drawing.createTempEntity(typeName, attrs)
  }

  /** With its tip at the position. The angle is in radians, and the size that in the drawing. */
  createArrowModel(position: Point, angle: number, scale: number, arrowName?: string): DbEntity[] {
    return arrowEntities(this.drawing, arrowName, { tip: position, angle, size: scale })
  }
  createLineModel({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): DbEntity {
    return this.make(ObjectNameEnum.Line, { x1, y1, x2, y2 })
  }
  createPolylineModel(points: readonly Point[], closed = false): DbEntity {
    const { dataArray } = GeoPolyline.fromPoints([...points], closed)
    return this.make(ObjectNameEnum.PolylinePlus, { dataArray, closed })
  }
}
