/*
 * Runs the stair commands on a fake editor and checks what they leave in the drawing. The first
 * group calls the linking functions directly, without an editor: a typed value goes in, and linked
 * props or a refusal come out. The later tests trigger a command, feed it clicks and keys, and
 * then read positions, layers or props from the entities. The values remembered in `lastUsed`
 * outlive a single test, so they are emptied or set before a command starts. The sections at the
 * end check both the computed lines of railings and the entities that are drawn.
 */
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
import { defaultParams } from '#common/program/paramFields.ts'
import { doubleRunFields, linkDoubleRun } from './doubleRun/doubleRunParams.ts'
import stairs from './feature.ts'
import { topOf } from '../../objects/stairs/section/profile.ts'
import type { DbSectionStaircase } from '../../objects/stairs/section/sectionStaircase.ts'
import { RailingUtil } from '../../objects/stairs/section/railings.ts'
import { flightsOf, linkSection, sectionFields, type SectionParams } from './section/sectionParams.ts'
import section from '../../objects/stairs/section/feature.ts'
import { lineStairFields, linkLineStair, wholeLength } from './straight/lineStairParams.ts'

describe('linked values', () => {
  const flight = defaultParams<LineStairProps>(lineStairFields)

  test('steps of a straight stair share its height, however often it is typed', () => {
    // 3000 / 160 is 18.75, which becomes 19 whole steps, and the height of a step is then
    // recomputed as 3000 / 19. The plan shortens by one tread: 19 × 270 = 5130 before and 18 × 270
    // = 4860 after.
    const next = linkLineStair(flight, 'stepHeight', 160) as LineStairProps
    expect(next).toMatchObject({ stepNum: 19, stepHeight: 3000 / 19 })
    expect([wholeLength(flight), wholeLength(next)]).toEqual([5130, 4860])
    const typed = (props: LineStairProps) => linkLineStair(props, 'height', 2050) as LineStairProps
    // 2050 / 137 gives 15 steps and a new step height of 2050 / 15. Typing the same height again
    // divides by that fraction, and a rounding error there must not yield a sixteenth step.
    const once = typed({ ...flight, stepHeight: 137 })
    expect([once.stepNum, typed(once).stepNum]).toEqual([15, 15])
  })

  // Each row types one value into the default stair and lists the props that must follow. The
  // total of 20 steps stays when one run changes, so 12 steps in the first leave 8 for the second,
  // while an odd total of 21 gives the second run the extra step.
  test.each([
    ['stepSum', 21, { oneRunStepNum: 10, twoRunStepNum: 11, stepHeight: 3000 / 21 }],
    ['benchWidth', 1300, { benchWidth: 1300, wellWidth: 0 }],
    ['oneRunStepNum', 12, { oneRunStepNum: 12, twoRunStepNum: 8, stepSum: 20 }],
    ['numberOfCuttingSteps', 5, { leftCutRatio: -0.3, rightCutRatio: 0.3 }],
    // Its panel asks for no sides of the landing.
    ['platformWidth', 1800, { leftPlatformWidth: 1800, rightPlatformWidth: 1800 }],
  ])('a double-run stair with %s = %d', (field, value, expected) => {
    const next = linkDoubleRun(defaultParams<DoubleRunProps>(doubleRunFields), field, value) as DoubleRunProps
    // Fractions such as 3000 / 21 are compared with a tolerance, and props that a row does not
    // list are not checked.
    for (const [key, number] of Object.entries(expected)) expect(next[key as 'stepSum']).toBeCloseTo(number)
  })

  test('what makes no stair is refused', () => {
    // The values lie just past a limit or far beyond it. A bench of 1300 already leaves a well of
    // 0, so 1301 has no room, and 19 of 20 steps in one run leave a single step for the other. A
    // step height of 1600 gives 3000 / 1600, fewer than two steps, and 0.1 would give 30000.
    const refused = [
      linkDoubleRun(defaultDoubleRun, 'benchWidth', 1301),
      linkDoubleRun(defaultDoubleRun, 'stepSum', 3),
      linkDoubleRun(defaultDoubleRun, 'oneRunStepNum', 19),
      linkLineStair(flight, 'stepHeight', 1600),
      linkLineStair(flight, 'stepHeight', 0.1),
    ]
    // A refusal is told from linked props by its `refused` key, so all five answers must carry it.
    expect(refused.map((answer) => 'refused' in answer)).toEqual(Array(5).fill(true))
  })
})

let editor: FakeEditor
beforeEach(() => {
  // Commands start from the values used last, which are shared by all tests of this module.
  // Emptying them lets the next test begin with the defaults, whatever was placed before.
  for (const key of ['lineStairParam', 'DoubleRunStairDrawParamsJson']) lastUsed.set(key, {})
  editor = new FakeEditor([
    ...dimensionFeatures,
    shared,
    straight,
    doubleRun,
    multiRun,
    section,
    handrail,
    arrow,
    stairs,
  ])
  editor.drawing.fontStore = tinyFonts()
})
/**
 * Position and rotation of each entity as whole numbers. Adding 0 turns the -0 that `Math.round`
 * gives for small negative values into 0, because `toEqual` tells the two apart.
 */
const places = () =>
  editor.drawing.entities().map(({ attrs }) => {
    const { position, rotate } = attrs
    return [position.x, position.y, rotate].map((value) => Math.round(value) + 0)
  })

test('a stair stays where the keys have turned and mirrored it, and the next one is unturned', async () => {
  await editor.triggerCmd('lineStair')
  editor.move(100, 100)
  // The keys act on the stair that is still held, so they must come before the click that places
  // it.
  for (const key of ['A', 'S']) editor.inputViewController.type(key)
  editor.click(500, 100)
  // A second click on the same spot adds no stair: three clicks leave two entities.
  editor.click(500, 100)
  editor.click(900, 100)
  // Turned it lies to the left of the pointer, 1200 high; mirrored it begins at the far corner and climbs to the right.
  expect(places()).toEqual([
    [500, 1300, 270],
    [900, 100, 0],
  ])
  // Each stair is its own undo step, so one undo removes one of them while the command goes on.
  // Escape then ends the command and leaves the placed stair alone.
  await editor.undo()
  expect(places()).toHaveLength(1)
  editor.key('Escape')
  expect(editor.activeCmd).toBeUndefined()
  expect(places()).toHaveLength(1)
})

test('an angle and another base point are asked for in between, in turned axes too', async () => {
  // The same quarter turn is set twice because the coordinate system keeps it in radians and in
  // degrees.
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
  await editor.triggerCmd('lineStair')
  editor.move(100, 100)
  editor.inputViewController.type('T')
  // This click picks the new base point, 100 to the right of the corner held at 100, 100. The
  // corner therefore lies at -100, 0 from the pointer, and the typed quarter turn makes that 0,
  // -100. Placed at 600, 100 the corner comes to 600, 0, with a rotation of 90 from the axes plus
  // 90 typed.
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
  // A prop that no panel field knows. It must survive the edit, which would fail if the answer of
  // the panel replaced all props.
  stair.updateAttrs((draft) => void (draft.customedProps.ownWord = 'kept'))

  // The fake panel keeps the callback and the values it was opened with, so the test can answer in
  // place of a user.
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
  // All shown values come back, but just the handrail differs. Closing afterwards without data
  // must not take the applied change back.
  answer({ ...shown, handrailWidth: 80 }, 'apply')
  answer(undefined, 'closed')
  expect(stair.attrs.customedProps).toMatchObject({ ownWord: 'kept', handrailWidth: 80, stepSum: 20 })
  // The whole edit is one undo step, which brings back the former width of 60.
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
  // The pointer is far beyond the end, so the steps that are left decide the length. The first run
  // used five steps on its four treads, and the remaining 15 need 14 treads: 1200 + 14 × 270 =
  // 4980.
  editor.click(90_000, 2300)
  const [{ attrs }] = editor.drawing.entities()
  const { drawData } = attrs.customedProps
  // `Number` turns the flag into 1 where a run begins and 0 where a landing does, so each point
  // compares as plain numbers.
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

describe('stairs in section', () => {
  const params = { ...defaultParams<SectionParams>(sectionFields), railing: 'RAILING' as const }
  const ORIGIN = { x: 0, y: 0 }

  test('landings get what the steps leave of a typed length', () => {
    // The run takes 9 × 270 = 2430 of the 5000, and the remaining 2570 are halved into 1285 for
    // each landing. A length of 2969 would leave 539 for both, which is refused.
    const changed = linkSection(params, 'stairwayLength', 5000) as SectionParams
    expect([changed.leftPlatformWidth, changed.rightPlatformWidth]).toEqual([1285, 1285])
    expect(linkSection(params, 'stairwayLength', 2969)).toHaveProperty('refused')
    // A lower storey gets fewer steps: 2000 / 14 is rounded to 143, and thirteen treads of 186 fit
    // into the 2430 of the former run.
    expect(linkSection(params, 'stairwayHeight', 2000)).toMatchObject({
      stepCount: 14,
      stepHeight: 143,
      stepWidth: 186,
    })
  })

  test('posts and armrests come flight by flight from below, broken where a flight hides them', () => {
    const flights = flightsOf({ ...params, runCount: 3 }, ORIGIN, '')
    const [posts, arms] = [RailingUtil.getRailings(params, flights), RailingUtil.getArmrests(params, flights)]
    // Nine treads with two posts each make 18 lines. The middle flight has more because posts that
    // are partly hidden are split into pieces.
    expect(posts.map((own) => own.length > 18)).toEqual([false, true, false])
    expect(arms.map((own) => own.length)).toEqual([2, 2, 2])
    // The armrests of neighbours meet half a tread beyond the last riser.
    expect(arms[0][0][1]).toEqual({ x: 2430 + 135, y: expect.closeTo(1500 + 840 + 75) })
    // The second flight is seen: its highest posts end below the third one, and go on above it.
    const [foot, head] = posts[1][17]
    expect(head.y - foot.y).toBeLessThan(150)
    expect(RailingUtil.getRailings({ railing: 'NONE' }, flights)).toEqual([])

    // With an extension the second and third flights get two more lines each, while the first
    // keeps its two. Splitting must still return the armrests just as they are without an
    // extension.
    const reaching = { ...params, armrestExtensionDistance: 200 }
    const longer = RailingUtil.getArmrests(reaching, flights)
    const lines = [...posts.flat(), ...longer.flat()]
    const { armrests } = RailingUtil.splitRailingsAndArms(reaching, lines, posts, longer)
    expect([longer.map((own) => own.length), armrests]).toEqual([[2, 4, 4], arms.flat()])
  })

  test('all that belongs to a stair is one step', async () => {
    lastUsed.set('sectionStaircase', { hatchScale: 5 })
    await editor.triggerCmd('sectionStaircase')
    editor.click(500, 100)
    const entities = editor.drawing.entities()
    const on = (name: string) => entities.filter(({ layer }) => layer?.name === name).length
    // One flight is cut, and the landing above the other one: both have a hatch. Nine treads have two posts each.
    expect(['VCH_SECT_STAIR', 'VCH_ELEV_STAIR', 'VCH_SECT_FLOOR', 'VCH_SECT_SURFACE'].map(on)).toEqual([1, 1, 1, 2])
    // Two flights of nine treads with two posts each give 36 lines, and two armrests for each
    // flight give 4.
    expect(['VCH_ELEV_RAILING', 'VCH_ELEV_HANDRAIL'].map(on)).toEqual([36, 4])
    // Too dense a hatch would be black.
    expect(entities.filter(({ typeName }) => typeName === 'hatch').map(({ attrs }) => attrs.patternScale)).toEqual([
      50, 50,
    ])
    // Flights, floors, railings and hatches lie on different layers, yet a single undo must remove
    // them all.
    await editor.undo()
    expect(editor.drawing.entities()).toEqual([])
  })

  test('it stands upright along the axes of the user', async () => {
    Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
    // One flight without railing or hatch, held at its foot, so the clicked point can be compared
    // directly with the start of the flight.
    lastUsed.set('sectionStaircase', { runCount: 1, basePtType: 'BOTTOM_INNER', railing: 'NONE', hasHatch: false })
    await editor.triggerCmd('sectionStaircase')
    editor.click(500, 100)
    const [flight] = editor.drawing.entities() as DbSectionStaircase[]
    // Both points are in the flight's own coordinates and need `toDrawing` first. The quarter turn
    // takes the way from foot to top, 2430 along and 1500 up, to -1500, 2430 in the drawing.
    const [foot, top] = [flight.customedProps.position, topOf(flight.customedProps)].map((own) => flight.toDrawing(own))
    // Nine treads along the user's x axis, ten risers along his y axis.
    for (const [point, x, y] of [
      [foot, 500, 100],
      [top, 500 - 1500, 100 + 2430],
    ] as const)
      expect([point.x, point.y]).toEqual([expect.closeTo(x), expect.closeTo(y)])
  })
})
