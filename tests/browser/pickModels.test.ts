/*
 * Opens the model 'Fitting' both in a browser page and through openTestView, and compares what
 * lies under the same 150 points in the two. The camera of the page is copied to the second view
 * first, since equal points mean equal places on the model only while both cameras agree. The
 * comparison is repeated after the same plane has cut both views. The second test moves and clicks
 * the pointer in a page of its own; it checks that no errors were reported and leaves pictures to
 * look at when SHOTS names a folder.
 */
import { Plane, Vector3 } from 'three'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ModelWindow } from '#testing/modelWindow.ts'
import { openTestView } from '#testing/viewer.ts'
import { type Program, startProgram } from './helper.ts'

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
      return points.map(([x, y]) => {
        // The y is turned round because client coordinates grow downwards: (-1, 1) is the upper
        // left corner of the canvas, (0, 0) its middle.
        const place = {
          clientX: left + ((x + 1) / 2) * sceneView.width,
          clientY: top + ((1 - y) / 2) * sceneView.height,
        }
        return selectJig.getIntersect(place).intersectObj?.occId
      })
    },
    { points, kinds: [...kinds] },
  )

test('a picture finds the same faces and edges as an exact ray, also in a model that is cut open', async () => {
  const window = await program.openModel('Fitting')
  const exact = await openTestView('Fitting')
  const camera = await window.page.evaluate(() => {
    const { left, right, top, bottom, near, far, zoom, position, up } =
      globalThis.window.VelmoraViewer!.sceneView.camera
    const { target } = globalThis.window.VelmoraViewer!.sceneView.controls
    // The result crosses from the page to the test as plain data, so the vectors go as arrays and
    // are read back with fromArray.
    return {
      frame: { left, right, top, bottom, near, far, zoom },
      ...{ position: position.toArray(), up: up.toArray(), target: target.toArray() },
    }
  })
  const { sceneView, selectJig } = exact
  Object.assign(sceneView.camera, camera.frame)
  sceneView.camera.position.fromArray(camera.position)
  sceneView.camera.up.fromArray(camera.up)
  // lookAt reckons with position and up, so both are set before it. The two matrix updates follow
  // last, because the rays are made from the matrices and not from the numbers copied above.
  sceneView.camera.lookAt(...camera.target)
  sceneView.camera.updateProjectionMatrix()
  sceneView.camera.updateMatrixWorld()
  // Fractions of steady multiples spread the points without chance, so each run tests the same
  // ones. For i = 1 the fractions are 0.618 and 0.755, which gives the point (0.142, 0.408).
  const points = Array.from({ length: 150 }, (_, i) => {
    const [x, y] = [(i * 0.618034) % 1, (i * 0.754878) % 1]
    return [1.2 * x - 0.6, 1.6 * y - 0.8] as const
  })
  // The factors 400 and 300 are half of a picture of 800 by 600, so the point (0.142, 0.408)
  // becomes the pixel (456.7, 177.6).
  const byRay = (kinds: readonly string[]) => {
    selectJig.selectType = kinds
    return points.map(
      ([x, y]) => selectJig.getIntersect({ clientX: (x + 1) * 400, clientY: (1 - y) * 300 }).intersectObj?.occId,
    )
  }
  // Compares place by place. A point that hits nothing is undefined, and counts as equal when it
  // misses on both sides.
  const different = (a: readonly unknown[], b: readonly unknown[]) => a.filter((id, i) => id !== b[i]).length
  const faces = byRay(['solid'])
  // Had the rays missed the model, two lists full of undefined would agree as well; more than ten
  // different ids rule that out.
  expect(new Set(faces).size).toBeGreaterThan(10)
  expect(different(await pickAll(window, points, ['solid']), faces)).toBeLessThanOrEqual(1)
  // Of two edges that are equally near either may come first.
  expect(different(await pickAll(window, points, ['line', 'circle']), byRay(['line', 'circle']))).toBeLessThan(8)

  sceneView.clippingPlanes = [new Plane(new Vector3(0, 1, 0), 0)]
  await window.page.evaluate(() => {
    const { sceneView } = globalThis.window.VelmoraViewer!
    // The page gets a plain object with the members of a plane, and its normal is a clone of the
    // camera position, which gives a vector of the page's own class. With the normal (0, 1, 0) and
    // the constant 0 the distance of a point is simply its y.
    const normal = sceneView.camera.position.clone().set(0, 1, 0)
    const distanceToPoint = (point: { y: number }) => point.y
    sceneView.clippingPlanes = [{ normal, constant: 0, distanceToPoint } as never]
    sceneView.isRender = true
  })
  const cut = byRay(['solid'])
  // The cut has to change more than ten answers, or the comparison after it would prove nothing
  // new.
  expect(different(cut, faces)).toBeGreaterThan(10)
  expect(different(await pickAll(window, points, ['solid']), cut)).toBeLessThanOrEqual(1)
  expect(window.errors).toEqual([])
  await window.page.close()
})

test('parts, faces, edges and points light up under the pointer, and stay lit when they are clicked', async () => {
  const window = await program.openModel('Fitting')
  const { page } = window
  const shot = async (name: string) => shots && window.screenshot(`${shots}/${name}.png`)
  const pickable = (kinds: string[]) =>
    page.evaluate((kinds) => {
      window.VelmoraViewer!.selectJig.selectType = kinds
    }, kinds)
  const point = async (x: number, y: number, z: number, click = false) => {
    const place = await window.at({ x, y, z })
    await page.mouse.move(place.x, place.y)
    if (click) await page.mouse.click(place.x, place.y)
    // The inner callback runs a frame after the outer one, so the page has had a frame to answer
    // the pointer before a picture is taken.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
  }
  await point(70, 0, 12)
  await shot('hoverPart')
  await point(70, 0, 12, true)
  await point(0, 40, 12)
  await shot('clickedPart')
  await page.mouse.click(30, 400)
  await pickable(['plane', 'cylindricalSurface'])
  await point(70, 0, 12)
  await shot('hoverFace')
  await pickable(['line', 'circle'])
  await point(0, -50, 12, true)
  await point(80, 0, 12)
  await shot('edges')
  await pickable(['point'])
  await point(78, -48, 12)
  await shot('point')
  expect(window.errors).toEqual([])
  await page.close()
})
