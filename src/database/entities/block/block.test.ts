/*
 * Checks how block definitions and the references that place them are measured, picked, snapped
 * to, exploded and drawn. The usual course is to build a definition from plain records, place it
 * through a reference and compare the answers with coordinates worked out by hand. The drawing is
 * shared by the helpers and made anew before each test, so definitions and layers do not carry
 * over. Pictures are judged by the calls that a recording renderer collects. Further groups cover
 * text fields, nested and self-containing definitions, and the reuse of drawn content; the last
 * tests compare two blocks and switch the states of a dynamic one.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import annotation from '../annotation/feature.ts'
import arc from '../arc/feature.ts'
import circle from '../circle/feature.ts'
import ellipse from '../ellipse/feature.ts'
import ellipseArc from '../ellipseArc/feature.ts'
import line from '../line/feature.ts'
import polyline from '../polyline/feature.ts'
import roughness from '../roughness/feature.ts'
import text from '../text/feature.ts'
import xline from '../xline/feature.ts'
import { isDrawn } from './content.ts'
import type { DbExtract } from './definition.ts'
import block from './feature.ts'
import type { DbBlockReference } from './reference.ts'
import { checkBlockSimilar } from './similar.ts'

let drawing: DbDrawing

beforeEach(() => {
  // The entity kinds named as `typeName` in the records below come from these features. The name
  // 'Plan' is read back later as the value of the field 'drawing'.
  const features = [core, line, circle, arc, ellipse, ellipseArc, polyline, xline, text, annotation, block, roughness]
  drawing = testDrawing(features, { name: 'Plan' })
})

/**
 * A reference holds only the `selId` of its block, so the definition has to be added to the
 * drawing before a reference can find it.
 */
const definition = (name: string, nestedEntities: object[]) => {
  const made = drawing.createExtract<DbExtract>({ name, nestedEntities })
  drawing.addExtract(made)
  return made
}
/**
 * Gives a plain record for use inside another definition, where `insert` gives a live entity.
 */
const nested = (extract: DbExtract, attrs: object = {}) => ({
  typeName: 'blockReference',
  extractId: extract.selId,
  ...attrs,
})
const insert = (extract: DbExtract, attrs: object = {}) =>
  drawing.createNormalEntity<DbBlockReference>('blockReference', { extractId: extract.selId, ...attrs })
const segment = (x1: number, y1: number, x2: number, y2: number, more: object = {}) => ({
  typeName: 'line',
  x1,
  y1,
  x2,
  y2,
  ...more,
})
const field = (name: string, more: object = {}) => ({
  typeName: 'annotation',
  name,
  format: '',
  direction: 0,
  position: { x: 1, y: 2 },
  ...more,
})
/**
 * Turning by 90 degrees leaves remainders near 1e-16, which rounding to six decimals removes.
 * Adding 0 turns -0 into 0, because `toEqual` tells the two apart.
 */
const rounded = (n: number) => Math.round(n * 1e6) / 1e6 + 0
/**
 * Meaningful for lines only: an entity without these four attributes gives NaN for each.
 */
const ends = ({ attrs: { x1, y1, x2, y2 } }: DbEntity) => [x1, y1, x2, y2].map(rounded)
/**
 * Takes the centre, but the result holds the left and the upper edge, with y pointing up:
 * `window(2, 0)` starts at (1, 1) and covers x from 1 to 3 and y from -1 to 1.
 */
const window = (x: number, y: number, size = 2) => ({ x: x - size / 2, y: y + size / 2, width: size, height: size })
const at = ({ x, y }: Point) => ({ x: rounded(x), y: rounded(y) })

test('a damaged part of a block is left out alone, and a damaged name keeps nobody from the rest', async () => {
  const hash = 'a'.repeat(32)
  // Within this test `definition` is an id and hides the helper of that name.
  const [id, definition] = [`3:${hash}`, `33:${hash}:1`]
  // Keeps the errors that damaged records may cause out of the test output; nothing is asserted
  // about them.
  const named = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  // Two kinds of damage are mixed with good records: a polyline whose `dataArray` is a number
  // inside the block, and a reference whose `extractId` and `layerId` have the wrong type. The
  // good line in the block, the good reference and the loose line must all survive.
  await drawing.loadDrawing({
    id,
    extracts: [
      {
        id: definition,
        parent_id: id,
        name: 'bar',
        nestedEntities: [
          { ...segment(0, 0, 10, 0), id: `4:${hash}:2`, parent_id: definition },
          { typeName: 'polylinePlus', id: `10:${hash}:3`, parent_id: definition, dataArray: 5 },
        ],
      },
    ],
    blockReferences: [
      { id: `39:${hash}:4`, parent_id: id, extractId: definition, position: { x: 0, y: 0 } },
      { id: `39:${hash}:5`, parent_id: id, extractId: 5, layerId: {} },
    ],
    lines: [{ ...segment(0, 0, 1, 1), id: `4:${hash}:6`, parent_id: id }],
  } as never)
  expect((drawing.getObject(`39:${hash}:4`) as DbEntity).bbox()).toMatchObject({ minX: 0, maxX: 10 })
  expect(drawing.getObject(`4:${hash}:6`)).toBeDefined()
  named.mockRestore()
})

describe('placed blocks', () => {
  // One line from (0, 0) to (10, 0), inserted in every way; its ends are worked out by hand.
  test.each([
    { of: 'turned and scaled', attrs: { position: { x: 100, y: 0 }, sx: 2, sy: 2, rotate: 90 }, to: [100, 0, 100, 20] },
    { of: 'mirrored', attrs: { position: { x: 100, y: 0 }, sx: -1, sy: 1 }, to: [100, 0, 90, 0] },
    { of: 'unevenly scaled', attrs: { position: { x: 0, y: 5 }, sx: 3, sy: 1 }, to: [0, 5, 30, 5] },
  ])('$of: shown, measured, picked and exploded alike', ({ attrs, to }) => {
    // For the first case, (10, 0) is scaled to (20, 0), turned to (0, 20) and moved to (100, 20).
    // Scaling comes before turning, and moving comes last.
    const reference = insert(definition('bar', [segment(0, 0, 10, 0)]), attrs)
    expect(reference.entities().map(ends)).toEqual([to])
    expect(reference.explodeModel().map(ends)).toEqual([to])
    const { minX, minY, maxX, maxY } = reference.bbox()
    // The mirrored case runs from 100 down to 90, so the ends are sorted before they are compared
    // with a minimum and a maximum.
    expect([minX, maxX].map(rounded)).toEqual([to[0], to[2]].sort((a, b) => a - b))
    expect([minY, maxY].map(rounded)).toEqual([to[1], to[3]].sort((a, b) => a - b))
    const middle = [(to[0] + to[2]) / 2, (to[1] + to[3]) / 2]
    expect(reference.isIntersectedWith(window(middle[0], middle[1]))).toBe(true)
    // Five units off in both directions leaves the window clear of horizontal and vertical lines
    // alike, since it reaches only one unit from its centre.
    expect(reference.isIntersectedWith(window(middle[0] + 5, middle[1] + 5))).toBe(false)
    const [mid] = reference.getOsnapPoints('mid', { x: middle[0] + 1, y: middle[1] }, 5)
    expect(at(mid.snapPos)).toEqual({ x: middle[0], y: middle[1] })
    // The distance is measured in the drawing, not inside the block: with a scale of 2, block
    // units would give 0.5 here.
    expect(mid.minDist).toBeCloseTo(1)
  })

  test('exploded parts keep the colour that they had in the block', () => {
    drawing.createLayer({ name: '0', isDefault: true, color: '7' }, true)
    const { selId: layerId } = drawing.createLayer({ name: 'Walls', color: '1' }, true)
    // The four parts differ only in colour, so the order of the results tells which rule was used.
    // A part without a colour is expected to behave like 'ByBlock' and take the '3' of the
    // reference.
    const parts = ['ByBlock', 'ByLayer', '5', undefined].map((color) => segment(0, 0, 10, 0, { color }))
    const reference = insert(definition('bar', parts), { color: '3', layerId })
    // By layer on layer "0" means the layer of the reference.
    expect(reference.explodeModel().map(({ color }) => color)).toEqual(['3', '1', '5', '3'])
    const renderer = recordingRenderer()
    // The same colours must come out one level deeper. The nested reference has neither colour nor
    // layer of its own, so those of the outer one have to pass through it.
    insert(definition('outer', [nested(reference.extract() as DbExtract)]), { color: '3', layerId }).draw(
      renderer,
      renderOptions,
    )
    const drawn = renderer.calls.filter(({ op }) => op === 'drawPoints').map(({ args }) => args[1].color)
    expect(drawn).toEqual(['3', '1', '5', '3'])
  })

  test('a turned block in an unevenly scaled one is sheared, and found where it is seen', () => {
    const square = definition('square', [segment(0, 0, 10, 0), segment(0, 0, 0, 10)])
    const outer = definition('outer', [nested(square, { position: { x: 0, y: 0 }, rotate: 45 })])
    const reference = insert(outer, { sx: 2, sy: 1 })
    // Turning by 45 degrees takes (10, 0) to (d, d) and (0, 10) to (-d, d), with d about 7.07.
    // Doubling x afterwards gives (2d, d) and (-2d, d), which are no longer at right angles, so no
    // single turn and scale can describe the result.
    const d = 10 * Math.SQRT1_2
    const expected = [
      [0, 0, 2 * d, d],
      [0, 0, -2 * d, d],
    ].map((line) => line.map(rounded))
    expect(reference.entities().map(ends)).toEqual(expected)
    expect(reference.explodeModel().map(ends)).toEqual(expected)
    expect(reference.isIntersectedWith(window(d, d / 2))).toBe(true)
    // The line would pass through this point if the uneven scale were left out. As shown, it has a
    // height of only d / 4 there, so a hit would mean that the pick used the wrong transform.
    expect(reference.isIntersectedWith(window(d / 2, d / 2))).toBe(false)
    // The foot on a sheared line is no image of the foot on the line itself.
    const [near] = reference.getOsnapPoints('nearest', { x: d + 1, y: d / 2 - 2 }, 5)
    // The cursor is off the point (d, d / 2) by (1, -2), which is perpendicular to the line's
    // direction (2, 1). That point is therefore the foot, at a distance of √(1 + 4).
    expect(near.minDist).toBeCloseTo(Math.sqrt(5))
  })

  test('a symbol that keeps its shape is found where an unevenly scaled block shows it', () => {
    const symbol = {
      typeName: 'surfaceRoughness',
      position: { x: 0, y: 0 },
      customedProps: { symbolPoint: { x: 0, y: 1 } },
    }
    const mark = definition('mark', [symbol])
    // The symbol is itself asked for its entities like a reference, so its lines are reached one
    // level down.
    const lines = (insert(mark).entities()[0] as DbBlockReference)
      .entities()
      .filter(({ typeName }) => typeName === 'line')
    // Sorts by the x of the second end, descending, to get the line that reaches farthest right;
    // there a stretch in x shifts the picture clearly.
    const [farthest] = lines.map(ends).sort((a, b) => b[2] - a[2])
    const middle = { x: (farthest[0] + farthest[2]) / 2, y: (farthest[1] + farthest[3]) / 2 }
    // The window is only 0.2 wide, so it must lie on the line itself and cannot hit by mere
    // nearness.
    expect(insert(mark).isIntersectedWith(window(middle.x, middle.y, 0.2))).toBe(true)
    const wide = insert(mark, { sx: 3, sy: 1 })
    expect(wide.isIntersectedWith(window(middle.x * 3, middle.y, 0.2))).toBe(true)
  })

  test('circles and polylines keep their shape under an uneven scale', () => {
    const items = [
      { type: 'line', startPoint: { x: 0, y: 0 }, endPoint: { x: 4, y: 0 }, startWidth: 0, endWidth: 0 },
      {
        type: 'arc',
        startPoint: { x: 4, y: 0 },
        endPoint: { x: 4, y: 4 },
        startWidth: 0,
        endWidth: 0,
        radius: 2,
        isLargeArc: false,
        isSweep: false,
      },
    ]
    const shape = definition('shape', [
      { typeName: 'circle', cx: 0, cy: 0, radius: 5 },
      { typeName: 'polylinePlus', dataArray: items },
    ])
    const types = (attrs: object) =>
      insert(shape, attrs)
        .entities()
        .map((e) => e.typeName)
    // A scale of 2 and -2 mirrors but is equal in size in both directions, so a circle stays a
    // circle. With 2 and 1 it turns into an ellipse, and the polyline comes apart into a line and
    // an elliptical arc, because its round piece is no longer circular.
    expect(types({ sx: 2, sy: -2 })).toEqual(['circle', 'polylinePlus'])
    expect(types({ sx: 2, sy: 1 })).toEqual(['ellipse', 'line', 'ellipseArc'])
  })

  test('curves meet what a block shows, whichever of the two is asked', () => {
    const beam = definition('beam', [segment(0, 0, 10, 0)])
    // Turned by 90 degrees at (0, 5), the beam stands from (0, 5) to (0, 15), so the line at
    // height 8 crosses it at (0, 8).
    const post = definition('post', [nested(beam, { position: { x: 0, y: 5 }, rotate: 90 })])
    const line = drawing.createNormalEntity('line', { x1: -5, y1: 8, x2: 20, y2: 8 })
    const [first, second] = [insert(beam), insert(beam, { position: { x: 4, y: -5 }, rotate: 90 })]
    // The outline is the triangle (-3, 5), (0, 7), (3, 5). It shows the post only up to height 7,
    // so the crossing at height 8 is hidden and must not be reported.
    const clipped = insert(post, { boundary: [5, 7, 5].map((y, i) => ({ x: i * 3 - 3, y })) })
    const near = (x: number, y: number) => [{ x: expect.closeTo(x), y: expect.closeTo(y) }]
    expect(line.intersectWith(insert(post))).toEqual(near(0, 8))
    expect(insert(post).intersectWith(line)).toEqual(near(0, 8))
    // The second beam stands at x = 4 from y = -5 to y = 5 and crosses the first at (4, 0). Here
    // both sides are blocks.
    expect(first.intersectWith(second)).toEqual(near(4, 0))
    expect(line.intersectWith(clipped)).toEqual([])
  })

  test('moving, turning and mirroring carry the outline that clips', () => {
    const boundary = [
      { x: 0, y: -1 },
      { x: 4, y: -1 },
      { x: 4, y: 1 },
      { x: 0, y: 1 },
    ]
    const bar = definition('bar', [segment(0, 0, 10, 0)])
    const reference = insert(bar, { boundary, boundaryType: 'rect' })
    // The box is that of the outline: the visible piece of the bar alone would have no height.
    expect(reference.bbox()).toEqual({ minX: 0, minY: -1, maxX: 4, maxY: 1 })
    expect(reference.isIntersectedWith(window(2, 0))).toBe(true)
    expect(reference.isIntersectedWith(window(8, 0))).toBe(false)
    // The bar's other end at (10, 0) is much nearer to the cursor, but it lies outside the outline
    // and so is no snap point.
    expect(reference.getOsnapPoints('end', { x: 9, y: 0 }, 5).map(({ snapPos }) => at(snapPos))).toEqual([
      { x: 0, y: 0 },
    ])
    // Mirroring in the y axis takes the bar to x from -10 to 0 and the outline to x from -4 to 0.
    // Were the outline left behind, nothing at x = -2 would be found.
    reference.mirror({ x: 0, y: 0 }, { x: 0, y: 1 })
    expect(reference.isIntersectedWith(window(-2, 0))).toBe(true)
    expect(reference.isIntersectedWith(window(-8, 0))).toBe(false)
    // This grip action swaps what is shown and hidden: from here on the bar is visible outside the
    // outline and gone inside it.
    reference.moveGripPointsAt(5, { x: 0, y: 0 }, 'filterInverted')
    expect(reference.isIntersectedWith(window(-8, 0))).toBe(true)
    expect(reference.isIntersectedWith(window(-2, 0, 1))).toBe(false)
    // A corner of the rectangle is dragged: its neighbours keep it one.
    reference.moveGripPointsAt(1, { x: 3, y: -5 })
    // Before the drag the corners were (0, -1), (-4, -1), (-4, 1) and (0, 1). Grip 1 is the first
    // of them: the second takes over the new y, the last takes over the new x, and the opposite
    // corner stays.
    expect(reference.attrs.boundary?.map(at)).toEqual([
      { x: 3, y: -5 },
      { x: -4, y: -5 },
      { x: -4, y: 1 },
      { x: 3, y: 1 },
    ])
  })
})

describe('fields', () => {
  const texts = (reference: DbBlockReference) =>
    reference.handleRenderAnnos().map(({ attrs }) => [attrs.name, attrs.format, at(attrs.position)])

  test('a reference fills in the fields of its block', () => {
    const door = definition('door', [segment(0, 0, 1, 0), field('tag'), field('fire'), field('drawing')])
    const reference = insert(door, {
      position: { x: 10, y: 0 },
      rotate: 90,
      sx: 2,
      sy: 2,
      edit: { tag: 'D1', fire: '' },
    })
    // The field at (1, 2) is scaled to (2, 4), turned to (-4, 2) and moved to (6, 2). 'drawing'
    // has no entry in `edit` and takes the name of the drawing instead.
    expect(texts(reference)).toEqual([
      ['tag', 'D1', { x: 6, y: 2 }],
      ['drawing', 'Plan', { x: 6, y: 2 }],
    ])
    // Fields do not count towards the box of the definition's content: only the line does,
    // although the fields lie at (1, 2).
    expect(door.content.bbox()).toEqual({ minX: 0, minY: 0, maxX: 1, maxY: 0 })
    expect(reference.explodeModel().map(({ typeName }) => typeName)).toEqual(['line', 'annotation', 'annotation'])

    // Moving a field is a matter of one reference: another one made from the same block still
    // shows its tag at (1, 2), and a later move of this reference carries the field along from its
    // new place.
    reference.moveGripPointsAt(1, { x: 10, y: 4 })
    expect(texts(reference)).toContainEqual(['tag', 'D1', { x: 10, y: 4 }])
    expect(texts(insert(door, { edit: { tag: 'D2' } }))).toContainEqual(['tag', 'D2', { x: 1, y: 2 }])
    reference.translate({ x: 5, y: 0 })
    expect(texts(reference)).toContainEqual(['tag', 'D1', { x: 15, y: 4 }])
  })

  test('a text that is no field lies among the rest of the block, under what covers it', () => {
    const sign = definition('sign', [field('', { format: 'Old' }), segment(0, 0, 1, 0), field('tag')])
    const reference = insert(sign, { edit: { tag: 'New' } })
    expect(texts(reference)).toEqual([['tag', 'New', { x: 1, y: 2 }]])
    // Two results, for the text 'Old' and the line: the field 'tag' is no part of the shared
    // content, since its text differs from one reference to the next.
    expect(sign.content.draw(recordingRenderer(), renderOptions)).toHaveLength(2)
    // The order is also the order of covering, so 'Old' must stay before the line. The line has no
    // format, hence the undefined.
    expect(reference.entities().map(({ attrs }) => attrs.format)).toEqual(['Old', undefined, 'New'])
    expect(reference.explodeModel().map(({ typeName }) => typeName)).toEqual(['annotation', 'line', 'annotation'])
  })

  test('a scale in a field is that of the view beside it, whichever of them comes first', () => {
    const format = '<%=scale=%>'
    const sign = definition('sign', [segment(0, 0, 1, 0), field('Scale', { format })])
    const viewports: object[] = []
    // The first reference gets its field from the block, the second brings its own, so both ways
    // of making a field are covered.
    const written = [{ annos: [] }, { annos: [field('Scale', { format })] }].map((attrs) => insert(sign, attrs))
    // Both references see the same array through the replaced `parent`, so a view pushed into it
    // later is visible to them without making them again.
    for (const one of written) vi.spyOn(one, 'parent', 'get').mockReturnValue({ viewports } as never)
    const shown = () => written.flatMap(texts).map(([, text]) => text)
    expect(shown()).toEqual(['1:1', '1:1'])
    // A scale of 0.02 is 1 / 50, hence '1:50'. The texts were read once before, so a result kept
    // from that time would still say '1:1'.
    viewports.push({ attrs: { customScale: 0.02 }, isNameActive: () => false })
    expect(shown()).toEqual(['1:50', '1:50'])
  })

  test('fields are stretched with their block', () => {
    const sign = definition('sign', [segment(0, 0, 1, 0), field('tag', { fontSize: 4, widthFactor: 1 })])
    const [shown] = insert(sign, { sx: 3, sy: 0.5, edit: { tag: 'A' } }).handleRenderAnnos()
    // The height follows y: 4 * 0.5 = 2. The width factor makes up for the rest: 1 * 3 / 0.5 = 6,
    // so the letters are 2 * 6 = 12 wide in proportion, three times the former 4.
    expect(shown.attrs).toMatchObject({ fontSize: 2, widthFactor: 6 })
  })

  test('fields of older drawings stand in the record of the reference', () => {
    const door = definition('door', [segment(0, 0, 1, 0), field('tag')])
    const annos = [field('tag', { format: 'none', position: { x: 0, y: 0 } })]
    const reference = insert(door, { annos, edit: { tag: 'D7' } })
    // The position comes from the reference's own record, not from the (1, 2) of the block, while
    // the text still comes from `edit`.
    expect(texts(reference)).toEqual([['tag', 'D7', { x: 0, y: 0 }]])
    expect(reference.childEntities()).toHaveLength(1)
    // The records have become child entities, and the list is empty so that the same field does
    // not exist twice.
    expect(reference.attrs.annos).toEqual([])
  })
})

describe('definitions', () => {
  test('one that contains itself is shown, measured and picked as far as it goes', () => {
    const tail = definition('tail', [segment(0, 0, 10, 0)])
    const made = drawing.createNormalEntity<DbBlockReference>('blockReference', {
      extractId: tail.selId,
      position: { x: 0, y: 5 },
      rotate: 30,
    })
    // The circle can be closed only now, because the inner reference needs the `selId` of a
    // definition that already exists.
    tail.setChildEntities([...tail.entities(), made])
    const reference = insert(tail, { sx: 2 })
    const renderer = recordingRenderer()
    expect(() => reference.draw(renderer, renderOptions)).not.toThrow()
    // Only the line counts; the reference back to `tail` adds nothing. The calls that follow each
    // walk through the content in their own way, and each has to come to an end.
    expect(reference.getChildrenSize()).toBe(1)
    expect(reference.bbox().maxX).toBeCloseTo(20)
    expect(reference.entities().length).toBeGreaterThan(0)
    expect(reference.isIntersectedWith(window(10, 0))).toBe(true)
    expect(reference.isIntersectedWith(window(500, 500))).toBe(false)
    expect(reference.getOsnapPoints('end', { x: 20, y: 0 }, 1).length).toBeGreaterThan(0)
    expect(tail.infinityBboxEntities()).toBe(false)
    expect(tail.isContainMultiText()).toBe(false)
    expect([...reference.recursiveExtracts()]).toEqual([tail.selId])
    expect(reference.getHatchGeo().length).toBeGreaterThan(0)
    expect(reference.getTextsBySearch('A')).toEqual([])
    expect(() => tail.countExtractUsedNum()).not.toThrow()
    expect(reference.isContainMyExtract(tail)).toBe(true)
  })

  test('the parts of large blocks are found at once', () => {
    const bars = Array.from({ length: 100 }, (_, i) => segment(i * 10, 0, i * 10, 5))
    const inner = definition('bars', bars)
    const outer = definition('frame', [nested(inner)])
    // The question runs from the reference to the argument: does `outer` contain the block that
    // this reference shows? It guards the direction in which a circle would arise.
    expect(insert(inner).isContainMyExtract(outer)).toBe(true)
    const reference = insert(outer)
    expect(reference.isIntersectedWith(window(100, 2))).toBe(true)
    expect(reference.isIntersectedWith(window(105, 2))).toBe(false)
    // The bars stand at every tenth x, so a line from 95 to 125 crosses those at 100, 110 and 120.
    expect(reference.intersectWith(drawing.createNormalEntity('line', segment(95, 2, 125, 2)))).toHaveLength(3)
  })

  test('a change inside reaches everything that contains it', () => {
    const inner = definition('inner', [segment(0, 0, 1, 0)])
    const outer = definition('outer', [nested(inner, { sx: 10 }), segment(0, 0, 0, 1)])
    const reference = insert(outer)
    // These values are read before the change on purpose: if anything keeps them, the checks after
    // it show whether it was dropped.
    expect(reference.bbox().maxX).toBe(10)
    expect(reference.getChildrenSize()).toBe(2)
    const long = drawing.createNormalEntity('line', { x1: 0, y1: 0, x2: 7, y2: 0 })
    inner.setChildEntities([...inner.entities(), long])
    // The new line is 7 long and the inner block is scaled by 10 in x, hence 70.
    expect(reference.bbox().maxX).toBe(70)
    expect(reference.getChildrenSize()).toBe(3)
    expect(insert(inner).isContainMyExtract(outer)).toBe(true)
    expect(reference.isContainMyExtract(inner)).toBe(false)
  })

  test('unbounded content and texts count at any depth', () => {
    const axis = definition('axis', [{ typeName: 'xLine', basePoint: { x: 0, y: 0 }, unitDir: { x: 1, y: 0 } }])
    const outer = definition('outer', [nested(axis), segment(0, 0, 1, 1)])
    expect([outer.infinityBboxEntities(), outer.isContainMultiText()]).toEqual([true, false])
    // The other line ends at x = 1, so only the endless one, two levels down, can be hit this far
    // out.
    expect(insert(outer).isIntersectedWith(window(5000, 0))).toBe(true)
  })

  test('entities are made when somebody asks, and deleted ones stay away', () => {
    // The second record has no `typeName` and is passed over.
    const bar = definition('bar', [segment(0, 0, 1, 0), { x: 1 }])
    const made = vi.spyOn(drawing, 'createNormalEntity')
    expect(bar.entities()).toHaveLength(1)
    expect(bar.entities()).toBe(bar.entities())
    // The spy was set after the definition was made, so one call shows both that the line was not
    // created earlier and that repeated questions reuse it.
    expect(made).toHaveBeenCalledTimes(1)
    bar.setChildEntities([])
    // An empty list must count as an answer; otherwise the entities would be made again from the
    // stored records.
    expect(bar.entities()).toEqual([])
  })

  test('the older form: lists by type, and path text', () => {
    // The path also tests the reading of numbers: '5-5' is two numbers without a space and '1e1'
    // is 10. The small 'a' counts from the current point (10, 0) and ends at (15, -5), while the
    // capital 'A' gives its end as it stands.
    const old = drawing.createExtract<DbExtract>({
      graphics: { circles: [{ cx: 0, cy: 0, radius: 1 }] },
      geometry: 'M0 0L10 0a5 5 0 0 1 5-5A2 1 90 1 0 15 -9L1e1 -5Z',
    })
    const [round, line, arc, oval, ...rest] = old.entities()
    expect([round, arc, oval].map((e) => e.typeName)).toEqual(['circle', 'arc', 'ellipseArc'])
    // The last line comes from the closing 'Z', which leads back to the start of the path.
    expect([line, ...rest].map(ends)).toEqual([
      [0, 0, 10, 0],
      [15, -9, 10, -5],
      [10, -5, 0, 0],
    ])
    // A quarter circle about (10, -5), clockwise from the top to the right.
    expect(at(arc.center() as Point)).toEqual({ x: 10, y: -5 })
    expect(arc.attrs).toMatchObject({ start: { x: 10, y: 0 }, end: { x: 15, y: -5 }, isLargeArc: false, isSweep: true })
    // Half an ellipse, upright.
    expect(oval.bbox().maxY - oval.bbox().minY).toBeCloseTo(4)
  })

  test('a missing block costs only its own picture', () => {
    const lost = vi.fn()
    drawing.events.drawingRenderError.addEventListener(lost)
    const reference = drawing.createNormalEntity<DbBlockReference>('blockReference', {
      extractId: 'c1',
      position: { x: 3, y: 4 },
    })
    expect(() => reference.extract()).toThrow('Not found extract or symbol')
    // Without content the box shrinks to the insertion point, yet that point cannot be picked.
    expect(reference.bbox()).toEqual({ minX: 3, minY: 4, maxX: 3, maxY: 4 })
    expect(() => reference.draw(recordingRenderer(), renderOptions)).not.toThrow()
    expect(reference.isIntersectedWith(window(3, 4))).toBe(false)
    // Asking for the box and picking stay silent; the failed drawing is reported once, as an event
    // instead of an exception.
    expect(lost).toHaveBeenCalledTimes(1)
    expect(reference.validAttrs()).toEqual(['指向的块 c1 不存在'])
  })
})

describe('drawing', () => {
  test('references that look alike share the drawn content of their block', () => {
    const mark = definition('mark', [segment(0, 0, 1, 0, { color: 'ByBlock' })])
    const renderer = recordingRenderer()
    const colors = ['1', '1', '3'].map((color) => insert(mark, { color }))
    for (const reference of colors) reference.draw(renderer, renderOptions)
    const drawn = renderer.calls.filter(({ op }) => op === 'drawPoints').map(({ args }) => args[1].color)
    // The second reference adds no drawing call, because it has the same colour as the first. The
    // third needs its own content, since the 'ByBlock' line takes its colour from the reference.
    expect(drawn).toEqual(['1', '3'])
    const names = renderer.calls.filter(({ op }) => op === 'newBlockGeometry').map(({ args }) => args[0])
    expect(new Set(names).size).toBe(2)
    mark.clearCaches()
    colors[0].draw(renderer, renderOptions)
    // The count is for the whole renderer: two calls from before and one for the content drawn
    // again after clearing.
    expect(renderer.calls.filter(({ op }) => op === 'drawPoints')).toHaveLength(3)
  })

  test('on paper a block shows what lies on layers that print, whatever layer it was put on', () => {
    const layer = (name: string, attrs = {}) => drawing.createLayer({ name, ...attrs }, true).selId
    const [zero, walls, notes] = [layer('0'), layer('Walls'), layer('Notes', { printing: false })]
    const lines = [
      segment(0, 0, 1, 0, { color: '1', layerId: zero }),
      segment(0, 0, 1, 0, { color: '2', layerId: walls }),
      segment(0, 0, 1, 0, { color: '3', layerId: notes }),
    ]
    // One drawn once, and one that many references share.
    const plan = definition('plan', lines)
    const outer = definition('outer', [nested(plan, { layerId: notes })])
    // Returns the colours that reach the paper. As each line has its own, they tell which lines
    // were drawn.
    const onPaper = (extract: DbExtract, layerId: string) => {
      const renderer = recordingRenderer()
      const reference = insert(extract, { layerId })
      const options = { ...renderOptions, isPrint: true }
      // `isDrawn` is asked first, so a reference with nothing to print is left out before any
      // drawing starts.
      if (isDrawn(reference, options)) reference.draw(renderer, options)
      return renderer.calls.filter(({ op }) => op === 'drawPoints').map(({ args }) => args[1].color)
    }
    expect(onPaper(plan, walls)).toEqual(['1', '2'])
    // The line on layer '0' takes the layer of its reference: it prints on 'Walls' but not on
    // 'Notes'. The line on 'Walls' prints in both cases, and the one on 'Notes' in neither.
    expect(onPaper(plan, notes)).toEqual(['2'])
    expect(onPaper(outer, notes)).toEqual(['2'])
    expect(onPaper(definition('note', [lines[0], lines[2]]), notes)).toEqual([])
  })

  test('round things are divided for the size at which they are seen', () => {
    const ring = definition('ring', [{ typeName: 'circle', cx: 0, cy: 0, radius: 1 }])
    const pieces = (sx: number) => {
      const renderer = recordingRenderer()
      insert(ring, { sx, sy: sx }).draw(renderer, renderOptions)
      return renderer.calls.find(({ op }) => op === 'drawPoints')?.args[0].length
    }
    // The number of points has to grow with the scale: a circle divided for radius 1 would show
    // its corners at radius 5000.
    expect(pieces(5000)).toBeGreaterThan(pieces(1))
  })
})

// The differing cases change one thing each: the moved line keeps length and direction, and the
// circle has the same centre and width as the line it replaces.
test.each([
  { of: 'equal', second: [segment(0, 0, 1, 0), segment(0, 5, 1, 5)], expected: true },
  { of: 'moved away', second: [segment(0, 0, 1, 0), segment(90, 5, 91, 5)], expected: false },
  {
    of: 'of another kind',
    second: [segment(0, 0, 1, 0), { typeName: 'circle', cx: 0.5, cy: 5, radius: 0.5 }],
    expected: false,
  },
])('blocks are alike when each entity has its like: $of', ({ second, expected }) => {
  const first = definition('a', [segment(0, 0, 1, 0), segment(0, 5, 1, 5)])
  expect(checkBlockSimilar(first.entities(), definition('b', second).entities())).toBe(expected)
})

test('a reference switches between the states of a dynamic block and leaves others alone', () => {
  const dynamic = definition('door', [segment(0, 0, 10, 0), segment(0, 0, 0, 20), segment(5, 5, 6, 6)])
  const [left, right, both] = dynamic.entities().map(({ selId }) => selId)
  // `gripNodeId` points to the record with that id, whose `basePoint` places the grip. The third
  // line is listed for 'left' only.
  const parameters = [
    { type: 'VisibilityParameter', name: 'side', gripNodeId: 7, visibilities: { left: [left, both], right: [right] } },
    { id: 7, basePoint: { x: 3, y: 4 } },
  ]
  dynamic.replaceAttrs({ ...dynamic.attrs, customedProps: { ACAD_ENHANCEDBLOCK: parameters } })
  const customedProps = { ACAD_ENHANCEDBLOCK_DIC: { side: 'left' } }
  const attrs = { dynExtractId: dynamic.selId, position: { x: 100, y: 0 }, customedProps }
  // Both references receive the very same `customedProps` object, so writing a new state into it
  // in place would change the other door as well.
  const [door, other] = [insert(dynamic, attrs), insert(dynamic, attrs)]
  expect(door.getCommandGripPoints()).toMatchObject([
    { x: 103, y: 4, action: 'switchVisibility', options: { name: 'side', value: 'left', list: ['left', 'right'] } },
  ])
  // A turned door has its grip beside it, too.
  other.replaceAttrs({ ...other.attrs, rotate: 90, sx: 2, sy: 2 })
  const [{ point }] = other.getCommandGripPoints()
  // The base point (3, 4) is scaled to (6, 8), turned to (-8, 6) and moved to (92, 6).
  expect([Math.round(point.x), Math.round(point.y)]).toEqual([92, 6])
  door.swampVisibility('side', 'right')
  expect(door.entities().map(ends)).toEqual([[100, 0, 100, 20]])
  expect(door.getCommandGripPoints()[0].options.value).toBe('right')
  door.swampVisibility('side', 'left')
  expect(door.entities()).toHaveLength(2)
  // This reference was never switched, so it still shows all three lines of the dynamic block,
  // although its stored state is 'left'.
  expect(other.entities()).toHaveLength(3)
})
