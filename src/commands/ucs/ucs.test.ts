/*
 * Checks the coordinate service directly, without the command: converting points, keeping the
 * unnamed system in a viewport, committing and undoing a switch, and the transform of the icon.
 * Each test gets a new editor and a new service. Most cases put the same turned system in use and
 * then read back points, attributes or the names of the recorded batches. Commits finish later, so
 * `settled` is awaited before batches are counted or undone.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { buildId } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import core from '#database/core/feature.ts'
import { enterTable } from '#database/core/tables/tables.ts'
import { DbUCS } from '#database/core/tables/ucs.ts'
import viewport from '#database/entities/viewport/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { Coordinate } from './coordinate.ts'

let editor: FakeEditor
let coordinate: Coordinate
/** Turned a quarter to the left about (10, 0). */
const turned = { origin: { x: 10, y: 0 }, xDir: { x: 0, y: 1 }, yDir: { x: -1, y: 0 } }

beforeEach(() => {
  editor = new FakeEditor([core, viewport])
  coordinate = new Coordinate(editor.drawingView)
  // The view has to hold the very instance under test, so that code going through the view meets
  // the same state.
  Object.assign(editor.drawingView, { coordinate })
})

/**
 * Entered in its table directly, without a transaction, so that the batches counted later come
 * from switches alone.
 */
const named = (name: string) => {
  const { drawing } = editor
  const id = buildId(TypeEnum.ucs as number, drawing.id as string, 1)
  const ucs = drawing.createObject<DbUCS>(ObjectNameEnum.Ucs, { ...turned, id, name })
  enterTable(drawing, ucs)
  return ucs
}
/**
 * A new object at each call. `switchTo` compares by identity, so two of these count as different
 * systems although their axes agree.
 */
const unnamed = () => new DbUCS({ ...turned }, editor.drawing)
const stored = () => editor.drawing.viewports[0]?.attrs.ucs

test.each([
  { of: 'numbers', point: { x: 10, y: 5 }, ucs: { x: 5, y: 0 } },
  { of: 'texts for display, rounded', point: { x: '10', y: '5.4' }, ucs: { x: '5', y: '0' } },
])('points of a turned system: $of', ({ point, ucs }) => {
  // With no system in use the very same object comes back, hence `toBe`.
  expect(coordinate.applyToPoint(point as Point, 'UCS')).toBe(point)
  coordinate.switchTo(unnamed(), false)
  // From the origin (10, 0) the point (10, 5) lies at (0, 5). Along the x direction (0, 1) that is
  // 5, along the y direction (-1, 0) it is 0.
  expect(coordinate.applyToPoint(point as Point, 'UCS')).toEqual(ucs)
  expect(coordinate.applyToPoint({ x: 5, y: 0 }, 'WCS')).toEqual({ x: 10, y: 5 })
  expect(coordinate.currentRotate).toBe(90)
})

test('paper is level, whatever the axes of the model are', () => {
  coordinate.switchTo(unnamed(), false)
  // A layout without an active viewport makes `ucsHere` undefined, although `currentUCS` is still
  // set.
  vi.spyOn(editor.drawing, 'activeLayout', 'get').mockReturnValue({} as never)
  expect([coordinate.currentRotate, coordinate.getWCSPoint({ x: 5, y: 0 })]).toEqual([0, { x: 5, y: 0 }])
})

test('the unnamed system lives in the viewport, which is made for it, until a named one takes its place', async () => {
  const site = named('site')
  expect(coordinate.readUCSs()).toEqual([site])
  coordinate.switchTo(unnamed())
  expect(editor.drawing.viewports[0].attrs).toMatchObject({ name: '*Active', lensLength: 50, ucs: turned })
  expect(coordinate.readUCSs()).toEqual([site, coordinate.currentUCS])
  coordinate.switchTo(site)
  // Leaving the unnamed system writes the empty record back. Its axes are those of the world, so
  // `readUCSs` no longer offers it.
  expect(stored()).toEqual(coordinate.emptyUnnamedUCS)
  expect([coordinate.readUCSs(), site.attrs.isCurrent]).toEqual([[site], true])
  await editor.settled()
  expect(editor.batches).toEqual(['switchToCS', 'switchToCS'])
  // The second switch used the same viewport again, and that viewport does not count among the
  // drawing's entities.
  expect([editor.drawing.viewports.length, editor.drawing.entities()]).toEqual([1, []])
  // The system is already in use, so nothing is committed and the count stays at two.
  coordinate.switchTo(site)
  await editor.settled()
  expect(editor.batches).toHaveLength(2)
})

test('a drawing opens in the system that was in use, and an undone switch leads back', async () => {
  coordinate.switchTo(unnamed())
  await editor.settled()
  // A second service on the same view knows nothing of the switch and has to find it in the
  // viewport's record.
  const next = new Coordinate(editor.drawingView)
  next.readCurrent()
  expect(next.currentAngle).toBe(Math.PI / 2)
  await editor.undo()
  expect(coordinate.currentUCS).toBeUndefined()
})

test.each([
  { of: 'right-handed', yDir: turned.yDir, scale: 1 },
  { of: 'mirrored', yDir: { x: 1, y: 0 }, scale: -1 },
])('the icon of a $of system', ({ yDir, scale }) => {
  // The cross product of (0, 1) and (-1, 0) is 1, which keeps the scale; with (1, 0) it is -1,
  // which flips the icon.
  coordinate.switchTo(new DbUCS({ ...turned, yDir }, editor.drawing), false)
  expect(editor.drawingView.coordinateSystemTransform).toEqual({
    translate: { x: 10, y: 0 },
    rotate: Math.PI / 2,
    scale: { x: 1, y: scale },
  })
})
