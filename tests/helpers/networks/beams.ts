/*
 * Tells how a plan of beams and columns is drawn first, by which acts dice change it, and what has
 * to hold of it afterwards. What see reads from the drawing becomes the plain network that the
 * checks get as now. The checks answer sentences about faults and an empty list when there are
 * none. They compare the edges that beams really show with where their widths, the columns and the
 * other beams would have them.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { type Check, commonActs, type Discipline } from './discipline.ts'
import { type Draughtsman, nameOf } from './draughtsman.ts'
import { awayFrom, beside, endsAt, isOn, lengthOf, meeting, NEAR, place, shared, type Straight } from './shapes.ts'
import { act } from './steps.ts'

interface Beam extends Straight {
  width: number
  /** Its edges as one sees them. */
  edges: Pick<Straight, 'start' | 'end'>[]
}
interface Column {
  id: string
  at: Point
  width: number
  depth: number
  /** Radians. */
  turn: number
}
interface Network {
  beams: Beam[]
  columns: Column[]
}

const BEAM = 'beam'
const COLUMN = 'pillar'
/**
 * The greatest of these also sets how far edges may reach in the check for spikes.
 */
const widths = [200, 300, 400]

function beamOf(entity: DbEntity): Beam {
  const { start, end, width } = entity.attrs.customedProps
  // Edges are taken from the lines that the entity consists of, not worked out from its width, or
  // the checks would only compare a sum with itself.
  const edges = (entity as DbEntity & { entities(): DbEntity[] })
    .entities()
    .map(({ attrs: { x1, y1, x2, y2 } }) => ({ start: { x: x1, y: y1 }, end: { x: x2, y: y2 } }))
  return { id: nameOf(entity), start, end, width, edges }
}
function columnOf(entity: DbEntity): Column {
  const { position: at, horizontalSpace: width, verticalSpace: depth, rotate = 0 } = entity.attrs
  return { id: nameOf(entity), at, width, depth, turn: (rotate * Math.PI) / 180 }
}

const joints: Check<Network> = {
  name: 'Joints',
  faults: ({ now: { beams } }) => {
    // Beams of different widths may lie on each other; those of one width may not. Each pair is
    // looked at once, as b comes after a.
    const doubled = beams.flatMap((a, i) =>
      beams
        .slice(i + 1)
        .flatMap((b) =>
          a.width === b.width && shared(a, b) > 2 * NEAR ? [`${a.id} and ${b.id} lie on each other`] : [],
        ),
    )
    if (doubled.length) return doubled
    // Nobody can tell what it would mean to divide others that do.
    const clear = beams.filter((a) => !beams.some((b) => b !== a && shared(a, b) > NEAR))
    return clear.flatMap((a, i) =>
      clear.slice(i + 1).flatMap((b) => {
        // A crossing or a T counts as divided only if the point is an end of both. A beam that
        // runs through has to be two beams there.
        const point = meeting(a, b)
        if (point && !(endsAt(a, point) && endsAt(b, point)))
          return [`${a.id} and ${b.id} meet at ${place(point)} undivided`]
        return []
      }),
    )
  },
}

/** How far inside of a column a point lies; less than 0 outside. */
function depthIn({ at, width, depth, turn }: Column, { x, y }: Point): number {
  const [dx, dy] = [x - at.x, y - at.y]
  // Turns the point back into the axes of the column. With a column of 500 by 500, a point 200
  // across and 100 up lies min(50, 150) = 50 inside; one 300 across gives -50.
  const [u, v] = [dx * Math.cos(turn) + dy * Math.sin(turn), dy * Math.cos(turn) - dx * Math.sin(turn)]
  return Math.min(width / 2 - Math.abs(u), depth / 2 - Math.abs(v))
}
function depthInBeam(beam: Beam, point: Point): number {
  // The beam counts as longer by its width at both ends, which covers the corners where beams
  // meet. With a width of 300, a point 100 before the start on the axis is still 150 inside.
  const { ahead, aside, length } = beside(beam, point)
  return Math.min(beam.width / 2 - Math.abs(aside), ahead + beam.width, length + beam.width - ahead)
}

const edges: Check<Network> = {
  name: 'Edges of beams',
  faults: ({ now: { beams, columns } }) =>
    beams.flatMap((beam) => {
      const { start, end, width } = beam
      const length = lengthOf(beam)
      const way = { x: (end.x - start.x) / length, y: (end.y - start.y) / length }
      // Edges that meet at another angle do so farther away.
      const isSlanted = beams.some((other) => {
        // The cross product with a unit vector is the length of the other beam times the sine of
        // the angle: near 0 if parallel, near its full length if square. At 45 degrees, 6000 gives
        // about 4243, which is neither.
        const turn = Math.abs((other.end.x - other.start.x) * way.y - (other.end.y - other.start.y) * way.x)
        const isSquare = turn < 1 || Math.abs(turn - lengthOf(other)) < 1
        return !isSquare && (endsAt(beam, other.start) || endsAt(beam, other.end))
      })
      const count = Math.floor(length / 90)
      // Points in the middle of equal steps of at least 90, on both sides. A beam of 6000 has 66
      // steps, the first point about 45 from its start. One shorter than 90 has none and isn't
      // checked.
      const places = Array.from({ length: count }, (_, i) => ((i + 0.5) * length) / count).flatMap((ahead) =>
        [width / 2, -width / 2].map((aside) => ({
          x: start.x + way.x * ahead - way.y * aside,
          y: start.y + way.y * ahead + way.x * aside,
        })),
      )
      return places.flatMap((point) => {
        const isSeen = beam.edges.some((edge) => isOn(edge, point))
        // Without columns this is -1e9, which counts as far outside.
        const inColumn = Math.max(-1e9, ...columns.map((column) => depthIn(column, point)))
        const others = beams.filter((other) => other !== beam)
        // Where two lie on each other nobody can tell whose edge it is.
        const inBeam = Math.max(-1e9, ...others.map((other) => depthInBeam(other, point)))
        if (isSeen && inColumn > 5) return [`${beam.id} is seen at ${place(point)} in a column`]
        // Between 4 outside and 5 inside of a column nothing is asked, as an edge may end a little
        // before or after its side. A slanted joint excuses a missing edge, but not one that is
        // seen in a column.
        return !isSeen && !isSlanted && inColumn < -4 && inBeam < -2
          ? [`${beam.id} has no edge at ${place(point)}`]
          : []
      })
    }),
}

/** However sharp the angle at which beams meet. */
const spikes: Check<Network> = {
  name: 'Edges that stick out',
  faults: ({ now: { beams } }) =>
    beams.flatMap((beam) => {
      const reach = 1.5 * Math.max(...widths)
      // One far end is enough to tell of a beam. With widths up to 400 the limit is 600 for narrow
      // beams too.
      const far = beam.edges.flatMap(({ start, end }) => [start, end]).find((point) => awayFrom(beam, point) > reach)
      return far ? [`${beam.id} has an edge at ${place(far)}`] : []
    }),
}

const p = (x: number, y: number): Point => ({ x, y })
const beam = (person: Draughtsman, width: number, ...points: Point[]) => person.click('drawBeam', { width }, ...points)
const column = (person: Draughtsman, position: Point) =>
  person.change([], (transaction) => {
    transaction.newEntity(COLUMN, { position, horizontalSpace: 500, verticalSpace: 500 })
  })

const found = { lines: [BEAM], others: [COLUMN] }

export const beams: Discipline<Network> = {
  name: 'beams',
  ...found,
  lineOf: () => undefined,
  async draw(person) {
    for (const y of [0, 6000]) await beam(person, 300, p(0, y), p(10_000, y))
    // The uprights end on the lower and upper beams, which are drawn in one piece. The joints hold
    // only if those come out divided, here at 5000 and, by the next line, at 2500.
    for (const x of [0, 5000, 10_000]) await beam(person, 300, p(x, 0), p(x, 6000))
    await beam(person, 200, p(2500, 0), p(2500, 6000))
    for (const at of [p(0, 0), p(5000, 0), p(10_000, 6000)]) await column(person, at)
  },
  acts: {
    ...commonActs(found),
    beam: act(
      10,
      (dice) => ({ ...dice.run(), width: dice.pick(widths) }),
      (person, { from, to, width }) => beam(person, width, from, to),
    ),
    column: act(
      4,
      (dice) => ({ at: dice.place() }),
      (person, { at }) => column(person, at),
    ),
    width: act(
      6,
      (dice) => ({ at: dice.place(), width: dice.pick(widths) }),
      async (person, { at, width }) => {
        // Where no beam is found the act leaves the plan as it is.
        const found = person.nearest([BEAM], at)
        if (found) await person.setProperty([found], 'width', width)
      },
    ),
  },
  see: (person) => ({
    beams: person.entities(BEAM).map(beamOf),
    columns: person.entities(COLUMN).map(columnOf),
  }),
  checks: [joints, edges, spikes],
}
