/*
 * Runs the axis number commands in a fake editor, with clicks, keys and typed text, and reads the
 * result from the stored entities. Each test places rows as another command would, then compares
 * them as short strings, lower side first. Axes stand 3000 apart, the lower bubbles have their
 * centres 2000 below the start and the upper ones 7000 above it, so the clicks follow from these
 * numbers.
 */
import { beforeEach, expect, test } from 'vitest'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import type { DbAxisDimension } from '../../../objects/annotation/axis/axisDimension.ts'
import axisNumbers from '../../../objects/annotation/axis/feature.ts'
import chains from '../../../objects/annotation/axisNet/feature.ts'
import shared from '../../../shared/feature.ts'
import { bubbleAt, numberingOf } from '../dimension/axisRow.ts'
import feature from './feature.ts'

let editor: FakeEditor
/** Bubbles of 800 below upright axes, and above them where the row has two sides. */
const place = (numbers: string, y = 0, isDouble = true) =>
  commitChanges(editor as never, 'other', [], (transaction) => {
    const look = { drawingRatio: 100, rotate: 0 }
    const side = (from: number, to: number, opacity = 0) =>
      numbers.split(' ').map((tag, i) => bubbleAt(tag, { x: 3000 * i, y: from }, { x: 3000 * i, y: to }, look, opacity))
    // A row with one side still has bubbles at the other end, but hidden by their opacity, which
    // is why they read as dashes below.
    const sides = [side(y, y - 2000), side(y + 5000, y + 7000, isDouble ? 0 : 100)]
    const { typeName, ...record } = numberingOf(editor.drawing, sides, look)
    transaction.newEntity(typeName, record)
  })

beforeEach(() => {
  // Parameters chosen in one test would otherwise be offered as the last used ones in the next.
  for (const command of ['addAxisNumber', 'axisHideAndShow', 'mainAttachSwitch', 'oneAxisMultipleNumber'])
    lastUsed.set(`params.${command}`, {})
  editor = new FakeEditor([...dimensionFeatures, shared, axisNumbers, chains, feature])
  editor.drawing.fontStore = tinyFonts()
})

const numberings = () =>
  editor.drawing.entities().filter(({ typeName }) => typeName === 'axisDimension') as DbAxisDimension[]
/**
 * One string for each numbering, as in "1 2 | - -". A dash is a hidden number that keeps its
 * place, while a numbering that was destroyed gives no string at all.
 */
const rows = () =>
  numberings().map(({ customedProps: { lefts, lIndexNames, rights = [], rIndexNames = [] } }) =>
    [
      lIndexNames.map(({ tag }, i) => (lefts[i].opacity ? '-' : tag)).join(' '),
      rIndexNames.map(({ tag }, i) => (rights[i].opacity ? '-' : tag)).join(' '),
    ].join(' | '),
  )

test('numbers are hidden with a window and shown again; what is left as it was is not sent', async () => {
  await place('1 2 3')
  await place('4 5 6', 20_000, false)
  const stored = numberings().map(({ customedProps }) => customedProps)
  await editor.triggerCmd('axisHideAndShow')
  // The window spans x from -1000 to 4000 and y from -3000 to -1000. It holds the lower bubbles at
  // 0 and 3000 and misses the one at 6000 and the second row.
  editor.click(-1000, -3000)
  editor.click(4000, -1000)
  // Shown as it will be, while what is stored stays as it is.
  expect(numberings().map(({ customedProps }) => customedProps)).toEqual(stored)
  editor.key('Enter')
  expect(rows()).toEqual(['- - 3 | 1 2 3', '4 5 6 | - - -'])
  // Compared by identity: a numbering without changes must keep the very same props object.
  expect(numberings()[1].customedProps).toBe(stored[1])
  await editor.triggerCmd('axisHideAndShow', { params: { mode: 'toggle' } })
  // One click brings 1 back. The two clicks on 2 cancel each other, so it stays hidden.
  for (const x of [0, 3000, 3000]) editor.click(x, -2000)
  editor.key('Enter')
  expect(rows()[0]).toBe('1 - 3 | 1 2 3')
  const { length } = editor.batches
  // Number 1 is shown already, so this makes no batch. Neither does the next command, which is
  // left with Escape.
  await editor.triggerCmd('axisHideAndShow', { params: { mode: 'show' } })
  editor.click(0, -2000)
  editor.key('Enter')
  await editor.triggerCmd('axisHideAndShow', { params: { mode: 'hide', isDouble: true } })
  editor.click(0, -2000)
  editor.key('Escape')
  expect([rows()[0], editor.batches.length]).toEqual(['1 - 3 | 1 2 3', length])
})

test('a row without numbers goes, and comes back with undo', async () => {
  await place('1 2')
  await editor.triggerCmd('deleteAxisDimension')
  // Enter with nothing picked just ends the command.
  editor.key('Enter')
  expect(editor.activeCmd).toBeUndefined()
  await editor.triggerCmd('deleteAxisDimension')
  editor.click(0, -2000)
  // Each axis is picked at one end, below for the first and above for the second, and still loses
  // its numbers at both.
  editor.click(3000, 7000)
  editor.key('Enter')
  editor.type('N')
  expect(rows()).toEqual([])
  await editor.undo()
  expect(rows()).toEqual(['1 2 | 1 2'])
})

test('a new axis takes its place among the others, on the sides that the row has', async () => {
  await place('A B', 0, false)
  await editor.triggerCmd('addAxisNumber', { params: { addition: true } })
  editor.click(0, -2000)
  // On an axis that has its number.
  editor.click(3000, 0)
  expect(editor.inputViewController.hint).toBe('arch.axisNumber.taken')
  // Before the first axis, where an attached number has no main one to follow, so it becomes 1/0A.
  editor.click(-1500, 0)
  expect(rows()).toEqual(['1/0A A B | - - -'])
  editor.cancelCmd()
  await editor.triggerCmd('addAxisNumber', { params: { reorder: true, showMode: 'opposite' } })
  editor.click(0, -2000)
  // Between A at 0 and B at 3000. With reordering the new axis becomes B and the old B becomes C.
  editor.click(1500, 0)
  expect(rows()).toEqual(['1/0A A B C | - - - -'])
  editor.cancelCmd()
  await editor.triggerCmd('addAxisNumber')
  editor.click(3000, -2000)
  editor.click(6000, 0)
  editor.type('X1')
  expect(rows()).toEqual(['1/0A A B C X1 | - - - - -'])
})

test.each([
  ['on the bubble, a bit before its middle', 2990, '1 2 1/2 3'],
  ['on the side before it', 1500, '1 1/1 2 3'],
])('a typed distance counts from the chosen axis with the pointer %s', async (_, x, expected) => {
  await place('1 2 3', 0, false)
  await editor.triggerCmd('addAxisNumber', { params: { addition: true } })
  editor.click(2990, -2000)
  editor.move(x, -2000)
  // Counted from the axis at 3000. With the pointer on the bubble the new axis stands at 4000,
  // after 2, and with the pointer at 1500 it stands at 2000, before 2.
  editor.type('1000')
  expect(rows()).toEqual([`${expected} | - - - -`])
})

test('what a colleague has changed in the same row meanwhile stays, and the picks there fall', async () => {
  await place('1 2 3')
  await editor.triggerCmd('mainAttachSwitch')
  editor.click(3000, -2000)
  const [numbering] = numberings()
  await commitChanges(editor as never, 'colleague', [numbering], (transaction) => {
    // The third number becomes 9 between pick and Enter, which makes the picked row differ from
    // the one that was looked at.
    numbering.replaceAttrs(numbering.getAttrsAfterChangingText({ delta: '[{"insert":"9"}]' }, 2))
    transaction.updateEntity(numbering)
  })
  editor.key('Enter')
  // Number 2 was picked and stays a main number, and the 9 stands at both ends.
  expect(rows()).toEqual(['1 2 9 | 1 2 9'])
})

test('further rows stand beyond those that are there', async () => {
  await place('1 1/1 2')
  const distances = () =>
    numberings().map(({ customedProps }) => customedProps.lIndexNames.map(({ position }) => Math.round(position.y)))
  // The first run adds two rows. The second repeats a single number at the clicked end, so its
  // other end is hidden.
  for (const params of [{ cloneRows: 2 }, { mode: 'picked', create: 'single', appendAxis: true }]) {
    await editor.triggerCmd('oneAxisMultipleNumber', { params })
    editor.click(0, -2000)
    editor.key('Enter')
  }
  expect(rows().slice(1)).toEqual(['1 1/1 2 | 1 1/1 2', '1 1/1 2 | 1 1/1 2', '1 | -'])
  // Bubbles are 800 across, so rows follow at steps of 800. The last run finds -2800 and -3600
  // taken and lands on -4400.
  expect(distances()).toEqual([[-2000, -2000, -2000], [-2800, -2800, -2800], [-3600, -3600, -3600], [-4400]])
})
