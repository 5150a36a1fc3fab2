import { newLayer } from '../../drawings.ts'
import { drawBuilding, drawRooms, defineTextStyle } from '../architecture/building.ts'
import { defineLayers } from '../architecture/objects.ts'
import { defineAxisStyle, drawAxes } from '../architecture/parts/axesAndLevels.ts'
import type { Pen } from '../pen.ts'
import { drawWithFollowers } from '../ties.ts'
import { furnish } from './furniture.ts'
import { axes, building, names } from './plan.ts'

/** The ground floor on which other disciplines draw: paler than their work, with its axes and without what they don't need. */

const PALE = { color: '8', lineWeight: 13 }
const purposes = ['AXIS', 'WALL_LINE', 'DOOR', 'WINDOW', 'PUB_TEXT']

/** From the facade to the end of its axes, on paper. */
const BEYOND = 12

interface BaseOptions {
  /** Folders of the library with what the discipline serves. */
  served?: string[]
  /** Where the names of the rooms stand, when they would be in the way. */
  namesAt?: Readonly<Record<string, readonly [x: number, y: number]>>
  hasRooms?: boolean
}

export function drawBase(
  pen: Pen,
  drawingId: string,
  { served = [], namesAt = {}, hasRooms = true }: BaseOptions,
): void {
  defineLayers(pen, drawingId, purposes, PALE)
  defineLayers(pen, drawingId, ['AXIS_DIMENSION', 'SYMBOL'])
  pen.define('layer', 'Furniture', newLayer(drawingId, { name: 'Furniture', ...PALE }))
  drawWithFollowers(pen, defineTextStyle(pen), (tied) => {
    defineAxisStyle(tied)
    const rows = axes.map((row) => {
      const far = row.isUpright ? 9000 : 12_600
      return { ...row, from: -BEYOND * pen.ratio, to: far + BEYOND * pen.ratio, isOneSided: true }
    })
    drawAxes(tied, rows)
    tied.define('mLeaderStyle', 'Plan', {
      standard: true,
      current: true,
      leaderInfo: { leaderStructure: { scale: pen.ratio, landingGap: 3 }, leaderContent: { textHeight: 3 } },
    })
    const untold = { ...building, openings: building.openings.map((opening) => ({ ...opening, tag: '' })) }
    drawBuilding(tied, untold)
    if (hasRooms) {
      const rooms = names.map((room) => ({ ...room, at: namesAt[room.name] ?? room.at }))
      drawRooms(tied, untold, rooms, 3, false)
    }
  })
  furnish(pen, served)
}
