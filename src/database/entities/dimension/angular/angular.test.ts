/*
 * Checks angular dimensions by creating them in a test drawing with only this feature registered
 * and reading back what they would show. Values come from the first edit text, extension lines
 * from the drawn line entities, and placement from the geometry object. That object is built anew
 * on each `geoOf` call, so it reflects the attributes after a drag. Most cases share two lines
 * that meet at the origin, and differ in where the arc point lies.
 */
import { describe, expect, test } from 'vitest'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import { deltaText } from '../../text/delta.ts'
import type { StyleOverrides } from '../style.ts'
import type { DbAngularDimension, DbPointAngularDimension } from './angularDimension.ts'
import feature from './feature.ts'
import type { GeoAngularDimension } from './geoAngular.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
 */
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)
const turned = (radius: number, degrees: number) => polar(p(0, 0), radius, toRadian(degrees))

/** A level line and one that rises by half a right angle, both from the origin. */
function angular(arcPoint: Point, attrs: object = {}, style: StyleOverrides = {}) {
  // Both lines start at the vertex. `attrs` is spread last, so a test can replace a line or add a
  // text point.
  const lines = { lineStart1: p(0, 0), lineEnd1: p(100, 0), lineStart2: p(0, 0), lineEnd2: p(70, 70) }
  const drawing = dimensionDrawing(style, [feature])
  return drawing.createNormalEntity<DbAngularDimension>('angularDimension', { ...lines, arcPoint, ...attrs })
}
const geoOf = (dimension: DbAngularDimension) => dimension.toGeoDimension() as GeoAngularDimension
const written = (dimension: DbAngularDimension | DbPointAngularDimension) =>
  deltaText(dimension.getEditTexts()[0].attrs.delta)
/**
 * Gives x1, y1, x2, y2 of each drawn line, rounded; arcs and other entities are filtered out.
 */
const lines = (dimension: DbAngularDimension | DbPointAngularDimension) =>
  dimension
    .entities()
    .filter(({ typeName }) => typeName === 'line')
    .map(({ attrs }) => [at(p(attrs.x1, attrs.y1)), at(p(attrs.x2, attrs.y2))].flat())

/**
 * One unit along the diagonal is this much in x and in y.
 */
const half = Math.SQRT1_2

describe('two lines have four angles', () => {
  // `arc` is the direction of the arc point in degrees; the lines part the circle at 0, 45, 180
  // and 225. Extension lines leave a gap of 1 and overshoot by 1: the level line ends at 100, so
  // with radius 150 its extension runs from 101 to 151. Where the arc lies beyond the vertex, the
  // extension starts at the vertex instead, hence -1 to -51.
  test.each([
    { of: 'between them', arc: 20, radius: 50, value: '45°', extensions: [] },
    {
      of: 'beyond their ends',
      arc: 20,
      radius: 150,
      value: '45°',
      extensions: [
        [101, 0, 151, 0],
        [70 + half, 70 + half, 151 * half, 151 * half],
      ],
    },
    { of: 'beside the level line', arc: 100, radius: 50, value: '135°', extensions: [[-1, 0, -51, 0]] },
    {
      of: 'behind the vertex',
      arc: 200,
      radius: 50,
      value: '45°',
      extensions: [
        [-1, 0, -51, 0],
        [-half, -half, -51 * half, -51 * half],
      ],
    },
    {
      of: 'below the level line',
      arc: 300,
      radius: 50,
      value: '135°',
      extensions: [[-half, -half, -51 * half, -51 * half]],
    },
  ])('$of', ({ arc, radius, value, extensions }) => {
    const dimension = angular(turned(radius, arc))
    expect(written(dimension)).toBe(value)
    const expected = extensions.map(([a, b, c, d]) => [at(p(a, b)), at(p(c, d))].flat())
    expect(lines(dimension)).toEqual(expected)
  })

  test('what they may miss is an angle too', () => {
    const tolerance = { method: 'symmetrical', upper: 0.5, precision: 1 } as const
    expect(written(angular(turned(50, 20), {}, { tolerance }))).toBe('45°±0.5°')
  })

  test('parallel ones have none', () => {
    // Without a crossing the middle of the box around both lines serves as center: 0 to 100 and 0
    // to 10 give (50, 5). The arc point is the same spot, so the radius is 0 and drawing must
    // still work.
    const dimension = angular(p(50, 5), { lineStart2: p(0, 10), lineEnd2: p(100, 10) })
    expect(at(geoOf(dimension).centerPoint)).toEqual([50, 5])
    expect(() => dimension.entities()).not.toThrow()
  })
})

test.each([
  ['the smaller one', p(30, 30), '90°'],
  ['the larger one', p(-30, -30), '270°'],
])('at a vertex the arc chooses between both sides: %s', (_, arcPoint, value) => {
  const drawing = dimensionDrawing({}, [feature])
  const legs = { centerPoint: p(0, 0), linePoint1: p(10, 0), linePoint2: p(0, 10) }
  const dimension = drawing.createNormalEntity<DbPointAngularDimension>('pointAngularDimension', { ...legs, arcPoint })
  expect(written(dimension)).toBe(value)
  // The arc point is about 42.43 from the vertex in both cases, and the lines overshoot by 1. They
  // start at 11, a gap of 1 beyond the leg points at 10, whichever side is measured.
  const reach = Math.hypot(30, 30) + 1
  expect(lines(dimension)).toEqual([
    [11, 0, ...at(p(reach, 0))],
    [0, 11, ...at(p(0, reach))],
  ])
})

describe('the text', () => {
  const wide = (count: number) => ({ dimensionText: JSON.stringify([{ insert: '1'.repeat(count) }]) })
  // The last two columns are the text's distance from the vertex and its direction. A length along
  // the arc divided by the radius gives radians: 26 / 50 is about 29.8°, and the minus puts it
  // before the first line, which lies at 0°.
  test.each([
    ['with room for all in the middle', 50, {}, 50, 22.5],
    // 39 long: arrows inside, the text begins beside the first line.
    ['without room beside the arc', 50, wide(10), 49, -(26 / 50) * (180 / Math.PI)],
    // 20 long: two arrow sizes and a tenth, and half the text.
    ['beyond the arrowhead there', 25, wide(6), 24, -(36 / 25) * (180 / Math.PI)],
  ])('%s', (_, radius, attrs, away, degrees) => {
    expect(at(geoOf(angular(turned(radius, 20), attrs)).getTextPt())).toEqual(at(turned(away, degrees)))
  })

  // The text follows the tangent, 90° less than its place: 22.5 gives -67.5, that is 292.5. At 270
  // this would be 180, upside down, so it is turned to 0.
  test.each([
    [22.5, 292.5],
    [90, 0],
    [157.5, 67.5],
    [180, 90],
    [270, 0],
    [0, 270],
  ])('at %d degrees stands at %d', (place, angle) => {
    const dimension = angular(turned(50, 20), { textPt: turned(50, place) })
    expect(geoOf(dimension).getTextAngle()).toBeCloseTo(angle)
  })

  test('has an alignment of its own in the style; a level one outside is not moved off the arc', () => {
    const level = angular(turned(50, 20), {}, { text: { angleTextAlign: 'level' } })
    expect(geoOf(level).getTextAngle()).toBe(0)
    const outside = geoOf(angular(turned(50, 20), wide(10), { text: { textAlign: 'iso' } }))
    expect([outside.getTextAngle(), at(outside.getTextCenter())]).toEqual([0, at(outside.getTextPt())])
  })

  test('cuts the arc where it stands on it, and takes it along when it is dragged', () => {
    const dimension = angular(turned(60, 20), {}, { text: { vertical: 'middle' } })
    const arcs = () => dimension.entities().filter(({ typeName }) => typeName === 'arc')
    expect(arcs()).toHaveLength(2)
    // The drag goes to 22°, yet the arc point keeps its direction of 20° and takes over only the
    // radius of 80.
    dimension.moveGripPointsAt(0, turned(80, 22))
    expect(at(dimension.attrs.arcPoint)).toEqual(at(turned(80, 20)))
    expect(arcs().map(({ attrs }) => Math.round(attrs.radius))).toEqual([80, 80])
    // With this fit setting the text moves alone and the arc point stays.
    const alone = angular(turned(50, 20), {}, { fit: { dimtmove: 1 } })
    alone.moveGripPointsAt(0, turned(80, 10))
    expect(alone.attrs).toMatchObject({ arcPoint: turned(50, 20), defaultTextPt: false })
    // Dragging the arc drops the text's own place, so it returns to the middle of the angle,
    // 22.5°, at the new radius.
    alone.moveGripPointsAt(1, turned(60, 30))
    expect(at(geoOf(alone).getTextPt())).toEqual(at(turned(60, 22.5)))
  })

  test('beside the arc it stands at the end of a longer one', () => {
    const dimension = angular(
      turned(50, 20),
      { textPt: turned(50, 90), extArcOn: true },
      { text: { vertical: 'middle' } },
    )
    // One arc starts at the first leg and measures the angle; the other starts at the second leg,
    // 45°, and leads on towards the text at 90°.
    const ends = dimension.entities().flatMap(({ typeName, attrs }) => (typeName === 'arc' ? [at(attrs.start)] : []))
    expect(ends).toEqual([at(turned(50, 0)), at(turned(50, 45))])
  })
})
