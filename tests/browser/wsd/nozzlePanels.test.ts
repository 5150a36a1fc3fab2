/*
 * Opens the panels for single sprinklers and for a grid of them directly through the page's
 * dialogs, without running a command, and checks the values they report. One window and one
 * drawing serve the whole test. openPanel leaves a listener in the page and hands back a function
 * that reads the latest values, which nozzleRecord then turns into the data for placing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ParamField } from '#common/program/paramFields.ts'
import { freeNozzleFields, rectNozzleFields } from '#plugins/wsd/panels/nozzles/nozzleFields.ts'
import { nozzleRecord } from '#plugins/wsd/panels/nozzles/nozzleRecord.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

/** The panels beside commands that place sprinklers. */

let program: Program
let user: EditorWindow
beforeAll(async () => {
  program = await startProgram()
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 0 }])
  user = await program.open(id, { width: 1280, height: 720 })
})
afterAll(() => program?.close())

/** Opens a panel as a command does, and tells what it said last. */
async function openPanel(key: string, fields: readonly ParamField<any>[]) {
  // A handle keeps the object itself alive in the page, where the listener goes on writing to it.
  // A plain evaluate would return a copy taken before the first change.
  const heard = await user.page.evaluateHandle(
    ([name, asked]) => {
      const said: { last?: any } = {}
      const { dialogs, drawing } = window.VelmoraApp ?? {}
      // The fields cross into the page as serialized data, but the drawing is a live object and
      // has to be picked up there.
      const inputs = { title: 'kind.nozzle', fields: asked, drawing }
      dialogs?.showDialog(name, inputs, (event, values) => {
        if (event === 'change') said.last = values
      })
      return said
    },
    [key, fields] as const,
  )
  return () =>
    heard.evaluate(({ last }) => {
      const nameOf = (id: string) => window.VelmoraApp?.drawing?.getSymbol(id)?.attrs.description as string
      // Until the first change there is nothing to tell and undefined comes back, which the polls
      // simply try again. Ids are replaced by the names of their symbols, so expectations can be
      // written in names.
      return last && { ...last, symbolId: nameOf(last.symbolId), associateSystemId: nameOf(last.associateSystemId) }
    })
}

async function choose(label: string, option: string) {
  await user.page.getByLabel(label, { exact: true }).click()
  await user.page
    .locator('.ant-select-dropdown:visible .ant-select-item-option-content')
    .getByText(option, { exact: true })
    .click()
}

test('a kind of sprinkler brings its symbols, another symbol can be chosen, and a hazard level sets the grid', async () => {
  const { page } = user
  const placed = await openPanel('FREE_NOZZLE_PANEL', freeNozzleFields)
  // Nothing has been chosen yet: the panel has to report its starting values by itself.
  await expect.poll(placed).toMatchObject({ symbolId: '闭式喷淋头', associateSystemId: '下喷喷头系统' })
  await choose('Kind', 'To the side · Downwards')
  await expect.poll(placed).toMatchObject({ symbolId: '喷淋头（侧喷）' })
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/freeNozzle.png`)
  await page.getByRole('option', { name: 'Sprinkler at a wall' }).click()
  // The card replaces only the symbol; style and connectMode still come from the kind chosen
  // before. nozzleRecord runs here in the test, on values whose ids are already names.
  await expect
    .poll(async () => nozzleRecord(await placed()).nozzleData)
    .toEqual({
      symbolId: '喷淋头（侧墙）',
      customedProps: { style: 'side', connectMode: '下喷', elevation: 0, associateSystemId: '下喷喷头系统' },
    })
  await page.getByRole('region', { name: 'Sprinkler' }).getByRole('button', { name: 'Close' }).click()

  const grid = await openPanel('RECT_NOZZLE_PANEL', rectNozzleFields)
  await expect.poll(grid).toMatchObject({ symbolId: '闭式喷淋头', maxRowSpacing: 3600 })
  await choose('Hazard level', 'Light')
  // One choice moves both spacings: the rows go from 3600 to 4400, and the columns end at 4400
  // too.
  await expect
    .poll(async () => nozzleRecord(await grid()).jigData)
    .toMatchObject({
      ...{ warnLevel: 'Light', maxRowSpacing: 4400, maxColSpacing: 4400 },
    })
  if (process.env.SHOTS) await user.screenshot(`${process.env.SHOTS}/rectNozzle.png`)
  expect(user.errors).toEqual([])
})
