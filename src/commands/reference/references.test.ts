/*
 * Runs the reference, image and viewport commands through a fake editor, with clicks and keys as a
 * user would give them. Before each test a new editor is built, and a second drawing with one wall
 * on one layer is offered through the loading option of the first. The tests then look at the
 * entities, layers and undo steps that the commands leave behind.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import annotation from '#database/entities/annotation/feature.ts'
import block from '#database/entities/block/feature.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import circle from '#database/entities/circle/feature.ts'
import externalReference from '#database/entities/externalReference/feature.ts'
import image from '#database/entities/image/feature.ts'
import type { DbImage } from '#database/entities/image/image.ts'
import layout from '#database/entities/layout/feature.ts'
import line from '#database/entities/line/feature.ts'
import polygon from '#database/entities/polygon/feature.ts'
import rect from '#database/entities/rect/feature.ts'
import type { DbViewport } from '#database/entities/viewport/viewport.ts'
import viewport from '#database/entities/viewport/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import blocks from '../block/feature.ts'
import references from './feature.ts'
import { referencesOf } from './names.ts'

const features = [core, line, circle, polygon, rect, annotation, block, externalReference, image, layout, viewport]
/**
 * Ids need a fixed length, so one letter is repeated to make an id that is easy to tell apart.
 */
const idOf = (letter: string) => `3:${letter.repeat(32)}`
const SITE = idOf('b')

let editor: FakeEditor
let drawing: DbDrawing
/** What other drawings hold. */
let others: Record<string, ObjectAttrs>

beforeEach(async () => {
  editor = new FakeEditor([...features, blocks, references])
  drawing = editor.drawing
  const at = (code: number, index: number) => `${code}:${'b'.repeat(32)}:${index}`
  const walls = { id: at(7, 1), name: 'Walls', parent_id: SITE, color: '3' }
  // The wall runs from 0 to 50 along x, and the bounds expected below follow from that.
  const wall = { id: at(4, 2), typeName: 'line', parent_id: SITE, layerId: walls.id, x1: 0, y1: 0, x2: 50, y2: 0 }
  others = { [SITE]: { id: SITE, name: 'Site', layers: [walls], nestedEntities: [wall] } }
  // Hands out a copy, so that nothing done to the loaded drawing reaches the sample data.
  drawing.options.getDrawingDataById = async (id) => ({ drawing: structuredClone(others[id]) })
  await referencesOf(drawing)?.init()
})

/**
 * Reads the drawing anew at each call, so it can be used inside a poll.
 */
const kinds = (typeName: string) => drawing.entities().filter((entity) => entity.typeName === typeName)
async function attach(x: number, y: number): Promise<void> {
  await editor.triggerCmd('insertExternalReference', { props: { drawingId: SITE } })
  // The drawing is loaded asynchronously, and a click before the point is asked would be lost.
  await expect.poll(() => editor.activeCmd.jig.question?.key).toBe('point')
  editor.click(x, y)
  await editor.settled()
}

test('drawings are attached on one locked layer, clipped, and bound as a block with a layer of its own', async () => {
  await attach(100, 100)
  await attach(300, 100)
  // Two drawings were attached, yet there has to be one layer, and it is locked.
  const layers = drawing.drawingLayers.filter(({ name }) => name === 'XREF')
  expect(layers.map(({ attrs }) => attrs.locked)).toEqual([true])
  const [first] = kinds('externalReference') as DbBlockReference[]
  expect(kinds('externalReference').map(({ layer }) => layer)).toEqual([layers[0], layers[0]])
  // The wall from 0 to 50, moved by the point (100, 100).
  expect(first.bbox()).toEqual({ minX: 100, minY: 100, maxX: 150, maxY: 100 })

  await editor.triggerCmd('clipBlock')
  editor.click(120, 100)
  editor.key('Enter')
  // These two corners span the clip frame from x 90 to 130, which cuts the wall's end at 150 back
  // to 130.
  editor.click(90, 90)
  editor.click(130, 110)
  await editor.settled()
  expect(first.bbox().maxX).toBe(130)

  await editor.triggerCmd('createBlockFromXRef', { extractId: SITE, isInsert: false })
  // Binding goes on after the command is triggered, so the result is polled for.
  await expect.poll(() => kinds('externalReference')).toEqual([])
  const [bound, other] = kinds('blockReference') as DbBlockReference[]
  // Both references are bound to the very same definition, not to two equal ones.
  expect([bound.extract().attrs.name, bound.extract() === other.extract()]).toEqual(['Site', true])
  expect([bound.locked, other.locked]).toEqual([false, false])
  // The wall keeps its geometry, while its layer gets the name of the drawing in front.
  expect(bound.definitionEntities().map(({ attrs, layer }) => [attrs.x2, layer?.name])).toEqual([[50, 'Site_Walls']])
  await editor.settled()
  await editor.commitUndo()
  // One undo brings back both references, so the binding was a single step.
  expect([kinds('externalReference').length, kinds('blockReference')]).toEqual([2, []])
  // What is undone says its name.
  Object.assign(editor.intl, { messages: references.messages })
  // The steps stand in the order in which they were made: two placings, then the clipping.
  expect(editor.batches.slice(0, 3).map((name) => editor.commands.getIntlId(name))).toEqual([
    'step.externalReference',
    'step.externalReference',
    'cmd.clipBlock',
  ])
})

test('a drawing that leads back to this one is refused', async () => {
  // This reference makes the other drawing show the current one, which would close the circle.
  const back = { id: `39:${'b'.repeat(32)}:9`, typeName: 'externalReference', parent_id: SITE, extractId: drawing.id }
  others[SITE].nestedEntities.push(back)
  await editor.triggerCmd('insertExternalReference', { props: { drawingId: SITE } })
  // The refusal arrives as the hint of the input, after the drawing has been read.
  await expect.poll(() => editor.inputViewController.hint).toBe('tips.reference.itself')
})

test('a picture stands about its middle, as large and as turned as the pointer says, and is clipped', async () => {
  // A plain object will do, as placing needs no more than width and height.
  const sourceImg = { width: 40, height: 20 }
  await editor.triggerCmd('image', { sourceImg, path: 's3/plan.png' })
  editor.click(100, 100)
  // 40 above the middle, with a half width of 20: the scale is 2 and the angle a quarter turn. The
  // size becomes 80 by 40 and the corner (80, 60).
  editor.click(100, 140)
  await editor.settled()
  const [picture] = kinds('oleImage') as DbImage[]
  const { x, y, width, height, angle = 0, href } = picture.attrs
  // Rounded to six decimals, since sine and cosine leave tiny remainders.
  expect([x, y, width, height, angle].map((n) => Math.round(n * 1e6) / 1e6)).toEqual([80, 60, 80, 40, 1.570796])
  expect([href, picture.sourceImg]).toEqual(['s3/plan.png', sourceImg])

  drawing.selectSet.addEntities([picture])
  // The selected image is taken as the answer, so no click is needed.
  await editor.triggerCmd('clipImage')
  expect([picture.isClipped(), drawing.selectSet.has(picture)]).toEqual([true, true])
  await editor.triggerCmd('exitClipImage')
  expect(picture.isClipped()).toBe(false)
})

test('a closed curve on a sheet becomes a viewport, whose ratio is changed', async () => {
  // Its middle is (500, 500), which the viewport's inner center is derived from below.
  editor.store('line', 1, { x1: 0, y1: 0, x2: 1000, y2: 1000 })
  const sheet = drawing.createNormalEntity('layout', { id: `11:${'0'.repeat(32)}:5`, name: 'A' })
  drawing.layouts.push(sheet as never)
  await editor.triggerCmd('insertViewport')
  // No sheet is active yet, so the command ends without a jig.
  expect(editor.activeCmd).toBeUndefined()
  drawing.activeLayoutIndex = 0
  const border = { x: 100, y: 300, width: 200, height: 100, parent_id: sheet.id }
  editor.store('rect', 6, border)
  await editor.triggerCmd('insertViewport')
  // Hits the left edge of the rectangle, which reaches from y 200 to 300.
  editor.click(100, 250)
  await editor.settled()
  const [made, ...more] = drawing.activeEntities as DbViewport[]
  // The viewport is the sole entity left: the rectangle it was made from is gone.
  expect([made.typeName, more, made.attrs.height]).toEqual(['viewport', [], 100])

  // It shows the model as that is turned.
  Object.assign(editor.drawingView, { zoom: { modelTwist: -Math.PI / 2 } })
  editor.store('rect', 7, { ...border, x: 400 })
  await editor.triggerCmd('insertViewport')
  editor.click(400, 250)
  await editor.settled()
  const { twistAngle, innerCenter } = (drawing.activeEntities as DbViewport[])[1].attrs
  // The view is turned by minus a quarter turn, so the viewport gets the opposite angle. Turned by
  // it, the model's middle (500, 500) comes to (-500, 500).
  expect([twistAngle, Math.round(innerCenter.x), Math.round(innerCenter.y)]).toEqual([Math.PI / 2, -500, 500])

  const { innerHeight } = made.attrs
  await editor.triggerCmd('changeLayoutRatio')
  editor.click(100, 250)
  // The viewport is 100 high, so innerHeight / 100 is its present ratio, and twice that is typed.
  editor.type(String((2 * innerHeight) / 100))
  await editor.settled()
  // Twice the ratio on a rectangle halves the height and leaves the part of the model that is
  // shown.
  expect([made.attrs.innerHeight, made.attrs.height]).toEqual([innerHeight, 50])
  // Scaled by half about its middle (200, 250), the 200 by 100 outline becomes 100 by 50.
  expect(made.bbox()).toEqual({ minX: 150, minY: 225, maxX: 250, maxY: 275 })
})
