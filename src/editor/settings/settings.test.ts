/*
 * Checks the working settings of an editor on a real drawing with an in-memory text store, so that
 * merging, storing, announcing and redrawing are seen together. Each call of open() makes a new
 * setting, and two calls that share a storage act as two sessions: what the first writes, the
 * second reads back. Tests about values held by the drawing call mount first, because until then
 * the basic settings come from defaults alone.
 */
import { expect, test, vi } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import { EventManager } from '#common/events.ts'
import { memoryTextStorage } from '#common/page/storage.ts'
import { DbDrawing, type DrawingAttrs } from '#database/core/drawing/drawing.ts'
import { SettingType } from './defaults.ts'
import { checkEntityStyleChanged, type StoredSetting, SystemSetting } from './systemSetting.ts'

function open(attrs: DrawingAttrs = {}, storage = memoryTextStorage()) {
  const classes = createObjectClassManager() as never
  const drawing = new DbDrawing({ id: `3:${'a'.repeat(32)}`, ...attrs }, null, { classes })
  const told = vi.fn<(change: { setting: StoredSetting; settingType?: SettingType }) => void>()
  const events = { systemSettingChanged: new EventManager<[{ setting: StoredSetting; settingType?: SettingType }]>() }
  events.systemSettingChanged.addEventListener(told)
  return { setting: new SystemSetting({ drawing, events }, {}, storage), drawing, told, storage }
}

test('a partial change keeps the rest, replaces lists and outlives the page', () => {
  const { setting, storage, told } = open()
  // Records are merged field by field, so giving only x leaves y at 10, while the list of snap
  // options takes the place of the default one.
  setting.updateSnapSetting({ objectSnap: { snapOptions: ['end'] }, grid: { gridSpace: { x: 5 } } })
  expect(told).toHaveBeenCalledTimes(1)
  const next = open({}, storage).setting
  // The constructor does not read the storage, so without this call the defaults would be
  // compared.
  next.asyncLocalStorage()
  expect(next.snapSetting.objectSnap).toEqual({ isActive: true, snapOptions: ['end'] })
  expect(next.snapSetting.grid.gridSpace).toEqual({ x: 5, y: 10 })
  expect(next.snapSetting.grid.majorLine).toEqual(setting.snapSetting.grid.majorLine)
})

test('a given record is taken over in silence', () => {
  const { setting, told } = open()
  setting.updateLocalStorage({ nomoreTip: true })
  expect(setting.nomoreTip).toBe(true)
  expect(told).not.toHaveBeenCalled()
})

test('what belongs to a drawing comes from the drawing, its ratio included', () => {
  const { setting, drawing, storage } = open({ systemVariable: { ltscale: 50, drawingRatio: 20 } })
  setting.mount(drawing)
  expect(setting.basicSystemSetting.regular.ltscale).toBe(50)
  expect(setting.globalScale).toBe(20)
  // This writes a ratio of 20 into the shared storage. Reading skips that group, so the second
  // drawing ends at 1 and does not inherit the 20.
  setting.updateLocalStorage()
  const other = open({}, storage)
  other.setting.mount(other.drawing)
  expect(other.setting.globalScale).toBe(1)
  expect(other.drawing.systemVariable.drawingRatio).toBe(1)
})

test('showing line weights draws the drawing again, an ordinary setting does not', async () => {
  const { setting, drawing, told } = open()
  setting.mount(drawing)
  const redrawn = vi.fn()
  drawing.events.onRerenderEntity.addEventListener(redrawn)
  // mount has made the settings and the drawing's variables equal, and the cursor size is not
  // among the values compared for a redraw.
  await setting.updateBasicSystemSetting({ regular: { cursorSize: 20 } })
  expect(redrawn).not.toHaveBeenCalled()
  // The promise is dropped here. The checks below can follow at once because the update has no
  // await inside and runs to its end synchronously.
  setting.switchActive(SettingType.lineWeightDisplay, false)
  expect(drawing.systemVariable.lwdisplay).toBe(false)
  expect(redrawn).toHaveBeenCalledTimes(1)
  expect(told).toHaveBeenLastCalledWith(expect.objectContaining({ settingType: 'LineWeightDisplay' }))
})

test('ortho and polar tracking exclude each other', () => {
  const { setting } = open()
  setting.switchActive(SettingType.polar)
  // Turning ortho on also sets polar to its present state and not true, which is false whatever it
  // was.
  setting.switchActive(SettingType.ortho)
  expect([setting.snapSetting.polar.isActive, setting.snapSetting.ortho.isActive]).toEqual([false, true])
})

test('a changed line type scale wins over changed line weights', () => {
  const variables = { ltscale: 1, lwdisplay: false, lineWeightScale: 1 }
  // Both values differ here, but the line type scale is compared first.
  expect(checkEntityStyleChanged({ regular: { ...variables, ltscale: 2, lwdisplay: true } }, variables)).toBe(
    'lineType',
  )
  expect(checkEntityStyleChanged({ regular: { ...variables, lwdisplay: true } }, variables)).toBe('lineWeight')
  expect(checkEntityStyleChanged({ regular: variables }, variables)).toBeNull()
})

test('settings of another browser keep what belongs to the drawing, and what does not fit', () => {
  const { setting, drawing, told } = open({ systemVariable: { ltscale: 7 } as never })
  setting.mount(drawing)
  // The 2 for ltscale is first taken in and then overwritten by the kept 7. The text 'yes' and the
  // number 3 are passed over, since a boolean and a record stand in their places.
  setting.takeUserSettings({
    basicSystemSetting: { regular: { ltscale: 2, fillMode: false, cursorSize: 30, commandBar: 'yes', arch: false } },
    snapSetting: { grid: { gridSpace: { x: 25 } }, polar: 3 },
    globalScale: 50,
  })
  expect(setting.basicSystemSetting.regular).toMatchObject({
    ltscale: 7,
    fillMode: true,
    cursorSize: 30,
    commandBar: true,
    arch: false,
  })
  expect(setting.snapSetting.grid.gridSpace).toEqual({ x: 25, y: 10 })
  expect(setting.snapSetting.polar.deltaAngle.default).toBe(90)
  expect(setting.globalScale).not.toBe(50)
  expect(drawing.systemVariable.ltscale).toBe(7)
  // mount announces nothing, so the one call comes from taking the settings.
  expect(told).toHaveBeenCalledTimes(1)
  expect(setting.getUserSettings().basicSystemSetting?.regular).not.toHaveProperty('ltscale')
})
