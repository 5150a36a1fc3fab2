/*
 * Draws on a real canvas in Chromium and compares the pixels read back with expected colours, or
 * two pictures with each other. Vite compiles the render sources on request, behind a small HTTP
 * server that also serves the page whose script sets `window.bench`. The tests call `bench` inside
 * `page.evaluate`: it disposes of the canvas before, makes a new one and returns short helpers to
 * draw and read. They share one page and one list of errors, which is checked and emptied after
 * each test. Functions given to `evaluate` run in the page and can't reach variables of the test.
 */
import { createServer as createHttpServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest'
import { createServer, type ViteDevServer } from 'vite'
import type { EntityRenderer, RenderGeometry } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import type { CanvasOptions, DrawingCanvas, GpuContainer } from '#render/canvas.ts'
import { findChromium, flags } from '../helper.ts'

/** What is drawn arrives on the screen: in its colour, its place and its order. */

/** A canvas of 200 by 150 pixels that shows one drawing unit a pixel, origin at its lower left corner. */
interface Bench {
  canvas: DrawingCanvas
  renderer: EntityRenderer
  model: GpuContainer
  /**
   * Lies above `model`, so that previews put here cover it and can be cleared without touching it.
   */
  over: GpuContainer
  /** Shows geometries at once; each has an order if one is given. */
  show(geometries: RenderGeometry[], orders?: number[], container?: GpuContainer): void
  /** Points from their coordinates. */
  path(...coordinates: number[]): Point[]
  /**
   * The corners run counterclockwise from the lower left, and the height falls back to the width:
   * box(10, 10, 50) reaches from 10 to 60 both ways.
   */
  box(x: number, y: number, width: number, height?: number): Point[]
  /** Colours as "#rrggbb" at drawing points. */
  colors(...points: [x: number, y: number][]): string[]
  /** Until nothing is left to draw. */
  settle(): Promise<void>
}

/**
 * Only tells the type checker what the script below adds to the window.
 */
declare global {
  interface Window {
    bench(options?: CanvasOptions): Bench
  }
}

/**
 * Runs in the page as a module, so it is kept as text and its import goes to Vite. The transform
 * turns y upwards: (25, 25) is read at column 25, row 150 - 25 = 125. That row covers y from 24 to
 * 25, so a whole y means the pixel just below it. `settle` keeps drawing frames until the canvas
 * says that nothing is outstanding; `show` draws only once.
 */
const script = `
import { createDrawingCanvas } from '/src/render/drawingCanvas.ts'
let last
window.bench = (options = {}) => {
  last?.dispose()
  const element = document.createElement('canvas')
  document.body.replaceChildren(element)
  const canvas = createDrawingCanvas(element, { width: 200, height: 150, resolution: 1, backgroundColor: '#000000', ...options })
  last = canvas
  canvas.setTransform({ a: 1, b: 0, c: 0, d: -1, tx: 0, ty: 150 })
  const [model] = canvas.stage.batchCreateContainer(1)
  const [over] = canvas.stage.batchCreateContainer(1, 'top')
  const hex = (n) => n.toString(16).padStart(2, '0')
  return {
    canvas, renderer: canvas.renderer, model, over,
    show(geometries, orders = [], container = model) {
      geometries.forEach((g, i) => container.addGeometryToCache(g, orders[i]))
      container.pushCacheToContainer()
      canvas.render()
    },
    path: (...c) => Array.from({ length: c.length / 2 }, (_, i) => ({ x: c[2 * i], y: c[2 * i + 1] })),
    box: (x, y, w, h = w) => [{ x, y }, { x: x + w, y }, { x: x + w, y: y + h }, { x, y: y + h }],
    colors: (...points) => points.map(([x, y]) => {
      const m = canvas.transform
      const [r, g, b] = canvas.readPixels(Math.floor(m.a * x + m.c * y + m.tx), Math.floor(m.b * x + m.d * y + m.ty), 1, 1)
      return '#' + hex(r) + hex(g) + hex(b)
    }),
    settle: () => new Promise((resolve) => {
      const frame = () => { canvas.render(); if (canvas.dirty) requestAnimationFrame(frame); else resolve() }
      frame()
    }),
  }
}
`

let vite: ViteDevServer
let server: Server
let browser: Browser
let page: Page
const errors: string[] = []

beforeAll(async () => {
  // The project's own configuration is left out. With no hot updates, no file watching and no
  // search for dependencies, nothing reloads the page in the middle of a test.
  vite = await createServer({
    configFile: false,
    logLevel: 'error',
    appType: 'custom',
    cacheDir: join(tmpdir(), 'velmora-render-test'),
    server: { middlewareMode: true, hmr: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  })
  // The page and the sources share one origin, so the script's import from "/src" comes back to
  // this server and is passed on to Vite.
  server = createHttpServer((request, response) => {
    if (request.url === '/bench') {
      response.setHeader('content-type', 'text/html')
      response.end(`<!doctype html><body><script type="module">${script}</script>`)
    } else vite.middlewares(request, response)
  })
  // Port 0 lets the system choose a free one, which is read from the server's address below.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  browser = await chromium.launch({ executablePath: findChromium(), args: flags })
  page = await browser.newPage()
  page.on('pageerror', (error) => errors.push(String(error)))
  page.on('console', (message) => {
    // WebGL reports wrong calls in the console and throws nothing, and not always as an error. The
    // text is therefore searched as well.
    if (message.type() === 'error' || message.text().includes('GL_INVALID')) errors.push(message.text())
  })
  await page.goto(`http://127.0.0.1:${(server.address() as AddressInfo).port}/bench`)
  // The page counts as loaded before this is certain, so the tests wait until the script has set
  // `bench`.
  await page.waitForFunction(() => window.bench)
})

afterAll(async () => {
  // The question marks matter if the setup failed halfway: what was started is still closed, and
  // the first error stays visible.
  await browser?.close()
  server?.close()
  await vite?.close()
})

afterEach(() => {
  // `splice(0)` empties the list while reading it, so an error counts against one test only.
  // Browsers ask for a favicon on their own, which this server doesn't have.
  expect(errors.splice(0).filter((text) => !text.includes('favicon') && !text.includes('404'))).toEqual([])
})

/**
 * Written the way `colors` returns them. In the tests palette colour 1 is red, 2 yellow, 3 green
 * and 5 blue, and 7 is white on the black ground.
 */
const [BLACK, WHITE, RED, GREEN, BLUE, YELLOW] = ['#000000', '#ffffff', '#ff0000', '#00ff00', '#0000ff', '#ffff00']

describe('what lies above', () => {
  test('is decided by order, whenever a thing was drawn', async () => {
    const colors = await page.evaluate(() => {
      const { renderer: r, show, box, colors, path } = window.bench()
      // At (35, 35) all three squares overlap and green wins with order 30, although blue with 20
      // is drawn later. The line comes last of all but has order 5, so at (15, 60) it stays below
      // the red square.
      show([r.drawMeshPoints(box(10, 10, 50), '1')], [10])
      show([r.drawMeshPoints(box(30, 30, 50), '3')], [30])
      show([r.drawMeshPoints(box(20, 20, 50), '5')], [20])
      show([r.drawPoints(path(10, 60.5, 90, 60.5), { color: '2', lineWeightValue: 3 })], [5])
      return colors([25, 25], [35, 35], [65, 75], [15, 60], [15, 15], [40, 60])
    })
    expect(colors).toEqual([BLUE, GREEN, GREEN, RED, RED, GREEN])
  })

  test('in one entity: areas, lines, letters; in a block the order of its entities', async () => {
    const colors = await page.evaluate(() => {
      const { renderer: r, show, box, colors, path } = window.bench()
      const stroke = (y: number) => r.drawPoints(path(10, y, 60, y), { color: '1', lineWeightValue: 5 })
      // The line comes first in both lists. Within one entity it still lies above the area, so
      // (30, 30) is red. As separate entities of a block the later area covers it, so the same
      // place, moved by 100, is blue.
      show([r.drawSubGeometries([stroke(30), r.drawMeshPoints(box(10, 10, 50, 40), '5')])])
      const entities = [stroke(30), r.drawMeshPoints(box(10, 10, 50, 40), '5')]
      r.setExtract('block', entities)
      const move = { a: 1, b: 0, c: 0, d: 1, tx: 100, ty: 0 }
      show([r.drawSubGeometries(entities.map((e) => r.transformGeometry(e, move, move)))])
      return colors([30, 30], [130, 30])
    })
    expect(colors).toEqual([RED, BLUE])
  })

  test('translucent things let through what is below and nothing else', async () => {
    const colors = await page.evaluate(() => {
      const { renderer: r, model, canvas, show, box, colors } = window.bench()
      const below = r.drawMeshPoints(box(10, 10, 60), '1')
      // Opacity counts backwards here: 50 lets half of what is below through, and 100 hides a
      // thing completely.
      const veil = r.drawMeshPoints(box(40, 10, 60), '5', { opacity: 50 })
      const above = r.drawMeshPoints(box(60, 10, 60), '3')
      // Given out of order on purpose: blending is right only if the red square is drawn before
      // the veil. Half blue over red gives #7f0080 at x = 50.
      show([veil, above, below], [2, 3, 1])
      const first = colors([50, 30], [65, 30], [80, 30])
      // With the green square gone, x = 65 shows the veil over red, x = 90 the veil over black,
      // and x = 110 nothing.
      model.setGeometryOpacity(above.id, 100)
      canvas.render()
      return [...first, ...colors([65, 30], [90, 30], [110, 30])]
    })
    expect(colors).toEqual(['#7f0080', GREEN, GREEN, '#7f0080', '#000080', BLACK])
  })
})

describe('lines', () => {
  test('keep their width on the screen at every zoom, and are sharp far from the origin', async () => {
    const rows = await page.evaluate(() => {
      // At this distance a 32-bit number moves in steps of 32 units, so the 0.02 between the lines
      // survives only if positions are made relative before they reach the graphics card.
      const far = { x: 5e8, y: 3e8 }
      const { canvas, renderer: r, show, path } = window.bench()
      const line = (x: number, width: number) =>
        r.drawPoints(path(far.x + x, far.y - 50, far.x + x, far.y + 50), { color: '7', lineWeightValue: width })
      show([line(0, 1), line(0.02, 4)])
      return [1e3, 1e4].map((scale) => {
        // Puts the first line at column 20.3 for both scales. At 1000 pixels a unit the second one
        // stands at 40.3, and its width of 4 covers columns 38 to 41.
        canvas.setTransform({ a: scale, b: 0, c: 0, d: -scale, tx: 20.3 - scale * far.x, ty: 75 + scale * far.y })
        canvas.render()
        const row = canvas.readPixels(0, 70, 200, 1)
        // Only full brightness counts, so a line smeared over two columns would be missing from
        // the list.
        return Array.from({ length: 200 }, (_, x) => x).filter((x) => row[4 * x] === 255)
      })
    })
    // The second line stands 0.02 units beside the first: 20 pixels, then too far to be seen.
    expect(rows).toEqual([[20, 38, 39, 40, 41], [20]])
  })

  test('at 45° are equally strong, wherever they fall between the pixels', async () => {
    const peaks = await page.evaluate(() => {
      const { canvas, renderer: r, show, path } = window.bench()
      // Steps of 12.1 shift each line a tenth of a pixel further against the grid, so many
      // positions between two pixels are tried.
      const starts = Array.from({ length: 16 }, (_, i) => 12.1 * i)
      const rising = starts.map((x) => r.drawPoints(path(x - 20, 85, x + 40, 145), { color: '7' }))
      const falling = starts.map((x) => r.drawPoints(path(x - 20, 65, x + 40, 5), { color: '7' }))
      show([...rising, ...falling])
      return [30, 110].flatMap((y) => {
        const row = canvas.readPixels(0, y, 200, 1)
        const at = (x: number) => row[4 * x]
        // Of two equally bright neighbours only the right one is a peak, so each line is counted
        // once.
        const isPeak = (x: number) => at(x) > 0 && at(x) >= at(x - 1) && at(x) > at(x + 1)
        return Array.from({ length: 198 }, (_, x) => x + 1).flatMap((x) => (isPeak(x) ? [at(x)] : []))
      })
    })
    // Sixteen lines cross each of the two rows. The lower limit makes sure that the comparison
    // below isn't made with next to nothing.
    expect(peaks.length).toBeGreaterThan(24)
    expect(new Set(peaks)).toEqual(new Set([255]))
  })

  test('dashes begin and end the line, dots are never lost', async () => {
    const rows = await page.evaluate(() => {
      const { canvas, renderer: r, show, path } = window.bench()
      // Positive lengths are dashes, negative ones gaps and 0 is a dot. The pattern's length adds
      // them without their signs: 14 and -6 make 20.
      const type = (...lengths: number[]) => ({
        name: lengths.join(),
        patternLength: lengths.reduce((sum, l) => sum + Math.abs(l), 0),
        shapeItems: lengths.map((dashLength) => ({ dashLength })),
      })
      const line = (y: number, lineType: ReturnType<typeof type>, width = 0) =>
        r.drawPoints(path(10, y, 110, y), { color: '7', lineType, lineWeightValue: width })
      show([
        line(100, type(14, -6)),
        line(80, type(14, -6), 4),
        line(60, type(0, -20)),
        line(40, type(200, -50)),
        line(20, type(-5, -5)),
      ])
      return [100, 80, 60, 40, 20].map((y) => {
        const row = canvas.readPixels(0, 150 - y, 120, 1)
        let runs = 0
        let lit = 0
        // Counts lit pixels, and runs where a lit pixel follows a dark one. It starts at 1 because
        // each step looks back at the pixel before.
        for (let x = 1; x < 120; x++) {
          if (row[4 * x] > 100) lit++
          if (row[4 * x] > 100 && row[4 * x - 4] <= 100) runs++
        }
        return { runs, lit, ends: row[4 * 11] > 100 && row[4 * 108] > 100 }
      })
    })
    const [thin, wide, dots, short, gapsOnly] = rows
    // The line of 100 units holds five patterns of 20. Half a dash stands at each end, so there
    // are six runs, and five gaps of 6 leave 70 units lit.
    for (const dashes of [thin, wide]) {
      expect(dashes).toMatchObject({ runs: 6, ends: true })
      expect(Math.abs(dashes.lit - 70)).toBeLessThan(7)
    }
    // Five patterns with a dot at both ends make six dots.
    expect(dots.runs).toBe(6)
    // A dash longer than the line, or a pattern of gaps alone, leaves a solid line, so the line
    // doesn't disappear.
    expect(short).toMatchObject({ runs: 1, ends: true })
    expect(gapsOnly).toMatchObject({ runs: 1, ends: true })
  })

  test('without end cross the view wherever it is', async () => {
    const colors = await page.evaluate(() => {
      const { canvas, renderer: r, show, colors } = window.bench()
      show([
        r.drawXLine({ x: 0, y: 20.5 }, { x: 1, y: 0 }, '1', 0, undefined, 3),
        r.drawRay({ x: 100.5, y: 50 }, { x: 0, y: 1 }, '3', 0, undefined, 3),
      ])
      // The ray starts at y = 50 and goes up, so it is seen at 140 but not at 40.
      const first = colors([0, 20], [199, 20], [100, 140], [100, 40])
      // Moves the view ten million units to the right. The red line still has to reach both edges,
      // so its ends can't be fixed points near its base.
      canvas.setTransform({ a: 1, b: 0, c: 0, d: -1, tx: -1e7, ty: 150 })
      return [...first, ...colors([1e7 + 5, 20], [1e7 + 190, 20])]
    })
    expect(colors).toEqual([RED, RED, GREEN, BLACK, RED, RED])
  })
})

test('bands, hatches, gradients and pictures fill what they should', async () => {
  const result = await page.evaluate(async () => {
    const { renderer: r, show, box, colors, settle } = window.bench()
    const item = (x1: number, y1: number, x2: number, y2: number) => ({
      type: 'line' as const,
      startPoint: { x: x1, y: y1 },
      endPoint: { x: x2, y: y2 },
      startWidth: 10,
      endWidth: 10,
    })
    const picture = document.createElement('canvas')
    picture.width = picture.height = 2
    const pen = picture.getContext('2d')!
    pen.fillStyle = '#00f'
    // Only the upper row is painted and the lower one stays transparent. The picture hangs down
    // from its position, from y = 120 to 80, so blue ends at 100; upside down, the two readings
    // would change places.
    pen.fillRect(0, 0, 2, 1)
    const bbox = { minX: 0, minY: 0, maxX: 0, maxY: 0 }
    // Horizontal lines at y = 0.5, 4.5, 8.5 and so on. One of them passes through (90, 20.5), but
    // the second loop cuts a hole there, so that point stays black.
    const lines = { angle: 0, base: { x: 0, y: 0.5 }, offset: { x: 0, y: 4 }, dashes: [] }
    const dense = { ...lines, offset: { x: 0, y: 0.5 } }
    show([
      r.drawPolyline([item(10, 10, 50, 10), item(50, 10, 50, 50)], { color: '2' }),
      r.drawHatchPattern({ patterns: [lines], loops: [box(70, 0, 40), box(80, 10, 20)], bbox }, { color: '3' }),
      r.drawHatchPattern({ patterns: [dense], loops: [box(120, 0, 40)], bbox }, { color: '3' }),
      r.drawMeshPoints(box(0, 100, 100, 20), { type: 'LINEAR', colors: ['#ff0000', '#0000ff'] }),
      r.drawMeshPoints(box(0, 125, 101, 20), { type: 'LINEAR', colors: ['#ff0000', '#00ff00', '#0000ff'] }),
      r.drawImage('p', { position: { x: 120, y: 120 }, width: 40, height: 40, sourceImg: picture }),
    ])
    await settle()
    // The gradient is read at pixel centres: column 1 lies at 1.5 of 100, so red has dropped from
    // 255 to 251, or fb. The area of three colours is 101 wide so that the centre of column 50 is
    // its exact middle. Small rounding is evened out by the replacements before it is compared
    // with green.
    return {
      // Straight, in the outer corner, beside it.
      band: colors([30, 12], [54, 6], [30, 18]),
      hatch: colors([75, 4.5], [75, 6], [90, 20.5], [115, 4.5]),
      // Lines that can't be told apart are a half-covered area.
      dense: colors([140, 20]),
      gradient: colors([1, 110], [98, 110]),
      between: colors([50, 135]).map((color) => color.replace(/f[ef]/, 'ff').replaceAll('01', '00')),
      picture: colors([140, 115], [140, 85]),
    }
  })
  expect(result).toEqual({
    band: [YELLOW, YELLOW, BLACK],
    hatch: [GREEN, BLACK, BLACK, BLACK],
    dense: ['#008000'],
    gradient: ['#fb0004', '#0400fb'],
    between: [GREEN],
    picture: [BLUE, BLACK],
  })
})

test('corners of wide things are whole: of dashed lines that meet, and inside the sharp ones of bands', async () => {
  const result = await page.evaluate(() => {
    const { canvas, renderer: r, model, show, path, colors } = window.bench()
    const lineType = { name: '', patternLength: 20, shapeItems: [{ dashLength: 12 }, { dashLength: -8 }] }
    const sides = [path(20, 20, 80, 20), path(80, 20, 80, 60)]
    show(r.drawLines(sides, { color: '7', lineType, lineWeightValue: 8 }))
    // A width of 8 reaches 4 units past the axis. So (83, 17) lies in the outer corner where the
    // sides meet, and (17, 17) beyond the start of the first: the ends of wide lines stick out by
    // half their width.
    const corner = colors([83, 17], [17, 17])
    model.clear()
    // Two bands of width 34 that meet at a sharp angle, so that they overlap widely on the inside.
    const ends = [path(5, 15, 150.3, 15), path(150.3, 15, 30.7, 110.2)]
    const items = ends.map(([startPoint, endPoint]) => {
      return { type: 'line' as const, startPoint, endPoint, startWidth: 34, endWidth: 34 }
    })
    show([r.drawPolyline(items, { color: '7' })])
    let holes = 0
    // Small changes of scale and position let the seams of the band fall differently on the
    // pixels, as a gap may show at some of them only.
    for (let step = 0; step < 40; step++) {
      const scale = 1 + 0.003 * step
      canvas.setTransform({ a: scale, b: 0, c: 0, d: -scale, tx: -0.137 * step, ty: 150 })
      const pixels = canvas.readPixels(90, 110, 90, 35)
      // Anything below full white is dark, so a half-covered seam counts as well.
      const isDark = (x: number, y: number) => pixels[4 * (90 * y + x)] < 255
      // A dark pixel between bright ones, along each axis.
      for (let y = 2; y < 33; y++)
        for (let x = 2; x < 88; x++)
          if (isDark(x, y) && ![-2, 2].some((d) => isDark(x + d, y) || isDark(x, y + d))) holes++
    }
    return { corner, holes }
  })
  expect(result).toEqual({ corner: [WHITE, WHITE], holes: 0 })
})

test('the gaps of a dashed band are free; a highlighted picture takes on the colour', async () => {
  const result = await page.evaluate(async () => {
    const { renderer: r, model, show, settle, colors, path } = window.bench()
    const item = (...ends: number[]) => {
      const [startPoint, endPoint] = path(...ends)
      return { type: 'line' as const, startPoint, endPoint, startWidth: 10, endWidth: 10 }
    }
    // The sides are 60 and 65 long. On the second the pattern is stretched to 65 / 3 = 21.67,
    // which puts a dash around y = 10 + 21.7 = 31.7 and the next gap around 10 + 32.5 = 42.5.
    const items = [item(10, 10, 70, 10), item(70, 10, 70, 75)]
    const lineType = { name: 'DASHED', patternLength: 20, shapeItems: [{ dashLength: 10 }, { dashLength: -10 }] }
    const style = { color: '2', lineType }
    const runs = items.map(({ startPoint, endPoint }) => [startPoint, endPoint])
    const pen = document.createElement('canvas').getContext('2d')!
    pen.fillStyle = '#00f'
    pen.fillRect(0, 0, 300, 150)
    const picture = r.drawImage('blue', { position: { x: 120, y: 120 }, width: 40, height: 40, sourceImg: pen.canvas })
    // Along a line at 45° a length of 20 times the root of 2 advances 20 units on each axis. The
    // half dash at the start therefore ends at 105.5, the centre of a pixel, which is half
    // covered.
    const slanted = {
      ...lineType,
      patternLength: 20 * Math.SQRT2,
      shapeItems: [10, -10].map((d) => ({ dashLength: d * Math.SQRT2 })),
    }
    const wide = r.drawPoints(path(100.5, 10.5, 160.5, 70.5), { color: '3', lineWeightValue: 8, lineType: slanted })
    // Thin lines run along the axis of the band with the same pattern. The gaps are read on that
    // axis, so they are black only if both keep in step.
    show([...r.drawLines(runs, style), r.drawPolyline(items, style), picture, wide])
    // A highlight is mixed into a picture and doesn't replace it: 40% red and 60% blue give
    // #660099.
    model.setGeometryColor(picture.id, '#ff0000')
    await settle()
    return {
      // Both sides have three patterns, which begin in the middle of a dash.
      gaps: colors([20, 10], [70, 42.5]),
      dashes: colors([30, 13], [73, 31.7]),
      picture: colors([140, 100]),
      // The first dash ends in the middle of the second of these pixels.
      slanted: colors([103.5, 13.5], [105.5, 15.5], [107.5, 17.5]),
    }
  })
  expect(result).toEqual({
    slanted: [GREEN, '#008000', BLACK],
    gaps: [BLACK, BLACK],
    dashes: [YELLOW, YELLOW],
    picture: ['#660099'],
  })
})

test('content is cut to its mask and moved with its block', async () => {
  const colors = await page.evaluate(() => {
    const { renderer: r, show, box, colors, path } = window.bench()
    const content = [
      r.drawMeshPoints(box(0, 0, 60), '1'),
      r.drawPoints(path(-20, 30.5, 80, 30.5), { color: '2', lineWeightValue: 3 }),
    ]
    // The rectangle is named by its upper edge, so it reaches from y = 40 down to 20, and from x =
    // 20 to 40. The last argument cuts a hole from 28 to 36 both ways.
    const masked = r.drawSubGeometries(content, null, { x: 20, y: 40, width: 20, height: 20 }, box(28, 28, 8))
    const half = { a: 0.5, b: 0, c: 0, d: 0.5, tx: 100, ty: 0 }
    // The mask has to follow the transform: at half size it covers x from 110 to 120 and y from 10
    // to 20, with its hole from 114 to 118. So (116, 15) is black.
    show([masked, r.transformGeometry(masked, half, half)])
    return colors([22, 22], [15, 22], [22, 30], [32, 30], [45, 30], [111, 11], [107, 11], [116, 15])
  })
  expect(colors).toEqual([RED, BLACK, YELLOW, BLACK, BLACK, RED, BLACK, BLACK])
})

test('letters that are drawn by strokes have the line weight of their text, as long as they can be read', async () => {
  const result = await page.evaluate(async () => {
    const { canvas, renderer: r, show, colors, settle } = window.bench()
    const matrix = { a: 1, b: 0, c: 0, d: 1, tx: 10, ty: 10 }
    // Each letter is one upright stroke as high as the text. With size 40 and an advance of 1 the
    // two stand at x = 10 and x = 50.
    canvas.glyphs = {
      getGlyph: () => ({
        advance: 1,
        strokes: [
          [
            { x: 0, y: 0 },
            { x: 0, y: 1 },
          ],
        ],
      }),
    }
    const text = (lineWeightValue: number, color: string) =>
      r.drawLetters([{ text: 'll', fontFamily: 'any', size: 40, matrix }], { color, lineWeightValue })
    // The red strokes of width 9 reach from 5.5 to 14.5 around the first letter, so 13 is red and
    // 16 is free. The thin green ones lie on their middle.
    show([text(9, '1'), text(0, '3')])
    await settle()
    const near = colors([10.5, 30], [13, 30], [16, 30], [53, 30])
    // The letters are now 2 pixels high. Strokes that were still 9 pixels wide would cover the
    // point read below, so black shows that the weight has been given up.
    canvas.setTransform({ a: 0.05, b: 0, c: 0, d: -0.05, tx: 100, ty: 75 })
    await settle()
    return { near, far: colors([97.5, 73.5]) }
  })
  expect(result).toEqual({ near: [GREEN, RED, BLACK, RED], far: [BLACK] })
})

test('letters need glyphs; from afar they are bars', async () => {
  const result = await page.evaluate(async () => {
    const { canvas, renderer: r, show, box, colors, settle } = window.bench()
    const matrix = { a: 1, b: 0, c: 0, d: 1, tx: 10, ty: 10 }
    // No glyphs are set yet, so nothing may appear. They are given later without another `show`,
    // and the letters already on the canvas have to turn up then.
    show([r.drawLetters([{ text: 'oo o', fontFamily: 'any', size: 40, matrix }], { color: '1' })])
    await settle()
    const without = colors([12, 12])
    // A ring for every letter, nothing for a space.
    const ring = { points: [...box(0, 0, 0.8), ...box(0.2, 0.2, 0.4)], holes: [4] }
    canvas.glyphs = { getGlyph: (character) => ({ advance: 1, areas: character === 'o' ? [ring] : [] }) }
    await settle()
    // Letters are 40 units apart. The ring is read at its rim at x = 12, 52 and 132; (26, 26) lies
    // in its hole, and x = 92 in the space.
    const letters = colors([12, 12], [26, 26], [52, 12], [92, 12], [132, 12])
    canvas.setTransform({ a: 0.08, b: 0, c: 0, d: -0.08, tx: 100, ty: 75 })
    await settle()
    return { without, letters, bar: colors([30, 18.75]) }
  })
  expect(result).toEqual({ without: [BLACK], letters: [RED, BLACK, RED, BLACK, RED], bar: ['#800000'] })
})

describe('while the picture is kept', () => {
  test('any series of changes leaves the same picture as drawing it anew', async () => {
    const { differences, kept } = await page.evaluate(async () => {
      const { canvas, renderer: r, model, box } = window.bench()
      // A fixed seed gives the same series in every run, so a failure can be repeated.
      let seed = 20
      const random = (below: number) => {
        seed = (seed * 16807) % 2147483647
        return seed % below
      }
      const point = () => ({ x: random(200), y: random(150) })
      const ids: (string | number)[] = []
      const any = () => ids[random(ids.length)]
      const add = () => {
        const color = String(1 + random(7))
        const { x, y } = point()
        // About one in twenty is half transparent; the rest are opaque.
        const opacity = random(20) ? 0 : 50
        const geometry = random(2)
          ? r.drawMeshPoints(box(x, y, 10 + random(60), 10 + random(60)), color, { opacity })
          : r.drawPoints([point(), point(), point()], { color, lineWeightValue: random(9) })
        model.addGeometryToCache(geometry, random(3) ? random(1000) : undefined)
        ids.push(geometry.id)
      }
      // Removing takes the id out of the list too, so later changes name only geometries that
      // still exist.
      const changes = [
        () => model.setGeometryColor(any(), '#ff9f1a'),
        () => model.initGeometry(any()),
        () => model.setGeometryOpacity(any(), 20 * random(6)),
        () => model.setGeometryOrder(any(), random(1000)),
        () => model.setGeometryVisible(any(), random(2) > 0),
        () => model.removeGeometry(ids.splice(random(ids.length), 1)[0]),
      ]
      const differences: number[] = []
      for (let step = 0; step < 120; step++) {
        // The first ten steps only add, so that the changes have something to choose from: with an
        // empty list `random` would give NaN.
        if (step < 10 || random(2)) add()
        else changes[random(changes.length)]()
        model.pushCacheToContainer()
        canvas.render()
        if (step % 4) continue
        const kept = canvas.readPixels(0, 0, 200, 150)
        // Another width and back makes the canvas give up what it has kept. The picture read
        // afterwards is drawn from nothing and serves as the measure for the kept one.
        canvas.resize(201, 150)
        canvas.resize(200, 150)
        const anew = canvas.readPixels(0, 0, 200, 150)
        // A difference of one level is taken as rounding. Every fourth step is compared, 30 times
        // in all.
        differences.push(anew.filter((value, i) => Math.abs(value - kept[i]) > 1).length)
      }
      return { differences, kept: ids.length }
    })
    expect(kept).toBeGreaterThan(30)
    expect(differences).toEqual(differences.map(() => 0))
  })

  test('what was moved looks as if it had been drawn there', async () => {
    const result = await page.evaluate(async () => {
      const ring = { points: [0, 0, 0.8, 0, 0.8, 0.8, 0, 0.8, 0.2, 0.2, 0.6, 0.2, 0.6, 0.6, 0.2, 0.6], holes: [4] }
      const points = Array.from({ length: 8 }, (_, i) => ({ x: ring.points[2 * i], y: ring.points[2 * i + 1] }))
      const glyphs = { getGlyph: () => ({ advance: 1, areas: [{ points, holes: ring.holes }] }) }
      const lineType = { name: 'd', patternLength: 9, shapeItems: [{ dashLength: 5 }, { dashLength: -4 }] }
      const sheet = document.createElement('canvas').getContext('2d')!
      sheet.fillStyle = '#0000ff'
      sheet.fillRect(0, 0, 200, 150)
      // Draws one kind of geometry with its origin at the given point, so that the same thing can
      // be made at its start or at its destination.
      type Make = (r: EntityRenderer, x: number, y: number) => RenderGeometry
      const box = (x: number, y: number, w: number, h = w) => [
        { x, y },
        { x: x + w, y },
        { x: x + w, y: y + h },
        { x, y: y + h },
      ]
      const line = (x: number, y: number) => [
        { x, y },
        { x: x + 61, y },
        { x: x + 73, y: y + 37 },
      ]
      const letters: Make = (r, x, y) => {
        const matrix = { a: 0.9, b: 0.3, c: -0.3, d: 0.9, tx: x, ty: y }
        return r.drawLetters([{ text: 'abc', fontFamily: 'any', size: 20, matrix }], { color: '2' })
      }
      const hatch: Make = (r, x, y) => {
        const pattern = { angle: 30, base: { x, y }, offset: { x: 2, y: 6 }, dashes: [7, -3] }
        const loops = [box(x, y, 60, 40), box(x + 20, y + 10, 15)]
        const bbox = { minX: x, minY: y, maxX: x + 60, maxY: y + 40 }
        return r.drawHatchPattern({ patterns: [pattern], loops, bbox }, { color: '3' })
      }
      const kinds: Make[] = [
        (r, x, y) => r.drawPoints(line(x, y), { color: '1' }),
        (r, x, y) => r.drawPoints(line(x, y), { color: '1', lineType }),
        (r, x, y) => r.drawPoints(line(x, y), { color: '1', lineType, lineWeightValue: 5 }),
        (r, x, y) => r.drawMeshPoints(box(x, y, 40), '4', { opacity: 40 }),
        (r, x, y) => r.drawMeshPoints(box(x, y, 40), { type: 'LINEAR', colors: ['#ff0000', '#00ff00'] }),
        (r, x, y) => r.drawPoint({ x, y }, '6', 9),
        (r, x, y) => r.drawImage('p', { position: { x, y: y + 30 }, width: 40, height: 30, sourceImg: sheet.canvas }),
        letters,
        hatch,
        (r, x, y) =>
          r.drawSubGeometries(
            [letters(r, 0, 0), hatch(r, 5, 5), r.drawPoints(line(0, 0), { color: '1', lineType })],
            { translate: { x, y }, rotate: 0.2 },
            box(x, y, 50, 45),
          ),
      ]
      // The distance tests precision, and the way has fractions so that moved things don't simply
      // land on the same pixel grid.
      const [far, way] = [
        { x: 4e6, y: -3e6 },
        { x: 1234.56, y: -78.9 },
      ]
      // Five columns of 82 and two rows of 70 give each of the ten kinds a cell of its own.
      const [width, height, column, row] = [420, 150, 82, 70]
      const look = async (isMoved: boolean) => {
        const { canvas, renderer, model, show, settle } = window.bench({ glyphs, width, height })
        const see = (a: number, { x, y }: Point) =>
          canvas.setTransform({ a, b: 0, c: 0, d: -a, tx: 10.3 - a * x, ty: 140.3 + a * y })
        // In one pass the things are drawn short of the target and then moved there; in the other
        // they are drawn at the target directly. The view ends up the same for both.
        const start = isMoved ? { x: far.x - way.x, y: far.y - way.y } : far
        see(1, start)
        const geometries = kinds.map((make, i) =>
          make(renderer, start.x + column * (i % 5), start.y + row * Math.floor(i / 5)),
        )
        show(geometries)
        await settle()
        const ids = geometries.map((geometry) => geometry.id)
        // The result lists the ids that couldn't be moved. One left behind would spoil the
        // comparison, so the test stops here.
        if (isMoved && model.moveGeometries(ids, way).length) throw new Error('Some were left')
        const pictures: Uint8Array[] = []
        // The change of zoom and the new glyphs make the canvas work from its stored data again,
        // which has to contain the move. The last picture returns to the first scale.
        for (const scale of [1, 1.7, 0.1, 1]) {
          see(scale, far)
          // A font arrives.
          if (scale < 1) canvas.glyphs = { ...glyphs }
          await settle()
          pictures.push(canvas.readPixels(0, 0, width, height))
        }
        return pictures
      }
      const [moved, drawn] = [await look(true), await look(false)]
      const differing = drawn.map((picture, i) => picture.filter((v, n) => Math.abs(v - moved[i][n]) > 3).length)
      const seen = new Set<number>()
      // Notes which cells have any colour, since two empty pictures would be equal too. A pixel at
      // (100, 100) falls into row 0, column 1, and so proves the second kind. Every fourth value
      // is opacity and is passed over.
      drawn[0].forEach((value, n) => {
        const [x, y] = [(n >> 2) % width, Math.floor((n >> 2) / width)]
        if (n % 4 < 3 && value) seen.add(5 * Math.floor((140 - y) / row) + Math.floor((x - 10) / column))
      })
      const { renderer, model, show } = window.bench()
      const ray = renderer.drawRay({ x: 0, y: 0 }, { x: 1, y: 0 }, '1', undefined as never)
      show([ray])
      return { differing, seen: kinds.every((_, i) => seen.has(i)), left: model.moveGeometries([ray.id], way).length }
    })
    // Lines without end are cut to the view, so they have to be drawn anew.
    expect(result).toEqual({ differing: [0, 0, 0, 0], seen: true, left: 1 })
  })

  test('previews come and go over it, also those of geometries that are only moved', async () => {
    const result = await page.evaluate(() => {
      const { canvas, renderer: r, model, over, show, box, colors } = window.bench()
      const square = r.drawMeshPoints(box(10, 10, 20), '1')
      show([square, r.drawMeshPoints(box(100, 0, 100, 150), '5')])
      show([r.drawMeshPoints(box(15, 15, 5), '3')], [], over)
      const preview = colors([17, 17])
      over.clear()
      // A quarter turn takes (x, y) to (150 - y, 50 + x), so the square from 10 to 30 shows at x
      // from 120 to 140 and y from 60 to 80. The original stays in place.
      canvas.showTransformed(model, [square.id], { a: 0, b: 1, c: -1, d: 0, tx: 150, ty: 50 })
      canvas.render()
      const moved = colors([17, 17], [130, 70], [150, 70])
      // Without ids the preview ends. Nothing may be left to draw afterwards, which `idle` checks.
      canvas.showTransformed(model)
      canvas.render()
      return { preview, moved, after: colors([130, 70]), idle: canvas.render() || canvas.dirty }
    })
    expect(result).toEqual({ preview: [GREEN], moved: [RED, RED, BLUE], after: [BLUE], idle: false })
  })

  test('a hidden container leaves it and comes back', async () => {
    const colors = await page.evaluate(() => {
      const { canvas, renderer: r, model, show, box, colors } = window.bench()
      // Made after `model`, so its blue square covers the red one where they overlap at (25, 15).
      // That point turns red while this container is hidden.
      const [below] = canvas.stage.batchCreateContainer(1)
      show([r.drawMeshPoints(box(10, 10, 20), '5')], [], below)
      show([r.drawMeshPoints(box(20, 10, 20), '1')])
      const seen = colors([25, 15])
      for (const visible of [false, true]) {
        below.visible = visible
        canvas.render()
        seen.push(...colors([15, 15], [25, 15]))
      }
      // No render is asked for here, so reading the pixels has to bring the picture up to date by
      // itself.
      model.visible = false
      return [...seen, ...colors([25, 15], [35, 15])]
    })
    expect(colors).toEqual([BLUE, BLACK, RED, BLUE, BLUE, BLUE, BLACK])
  })

  test('thousands of geometries follow the pointer as one picture, in the right place', async () => {
    const colors = await page.evaluate(() => {
      const { canvas, renderer: r, model, show, colors, path } = window.bench()
      // Forty rows from y = 10 to 49 with 300 lines on each, which together look like one red
      // area.
      const lines = Array.from({ length: 12_000 }, (_, i) => {
        const y = 10 + (i % 40)
        return r.drawPoints(path(10, y, 50, y), { color: '1' })
      })
      show(lines)
      const ids = lines.map((line) => line.id)
      const seen: string[][] = []
      // The last step pushes part of the area over the left edge. Moved up by 80 it ends near y =
      // 129, so 110 is red and 135 is free.
      for (const tx of [60, 100, -20]) {
        canvas.showTransformed(model, ids, { a: 1, b: 0, c: 0, d: 1, tx, ty: 80 })
        canvas.render()
        seen.push(colors([30, 30], [30 + tx, 110], [30 + tx, 135]))
      }
      return seen
    })
    expect(colors).toEqual([
      [RED, RED, BLACK],
      [RED, RED, BLACK],
      [RED, RED, BLACK],
    ])
  })
})

test('a new background adapts palette colours, not exact ones nor highlights', async () => {
  const colors = await page.evaluate(() => {
    const { canvas, renderer: r, model, show, box, colors } = window.bench()
    const shapes = ['7', '#ffff00', '7'].map((color, i) => r.drawMeshPoints(box(10 + 40 * i, 10, 30), color))
    const cover = r.drawMeshPoints(box(130, 10, 30), '#000000', { fixColor: true })
    show([...shapes, cover])
    model.setGeometryColor(shapes[2].id, '#ff0000')
    // `fixColor` ties the cover to the background: even highlighted, it turns white with the new
    // ground. The third square keeps its red until `initGeometry` takes the highlight back, and
    // then shows palette colour 7 as black.
    model.setGeometryColor(cover.id, '#ff0000')
    canvas.backgroundColor = '#ffffff'
    const highlighted = colors([20, 20], [60, 20], [100, 20], [140, 20])
    model.initGeometry(shapes[2].id)
    return [...highlighted, ...colors([100, 20])]
  })
  expect(colors).toEqual([BLACK, YELLOW, RED, WHITE, BLACK])
})

test('viewports show the model at their own scale, inside their border, without frozen things', async () => {
  const colors = await page.evaluate(() => {
    const { canvas, renderer: r, model, show, box, colors } = window.bench()
    const [paper] = canvas.stage.batchCreateContainer(1)
    const square = r.drawMeshPoints(box(0, 0, 100), '1')
    const frozen = r.drawMeshPoints(box(0, 0, 50), '3')
    show([square, frozen])
    show([r.drawMeshPoints(box(20, 20, 5), '5')], [], paper)
    // At half scale the red square ends at 50 and the green one at 25. The borders are not scaled:
    // the first leaves only 10 to 40 visible, so (45, 35) is black although the square reaches
    // there.
    const half = (tx: number) => ({ a: 0.5, b: 0, c: 0, d: 0.5, tx, ty: 0 })
    // The layers lie above each other in this order, so the blue square on the paper covers the
    // first viewport. Hiding the green one in the second viewport only lets red through at (115,
    // 15).
    canvas.setLayers([
      { containers: [model], matrix: half(0), border: box(10, 10, 30) },
      {
        containers: [model],
        matrix: half(100),
        border: box(110, 10, 30),
        hidden: { key: 'a', ids: () => [frozen.id] },
      },
      { containers: [paper] },
    ])
    return colors([15, 15], [35, 35], [5, 15], [45, 35], [22, 22], [115, 15], [105, 15])
  })
  expect(colors).toEqual([GREEN, RED, BLACK, BLACK, BLUE, RED, BLACK])
})

test('nothing of the model is seen outside a viewport, not even of curves cut into the smallest segments', async () => {
  const lit = await page.evaluate(() => {
    const { canvas, renderer: r, model, show, box } = window.bench()
    // A circumference of about 50 pixels in 1024 pieces makes each about a twentieth of a pixel
    // long. The extra point closes the circle.
    const circle = (x: number) =>
      Array.from({ length: 1025 }, (_, i) => {
        const angle = (Math.PI * i) / 512
        return { x: x + 8 * Math.cos(angle), y: 75 + 8 * Math.sin(angle) }
      })
    show([50, 150].map((x) => r.drawPoints(circle(x), { color: '7' })))
    canvas.setLayers([{ containers: [model], border: box(0, 0, 100, 150) }])
    // One circle lies in each half and the border covers the left half only. Opacity is left out,
    // as the ground could have it without being lit.
    return [0, 100].map((x) => canvas.readPixels(x, 0, 100, 150).some((byte, i) => i % 4 < 3 && byte > 0))
  })
  expect(lit).toEqual([true, false])
})

test('what a viewport shows lies among the things on the paper, as high as the viewport', async () => {
  const colors = await page.evaluate(() => {
    const { canvas, renderer: r, model, show, box, colors } = window.bench()
    const [paper] = canvas.stage.batchCreateContainer(1)
    show([r.drawMeshPoints(box(0, 0, 100), '1')])
    show([r.drawMeshPoints(box(10, 10, 80), '5'), r.drawMeshPoints(box(30, 30, 10), '3')], [1, 5], paper)
    // The paper appears twice, split at order 3, with the viewport in between. Blue with order 1
    // lies below the model and green with order 5 above it.
    canvas.setLayers([
      { containers: [paper], orders: { to: 3 } },
      { containers: [model], border: box(20, 20, 40) },
      { containers: [paper], orders: { from: 3 } },
    ])
    const seen = colors([15, 15], [25, 25], [35, 35], [70, 70])
    // New things find their place as well.
    const above = r.drawMeshPoints(box(45, 45, 30), '2')
    // Order 4 puts the large square above the viewport. The small one with order 2 goes below it,
    // so it shows at x = 17 and is covered from x = 20 on.
    show([above, r.drawMeshPoints(box(15, 45, 10, 5), '2')], [4, 2], paper)
    seen.push(...colors([50, 50], [17, 47], [22, 47]))
    paper.removeGeometry(above.id)
    return [...seen, ...colors([50, 50], [70, 70])]
  })
  expect(colors).toEqual([BLUE, RED, GREEN, BLUE, YELLOW, YELLOW, RED, RED, BLUE])
})

test('a lost graphics context comes back with everything in it', async () => {
  const colors = await page.evaluate(async () => {
    const { canvas, renderer: r, show, box, colors, settle } = window.bench()
    show([r.drawMeshPoints(box(10, 10, 30), '1')])
    const told: boolean[] = []
    canvas.contextLost.addEventListener((lost) => told.push(lost))
    const context = canvas.element.getContext('webgl2')!.getExtension('WEBGL_lose_context')!
    context.loseContext()
    // The browser reports the loss later, not within the call, so a listener added after it still
    // hears it.
    await new Promise((resolve) => canvas.contextLost.onceEventListener(() => resolve(true)))
    // Work goes on meanwhile.
    show([r.drawMeshPoints(box(60, 10, 30), '3')])
    // The delay lets the next line start listening before the context returns.
    setTimeout(() => context.restoreContext())
    await new Promise((resolve) => canvas.contextLost.onceEventListener(() => resolve(true)))
    await settle()
    return [...colors([20, 20], [70, 20]), ...told.map(String)]
  })
  expect(colors).toEqual([RED, GREEN, 'true', 'false'])
})

test('images of geometries that are on no canvas fit and adapt', async () => {
  const pixels = await page.evaluate(async () => {
    const { canvas, renderer: r, box } = window.bench()
    // Takes the background's colour and is tied to it, so in an image on white it has to turn
    // white as well.
    const cover = r.drawMeshPoints(box(1e6, 1e6, 200, 500), r.backgroundColor, { fixColor: true })
    const geometries = [r.drawMeshPoints(box(1e6, 1e6, 500), '7'), cover]
    const pixelAt = async (backgroundColor: string | undefined, x: number) => {
      const image = new Image()
      // The geometries were never put into a container. Their 500 by 500 units are scaled to the
      // height of 20 and centred, so they fill columns 10 to 30, of which the cover takes 10 to
      // 18.
      image.src = canvas.toImage(geometries, { width: 40, height: 20, backgroundColor })
      await image.decode()
      const sheet = document.createElement('canvas').getContext('2d')!
      sheet.drawImage(image, 0, 0)
      return [...sheet.getImageData(x, 10, 1, 1).data]
    }
    // On white, column 20 is black, 13 is the cover and 5 is bare ground. Without a background
    // colour the square is white and what lies beside it is transparent.
    return [
      await pixelAt('#ffffff', 20),
      await pixelAt('#ffffff', 13),
      await pixelAt('#ffffff', 5),
      await pixelAt(undefined, 20),
      await pixelAt(undefined, 5),
    ]
  })
  expect(pixels).toEqual([
    [0, 0, 0, 255],
    [255, 255, 255, 255],
    [255, 255, 255, 255],
    [255, 255, 255, 255],
    [0, 0, 0, 0],
  ])
})
