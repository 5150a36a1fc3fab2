import { formatMessage } from '#common/program/messages.ts'
import { expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import core from '#database/core/feature.ts'
import block from '#database/entities/block/feature.ts'
import multiText from '#database/entities/multiText/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { lineItem } from '#geometry/polyline/items.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import shared from '../../../shared/feature.ts'
import type { DbArchAreaLineGroup } from './areaLineGroup.ts'
import feature from './feature.ts'
import {
  type Formula,
  formulaValues,
  isFormulaUsed,
  namesFor,
  newFormula,
  newTab,
  nextAreaLineName,
  type Operator,
} from './formulas.ts'

type Item = [name: string, symbol: Operator, factor: number, next?: Operator]
const formula = (name: string, ...items: Item[]): Formula => ({
  id: '0',
  name,
  detail: items.map(([ALCName, symbol, factor, nextFormulaItemSymbol]) => ({
    ALCName,
    symbol,
    factor,
    nextFormulaItemSymbol,
  })),
})
const areas = new Map([
  ['A', 120],
  ['B', 30],
  ['ten', 10],
  ['two', 2],
  ['three', 3],
  ['none', 0],
])

test.each<[string, Item[], number]>([
  [
    'balconies by half',
    [
      ['A', 'x', 1, '+'],
      ['B', 'x', 0.5],
    ],
    135,
  ],
  [
    'products first',
    [
      ['ten', 'x', 1, '+'],
      ['two', 'x', 1, 'x'],
      ['three', 'x', 1],
    ],
    16,
  ],
  [
    'from left to right',
    [
      ['A', 'x', 1, '-'],
      ['ten', 'x', 1, '-'],
      ['two', 'x', 1],
    ],
    108,
  ],
  [
    'nothing where an area is 0, with what joins it',
    [
      ['none', '+', 5, 'x'],
      ['A', 'x', 1],
    ],
    120,
  ],
  ['nothing for a name that nobody has', [['?', 'x', 1]], 0],
  [
    'a quotient by 0 as 0',
    [
      ['A', '/', 0, '+'],
      ['B', 'x', 1],
    ],
    30,
  ],
])('a formula counts %s', (_, items, expected) => {
  expect(formulaValues([formula('F', ...items)], areas).get('F')).toBe(expected)
})

test('formulas that name each other in a ring are counted without the link that closes it', () => {
  const tab = [
    formula('F', ['G', 'x', 1, '+'], ['A', 'x', 1]),
    formula('G', ['H', 'x', 1, '+'], ['B', 'x', 1]),
    formula('H', ['F', 'x', 1, '+'], ['two', 'x', 1]),
    formula('I', ['F', 'x', 2]),
  ]
  expect([...formulaValues(tab, areas)]).toEqual([
    ['F', 152],
    ['G', 32],
    ['H', 2],
    ['I', 304],
  ])
  const [first, , third] = tab
  const chain = [formula('F', ['G', 'x', 1]), tab[1], formula('H', ['A', 'x', 1]), tab[3]]
  expect(namesFor(chain, 'H', ['A'])).toEqual(['A'])
  expect(namesFor(chain, 'G', ['A'])).toEqual(['A', 'H'])
  expect([third, first].map(({ name }) => isFormulaUsed(chain, name))).toEqual([true, true])
  expect([isFormulaUsed(chain, 'I'), isFormulaUsed(chain, 'I', ['I'])]).toEqual([false, true])
})

test('new lines, tabs and formulas are numbered behind the last', () => {
  const line = (number: number) => `${formatMessage('arch.newName.areaLine')}${number}`
  const named = (names: string[]) => nextAreaLineName(names.map((name) => ({ name })))
  expect([named([]), named([line(2), line(7), 'Hof'])]).toEqual([line(1), line(8)])
  const tab = newTab([])
  const own = formatMessage('arch.newName.formulaTab')
  expect([tab.tagName, newTab([tab]).tagName, newFormula([]).id, newFormula([tab]).id]).toEqual([
    `${own}1`,
    `${own}2`,
    '0',
    '0',
  ])
  expect(newFormula([{ ...tab, formulas: [{ ...newFormula([]), id: '4' }] }]).id).toBe('5')
})

const p = (x: number, y: number): Point => ({ x, y })
const box = (x: number, y: number, size: number): PolylineItem[] => {
  const corners = [p(x, y), p(x + size, y), p(x + size, y + size), p(x, y + size)]
  return corners.map((corner, i) => lineItem(corner, corners[(i + 1) % 4]))
}
/** Two squares that share the corner (4000, 4000). */
async function group(props: object = {}): Promise<[DbArchAreaLineGroup, FakeEditor]> {
  const editor = new FakeEditor([core, block, polyline, multiText, shared, feature])
  const t = new BatchRequestTransaction(editor.drawing)
  const areaLines = [
    { name: 'A', dataArray: box(0, 0, 4000) },
    { name: 'B', dataArray: box(4000, 4000, 2000) },
  ]
  const made = t.newEntity<DbArchAreaLineGroup>('areaLine', { customedProps: { areaLines, ...props } })
  await t.commit('test')
  return [made, editor]
}
const squares = (made: DbArchAreaLineGroup) => [...made.getAreas().values()]

test('a group shows its lines and their names, and counts them', async () => {
  const [made] = await group()
  expect(made.entities().map(({ typeName }) => typeName)).toEqual([
    'polylinePlus',
    'polylinePlus',
    'multiText',
    'multiText',
  ])
  expect(made.entities()[2].attrs.position).toEqual(p(2000, 2000))
  expect(squares(made)).toEqual([16, 4])
  expect((await group({ showName: false }))[0].entities()).toHaveLength(2)
})

test('a shared corner is dragged in one line alone; the frame takes all along', async () => {
  const [made] = await group()
  const grips = made.getGripPoints()
  expect(grips.at(-1)).toEqual({ ...p(3000, 3000), type: 'border', scaleX: 6300, scaleY: 6300 })
  const corner = grips.findIndex(({ x, y }) => x === 4000 && y === 4000)
  made.moveGripPointsAt(corner, p(5000, 5000), undefined, made.clone())
  expect(squares(made)).toEqual([20, 4])
  made.moveGripPointsAt(grips.length - 1, p(13_000, 3000))
  expect([squares(made), made.getPolyLinesBbox().minX]).toEqual([[20, 4], 10_000])
})

test('stretching takes the corners in the window, moving and turning the whole', async () => {
  const [made] = await group()
  const right = made.getSelectPoints({ x: 5000, y: 7000, width: 2000, height: 4000 })
  expect(right.map(({ index }) => index)).toEqual([6, 7])
  made.updateStretchModel(right, p(1000, 0))
  expect(squares(made)).toEqual([16, 6])
  made.rotate(Math.PI / 2)
  made.translate(p(0, 100))
  expect(squares(made).map(Math.round)).toEqual([16, 6])
  expect(made.getEndPoints()[1]).toEqual({ x: expect.closeTo(0), y: 4100 })
})
