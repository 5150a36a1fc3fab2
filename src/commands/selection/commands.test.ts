/*
 * Tries selecting by command, by area and through the quick selection's dialog in a fake editor.
 * Before each test it gets three level lines, from x = 0 to 50 at y = 100, 200 and 300, which the
 * clicks and expected counts rely on. `AreaCmd` exists for the tests alone: it runs the area jig
 * and leaves the result in `area`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import lineClass from '#database/entities/line/feature.ts'
import textClass from '#database/entities/multiText/feature.ts'
import tableClass from '#database/entities/table/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { type BoxSelectData, BoxSelectJig } from './boxSelectJig.ts'
import selection from './feature.ts'

let editor: FakeEditor
let area: BoxSelectData | undefined

class AreaCmd extends BaseCmd<BoxSelectData> {
  override initJig = (attrs: this['attrs']) => new BoxSelectJig(attrs)
  override onEnd(data?: BoxSelectData) {
    area = data
  }
}

beforeEach(() => {
  area = undefined
  editor = new FakeEditor([lineClass, tableClass, textClass, selection, { commands: [{ name: 'area', cmd: AreaCmd }] }])
  for (const y of [100, 200, 300]) editor.store(ObjectNameEnum.Line, y, { x1: 0, y1: y, x2: 50, y2: y })
})

test('selects everything that can be selected, and says how much', () => {
  // One of the three lines is hidden, so two remain to be selected.
  editor.drawing.entities()[1].setCustomDisplay(false)
  editor.triggerCmd('selectAll')
  expect(editor.drawing.selectSet.getSelectNum()).toBe(2)
})

test('two clicks give a window, a drag after holding still a lasso', () => {
  editor.triggerCmd('area')
  editor.click(10, 10)
  editor.click(200, 150)
  // Drawn from left to right, so it encloses. The corner of `rect` has the smaller x and the
  // larger y: 200 - 10 = 190 wide, 150 - 10 = 140 high.
  expect(area).toMatchObject({ isRectSelect: true, mode: 'enclose', rect: { x: 10, y: 150, width: 190, height: 140 } })

  editor.triggerCmd('area')
  const held = { buttons: 1 }
  editor.press(300, 10, held)
  // A move on the spot with the button held turns the window into a lasso; after a real movement
  // it would be too late.
  editor.move(300, 10, held)
  for (const [x, y] of [
    [200, 10],
    [200, 100],
    [400, 100],
  ])
    editor.move(x, y, held)
  editor.release(410, 100)
  // The first stroke went to the left, so touched lines count.
  expect(area).toMatchObject({ isRectSelect: false, mode: 'intersect', selectEnt: [] })
  // The release adds the fifth point, at 410. The lines end at x = 50, far from the lasso, hence
  // the empty `selectEnt`.
  expect(area?.polygon.map((p) => p.x)).toEqual([300, 200, 200, 400, 410])
  expect(editor.activeCmd).toBeUndefined()
})

test('the quick selection ignores the "cancel" of its dialog while objects are being picked', () => {
  const showModal = vi.fn()
  editor.externalUI = [{ cmd: 'quickSelect', externalUI: { showModal } }]
  editor.triggerCmd('quickSelect')
  // Looked up anew at each use, because the dialog gets a callback whenever it is shown.
  const answer = () => showModal.mock.lastCall?.[1]
  answer()('select', 'apply')
  // This cancel comes from the dialog closing for the pick, so the command must go on.
  answer()(undefined, 'cancel')
  expect(editor.activeCmd).toBeDefined()
  // The middle of the second line, whose id the reopened dialog then receives.
  editor.click(25, 200)
  editor.key('Enter')
  const [{ entityIds }] = showModal.mock.lastCall ?? []
  expect(entityIds).toEqual([editor.drawing.entities()[1].selId])
  answer()(3, 'confirm')
  expect(editor.activeCmd).toBeUndefined()
})

test('without its dialog the quick selection ends with what was picked', () => {
  editor.triggerCmd('quickSelect')
  editor.click(25, 200)
  editor.key('Enter')
  expect([editor.activeCmd, editor.drawing.selectSet.getSelectNum()]).toEqual([undefined, 1])
})
