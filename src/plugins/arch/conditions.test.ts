/*
 * Builds one house with pillars, rooms, a suite and a floor under a given condition, and reads
 * back wall faces, room areas and label positions. The matrix place carries the house into the
 * drawing, and its inverse brings the findings back, so every condition is compared in the house's
 * own millimetres. The test first pins the plain house to known numbers and then expects the same
 * of the other one; without those numbers two equally wrong plans would pass.
 */
import { expect, test } from 'vitest'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { UnitsEnum } from '#common/numbers/linearUnits.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import { turning } from '#database/entities/base/motions.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import rooms from './commands/spaces/feature.ts'
import pillars from './objects/pillar/feature.ts'
import spaces from './objects/spaces/feature.ts'
import walls from './objects/wall/feature.ts'
import shared from './shared/feature.ts'

/** The same house under another condition gives the same plan, seen in its own frame. */

const features = [core, line, arc, hatch, block, multiText, shared, walls, pillars, spaces, rooms]
const p = (x: number, y: number): Point => ({ x, y })

interface Condition {
  /** Of the user's axes, in degrees. */
  turn?: number
  /**
   * Where the house's origin lands, in drawing units: (3e8, 4e8) is 5e8 mm from zero, which makes
   * 500 km.
   */
  at?: Point
  /** Drawing units in a millimetre. */
  unit?: number
  insertUnits?: UnitsEnum
}

/** What is written in the house and where, and the lines of its walls. */
async function plan({ turn = 0, at = p(0, 0), unit = 1, insertUnits }: Condition = {}) {
  const editor = new FakeEditor(features, { systemVariable: { insertUnits } })
  const { drawing, drawingView: view } = editor
  drawing.fontStore = tinyFonts()
  // Grows with the unit, so that whatever is sized by it keeps its proportion to the house: 100 in
  // millimetres, 0.1 in metres.
  editor.systemSetting.globalScale = 100 * unit
  // The matrix and currentAngle take radians, while currentRotate and the pillars take degrees.
  const angle = (turn * Math.PI) / 180
  Object.assign(view.coordinate, { currentAngle: angle, currentRotate: turn })
  // The house is scaled and turned about its own origin before it is moved, so the shift is
  // neither scaled nor turned.
  const place = new Matrix().scale(unit).prepend(turning(angle)).translate(at.x, at.y)
  const own = place.clone().inverse()
  const to = (x: number, y: number) => transform(p(x, y), place)

  const add = (typeName: string, attrs: object) =>
    commitChanges({ drawing, view }, 'draw', [], (transaction) => transaction.newEntity(typeName, attrs))
  const wall = (x1: number, y1: number, x2: number, y2: number) =>
    add('wall', {
      customedProps: { start: to(x1, y1), end: to(x2, y2), leftWidth: 100 * unit, rightWidth: 100 * unit },
    })
  const pillar = (x: number, y: number) =>
    add('pillar', { position: to(x, y), horizontalSpace: 400 * unit, verticalSpace: 400 * unit, rotate: turn })

  for (const [x1, y1, x2, y2] of [
    [0, 0, 9000, 0],
    [9000, 0, 9000, 6000],
    [9000, 6000, 0, 6000],
    [0, 6000, 0, 0],
  ])
    await wall(x1, y1, x2, y2)
  // The pillar covers y from 1800 to 2200. The left face of the wall through it, at x = 4900, thus
  // resumes at 2200 and runs to 2900, the near face of the cross wall at 3000.
  await pillar(5000, 2000)
  // Its side lies on the axis of the wall that comes through it.
  await pillar(3200, 5000)
  await wall(5000, 0, 5000, 6000)
  await wall(3000, 6000, 3000, 3000)
  await wall(3000, 3000, 5000, 3000)

  // One point inside each room; their order is also the order of the areas expected below.
  for (const [x, y] of [
    [1500, 1500],
    [4200, 4500],
    [7000, 3000],
  ]) {
    const { x: u, y: v } = to(x, y)
    await editor.triggerCmd('createRoom')
    editor.click(u, v)
    editor.cancelCmd()
    await editor.settled()
  }
  for (const command of ['createSuite', 'createFloor']) {
    drawing.selectSet.reset()
    // Suite and floor are both made from the rooms, so the selection is emptied and filled anew
    // for each command.
    drawing.selectSet.addEntities(drawing.getModelsByTypeName('room') as DbEntity[])
    await editor.triggerCmd(command)
    editor.key('Enter')
    editor.cancelCmd()
    await editor.settled()
  }

  const seen = (point: Point) => {
    const { x, y } = transform(point, own)
    // Adding 0 turns a rounded -0 into 0, which toEqual would otherwise tell apart.
    return [x, y].map((value) => Math.round(value) + 0)
  }
  const partsOf = (type: string) =>
    (drawing.getModelsByTypeName(type) as (DbEntity & { entities(): DbEntity[] })[]).map((one) => one.entities())
  const texts = (type: string) =>
    partsOf(type).flatMap((parts) => parts.filter(({ typeName }) => typeName === 'multiText').map(({ attrs }) => attrs))
  // Ends within a face and the faces themselves are sorted, so neither drawing direction nor order
  // counts. Label angles are given relative to the turn.
  return {
    faces: partsOf('wall')
      .flat()
      .filter(({ typeName }) => typeName === 'line')
      .map(({ attrs: { x1, y1, x2, y2 } }) => [seen(p(x1, y1)), seen(p(x2, y2))].sort().join(' '))
      .sort(),
    areas: texts('room').map(({ delta }) => JSON.parse(delta)[0].insert),
    names: [...texts('suite'), ...texts('floor')].map(({ position, rotate }) => [...seen(position), rotate - turn]),
  }
}

test.each<[string, Condition]>([
  ['turned by 30°', { turn: 30 }],
  ['turned by 90°', { turn: 90 }],
  ['500 km away', { at: p(3e8, 4e8) }],
  ['4000 km away and turned', { at: p(4e9, 1e9), turn: 200 }],
  ['drawn in metres', { unit: 1e-3, insertUnits: UnitsEnum.Meters }],
  ['drawn in inches', { unit: 1 / 25.4, insertUnits: UnitsEnum.Inches }],
])('a house %s', async (_, condition) => {
  const [usual, other] = [await plan(), await plan(condition)]
  // The two pillars end the walls that were drawn through them.
  expect(usual.faces).toContain('4900,2200 4900,2900')
  // This pillar covers x from 3000 to 3400 and y from 4800 to 5200, so the face at 3100 starts at
  // 5200 and ends at the top wall's inner face, 5900.
  expect(usual.faces).toContain('3100,5200 3100,5900')
  // The right room measures 3.8 by 5.8 m, or 22.04 m², less the 0.1 by 0.4 m of pillar that juts
  // in: 22.00.
  expect(usual.areas.map((text: string) => text.split('\n')[1])).toEqual(['21.80m²', '4.92m²', '22.00m²'])
  expect(other).toEqual(usual)
})
