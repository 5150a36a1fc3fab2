import { beforeEach, describe, expect, test } from 'vitest'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import arrow from '../../objects/stairs/arrow/feature.ts'
import { defaultDoubleRun, type DoubleRunProps } from '../../objects/stairs/doubleRun/geoDoubleRunStair.ts'
import doubleRun from '../../objects/stairs/doubleRun/feature.ts'
import multiRun from '../../objects/stairs/multiRun/feature.ts'
import handrail from '../../objects/stairs/handrail/feature.ts'
import type { LineStairProps } from '../../objects/stairs/straight/geoLineStair.ts'
import straight from '../../objects/stairs/straight/feature.ts'
import shared from '../../shared/feature.ts'
import { defaultParams } from '#common/paramFields.ts'
import { linkDoubleRun } from './doubleRun/doubleRunParams.ts'
import stairs from './feature.ts'
import { lineStairFields, linkLineStair, wholeLength } from './straight/lineStairParams.ts'

describe('linked values', () => {
  const flight = defaultParams<LineStairProps>(lineStairFields)

  test('steps of a straight stair share its height, however often it is typed', () => {
    const next = linkLineStair(flight, 'stepHeight', 160) as LineStairProps
    expect(next).toMatchObject({ stepNum: 19, stepHeight: 3000 / 19 })
    expect([wholeLength(flight), wholeLength(next)]).toEqual([5130, 4860])
    const typed = (props: LineStairProps) => linkLineStair(props, 'height', 2050) as LineStairProps
    const once = typed({ ...flight, stepHeight: 137 })
    expect([once.stepNum, typed(once).stepNum]).toEqual([15, 15])
  })

  test.each([
    ['stepSum', 21, { oneRunStepNum: 10, twoRunStepNum: 11, stepHeight: 3000 / 21 }],
    ['benchWidth', 1300, { benchWidth: 1300, wellWidth: 0 }],
    ['oneRunStepNum', 12, { oneRunStepNum: 12, twoRunStepNum: 8, stepSum: 20 }],
    ['numberOfCuttingSteps', 5, { leftCutRatio: -0.3, rightCutRatio: 0.3 }],
  ])('a double-run stair with %s = %d', (field, value, expected) => {
    const next = linkDoubleRun(defaultDoubleRun, field, value) as DoubleRunProps
    for (const [key, number] of Object.entries(expected)) expect(next[key as 'stepSum']).toBeCloseTo(number)
  })

  test('what makes no stair is refused', () => {
    const refused = [
      linkDoubleRun(defaultDoubleRun, 'benchWidth', 1301),
      linkDoubleRun(defaultDoubleRun, 'stepSum', 3),
      linkDoubleRun(defaultDoubleRun, 'oneRunStepNum', 19),
      linkLineStair(flight, 'stepHeight', 1600),
      linkLineStair(flight, 'stepHeight', 0.1),
    ]
    expect(refused.map((answer) => 'refused' in answer)).toEqual(Array(5).fill(true))
  })
})

let editor: FakeEditor
beforeEach(() => {
  for (const key of ['lineStairParam', 'DoubleRunStairDrawParamsJson']) lastUsed.set(key, {})
  editor = new FakeEditor([...dimensionFeatures, shared, straight, doubleRun, multiRun, handrail, arrow, stairs])
  editor.drawing.fontStore = tinyFonts()
})
const places = () =>
  editor.drawing.entities().map(({ attrs }) => {
    const { position, rotate } = attrs
    return [position.x, position.y, rotate].map((value) => Math.round(value) + 0)
  })

test('a stair stays where the keys have turned and mirrored it, and the next one is unturned', async () => {
  await editor.triggerCmd('lineStair')
  editor.move(100, 100)
  for (const key of ['A', 'S']) editor.inputViewController.type(key)
  editor.click(500, 100)
  editor.click(500, 100)
  editor.click(900, 100)
  // Turned it lies to the left of the pointer, 1200 high; mirrored it begins at the far corner and climbs to the right.
  expect(places()).toEqual([
    [500, 1300, 270],
    [900, 100, 0],
  ])
  await editor.undo()
  expect(places()).toHaveLength(1)
  editor.key('Escape')
  expect(editor.activeCmd).toBeUndefined()
  expect(places()).toHaveLength(1)
})

test('an angle and another base point are asked for in between, in turned axes too', async () => {
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
  await editor.triggerCmd('lineStair')
  editor.move(100, 100)
  editor.inputViewController.type('T')
  editor.click(200, 100)
  editor.inputViewController.type('R')
  editor.type('90')
  editor.click(600, 100)
  // Held 100 beside its corner, and turned by a quarter about it.
  expect(places()).toEqual([[600, 0, 180]])
})

test('a double-run stair brings its text style; an edit changes what the panel has changed and nothing else', async () => {
  await editor.triggerCmd('doubleRunStair')
  editor.click(0, 5000)
  editor.key('Escape')
  const [stair] = editor.drawing.entities()
  const style = editor.drawing.textStyles.find(({ selId }) => selId === stair.attrs.customedProps.textStyleId)
  expect(style?.attrs.name).toBe('_VCH_DIM')
  stair.updateAttrs((draft) => void (draft.customedProps.ownWord = 'kept'))

  let answer: (data: unknown, type: string) => void = () => {}
  let shown: Record<string, unknown> = {}
  const externalUI = {
    showModal(inputs: any, callback: typeof answer) {
      shown = inputs.params
      answer = callback
      return {}
    },
  }
  editor.externalUI = [{ cmd: 'updateDoubleRunStair', externalUI }] as never
  await editor.triggerCmd('updateDoubleRunStair', { entity: stair })
  answer({ ...shown, handrailWidth: 80 }, 'apply')
  answer(undefined, 'closed')
  expect(stair.attrs.customedProps).toMatchObject({ ownWord: 'kept', handrailWidth: 80, stepSum: 20 })
  await editor.undo()
  expect(stair.attrs.customedProps.handrailWidth).toBe(60)
})

test('a stair round a corner takes whole steps, and ends when all have their place', async () => {
  await editor.triggerCmd('multiRunStair')
  editor.click(0, 0)
  // 1100 are four treads of 270; the landing goes round the outer corner.
  editor.click(0, 1100)
  editor.click(0, 2300)
  editor.inputViewController.type('L')
  editor.click(1200, 2300)
  editor.click(90_000, 2300)
  const [{ attrs }] = editor.drawing.entities()
  const { drawData } = attrs.customedProps
  expect(drawData.map(({ point, isStairOrPlatFormTags: isRun }: any) => [point.x, point.y, isRun].map(Number))).toEqual(
    [
      [0, 0, 1],
      [0, 1080.1, 0],
      [0, 2300, 0],
      [1200, 2300, 1],
      // 15 of 20 steps are left.
      [1200 + 14 * 270 + 0.1, 2300, 1],
    ],
  )
})
