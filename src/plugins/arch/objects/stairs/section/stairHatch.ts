import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { MaterialNameEnum, materialPatterns } from '../../../shared/materials.ts'
import { type PathGraphics, segmentsAlong } from './geoSectionStaircase.ts'
import { DbSectionPart } from './sectionPart.ts'

/** The filling of what a section cuts of a stair. Flights behind the section have none. */
export const StairHatchUtil = {
  getHatchEdges(model: DbEntity): PathGraphics | undefined {
    const outline = model instanceof DbSectionPart ? model.cutOutline().map((point) => model.toDrawing(point)) : []
    if (!outline.length) return undefined
    return [
      segmentsAlong(outline).map(([{ x: x1, y: y1 }, { x: x2, y: y2 }]) => ({ typeName: 'line', x1, y1, x2, y2 })),
    ]
  },

  /** The record of a hatch, for a preview or a new entity. */
  stairRelateHatches(model: DbEntity, scale: number): TemplateRecord | undefined {
    const edges = StairHatchUtil.getHatchEdges(model)
    if (!edges) return undefined
    const patternName = materialPatterns[MaterialNameEnum.RC]
    const pathGraphics = JSON.stringify(edges)
    return { typeName: ObjectNameEnum.Hatch, pathGraphics, patternName, patternAngle: 0, patternScale: scale }
  },
}
