/*
 * Tests axis nets and single axes on two levels: the geometry that the utilities compute, and the
 * commands run in a FakeEditor with clicks and typed values. The geometry tests use no editor. The
 * command tests get a new one from beforeEach, which also sets the remembered net parameters
 * again, so that each test starts from the same net.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../shared/feature.ts'
import { ArcAxisUtil } from './net/arcAxis.ts'
import net from './net/feature.ts'
import { LineAxisUtil } from './net/lineAxis.ts'
import single from './single/feature.ts'
import { lengthened } from './single/singleAxisJig.ts'

const none = { lineAxisUp: [], lineAxisDown: [], lineAxisLeft: [], lineAxisRight: [], lineAxisAngle: 90 }
const ORIGIN = { x: 0, y: 0 }
/**
 * Rounded to whole units, so that results of sines and cosines can be compared exactly.
 */
const ends = (axes: { start: { x: number; y: number }; end: { x: number; y: number } }[]) =>
  axes.map(({ start, end }) => [start.x, start.y, end.x, end.y].map(Math.round))

test('axes of both sides that stand on one line are one; those of one side stop before the other', () => {
  // Distances add up from the origin: up gives x 0, 3000 and 6000, down 0 and 6000. Axes run 2500
  // past the net, so 4000 becomes 6500; the one at 3000 belongs to the upper side alone and stops
  // at 1250.
  const axes = new LineAxisUtil({ ...none, lineAxisUp: [3000, 3000], lineAxisDown: [6000], lineAxisLeft: [4000] })
  expect(ends(axes.toLineAxisJSON(ORIGIN))).toEqual([
    [0, 6500, 0, -2500],
    [3000, 6500, 3000, 1250],
    [6000, 6500, 6000, -2500],
    [-2500, 0, 8500, 0],
    [-2500, 4000, 8500, 4000],
  ])
})

test('in a slanted net every axis runs past all that it crosses', () => {
  const params = { ...none, lineAxisDown: [3000], lineAxisLeft: [4000], lineAxisAngle: 60 }
  const axes = new LineAxisUtil(params).toLineAxisJSON(ORIGIN)
  // The first two axes are the upright ones; each must cross both others exactly once.
  const crossings = axes.slice(0, 2).map((upright) => axes.slice(2).map((other) => upright.intersectWith(other).length))
  expect(crossings).toEqual([
    [1, 1],
    [1, 1],
  ])
})

test('a round net has its spokes and arcs once, also after a whole turn', () => {
  const round = {
    arcAxisAngles: [30, 30],
    arcAxisInDeep: [3000],
    arcAxisIsSweep: false,
    arcAxisRadius: 5000,
    arcAxisAngle: 0,
  }
  // Angles 30 and 30 give spokes at 0, 30 and 60 degrees. They run from 5000 - 2500 to 8000 +
  // 2500; at 60 degrees x is half of that, so 1250 and 5250.
  const [first, , last, inner] = new ArcAxisUtil(round).toArcAxisJSON(ORIGIN)
  expect(ends([first, last])).toEqual([
    [2500, 0, 10500, 0],
    [1250, 2165, 5250, 9093],
  ])
  // 2500 of arc beyond each outer spoke.
  expect((inner as GeoArc).getLength()).toBeCloseTo((5000 * Math.PI) / 3 + 5000)
  // Four times 90 is 360, where a fifth spoke would lie on the first; so just four lines come
  // before the arcs.
  const whole = new ArcAxisUtil({ ...round, arcAxisAngles: Array(4).fill(90) }).toArcAxisJSON(ORIGIN)
  expect(whole.map((axis) => axis instanceof GeoArc)).toEqual([false, false, false, false, true, true, true, true])
})

test('an arc grows at both ends by the chord that was asked for', () => {
  const quarter = new GeoArc({ x: 1000, y: 0 }, { x: 0, y: 1000 }, 1000, false, false)
  const longer = lengthened(quarter, 1000) as GeoArc
  // Chords as long as the radius are 60 degrees each.
  expect(longer.getLength()).toBeCloseTo((1000 * Math.PI * 7) / 6)
  // 90 + 60 + 60 gives 210 degrees, more than half a circle.
  expect(longer.isLargeArc).toBe(true)
})

let editor: FakeEditor
beforeEach(() => {
  // With no distances to the left the net has one direction: two uprights 3000 apart.
  lastUsed.set('params.drawAxis', { lineAxisDown: [3000], lineAxisLeft: [] })
  editor = new FakeEditor([core, line, arc, block, shared, net, single])
})
const layersOf = () => editor.drawing.entities().map((entity: DbEntity) => entity.layer?.name)

test('a net of one direction asks for its length, and several nets are placed one by one', async () => {
  await editor.triggerCmd('drawAxis')
  for (const x of [0, 20_000]) {
    editor.click(x, 0)
    editor.type('6000')
  }
  expect(layersOf()).toEqual(Array(4).fill('DOTE'))
  expect(editor.drawing.layers.filter(({ name }) => name === 'DOTE')).toHaveLength(1)
  // Index 2 is the first axis of the second net: its top is the typed 6000 plus 2500, its foot
  // 2500 below the click.
  expect(editor.drawing.entities()[2].attrs).toMatchObject({
    ...{ x1: 20_000, y1: 8500, x2: 20_000, y2: -2500 },
    lineTypeScale: 1000,
  })
  // Takes back one net, two of the four axes.
  await editor.undo()
  expect(layersOf()).toHaveLength(2)
})

test('single axes lie on the layer of the discipline that asks; one command makes them solid and dashed again', async () => {
  await editor.triggerCmd('modifyAxisLineType')
  await editor.triggerCmd('drawSingleAxis', { subType: 'wsd' })
  editor.click(0, 0)
  editor.click(1000, 0)
  editor.cancelCmd()
  // The line from 0 to 1000 is lengthened by 1500 at each end.
  expect(editor.drawing.entities()[0].attrs).toMatchObject({ x1: -1500, x2: 2500, lineTypeScale: 1000 })
  const [name] = layersOf()
  expect(name).toMatch(/^VWT_/)
  // Looks the layer up anew at each call, so it gives the line type of that moment.
  const shown = () => editor.drawing.layers.find((layer) => layer.name === name)?.attrs.lineType
  const before = shown()
  await editor.triggerCmd('modifyAxisLineType', { subType: 'wsd' })
  await editor.triggerCmd('modifyAxisLineType', { subType: 'wsd' })
  expect([before, shown()]).toEqual(['DOTE', 'DOTE'])
})
