/*
 * Draws the rooms of the house, then one suite object and one floor object on the text layer. The
 * ids from drawRooms are shared out between the two by room name, and the floor also takes the id
 * of the suite, so the suite has to be drawn first.
 */
import { point } from '../../records.ts'
import { drawRooms } from '../building.ts'
import { cornerPillar, openings, pillars, rooms, storey, suite, walls } from '../house.ts'
import { layerOf, object, part, SCALE } from '../objects.ts'

/** The rooms of the house, two of them as a suite, and its only storey. */

const squareMillimetres = (metres: number) => Math.round(metres * 1e8) / 100
/**
 * Adds in square metres and rounds once at the end: 12.5 and 7.25 give 19750000.
 */
const sum = (areas: readonly number[]) => squareMillimetres(areas.reduce((all, area) => all + area, 0))
const fontSize = 3.5 * SCALE

export default part({
  layers: ['PUB_TEXT'],
  draw(pen) {
    const ids = drawRooms(pen, { walls, openings, pillars, cornerPillar }, rooms)
    const isInSuite = (name: string) => suite.rooms.includes(name)
    // Ids are matched to rooms by index, so drawRooms must return one per room, in order. The
    // floor lists the ids outside the suite, yet its area counts all rooms.
    const members = (inSuite: boolean) => ({
      roomsIds: ids.filter((_, i) => isInSuite(rooms[i].name) === inSuite),
      area: sum(rooms.filter(({ name }) => !inSuite || isInSuite(name)).map(({ area }) => area)),
    })
    const [suiteId] = pen.draw(
      layerOf('PUB_TEXT'),
      object('suite', { name: suite.name, txtPos: point(suite.at), fontSize, ...members(true) }),
    )
    pen.draw(
      layerOf('PUB_TEXT'),
      object('floor', {
        name: storey.name,
        txtPos: point(storey.at),
        fontSize,
        suiteId: [suiteId],
        floorArea: squareMillimetres(storey.footprint),
        floorNum: 1,
        ...members(false),
      }),
    )
  },
})
