/*
 * Draws a grid of three axes by two, a column near each of the six crossings, and beams along the
 * axes from column to column. The columns come in several forms: rectangles, an outline with two
 * legs, and a round pillar that is written as a record. Beam ends are plain numbers that nothing
 * derives from the columns, so whoever moves a column has to move them too.
 */
import { object } from '#server/sample/architecture/objects.ts'
import type { Pen } from '#server/sample/pen.ts'
import { line, outline, point, polyline, rectangle, text } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'
import { layerOf, type Part } from '../objects.ts'

/** A floor with beams between columns that stand beside their axes, each with its number on a leader. */

const AXES = layerOf('结构-轴线')
const COLUMN = layerOf('结构-柱子')
const BEAMS = layerOf('结构-主梁')
const TEXTS = layerOf('结构-文字')
const LETTERS = 300
const columns = [0, 6000, 12_000]
const rows = [0, 6000]

/** Left, lower, right and upper side. */
type Sides = readonly [number, number, number, number]

const outlines: readonly { number: string; sides: Sides }[] = [
  { number: 'KZ1', sides: [-200, -200, 400, 400] },
  { number: 'KZ2', sides: [5800, -500, 6300, 300] },
  { number: 'KZ1', sides: [5700, 5800, 6300, 6400] },
  { number: 'KZ1', sides: [11_600, 5700, 12_200, 6300] },
]
/** A wall column of two legs. */
const corner: Pt = [11_900, -100]
/**
 * Relative to `corner`. Both legs are 200 thick and start 100 before their axis, so the axes x =
 * 12,000 and y = 0 run along their middles.
 */
const legs: Pt[] = [
  [0, 0],
  [1000, 0],
  [1000, 200],
  [200, 200],
  [200, 800],
  [0, 800],
]
const round = { at: [100, 6000] as Pt, radius: 350 }

function drawAxes(pen: Pen): void {
  for (const x of columns) pen.draw(AXES, line([x, -2500], [x, 8500]))
  for (const y of rows) pen.draw(AXES, line([-2500, y], [14_500, y]))
}

/** The text stands on a level line, to which another one leads. */
function drawNumber(pen: Pen, [x, y]: Pt, number: string): void {
  // The level line grows with the number, 270 for each character and 100 more: 910 under `KZ1`.
  pen.draw(
    TEXTS,
    line([x, y], [x + 400, y + 500]),
    line([x + 400, y + 500], [x + 500 + number.length * 270, y + 500]),
    text([x + 450, y + 550], LETTERS, number),
  )
}

function drawColumns(pen: Pen): void {
  for (const {
    number,
    sides: [left, lower, right, upper],
  } of outlines) {
    pen.draw(COLUMN, rectangle({ x: [left, right], y: [lower, upper] }))
    drawNumber(pen, [right, upper], number)
  }
  const [x, y] = corner
  pen.draw(COLUMN, outline(legs.map(([dx, dy]) => [x + dx, y + dy])))
  drawNumber(pen, [x + 1000, y + 200], 'GBZ1')

  // The records of pillars have a `type` of their own.
  const { type: stored, ...place } = object('pillar', {}, { position: point(round.at), wallIds: [] })
  const look = { layerId: pen.id('layer', COLUMN), color: 'ByLayer', lineType: 'ByLayer', lineWeight: -1 }
  const shape = { type: 'standard', shape: 'circle', radius: round.radius, height: 3000, usage: 'arch' }
  const fill = { material: '钢筋砼', hatchVisible: false, drawingRatio: 100 }
  // The pillar's own `type` names the kind of record here, which leaves the field free for the
  // `standard` of `shape`. Layer and look are given by hand, as this doesn't go through
  // `pen.draw`.
  pen.write(stored, { ...place, ...look, ...shape, ...fill })
  // One line that bends, as column tables write their numbers.
  const [cx, cy] = round.at
  const start: Pt = [cx, cy + round.radius]
  pen.draw(
    TEXTS,
    polyline([start, [start[0] + 400, start[1] + 500], [start[0] + 1300, start[1] + 500]]),
    text([start[0] + 450, start[1] + 550], LETTERS, 'KZ3'),
  )
}

function drawBeams(pen: Pen): void {
  const beam = (start: Pt, end: Pt) =>
    object(
      'beam',
      { start: point(start), end: point(end), width: 300, type: 'Main', beamLineType: 'dashed', connectIds: [] },
      { lineTypeScale: 20 },
    )
  // Ends lie on the column faces, such as 400 and 5800 in the first. The beam on x = 0 meets the
  // round column 100 beside its centre, where the rim is at about 6000 - 335 = 5665, so 5670 ends
  // just inside it.
  pen.draw(
    BEAMS,
    beam([400, 0], [5800, 0]),
    beam([6300, 0], [11_900, 0]),
    beam([450, 6000], [5700, 6000]),
    beam([6300, 6000], [11_600, 6000]),
    beam([0, 400], [0, 5670]),
    beam([6000, 300], [6000, 5800]),
    beam([12_000, 700], [12_000, 5700]),
  )
}

const draw: Part = (pen) => {
  drawAxes(pen)
  drawColumns(pen)
  drawBeams(pen)
}
export default draw
