/*
 * Exercises the image entity in a test drawing: its geometry under transformations, window
 * selection, clipping and the search for image references. Positions follow from one 4 by 2
 * picture whose stored point is its top left corner, so it covers x from 0 to 4 and y from 8 to
 * 10. Each test starts with a fresh drawing, which keeps added definitions and image data from
 * leaking into the next.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import block from '../block/feature.ts'
import type { DbExtract } from '../block/definition.ts'
import type { DbBlockReference } from '../block/reference.ts'
import image from './feature.ts'
import type { DbImage } from './image.ts'
import { findImageHrefSet } from './imageReferences.ts'

let drawing: DbDrawing
beforeEach(() => {
  // The block feature is needed too, since one test shows the image through a block reference.
  drawing = testDrawing([core, block, image])
})

const plan = { x: 0, y: 10, width: 4, height: 2, angle: 0, href: 'a/b/plan.scan.png' }
const make = (attrs: object = {}) => drawing.createNormalEntity<DbImage>('oleImage', { ...plan, ...attrs })
/**
 * Rounds to six decimals, and adding 0 turns -0 into 0.
 */
const rounded = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1e6) / 1e6 + 0)
const corners = (entity: DbImage) => entity.polygonBorder().map(rounded)
/**
 * Compares corners as a set, because mirroring may change which one comes first.
 */
const sorted = (points: number[][]) => points.map((p) => p.join()).sort()

test('names its corners and its file', () => {
  const one = make()
  expect(one.getLeftBottomPoint()).toEqual({ x: 0, y: 8 })
  // The folder goes, and so does everything from the first dot on: plan.scan.png gives plan.
  expect(one.getPropertyByKey('fileName')).toBe('plan')
  expect(one.getDiagonal(1)).toEqual({ x: 4, y: 10 })
  expect(() => one.getDiagonal(4)).toThrow('parameter should be 0~3')
})

/**
 * Covers x from 1 to 2 and y from 8.5 to 9.5, well inside the picture.
 */
const clipParams = { x: 1, y: 9.5, width: 1, height: 1, angle: 0 }

test('moved, turned, scaled and mirrored, the clip frame goes along and the picture stays readable', () => {
  const mirrored = make({ clipParams })
  mirrored.mirror({ x: 0, y: 0 }, { x: 0, y: 5 })
  // Mirrored at x = 0, the span 0 to 4 becomes -4 to 0 and the frame's 1 to 2 becomes -2 to -1, so
  // each stored x is the new left edge.
  expect(mirrored.attrs).toMatchObject({ x: -4, y: 10, width: 4, clipParams: { x: -2, y: 9.5, width: 1 } })
  expect(Math.cos(mirrored.attrs.angle ?? 0)).toBeCloseTo(1)

  const scaled = make({ clipParams })
  scaled.scale({ x: 0, y: 10 }, 2)
  // The frame's top lies 0.5 below the fixed point, so doubling puts it 1 below, at 9.
  expect(scaled.attrs).toMatchObject({ x: 0, y: 10, width: 8, height: 4, clipParams: { x: 2, y: 9, width: 2 } })

  const turned = make({ clipParams, angle: 1 })
  turned.rotate(4)
  expect([turned.attrs.angle, turned.attrs.clipParams?.angle]).toEqual([5, 4])

  // A matrix only moves and turns it; a block shows all that it does.
  const tf = Matrix.fromScaleRotationTranslation(3, -3, 30, 7, 1)
  const placed = make()
  // Must be computed before transformBy changes the entity, since it is what the block has to show
  // later.
  const seen = corners(placed).map(([x, y]) => rounded(transform({ x, y }, tf)))
  placed.transformBy(tf)
  expect(placed.attrs.width).toBe(4)
  const definition = drawing.createExtract<DbExtract>({
    name: 'stamp',
    nestedEntities: [{ ...plan, typeName: 'oleImage' }],
  })
  drawing.addExtract(definition)
  // Holds the same scale, turn and shift as the matrix above, so both must lead to the same
  // corners.
  const insert = { extractId: definition.selId, position: { x: 7, y: 1 }, sx: 3, sy: -3, rotate: 30 }
  const [shown] = drawing.createNormalEntity<DbBlockReference>('blockReference', insert).entities() as DbImage[]
  expect(sorted(corners(shown))).toEqual(sorted(seen))
})

// Two windows test containment without any crossing edges: one encloses the picture, the other
// lies wholly inside the frame. The first window ends at x = 0.5, before the frame begins at 1, so
// it hits only the unclipped picture.
test.each([
  ['over an edge', { x: -1, y: 9.5, width: 1.5, height: 1 }, true, false],
  ['around it', { x: -1, y: 20, width: 20, height: 20 }, true, true],
  ['within the clip frame', { x: 1.4, y: 9.2, width: 0.1, height: 0.1 }, true, true],
  ['beside it', { x: 5, y: 9, width: 2, height: 1 }, false, false],
])('a window %s', (_, window, whole, clipped) => {
  expect(make().isIntersectedWith(window)).toBe(whole)
  expect(make({ clipParams }).isIntersectedWith(window)).toBe(clipped)
})

test('clipping: the frame is dragged within the picture and drawn as its mask', () => {
  const one = make()
  // Dragging this corner leaves the top left one at (0, 10).
  one.moveGripPointsAt(2, { x: 8, y: 6 })
  expect(one.attrs).toMatchObject({ x: 0, y: 10, width: 8, height: 4 })
  one.enterClipMode()
  expect(one.getGripPoints()).toHaveLength(9)
  // The frame starts out as large as the picture, so pulling its corner to (3, 7) leaves 3 by 3.
  one.moveGripPointsAt(4, { x: 3, y: 7 })
  expect(one.attrs.clipParams).toEqual({ x: 0, y: 10, width: 3, height: 3, angle: 0 })
  one.moveGripPointsAt(4, { x: 9, y: 7 })
  // The picture ends at x = 8, so a drag to 9 is dropped as a whole and the width stays 3 instead
  // of stopping at 8.
  expect(one.attrs.clipParams?.width).toBe(3)
  // Has to come before drawing, which takes the md5 and the url from this record.
  drawing.dataStore.addImage(plan.href, { href: plan.href, md5: 'd1', url: '/d1.png' })
  const renderer = recordingRenderer()
  one.draw(renderer, renderOptions)
  expect(renderer.calls[0].args).toMatchObject(['d1', { sourceHref: '/d1.png', width: 8 }, { width: 3 }])
  one.exitClipStatus()
  expect(one.isClipped()).toBe(false)
})

test('finds the pictures of a drawing wherever they stand', () => {
  const item = (href: string) => ({ typeName: 'oleImage', attrs: { href } })
  const found = findImageHrefSet({
    drawing: {
      oleImages: [{ href: 'a' }, { href: '' }],
      nestedEntities: [{ href: 'b' }, { dataArray: { aaa: JSON.stringify([item('c'), item('a')]) } }, { x: 1 }],
      extracts: [{ nestedEntities: [{ href: 'd' }, { dataArray: [item('e')] }] }],
    },
  })
  // The empty href is left out and the second a counts once. Nested data is searched both as a
  // plain array and as JSON text under a key, inside block definitions as well.
  expect([...found]).toEqual(['a', 'b', 'c', 'd', 'e'])
})
