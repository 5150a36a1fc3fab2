/*
 * Describes the scene of the column tables: some deeds are a named act of the network with its
 * arguments, others are functions that work through the person directly.
 */
import { framesOf, tables } from '../networks/tables.ts'
import { networkScene, p } from './scene.ts'

/**
 * Opposite corners of a square that reaches 100,000 to each side of the origin.
 */
const everything = [p(-1e5, -1e5), p(1e5, 1e5)]

/** Tables of columns with their sections: a detail without a wall. */
export const columnTables = networkScene(tables, {
  fill: (person) => person.use('fillColumnTable', framesOf(person), ''),
  'move all': ['all', { window: everything, by: p(700, -1600) }],
  'wider section': ['size', { at: p(1100, 3800), key: 'width', value: 500 }],
  line: (person) => person.click('drawLine', {}, p(300, 2000), p(300, 2600)),
  'erase a text': (person) => person.use('destroy', person.entities('multiText').slice(0, 1)),
  'move a section': (person) => person.move(person.entities('rect').slice(0, 1), p(100, 0)),
})
