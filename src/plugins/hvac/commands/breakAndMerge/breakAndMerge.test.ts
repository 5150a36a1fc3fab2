/*
 * Runs the breakAndMerge command in a fake editor on two ducts joined by an elbow, with a length
 * label on the level one. It parts the level duct, joins it again and undoes the join, and after
 * each step compares the ducts' ends, their link to the elbow or the label's text.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import texts from '#database/entities/text/feature.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import type { DbAirDuct } from '../../objects/ducts/airDuct.ts'
import ducts from '../../objects/ducts/feature.ts'
import fittings from '../../objects/fittings/feature.ts'
import type { DbAirDuctDimension } from '../../objects/labels/ductLabel.ts'
import labels from '../../objects/labels/feature.ts'
import settings from '../../settings/feature.ts'
import commands from './feature.ts'

test('a duct is parted where it is clicked, and whole again after a click on the joint; its elbow and its label stay with it', async () => {
  const editor = new FakeEditor([
    ...[core, block, texts, line, polyline, multiText],
    ...[ducts, fittings, labels, settings, commands],
  ])
  const lay = new BatchRequestTransaction(editor.drawing)
  // Both ducts get the same lineType and width, so that the pieces differ in nothing but their
  // ends.
  const duct = (x1: number, y1: number, x2: number, y2: number) =>
    lay.newEntity<DbAirDuct>('airDuct', {
      customedProps: { lineType: '送风', width: 100, start: { x: x1, y: y1 }, end: { x: x2, y: y2 } },
    }) as DbAirDuct
  const across = duct(0, 500, 800, 500)
  const down = duct(900, 400, 900, 0)
  const endPoints = [
    { point: { x: 800, y: 500 }, width: 100, id: across.selId },
    { point: { x: 900, y: 400 }, width: 100, id: down.selId },
  ]
  lay.newEntity('airDuctElbow', { customedProps: { position: { x: 900, y: 500 }, endPoints, systemType: '送风' } })
  lay.newEntity('customAirDuctDimension', {
    position: { x: 400, y: 500 },
    customedProps: { type: 'length', textHeight: 3, drawingRatio: 1, airDuctId: across.selId },
  })
  await lay.commit('ducts')
  const told = () =>
    (editor.drawing.getModelsByTypeName('customAirDuctDimension') as DbAirDuctDimension[]).map(
      ({ customedProps }) => customedProps.text,
    )
  // Lists level ducts from left to right as start, end and whether the end has a partner; the
  // upright duct drops out because its y values differ.
  const level = () =>
    (editor.drawing.getModelsByTypeName('airDuct') as DbAirDuct[])
      .filter(({ start, end }) => start.y === end.y)
      .map(({ start, end, customedProps }) => [
        Math.round(start.x),
        Math.round(end.x),
        Boolean(customedProps.endPartnerId),
      ])
      .sort((a, b) => Number(a[0]) - Number(b[0]))
  // The end is read back after the commit, so the checks don't depend on where the elbow lets the
  // duct stop.
  const [[, end]] = level()
  expect(level()).toEqual([[0, end, true]])

  await editor.triggerCmd('breakAndMerge')
  // The click is 20 off the axis but within the half width of 50, so the duct is parted at the
  // foot of the click, x = 300.
  editor.click(300, 480)
  expect(level()).toEqual([
    [0, 300, false],
    [300, end, true],
  ])
  // The label is on the piece that keeps the elbow, and now shows the length from 300 to the end.
  expect(told()).toEqual([String(Number(end) - 300)])
  // The foot (302, 500) is 2 from the joint at 300, near enough to join the pieces instead of
  // parting one again.
  editor.click(302, 510)
  expect([level(), told()]).toEqual([[[0, end, true]], [String(end)]])
  // The join is one step, so a single undo brings both pieces back.
  await editor.undo()
  expect(level()).toHaveLength(2)
})
