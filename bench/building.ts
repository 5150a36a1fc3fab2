/*
 * Generates the contents of an artificial building plan as plain records, without storing them.
 * `building` lays rooms out in a roughly square grid and hands each corner to `room`, which yields
 * its objects one at a time, so a large plan need not sit in memory whole. `blockContent` fills
 * the blocks that the rooms refer to by id. All numbers come from the `random` passed in, so the
 * order and number of its calls shape the plan: one call more shifts everything drawn after it.
 */
import { box, circle, line, type Piece, type Pt, polyline, roundedBox } from './shapes.ts'
import type { Random } from '#testing/randoms.ts'
import type { TestObject } from '#testing/server.ts'

/** The building that is measured: rooms of a hundred objects each, on as many floors side by side as it takes. */

/** Where a site plan has its buildings, in millimetres. */
const ORIGIN: Pt = [4_000_000, 5_000_000]
export const ROOM: Pt = [6000, 5000]
export const OBJECTS_PER_ROOM = 100
/** Rooms in a row. */
export const roomsAcross = (objects: number): number => Math.ceil(Math.sqrt(objects / OBJECTS_PER_ROOM))
/** The lower left corner of a room. */
export const cornerOf = (column: number, row: number): Pt => [ORIGIN[0] + column * ROOM[0], ORIGIN[1] + row * ROOM[1]]

/**
 * `blockContent` has to return exactly this many, because ids are reserved by this number before
 * it is called.
 */
export const ENTITIES_PER_BLOCK = 20

const words = ['Office', 'Store', 'Lift', 'Stairs', 'Archive', 'Kitchen', 'Plant room', 'Meeting', 'Corridor', 'F 30']

const recordOf = ({ type, attrs }: Piece): TestObject => ({ typeName: type, ...attrs })

/** Furniture, fittings, symbols. */
export function blockContent(random: Random): TestObject[] {
  const pieces: Piece[] = [box('', [0, 0], 800, 600), roundedBox('', [50, 50], 700, 500, 60)]
  // The two outlines are followed by lines up to 16 pieces and then by four circles: 2 + 14 + 4 =
  // 20.
  while (pieces.length < ENTITIES_PER_BLOCK - 4) {
    const [x, y] = [random(0, 700), random(0, 500)]
    pieces.push(line('', [x, y], [x + random(20, 100), y + random(0, 100)]))
  }
  while (pieces.length < ENTITIES_PER_BLOCK) pieces.push(circle('', [random(100, 700), random(100, 500)], 40))
  return pieces.map(recordOf)
}

/** 60 lines, 15 polylines, 10 arcs and circles, 10 texts, 4 block references and a hatch. */
function* room(random: Random, [x0, y0]: Pt, blockIds: string[], styleId: string): Generator<TestObject> {
  // The margin holds for the returned point alone; what is drawn from there can still reach past
  // the walls of the room.
  const at = (margin = 0): Pt => [x0 + random(margin, ROOM[0] - margin), y0 + random(margin, ROOM[1] - margin)]
  const corners: Pt[] = [
    [x0, y0],
    [x0 + ROOM[0], y0],
    [x0 + ROOM[0], y0 + ROOM[1]],
    [x0, y0 + ROOM[1]],
  ]
  for (let i = 0; i < 4; i++) yield recordOf(line('', corners[i], corners[(i + 1) % 4]))
  // Odd numbers run along x and even ones along y. A multiple of 8 is even, so its slope turns an
  // upright line into a diagonal, which happens for 7 of these 56 lines.
  for (let i = 4; i < 60; i++) {
    const from = at(500)
    const length = random(50, 1500)
    // Most of a building is at right angles.
    const slope = i % 8 === 0 ? length : 0
    const to: Pt = i % 2 ? [from[0] + length, from[1] + slope] : [from[0] + slope, from[1] + length]
    yield recordOf(line('', from, to))
  }
  for (let i = 0; i < 15; i++) {
    const place = at(1000)
    const [px, py] = place
    const size = random(100, 800)
    // Of the 15 outlines 3 are rounded boxes, 6 are plain boxes and 6 are stepped open polylines.
    if (i % 5 === 0) yield recordOf(roundedBox('', place, random(300, 1000), random(300, 1000), 80))
    else if (i % 5 < 3) yield recordOf(box('', place, random(100, 1000), random(100, 1000)))
    else {
      const steps: Pt[] = [place, [px + size, py], [px + size, py + 200], [px + 400, py + 200], [px + 400, py + size]]
      yield recordOf(polyline('', steps))
    }
  }
  for (let i = 0; i < 10; i++) {
    const [x, y] = at(800)
    const radius = random(50, 600)
    if (i % 2) yield recordOf(circle('', [x, y], radius))
    else
      yield {
        typeName: 'arc',
        start: { x: x + radius, y },
        end: { x, y: y + radius },
        radius,
        isLargeArc: false,
        isSweep: true,
      }
  }
  for (let i = 0; i < 10; i++) {
    const [x, y] = at(800)
    yield {
      typeName: 'annotation',
      format: `${words[i]} ${Math.floor(random(1, 400))}`,
      fontSize: i ? 120 : 250,
      position: { x, y },
      alignment: 'left',
      verticalMode: 1,
      textStyleId: styleId,
    }
  }
  for (let i = 0; i < 4; i++) {
    const [x, y] = at(1000)
    yield {
      typeName: 'blockReference',
      extractId: blockIds[Math.floor(random(0, blockIds.length))],
      position: { x, y },
      sx: 1,
      sy: 1,
      rotate: 90 * i,
    }
  }
  const [x, y] = at(1500)
  const outline = [
    [0, 0],
    [1000, 0],
    [1000, 800],
    [0, 800],
  ].map(([dx, dy]) => [x + dx, y + dy])
  // The remainder joins the last corner to the first, so the four edges close the outline. With a
  // margin of 1500 it stays inside the room: x ends at 4500 + 1000 = 5500 of 6000 at most.
  const edges = outline.map(([x1, y1], i) => {
    const [x2, y2] = outline[(i + 1) % 4]
    return { typeName: 'line', x1, y1, x2, y2 }
  })
  yield {
    typeName: 'hatch',
    pathGraphics: JSON.stringify([edges]),
    patternName: random(0, 2) < 1 ? 'SOLID' : 'BRICK',
    solidFill: false,
    patternScale: 20,
    patternAngle: 0,
  }
}

export function* building(random: Random, objects: number, blockIds: string[], styleId: string): Generator<TestObject> {
  const across = roomsAcross(objects)
  // Counts are filled up to whole rooms: 250 objects give three rooms, numbered 0 to 2, in two
  // columns.
  for (let i = 0; i < objects / OBJECTS_PER_ROOM; i++)
    yield* room(random, cornerOf(i % across, Math.floor(i / across)), blockIds, styleId)
}
