/*
 * Checks that block references and a polar array are drawn, and can be picked, at the places their
 * transformations give. A headless client writes the definitions and insertions in one
 * transaction, and a browser window then opens the stored drawing. One table of sample points
 * serves two passes: the first compares colours, the second clicks the same points and counts what
 * is selected.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import annotation from '#database/entities/annotation/feature.ts'
import array from '#database/entities/array/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import line from '#database/entities/line/feature.ts'
import { openHeadless } from '#testing/headlessClient.ts'
import { type Program, type Rgb, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const red: Rgb = [255, 0, 0]
const green: Rgb = [0, 255, 0]
const blue: Rgb = [0, 0, 255]
const segment = (x1: number, y1: number, x2: number, y2: number, color: string) => ({
  typeName: 'line',
  x1,
  y1,
  x2,
  y2,
  color,
})

test('blocks and arrays are seen and picked where they stand: nested, mirrored, stretched, clipped', async () => {
  const { id: drawingId } = await program.server.newDrawing()
  const { url, token } = program.server
  const features = [core, line, circle, annotation, block, array]
  const client = await openHeadless({ url, token, drawingId, features })
  const t = client.transaction()
  // The definition has to be in the drawing before an insertion refers to it; the returned selId
  // is what references carry as extractId.
  const define = (name: string, nestedEntities: object[]) => {
    const made = t.newExtractByModel(client.drawing.createExtract<DbExtract>({ name, nestedEntities }))
    client.drawing.addExtract(made)
    return made.selId
  }
  // An L whose short leg takes the colour of its reference.
  const leaf = define('leaf', [segment(0, 0, 100, 0, '#ff0000'), segment(0, 0, 0, 40, 'ByBlock')])
  const tree = define('tree', [{ typeName: 'blockReference', extractId: leaf, position: { x: 10, y: 0 }, rotate: 90 }])
  const insert = (extractId: string, x: number, y: number, more: object = {}) =>
    t.newEntity('blockReference', { extractId, position: { x, y }, color: '#00ff00', ...more })
  insert(leaf, 0, 0)
  // Turned by 90 degrees inside the tree, the long leg stands at x = 10 and the short one runs to
  // x = -30. Mirrored about x = 300 they lie at 290 and from 290 to 330.
  insert(tree, 300, 0, { sx: -1 })
  // The long leg becomes 200 long and runs at 45 degrees through (500, 100); the short one becomes
  // 120 long and runs at 135 degrees through (340, 60).
  insert(leaf, 400, 0, { sx: 2, sy: 3, rotate: 45 })
  const boundary = [
    [0, 300],
    [50, 300],
    [50, 350],
    [0, 350],
  ].map(([x, y]) => ({ x, y }))
  // The boundary is in drawing coordinates, not in those of the block: it cuts the leg off at x =
  // 50.
  insert(leaf, 0, 310, { boundary })
  const source = { typeName: 'line', attrs: { x1: 0, y1: 0, x2: 30, y2: 0, color: '#0000ff' } }
  // The angle is in radians here, while rotate of a reference is in degrees. The first line covers
  // x from 300 to 330, so its middle is 65 from the centre, and so are the other samples of the
  // ring.
  t.newEntity('polarArray', {
    base: { x: 300, y: 350 },
    center: { x: 250, y: 350 },
    dataArray: { aaa: JSON.stringify([source]) },
    items: 4,
    itemAngle: Math.PI / 2,
    rotateItems: true,
  })
  // Keeps the others clear of the command line.
  t.newEntity('line', segment(0, -100, 1, -100, '#ffffff'))
  await t.commit('blocks', undefined, undefined, true)
  client.close()

  const window = await program.open(drawingId)
  const seen: [string, number, number, Rgb | undefined][] = [
    ['as defined', 50, 0, red],
    ['in the color of the reference', 0, 20, green],
    // The nested one runs up from (290, 0), its leg to the right.
    ['nested and mirrored', 290, 50, red],
    ['its leg', 310, 0, green],
    ['not where it would be unmirrored', 310, 50, undefined],
    ['turned and stretched', 400 + 100, 100, red],
    ['its leg stretched', 400 - 60, 60, green],
    ['inside the clip', 30, 310, red],
    ['outside the clip', 80, 310, undefined],
    ['first of the ring', 315, 350, blue],
    ['second of the ring', 250, 415, blue],
    ['third of the ring', 185, 350, blue],
  ]
  for (const [name, x, y, color] of seen) {
    const found = await window.color({ x, y })
    // Slanted lines have soft edges.
    if (color)
      expect(
        found.map((part) => (part > 150 ? 255 : part < 100 ? 0 : part)),
        name,
      ).toEqual(color)
    else expect(Math.max(...found), name).toBeLessThan(80)
  }
  // Runs after the colours are read, so that no selection can alter them. Escape clears the
  // selection, or the counts would add up from point to point.
  for (const [name, x, y, color] of seen) {
    await window.click({ x, y })
    const picked = await window.page.evaluate(() => self.VelmoraApp?.drawing?.selectSet.getSelectNum())
    await window.page.keyboard.press('Escape')
    expect(picked, name).toBe(color ? 1 : 0)
  }
  expect(window.errors).toEqual([])
})
