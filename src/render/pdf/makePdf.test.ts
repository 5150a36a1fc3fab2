/*
 * Runs makePdf and reads back what the file says, so that most tests check the operators of a page
 * and not the calls that led to them. Entities come from a fresh test drawing, print puts them on
 * a sheet at 1:10 and returns the inflated page content, and each test looks for colours, widths
 * or coordinates in that text. The last two groups need no file: they check placeOnPaper and
 * paperDashes by their numbers alone.
 */
import { inflateSync } from 'node:zlib'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import annotation from '#database/entities/annotation/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import image from '#database/entities/image/feature.ts'
import line from '#database/entities/line/feature.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { paperDashes } from './dashes.ts'
import { makePdf, type PdfPage, placeOnPaper } from './makePdf.ts'

/**
 * Made anew before each test, since tests add layers and extracts to it that the next one must not
 * see.
 */
let drawing: DbDrawing

beforeEach(() => {
  drawing = testDrawing([core, line, annotation, block, hatch, image])
  drawing.fontStore = tinyFonts()
})

const make = (typeName: string, attrs: object): DbEntity => drawing.createPreviewEntity(typeName, attrs)
/**
 * At 1:10 it is 100 mm wide and 50 mm high. On paper y runs downwards from the upper edge, so it
 * goes from (0, 210) to (100, 160), the numbers that the tests look for.
 */
const segment = (more: object = {}) => ({ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 500, ...more })

/** What a page says, in millimetres from its upper left corner: an A4 sheet at 1:10, whose lower left corner is (0, 0). */
async function print(copies: DbEntity[], more: Partial<PdfPage> = {}): Promise<string> {
  // The region of 2970 by 2100 units fills this sheet exactly at 10 units on a millimetre, so
  // nothing is shifted: a point (x, y) lands at (x / 10, 210 - y / 10).
  const paper = { width: 297, height: 210, unitsPerMm: 10 }
  const bytes = Buffer.from(
    await makePdf([{ copies, region: { x: 0, y: 2100, width: 2970, height: 2100 }, paper, ...more }]),
  )
  const text = bytes.toString('latin1')
  expect(text.startsWith('%PDF-')).toBe(true)
  // The word endstream ends in the same letters, so a match that has "end" right before it is no
  // beginning of a stream.
  const streams = [...text.matchAll(/stream\n/g)].filter(({ index }) => !text.startsWith('end', index - 3))
  const said = streams.map(({ index }) => {
    const from = index + 'stream\n'.length
    try {
      return inflateSync(bytes.subarray(from, bytes.indexOf('\nendstream', from))).toString('latin1')
    } catch {
      // A stream that isn't deflated makes inflateSync throw; it counts as empty, so the search
      // below passes over it.
      return ''
    }
  })
  // makePdf scales each page from points to millimetres, which writes a cm operator; that tells
  // the page content from the other streams.
  return said.find((content) => content.includes(' cm')) ?? ''
}

describe('a page', () => {
  test.each([
    { of: 'white lines are black', attrs: { color: '7' }, says: '0 0 0 SCN' },
    { of: 'so are those of a white of their own', attrs: { color: '#ffffff' }, says: '0 0 0 SCN' },
    { of: 'red ones stay red', attrs: { color: '1' }, says: '1 0 0 SCN' },
    { of: 'weights are those of the paper', attrs: { lineWeight: 70 }, says: '0.7 w' },
    { of: 'and lines lie at the scale of the sheet', attrs: {}, says: '0 210 m\n100 160 l' },
  ])('$of', async ({ attrs, says }) => {
    const copy = make('line', segment(attrs))
    // Without this the weight may be passed over and the line drawn as a hairline; 70 hundredths
    // have to arrive as 0.7 mm.
    copy.isShowOutline = true
    expect(await print([copy])).toContain(says)
  })

  test('layers that do not print are left out, in blocks too', async () => {
    const silent = drawing.createNormalEntity('layer', { id: '2:d:9', name: 'Notes', printing: false })
    drawing.layerMap.set('2:d:9', silent as never)
    const extract = drawing.createExtract<DbExtract>({
      name: 'chair',
      nestedEntities: [segment(), segment({ y1: 100, layerId: '2:d:9' })],
    })
    drawing.addExtract(extract)
    // Mirrored, it runs to the left.
    const chair = make('blockReference', { extractId: extract.selId, position: { x: 2000, y: 0 }, sx: -1, sy: 1 })
    const said = await print([chair, make('line', segment({ x1: 50, layerId: '2:d:9' }))])
    // The insertion turns (0, 0) into (2000, 0) and (1000, 500) into (1000, 500), which are (200,
    // 210) and (100, 160) on paper.
    expect(said).toContain('200 210 m\n100 160 l')
    // Three of them go round the sheet.
    expect(said.match(/ l\n/g)).toHaveLength(4)
  })

  test('a line that runs far beyond the paper keeps its direction', async () => {
    // Its end would lie 400,000 mm to the right. It has to be cut short without being bent, so the
    // slope is measured from the start at (0, 210).
    const said = await print([make('line', { x1: 0, y1: 0, x2: 4e6, y2: 1e6 })])
    const [, x, y] = /0 210 m\n(\S+) (\S+) l/.exec(said) ?? []
    expect((210 - Number(y)) / Number(x)).toBeCloseTo(1 / 4, 6)
    expect(Number(x)).toBeLessThan(32_000)
  })

  test('what is pale as a whole is so on paper, with everything in it', async () => {
    const pale = make('line', segment())
    const draw = pale.draw.bind(pale)
    // The drawn part is wrapped in a group whose fade of 60 leaves 0.4 of the ink. The colours of
    // both lines are the same, so the second state can only come from the cover.
    vi.spyOn(pale, 'draw').mockImplementation((renderer, options) =>
      Object.assign(renderer.drawSubGeometries([draw(renderer, options)]), { fade: 60 }),
    )
    // The state that the pen takes says how much of the ink there is.
    const said = await print([pale, make('line', segment())])
    expect(said.match(/Gs\d gs/g)).toEqual(['Gs1 gs', 'Gs2 gs'])
  })

  test('pens leave the background of a hatch its colour', async () => {
    // The four corners of a square of 1000 units, counter-clockwise from (0, 0); each side then
    // runs from one corner to the next, the last one back to the first.
    const corners = [0, 1000, 1000, 0].map((x, i) => ({ x, y: i < 2 ? 0 : 1000 }))
    const loop = corners.map((a, i) => {
      const b = corners[(i + 1) % 4]
      return { typeName: 'line', x1: a.x, y1: a.y, x2: b.x, y2: b.y }
    })
    const look = { patternName: 'ANSI31', patternScale: 50, color: '3', backgroundColor: '#ff0000' }
    const said = await print([make('hatch', { pathGraphics: JSON.stringify([loop]), ...look })], {
      restyle: () => (style) => ({ ...style, color: '7' }),
    })
    // The small letters are a fill and the capitals a stroke: the red background stays, while the
    // lines of the pattern take the black of the pen.
    expect(said).toContain('1 0 0 scn')
    expect(said).toContain('0 0 0 SCN')
  })

  test('a window of a sheet lies above what is lower than it, and below the rest', async () => {
    // The copies get the orders 0, 2 and 4. The 4 of the model plays no part, because a window is
    // sorted in by its own order, here 1.
    const [below, above, model] = [100, 300, 500].map((y1, order) =>
      Object.defineProperty(make('line', segment({ y1 })), 'order', { value: 2 * order }),
    )
    const border = [0, 1000].flatMap((x) => [
      { x, y: x },
      { x: 1000 - x, y: x },
    ])
    const windows = [{ copies: [model], matrix: new Matrix(), border, order: 1 }]
    const said = await print([below, above], { windows })
    // Starting heights of 100, 300 and 500 units are 200, 180 and 160 on paper, so the window's
    // line at 160 has to come between the two of the sheet.
    expect(said.match(/0 (200|180|160) m/g)).toEqual(['0 200 m', '0 160 m', '0 180 m'])
  })

  test('letters are outlines with their holes, pictures are cut to what is left of them', async () => {
    // The search starts behind the first W*, the clip to the sheet, so that the border's own move
    // isn't counted among the rings.
    const letter = await print([
      make('annotation', { format: '口', position: { x: 0, y: 0 }, fontSize: 100, fontFamily: 'tiny' }),
    ])
    // Two rings of four corners.
    expect(letter.slice(letter.indexOf('W*') + 2).match(/ m\n/g)).toHaveLength(2)
    // BT would open a text object, which needs a font in the document.
    expect(letter).not.toContain('BT')
    const contentBase64 =
      'iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAFklEQVQI12P8z8DAwMDAxMDAwMDAAAANHQEDasKb6QAAAABJRU5ErkJggg=='
    const clipParams = { x: 100, y: 900, width: 200, height: 100 }
    const picture = await print([
      make('oleImage', { x: 0, y: 1000, width: 1000, height: 1000, contentBase64, clipParams }),
    ])
    // The clip hangs down from y = 900: 100 to 300 across is 10 to 30 mm, and 900 to 800 is 120 to
    // 130 mm from the top. No other clip may come between it and the picture.
    expect(picture).toMatch(/10 120 m\n30 120 l\n30 130 l\n10 130 l\nh\nW\* n\n[^W]* Do/)
  })
})

describe('a region on its paper', () => {
  const region = { x: 100, y: 200, width: 100, height: 50 }
  // The margins leave 100 by 50 mm, just the size of the region, so the fitting scale is 1. At 2
  // units on a millimetre it takes 50 by 25 mm, which gives a top of 70 - 10 - 25 = 35, or 22.5
  // when centred.
  const paper = { width: 120, height: 70, margin: { x: 10, y: 10 } }
  test.each<{ of: string; page: Pick<PdfPage, 'region' | 'paper'>; corner: Point; opposite: Point }>([
    { of: 'as large as it fits', page: { region, paper }, corner: { x: 10, y: 10 }, opposite: { x: 110, y: 60 } },
    {
      of: 'to scale, in the lower left corner',
      page: { region, paper: { ...paper, unitsPerMm: 2 } },
      corner: { x: 10, y: 35 },
      opposite: { x: 60, y: 60 },
    },
    {
      of: 'in the middle',
      page: { region, paper: { ...paper, unitsPerMm: 2, isCentered: true } },
      corner: { x: 35, y: 22.5 },
      opposite: { x: 85, y: 47.5 },
    },
    {
      of: 'upside down',
      page: { region, paper: { ...paper, unitsPerMm: 2, isUpsideDown: true } },
      corner: { x: 110, y: 35 },
      opposite: { x: 60, y: 10 },
    },
  ])('lies $of', ({ page, corner, opposite }) => {
    const { matrix } = placeOnPaper(page)
    const round = ({ x, y }: Point) => ({ x: Math.round(x * 1e6) / 1e6, y: Math.round(y * 1e6) / 1e6 })
    // The upper left corner of the region, then the lower right one, for y runs upwards in the
    // drawing.
    expect(round(matrix.apply({ x: 100, y: 200 }))).toEqual(corner)
    expect(round(matrix.apply({ x: 200, y: 150 }))).toEqual(opposite)
  })

  test('is turned upright', () => {
    // A quarter to the left: what ran upwards runs to the right.
    const { matrix } = placeOnPaper({ region: { ...region, angle: Math.PI / 2 }, paper })
    // The point lies 100 above the corner. Turned back by a quarter it lies 100 to the right of
    // it, and the margins of 10 make that (110, 10).
    const { x, y } = matrix.apply({ x: 100, y: 300 })
    expect([x, y].map(Math.round)).toEqual([110, 10])
  })
})

// The period is 30, so three units of pattern are 10 mm each. The gap in front moves to the end
// and sets the phase to 30 - 10 = 20; the dash at the end joins the first one and sets it to 10;
// the dot takes half a millimetre from either gap.
test.each([
  { of: 'dashes', lengths: [2, -1], dashes: [20, 10], phase: 0 },
  { of: 'a gap first', lengths: [-1, 2], dashes: [20, 10], phase: 20 },
  { of: 'a dash around the end', lengths: [1, -1, 1], dashes: [20, 10], phase: 10 },
  { of: 'a dot as long as the line is wide', lengths: [1, -1, 0, -1], dashes: [10, 9.5, 1, 9.5], phase: 0 },
])('patterns on paper: $of', ({ lengths, dashes, phase }) => {
  expect(paperDashes(lengths, 30, 0, 1)).toEqual({ dashes, phase })
})
