/*
 * Picking and moving about in the 3D viewer are tried with mouse, wheel and fingers. The first
 * test compares what the page finds with an exact ray cast in a second view outside the browser,
 * which gets the same camera. The others send real input and read the outcome from the viewer:
 * colours of single pixels, the camera, the set of chosen things. Input and reading need a drawn
 * frame between them, hence the waits for frames or for the end of drawing.
 */
import { Plane, Vector3 } from 'three'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ModelWindow } from '#testing/modelWindow.ts'
import { openTestView } from '#testing/viewer.ts'
import { type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program.close())

const shots = process.env.SHOTS

/** What lies under points that are spread over the picture, from -1 to 1, as its face or edge. */
const pickAll = ({ page }: ModelWindow, points: readonly (readonly [number, number])[], kinds: readonly string[]) =>
  page.evaluate(
    ({ points, kinds }) => {
      const { selectJig, sceneView } = window.VelmoraViewer!
      const { left, top } = sceneView.canvas!.getBoundingClientRect()
      selectJig.selectType = kinds
      // Turns -1 to 1 into places in the browser window. The screen counts downwards, so y is
      // reversed: y = 1 is the upper edge of the canvas, and x = 0.5 lies at three quarters of its
      // width.
      return points.map(([x, y]) => {
        const place = {
          clientX: left + ((x + 1) / 2) * sceneView.width,
          clientY: top + ((1 - y) / 2) * sceneView.height,
        }
        // Where nothing is hit this gives undefined, which counts as an answer like any other in
        // the comparison.
        return selectJig.getIntersect(place).intersectObj?.occId
      })
    },
    { points, kinds: [...kinds] },
  )

test('a picture finds the same faces and edges as an exact ray, also in a model that is cut open', async () => {
  const window = await program.openModel('Fitting')
  const exact = await openTestView('Fitting')
  // Only plain data gets from the page to the test, so the vectors are handed over as arrays.
  const camera = await window.page.evaluate(() => {
    const { left, right, top, bottom, near, far, zoom, position, up } =
      globalThis.window.VelmoraViewer!.sceneView.camera
    const { target } = globalThis.window.VelmoraViewer!.sceneView.controls
    return {
      frame: { left, right, top, bottom, near, far, zoom },
      ...{ position: position.toArray(), up: up.toArray(), target: target.toArray() },
    }
  })
  const { sceneView, selectJig } = exact
  Object.assign(sceneView.camera, camera.frame)
  // Position and up have to be set before lookAt, which works out the turn from them. The matrices
  // come last, because changed values have no effect on a ray until these are computed anew.
  sceneView.camera.position.fromArray(camera.position)
  sceneView.camera.up.fromArray(camera.up)
  sceneView.camera.lookAt(...camera.target)
  sceneView.camera.updateProjectionMatrix()
  sceneView.camera.updateMatrixWorld()
  // Spreads 150 points over the middle of the picture, x from -0.6 to 0.6 and y from -0.8 to 0.8,
  // the same in every run. For i = 1 that is about 0.14 and 0.41.
  const points = Array.from({ length: 150 }, (_, i) => {
    const [x, y] = [(i * 0.618034) % 1, (i * 0.754878) % 1]
    return [1.2 * x - 0.6, 1.6 * y - 0.8] as const
  })
  // Asks the exact view for the same points; 400 and 300 are half of a picture of 800 × 600 that
  // begins at 0 0.
  const byRay = (kinds: readonly string[]) => {
    selectJig.selectType = kinds
    return points.map(
      ([x, y]) => selectJig.getIntersect({ clientX: (x + 1) * 400, clientY: (1 - y) * 300 }).intersectObj?.occId,
    )
  }
  // Counts the points at which the two answers differ, place by place.
  const different = (a: readonly unknown[], b: readonly unknown[]) => a.filter((id, i) => id !== b[i]).length
  const faces = byRay(['solid'])
  // Makes sure that the points meet many different faces; two lists full of the same answer would
  // agree without proving anything.
  expect(new Set(faces).size).toBeGreaterThan(10)
  // One point may differ, as a point on the border of two faces can fall to either.
  expect(different(await pickAll(window, points, ['solid']), faces)).toBeLessThanOrEqual(1)
  // Of two edges that are equally near either may come first.
  expect(different(await pickAll(window, points, ['line', 'circle']), byRay(['line', 'circle']))).toBeLessThan(8)

  // With this normal and constant, three.js keeps what has y of 0 or more and cuts away the rest.
  // The same plane is set on both sides.
  sceneView.clippingPlanes = [new Plane(new Vector3(0, 1, 0), 0)]
  await window.page.evaluate(() => {
    const { sceneView } = globalThis.window.VelmoraViewer!
    // Borrows a vector from the camera, because the page doesn't offer the class itself by name
    // here.
    const normal = sceneView.camera.position.clone().set(0, 1, 0)
    // For a normal along y and a constant of 0, the distance to the plane is simply y.
    const distanceToPoint = (point: { y: number }) => point.y
    sceneView.clippingPlanes = [{ normal, constant: 0, distanceToPoint } as never]
    sceneView.isRender = true
  })
  const cut = byRay(['solid'])
  // The cut has to change the answers at more than ten points, or comparing again would say
  // nothing about cutting.
  expect(different(cut, faces)).toBeGreaterThan(10)
  // On a screen with finer pixels.
  await window.page.evaluate(() => globalThis.window.VelmoraViewer!.sceneView.renderer!.setPixelRatio(2))
  // Places are given in CSS pixels, so doubling the pixels of the picture must not change what is
  // found.
  expect(different(await pickAll(window, points, ['solid']), cut)).toBeLessThanOrEqual(1)
  expect(window.errors).toEqual([])
  await window.page.close()
})

test('parts, faces, edges and points light up under the pointer, and stay lit when they are clicked', async () => {
  const window = await program.openModel('Fitting')
  const { page } = window
  const shot = async (name: string) => shots && window.screenshot(`${shots}/${name}.png`)
  // Sets the kinds directly, past the menu, so that a step doesn't depend on what was ticked
  // before.
  const pickable = (...kinds: string[]) =>
    page.evaluate((kinds) => {
      globalThis.window.VelmoraViewer!.selectJig.selectType = kinds
    }, kinds)
  // Moves the pointer without pressing and lets two frames pass, so that the light under it is
  // there when a colour is read.
  const point = async (x: number, y: number, z: number) => {
    const place = await window.at({ x, y, z })
    await page.mouse.move(place.x, place.y)
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
  }
  const click = async (x: number, y: number, z: number) => {
    await point(x, y, z)
    await page.mouse.down()
    await page.mouse.up()
  }
  /** Red, green and blue of a point of the model. */
  const colorAt = (x: number, y: number, z: number) =>
    page.evaluate(
      ([x, y, z]) => {
        const { sceneView } = globalThis.window.VelmoraViewer!
        // A cloned position serves as the vector; project turns it into -1 to 1 across the
        // picture.
        const at = sceneView.camera.position.clone().set(x, y, z).project(sceneView.camera)
        // Counted from the lower edge, as readPixels does, so y is not reversed here.
        const [left, low] = [((at.x + 1) / 2) * sceneView.width, ((at.y + 1) / 2) * sceneView.height]
        const pixel = new Uint8Array(4)
        // Draws right before reading in the same task, since a WebGL canvas may lose its content
        // once it has been shown.
        sceneView.render()
        const gl = sceneView.renderer!.getContext()
        gl.readPixels(Math.floor(left), Math.floor(low), 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel)
        return [...pixel].slice(0, 3)
      },
      [x, y, z],
    )
  const BLUE = [0x2c, 0x75, 0xde]
  const GREEN = [0x2a, 0xff, 0x06]
  // The light is mixed half and half with the colour of the surface: 100 under a light of 44 gives
  // 72. A precision of -0.7 allows a deviation of about 2.5, enough for rounding.
  const tinted = (color: number[], light: number[]) =>
    color.map((value, i) => expect.closeTo((value + light[i]) / 2, -0.7))

  const [top, side, bolt] = [
    [20, -40, 12],
    [20, -50, 6],
    [-62, -34, 19],
  ] as const
  // Taken before the pointer lights anything, as the measure for all that follows.
  const plain = { top: await colorAt(...top), side: await colorAt(...side), bolt: await colorAt(...bolt) }
  // The pointer rests elsewhere on the plate, so upper face and side turn blue because they belong
  // to the same part.
  await point(70, 0, 12)
  expect(await colorAt(...top)).toEqual(tinted(plain.top, BLUE))
  expect(await colorAt(...side)).toEqual(tinted(plain.side, BLUE))
  // It stands before the plate.
  expect(await colorAt(...bolt)).toEqual(plain.bolt)
  await click(70, 0, 12)
  // With the pointer on the bolt, the green of the plate can come from nothing but the click.
  await point(...bolt)
  expect(await colorAt(...top)).toEqual(tinted(plain.top, GREEN))
  await shot('clickedPart')
  // A click beside the model gives up the choice.
  await page.mouse.click(30, 400)
  expect(await colorAt(...top)).toEqual(plain.top)

  await page.getByRole('button', { name: 'What can be picked' }).click()
  await page.getByText('Edges').click()
  await pickable('plane', 'line')
  // Now single faces can be picked: the upper one lights up one millimetre from its border, and
  // the side, another face, stays plain.
  await point(0, -49, 12)
  expect(await colorAt(...top)).toEqual(tinted(plain.top, BLUE))
  expect(await colorAt(...side)).toEqual(plain.side)
  await page.getByRole('button', { name: 'What can be picked' }).click()
  await shot('capture')
  await page.getByText('Edges').click()
  // One edge is clicked and another pointed at, to see both colours at once. Edges show them pure,
  // not mixed with a surface.
  await click(0, -50, 12)
  await point(80, 0, 12)
  expect(await colorAt(0, -50, 12)).toEqual(GREEN)
  expect(await colorAt(80, 0, 12)).toEqual(BLUE)
  await shot('edges')

  await pickable('point')
  // The pointer is one millimetre off in x and y, yet the corner at 80 -38 is what lights up.
  await point(79, -37, 12)
  await shot('point')
  expect(await colorAt(80, -38, 12)).toEqual(BLUE)
  // Of one bolt only the head is seen there, and nothing of what lies below the plate.
  const corners = [await window.at({ x: -50, y: -20, z: 30 }), await window.at({ x: -76, y: -50, z: 12 })]
  // The two corners span a rectangle on the screen; the ids it takes are turned into names through
  // the structure tree.
  const taken = await page.evaluate(([start, end]) => {
    const { selectJig, structureStore } = globalThis.window.VelmoraViewer!
    return selectJig.boxSelect(start, end).map((id) => structureStore.getTreeNodeMap.get(id)?.name)
  }, corners)
  expect(taken.sort()).toEqual(['Bolt', 'Plate'])
  expect(window.errors).toEqual([])
  await page.close()
})

test('the view moves, enlarges and turns as one points, and the cube brings it back', async () => {
  const window = await program.openModel('Fitting')
  const { page } = window
  const corner = { x: 80, y: 38, z: 12 }
  // Presses, moves in four steps and releases, then waits until the view has come to rest in its
  // new place.
  const drag = async (button: 'middle' | 'right', dx: number, dy: number) => {
    await page.mouse.move(500, 350)
    await page.mouse.down({ button })
    await page.mouse.move(500 + dx, 350 + dy, { steps: 4 })
    await page.mouse.up({ button })
    await window.rendered()
  }
  const first = await window.at(corner)
  await drag('middle', 60, -40)
  const moved = await window.at(corner)
  // The corner has to go exactly as far as the pointer did.
  expect([moved.x - first.x, moved.y - first.y].map(Math.round)).toEqual([60, -40])

  await page.mouse.move(moved.x, moved.y)
  // The pointer stays on the corner while the wheel turns; enlarging has to keep that place where
  // it is, to within a pixel.
  for (let i = 0; i < 5; i++) await page.mouse.wheel(0, -100)
  await window.rendered()
  const enlarged = await window.at(corner)
  expect(Math.hypot(enlarged.x - moved.x, enlarged.y - moved.y)).toBeLessThan(1)
  if (shots) await window.screenshot(`${shots}/wheel.png`)

  await drag('right', 150, 60)
  // Two quick presses of the middle button, meant as a double one; the outcome is kept as a
  // picture.
  for (let i = 0; i < 2; i++) await page.mouse.click(500, 350, { button: 'middle', delay: 5 })
  await window.rendered()
  if (shots) await window.screenshot(`${shots}/doublePress.png`)

  const cube = await page.locator('.viewer-cube canvas').boundingBox()
  // Takes shares of the cube's picture, counted from its upper left corner: 0.5 and 0.5 is the
  // middle.
  const onCube = (x: number, y: number) => [cube!.x + x * cube!.width, cube!.y + y * cube!.height] as const
  // The direction from the target to the camera, with length 1. Adding 0 turns -0 into 0, which
  // toEqual would otherwise tell apart.
  const seenFrom = () =>
    page.evaluate(() => {
      const { camera, controls } = globalThis.window.VelmoraViewer!.sceneView
      return camera.position
        .clone()
        .sub(controls.target)
        .normalize()
        .toArray()
        .map((value) => Math.round(value * 100) / 100 + 0)
    })
  // The cube turns with the camera, so the view is put back first; the places clicked on it hold
  // for that position.
  await page.evaluate(() => globalThis.window.VelmoraViewer!.sceneView.restoreCamera())
  await window.rendered()
  await page.mouse.move(...onCube(0.36, 0.6))
  if (shots) await window.screenshot(`${shots}/cubeHover.png`)
  await page.mouse.click(...onCube(0.36, 0.6))
  await window.rendered()
  expect(await seenFrom()).toEqual([0, -1, 0])
  if (shots) await window.screenshot(`${shots}/front.png`)
  // The disc at the upper right corner.
  await page.mouse.click(...onCube(0.5 + 0.18, 0.5 - 0.18))
  await window.rendered()
  // The view from a corner has equal shares along all three axes: 1 / √3 is 0.58.
  expect(await seenFrom()).toEqual([0.58, -0.58, 0.58])
  expect(window.errors).toEqual([])
  await page.close()
})

test('two fingers enlarge what is between them, one turns, and a tap picks', async () => {
  const window = await program.openModel('Fitting', { hasTouch: true })
  const { page } = window
  // Playwright's touchscreen offers a tap; for fingers that move, the events are sent through the
  // DevTools protocol.
  const touch = await page.context().newCDPSession(page)
  const fingers = async (type: 'touchStart' | 'touchMove' | 'touchEnd', ...points: [number, number][]) => {
    // A finger's id is its place in the list, so the one named first stays the same finger when
    // the second is lifted.
    await touch.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(([x, y], id) => ({ x, y, id })) })
  }
  const zoom = () => page.evaluate(() => globalThis.window.VelmoraViewer!.sceneView.camera.zoom)
  const before = await zoom()
  await fingers('touchStart', [450, 350])
  await fingers('touchStart', [450, 350], [550, 350])
  // The distance between the fingers grows from 100 to 200, which has to double the zoom.
  for (let i = 1; i <= 10; i++) await fingers('touchMove', [450 - 5 * i, 350], [550 + 5 * i, 350])
  // One is lifted.
  await fingers('touchMove', [400, 350])
  // With 0 digits the factor may be off by less than 0.5.
  expect((await zoom()) / before).toBeCloseTo(2, 0)

  // The finger that stays turns the model on from where it is.
  const place = await window.at({ x: 80, y: 0, z: 0 })
  await fingers('touchMove', [420, 350])
  // No points are left, so the last finger is lifted.
  await fingers('touchEnd')
  await window.rendered()
  const after = await window.at({ x: 80, y: 0, z: 0 })
  const way = Math.hypot(after.x - place.x, after.y - place.y)
  // It moved 20 to the right. The model must turn visibly, but not leap, as it would if the way
  // were counted from a place the finger had long left.
  expect(way).toBeGreaterThan(5)
  expect(way).toBeLessThan(150)
  const { x, y } = await window.at({ x: 60, y: 0, z: 12 })
  await page.touchscreen.tap(x, y)
  // The tap has to choose exactly one thing; the gestures before it must have chosen none.
  expect(await page.evaluate(() => globalThis.window.VelmoraViewer!.selectJig.selectSet.size)).toBe(1)
  expect(window.errors).toEqual([])
  await page.close()
})
