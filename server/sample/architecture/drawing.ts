/*
 * Puts together the sample architecture drawing: layers and text style first, then the building,
 * the balcony with its rail, and finally each module found in `parts`. A part brings its own
 * layers, which are defined together with those of the building before anything is drawn.
 */
import type { Pen } from '../pen.ts'
import type { Shape } from '../records.ts'
import { sample } from '../sample.ts'
import { drawBuilding, defineTextStyle } from './building.ts'
import { balcony, cornerPillar, openings, pillars, rail, walls } from './house.ts'
import { defineLayers, layerOf, object, type Part } from './objects.ts'

/** Everything beside the building stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

function defineStyles(pen: Pen, drawingId: string): void {
  const own = ['AXIS', 'WALL_LINE', 'PILLAR', 'PILLAR_HATCH', 'DOOR', 'WINDOW', 'STAIR', 'PUB_TEXT']
  defineLayers(pen, drawingId, [...own, ...parts.flatMap(({ layers }) => layers)])
  // Comes last here, because the building's ids are counted from this style.
  defineTextStyle(pen)
}

function path(customType: string, points: readonly (readonly [number, number])[], more: object = {}): Shape {
  const [[x0, y0]] = points
  // Points become relative to the first, which is the object's position: (100, 200) and (100, 500)
  // give (0, 0) and (0, 300).
  const own = points.map(([x, y]) => ({ x: x - x0, y: y - y0 }))
  // Each segment starts where the one before ends, so n points give n - 1 segments.
  const dataArray = own
    .slice(1)
    .map((endPoint, i) => ({ type: 'line', startPoint: own[i], endPoint, startWidth: 0, endWidth: 0 }))
  return object(customType, { dataArray, ...more }, { position: { x: x0, y: y0 } })
}

export default sample({
  key: 'architecture',
  name: 'Sample architecture',
  shown: {
    en: ['Architecture', 'Stairs, levels, marks'],
    cn: ['建筑', '楼梯、标高、符号'],
    tw: ['建築', '樓梯、標高、符號'],
    ru: ['Архитектура', 'Лестницы, отметки, символы'],
  },
  draw(pen, drawingId) {
    defineStyles(pen, drawingId)
    drawBuilding(pen, { walls, openings, pillars, cornerPillar })
    pen.draw(layerOf('STAIR'), path('balcony', balcony.path, { width: balcony.width }), path('rail', rail.path))
    for (const part of parts) part.draw(pen)
  },
})
