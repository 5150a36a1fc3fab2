/*
 * Holds two scenes: a text with a table, and two sheets of which one shows a part of the plan. The
 * deeds look up their table, entity or sheet when they run, then change it inside a transaction or
 * through the functions of the user interface. Sheets are found by name, so a deed that renames
 * one also decides which later deeds still find it.
 */
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { LayoutLike } from '#database/core/drawing/drawing.ts'
import { buildTableAttributes } from '#database/entities/table/geoTable.ts'
import { changeCells } from '#database/entities/table/cellMenu.ts'
import type { DbTable } from '#database/entities/table/table.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { deleteLayout, renameLayout } from '#ui/frame/sheets.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { type Deed, p, scene } from './scene.ts'

const text = (words: string) => JSON.stringify([{ insert: words }])
/**
 * Sets the property on the first entity of the type only. With none of that type the list is
 * empty.
 */
const property =
  (type: string, key: string, value: unknown): Deed =>
  (person) =>
    person.setProperty(person.entities(type).slice(0, 1), key, value)

// ----- texts and tables -----

const table = (person: Draughtsman) => person.entities('table')[0] as DbTable
/**
 * The work changes the table itself, and updateEntity then reports it to the transaction. Both
 * happen within one change, so a deed makes one step of it.
 */
const changeTable =
  (work: (table: DbTable) => void): Deed =>
  (person) =>
    person.change([table(person)], (transaction) => {
      work(table(person))
      transaction.updateEntity(table(person))
    })
const write = (row: number, col: number, words: string): Deed =>
  changeTable((one) => {
    // Builds new rows and replaces only the contents of the one cell that is meant; its other
    // attributes and the other cells are taken over. For write(0, 1, '10') that is the second cell
    // of the first row.
    const cells = one.attrs.cells.map((line, r) =>
      line.map((cell, c) => (r === row && c === col ? { ...cell, contents: [{ content: text(words) }] } : cell)),
    )
    one.replaceAttrs({ ...one.attrs, cells })
  })
/**
 * The area is a single cell, with equal first and last row and column, so the operation works from
 * one row or one column.
 */
const menu = (operation: 'insertUpRow' | 'insertRigtCol' | 'RemoveRow', row: number, col: number): Deed =>
  changeTable((one) => changeCells(one, { topRow: row, bottomRow: row, leftCol: col, rightCol: col }, operation))

/** A text and a table. */
export const writings = scene(
  'writings',
  async (person) => {
    await person.change([], (transaction) => {
      const font = { fileName: 'tiny', textSize: 0, widthFactor: 1 }
      const { selId } = transaction.newTextStyle({ name: 'Tiny', ...font, current: true, standard: true })
      // The style has to be made first, because the text and the table both refer to it by this
      // id.
      const ownStyle = { textStyleId: selId }
      transaction.newEntity('multiText', {
        ...ownStyle,
        position: p(0, 500),
        fontSize: 3.5,
        rotate: 0,
        width: 0,
        delta: text('A1'),
      })
      // The cells are filled only after this transaction, in changes of their own, as write finds
      // the table among the entities of the person.
      transaction.newEntity('table', {
        ...buildTableAttributes({ rows: 3, cols: 3, ...ownStyle }),
        position: p(100, 0),
      })
    })
    // Rows that are alike can't be told apart.
    for (const [row, words] of ['A', '0', '1'].entries()) await write(row, 0, words)(person)
  },
  {
    'size of text': property('multiText', 'fontSize', 7),
    'turn of text': property('multiText', 'rotate', 90),
    'colour of text': property('multiText', 'color', '1'),
    'move text': (person) => person.move(person.entities('multiText'), p(20, 0)),
    'first cell': write(0, 0, 'g'),
    'second cell': write(0, 1, '10'),
    'last cell': write(2, 2, '1-0'),
    'row more': menu('insertUpRow', 1, 0),
    'column more': menu('insertRigtCol', 0, 1),
    'row less': menu('RemoveRow', 1, 0),
    'move table': (person) => person.move(person.entities('table'), p(0, -40)),
  },
)

// ----- sheets -----

const sheet = ({ drawing }: Draughtsman, name: string) =>
  drawing.layouts.find((layout) => layout.attrs.name === name) as (LayoutLike & DbObject) | undefined
/**
 * The functions for sheets get just a drawing, its view and a formatMessage that returns the id of
 * a message as its text, so no translations have to be loaded.
 */
const editorOf = ({ drawing, editor: { drawingView } }: Draughtsman) =>
  ({ drawing, drawingView, intl: { formatMessage: (id: string) => id } }) as unknown as VelmoraEditor2d
const onSheet =
  (type: string, change: (record: ObjectAttrs) => object): Deed =>
  async (person) => {
    const one = sheet(person, 'Plan')
      ?.entities()
      .find(({ typeName }) => typeName === type)
    // Nothing happens if the entity is gone or no sheet is called Plan, as after 'rename plan'.
    if (one)
      await person.change([one], (transaction) => {
        // The change returns only the keys that differ, worked out from the present attributes: a
        // viewport centred at (150, 100) goes to (170, 100), and again to (190, 100) if the deed
        // is repeated.
        one.replaceAttrs({ ...one.attrs, ...change(one.attrs) })
        transaction.updateEntity(one)
      })
  }
const newSheet =
  (name: string): Deed =>
  (person) =>
    person.change([], (transaction) => void transaction.newLayout(name))
const rename =
  (from: string, to: string): Deed =>
  async (person) => {
    const layout = sheet(person, from)
    if (layout) await person.run(() => renameLayout(editorOf(person), layout, to))
  }

/** Two sheets, one of them with a part of the plan. */
export const sheets = scene(
  'sheets',
  async (person) => {
    await person.click('drawLine', {}, p(0, 0), p(3000, 2000))
    await person.change([], (transaction) => {
      // Both entities below name this sheet as their parent, so it is made before them.
      const plan = transaction.newLayout('Plan')
      transaction.newLayout('Details')
      // The numbers belong together: a frame 200 high at a scale of 0.01 shows 200 / 0.01 = 20,000
      // of the plan, and at 0.02 it shows 10,000. The centre is the middle of the line drawn
      // above.
      const shown = { innerCenter: p(1500, 1000), innerHeight: 20_000, customScale: 0.01 }
      const frame = { center: p(150, 100), width: 280, height: 200 }
      transaction.newEntity('viewport', { parent_id: plan.selId, ...frame, ...shown })
      transaction.newEntity('line', { parent_id: plan.selId, x1: 0, y1: 0, x2: 100, y2: 0 })
    })
  },
  {
    'new sheet': newSheet('Section'),
    'other new sheet': newSheet('Facade'),
    'rename plan': rename('Plan', 'Ground floor'),
    'rename details': rename('Details', 'Joints'),
    'delete details': async (person) => {
      // After 'rename details' there is no sheet of this name, and nothing is deleted.
      const layout = sheet(person, 'Details')
      if (layout) await person.run(() => deleteLayout(editorOf(person), layout))
    },
    'move viewport': onSheet('viewport', ({ center }) => ({ center: p(center.x + 20, center.y) })),
    'scale of viewport': onSheet('viewport', () => ({ customScale: 0.02, innerHeight: 10_000 })),
    'part in viewport': onSheet('viewport', () => ({ innerCenter: p(500, 500) })),
    'line on sheet': onSheet('line', () => ({ y2: 50 })),
  },
)
