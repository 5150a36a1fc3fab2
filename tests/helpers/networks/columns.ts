/*
 * Tries columns together with the labels that number them and the chains that measure them from
 * their axes. `draw` and the acts change the drawing, and `see` turns it into corners, label
 * points, chains and axes. The checks compare these with the state before the step, because a
 * label or chain is matched to its column by where it pointed then, not by a stored link. Columns
 * are numbered and measured through the editor's commands, which work on the selection set
 * beforehand.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Chain, chainOf, wrongFigures } from './chains.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { apart, beside, near, place, type Straight } from './shapes.ts'
import { act, changeOf } from './steps.ts'

interface Column {
  id: string
  corners: Point[]
  /** As it lies. */
  size: string
}
interface Network {
  columns: Column[]
  /** Numbers at columns. */
  labels: { id: string; text: string; at: Point }[]
  chains: Chain[]
  axes: Pick<Straight, 'start' | 'end'>[]
}

const [COLUMN, LABEL, CHAIN, AXIS] = ['pillar', 'mLeader', 'continueDimension', 'line']
const sizes = [400, 500, 600]

function columnOf(entity: DbEntity): Column {
  const { position, horizontalSpace: width, verticalSpace: depth, rotate = 0 } = entity.attrs
  const angle = (rotate * Math.PI) / 180
  // The corners go round the column in one direction, and turning keeps their order. `isAt` relies
  // on this to have the inside on the same side of all four edges, and the check of distances
  // finds a corner again by its index.
  const corners = [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ].map(([right, up]) => {
    const [x, y] = [(right * width) / 2, (up * depth) / 2]
    return {
      x: position.x + x * Math.cos(angle) - y * Math.sin(angle),
      y: position.y + x * Math.sin(angle) + y * Math.cos(angle),
    }
  })
  // Measured over the turned corners: a column of 400 by 600 turned by 90 degrees becomes
  // "600x400". Rounding removes what the sine and cosine leave behind.
  const [across, along] = (['x', 'y'] as const).map((axis) => {
    const places = corners.map((corner) => corner[axis])
    return Math.round(Math.max(...places) - Math.min(...places))
  })
  return { id: nameOf(entity), corners, size: `${across}x${along}` }
}
/** Whether a point lies in a column or at its edge. */
const isAt = ({ corners }: Column, point: Point): boolean =>
  corners.every((start, i) => beside({ start, end: corners[(i + 1) % 4] }, point).aside > -1)
/**
 * Compares the upright boxes around both columns with a tolerance of 1, so turned columns may
 * count as touching though a gap lies between them. A box that ends at x = 200 touches one that
 * begins at 200.5, since 200 > 199.5.
 */
const touch = (a: Column, b: Column): boolean =>
  (['x', 'y'] as const).every((axis) => {
    const [own, its] = [a, b].map(({ corners }) => corners.map((corner) => corner[axis]))
    return Math.max(...own) > Math.min(...its) - 1 && Math.max(...its) > Math.min(...own) - 1
  })

const numbers: Check<Network> = {
  name: 'Numbers of columns',
  faults({ now, before, step }) {
    // These steps bring back another state of the drawing, so where a label pointed just before
    // tells nothing about it.
    if (step?.act === 'undo' || step?.act === 'redo') return []
    const lost = now.labels.flatMap(({ id, text, at }) => {
      const former = before.labels.find((one) => one.id === id)
      // The column is looked up where the label pointed before the step. A label that is new, or
      // that pointed at no column, has none and is passed over.
      const was = former && before.columns.find((one) => isAt(one, former.at))
      const column = was && now.columns.find((one) => one.id === was.id)
      if (!was) return []
      if (!column && !now.columns.some((one) => isAt(one, at)))
        return [`${id} says ${text} of ${was.id}, which is gone`]
      // Put to another one it belongs to that.
      return now.columns.some((one) => isAt(one, at))
        ? []
        : [`${id} (${text}) points at ${place(at)}, and ${was.id} isn't there`]
    })
    // The comparison of numbers with sizes goes on only after the `number` act, or when there is
    // no step at all. After other acts a column may rightly lack a number or have an outdated one.
    if (lost.length || (step && step.act !== 'number')) return lost
    // They were just dealt anew.
    const alone = now.columns.filter((column) => !now.columns.some((one) => one !== column && touch(one, column)))
    const told = alone.map((column) => ({
      column,
      texts: now.labels.filter(({ at }) => isAt(column, at)).map(({ text }) => text),
    }))
    return told.flatMap(({ column, texts }) => {
      if (texts.length !== 1) return [`${column.id} has the numbers ${texts}`]
      // Equal numbers have to go with equal sizes, both ways. If a 400x500 and a 500x500 share a
      // number, true differs from false and the pair is reported, and so are two of 400x500 with
      // different numbers.
      const other = told.find((one) => (one.texts[0] === texts[0]) !== (one.column.size === column.size))
      return other ? [`${column.id} is ${texts}, and ${other.column.id} ${other.texts}`] : []
    })
  },
}

const distances: Check<Network> = {
  name: 'Distances at columns',
  faults: ({ now, before, step, touched, handled }) =>
    now.chains.flatMap((chain) => {
      const wrong = wrongFigures(chain)
      const former = before.chains.find((one) => one.id === chain.id)
      const isByHand = handled.has(chain.id) || touched.has(chain.id)
      // Wrong figures are reported whatever the step was. Whether the chain followed its columns
      // is asked only if it existed before and nobody selected or moved it.
      if (wrong || !former || isByHand || step?.act === 'undo' || step?.act === 'redo') return wrong ?? []
      const row = { start: chain.ends[0], end: chain.ends[chain.ends.length - 1] }
      const along = (point: Point) => beside(row, point).ahead
      return former.ends.flatMap((old) => {
        // It may measure the axis there.
        if (before.axes.some((axis) => Math.abs(beside(axis, old).aside) < 1)) return []
        // Exactly one column may have a corner at the old end. With two it would be unclear which
        // of them the chain should follow.
        const was = before.columns.filter(({ corners }) => corners.some((corner) => near(corner, old, 1)))
        const column = was.length === 1 && now.columns.find(({ id }) => id === was[0].id)
        // A column that was erased can't be followed, and a chain shorter than 1 gives no
        // direction to measure along.
        if (!column || apart(row.start, row.end) < 1) return []
        const corner = column.corners[was[0].corners.findIndex((one) => near(one, old, 1))]
        // Only the position along the chain counts, as its points may lie beside the corner. If
        // the corner went from 200 to 500 along it, some end has to be within 1 of 500.
        const isMet = chain.ends.some((end) => Math.abs(along(end) - along(corner)) < 1)
        return isMet ? [] : [`${chain.id} (${chain.figures}) has left ${column.id} at ${place(corner)}`]
      })
    }),
}

const p = (x: number, y: number): Point => ({ x, y })
const column = (person: Draughtsman, position: Point, width: number, depth: number) =>
  person.change([], (transaction) => {
    transaction.newEntity(COLUMN, { position, horizontalSpace: width, verticalSpace: depth })
  })

/**
 * The part of the command's jig that `number` calls. It is reached by a cast through unknown, so
 * the compiler won't notice if the jig changes.
 */
interface Merging {
  groups: { serialNumber: string }[]
  executeAddNumber(numbers: readonly string[]): void
  onSave(): void
}
/** Numbers all columns anew. */
async function number(person: Draughtsman): Promise<void> {
  const { drawing, editor } = person
  const all = person.entities(COLUMN)
  if (!all.length) return
  drawing.selectSet.reset()
  drawing.selectSet.addEntities(all)
  await editor.triggerCmd('columnMerge', { params: { outputScale: 50 } })
  // The jig belongs to the running command, so it is fetched after the trigger and used before
  // leaving. Each group gets its number first, and then all is saved.
  const work = editor.activeCmd?.jig as unknown as Merging
  work.executeAddNumber(work.groups.map(({ serialNumber }) => serialNumber))
  work.onSave()
  await person.leave()
}
async function measure(person: Draughtsman, at: Point): Promise<void> {
  const found = person.nearest([COLUMN], at)
  if (!found) return
  const { drawing, editor } = person
  drawing.selectSet.reset()
  // The command gets the one column and all axes. If it is still running after the trigger, Enter
  // goes to it before it is left.
  drawing.selectSet.addEntities([found, ...person.entities(AXIS)])
  await editor.triggerCmd('columnPositionDimension', { params: { edgeCount: 4 } })
  if (editor.activeCmd) editor.key('Enter')
  await person.leave()
}

const found = { lines: [COLUMN], others: [LABEL, CHAIN] }

/** Columns on their axes, with numbers and distances. */
export const columns: Discipline<Network> = {
  name: 'columns',
  ...found,
  // A chain that was moved by hand may meet another column by chance.
  lineOf: (entity) => {
    // Anything but a chain has no ends here, so no column is found for a label.
    const { ends } = entity.typeName === CHAIN ? chainOf(entity) : { ends: [] }
    const isMeasured = (one: DbEntity) =>
      columnOf(one).corners.some((corner) => ends.some((end) => near(corner, end, 1)))
    return entity.drawing.entities().find((one) => one.typeName === COLUMN && isMeasured(one))
  },
  async draw(person) {
    await person.change([], (transaction) => {
      const layerId = upsertLayerByAttrs(transaction, { name: 'AXIS' })
      for (const x of [0, 5000, 10_000]) transaction.newEntity(AXIS, { layerId, x1: x, y1: -2000, x2: x, y2: 8000 })
      for (const y of [0, 6000]) transaction.newEntity(AXIS, { layerId, x1: -2000, y1: y, x2: 12_000, y2: y })
    })
    // Each width stands in both rows, which gives `number` pairs of equal size as well as
    // different ones. Columns are shifted by 0, 100 and 200 from their axes, so the distances to
    // the two sides differ for the later ones.
    for (const [i, x] of [0, 5000, 10_000].entries())
      for (const y of [0, 6000]) await column(person, p(x + 100 * i, y), sizes[i], 500)
    await number(person)
    for (const at of [p(0, 0), p(5000, 6000)]) await measure(person, at)
  },
  acts: {
    ...commonActs(found),
    column: act(
      5,
      (dice) => ({ at: dice.place(), width: dice.pick(sizes), depth: dice.pick(sizes) }),
      (person, { at, width, depth }) => column(person, at, width, depth),
    ),
    axis: act(
      4,
      (dice) => ({ at: dice.place(), by: dice.offset() }),
      async (person, { at, by }) => {
        const axis = person.nearest([AXIS], at)
        if (axis) await person.move([axis], by)
      },
    ),
    size: changeOf(COLUMN, (dice) => [
      { key: 'horizontalSpace', value: dice.pick(sizes) },
      { key: 'verticalSpace', value: dice.pick(sizes) },
    ]),
    number: act(5, () => ({}), number),
    measure: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => measure(person, at),
    ),
  },
  // A label's `at` is the first point of its first leader, and the check of numbers tests whether
  // that lies in a column.
  see: (person) => ({
    columns: person.entities(COLUMN).map(columnOf),
    labels: person.entities(LABEL).map((entity) => ({
      ...{ id: nameOf(entity), text: deltaText(entity.attrs.textContent), at: entity.attrs.leaders[0][0][0] },
    })),
    chains: person.entities(CHAIN).map(chainOf),
    axes: person.entities(AXIS).map(({ attrs: { x1, y1, x2, y2 } }) => ({ start: p(x1, y1), end: p(x2, y2) })),
  }),
  checks: [numbers, distances],
}
