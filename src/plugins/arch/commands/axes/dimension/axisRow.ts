import { ObjectNameEnum } from '#common/objectTypes.ts'
import { chainThrough } from '#commands/dimension/continue/chainPoints.ts'
import { sizesOf } from '#commands/dimension/continue/continueDimensionJig.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type ChainItem, EditionType } from '#database/entities/dimension/continued/chain.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { _VCH_ARCH } from '#database/styles/archDimensions.ts'
import { ownStyles } from '#database/styles/tables.ts'
import { _VCH_AXIS } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, dot, leftNormal, mul, negate, sub } from '#geometry/base/vec.ts'
import { type AxisDimensionProps, EMPTY_SLOT } from '../../../objects/annotation/axis/axisProps.ts'
import {
  type Bubble,
  setApart,
  setBubbles,
  type Side,
  sides,
  withAll,
} from '../../../objects/annotation/axis/bubbles.ts'
import { fitted, measuring } from '../../../objects/annotation/axis/numbers.ts'
import { ArchType } from '../../../shared/names.ts'
import type { Placed } from '../../shared/archCmd.ts'
import { EXTEND } from '../net/lineAxis.ts'
import { withClearText } from '../numbers/overallText.ts'
import type { AxisFamily, Ends } from './family.ts'

/** The records of axis numbers and of the dimensions between axes. Sizes are millimetres on the sheet. */

const RADIUS = 4
const FACTOR = 0.7
/** From the ends of the axes to the dimension lines. */
const CHAIN = 15
const OVERALL = 23

/** How a drawing writes them. */
export interface Look {
  drawingRatio: number
  /** Of the user's system, in degrees. */
  rotate: number
  textStyleId?: string
  dimensionStyleId?: string
}

/** A drawing without the styles gets them together with the first numbers. */
export function lookIn(drawing: DbDrawing, drawingRatio: number, rotate: number): Look {
  const named = (styles: readonly any[], name: string) =>
    ownStyles(drawing, styles).find((one) => one.attrs.name === name)
  return {
    drawingRatio,
    rotate,
    textStyleId: named(drawing.textStyles, _VCH_AXIS.name)?.selId,
    dimensionStyleId: named(drawing.dimensionStyles, _VCH_ARCH.name)?.selId,
  }
}

// ----- numbers -----

export const drawnBubble = ({ drawingRatio }: Look): number => RADIUS * drawingRatio

/** `start` is the end of the axis. */
export function bubbleAt(tag: string, start: Point, position: Point, look: Look, opacity = 0): Bubble {
  const { drawingRatio, rotate, textStyleId } = look
  return {
    from: { indexName: 0, start, opacity },
    disc: {
      ...{ diameter: 2 * RADIUS, drawingRatio, factor: FACTOR, position, end: position, tag, multiTexts: [0] },
      ...{ scaleHeight: 3.5, scaleText: '', scaleVisble: false },
    },
    number: {
      ...{ alignment: 'middle', verticalMode: 2, color: '#FFFFFF', fontFamily: 'Verdana', width: 0, widthFactor: 1 },
      ...{ delta: deltaOf(tag), fontSize: 2 * RADIUS * FACTOR * drawingRatio, lineSpacingFactor: 1, position, rotate },
      ...(textStyleId && { textStyleId }),
    },
  }
}

export function numberingOf(
  drawing: DbDrawing,
  [near, far = []]: readonly (readonly Bubble[])[],
  { drawingRatio }: Look,
  more: Partial<AxisDimensionProps> = {},
): Placed {
  const bare = { drawingRatio, radius: RADIUS, leftLength: 10, rightLength: 40, hasLine: true, ...more }
  const props = setBubbles(setBubbles(bare as AxisDimensionProps, 0, near), 1, far)
  const measure = measuring(drawing)
  const customedProps = setApart(withAll(props, (bubble) => fitted(bubble, measure)))
  return { typeName: ArchType.AXIS_DIMENSION, customedProps }
}

// ----- a family of axes -----

export interface RowParams {
  /** Both ends of the axes, or the clicked one. */
  multipleType: 'double' | 'single'
  /** Bubbles touch the outer dimension line. */
  isClose: boolean
  /** Between them otherwise. */
  lineLength: number
  multipleRule: string
}

interface Row {
  starts: Point[]
  centres: Point[]
  /** Axes that end inside the plan have no number on this side. */
  isReached: boolean[]
  chains: Placed[]
}

/** Ends nearer to a line than this stand on it. */
const ON_EDGE = 1

/**
 * How far an end lies beyond the edge of the net through the end of the reference. The edge of a slanted net isn't square
 * to its axes: three of them end on it, or two that are slanted alike at their other ends.
 */
function beyondEdge({ out, axes }: AxisFamily, reference: Ends, side: Side): (axis: Ends) => number {
  const normal = leftNormal(out)
  const away = (axis: Ends, end: Side, slope: number) => {
    const from = sub(axis[end], reference[end])
    return dot(from, out) - slope * dot(from, normal)
  }
  const count = (slope: number, end: Side) => axes.filter((axis) => Math.abs(away(axis, end, slope)) < ON_EDGE).length
  let best = { slope: 0, count: count(0, side) }
  for (const axis of axes) {
    const across = dot(sub(axis[side], reference[side]), normal)
    if (Math.abs(across) < ON_EDGE) continue
    const slope = away(axis, side, 0) / across
    const found = count(slope, side)
    if (found > best.count && (found > 2 || count(slope, side ? 0 : 1) > 1)) best = { slope, count: found }
  }
  return (axis) => (side ? -1 : 1) * away(axis, side, best.slope)
}

function rowAt(
  drawing: DbDrawing,
  side: Side,
  family: AxisFamily,
  reference: Ends,
  params: RowParams,
  look: Look,
): Row {
  const { out, axes } = family
  const way = side ? negate(out) : out
  const reachOf = (axis: Ends) => dot(axis[side], way)
  const beyond = beyondEdge(family, reference, side)
  const isReached = axes.map((axis) => beyond(axis) > -EXTEND)
  const base = Math.max(...axes.filter((axis) => Math.abs(beyond(axis)) <= EXTEND).map(reachOf))
  const { drawingRatio } = look
  const feet = axes.map((axis) => along(axis[side], way, base - reachOf(axis)))
  const reached = feet.filter((_, i) => isReached[i])
  const gap = params.isClose ? 0 : params.lineLength
  const centre = (OVERALL + gap + RADIUS) * drawingRatio
  const chain = (points: Point[], away: number) => chainOf(points, mul(way, away * drawingRatio), look)
  const overall = chain([reached[0], reached[reached.length - 1]], OVERALL).map((item) =>
    withClearText(item, reached, drawing, drawingRatio),
  )
  return {
    isReached,
    // A leader begins where its axis ends.
    starts: axes.map((axis, i) => (reachOf(axis) < base ? axis[side] : feet[i])),
    centres: feet.map((foot) => along(foot, way, centre)),
    chains: [
      ...(reached.length > 1 ? [placedChain(chain(reached, CHAIN), look)] : []),
      ...(reached.length > 2 ? [placedChain(overall, look)] : []),
    ],
  }
}

const chainOf = (
  points: Point[],
  away: Point,
  { drawingRatio, rotate, dimensionStyleId: styleId }: Look,
): ChainItem[] =>
  chainThrough(points, away, {
    ...(rotate && { readAxis: rotate }),
    styleId,
    dimensionInfo: sizesOf(_VCH_ARCH.allDim as StyleOverrides, drawingRatio),
  })

const placedChain = (alignedDimensions: ChainItem[], { drawingRatio }: Look): Placed => ({
  typeName: ObjectNameEnum.AxisNetDimension,
  customedProps: { drawingRatio, dimensionEdition: EditionType.ARCH, alignedDimensions },
})

/** The numbers of a family, with a chain of dimensions and the overall one on each numbered side. */
export function rowOf(
  drawing: DbDrawing,
  family: AxisFamily,
  numbers: readonly string[],
  reference: Ends,
  params: RowParams,
  look: Look,
): Placed[] {
  const rows = sides.map((side) => rowAt(drawing, side, family, reference, params, look))
  const isDouble = params.multipleType === 'double'
  const bubbles = rows.map(({ starts, centres, isReached }, side) =>
    numbers.map((number, i) => {
      const isShown = isReached[i] && (!side || isDouble)
      return bubbleAt(number, starts[i], centres[i], look, isShown ? 0 : EMPTY_SLOT)
    }),
  )
  const more = { bilateral: isDouble, multipleRule: params.multipleRule }
  return [numberingOf(drawing, bubbles, look, more), ...rows.slice(0, isDouble ? 2 : 1).flatMap(({ chains }) => chains)]
}

// ----- one axis -----

export interface SingleParams {
  singleType: 'singleType1' | 'singleType2' | 'singleType3' | 'singleType4'
  singleType1: string
  singleType2: string
  singleType3: string
  singleType4_start: string
  singleType4_end: string
  isClose: boolean
  lineLength: number
}

const listOf = (text: string): string[] => text.split(/[\s,，、;；]+/).filter(Boolean)

/** A detail that serves several axes names them all, in touching bubbles, beside one bubble, or the first and the last. */
export function singleOf(drawing: DbDrawing, end: Point, way: Point, params: SingleParams, look: Look): Placed[] {
  const radius = drawnBubble(look)
  const gap = params.isClose ? 0 : params.lineLength * look.drawingRatio
  const centre = along(end, way, gap + radius)
  const alone = (bubble: Bubble) => numberingOf(drawing, [[bubble]], look)
  /** Beside the bubble, where the axis isn't. */
  const aside = { x: way.x < -0.5 ? -1 : 1, y: 0 }
  const first = (number: string) => alone(bubbleAt(number, end, centre, look))
  switch (params.singleType) {
    case 'singleType1':
      return params.singleType1.trim() ? [first(params.singleType1.trim())] : []
    case 'singleType2':
      return listOf(params.singleType2).map((number, i) => {
        if (!i) return first(number)
        const position = along(centre, way, 2 * radius * i)
        return alone(bubbleAt(number, along(position, way, -radius), position, look))
      })
    case 'singleType3': {
      const [number, ...others] = listOf(params.singleType3)
      if (!number) return []
      const { delta: _delta, ...writing } = bubbleAt('', end, centre, look).number
      const position = along(centre, aside, 1.3 * radius)
      const beside = {
        ...writing,
        delta: deltaOf(others.join(', ')),
        alignment: aside.x < 0 ? 'end' : 'start',
        position,
      }
      return [first(number), ...(others.length ? [{ typeName: ObjectNameEnum.MultiText, ...beside }] : [])]
    }
    case 'singleType4': {
      const [from, to] = [params.singleType4_start.trim(), params.singleType4_end.trim()]
      const second = bubbleAt(to, along(centre, aside, radius), along(centre, aside, 4 * radius), look)
      return from && to ? [first(from), alone(second)] : []
    }
  }
}
