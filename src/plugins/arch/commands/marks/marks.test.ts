import { beforeEach, expect, test } from 'vitest'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import arc from '#database/entities/arc/feature.ts'
import circle from '#database/entities/circle/feature.ts'
import hatch from '#database/entities/hatch/feature.ts'
import line from '#database/entities/line/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import text from '#database/entities/text/feature.ts'
import viewport from '#database/entities/viewport/feature.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import titles from '../../objects/annotation/graph/feature.ts'
import type { DbGraphDimension } from '../../objects/annotation/graph/graphDimension.ts'
import shared from '../../shared/feature.ts'
import leads from '../../objects/annotation/lead/feature.ts'
import arrows from '../../objects/stairs/arrow/feature.ts'
import arrow from './arrow/feature.ts'
import type { DbElevationDimension } from '../../objects/annotation/elevation/elevationDimension.ts'
import elevations from '../../objects/annotation/elevation/feature.ts'
import elevation from './elevation/feature.ts'
import { storeyRows, withStorey } from './elevation/elevationRows.ts'
import { inFamily } from './elevation/elevationStyle.ts'
import { linkElevation } from './elevation/linkElevation.ts'
import edit from './edit/feature.ts'
import { elevationKind } from './edit/markKinds.ts'
import { type Heights, linkHeights } from './elevation/absolute.ts'
import type { DbLeadDimension } from '../../objects/annotation/lead/leadDimension.ts'
import type { DbMethodDimension } from '../../objects/annotation/method/methodDimension.ts'
import lead from './lead/feature.ts'
import { getPointByFixedAngle, leadShape } from './lead/leadShape.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import breakLines from '../../objects/annotation/breakLine/feature.ts'
import breakLine from './breakLine/feature.ts'
import methods from '../../objects/annotation/method/feature.ts'
import method from './method/feature.ts'
import pointingIndexes from '../../objects/annotation/pointingIndex/feature.ts'
import positions from '../../objects/annotation/position/feature.ts'
import position from './position/feature.ts'
import pointingIndex from './pointingIndex/feature.ts'
import { orthogonalityTurnPoint } from './pointingIndex/pointingIndexDimensionCmd.ts'
import title from './title/feature.ts'
import cutIndexes from '../../objects/annotation/cutIndex/feature.ts'
import cutIndex from './cutIndex/feature.ts'

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([
    core,
    viewport,
    line,
    arc,
    hatch,
    polyline,
    block,
    text,
    multiText,
    shared,
    titles,
    title,
    leads,
    lead,
    arrows,
    arrow,
    elevations,
    elevation,
    ...[breakLines, breakLine, methods, method, pointingIndexes, pointingIndex, circle, positions, position, edit],
    ...[cutIndexes, cutIndex],
  ])
})

test('title and scale stand about the click, with the text style of marks, in one step', async () => {
  await editor.triggerCmd('graphDimension')
  editor.click(500, 300)
  expect(editor.activeCmd).toBeUndefined()
  const [mark] = editor.drawing.entities() as DbGraphDimension[]
  const { position, graphTextStyleId } = mark.attrs
  // How wide its letters are is known once their fonts are there.
  expect(position.x).toBeLessThan(500)
  expect(position.y).toBe(300)
  expect(editor.drawing.textStyles.map(({ selId, attrs }) => [selId, attrs.name])).toEqual([
    [graphTextStyleId, '_VCH_DIM'],
  ])
  expect(mark.childEntities().map(({ layer }) => layer?.name)).toEqual(['VCH_SYMBOL', 'VCH_SYMBOL'])
  await editor.undo()
  expect(editor.drawing.entities()).toEqual([])
})

test('a leader is held at its angle towards the pointer', () => {
  const origin = { x: 0, y: 0 }
  const slope = (x: number, y: number) => {
    const point = getPointByFixedAngle(origin, 60, { x, y })
    return point.y / point.x
  }
  expect([slope(1, 1), slope(-1, -1), slope(0, 5)]).toEqual(Array(3).fill(expect.closeTo(Math.sqrt(3))))
  expect(slope(-1, 1)).toBeCloseTo(-Math.sqrt(3))
})

test('further leaders run beside the first one, or meet it, and the texts lie on a level line', () => {
  const options = { fixedAngle: false, angle: 60, others: 'parallel', sameLengthLeadLine: false } as const
  const points = [
    { x: 0, y: 0 },
    { x: 100, y: 100 },
    { x: 300, y: 120 },
    { x: 50, y: 0 },
  ]
  expect(leadShape(points, options, 0)).toEqual({
    start: { x: 100, y: 100 },
    end: { x: 300, y: 100 },
    polylines: [
      [points[1], points[0]],
      [{ x: 150, y: 100 }, points[3]],
    ],
  })
  const meeting = leadShape(points, { ...options, others: 'meeting', sameLengthLeadLine: true }, 0)?.polylines[1]
  expect(meeting?.[0]).toEqual(points[1])
  expect(Math.hypot(meeting![1].x - 100, meeting![1].y - 100)).toBeCloseTo(Math.hypot(100, 100))
})

test('leaders are placed one after another; Enter ends each, and its texts are there', async () => {
  await editor.triggerCmd('leadDimension', { params: { upText: 'Screed' } })
  for (const [x, y] of [
    [0, 0],
    [100, 100],
    [300, 100],
  ])
    editor.click(x, y)
  editor.key('Enter')
  const [mark] = editor.drawing.entities()
  expect(mark.attrs).toMatchObject({ start: { x: 100, y: 100 }, end: { x: 300, y: 100 }, upText: 'Screed' })
  await editor.settled()
  expect(editor.activeCmd).toBeDefined()
})

test('undo takes back the last point of a mark, and only then what is stored', async () => {
  const leads = () => editor.drawing.entities().filter(({ typeName }) => typeName === 'leadDimension')
  await editor.triggerCmd('graphDimension')
  editor.click(500, 300)
  await editor.triggerCmd('leadDimension')
  editor.click(0, 0)
  editor.click(100, 100)
  await editor.undo()
  editor.click(200, 200)
  editor.click(300, 100)
  editor.key('Enter')
  expect(leads().map(({ attrs }) => attrs.start)).toEqual([{ x: 200, y: 200 }])
  await editor.settled()
  await editor.undo()
  expect([leads().length, editor.drawing.entities().length]).toEqual([0, 1])
})

test('the path of an arrow has straight and round sections; what hangs on the pointer at Enter is dropped', async () => {
  await editor.triggerCmd('arrowDimension')
  editor.click(0, 0)
  editor.click(300, 0)
  editor.inputViewController.type('a')
  editor.click(400, 100)
  editor.click(300, 200)
  editor.move(0, 200)
  editor.key('Enter')
  const [{ attrs }] = editor.drawing.entities()
  expect(attrs.dataArray).toMatchObject([
    { type: 'line', endPoint: { x: 300, y: 0 } },
    { type: 'arc', endPoint: { x: 300, y: 200 }, radius: expect.closeTo(100) },
  ])
})

test('levels continue each other: the first is placed with its side, the others with one click', async () => {
  const rows = () =>
    (editor.drawing.entities() as DbElevationDimension[]).map((mark) => [
      mark.attrs.elevationContent,
      mark.attrs.position.x,
      mark.attrs.backwards,
    ])
  await editor.triggerCmd('elevationDimension', { params: { align: true } })
  editor.click(100, 0)
  editor.click(50, 50)
  editor.click(300, 3000)
  expect(rows()).toEqual([
    ['±0.000', 100, true],
    ['3.000', 100, true],
  ])
  await editor.undo()
  editor.cancelCmd()
  // From the last mark of the drawing, with three storeys.
  await editor.triggerCmd('elevationDimension', {
    params: { floors: 3, floorNumStyle: '1F', startFloorNum: 2, floorHeight: 2800, fixed: 2 },
  })
  editor.click(700, -450)
  editor.click(800, -400)
  const { elevationContent, floorContent } = editor.drawing.entities()[1].attrs
  expect([elevationContent, floorContent]).toEqual(['5.15\n2.35\n-0.45', '4F\n3F\n2F'])
})

test('an elevation typed above the sea becomes one above the ground floor, and the other way round', () => {
  let heights: Heights = {
    ...{ elevation: '2', absoluteElevation: '10', autoConvertAbso: false, conversionRelationship: '0', fixed: 3 },
  }
  const type = (field: keyof Heights, value: unknown) => {
    heights = { ...heights, ...linkHeights(heights, field, value) }
    return [heights.elevation, heights.absoluteElevation, heights.conversionRelationship]
  }
  expect(type('autoConvertAbso', true)).toEqual(['2', '10.000', '8.000'])
  expect(type('conversionRelationship', '3.2')).toEqual(['2', '5.200', '3.2'])
  expect(type('absoluteElevation', '5.6m')).toEqual(['2.400', '5.6', '3.2'])
  expect(type('elevation', '-0.45')).toEqual(['-0.45', '2.750', '3.2'])
  expect(type('autoConvertAbso', false)).toEqual(['-0.45', '2.750', '0'])
  expect(type('absoluteElevation', '7')).toEqual(['-0.45', '7', '0'])
})

test('the storeys of a mark follow its elevation and the settings, and keep the names that somebody wrote', () => {
  let known: any = {
    ...{ floors: 3, floorHeight: 3000, floorNumStyle: '1F', startFloorNum: 1, fixed: 3, rows: [], type: 'solid' },
    ...{ manualInput: false, elevation: '0', absoluteElevation: '0', conversionRelationship: '0' },
  }
  const change = (field: string, value: unknown) => {
    known = { ...known, ...linkElevation(known, field, value) }
  }
  const rows = (elevation = '0.000') => storeyRows(elevation, known).map((row) => `${row.floor} ${row.elevation}`)
  expect(rows()).toEqual(['3F 6.000', '2F 3.000', '1F 0.000'])
  change('rows', storeyRows('0.000', known).with(0, { floor: 'Roof', elevation: '6.000' }))
  expect(rows('-3.000')).toEqual(['Roof 3.000', '2F 0.000', '1F -3.000'])
  change('floorNumStyle', 'none')
  expect(rows()).toEqual([' 6.000', ' 3.000', ' 0.000'])

  change('manualInput', true)
  change('rows', [{ elevation: '4.500' }, { elevation: '1.000' }])
  expect([known.floors, known.elevation, rows(known.elevation)]).toEqual([2, '1.000', [' 4.500', ' 1.000']])
  change('floorHeight', 2800)
  expect(rows(known.elevation)).toEqual([' 3.800', ' 1.000'])
})

test.each([
  ['triangleSolid', 'arch', 'solid'],
  ['cross', 'arch', 'hollow'],
  ['solid', 'general', 'triangleSolid'],
  ['lead', 'general', 'standard'],
] as const)('%s becomes in the signs of "%s" %s', (type, family, expected) => {
  expect(inFamily(family, type)).toBe(expected)
})

test('numbers of indexes have the text style of labels, the texts beside them that of dimensions', async () => {
  await editor.triggerCmd('cutIndexDimension')
  for (const [x, y] of [
    [0, 0],
    [300, 300],
    [900, 500],
    [100, 100],
  ])
    editor.click(x, y)
  const [{ attrs }] = editor.drawing.entities()
  const nameOf = (id: string) => editor.drawing.getTextStyleById(id)?.attrs.name
  expect([nameOf(attrs.indexTextStyleId), nameOf(attrs.cutTextStyleId)]).toEqual(['_VCH_LABEL', '_VCH_DIM'])
  expect(editor.drawing.textStyles).toHaveLength(2)
})

test('an underlined triangle has its line on the level, also after another sign', async () => {
  await editor.triggerCmd('elevationDimension', {
    params: { type: 'underLineTriangle', manualInput: true, elevation: '3' },
  })
  editor.click(0, 0)
  editor.click(50, 50)
  editor.cancelCmd()
  const [mark] = editor.drawing.entities() as DbElevationDimension[]
  // The end of the text line.
  const lineAt = () => mark.getGripPoints()[2].y
  expect([mark.attrs.elevationContent, lineAt()]).toEqual(['3.000', 0])
  for (const [type, y] of [
    ['hollow', 300],
    ['underLineTriangle', 0],
  ] as const) {
    mark.replaceAttrs({ ...mark.attrs, ...elevationKind.changed(mark, { type }) })
    expect(lineAt()).toBe(y)
  }
})

test('break lines are collected until Enter; closed shapes that are selected become some at once', async () => {
  const lines = () => editor.drawing.entities().filter(({ typeName }) => typeName === 'breakLine')
  await editor.triggerCmd('breakLineDimension')
  for (const [x, y] of [
    [0, 0],
    [1000, 0],
    [0, 500],
    [1000, 500],
  ])
    editor.click(x, y)
  expect(lines()).toEqual([])
  editor.key('Enter')
  expect(lines().map(({ attrs }) => attrs.dataArray[0])).toMatchObject([
    { start: { x: -300, y: 0 }, end: { x: 1300, y: 0 } },
    { start: { x: -300, y: 500 }, end: { x: 1300, y: 500 } },
  ])
  await editor.undo()
  expect(lines()).toEqual([])

  const corners = [0, 100, 100, 0].map((x, i) => ({ x, y: i < 2 ? 0 : 100 }))
  const { dataArray } = GeoPolyline.fromPoints(corners, true)
  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'test', [], (transaction) => {
    transaction.newEntity('polylinePlus', { parent_id: editor.drawing.id, closed: true, dataArray })
  })
  const [shape] = editor.drawing.entities()
  editor.drawing.selectSet.addEntities([shape])
  await editor.triggerCmd('breakLineDimension')
  expect(lines()[0].attrs.dataArray).toHaveLength(4)
  expect(shape.isDestroyed()).toBe(true)
  // It hides what lies within, unless somebody wants otherwise.
  expect(lines()[0].attrs.cutOuter).toBe(false)
})

test('texts of a construction read from above on both sides, and indexes end on a level line', async () => {
  await editor.triggerCmd('methodDimension', { params: { textContent: 'screed\nslab' } })
  for (const [x, y] of [
    [0, 0],
    [0, 500],
    [800, 700],
  ])
    editor.click(x, y)
  const [method] = editor.drawing.entities()
  expect(method.attrs.customedProps.points[2]).toEqual({ x: 800, y: 500 })
  expect(method.attrs.customedProps.texts.map((row: { delta: string }) => JSON.parse(row.delta)[0].insert)).toEqual([
    'slab',
    'screed',
  ])

  await editor.triggerCmd('pointingIndexDimension', { params: { indexFrameType: 0 } })
  for (const [x, y] of [
    [0, 0],
    [300, 300],
    [900, 500],
  ])
    editor.click(x, y)
  expect(editor.drawing.entities()[1].attrs.customedProps).toMatchObject({
    endPoint: { x: 900, y: 300 },
    indexSerialNum: '1',
  })
})

test.each([
  [70, 80, 50, 80],
  [-30, 10, -30, 25],
  [60, 20, 60, 20],
])('a leader to (%d, %d) leaves its frame through the middle of a side', (x, y, turnX, turnY) => {
  expect(orthogonalityTurnPoint({ x: 0, y: 0 }, { x: 100, y: 50 }, { x, y })).toEqual({ x: turnX, y: turnY })
})

test('coordinates are placed one by one, counted, and at once at all points of a selection', async () => {
  const texts = () =>
    editor.drawing
      .entities()
      .filter(({ typeName }) => typeName === 'positionDimension')
      .map(({ attrs }) => [attrs.topText, attrs.bottomText, attrs.startNum])
  await editor.triggerCmd('positionDimension', { params: { startNum: '7' } })
  editor.click(1500, 2500)
  editor.click(3000, 3000)
  expect(texts()).toEqual([['X=2.500', 'Y=1.500', '7']])
  editor.cancelCmd()
  // Names with letters count on by their digits.
  await editor.triggerCmd('positionDimension', { params: { startNum: 'P9' } })
  for (const x of [1500, 5000]) {
    editor.click(x, 4500)
    editor.click(x + 1500, 5000)
  }
  expect(texts().map(([, , number]) => number)).toEqual(['7', 'P9', 'P10'])
  editor.cancelCmd()
  for (const _ of 'PP') await editor.undo()

  await commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'test', [], (transaction) => {
    for (const y2 of [1000, -1000])
      transaction.newEntity('line', { parent_id: editor.drawing.id, x1: 0, y1: -y2, x2: 1000, y2 })
  })
  editor.drawing.selectSet.addEntities(editor.drawing.entities().filter(({ typeName }) => typeName === 'line'))
  await editor.triggerCmd('positionDimension', { params: { isBatch: true, startNum: '8' } })
  editor.key('Enter')
  expect(
    texts()
      .slice(1)
      .map(([, , number]) => number),
  ).toEqual(['8', '9', '10', '11', '12'])
  expect(texts()[1]).toEqual(['X=0.000', 'Y=0.500', '8'])
  await editor.undo()
  expect(texts()).toHaveLength(1)
})

/** Opens the panel of a mark as a double click does, and answers what it shows and how it is changed. */
async function change(mark: DbEntity, cmd: string): Promise<[shown: object, write: (changes: object) => void]> {
  let shown: Record<string, unknown> = {}
  let write: (changes: object) => void = () => {}
  const showModal = (inputs: { params: Record<string, unknown> }, callback: (data: object, type: string) => void) => {
    shown = inputs.params
    write = (changes) => callback({ ...shown, ...changes }, 'apply')
  }
  editor.externalUI = [{ cmd, externalUI: { showModal } as never }]
  await editor.triggerCmd(cmd, { entity: mark })
  return [shown, write]
}

test('marks are changed in their panel: each keeps what nobody changed, and one undo brings it back', async () => {
  const store = (typeName: string, attrs: object) =>
    commitChanges({ drawing: editor.drawing, view: editor.drawingView }, 'test', [], (transaction) => {
      transaction.newEntity(typeName, { parent_id: editor.drawing.id, ...attrs })
    })
  await store('leadDimension', { upText: 'Screed', start: { x: 100, y: 100 }, end: { x: 300, y: 100 }, arrowSize: 2 })
  await store('elevationDimension', {
    elevationContent: '(3.000)\n(±0.000)',
    floorContent: '2F\n1F',
    floorBracket: true,
  })
  await store('methodDimension', {
    customedProps: {
      points: [0, 500, 500].map((y, i) => ({ x: i > 1 ? 800 : 0, y })),
      texts: ['slab', 'screed'].map((insert) => ({ delta: JSON.stringify([{ insert }]), fontSize: 5 })),
    },
  })
  const [lead, level, method] = editor.drawing.entities()
  const before = structuredClone([lead, level, method].map(({ attrs }) => attrs))

  const [shownLead, writeLead] = await change(lead, 'updateLeadDimension')
  expect(shownLead).toMatchObject({ upText: 'Screed', arrowSize: 2 })
  writeLead({ upText: 'Slab', textStyleId: '' })
  expect(lead.attrs.upText).toBe('Screed')
  editor.key('Enter')
  await editor.settled()
  expect(lead.attrs).toMatchObject({ upText: 'Slab', arrowSize: 2, end: { x: 300, y: 100 } })
  expect((lead as DbLeadDimension).getArchTexts()[0].customedProps.content).toBe('Slab')

  const [shownLevel, writeLevel] = await change(level, 'updateElevationDimension')
  const rows = [
    { elevation: '3.000', floor: '2F' },
    { elevation: '0.000', floor: '1F' },
  ]
  expect(shownLevel).toMatchObject({ rows })
  writeLevel({ rows: withStorey(rows), fixed: 2 })
  editor.key('Enter')
  await editor.settled()
  expect([level.attrs.elevationContent, level.attrs.floorContent]).toEqual(['(6.00)\n(3.00)\n(±0.00)', '3F\n2F\n1F'])

  const [shownMethod, writeMethod] = await change(method, 'updateMethodDimension')
  expect(shownMethod).toMatchObject({ textContent: 'screed\nslab', textHeight: 5 })
  writeMethod({ textContent: 'tiles\nscreed\nslab' })
  editor.key('Enter')
  await editor.settled()
  expect((method as DbMethodDimension).getTextContents()).toBe('tiles\nscreed\nslab')
  expect(method.attrs.customedProps.texts[0].fontSize).toBe(5)

  for (let i = 0; i < 3; i++) await editor.undo()
  expect([lead, level, method].map(({ attrs }) => attrs)).toEqual(before)
  expect((lead as DbLeadDimension).getArchTexts()[0].customedProps.content).toBe('Screed')
})

test('a note of a construction stands level for whoever has turned his axes, and stays so when it is dragged', async () => {
  Object.assign(editor.drawingView.coordinate, { currentAngle: Math.PI / 2, currentRotate: 90 })
  await editor.triggerCmd('methodDimension', { params: { textContent: 'screed\nslab' } })
  for (const [x, y] of [
    [900, 100],
    [500, 100],
    [300, 600],
  ])
    editor.click(x, y)
  const [note] = editor.drawing.entities() as DbMethodDimension[]
  expect(note.customedProps.points[2]).toEqual({ x: 500, y: 600 })
  // Above the baseline, as he sees it, and read from below.
  const rows = note.entities().filter(({ attrs }) => attrs.customedProps?.content)
  expect(rows.map(({ attrs }) => attrs.rotate)).toEqual([90, 90])
  expect(rows.every(({ attrs }) => attrs.position.x < 500 && attrs.position.y > 600)).toBe(true)
  note.moveGripPointsAt(2, { x: 0, y: 900 })
  expect([note.customedProps.points[2].x, note.customedProps.points[2].y].map(Math.round)).toEqual([500, 900])
})
