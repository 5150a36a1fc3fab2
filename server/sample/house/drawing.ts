/*
 * Draws the complete sample house into one drawing: layers and title block, then axes, building,
 * room names and facade dimensions through a pen that takes care of followers, and at last stairs,
 * furniture, title and sheets. The order matters, since the pen finds layers, styles and blocks
 * only once they are defined. Dimensions are tied to walls and openings by their ids, which are
 * found from positions in the arrays of the plan.
 */
import { newLayer } from '../../drawings.ts'
import { buildingIds, defineLayers, layerOf, object } from '../architecture/objects.ts'
import { defineTextStyle, drawBuilding, drawRooms } from '../architecture/building.ts'
import { chain, defineAxisStyle, drawAxes, drawTitle } from '../architecture/parts/axesAndLevels.ts'
import { defineTitleBlock } from '../floorPlan/sheet.ts'
import type { Pen } from '../pen.ts'
import { point } from '../records.ts'
import { sample } from '../sample.ts'
import { drawWithFollowers } from '../ties.ts'
import { furnish } from './furniture.ts'
import { axes, building, east, half, names, north, south, stairs, west } from './plan.ts'
import { drawSheets } from './sheets.ts'

const purposes = ['AXIS', 'AXIS_DIMENSION', 'WALL_LINE', 'DOOR', 'WINDOW', 'STAIR', 'PUB_TEXT', 'DIMENSION', 'SYMBOL']
const ownLayers = [
  { name: 'Furniture', color: '8', lineWeight: 13 },
  { name: 'Title block', color: '7', lineWeight: 25 },
  { name: 'Viewports', color: '8', printing: false },
]

/** From the facade to the dimensions of its openings, on paper. */
const AWAY = 6

/** The openings of each facade and what lies between them. */
function dimensionFacades(pen: Pen): void {
  const { walls, openings, after } = building
  // Walls are counted first and each opening takes two places after them: with 21 walls, the
  // opening at index 3 is asked for as 21 + 2 * 3 = 27.
  const idOf = buildingIds(pen, 'Plan', after)
  // Ids of the walls that end exactly at this point. For distances along x the upright wall comes
  // first: at the south-west corner that is the west wall, then the south one.
  const cornerAt = (x: number, y: number, isUpright: boolean) =>
    walls
      .flatMap(({ from, to }, i) =>
        [from, to].some((end) => end[0] === x && end[1] === y) ? [{ id: idOf(i), runs: from[0] === to[0] }] : [],
      )
      // First what is moved when the distance changes.
      .sort((a, b) => Number(b.runs === isUpright) - Number(a.runs === isUpright))
      .map(({ id }) => id)
  // Upright here means stops along x, as for upright axes, so this round does the south and north
  // facades and the next one west and east.
  for (const isUpright of [true, false])
    for (const [facade, outwards] of [
      [isUpright ? south : west, -1],
      [isUpright ? north : east, 1],
    ]) {
      const [along, across] = isUpright ? [0, 1] : [1, 0]
      const [from, to] = isUpright ? [west, east] : [south, north]
      const corner = (at: number) => (isUpright ? cornerAt(at, facade, true) : cornerAt(facade, at, false))
      // An opening belongs to the facade only if its centre lies exactly on that axis. Sorting by
      // centre keeps the stops ascending as long as openings don't overlap, and both edges are
      // tied to the same opening.
      const edges = openings
        .flatMap(({ at, width }, i) =>
          at[across] === facade ? [{ at: at[along], width, id: idOf(walls.length + 2 * i) }] : [],
        )
        .sort((a, b) => a.at - b.at)
        .flatMap(({ at, width, id }) => [at - width / 2, at + width / 2].map((stop) => ({ stop, ties: [id] })))
      // The ends are the outer faces, half a wall beyond the axes. In the south the stops are
      // -120, 900, 2700, 4200, 6600, 9100, 10900 and 12720.
      const all = [{ stop: from - half, ties: corner(from) }, ...edges, { stop: to + half, ties: corner(to) }]
      const stops = all.map(({ stop }) => stop)
      const row = { numbers: [], at: stops, from: 0, to: 0, isUpright }
      const ties = all.map((one) => one.ties)
      const face = facade + outwards * half
      pen.draw(layerOf('DIMENSION'), chain(pen, row, stops, face, outwards * AWAY, ties, 'continueDimension'))
    }
}

function drawStairs(pen: Pen): void {
  const platformWidth = 1000
  // These numbers depend on each other: 8 + 8 steps make 16, and 16 * 170 is the height of 2720.
  const steps = { stairHeight: 2720, stepSum: 16, oneRunStepNum: 8, twoRunStepNum: 8, stepHeight: 170, stepWidth: 270 }
  const props = {
    ...{ storeyType: 0, ladderRoomWidth: stairs.width, benchWidth: (stairs.width - 200) / 2, wellWidth: 200 },
    ...{ platformWidth, leftPlatformWidth: platformWidth, rightPlatformWidth: platformWidth },
    ...steps,
    textStyleId: pen.id('textStyle', 'Plan'),
  }
  // The room is 2880 wide, so with a well of 200 each flight gets 1340.
  pen.draw(layerOf('STAIR'), object('doubleRunStair', props, { position: point(stairs.at) }))
}

export default sample({
  key: 'house',
  name: 'Sample house',
  shown: {
    en: ['House', 'Rooms, dimensions, sheets'],
    cn: ['住宅', '房间、尺寸、图纸'],
    tw: ['住宅', '房間、尺寸、圖紙'],
    ru: ['Дом', 'Помещения, размеры, листы'],
  },
  opensFirst: true,
  hasWeights: false,
  draw(pen, drawingId) {
    defineLayers(pen, drawingId, purposes)
    // Furniture, title block and viewports are drawn by plain names, so these layers have to exist
    // before furnish and drawSheets run.
    for (const layer of ownLayers) pen.define('layer', layer.name, newLayer(drawingId, layer))
    defineTitleBlock(pen)
    drawWithFollowers(pen, defineTextStyle(pen), (tied) => {
      defineAxisStyle(tied)
      // A click on a wall means the wall.
      drawAxes(tied, axes)
      tied.define('mLeaderStyle', 'Plan', {
        standard: true,
        current: true,
        leaderInfo: { leaderStructure: { scale: 100, landingGap: 3 }, leaderContent: { textHeight: 3 } },
      })
      drawBuilding(tied, building)
      drawRooms(tied, building, names, 2.5, false)
      dimensionFacades(tied)
    })
    // Needs the text style "Plan" by its id, so it can't move to the top of this method.
    drawStairs(pen)
    furnish(pen)
    drawTitle(pen, [2700, -6300], ['Ground floor plan', 7862, 204], 'traditional')
    drawSheets(pen)
  },
})
