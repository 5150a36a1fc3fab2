import { axes, facade, openingsOn, type Side } from './house.ts'
import type { Pen } from '../pen.ts'
import type { Pt } from '../regions.ts'
import type { Facades } from './walls.ts'
import { circle, field, line, point, type Shape } from '../records.ts'

/** Chains of dimensions round the house, and the axes with their names. */

interface Chain {
  /** Dimension style. */
  style: string
  /** Whether it measures from left to right or from below upwards. */
  isLevel: boolean
  stops: readonly number[]
  /** Where the measured points lie across the chain, and its line. */
  from: number
  at: number
  /** Where along the chain its text stands, when an axis runs through the middle. */
  textAt?: number
  /** What is measured at each stop. */
  on?: readonly string[]
}

/** From the line to the middle of its text, at 1:100. */
const textAway = 180

export function chain(pen: Pen, { style, isLevel, stops, from, at, textAt, on }: Chain): Shape {
  const place = (stop: number, across: number): Pt => (isLevel ? [stop, across] : [across, stop])
  const styleId = pen.id('dimensionStyle', style)
  return {
    type: 'customBlockEntity',
    customType: 'continueDimension',
    customedProps: {
      drawingRatio: 100,
      alignedDimensions: stops.slice(1).map((stop, i) => ({
        linePoint1: point(place(stops[i], from)),
        linePoint2: point(place(stop, from)),
        dimLinePoint: point(place(stop, at)),
        styleId,
        ...(on && { startTie: { on: [on[i]] }, endTie: { on: [on[i + 1]] } }),
        ...(textAt && { textPt: point(place(textAt, isLevel ? at + textAway : at - textAway)), defaultTextPt: false }),
      })),
    },
  }
}

/** Distances of the chains from the facade, and of the names of the axes. */
const rows = [800, 1500, 2200]
const bubble = 400
const names = rows[2] + 400 + bubble

function drawChains(pen: Pen, facades: Facades, axisIds: Record<'x' | 'y', string[]>): void {
  const style = 'Plan 1:100'
  const sides: Record<Side, { isLevel: boolean; from: number; away: 1 | -1 }> = {
    south: { isLevel: true, from: facade.y[0], away: -1 },
    north: { isLevel: true, from: facade.y[1], away: 1 },
    west: { isLevel: false, from: facade.x[0], away: -1 },
    east: { isLevel: false, from: facade.x[1], away: 1 },
  }
  for (const [side, { isLevel, from, away }] of Object.entries(sides) as [Side, (typeof sides)[Side]][]) {
    const [first, last] = isLevel ? facade.x : facade.y
    const cornerAt = (stop: number) => {
      const [x, y] = isLevel ? [stop, from] : [from, stop]
      return facades.find(({ corners }) => corners.some((corner) => corner[0] === x && corner[1] === y))?.id ?? ''
    }
    const row = (i: number, stops: readonly number[], on = stops.map(cornerAt), textAt?: number) =>
      pen.draw('Dimensions', chain(pen, { style, isLevel, stops, from, at: from + away * rows[i], textAt, on }))
    row(0, [first, ...openingsOn(side).flat(), last])
    if (away > 0) continue
    row(
      1,
      axes[isLevel ? 'x' : 'y'].map(({ at }) => at),
      axisIds[isLevel ? 'x' : 'y'],
    )
    row(2, [first, last], undefined, isLevel ? undefined : (axes.y[0].at + axes.y[1].at) / 2)
  }
}

export function defineAxisName(pen: Pen): void {
  pen.block(
    'Axis name',
    circle([0, 0], bubble, { lineType: 'Continuous' }),
    field('NAME', [0, 0], 380, { align: 'middle', edge: 2 }),
  )
}

function drawAxes(pen: Pen): Record<'x' | 'y', string[]> {
  const look = { lineTypeScale: 20 }
  const beyond = 400
  const [left, bottom] = [facade.x[0] - names, facade.y[0] - names]
  const draw = (name: string, from: Pt, to: Pt, at: Pt) => {
    const [id] = pen.draw('Axes', line(from, to, look))
    pen.insert('Axes', 'Axis name', at, { edit: { NAME: name } })
    return id
  }
  return {
    x: axes.x.map(({ name, at, until = facade.y[1] }) =>
      draw(name, [at, bottom + bubble], [at, until + beyond], [at, bottom]),
    ),
    y: axes.y.map(({ name, at }) => draw(name, [left + bubble, at], [facade.x[1] + beyond, at], [left, at])),
  }
}

export function drawDimensions(pen: Pen, facades: Facades): void {
  drawChains(pen, facades, drawAxes(pen))
}
