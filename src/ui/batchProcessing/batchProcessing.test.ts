/*
 * Drives the batch command through a fake editor and a mocked panel, then checks separately who
 * gets the ribbon entry. In the first test the steps go in through the callback that the command
 * handed to its panel, while clicks and keys go to the drawing. Results are read back from two
 * places: the frames in the editor's previews and the last state sent to the panel's update. The
 * second test calls the ribbon function with plain objects and compares the region names of one
 * home tab.
 */
import { expect, test, vi } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import tableClass from '#database/entities/table/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import polygonClass from '#database/entities/polygon/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { RibbonTab } from '../bars/ribbon.ts'
import FilesBatchProcessingCmd from './filesBatchProcessingCmd.ts'
import { offerBatchProcessing } from './ribbonGroup.ts'
import { FilesBatchProcessingParamEventType as Step } from './steps.ts'

/**
 * Plays the part of the panel: showModal keeps the callback it receives, so the returned say sends
 * a step with 'apply', as a button in the panel would. Before showModal has run, say does nothing.
 */
function start() {
  const editor = new FakeEditor([
    tableClass,
    lineClass,
    polygonClass,
    { commands: [{ name: 'filesBatchProcessing', cmd: FilesBatchProcessingCmd }] },
  ])
  let say: (data: unknown, result: string) => void = () => {}
  const update = vi.fn()
  const showModal = (_attrs: object, changed: typeof say) => {
    say = changed
    return { update }
  }
  editor.externalUI = [{ cmd: 'filesBatchProcessing', externalUI: { showModal } }] as FakeEditor['externalUI']
  editor.triggerCmd('filesBatchProcessing')
  return { editor, update, say: (step: number) => say(step, 'apply') }
}

test('the panel says what is chosen next, and what was chosen stays marked until it closes', async () => {
  const { editor, update, say } = start()
  editor.store(ObjectNameEnum.Line, 1, { x1: 0, y1: 300, x2: 400, y2: 300 })
  editor.click(50, 50)
  // No step was asked for yet, so a click leaves no frame.
  expect(editor.previews.size).toBe(0)

  say(Step.SelectReplaceRegion)
  editor.click(100, 100)
  // This point shares its x with the first corner, so it cannot close the region, and Enter does
  // not either. The click at (160, 180) does.
  editor.click(100, 180)
  editor.key('Enter')
  editor.click(160, 180)
  expect(update.mock.lastCall?.[0]).toEqual({ asked: undefined, chosen: { [Step.SelectReplaceRegion]: '' } })
  const [frame] = editor.previews
  expect(frame.bbox()).toMatchObject({ minX: 100, minY: 100, maxX: 160, maxY: 180 })

  // A new choice that is given up leaves the old one.
  say(Step.SelectReplaceRegion)
  // The first corner and the move draw a temporary frame under the same preview key. Asking for
  // another step must bring back the frame from 100 to 160.
  editor.click(500, 500)
  editor.move(600, 600)
  say(Step.SelectTablesToDelete)
  expect([...editor.previews].map((one) => one.bbox())).toMatchObject([{ minX: 100, maxX: 160 }])
  // A line is no table.
  editor.click(200, 300)
  expect(update.mock.lastCall?.[0]).toMatchObject({ asked: Step.SelectTablesToDelete })

  say(Step.Close)
  // Lets promise callbacks that are already queued run before the end state is read.
  await Promise.resolve()
  expect([editor.activeCmd, editor.previews.size, editor.batches]).toEqual([undefined, 0, []])
})

test.each([
  ['the members of the organisation', 'Office', 'Office', ['Draw', 'menu.leftBar.batchProcessing']],
  ['those of another one', 'Other', 'Office', ['Draw']],
  ['people without one', undefined, 'Office', ['Draw']],
  ['anybody, while no organisation is set', undefined, undefined, ['Draw']],
])('the ribbon as it is for %s', (_who, name, batchProcessingOrganization, expected) => {
  const region = {
    regionName: 'Draw',
    isAdaptive: true,
    firstDisplayItems: { children: [] },
    otherHideItems: { children: [] },
  }
  const tabs: RibbonTab[] = [{ key: 'home', title: '', configData: [region] }]
  const app = { appSetting: { batchProcessingOrganization }, intl: { formatMessage: ({ id }: { id: string }) => id } }
  offerBatchProcessing(
    app as unknown as Parameters<typeof offerBatchProcessing>[0],
    { organization: { name, features: [] } },
    tabs,
  )
  // The fake formatMessage returns the id itself, so the added region appears under its message
  // id.
  expect(tabs[0].configData.map(({ regionName }) => regionName)).toEqual(expected)
})
