/*
 * Writes the text that belongs to the plan: a name and area in each room, a room schedule, a
 * leader explaining the wall, the north arrow and the title. Areas come from house.ts, so labels
 * and schedule follow the walls. What stands beside the house is lined up from one x position to
 * its right.
 */
import { areaOf, facade, rooms, squareMetres } from './house.ts'
import type { Pen } from '../pen.ts'
import type { Pt } from '../regions.ts'
import { circle, hatch, outline, point, runs, text } from '../records.ts'
import { table } from '../tables.ts'

/** What is written beside and into the plan. */

function nameRooms(pen: Pen): void {
  for (const room of rooms)
    pen.draw(
      'Room names',
      text(
        room.at,
        220,
        [
          { insert: `${room.name}\n` },
          { insert: `${room.chinese}\n`, attributes: { height: 0.8 } },
          { insert: squareMetres(areaOf(room)), attributes: { height: 0.85 } },
        ],
        { align: 'middle', edge: 2 },
      ),
    )
}

const right = facade.x[1] + 2300

function drawSchedule(pen: Pen): void {
  // Summed before rounding: the total is 85.46, while the rounded rows would add up to 85.47.
  const total = rooms.reduce((sum, room) => sum + areaOf(room), 0)
  pen.draw(
    'Schedules',
    table([right, facade.y[1] + 1100], {
      title: 'Room schedule',
      ratio: 100,
      columns: [
        { title: 'No.', width: 10, align: 'center' },
        { title: 'Room', width: 30 },
        { title: 'Floor', width: 28 },
        { title: 'Area', width: 20, align: 'right' },
      ],
      rows: [
        ...rooms.map((room) => [room.number, room.name, room.floor, squareMetres(areaOf(room))]),
        ['', 'Total', '', squareMetres(total)],
      ],
    }),
  )
}

export function defineNorthArrow(pen: Pen): void {
  const tip: Pt = [0, 700]
  pen.block(
    'North arrow',
    circle([0, 0], 700),
    outline([tip, [-230, -560], [0, -330], [230, -560]]),
    hatch([outline([tip, [-230, -560], [0, -330]])], { pattern: 'SOLID' }),
    text([0, 800], 420, 'N', { align: 'middle' }),
  )
}

function drawLeaders(pen: Pen): void {
  const note = (tip: Pt, at: Pt, content: string) =>
    pen.draw('Notes', {
      type: 'mLeader',
      styleId: pen.id('mLeaderStyle', 'Plan 1:100'),
      conectBasePoint: point(at),
      leaders: [[[point(tip)]]],
      textContent: runs(content),
    })
  // The tip is in the middle of the 120 thick insulation, on a stretch of the east facade without
  // a window. The thicknesses in the text are typed in and must follow insulation and halfWall.
  note([facade.x[1] - 60, 3700], [right + 600, 2600], 'Mineral wool 120 mm\non masonry 240 mm')
}

export function drawNotes(pen: Pen): void {
  nameRooms(pen)
  drawSchedule(pen)
  drawLeaders(pen)
  pen.insert('Notes', 'North arrow', [right + 7900, -400])
  pen.draw('Titles', text([right, -2000], 500, 'Ground floor plan'), text([right, -2300], 300, '1:100', { edge: 3 }))
}
