/*
 * Turns arrow names into entities of a fresh test drawing and compares their types, boxes and
 * placement. Names in the table give ordinary shapes, while other names are looked up among the
 * blocks of the drawing. The two entry points differ: one places table shapes itself, the other
 * leaves that to its caller.
 */
import { beforeEach, expect, test } from 'vitest'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { testDrawing } from '#testing/drawing.ts'
import arc from '../arc/feature.ts'
import block from '../block/feature.ts'
import circle from '../circle/feature.ts'
import hatch from '../hatch/feature.ts'
import line from '../line/feature.ts'
import polyline from '../polyline/feature.ts'
import { arrowEntities, arrowNames, getArrowModel } from './arrowModels.ts'

let drawing: DbDrawing
beforeEach(() => {
  drawing = testDrawing([line, arc, circle, polyline, hatch, block])
})

/**
 * Adding 0 turns -0 into 0, which toEqual tells apart.
 */
const rounded = (box: object) =>
  Object.fromEntries(Object.entries(box).map(([k, v]) => [k, Math.round(v * 1000) / 1000 + 0]))

/** Tip at (10, 5), pointing up, 3 long. */
const upwards = { tip: { x: 10, y: 5 }, angle: Math.PI / 2, size: 3 }

// The filled head is 1/6 wide on either side, so size 3 gives x from 9.5 to 10.5; a missing name
// falls back to it.
test.each([
  { name: 'closedFilled', typeName: 'hatch', box: { minX: 9.5, minY: 2, maxX: 10.5, maxY: 5 } },
  { name: undefined, typeName: 'hatch', box: { minX: 9.5, minY: 2, maxX: 10.5, maxY: 5 } },
  { name: 'oblique', typeName: 'line', box: { minX: 8.5, minY: 3.5, maxX: 11.5, maxY: 6.5 } },
  { name: 'dotBlank', typeName: 'circle', box: { minX: 8.5, minY: 3.5, maxX: 11.5, maxY: 6.5 } },
])('$name ends a line in its tip', ({ name, typeName, box }) => {
  const [arrow, ...rest] = arrowEntities(drawing, name, upwards, { color: '3' })
  expect(rest).toEqual([])
  expect([arrow.typeName, arrow.attrs.color, rounded(arrow.bbox())]).toEqual([typeName, '3', box])
})

test('a name that is none of the table is that of a block', () => {
  const extractId = drawing.createExtract({ name: 'own head' }).selId
  drawing.extracts.push(drawing.getObject(extractId)!)
  const [placed] = arrowEntities(drawing, 'own head', upwards)
  expect(placed.attrs).toMatchObject({ extractId, position: { x: 10, y: 5 }, sx: 3, sy: 3, rotate: 90 })
  expect(getArrowModel('own head', drawing, { x: 1, y: 2 }, 4, 5, 30)[0].attrs).toMatchObject({
    sx: 4,
    sy: 5,
    rotate: 30,
  })
  // An unknown name gets a shape without parts; 'none' is listed, but has no parts either.
  expect(arrowEntities(drawing, 'lost', upwards)).toEqual([])
  expect(arrowEntities(drawing, 'none', upwards)).toEqual([])
})

test('callers may place the shapes themselves', () => {
  for (const name of arrowNames) {
    // For table names the position, sizes and rotation passed here have no effect: shapes stay one
    // long at the origin.
    const models = getArrowModel(name, drawing, { x: 50, y: 50 }, 7, 7, 90)
    for (const model of models) {
      const { minX, maxX } = model.bbox()
      expect(Math.max(-minX, maxX)).toBeLessThanOrEqual(1)
    }
  }
})
