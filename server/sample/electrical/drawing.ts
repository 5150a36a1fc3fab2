/*
 * Draws the electrical sample: layers and a text style first, then the building with its rooms,
 * then trays, cabinets, devices and wires. Positions are given by hand in the coordinates of
 * plan.ts, so a lamp and the wires that end at it must be moved together.
 */
import { defineTextStyle, drawBuilding, drawRooms } from '../architecture/building.ts'
import { defineLayers } from '../architecture/objects.ts'
import { sample } from '../sample.ts'
import { cabinets, defineElectricLayers, devices, lighting, sockets, trays, wire } from './installations.ts'
import { building, rooms } from './plan.ts'

/** Of what is written at cabinets. */
const LETTERS = '_VEL_DIM'

export default sample({
  key: 'electrical',
  name: 'Sample electrical plan',
  shown: {
    en: ['Electrical plan', 'Lights, cabinets, cable trays'],
    cn: ['电气', '灯具、配电箱、桥架'],
    tw: ['電氣', '燈具、配電箱、橋架'],
    ru: ['Электрика', 'Светильники, щиты, лотки'],
  },
  hasWeights: false,
  draw(pen, drawingId) {
    defineLayers(pen, drawingId, ['WALL_LINE', 'DOOR', 'WINDOW', 'PUB_TEXT'])
    defineElectricLayers(pen, drawingId)
    defineTextStyle(pen)
    drawBuilding(pen, building)
    drawRooms(pen, building, rooms, 2.5)

    const drafting = { fileName: 'complex.shx', bigFontFileName: 'gbcbig.shx', textSize: 0, widthFactor: 1 }
    pen.define('textStyle', LETTERS, drafting)
    // Places in the list of centers below. Each tray stops 400 short of the center of its fitting,
    // so the tee at 8300 has tray ends at 7900 and 8700.
    const [tee, elbow] = [0, 1]
    // Must directly follow the definition of the text style, because the ids of trays and fittings
    // are counted on from it before they are drawn.
    trays(
      pen,
      LETTERS,
      [
        [8300, 4200],
        [9900, 4200],
      ],
      [
        { from: [700, 4200], to: [7900, 4200], endsAt: tee },
        { from: [8700, 4200], to: [9500, 4200], startsAt: tee, endsAt: elbow },
        { from: [8300, 3800], to: [8300, 2300], startsAt: tee },
        { from: [9900, 3800], to: [9900, 2300], startsAt: elbow },
      ],
    )
    // They stand 800 apart, at 8300, 9100 and 9900, so the two trays that run south lead to the
    // first and the third.
    cabinets(pen, LETTERS, [8300, 2000], 3)

    const [left, middle, right] = [1200, 3500, 5800]
    const [lower, upper] = [1300, 3000]
    devices(pen, '灯具', '普通灯', [
      ...[left, middle, right].flatMap((x) => [lower, upper].map((y) => [x, y] as const)),
      [9100, 3100],
    ])
    devices(pen, '开关', '双极开关', [[1700, 350]])
    devices(pen, '插座', '单相三孔插座', [[2350, 320]], 180)
    // They end at the edge of each lamp. The wire of the socket lies on top.
    const half = 250
    const socket = 2350
    for (const y of [lower, upper]) {
      wire(pen, lighting, [left + half, y], [middle - half, y])
      wire(pen, lighting, [middle + half, y], [right - half, y])
    }
    wire(pen, lighting, [left, lower + half], [left, upper - half])
    wire(pen, lighting, [1700, 430], [1700, 700], [left, 700], [left, lower - half])
    // 4100 is the lower edge of the tray, which is 200 wide about the axis at 4200.
    wire(pen, sockets, [socket, 470], [socket, 4100])
  },
})
