import { symbolIdOf } from '../../library/systemLibrary.ts'
import { newLayer } from '../../drawings.ts'
import { buildingIds, object, SCALE } from '../architecture/objects.ts'
import type { Pen } from '../pen.ts'
import { field, point, type Shape } from '../records.ts'
import type { Pt } from '../regions.ts'

/** Layers as the settings of wires and trays name them. */
const LIGHTING = 'WIRE-照明'
const SOCKETS = 'WIRE-插座'
const DEVICES = 'VET_DEVICE'
const TRAYS = 'TRAY-强电'
const FILLS = 'TRAY-填充'
const layers = { [LIGHTING]: '2', [SOCKETS]: '3', [DEVICES]: '3', [TRAYS]: '1', [FILLS]: '8' }

export function defineElectricLayers(pen: Pen, drawingId: string): void {
  for (const [name, color] of Object.entries(layers))
    pen.define('layer', name, newLayer(drawingId, { name, color, lineType: 'Continuous', lineWeight: -3, desc: '' }))
}

// ----- devices and their wires -----

/** How large a symbol of one unit is. */
const SIZE = 500

export function devices(pen: Pen, path: string, name: string, places: readonly Pt[], rotate = 0): void {
  const look = { sx: SIZE, sy: SIZE, sz: 1, rotate, symbolId: symbolIdOf('electric', `设备库/${path}`, name) }
  pen.draw(DEVICES, ...places.map((at): Shape => ({ type: 'device', position: point(at), ...look })))
}

interface Circuit {
  layer: string
  loopNumber: string
  spec: string
}
export const lighting: Circuit = { layer: LIGHTING, loopNumber: 'WL1', spec: '3x2.5' }
export const sockets: Circuit = { layer: SOCKETS, loopNumber: 'WX1', spec: '3x4' }

/** A wire through these points. Later ones lie over it. */
export function wire(pen: Pen, { layer, loopNumber, spec }: Circuit, ...points: readonly Pt[]): void {
  const laid = layer === LIGHTING ? 'CC' : 'FC'
  const dataArray = points.slice(1).map((to, i) => ({
    ...{ type: 'line', startPoint: point(points[i]), endPoint: point(to), startWidth: 0, endWidth: 0 },
  }))
  const label = { type: 'BV', spec, wiringMode: 'SC', polingR: '20', layPos: laid, wireMaterialKind: '1' }
  const more = { wiringName: 'planeWiring', drawingRatio: SCALE, connectionType: 1, wireFollowLayer: true }
  const annotation = `BV-${spec}-SC20-${laid}`
  pen.draw(layer, object('planeWiring', { dataArray, loopNumber, annotation, ...label, ...more }))
}

// ----- trays -----

const HEIGHT = 2800

interface Tray {
  from: Pt
  to: Pt
  /** The fittings at its ends, by their places in the list. */
  startsAt?: number
  endsAt?: number
}

/** Right after the text style `after`: trays and fittings name each other. */
export function trays(pen: Pen, after: string, centers: readonly Pt[], list: readonly Tray[]): void {
  const idOf = buildingIds(pen, after)
  const fittingId = (i?: number) => (i === undefined ? undefined : idOf(i))
  const common = { system: '强电', width: 200, height: 100, drawingRatio: SCALE, hatchLayerId: pen.id('layer', FILLS) }
  const fittings = centers.map((center, i) => {
    const endPoints = list.flatMap(({ from, to, startsAt, endsAt }, k) => {
      const end = startsAt === i ? from : endsAt === i ? to : undefined
      return end ? [{ point: point(end), width: common.width, id: idOf(centers.length + k) }] : []
    })
    return object('bridgeCorner', { ...common, position: point(center), endPoints })
  })
  const runs = list.map(({ from, to, startsAt, endsAt }) =>
    object('bridge', {
      ...{ ...common, start: point(from), end: point(to), elevation: HEIGHT },
      ...{ startPartnerId: fittingId(startsAt), endPartnerId: fittingId(endsAt), connectIds: [] },
    }),
  )
  pen.draw(TRAYS, ...fittings, ...runs)
}

// ----- cabinets -----

/** Small enough for the word of each to stay below its own cabinet. */
const LETTERS = 200

/** Side by side from this one on, with their fronts to the south. */
export function cabinets(pen: Pen, textStyle: string, [x, y]: Pt, count: number): void {
  const size = { length: 800, thickness: 600, height: 2200 }
  for (let i = 0; i < count; i++) {
    const at: Pt = [x + i * size.length, y]
    const number = `AP${i + 1}`
    const props = { ...size, number, type: 'AP', fontSize: LETTERS, widthHeightRatio: 0.7 }
    const [id] = pen.draw(DEVICES, object('cabinet', props, { position: point(at), rotate: 180 }))
    const look = {
      textStyleId: pen.id('textStyle', textStyle),
      widthFactor: 0.7,
      direction: 0,
      align: 'middle',
    } as const
    pen
      .inside(id)
      .draw(
        DEVICES,
        field('number', at, LETTERS, { ...look, format: number, edge: 2 }),
        field('type', [at[0], at[1] - size.thickness / 2 - 50], LETTERS, { ...look, format: 'Power', edge: 3 }),
      )
  }
}
