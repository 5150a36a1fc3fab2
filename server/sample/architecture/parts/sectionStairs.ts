import type { Pen } from '../../pen.ts'
import { hatch, line, outline, point } from '../../records.ts'
import type { Pt } from '../../regions.ts'
import { layerOf, object, part, SCALE } from '../objects.ts'

/**
 * Two stairs in section. Their flights are cut and seen by turns, and rise to the right and to the left. A seen flight
 * names what it stands between, so identifiers are known before they are written: they are dealt in order.
 */

const STEPS = 10
const [TREAD, RISER, SLAB, LANDING] = [270, 150, 120, 1200]
const RUN = (STEPS - 1) * TREAD
const RISE = STEPS * RISER
const BEAM = { height: 350, width: 200 }

interface Flight {
  foot: Pt
  /** 1 to the right, -1 to the left. */
  way: 1 | -1
  isCut: boolean
}

const top = ({ foot: [x, y], way }: Flight): Pt => [x + way * RUN, y + RISE]

function flightsFrom(foot: Pt, count: number): Flight[] {
  const flights: Flight[] = [{ foot, way: 1, isCut: true }]
  while (flights.length < count) {
    const last = flights[flights.length - 1]
    flights.push({ foot: top(last), way: last.way === 1 ? -1 : 1, isCut: !last.isCut })
  }
  return flights
}

const flightProps = ({ foot, way, isCut }: Flight, more: object) => ({
  drawingRatio: SCALE,
  position: point(foot),
  direction: way === 1 ? 'LEFT_LOW_AND_RIGHT_HIGH' : 'LEFT_HIGH_AND_RIGHT_LOW',
  stairsType: isCut ? 'CUTTING_STAIRS' : 'VISIBLE_STAIRS',
  ...{ hasLeftPlatform: isCut, hasRightPlatform: isCut, stepCount: STEPS, stepWidth: TREAD, stepHeight: RISER },
  ...{ stairwayHeight: RISE, stairwayLength: RUN + 2 * LANDING, plateThickness: SLAB },
  ...{ leftPlatformWidth: LANDING, rightPlatformWidth: LANDING },
  ...more,
})

/** Of the landing at the top of the last flight, which rises to the left. */
function cornerAbove(flights: readonly Flight[]): Pt {
  const [x, y] = top(flights[flights.length - 1])
  return [x - LANDING, y]
}

/** The flights, and a landing at the top of the last one. */
function drawStair(pen: Pen, flights: readonly Flight[], more: object = {}, rail: object = {}): void {
  const surfaceLayerId = pen.id('layer', layerOf('BUILDING_SECTION_SURFACE'))
  const landing = (connectIds: readonly string[]) =>
    object('sectionPanel', {
      ...{ drawingRatio: SCALE, position: point(cornerAbove(flights)), platformWidth: LANDING, plateThickness: SLAB },
      ...{ hasRelatedSectionStaircase: true, stairConnectType: 'LEFT_TOP', surfaceLayerId, connectIds, ...more },
    })
  const cut = new Map<Flight, string>()
  for (const flight of flights.filter(({ isCut }) => isCut)) {
    const record = object('sectionStaircase', flightProps(flight, { surfaceLayerId, connectIds: [], ...more, ...rail }))
    cut.set(flight, pen.draw(layerOf('BUILDING_SECTION_STAIRCASE'), record)[0])
  }
  const [type, hash, index] = [...cut.values()][cut.size - 1].split(':')
  const seen = flights.filter(({ isCut }) => !isCut)
  const landingId = [type, hash, Number(index) + seen.length + 1].join(':')
  const seenIds = seen.map((flight) => {
    const at = flights.indexOf(flight)
    const connectIds = [cut.get(flights[at - 1]), cut.get(flights[at + 1]) ?? landingId]
    const record = object('sectionStaircase', flightProps(flight, { surfaceLayerId, connectIds, ...more, ...rail }))
    return pen.draw(layerOf('BUILDING_STANDING_STAIRCASE'), record)[0]
  })
  pen.draw(layerOf('BUILDING_SECTION_FLOOR'), landing(seenIds.slice(-1)))
}

// ----- what is drawn beside the objects -----

/** Of a cut flight that rises to the right, with both landings. */
function cutOutline(flight: Flight): Pt[] {
  const [x, y] = flight.foot
  const steps = Array.from(
    { length: 2 * STEPS },
    (_, i): Pt => [x + Math.floor(i / 2) * TREAD, y + Math.ceil(i / 2) * RISER],
  )
  const drop = (SLAB * Math.hypot(TREAD, RISER)) / TREAD
  const under = (level: number): Pt => [x + ((level - y + drop) * TREAD) / RISER, level]
  const [endX, endY] = top(flight)
  return [
    ...steps,
    [endX + LANDING, endY],
    [endX + LANDING, endY - SLAB],
    under(endY - SLAB),
    under(y - SLAB),
    [x - LANDING, y - SLAB],
    [x - LANDING, y],
  ]
}

const fill = (corners: readonly Pt[]) =>
  hatch([outline(corners.map(([x, y]) => [x, y] as const))], { pattern: '钢筋混凝土', scale: 20 })

const POST = { height: 900, apart: 135, armrest: 60 }

const SLOPE = RISER / TREAD

/** Where the edges of both armrests meet, beyond the steps: as far above the lower one as below the upper one. */
const BEYOND = RISER / SLOPE / 2

/** From the second flight on posts come out behind the armrest of the flight before. */
function drawRails(pen: Pen, flights: readonly Flight[]): void {
  for (const [i, { foot, way }] of flights.entries()) {
    const at = (along: number, up: number): Pt => [foot[0] + way * along, foot[1] + up]
    const posts = Array.from({ length: STEPS - 1 }, (_, step) => step).flatMap((step) =>
      [-1, 1].map((side) => {
        const along = (step + 0.5) * TREAD + (side * POST.apart) / 2
        const before = i ? POST.height + RISER - RISE + (RUN - along) * SLOPE : 0
        const head = RISER + along * SLOPE + POST.height - POST.armrest
        return line(at(along, Math.max((step + 1) * RISER, before)), at(along, head))
      }),
    )
    const [from, to] = [i ? -BEYOND : 0, i < flights.length - 1 ? RUN + BEYOND : RUN]
    const edges = [POST.height - POST.armrest, POST.height].map((up) =>
      line(at(from, RISER + up + from * SLOPE), at(to, RISER + up + to * SLOPE)),
    )
    pen.draw(layerOf('BUILDING_STANDING_RAILING'), ...posts)
    pen.draw(layerOf('BUILDING_STANDING_HANDRAILS'), ...edges)
  }
}

export default part({
  layers: [
    'BUILDING_SECTION_SURFACE',
    'BUILDING_SECTION_FLOOR',
    'BUILDING_SECTION_STAIRCASE',
    'BUILDING_STANDING_STAIRCASE',
    'BUILDING_STANDING_RAILING',
    'BUILDING_STANDING_HANDRAILS',
  ],
  draw(pen) {
    const flights = flightsFrom([60_000, 0], 2)
    const [x, y] = cornerAbove(flights)
    const landing: Pt[] = [
      [x, y],
      [x + LANDING, y],
      [x + LANDING, y - SLAB],
      [x, y - SLAB],
    ]
    // Below the stair, where they are in nobody's way.
    pen.draw(layerOf('BUILDING_SECTION_SURFACE'), fill(cutOutline(flights[0])), fill(landing))
    drawStair(pen, flights, {}, { railing: 'RAILING', armrestHeight: POST.height, armrestThickness: POST.armrest })
    drawRails(pen, flights)

    const beams = { stairStringer: true, stringerHeight: BEAM.height, stringerWidth: BEAM.width }
    drawStair(pen, flightsFrom([67_000, 0], 4), { ...beams, surfaceLayerThickness: 30 })
  },
})
