import { distance } from '#geometry/base/vec.ts'
import { type Corners, type Grid, gridIn, MOST_PLACES, spreadByCount } from '#plugins/shared/placing/arranging.ts'
import { DetectorKind, guarded } from '../../objects/devices/sensation.ts'

/** How far detectors may stand from each other. The values are those of the trade and to be checked by whoever plans. */

/** Between two radii the smaller area counts. */
const areaOf = (kind: DetectorKind, radius: number): number =>
  (guarded[kind].findLast(([from]) => from <= radius + 1e-9) ?? guarded[kind][0])[1]

export interface DetectorParams {
  /** Metres. */
  sensationR: number
  modelType: DetectorKind
  /** Square metres for each detector. */
  protectArea: number
  /** Metres. */
  maxSpace: number
  /** Of the place: the more people are in it, the smaller. */
  correctionFactor: number
}

export const setSomkeProtect = (params: Pick<DetectorParams, 'sensationR' | 'protectArea'>): number => {
  params.protectArea = areaOf(DetectorKind.smoke, params.sensationR)
  return params.protectArea
}
export const setWarmProtect = (params: Pick<DetectorParams, 'sensationR' | 'protectArea'>): number => {
  params.protectArea = areaOf(DetectorKind.heat, params.sensationR)
  return params.protectArea
}

/** What follows from a new radius. */
export function followRadius(params: DetectorParams): void {
  params.maxSpace = Math.round(Math.SQRT2 * params.sensationR * 100) / 100
  if (params.modelType === DetectorKind.smoke) setSomkeProtect(params)
  else setWarmProtect(params)
}

export const locations: readonly (readonly [factor: number, place: string])[] = [
  [1, 'otherLocation'],
  [0.9, 'smallLocation'],
  [0.8, 'largeLocation'],
  [0.7, 'largerLocation'],
]

const METRE = 1000

/** The fewest rows and columns that guard a rectangle. */
export function guarding(corners: Corners, params: DetectorParams): Grid {
  const { maxSpace, protectArea, correctionFactor } = params
  const [corner, beside, , across] = corners
  const [width, depth] = [distance(corner, beside) / METRE, distance(corner, across) / METRE]
  const share = correctionFactor * protectArea
  const none = { points: [], rows: 0, columns: 0 }
  if (!(maxSpace > 0 && share > 0 && width > 0 && depth > 0)) return none
  const enough = (side: number) => Math.max(1, Math.ceil(side / maxSpace - 1e-9))
  const [fewestColumns, fewestRows] = [enough(width), enough(depth)]
  const needed = Math.ceil((width * depth) / share - 1e-9)
  if (needed > MOST_PLACES) return none
  let [columns, rows] = [fewestColumns, Math.max(fewestRows, Math.ceil(needed / fewestColumns))]
  for (let more = columns + 1; more <= needed; more++) {
    const fitting = Math.max(fewestRows, Math.ceil(needed / more))
    if (more * fitting < columns * rows) [columns, rows] = [more, fitting]
  }
  return gridIn(corners, spreadByCount(width * METRE, columns, 0.5), spreadByCount(depth * METRE, rows, 0.5))
}
