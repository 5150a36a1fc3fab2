import { symbolIdOf } from '../../library/systemLibrary.ts'
import type { Pen } from '../pen.ts'
import { point, type Shape } from '../records.ts'
import type { Pt } from '../regions.ts'
import { sample } from '../sample.ts'
import { balcony, cornerPillar, type Opening, openings, type Pillar, pillars, rail, walls } from './house.ts'
import { neighbours, wallAt } from './joints.ts'
import { archText, buildingIds, defineLayers, layerOf, object, type Part, SCALE } from './objects.ts'

const TAG_AWAY = 400

/** Everything beside the building stands in a file of its own. */
const parts = Object.values(import.meta.glob<{ default: Part }>('./parts/*.ts', { eager: true })).map(
  (module) => module.default,
)

function defineStyles(pen: Pen, drawingId: string): void {
  const own = ['AXIS', 'WALL_LINE', 'PILLAR', 'PILLAR_HATCH', 'DOOR', 'WINDOW', 'STAIR', 'PUB_TEXT']
  defineLayers(pen, drawingId, [...own, ...parts.flatMap(({ layers }) => layers)])
  pen.define('textStyle', 'Plan', {
    standard: true,
    current: true,
    fileName: 'arial',
    bigFontFileName: 'simsun',
    textSize: 0,
    widthFactor: 1,
  })
}

/** The number of an opening stands beside it and can be read from below or from the right. */
function tag(pen: Pen, { at: [x, y], faces, tag: content }: Opening): Shape {
  const angle = (faces * Math.PI) / 180
  const place: Pt = [x + TAG_AWAY * Math.sin(angle), y - TAG_AWAY * Math.cos(angle)]
  return archText(pen, place, content, { height: 3, rotate: faces > 90 && faces <= 270 ? faces - 180 : faces })
}

function openingRecord({ at, width, faces, tag: number, symbol, mirrored, props }: Opening, wallId: string): Shape {
  const isBay = props.specialDoor === 'trapezoidalWindow'
  const isDeep = props.name === 'door' && !symbol?.[1].includes('推拉')
  const depth = isDeep ? width : walls[wallAt(walls, at)].thickness
  const symbolId = (path: string, name: string) => symbolIdOf('arch', path, name)
  return object(
    'customDoorWindow',
    {
      ...props,
      width,
      tag: number,
      isAutoTag: true,
      numberSettingParams: { prefixStr: number.replace(/\d+$/, ''), numberOrder: 'SIZE' },
      wallId,
      drawingRatio: SCALE,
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

const standsIn = ([x, y]: Pt, { at: [px, py] }: Pillar) => x === px && y === py

function drawBuilding(pen: Pen): void {
  const idOf = buildingIds(pen)
  const hostOf = openings.map(({ at }) => wallAt(walls, at))
  const pillarId = (at: Pt) => {
    const own = pillars.findIndex((pillar) => standsIn(at, pillar))
    if (own >= 0) return idOf(walls.length + 1 + own)
    return cornerPillar.at.join() === at.join() ? idOf(walls.length) : undefined
  }
  // Each opening is followed by its number.
  const openingId = (i: number) => idOf(walls.length + 1 + pillars.length + 2 * i)
  const links = neighbours(walls)

  walls.forEach(({ from, to, thickness, material, radius }, i) => {
    const named = Object.entries(links[i]).map(([field, wall]) => [field, idOf(wall)])
    const props = {
      type: radius ? 'arc' : 'line',
      start: point(from),
      end: point(to),
      ...(radius && { radius, largeArc: false, sweep: false }),
      leftWidth: thickness / 2,
      rightWidth: thickness / 2,
      material,
      drawingRatio: SCALE,
      wallHeight: 3000,
      partnerIds: hostOf.flatMap((host, k) => (host === i ? openingId(k) : [])),
      startPillarId: pillarId(from),
      endPillarId: pillarId(to),
      ...Object.fromEntries(named),
    }
    pen.draw(layerOf('WALL_LINE'), object('wall', props))
  })

  const wallIdsAt = (at: Pt) =>
    walls.flatMap(({ from, to }, i) => ([from, to].some((end) => end.join() === at.join()) ? idOf(i) : []))
  const filled = { material: '钢筋砼', hatchVisible: true, drawingRatio: SCALE }
  const hatchLayerId = pen.id('layer', layerOf('PILLAR_HATCH'))
  const { at: corner, width, legs } = cornerPillar
  const dataArray = legs.map((end) => ({ startPoint: point(corner), endPoint: point(end), width }))
  const cornerProps = { position: point(corner), dataArray, wallIds: wallIdsAt(corner), hatchLayerId, ...filled }
  pen.draw(layerOf('PILLAR'), object('customCornerPillar', cornerProps))
  for (const { at, ...shape } of pillars) {
    const own = {
      type: 'standard',
      height: 3000,
      patternName: 'SOLID',
      usage: 'arch',
      hatchLayerId,
      ...filled,
      ...shape,
    }
    // The parameters of pillars stand beside their place.
    const { type, ...rest } = object('pillar', {}, { position: point(at), wallIds: wallIdsAt(at) })
    drawPillar(pen, { ...rest, ...own }, type)
  }
  openings.forEach((opening, i) => {
    const layer = layerOf(opening.props.name === 'window' ? 'WINDOW' : 'DOOR')
    const [id] = pen.draw(layer, openingRecord(opening, idOf(hostOf[i])))
    pen.inside(id).draw(layer, tag(pen, opening))
  })
}

/** The records of pillars have a `type` of their own. */
function drawPillar(pen: Pen, record: object, stored: Shape['type']): void {
  pen.write(stored, {
    layerId: pen.id('layer', layerOf('PILLAR')),
    color: 'ByLayer',
    lineType: 'ByLayer',
    lineWeight: -1,
    ...record,
  })
}

function path(customType: string, points: readonly (readonly [number, number])[], more: object = {}): Shape {
  const [[x0, y0]] = points
  const own = points.map(([x, y]) => ({ x: x - x0, y: y - y0 }))
  const dataArray = own
    .slice(1)
    .map((endPoint, i) => ({ type: 'line', startPoint: own[i], endPoint, startWidth: 0, endWidth: 0 }))
  return object(customType, { dataArray, ...more }, { position: { x: x0, y: y0 } })
}

export default sample({
  name: 'Sample architecture',
  draw(pen, drawingId) {
    defineStyles(pen, drawingId)
    drawBuilding(pen)
    pen.draw(layerOf('STAIR'), path('balcony', balcony.path, { width: balcony.width }), path('rail', rail.path))
    for (const part of parts) part.draw(pen)
  },
})
