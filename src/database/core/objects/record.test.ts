import { expect, test } from 'vitest'
import { carryOver, type ObjectAttrs } from './record.ts'

const hash = 'a'.repeat(32)
const id = (index: number) => `4:${hash}:${index}`
const line = { id: id(1), x1: 0, y1: 0, x2: 10, y2: 0, color: '1', reactorIds: [id(2), id(3)] }
const wall = { id: id(1), position: { x: 0, y: 0 }, rotate: 0, customedProps: { width: 200, height: 3000 } }
const style = { id: id(1), arrowSize: 2, textHeight: 3, marks: [1, 2] }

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
    what: 'numbers of a style',
    base: style,
    theirs: { arrowSize: 5 },
    ours: { textHeight: 6 },
    both: { arrowSize: 5, textHeight: 6 },
    isTable: true,
  },
]

test.each(cases)('two people change $what', ({ base, theirs, ours, both, isTable }) => {
  const merged = carryOver({ ...base, ...theirs }, base, { ...base, ...ours }, !isTable)
  expect(merged).toEqual({ ...base, ...both })
})
