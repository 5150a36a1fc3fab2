/*
 * Draws a fan between two ducts that run along x, together with its soft connections and the
 * reducers up to the duct width. Lengths are measured from the center of the fan outwards, and
 * `FAN_REACH` tells the duct table how much room to leave. The fan is the one entry with a name;
 * the soft connections refer to it by that name.
 */
import { symbolIdOf } from '../../library/systemLibrary.ts'
import { object } from '../architecture/objects.ts'
import type { Pen } from '../pen.ts'
import { point, polyline } from '../records.ts'
import type { Pt } from '../regions.ts'
import { DUCTS, LEVEL, layerOf, SYSTEM } from './airSystem.ts'
import type { Linked } from './linked.ts'

const size = { length: 550, width: 650 }
/** On both sides of the fan: a soft connection, and a reducer up to the duct. */
const [SOFT, REDUCER] = [200, 300]
/**
 * 275 + 200 + 300 = 775 from the center to either duct.
 */
export const FAN_REACH = size.length / 2 + SOFT + REDUCER

interface End {
  name: string
  width: number
  height: number
}

/** Between two ducts alike, which lead to the left and to the right. */
export function fan(pen: Pen, at: Pt, ends: readonly End[]): Linked[] {
  // The first duct's width and height serve both sides.
  const [{ width: ductWidth, height }] = ends
  const common = { system: SYSTEM, height, elevation: LEVEL, airDuctWithSideLine: false, code: '', isCode: false }
  const name = '轴流式风机'
  const softSymbol = symbolIdOf('hvac', '布置阀门', '风管软接')
  // Takes points relative to the center of the fan.
  const stroke = (from: Pt, to: Pt, visibility = true) => ({
    ...polyline(
      [from, to].map(([x, y]) => [at[0] + x, at[1] + y] as const),
      { width: 35, visibility },
    ),
    layerId: pen.id('layer', DUCTS),
  })
  const half = size.width / 2
  const connected = size.length / 2 + SOFT
  const walls = [half, -half].map((y) => stroke([-size.length / 2, y], [size.length / 2, y], false))
  // On each side two slanting strokes and one across where the soft connection ends. With a duct
  // 800 wide the slanting ones go from (475, ±325) to (775, ±400), and mirrored on the left.
  const reducers = [-1, 1].flatMap((way) => [
    ...[1, -1].map((side) => stroke([way * connected, side * half], [way * FAN_REACH, (side * ductWidth) / 2])),
    stroke([way * connected, half], [way * connected, -half]),
  ])
  return [
    {
      ...{ name: 'fan', layer: layerOf('设备') },
      shape: (idOf) =>
        object(
          'fan',
          {
            ...{ ...common, ...size, name, modelNum: '№5', SoftConnection: SOFT, reducing: REDUCER },
            ...{
              airValveSymbolId: softSymbol,
              ends: ends.map((end) => ({ airDuctId: idOf(end.name), width: end.width })),
            },
          },
          {
            ...{ position: point(at), sx: size.length / 1000, sy: size.width / 1000 },
            symbolId: symbolIdOf('hvac', '管道风机/轴流风机', name),
          },
        ),
      inner: [...walls, ...reducers],
    },
    ...[-1, 1].map(
      (way, fanPort): Linked => ({
        layer: layerOf('阀门'),
        // The center lies 375 from that of the fan, so the piece reaches from 275 to 475.
        // `fanPort` is 0 on the left and 1 on the right, the order in which `ends` has to come.
        shape: (idOf) =>
          object(
            'ariValve',
            { ...common, name: '', length: SOFT, width: size.width, ends: [{}, {}], fanPort, fanId: idOf('fan') },
            {
              ...{ position: point([at[0] + (way * (size.length + SOFT)) / 2, at[1]]), symbolId: softSymbol },
              ...{ sx: SOFT / 500, sy: size.width / 1000 },
            },
          ),
      }),
    ),
  ]
}
