import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { add, cross, distance, dot, mul, sub, unit } from '#geometry/base/vec.ts'
import { adjustedRatios, type Cut, cutLines, dividedLines, heightAt, type KeptPart, lineBetween } from '../cut.ts'

/** How a storey shows its stairs. */
export const StoreyType = { FIRST: 0, MIDDLE: 1, TOP: 2 } as const

export interface LineStairProps {
  height: number
  width: number
  stepHeight: number
  stepWidth: number
  /** Step lines: one more than treads. */
  stepNum: number
  ramp?: boolean
  antiSlipStrip?: boolean
  leftBoundary?: boolean
  rightBoundary?: boolean
  boundaryWidth: number
  boundaryHeight: number
  againstWall?: string
  /** "one" and "two" are the left and right run of a double-run stair. */
  stairType?: string
  handrailWidth: number
  outerHandrail?: boolean
  relevanceHandrail?: boolean
  type: number
  ground?: boolean
  showLanding?: boolean
  landingWidth: number
  firstSteps?: number
  leftCutRatio?: number
  rightCutRatio?: number
  /** Of a first floor: the part that is seen, when it isn't the lower one. */
  keptPart?: KeptPart
  position?: Point
  rotate?: number
}

export interface DrawDataItem {
  point: Point
  /** Whether a run begins here, not a landing. */
  isStairOrPlatFormTags: boolean
}

export const defaultLineStair: LineStairProps = {
  height: 1500,
  width: 1200,
  stepHeight: 150,
  stepWidth: 270,
  stepNum: 10,
  boundaryWidth: 60,
  boundaryHeight: 100,
  againstWall: '',
  stairType: '',
  handrailWidth: 0,
  type: StoreyType.MIDDLE,
  landingWidth: 1200,
}

const treads = ({ ramp, stepNum }: LineStairProps): number => (ramp ? stepNum : stepNum - 1)
export const runLength = (props: LineStairProps): number => props.stepWidth * treads(props)

const upright = (x: number, length: number): LineRecord => lineBetween({ x, y: 0 }, { x, y: length })
const level = (y: number, from: number, to: number): LineRecord => lineBetween({ x: from, y }, { x: to, y })

/** Between the handrails of a run. */
function clearWidth({ stairType, handrailWidth, outerHandrail, width }: LineStairProps): [number, number] {
  const outer = outerHandrail ? handrailWidth : 0
  if (stairType === 'two') return [handrailWidth, width - outer]
  return stairType === 'one' ? [outer, width - handrailWidth] : [0, width]
}

/** From the left edge to the right one; none on a top floor, or without both ratios. */
export function cutOf(props: LineStairProps): Cut | undefined {
  const { leftCutRatio, rightCutRatio, type, width } = props
  if (type === StoreyType.TOP || typeof leftCutRatio !== 'number' || typeof rightCutRatio !== 'number') return undefined
  const length = runLength(props)
  return { start: { x: 0, y: heightAt(leftCutRatio, length) }, end: { x: width, y: heightAt(rightCutRatio, length) } }
}

/** The lines of one flight in its own frame, and where its line of cut lies. */
export const GeoLineStair = {
  getWallLines(props: LineStairProps, isForced = false): LineRecord[] {
    const { againstWall, width } = props
    const isFree = (side: string) => isForced || (againstWall !== 'both' && againstWall !== side)
    const length = runLength(props)
    return [...(isFree('left') ? [upright(0, length)] : []), ...(isFree('right') ? [upright(width, length)] : [])]
  },

  getEdgeLines(props: LineStairProps): LineRecord[] {
    const [from, to] = clearWidth(props)
    return [level(0, from, to), level(runLength(props), from, to)]
  },

  getBoundaryLines(props: LineStairProps): LineRecord[] {
    const { leftBoundary, rightBoundary, boundaryWidth, width } = props
    const length = runLength(props)
    return [
      ...(leftBoundary ? [upright(boundaryWidth, length)] : []),
      ...(rightBoundary ? [upright(width - boundaryWidth, length)] : []),
    ]
  },

  getStepLines(props: LineStairProps): LineRecord[] {
    const { ramp, antiSlipStrip, leftBoundary, rightBoundary, boundaryWidth, width, stepWidth } = props
    if (ramp && !antiSlipStrip) return []
    const [left, right] = props.relevanceHandrail ? clearWidth(props) : [0, width]
    const from = Math.max(left, leftBoundary ? boundaryWidth : 0)
    const to = Math.min(right, rightBoundary ? width - boundaryWidth : width)
    return Array.from({ length: Math.max(0, treads(props) - 1) }, (_, i) => level((i + 1) * stepWidth, from, to))
  },

  /** The line of cut first. */
  explode(props: LineStairProps): LineRecord[] {
    const lines = [
      ...GeoLineStair.getEdgeLines(props),
      ...GeoLineStair.getWallLines(props),
      ...GeoLineStair.getBoundaryLines(props),
      ...GeoLineStair.getStepLines(props),
    ]
    const cut = cutOf(props)
    if (!cut) return lines
    const kept = props.type === StoreyType.FIRST ? (props.keptPart ?? 'bottom') : 'both'
    return [...cutLines(cut), ...dividedLines(lines, cut, kept)]
  },

  getEntityLines(props: LineStairProps): TemplateRecord[] {
    return GeoLineStair.explode(props).map((line) => ({ typeName: ObjectNameEnum.Line, color: 'ByBlock', ...line }))
  },

  isShowMultiRunStair({ showLanding, ramp, stepNum, firstSteps = 6 }: LineStairProps): boolean {
    return Boolean(showLanding) && !ramp && firstSteps > 1 && stepNum - firstSteps > 1
  },

  /** Two runs with a landing between them. The tenth of a millimetre keeps the counts of steps exact. */
  getDrawDataInLineStair({ firstSteps = 6, stepNum, stepWidth, landingWidth }: LineStairProps): DrawDataItem[] {
    const landing = stepWidth * (firstSteps - 1) + 0.1
    const second = landing + landingWidth
    const end = second + stepWidth * (stepNum - firstSteps - 1) + 0.1
    const item = (y: number, isStairOrPlatFormTags: boolean) => ({ point: { x: 0, y }, isStairOrPlatFormTags })
    return [item(0, true), item(landing, false), item(second, true), item(end, true)]
  },

  scale(props: LineStairProps, basePoint: Point, scale: number): LineStairProps {
    const { position, boundaryHeight, boundaryWidth, stepHeight, stepWidth, height, width } = props
    return {
      ...props,
      ...(position && { position: add(basePoint, mul(sub(position, basePoint), scale)) }),
      boundaryHeight: boundaryHeight * scale,
      boundaryWidth: boundaryWidth * scale,
      stepHeight: stepHeight * scale,
      stepWidth: stepWidth * scale,
      height: height * scale,
      width: width * scale,
    }
  },

  /** The points are the grips of a flight in the drawing. */
  getCuttingRatio(points: readonly Point[], pos: Point, length: number): number {
    const way = unit(sub(points[2], points[0]))
    return length ? dot(sub(pos, points[4]), way) / (length / 2) : 0
  },
  getWhichStep({ stepWidth }: Pick<LineStairProps, 'stepWidth'>, points: readonly Point[], pos: Point): number {
    return Math.ceil(Math.abs(dot(sub(pos, points[0]), unit(sub(points[2], points[0])))) / stepWidth)
  },
  adjustCuttingRatio: adjustedRatios,

  /** How far a side is drawn outwards, or a cut end away from the middle of the run. */
  gripValue(points: readonly Point[], pos: Point, index: number): number | undefined {
    if (index < 4 || index > 7 || !distance(points[0], points[2])) return undefined
    const way = unit(sub(points[2], points[0]))
    if (index === 4) return cross(way, sub(pos, points[0]))
    if (index === 5) return -cross(way, sub(pos, points[1]))
    return dot(sub(pos, points[4]), way)
  },
} as const
