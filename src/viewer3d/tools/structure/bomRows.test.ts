/*
 * Checks the rows of the parts list against small hand-made trees, for both table types. Helpers
 * build parts, copies and groups, and each case gives a tree, a table type and the expected rows
 * as plain arrays.
 */
import { expect, test } from 'vitest'
import { type BomNode, bomRows, type TableType } from './bomRows.ts'

const part = (id: string, more: Partial<BomNode> = {}): BomNode => ({
  ...{ id, name: id.split(';')[0], type: 'tSolid', checked: true, subShapes: [] },
  ...more,
})
/**
 * The refName is what makes bomRows take a solid for a copy; the id shares its text before the ";"
 * with the original, so "Bolt;3" counts as "Bolt".
 */
const copy = (id: string) => part(id, { refName: id.split(';')[0] })
const group = (id: string, subShapes: BomNode[], checked = true) => part(id, { type: 'tCompound', subShapes, checked })

/** Three bolts: two beside the lid, of which one is a copy, and a copy in the lid. */
const assembly = (bolt: Partial<BomNode> = {}) =>
  group('Frame', [group('Lid', [copy('Bolt;3'), part('Nut')]), part('Plate'), part('Bolt', bolt), copy('Bolt;2')])

/**
 * Level rows read number, level, name, count on that level, total. Bolt has 2 and 3: two stand on
 * level 1, and the one in the lid adds to the total without a row of its own.
 */
const cases: [string, BomNode, TableType, (string | number)[][]][] = [
  [
    'tells all parts of an assembly before what they hold, and counts copies with their original',
    assembly(),
    'Level',
    [
      [1, 0, 'Frame', 1, 1],
      [2, 1, 'Lid', 1, 1],
      [3, 1, 'Plate', 1, 1],
      [4, 1, 'Bolt', 2, 3],
      [5, 2, 'Nut', 1, 1],
    ],
  ],
  [
    'tells each part once in the summary',
    assembly(),
    'Summary',
    [
      [1, 'Frame', 1],
      [2, 'Lid', 1],
      [3, 'Plate', 1],
      [4, 'Bolt', 3],
      [5, 'Nut', 1],
    ],
  ],
  [
    'keeps copies whose original was taken out',
    assembly({ checked: false }),
    'Summary',
    [
      [1, 'Frame', 1],
      [2, 'Lid', 1],
      [3, 'Plate', 1],
      [4, 'Bolt', 2],
      [5, 'Nut', 1],
    ],
  ],
  [
    'leaves out an assembly with all that it holds, and looks into equal ones',
    group('Frame', [group('Lid', [part('Nut')], false), group('Box;1', [part('Pin')]), group('Box;2', [part('Pin')])]),
    'Level',
    [
      [1, 0, 'Frame', 1, 1],
      [2, 1, 'Box', 2, 2],
      [3, 2, 'Pin', 2, 2],
      [4, 2, 'Pin', 2, 2],
    ],
  ],
]

test.each(cases)('the parts list %s', (_, tree, type, rows) => {
  // Values come in the order in which bomRows writes its columns, so moving a column there changes
  // these arrays.
  expect(bomRows([tree], type).map((row) => Object.values(row))).toEqual(rows)
})
