/*
 * Checks how a spline is drawn and how it is turned into a polyline, with typed texts and clicks
 * on a fake editor. The drawing cases go through the keywords for method, knots, degree, closing
 * and undo, and compare the attributes of the first entity. The conversion is tried both with the
 * spline asked for and with it selected beforehand.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import lineClass from '#database/entities/line/feature.ts'
import pointClass from '#database/entities/point/feature.ts'
import polylineClass from '#database/entities/polyline/feature.ts'
import splineClass from '#database/entities/spline/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import spline from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  editor = new FakeEditor([lineClass, pointClass, polylineClass, splineClass, spline])
})

type Act = string | [number, number]

function draw(subType: string | undefined, acts: Act[]): void {
  editor.triggerCmd('drawSpline', subType ? { subType } : {})
  for (const act of acts) {
    if (typeof act === 'string') editor.type(act)
    else editor.click(...act)
  }
}
const drawn = () => editor.drawing.entities()[0]?.attrs

const [a, b, c, d] = [
  [100, 100],
  [200, 300],
  [300, 100],
  [400, 300],
] as [number, number][]
const points = (...list: number[][]) => list.map(([x, y]) => ({ x, y }))

// Unless a degree is typed, it is one less than the number of points here: 1 for two, 2 for three,
// 3 for four. The typed 99 is refused as a degree, and the 2 after it is taken. In the last case
// the second click on b adds nothing, and u takes back d, which leaves a, b and c.
test.each([
  {
    of: 'fit points',
    acts: [a, b, c, ''],
    expected: { type: 'fitPoint', degree: 2, fitPoints: points(a, b, c), controlPoints: [], closed: false },
  },
  {
    of: 'two points, which allow a straight line only',
    acts: [a, b, ''],
    expected: { degree: 1, fitPoints: points(a, b) },
  },
  {
    of: 'control points by keyword',
    acts: ['m', 'cv', a, b, c, d, ''],
    expected: { type: 'controlPoint', degree: 3, controlPoints: points(a, b, c, d), fitPoints: [] },
  },
  { of: 'control points and a degree', subType: 'cv', acts: ['d', '99', '2', a, b, c, d, ''], expected: { degree: 2 } },
  { of: 'other knots', acts: ['m', '', 'k', 's', a, b, c, ''], expected: { knotParameterization: 'SqrtChord' } },
  {
    of: 'points that are closed from the fourth on',
    acts: [a, b, c, 'c'],
    expected: { closed: true, fitPoints: points(a, b, c) },
  },
  {
    of: 'points of which one was taken back and one clicked twice',
    acts: [a, b, b, d, 'u', c, ''],
    expected: { fitPoints: points(a, b, c) },
  },
] as { of: string; subType?: string; acts: Act[]; expected: object }[])(
  'a spline by $of',
  async ({ subType, acts, expected }) => {
    draw(subType, acts)
    expect(drawn()).toMatchObject(expected)
    expect(editor.activeCmd).toBeUndefined()
    expect(editor.previews.size).toBe(0)
    await editor.settled()
    expect(editor.batches).toEqual(['DrawSplineCmd'])
  },
)

test('the curve follows the pointer; a single point makes none', () => {
  draw(undefined, [a, b])
  // The preview counts the pointer as a third fit point; cancelling keeps the two clicked ones and
  // drops that third.
  editor.move(...c)
  const [shown] = [...editor.previews].filter(({ typeName }) => typeName === ObjectNameEnum.Spline)
  expect(shown.attrs.fitPoints).toEqual(points(a, b, c))
  editor.cancelCmd()
  expect(drawn()).toMatchObject({ fitPoints: points(a, b) })
  draw(undefined, [a, ''])
  // Still the one spline from before: a single point has added nothing.
  expect(editor.drawing.entities()).toHaveLength(1)
  expect(editor.previews.size).toBe(0)
})

test('a spline becomes a polyline with its look; whatever else is selected stays', async () => {
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 0, x2: 900, y2: 0 })
  editor.store(ObjectNameEnum.Spline, 2, {
    type: 'fitPoint',
    degree: 3,
    fitPoints: points(a, b, c),
    color: '#ff0000',
  })
  // A function, because the drawing is read again after each conversion and after the undo.
  const types = () => editor.drawing.entities().map(({ typeName }) => typeName)
  const [first, last] = [a, c]

  // Only a line is selected: the spline is asked for.
  editor.click(500, 0)
  editor.triggerCmd('splineToPolyline')
  // The line is no spline, so this click is not accepted and the command goes on asking.
  editor.click(500, 0)
  expect(editor.activeCmd).toBeDefined()
  editor.click(...a)
  expect(types()).toEqual([ObjectNameEnum.Line, ObjectNameEnum.PolylinePlus])
  const { dataArray, color, closed } = editor.drawing.entities()[1].attrs
  expect([color, closed, dataArray[0].startPoint, dataArray.at(-1).endPoint]).toEqual([
    '#ff0000',
    false,
    ...points(first, last),
  ])
  await editor.settled()
  await editor.undo()
  expect(types()).toEqual([ObjectNameEnum.Line, ObjectNameEnum.Spline])

  // Selected before, with the line: no question.
  editor.drawing.selectSet.addEntities(editor.drawing.entities())
  // The line is passed over and the spline converted at once, without a click.
  editor.triggerCmd('splineToPolyline')
  expect(types()).toEqual([ObjectNameEnum.Line, ObjectNameEnum.PolylinePlus])
})
