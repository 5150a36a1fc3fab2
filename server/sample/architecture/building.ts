/*
 * Draws walls, pillars, openings with their tags, and rooms as records that refer to each other by
 * id. Walls come first yet name pillars and openings that are drawn later, so ids are worked out
 * beforehand from the place of each object in the drawing order. `drawBuilding` has to keep to
 * that order, and `drawRooms` counts the same way and needs the same building.
 */
import type { StoredTypeName } from '#common/objectTypes.ts'
import { symbolIdOf } from '../../library/systemLibrary.ts'
import type { Pen } from '../pen.ts'
import { point, type Shape } from '../records.ts'
import type { Pt } from '../regions.ts'
import type { CornerPillar, Opening, Pillar, Room, Wall } from './house.ts'
import { neighbours, wallAt } from './joints.ts'
import { archText, buildingIds, layerOf, object } from './objects.ts'

const TAG_AWAY = 400

export interface Building {
  walls: readonly Wall[]
  openings: readonly Opening[]
  pillars?: readonly Pillar[]
  cornerPillar?: CornerPillar
  /** What kind of style "Plan" it follows. */
  after?: StoredTypeName
}

export const defineTextStyle = (pen: Pen, name = 'Plan') =>
  pen.define('textStyle', name, {
    standard: true,
    current: true,
    fileName: 'arial',
    bigFontFileName: 'simsun',
    textSize: 0,
    widthFactor: 1,
  })

/** The number of an opening stands beside it and can be read from below or from the right. */
function tag(pen: Pen, { at: [x, y], faces, tag: content }: Opening): Shape {
  // At 0 degrees the tag lands at [x, y - 400], at 90 degrees at [x + 400, y].
  const angle = (faces * Math.PI) / 180
  const place: Pt = [x + TAG_AWAY * Math.sin(angle), y - TAG_AWAY * Math.cos(angle)]
  // Angles above 90 and up to 270 are turned by half a circle: 180 becomes 0 and 270 becomes 90,
  // while 90 stays.
  return archText(pen, place, content, { height: 3, rotate: faces > 90 && faces <= 270 ? faces - 180 : faces })
}

function openingRecord(
  pen: Pen,
  { at, width, faces, tag: number, symbol, mirrored, props }: Opening,
  wall: Wall,
  wallId: string,
) {
  const isBay = props.specialDoor === 'trapezoidalWindow'
  // Such a door takes as much depth as width, so a 900 door is scaled 900 by 900. Other openings
  // are as deep as their wall: 900 by 200 in a wall of 200. A door without a symbol counts as
  // deep.
  const isDeep = props.name === 'door' && !symbol?.[1].includes('推拉')
  const depth = isDeep ? width : wall.thickness
  const symbolId = (path: string, name: string) => symbolIdOf('arch', path, name)
  // The prefix is the tag without its last digits, so C15 gives C. A bay window keeps scale 1 both
  // ways, and a mirrored opening gets a negative width.
  return object(
    'customDoorWindow',
    {
      ...props,
      width,
      tag: number,
      isAutoTag: true,
      numberSettingParams: { prefixStr: number.replace(/\d+$/, ''), numberOrder: 'SIZE' },
      wallId,
      drawingRatio: pen.ratio,
      ...(props.specialDoor === 'mainDoor' && { symbolId: symbolId('二维门库/平开门', '双扇平开门') }),
    },
    {
      position: point(at),
      rotate: faces,
      sx: isBay ? 1 : mirrored ? -width : width,
      sy: isBay ? 1 : depth,
      ...(symbol && { symbolId: symbolId(...symbol) }),
    },
  )
}

/**
 * Compares exactly, so a pillar must be given with the same numbers as the wall's end.
 */
const standsIn = ([x, y]: Pt, { at: [px, py] }: Pillar) => x === px && y === py

/** Draws a building right after a style: its objects name each other. */
export function drawBuilding(pen: Pen, { walls, openings, pillars = [], cornerPillar, after }: Building): void {
  // Counts walls, the corner pillar, the other pillars, then two per opening. With 10 walls, 1
  // corner pillar and 4 pillars, the first opening is 15, its tag 16 and the second opening 17.
  // Any object drawn in between would shift all ids after it.
  const idOf = buildingIds(pen, 'Plan', after)
  const corners = cornerPillar ? 1 : 0
  // For each opening the index of its wall, used both for the wall's list of partners and for the
  // opening's own `wallId`.
  const hostOf = openings.map(({ at }) => wallAt(walls, at))
  const pillarId = (at: Pt) => {
    // An ordinary pillar goes before the corner pillar if both stand at the point; an end without
    // either gets undefined.
    const own = pillars.findIndex((pillar) => standsIn(at, pillar))
    if (own >= 0) return idOf(walls.length + corners + own)
    return cornerPillar?.at.join() === at.join() ? idOf(walls.length) : undefined
  }
  // Each opening is followed by its number.
  const openingId = (i: number) => idOf(walls.length + corners + pillars.length + 2 * i)
  const links = neighbours(walls)

  walls.forEach(({ from, to, thickness, material, radius }, i) => {
    // `neighbours` gives wall indexes by field name; here they become ids.
    const named = Object.entries(links[i]).map(([field, wall]) => [field, idOf(wall)])
    const props = {
      type: radius ? 'arc' : 'line',
      start: point(from),
      end: point(to),
      ...(radius && { radius, largeArc: false, sweep: false }),
      leftWidth: thickness / 2,
      rightWidth: thickness / 2,
      material,
      drawingRatio: pen.ratio,
      wallHeight: 3000,
      partnerIds: hostOf.flatMap((host, k) => (host === i ? openingId(k) : [])),
      startPillarId: pillarId(from),
      endPillarId: pillarId(to),
      ...Object.fromEntries(named),
    }
    pen.draw(layerOf('WALL_LINE'), object('wall', props))
  })

  // Counts walls that end at the point, not those that run through it. Where two walls meet in a
  // corner, both are named.
  const wallIdsAt = (at: Pt) =>
    walls.flatMap(({ from, to }, i) => ([from, to].some((end) => end.join() === at.join()) ? idOf(i) : []))
  const filled = { material: '钢筋砼', hatchVisible: true, drawingRatio: pen.ratio }
  if (cornerPillar) {
    const { at: corner, width, legs } = cornerPillar
    const dataArray = legs.map((end) => ({ startPoint: point(corner), endPoint: point(end), width }))
    const hatchLayerId = pen.id('layer', layerOf('PILLAR_HATCH'))
    const cornerProps = { position: point(corner), dataArray, wallIds: wallIdsAt(corner), hatchLayerId, ...filled }
    pen.draw(layerOf('PILLAR'), object('customCornerPillar', cornerProps))
  }
  for (const { at, ...shape } of pillars) {
    const own = {
      type: 'standard',
      height: 3000,
      patternName: 'SOLID',
      usage: 'arch',
      hatchLayerId: pen.id('layer', layerOf('PILLAR_HATCH')),
      ...filled,
      ...shape,
    }
    // The parameters of pillars stand beside their place.
    const { type, ...rest } = object('pillar', {}, { position: point(at), wallIds: wallIdsAt(at) })
    // `own` is spread last, so its fields win over those that `object` put in.
    drawPillar(pen, { ...rest, ...own }, type)
  }
  openings.forEach((opening, i) => {
    const layer = layerOf(opening.props.name === 'window' ? 'WINDOW' : 'DOOR')
    // The opening has to be drawn before its tag, since the ids count on this order and the tag is
    // placed inside the opening.
    const [id] = pen.draw(layer, openingRecord(pen, opening, walls[hostOf[i]], idOf(hostOf[i])))
    pen.inside(id).draw(layer, tag(pen, opening))
  })
}

/** The records of pillars have a `type` of their own. */
function drawPillar(pen: Pen, record: object, stored: Shape['type']): void {
  // `record` comes last and can replace any of these defaults.
  pen.write(stored, {
    layerId: pen.id('layer', layerOf('PILLAR')),
    color: 'ByLayer',
    lineType: 'ByLayer',
    lineWeight: -1,
    ...record,
  })
}

const FIRST_NUMBER = 1001
/**
 * Square metres to square millimetres, rounded to two decimals: 12.345 gives 12345000.
 */
const squareMillimetres = (metres: number) => Math.round(metres * 1e8) / 100

/** Rooms between the walls of a building that was drawn first; their texts are so high on paper. */
export function drawRooms(
  pen: Pen,
  { walls, pillars = [], cornerPillar, after }: Building,
  rooms: readonly Room[],
  textHeight = 3.5,
  isNumbered = true,
): string[] {
  // Counts from the same style as `drawBuilding`, so `after` must be the same in both calls.
  const idOf = buildingIds(pen, 'Plan', after)
  // Skips walls and the corner pillar. The point must be exactly the place of one of `pillars`.
  const pillarAt = ([x, y]: readonly [number, number]) =>
    idOf(walls.length + (cornerPillar ? 1 : 0) + pillars.findIndex(({ at }) => at[0] === x && at[1] === y))
  return pen.draw(
    layerOf('PUB_TEXT'),
    ...rooms.map((room, i) => {
      const area = squareMillimetres(room.area)
      // Walls are given by a point on each and pillars by their place; the ids of the walls come
      // first.
      const bounds = [...room.walls.map((at) => idOf(wallAt(walls, at))), ...(room.pillars ?? []).map(pillarAt)]
      // Numbers follow the order of `rooms`, so the third is 1003. Text of 3.5 on paper is 350 in
      // the drawing at a ratio of 100.
      return object('room', {
        name: room.name,
        ...(isNumbered && { number: FIRST_NUMBER + i }),
        area,
        boundaryArea: area,
        contoursIds: [bounds],
        txtPos: point(room.at),
        fontSize: textHeight * pen.ratio,
        patternName: 'SOLID',
        isShowHatch: false,
      })
    }),
  )
}
