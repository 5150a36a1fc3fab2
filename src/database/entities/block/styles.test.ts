/*
 * Checks that changing a style or a layer reaches entities that depend on it only through blocks
 * or arrays. Each test draws once, so that whatever is derived from the old values is already in
 * place, then changes the shared object with `onUpdate`, draws again and compares. The first test
 * reads sizes from boxes; the second reads colours from a recording renderer and also notes which
 * entities the drawing reports as updated.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { LayoutLike } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { enterTable } from '#database/core/tables/tables.ts'
import { testDrawing } from '#testing/drawing.ts'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import array from '../array/feature.ts'
import dimension from '../dimension/feature.ts'
import hatch from '../hatch/feature.ts'
import layout from '../layout/feature.ts'
import line from '../line/feature.ts'
import mLeader from '../mleader/feature.ts'
import multiText from '../multiText/feature.ts'
import text from '../text/feature.ts'
import polyline from '../polyline/feature.ts'
import type { DbExtract } from './definition.ts'
import blockFeature from './feature.ts'

test('changed styles reach what a block that is already drawn shows', () => {
  const drawing = testDrawing([core, line, hatch, polyline, text, multiText, dimension, mLeader, blockFeature])
  drawing.fontStore = tinyFonts()
  const letters = drawing.createNormalEntity('textStyle', { name: 'tiny', fileName: 'tiny', standard: true })
  drawing.textStyles.push(letters)
  const textStyleId = letters.selId
  // The dimension below names no style, so a change can reach it only through this standard one;
  // the same goes for the leader and its style.
  const dimensions = drawing.createNormalEntity('dimensionStyle', {
    standard: true,
    allDim: { text: { textStyleId, height: 3 } },
  })
  drawing.dimensionStyles.push(dimensions)
  const leaders = drawing.createNormalEntity('mLeaderStyle', {
    standard: true,
    leaderInfo: { leaderContent: { textStyleId, textHeight: 3 } },
  })
  drawing.mLeaderStyles.push(leaders)

  // The record it returns can be nested in another block or made into a reference of the drawing.
  const block = (nestedEntities: object[]) => {
    const definition = drawing.createExtract<DbExtract>({ nestedEntities })
    drawing.addExtract(definition)
    return { typeName: 'blockReference', extractId: definition.selId }
  }
  const delta = '[{"insert":"AA"}]'
  const shown = [
    { typeName: 'multiText', delta, position: { x: 0, y: 0 }, fontSize: 3, textStyleId },
    {
      typeName: 'alignedDimension',
      linePoint1: { x: 0, y: 0 },
      linePoint2: { x: 60, y: 0 },
      dimLinePoint: { x: 60, y: 20 },
    },
    { typeName: 'mLeader', conectBasePoint: { x: 30, y: 10 }, leaders: [[[{ x: 0, y: 0 }]]], textContent: delta },
  ]
  const references = shown.map((record) => {
    // Two levels deep: the outer block holds only a reference to the inner one, so a change has to
    // pass through both definitions.
    const { typeName, ...attrs } = block([block([record])])
    const reference = drawing.createNormalEntity(typeName, attrs)
    drawing.addEntity(reference)
    return reference
  })
  const sizes = () =>
    references.map((reference) => {
      // Drawing comes before measuring, and the first round leaves each block drawn with the old
      // styles.
      reference.draw(recordingRenderer(), renderOptions)
      const { minX, minY, maxX, maxY } = reference.bbox()
      return [maxX - minX, maxY - minY]
    })

  // From each pair of width and height, the side on which that entity's change shows is taken:
  // width for the text, height for the dimension, width for the leader.
  const [[width], [, height], [leaderWidth]] = sizes()
  letters.onUpdate({ ...letters.attrs, widthFactor: 2 })
  dimensions.onUpdate({ ...dimensions.attrs, allDim: { text: { textStyleId, height: 12 } } })
  leaders.onUpdate({ ...leaders.attrs, leaderInfo: { leaderContent: { textStyleId, textHeight: 30 } } })
  const [[wide], [, high], [leaderWide]] = sizes()
  expect(wide / width).toBeCloseTo(2)
  // The dimension's text grows from 3 to 12, which is 9 more, so over 8 is expected. The leader's
  // grows from 3 to 30, and its two letters must widen it by more than 30.
  expect(high).toBeGreaterThan(height + 8)
  expect(leaderWide).toBeGreaterThan(leaderWidth + 30)
})

test('a layer that is coloured or switched off reaches what lies on it in blocks, arrays and the model of a sheet', () => {
  const drawing = testDrawing([core, line, array, layout, blockFeature])
  const walls = drawing.createLayer({ id: `7:${'0'.repeat(32)}:1`, name: 'Walls', color: '1' }, true)
  const other = drawing.createLayer({ id: `7:${'0'.repeat(32)}:2`, name: 'Doors', color: '2' }, true)
  const segment = { typeName: 'line', x1: 0, y1: 0, x2: 9, y2: 0, layerId: walls.selId }
  // The references lie on Doors, so Walls can be found only by looking at the line inside them.
  const block = (...nestedEntities: object[]) => {
    const definition = drawing.createExtract<DbExtract>({ nestedEntities })
    drawing.addExtract(definition)
    return { extractId: definition.selId, layerId: other.selId }
  }
  const reference = block({ typeName: 'blockReference', ...block(segment) })
  const { typeName, ...attrs } = segment
  const make = (name: string, record: object) => drawing.createNormalEntity(name, { parent_id: drawing.id, ...record })
  const grid = { base: { x: 0, y: 0 }, row: 2, column: 1, rowSpacing: 5, columnSpacing: 5, rotate: 0 }
  // Three ways to show the line on Walls: directly, through a block within a block, and through an
  // array of such blocks.
  const users = [
    make(typeName, attrs),
    make('blockReference', reference),
    make('rectArray', { ...grid, layerId: other.selId, dataArray: [{ typeName: 'blockReference', attrs: reference }] }),
  ]
  // This last block holds a line on Doors. It is in the drawing but not among the users, so a
  // change of Walls must not report it.
  drawing.addEntity([...users, make('blockReference', block({ ...segment, layerId: other.selId }))])
  // With a sheet active, the model's entities are no longer the active ones, as the empty list
  // confirms. The changes must reach them all the same.
  enterTable(drawing, drawing.createNormalEntity<LayoutLike>('layout', { name: 'A', parent_id: drawing.id }))
  drawing.activeLayoutIndex = 0
  expect(drawing.activeEntities).toEqual([])

  const told: DbEntity[][] = []
  // The event may bring one entity or a list; both are kept as a list, one for each event.
  drawing.events.onUpdateEntity.addEventListener((entities) => told.push([entities].flat()))
  const colors = () =>
    users.map((user) => {
      const renderer = recordingRenderer()
      if (user.display) user.draw(renderer, renderOptions)
      // Repeated colours count once, so '1' means that nothing was drawn in another colour. An
      // entity that isn't displayed and a block that draws no lines both give ''.
      return [
        ...new Set(renderer.calls.filter(({ op }) => op === 'drawPoints').map(({ args }) => args[1].color)),
      ].join()
    })
  expect(colors()).toEqual(['1', '1', '1'])
  walls.onUpdate({ ...walls.attrs, color: '5' })
  expect(colors()).toEqual(['5', '5', '5'])
  walls.onUpdate({ ...walls.attrs, visible: false })
  expect(colors()).toEqual(['', '', ''])
  // The hidden line no longer counts, so the box ends at 0 instead of 9.
  expect(users[1].bbox()).toMatchObject({ minX: 0, maxX: 0 })
  // Two changes give two events, each with the three users once and in order.
  expect(told).toEqual([users, users])
})
