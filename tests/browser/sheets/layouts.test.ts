/*
 * Checks sheets with viewports: what they show of the model, where a drawn line, a zoom or an undo
 * goes, and what other windows see of it. `newSheet` writes a sheet straight to the server,
 * `openSheet` opens a window on it, and the tests then work with mouse and keyboard. Clicks are
 * given in paper units and turned into pixels by `onPaper`, because inside an active viewport the
 * window works in model units. A double click in a viewport enters it and one on bare paper leaves
 * it, so later steps depend on the order of those clicks.
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { BatchItem } from '#common/protocol/records.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

const red = [255, 0, 0]
const green = [0, 255, 0]

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/**
 * A red cross in the model at 1000, 1000 and a sheet of 420 by 297 with two viewports: on the left the cross at 1:10,
 * on the right at 1:2.
 */
async function newSheet(more: { locked?: boolean } = {}): Promise<string> {
  const { server } = program
  const cross = [
    { typeName: 'line' as const, x1: 0, y1: 1000, x2: 2000, y2: 1000, color: '#ff0000' },
    { typeName: 'line' as const, x1: 1000, y1: 0, x2: 1000, y2: 2000, color: '#ff0000' },
  ]
  const { id, layerId } = await server.newDrawing(cross)
  // Records name each other by id, so the ids are fetched before the sheet is written: index 0 for
  // the sheet, 1 and 2 for the viewports, 3 for the green line.
  const { body: indexes } = await server.ask(batchEndpoints.nextIds, { body: { drawingId: id, num: 5 } })
  const name = (type: number, i: number) => buildId(type, id, indexes.result[i])
  const sheet = name(TypeEnum.layout, 0)
  const create = (type: number, i: number, attrs: object): BatchItem => ({
    action: 'create',
    type,
    payload: { id: name(type, i), parent_id: sheet, layerId, ...attrs },
  })
  // The y of the border is its upper edge: from 250 down 200 to 50, with the middle at 150. With x
  // 20 and 220 the viewports cover 20 to 200 and 220 to 400, which leaves bare paper around x 210.
  // The inner height is in model units: 200 / 0.1 = 2000 on the left, 200 / 0.5 = 400 on the
  // right.
  const viewport = (i: number, x: number, customScale: number) =>
    create(TypeEnum.viewport, i, {
      border: JSON.stringify({ type: 'rect', attrs: { x, y: 250, width: 180, height: 200 } }),
      center: { x: x + 90, y: 150 },
      width: 180,
      height: 200,
      innerCenter: { x: 1000, y: 1000 },
      innerHeight: 200 / customScale,
      customScale,
      color: '#0000ff',
      show: true,
      ...more,
    })
  // The sheet comes first, as the records after it name it as their parent.
  await server.commit(id, [
    { action: 'create', type: TypeEnum.layout, payload: { id: sheet, parent_id: id, name: 'Plan' } },
    viewport(1, 20, 0.1),
    viewport(2, 220, 0.5),
    create(TypeEnum.line, 3, { x1: 0, y1: 10, x2: 420, y2: 10, color: '#00ff00' }),
  ])
  return id
}

/**
 * Waits for the picture after the change of tab, so that colours and places read next belong to
 * the sheet.
 */
async function openSheet(id: string): Promise<EditorWindow> {
  const window = await program.open(id, { width: 1200, height: 800 })
  await window.page.getByRole('tab', { name: 'Plan' }).click()
  await window.rendered()
  return window
}

/** Where the sheet has this point, whatever the user works in. */
const onPaper = (window: EditorWindow, x: number, y: number) =>
  window.page.evaluate(
    (p) => {
      const view = self.VelmoraApp?.drawingView
      if (!view) throw new Error('There is no drawing')
      // The transform gives pixels within the canvas, while the mouse counts from the corner of
      // the page, so the place of the canvas is added.
      const { left, top } = view.canvasElement.getBoundingClientRect()
      const { x, y } = view.getTransform().apply(p)
      return { x: x + left, y: y + top }
    },
    { x, y },
  )
/** The model point that the active viewport shows at a place in the window. */
const inViewport = (window: EditorWindow, pixel: { x: number; y: number }) =>
  window.page.evaluate((p) => {
    const view = self.VelmoraApp?.drawingView
    if (!view) throw new Error('There is no drawing')
    return view.getPosInViewportByEvent({ clientX: p.x, clientY: p.y })
  }, pixel)
/** The model point in the middle of the left viewport, to the nearest ten. */
const inViewportCenter = async (window: EditorWindow) => {
  const { x, y } = await inViewport(window, await onPaper(window, 110, 150))
  // Whole pixels shift the result by a few units; 1003 and 998 both become 1000.
  return [x, y].map((n) => Math.round(n / 10) * 10)
}
const clickPaper = async (window: EditorWindow, x: number, y: number, clickCount = 1) => {
  const at = await onPaper(window, x, y)
  await window.page.mouse.click(at.x, at.y, { clickCount })
}
const stored = (window: EditorWindow) =>
  window.page.evaluate(() => {
    const drawing = self.VelmoraApp?.drawing
    const viewports = (drawing?.activeLayout?.viewports ?? []).map(({ attrs }) => attrs.customScale)
    return { model: drawing?.entities().length, sheet: drawing?.activeLayout?.entities().length, viewports }
  })

test('a sheet shows the model through each viewport at its own scale, and nothing of it beside them', async () => {
  const window = await openSheet(await newSheet())
  // The arms of the cross end 100 beside its middle on the left; on the right they are cut off by the border.
  expect(await window.color({ x: 110, y: 150 })).toEqual(red)
  // 25 lies 85 to the left of the middle, which is 850 in the model and so still on an arm of
  // 1000.
  expect(await window.color({ x: 25, y: 150 })).toEqual(red)
  expect(await window.color({ x: 310, y: 245 })).toEqual(red)
  expect(await window.color({ x: 210, y: 150 })).not.toEqual(red)
  // Below the lower border at 50, although at this scale the arm itself would reach far beyond it.
  expect(await window.color({ x: 310, y: 40 })).not.toEqual(red)
  expect(await window.color({ x: 300, y: 10 })).toEqual(green)
  expect(window.errors).toEqual([])

  // Whoever left the drawing on a sheet finds it there.
  await window.page.reload()
  await window.rendered()
  expect(await window.color({ x: 310, y: 245 })).toEqual(red)
  await window.page.getByRole('tab', { name: 'Model' }).click()
  expect(await window.color({ x: 1000, y: 1900 })).toEqual(red)
  await window.page.context().close()
})

/** As the status bar gives them, to the nearest ten: the pointer stands on whole pixels. */
const coordinates = async (window: EditorWindow) =>
  (await window.page.locator('.coordinates').innerText()).split(', ').map((n) => Math.round(Number(n) / 10) * 10)

test('inside a viewport one draws in the model, beside it on the paper', async () => {
  const window = await openSheet(await newSheet())
  const draw = async (...points: [number, number][]) => {
    await window.command('l')
    for (const [x, y] of points) await clickPaper(window, x, y)
    await window.page.keyboard.press('Enter')
  }
  // Both points lie below the viewports, so the line joins the sheet: two viewports, the green
  // line and this one make 4, and the model keeps its 2.
  await draw([30, 30], [90, 35])
  expect(await stored(window)).toMatchObject({ model: 2, sheet: 4 })
  // Enters the left viewport. The place is 50 to the left of its middle and 50 below; times ten
  // that is 500 each way from 1000, 1000, hence the coordinates 500, 500.
  await clickPaper(window, 60, 100, 2)
  // The pointer rests, and stands in the model now.
  expect(await coordinates(window)).toEqual([500, 500])
  await draw([40, 100], [80, 60])
  expect(await stored(window)).toMatchObject({ model: 3, sheet: 4 })
  // The last entity is the line just drawn. It starts at 300, 500 in the model; dividing by 20
  // before rounding gives 15 and 25 even when whole pixels shift it by a few units.
  const drawn = await window.page.evaluate(() => self.VelmoraApp?.drawing?.entities().at(-1)?.attrs)
  // 70 and 50 beside the middle of the viewport, ten times as much in the model.
  expect([drawn?.x1, drawn?.y1].map((n) => Math.round(n / 20))).toEqual([15, 25])
  // Nothing changes the viewport when it is left as it was.
  await clickPaper(window, 210, 150, 2)
  expect(await coordinates(window)).toEqual([210, 150])
  expect((await stored(window)).viewports).toEqual([0.1, 0.5])
  expect(await window.page.evaluate(() => self.VelmoraApp?.drawing?.isActiveViewPort)).toBe(false)
  await window.page.context().close()
})

test('a double click from one viewport into another only goes there, and marks it', async () => {
  const window = await openSheet(await newSheet())
  await clickPaper(window, 60, 100, 2)
  await clickPaper(window, 210, 150, 2)
  // The pointer touches the border on its way in.
  const border = await onPaper(window, 220, 100)
  await window.page.mouse.move(border.x, border.y)
  await expect.poll(() => window.color({ x: 220, y: 100 })).not.toEqual([0, 0, 255])
  await clickPaper(window, 260, 100, 2)
  const state = () =>
    window.page.evaluate(() => {
      const { editor, drawing } = self.VelmoraApp ?? {}
      // The scale tells the viewports apart: 0.1 is the left one, 0.5 the right one.
      const active = drawing?.activeLayout?.activeViewport?.attrs.customScale
      return { active, selected: drawing?.selectSet.getSelectNum(), command: editor?.activeCmdSpec?.cmd }
    })
  expect(await state()).toEqual({ active: 0.5, selected: 0, command: undefined })
  const colorOnPaper = async (x: number, y: number) => {
    const at = await onPaper(window, x, y)
    // `color` takes a point in the units in which the window works. Inside a viewport those are
    // model units, so the paper point goes through its pixel: 220, 100 becomes 820, 900 in the
    // right viewport.
    return window.color(await inViewport(window, at))
  }
  await expect.poll(() => colorOnPaper(220, 100)).toEqual(green)
  // On the left the cross lies under both presses.
  await clickPaper(window, 60, 150, 2)
  expect(await state()).toEqual({ active: 0.1, selected: 0, command: undefined })
  await window.page.context().close()
})

test('zooming inside a viewport changes its scale, which can be undone; a locked one stays', async () => {
  const open = await openSheet(await newSheet())
  const zoomIn = async (window: EditorWindow) => {
    await clickPaper(window, 110, 100, 2)
    const { x, y } = await onPaper(window, 110, 150)
    // The wheel turns over the middle of the viewport, so the cross stays at 110, 150 while it
    // grows.
    await window.page.mouse.move(x, y)
    await window.page.mouse.wheel(0, -100)
    await window.frames()
  }
  const paperScale = (window: EditorWindow) => window.scale()
  const before = await paperScale(open)
  await zoomIn(open)
  expect(await paperScale(open)).toBe(before)
  // A double click on the paper leaves the viewport.
  await clickPaper(open, 210, 150, 2)
  // This turn of the wheel multiplies by 1.2, so 0.1 becomes 0.12. The scale is read after the
  // viewport has been left.
  expect((await stored(open)).viewports[0]).toBeCloseTo(0.12)
  expect(await open.color({ x: 110, y: 150 })).toEqual(red)
  await open.page.keyboard.press('Control+z')
  await expect.poll(async () => (await stored(open)).viewports[0]).toBe(0.1)
  await open.page.context().close()

  const locked = await openSheet(await newSheet({ locked: true }))
  await zoomIn(locked)
  // With the viewport locked the wheel acts on the paper, which grows by the same 1.2 while the
  // viewport keeps 0.1.
  expect(await paperScale(locked)).toBeCloseTo(1.2 * before)
  expect((await stored(locked)).viewports[0]).toBe(0.1)
  await locked.page.context().close()
})

test('a window is zoomed to through a viewport in one step; beside viewports the sheet is what moves', async () => {
  const window = await openSheet(await newSheet())
  const steps = () =>
    window.page.evaluate(() => self.VelmoraApp?.drawing?.operationHistory.actions.map((step) => step.commandName))
  const zoom = async (...corners: [number, number][]) => {
    await window.command('z')
    await window.page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
    for (const [x, y] of corners) await clickPaper(window, x, y)
  }
  await clickPaper(window, 110, 100, 2)
  const scale = await window.scale()
  // The window is 90 by 100 on the paper, half the viewport in both directions, which alone would
  // double the scale to 0.2. The 0.18 expected below leaves a tenth of that as margin.
  await zoom([65, 100], [155, 200])
  expect(await steps()).toEqual(['UpdateViewport'])
  expect(await window.scale()).toBe(scale)
  // Kept unrounded, so that the redo can be compared exactly.
  const zoomed = (await stored(window)).viewports[0]
  expect(zoomed).toBeGreaterThan(0.15)
  await window.page.keyboard.press('Control+z')
  await expect.poll(async () => (await stored(window)).viewports[0]).toBe(0.1)
  await window.page.keyboard.press('Control+y')
  await expect.poll(async () => (await stored(window)).viewports[0]).toBe(zoomed)

  // What was in the window is seen as large as the viewport allows; nothing changes where nothing was asked for.
  const seen = () => inViewportCenter(window)
  expect(zoomed).toBeCloseTo(0.18)
  const middle = await seen()
  for (const text of ['z', 's', '1x']) await window.command(text)
  await expect.poll(async () => (await stored(window)).viewports[0]).toBeCloseTo(0.18)
  expect(await seen()).toEqual(middle)

  // Leaves the viewport, so the window that follows, lying in the gap, zooms the sheet. Its 10 by
  // 10 units make the scale more than ten times as large.
  await clickPaper(window, 210, 150, 2)
  await zoom([205, 100], [215, 110])
  expect(await window.scale()).toBeGreaterThan(10 * scale)
  await window.page.keyboard.press('Control+z')
  await expect.poll(() => window.scale()).toBe(scale)

  // The way back from a zoom leads to where it was made.
  await window.page.getByRole('tab', { name: 'Model' }).click()
  const inModel = await window.scale()
  await zoom([900, 900], [1100, 1100])
  expect(await window.scale()).toBeGreaterThan(2 * inModel)
  await window.page.getByRole('tab', { name: 'Plan' }).click()
  await window.rendered()
  // The last zoom was made in the model, so undoing it from the sheet also has to bring the model
  // back; the layout index is then -1.
  await window.page.keyboard.press('Control+z')
  await expect.poll(() => window.scale()).toBe(inModel)
  expect(await window.page.evaluate(() => self.VelmoraApp?.drawing?.activeLayoutIndex)).toBe(-1)
  expect(window.errors).toEqual([])
  await window.page.context().close()
})

test('whoever works in a viewport that a colleague erases is on the paper again', async () => {
  const id = await newSheet()
  const window = await openSheet(id)
  await clickPaper(window, 260, 100, 2)
  // The button names where one works, Viewport or Paper. Waiting for it makes sure that the
  // viewport is entered before its id is read.
  await window.page.getByRole('button', { name: 'Viewport', exact: true }).waitFor()
  const payload = await window.page.evaluate(() => self.VelmoraApp?.drawingView?.sheet.active?.id ?? '')
  // Erased through the server and not in the window, as a colleague's change would arrive. For
  // destroy the payload is the id itself, not an object with attributes.
  await program.server.commit(id, [{ action: 'destroy', type: TypeEnum.viewport, payload }])
  await window.page.getByRole('button', { name: 'Paper', exact: true }).waitFor()
  await window.page.context().close()
})

test('a new sheet shows the whole model, and goes with everything on it', async () => {
  const { id } = await program.server.newDrawing([
    { typeName: 'line', x1: 0, y1: 1000, x2: 4000, y2: 1000, color: '#ff0000' },
    { typeName: 'line', x1: 0, y1: 0, x2: 0, y2: 2000, color: '#ff0000' },
  ])
  const [window, other] = [await program.open(id), await program.open(id)]
  const tabs = (one: EditorWindow) => one.page.locator('.layout-tabs [role=tab]').allTextContents()
  await window.page.getByRole('button', { name: 'New layout' }).click()
  await expect.poll(() => tabs(other)).toEqual(['Model', 'Layout1'])
  // The first look at a sheet makes its viewports from the model, so the plan is turned by 90
  // degrees before the tab is opened.
  await other.page.evaluate(() => {
    const view = self.VelmoraApp?.drawingView
    if (view) view.twistAngle = Math.PI / 2
    view?.zoomExtent()
  })
  await other.page.getByRole('tab', { name: 'Layout1' }).click()
  // The viewports may be missing for a moment after the tab is opened. The point checked next,
  // 148.5, 105, is the middle of 297 by 210, and the middle of the model, 2000, 1000, lies on the
  // red line.
  await expect.poll(async () => (await stored(other)).viewports.length).toBeGreaterThan(0)
  // The middle of the model stands in the middle of the viewport, also when the plan is turned.
  await expect.poll(() => other.color({ x: 148.5, y: 105 })).toEqual(red)

  // What the first look at a sheet brings is no step of its own: it goes and comes with the sheet.
  await other.page.getByRole('button', { name: 'New layout' }).click()
  await other.page.getByRole('tab', { name: 'Layout2' }).click()
  const viewports = () => stored(other).then((one) => one.viewports.length)
  // The undo must not come before the viewports are there, as it is to take them away together
  // with the sheet.
  await expect.poll(viewports).toBe(2)
  await other.page.keyboard.press('Control+z')
  await expect.poll(() => tabs(window)).toEqual(['Model', 'Layout1'])
  await other.page.keyboard.press('Control+y')
  await expect.poll(() => tabs(window)).toEqual(['Model', 'Layout1', 'Layout2'])
  await other.page.getByRole('tab', { name: 'Layout2' }).click()
  // The redo brought the viewports back with the sheet and did not double them.
  await expect.poll(viewports).toBe(2)
  await other.page.keyboard.press('Control+z')
  await expect.poll(() => tabs(window)).toEqual(['Model', 'Layout1'])
  // This window now stands on the sheet that the other one deletes, so it has to be led back to
  // the model.
  await other.page.getByRole('tab', { name: 'Layout1' }).click()

  await window.page.getByRole('tab', { name: 'Layout1' }).click({ button: 'right' })
  await window.page.getByRole('menuitem', { name: 'Delete' }).click()
  await window.page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => tabs(other)).toEqual(['Model'])
  await other.page.getByText('“Layout1” was deleted').waitFor()
  // The point is in model units and lies on the horizontal line, so red shows that the window is
  // back in the model.
  await expect.poll(() => other.color({ x: 2000, y: 1000 })).toEqual(red)
  await window.page.context().close()
  await other.page.context().close()
})
