/*
 * Checks how carryOver puts one person's change onto a record that another has changed meanwhile.
 * Each case names a base and what either person makes of it; theirs becomes the present record,
 * and the step from base to ours is carried onto it. The samples differ in what decides the way of
 * merging: ends of a line, places, lists of points, lists of cells, links and plain numbers. The
 * last two tests carry single steps to and fro, as when a change is taken back or done again.
 */
import { expect, test } from 'vitest'
import { carryOver, type ObjectAttrs } from './record.ts'

const hash = 'a'.repeat(32)
/**
 * A list is merged as links only if each entry passes isId or isCid, so the samples need ids of
 * the full form.
 */
const id = (index: number) => `4:${hash}:${index}`
/**
 * The four numbers are read as two ends. When one shortens the line to x2 = 4 and the other turns
 * it to run from (20, 5) to (20, 15), the end lands at 4/10 of the turned line, which is (20, 9).
 */
const line = { id: id(1), x1: 0, y1: 0, x2: 10, y2: 0, color: '1', reactorIds: [id(2), id(3)] }
/**
 * The position of an entity is kept apart from its shape and merged as a shift: 5, 1 by one and
 * -2, 0 by the other give 3, 1. The parameters are merged key by key.
 */
const wall = { id: id(1), position: { x: 0, y: 0 }, rotate: 0, customedProps: { width: 200, height: 3000 } }
/**
 * Carried over as a table, where no key counts as part of a shape, so each number is merged alone.
 */
const style = { id: id(1), arrowSize: 2, textHeight: 3, marks: [1, 2] }

/**
 * None of these keys makes up a shape, so size, turn and place from two people all go together.
 */
const text = { id: id(1), position: { x: 0, y: 0 }, fontSize: 3, rotate: 0 }
const cell = (content: string) => ({ contents: [{ content }], color: '1' })
/**
 * The cells hold neither points nor bare numbers, so rows, and the cells within them, are merged
 * one by one instead of coming from one side.
 */
const table = {
  id: id(1),
  rows: 2,
  cells: [
    [cell('a'), cell('b')],
    [cell('c'), cell('d')],
  ],
}
/**
 * A list of points is a shape and is merged as such. After a quarter turn that takes x, y to 20 -
 * y, x, a corner which the other has pulled to (12, 9) belongs at (11, 12).
 */
const path = {
  id: id(1),
  points: [
    { x: 0, y: 0 },
    { x: 5, y: 0 },
    { x: 9, y: 0 },
    { x: 9, y: 9 },
  ],
}
/**
 * Both pull start and end in ways that don't fit together, so the whole shape comes from ours. The
 * radius counts as one of its sizes and goes back to 9, although theirs had made it 3.
 */
const arc = { id: id(1), start: { x: 0, y: 0 }, end: { x: 5, y: 0 }, radius: 9, isSweep: false }
/**
 * The entries have an id, so they don't pass for a list of points, and two people may change
 * different attributes of the same one.
 */
const reference = { id: id(1), overrides: [{ id: id(7), attrs: { visible: true, color: '1' } }] }

/**
 * Theirs, ours and both name only what differs from the base. They are laid over it at the top
 * level, so a nested group such as customedProps has to be given in full. An attribute set to
 * undefined is one that has been taken out.
 */
const cases: { what: string; base: ObjectAttrs; theirs: object; ours: object; both: object; isTable?: boolean }[] = [
  {
    what: 'a place and a colour',
    base: line,
    theirs: { x1: 5, x2: 15 },
    ours: { color: '2' },
    both: { x1: 5, x2: 15, color: '2' },
  },
  { what: 'the same colour', base: line, theirs: { color: '2' }, ours: { color: '3' }, both: { color: '3' } },
  {
    what: 'a turn and a move',
    base: line,
    theirs: { y2: 10, x2: 0 },
    ours: { x1: 5, x2: 15 },
    both: { x1: 5, x2: 5, y2: 10 },
  },
  {
    what: 'how long a line is, and where it points',
    base: line,
    theirs: { x2: 4 },
    ours: { x1: 20, y1: 5, x2: 20, y2: 15 },
    both: { x1: 20, y1: 5, x2: 20, y2: 9 },
  },
  {
    what: 'the side to which a line lies, and how long it is',
    base: line,
    theirs: { x1: 30, x2: 20 },
    ours: { x1: -5 },
    both: { x1: 35, x2: 20 },
  },
  {
    what: 'the first links of both',
    base: line,
    theirs: { customedProps: { datumIds: [id(4)] } },
    ours: { customedProps: { datumIds: [id(5)] } },
    both: { customedProps: { datumIds: [id(4), id(5)] } },
  },
  {
    what: 'links, one more and one less',
    base: line,
    theirs: { reactorIds: [id(2), id(3), id(4)] },
    ours: { reactorIds: [id(3), id(5)] },
    both: { reactorIds: [id(3), id(4), id(5)] },
  },
  {
    what: 'how far a line has gone the same way',
    base: line,
    theirs: { x1: 5, x2: 15 },
    ours: { x1: -2, x2: 8 },
    both: { x1: 3, x2: 13 },
  },
  {
    what: 'a place',
    base: wall,
    theirs: { position: { x: 5, y: 1 } },
    ours: { position: { x: -2, y: 0 } },
    both: { position: { x: 3, y: 1 } },
  },
  {
    what: 'two parameters',
    base: wall,
    theirs: { customedProps: { width: 300, height: 3000 } },
    ours: { customedProps: { width: 200, height: 2500 } },
    both: { customedProps: { width: 300, height: 2500 } },
  },
  {
    what: 'a turn and a move',
    base: wall,
    theirs: { rotate: 90 },
    ours: { position: { x: 7, y: 0 } },
    both: { rotate: 90, position: { x: 7, y: 0 } },
  },
  {
    what: 'an attribute that goes',
    base: line,
    theirs: { x1: 5 },
    ours: { color: undefined },
    both: { x1: 5, color: undefined },
  },
  {
    what: 'the size and the turn of a text, which one moves as well',
    base: text,
    theirs: { fontSize: 5, position: { x: 1, y: 0 } },
    ours: { rotate: 90, position: { x: 0, y: 2 } },
    both: { fontSize: 5, rotate: 90, position: { x: 1, y: 2 } },
  },
  {
    what: 'two cells of one row, and another row',
    base: table,
    theirs: {
      cells: [
        [cell('A'), cell('b')],
        [cell('e'), cell('f')],
        [cell('c'), cell('d')],
      ],
    },
    ours: {
      cells: [
        [cell('a'), cell('B')],
        [cell('c'), cell('D')],
      ],
    },
    both: {
      cells: [
        [cell('A'), cell('B')],
        [cell('e'), cell('f')],
        [cell('c'), cell('D')],
      ],
    },
  },
  {
    what: 'a row each, both empty, in different places',
    base: table,
    theirs: { cells: [[cell(''), cell('')], ...table.cells] },
    ours: { cells: [...table.cells, [cell(''), cell('')]] },
    both: { cells: [[cell(''), cell('')], ...table.cells, [cell(''), cell('')]] },
  },
  {
    what: 'the order of rows, and a cell in one of them',
    base: table,
    theirs: { cells: [[cell('A'), cell('b')], table.cells[1]] },
    ours: { cells: [table.cells[1], table.cells[0]] },
    both: { cells: [table.cells[1], [cell('A'), cell('b')]] },
  },
  {
    what: 'a corner more, and another one pulled',
    base: path,
    theirs: { points: [...path.points.slice(0, 3), { x: 12, y: 5 }, path.points[3]] },
    ours: { points: [{ x: 0, y: 1 }, ...path.points.slice(1)] },
    both: { points: [{ x: 0, y: 1 }, ...path.points.slice(1, 3), { x: 12, y: 5 }, path.points[3]] },
  },
  {
    what: 'a corner less, and all moved',
    base: path,
    theirs: { points: path.points.map(({ x, y }) => ({ x: x + 1, y })) },
    ours: { points: path.points.slice(1) },
    both: { points: path.points.slice(1).map(({ x, y }) => ({ x: x + 1, y })) },
  },
  {
    what: 'a corner pulled, and all turned by a quarter',
    base: path,
    theirs: { points: [...path.points.slice(0, 3), { x: 12, y: 9 }] },
    ours: { points: path.points.map(({ x, y }) => ({ x: 20 - y, y: x })) },
    both: { points: [...path.points.slice(0, 3).map(({ x, y }) => ({ x: 20 - y, y: x })), { x: 11, y: 12 }] },
  },
  {
    what: 'all mirrored, and a corner pulled',
    base: path,
    theirs: { points: path.points.map(({ x, y }) => ({ x: 20 - x, y })) },
    ours: { points: [...path.points.slice(0, 3), { x: 12, y: 9 }] },
    both: { points: [...path.points.slice(0, 3).map(({ x, y }) => ({ x: 20 - x, y })), { x: 8, y: 9 }] },
  },
  {
    what: 'an arc, each in his own way',
    base: arc,
    theirs: { start: { x: 1, y: 0 }, end: { x: 4, y: 7 }, radius: 3 },
    ours: { start: { x: 0, y: 8 }, end: { x: 2, y: 2 }, isSweep: true },
    both: { start: { x: 0, y: 8 }, end: { x: 2, y: 2 }, isSweep: true },
  },
  {
    what: 'how layers of another drawing are shown',
    base: reference,
    theirs: {
      overrides: [
        { id: id(8), attrs: { color: '3' } },
        { id: id(7), attrs: { visible: false, color: '1' } },
      ],
    },
    ours: { overrides: [{ id: id(7), attrs: { visible: true, color: '2' } }] },
    both: {
      overrides: [
        { id: id(8), attrs: { color: '3' } },
        { id: id(7), attrs: { visible: false, color: '2' } },
      ],
    },
  },
  {
    what: 'numbers of a style',
    base: style,
    theirs: { arrowSize: 5 },
    ours: { textHeight: 6 },
    both: { arrowSize: 5, textHeight: 6 },
    isTable: true,
  },
]

test.each(cases)('two people change $what', ({ base, theirs, ours, both, isTable }) => {
  // Without isTable the record is taken for one with a shape, as carryOver does by default.
  const merged = carryOver({ ...base, ...theirs }, base, { ...base, ...ours }, !isTable)
  // toEqual takes a key that is undefined for a missing one, so a case can expect an attribute to
  // be gone.
  expect(merged).toEqual({ ...base, ...both })
})

test('what is laid over an object by one stays when the other takes his first change of it back', () => {
  // Each argument becomes an entry for the same id; without arguments the list is empty.
  const over = (...list: object[]) => ({ id: id(1), overrides: list.map((attrs) => ({ id: id(7), attrs })) })
  const [none, hidden, both, coloured] = [
    over(),
    over({ visible: false }),
    over({ visible: false, color: '3' }),
    over({ color: '3' }),
  ]
  // The entry has been taken away meanwhile, yet the colour that is added in this step must
  // arrive, without bringing back visible.
  expect(carryOver(none, hidden, both)).toEqual(coloured)
  // The other way round: taking back the first change removes visible alone and leaves the colour
  // in the entry.
  expect(carryOver(both, hidden, none)).toEqual(coloured)
  // Both make the entry for the first time, so it must end up as one with both attributes, not as
  // two with the same id.
  expect(carryOver(hidden, none, coloured)).toEqual(both)
  expect(carryOver(coloured, none, hidden)).toEqual(both)
  // Nobody else has written there, so the entry goes as a whole.
  expect(carryOver(hidden, hidden, none)).toEqual(none)
})

test('what others have written in a group stays when its making is taken back, and done again', () => {
  // The group text doesn't exist here, which carryOver reads as an empty one when the other
  // records have it.
  const without = { id: id(1) }
  const made = { id: id(1), text: { height: 5 } }
  const both = { id: id(1), text: { height: 5, gap: 2 } }
  const theirs = { id: id(1), text: { gap: 2 } }
  // Only height was made in this step, so only height goes; gap was written by somebody else and
  // keeps the group alive.
  expect(carryOver(both, made, without, false)).toEqual(theirs)
  // The step adds gap alone, so height doesn't come back with it.
  expect(carryOver(without, made, both, false)).toEqual(theirs)
  // Making the group again adds to what is there instead of replacing it.
  expect(carryOver(theirs, without, made, false)).toEqual(both)
  // The present record is the very one the step starts from, so its result is taken as it is and
  // no empty group stays behind.
  expect(carryOver(made, made, without, false)).toEqual(without)
})
