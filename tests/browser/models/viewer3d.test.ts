/*
 * Checks that models get onto the screen: a sample, uploaded GLB, OBJ and STL files, and a damaged
 * one. The files are built here in memory, small enough that their size and a point on their
 * surface are known beforehand. An upload passes through the list of models and opens in a new
 * page, where the box around the model and a click on it show that it was read properly.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ModelWindow } from '#testing/modelWindow.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

/** A cube of 1 m in a GLB: 8 points, 12 triangles. */
function cubeGlb(): Buffer {
  // The innermost value changes fastest, so a point has the index 4x + 2y + z; number 6 is (1, 1,
  // 0). The sides below refer to these numbers and go round counter-clockwise as seen from
  // outside, which makes them face outwards.
  const points = new Float32Array([0, 1].flatMap((x) => [0, 1].flatMap((y) => [0, 1].flatMap((z) => [x, y, z]))))
  const sides = [
    [0, 1, 3, 2],
    [4, 6, 7, 5],
    [0, 4, 5, 1],
    [2, 3, 7, 6],
    [0, 2, 6, 4],
    [1, 5, 7, 3],
  ]
  // Each square is split along its first diagonal: 0, 1, 3, 2 becomes 0, 1, 3 and 0, 3, 2. That
  // makes 36 indices of 2 bytes, and with 96 bytes of points the content is 168 bytes long, a
  // multiple of 4 that needs no padding.
  const triangles = new Uint16Array(sides.flatMap(([a, b, c, d]) => [a, b, c, a, c, d]))
  const content = Buffer.concat([Buffer.from(points.buffer), Buffer.from(triangles.buffer)])
  const description = {
    asset: { version: '2.0' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0 }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0 }, indices: 1 }] }],
    buffers: [{ byteLength: content.length }],
    bufferViews: [
      { buffer: 0, byteLength: points.byteLength },
      { buffer: 0, byteOffset: points.byteLength, byteLength: triangles.byteLength },
    ],
    accessors: [
      { bufferView: 0, componentType: 5126, count: 8, type: 'VEC3', min: [0, 0, 0], max: [1, 1, 1] },
      { bufferView: 1, componentType: 5123, count: 36, type: 'SCALAR' },
    ],
  }
  const json = Buffer.from(JSON.stringify(description))
  // Chunks of a GLB have to end on a multiple of 4 bytes, and spaces do no harm after JSON. A
  // length of 10 gets 2 of them; the outer remainder turns 4 into 0 when the length already fits.
  const padded = Buffer.concat([json, Buffer.alloc((4 - (json.length % 4)) % 4, ' ')])
  const chunk = (type: string, bytes: Buffer) => {
    const head = Buffer.alloc(8)
    head.writeUInt32LE(bytes.length)
    head.write(type, 4, 'latin1')
    return Buffer.concat([head, bytes])
  }
  const body = Buffer.concat([chunk('JSON', padded), chunk('BIN\0', content)])
  const head = Buffer.alloc(12)
  head.write('glTF', 'latin1')
  head.writeUInt32LE(2, 4)
  // The total includes these 12 bytes of the head itself.
  head.writeUInt32LE(12 + body.length, 8)
  return Buffer.concat([head, body])
}

/**
 * A pyramid with its corners at 30, 20 and 10 on the three axes; faces count points from 1.
 */
const obj = 'v 0 0 0\nv 30 0 0\nv 0 20 0\nv 0 0 10\nf 1 3 2\nf 1 2 4\nf 1 4 3\nf 2 3 4\n'
const stl = `solid part
facet normal 0 0 1
outer loop
vertex 0 0 0
vertex 30 0 0
vertex 0 20 0
endloop
endfacet
endsolid part
`

test('a sample opens, fills the picture and turns under the right button', async () => {
  const window = await program.openModel('Fitting')
  if (shots) await window.screenshot(`${shots}/fitting.png`)
  const before = await window.at({ x: 80, y: 0, z: 0 })
  await window.page.mouse.move(500, 400)
  await window.page.mouse.down({ button: 'right' })
  await window.page.mouse.move(600, 380, { steps: 3 })
  await window.page.mouse.up({ button: 'right' })
  await window.rendered()
  const after = await window.at({ x: 80, y: 0, z: 0 })
  // The same point of the model is followed on the screen: turning must shift it by more than 10
  // pixels, and after the reload it must be back within one, so the view was kept.
  expect(Math.hypot(after.x - before.x, after.y - before.y)).toBeGreaterThan(10)
  await window.page.reload()
  await window.rendered()
  const again = await window.at({ x: 80, y: 0, z: 0 })
  expect(Math.hypot(again.x - after.x, again.y - after.y)).toBeLessThan(1)
  expect(window.errors).toEqual([])
  await window.page.close()
})

test.each([
  { name: 'cube', file: cubeGlb(), size: [1000, 1000, 1000], on: { x: 500, y: -500, z: 1000 } },
  { name: 'corner.obj', file: Buffer.from(obj), size: [30, 20, 10], on: { x: 8, y: 0, z: 3 } },
  { name: 'sheet.stl', file: Buffer.from(stl), size: [30, 20, 0], on: { x: 8, y: 6, z: 0 } },
])('an uploaded file opens in a window of its own: $name', async ({ name, file, size, on }) => {
  const { page: viewer } = await program.openModel('Box')
  // A page of the same context shares the cookies of the viewer.
  const list = await viewer.context().newPage()
  await list.goto(`${program.url}/`)
  await list.getByRole('link', { name: '3D models' }).click()
  await list.getByLabel('GLB, OBJ or STL file').setInputFiles({ name, mimeType: '', buffer: file })
  await list.getByRole('button', { name: 'Add model' }).click()
  // Listening starts before the click, or the new page could open unnoticed.
  const opened = list.context().waitForEvent('page')
  await list.getByRole('link', { name: name.replace(/\..*/, ''), exact: true }).click()
  const page = await opened
  await page.waitForFunction(() => window.VelmoraViewer?.fullLoad)
  const box = await page.evaluate(() => {
    const { min, max } = window.VelmoraViewer!.sceneView.box
    return [max.x - min.x, max.y - min.y, max.z - min.z].map(Math.round)
  })
  expect(box).toEqual(size)
  const { x, y } = await new ModelWindow(page).at(on)
  await page.mouse.click(x, y)
  expect(await page.evaluate(() => window.VelmoraViewer!.selectJig.selectSet.size)).toBe(1)
  if (shots) await page.screenshot({ path: `${shots}/${name}.png` })
  await viewer.context().close()
})

test('a damaged file says so, and the page goes on working', async () => {
  const form = new FormData()
  // The first 200 bytes keep the heads of file and chunk, 20 bytes, but break off in the middle of
  // the JSON.
  form.set('file', new File([new Uint8Array(cubeGlb().subarray(0, 200))], 'broken.glb'))
  const cookie = `velmora-${new URL(program.server.url).port}=${program.server.token}`
  await fetch(`${program.server.url}/models`, { method: 'POST', body: form, headers: { cookie } })
  const { page } = await program.openModel('broken', { now: true })
  await page.getByText('This file is damaged and cannot be shown.').waitFor()
  if (shots) await page.screenshot({ path: `${shots}/broken.png` })
  // Exactly false is asked for: had the viewer not come up at all, the value would be undefined
  // and the test would fail.
  expect(await page.evaluate(() => window.VelmoraViewer?.viewerStore.loading)).toBe(false)
  await page.close()
})
