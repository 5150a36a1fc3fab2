import { SPLINE_TOL } from '#common/numbers/tolerance.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import {
  add,
  along,
  cross,
  distance,
  dot,
  leftNormal,
  mul,
  rotateAbout,
  sub,
  transform,
  unit,
} from '#geometry/base/vec.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import {
  type AxisBubble,
  type AxisDimensionProps,
  type AxisNumber,
  type AxisStart,
  CircleWriting,
  EMPTY_SLOT,
} from './axisProps.ts'

/** A row of axis numbers as one list of bubbles for each end, and how they move. */

/** The end of the axes: 0 the first one, 1 the other. */
export type Side = 0 | 1
export const sides = [0, 1] as const

export interface Bubble {
  from: AxisStart
  disc: AxisBubble
  number: AxisNumber
}

/** All that its leader needs. */
export type Leader = Pick<Bubble, 'from' | 'disc'>

const lists = [
  ['lefts', 'lIndexNames', 'lMultiTexts'],
  ['rights', 'rIndexNames', 'rMultiTexts'],
] as const

export function bubblesOf(props: AxisDimensionProps, side: Side): Bubble[] {
  const [starts, discs, numbers] = lists[side]
  return (props[discs] ?? []).flatMap((disc, i) => {
    const [from, number] = [props[starts]?.[i], props[numbers]?.[i]]
    return from && number ? [{ from, disc, number }] : []
  })
}

/** With these bubbles at one end, each of which gets its place. */
export function setBubbles(props: AxisDimensionProps, side: Side, bubbles: readonly Bubble[]): AxisDimensionProps {
  const [starts, discs, numbers] = lists[side]
  return {
    ...props,
    [starts]: bubbles.map(({ from }, indexName) => ({ ...from, indexName })),
    [discs]: bubbles.map(({ disc }, i) => ({ ...disc, multiTexts: [i] })),
    [numbers]: bubbles.map(({ number }) => number),
  }
}

export function withBubbles(
  props: AxisDimensionProps,
  side: Side,
  change: (bubble: Bubble, index: number) => Bubble,
): AxisDimensionProps {
  const [starts, discs, numbers] = lists[side]
  const bubbles = bubblesOf(props, side).map(change)
  if (!bubbles.length) return props
  return {
    ...props,
    [starts]: bubbles.map(({ from }) => from),
    [discs]: bubbles.map(({ disc }) => disc),
    [numbers]: bubbles.map(({ number }) => number),
  }
}
export const withAll = (
  props: AxisDimensionProps,
  change: (bubble: Bubble, index: number, side: Side) => Bubble,
): AxisDimensionProps =>
  sides.reduce((next, side) => withBubbles(next, side, (bubble, i) => change(bubble, i, side)), props)

export const isDrawn = ({ from }: Bubble): boolean => from.opacity !== EMPTY_SLOT
export const drawnRadius = ({ radius, drawingRatio }: AxisDimensionProps): number => radius * drawingRatio

// ----- one bubble -----

/** Along the leader, away from the axis. */
export function leaderDirection({ from, disc }: Leader): Point {
  const way = sub(disc.end, from.start)
  return way.x || way.y ? unit(way) : { x: 1, y: 0 }
}

/** Where the leader meets the circle of a bubble that sits on its end. */
export const chordPoint = (bubble: Leader, radius: number): Point =>
  along(bubble.disc.end, leaderDirection(bubble), -radius)

const mapPoints = ({ from, disc, number }: Bubble, change: (point: Point) => Point): Bubble => ({
  from: { ...from, start: change(from.start) },
  disc: { ...disc, end: change(disc.end), position: change(disc.position) },
  number: { ...number, position: change(number.position) },
})
export const movedBy = (bubble: Bubble, offset: Point): Bubble => mapPoints(bubble, (point) => add(point, offset))
/** About the start of its leader, in radians. */
export const turnedBy = (bubble: Bubble, angle: number): Bubble =>
  mapPoints(bubble, (point) => rotateAbout(bubble.from.start, point, angle))
/** The numbers stay as they are written. */
export const transformedBy = (bubble: Bubble, tf: MatrixRecord): Bubble =>
  mapPoints(bubble, (point) => transform(point, tf))

/** The disc goes along, and the start of the leader stays. */
const discMovedBy = (bubble: Bubble, offset: Point): Bubble => ({ ...movedBy(bubble, offset), from: bubble.from })

const centredAt = ({ from, disc, number }: Bubble, position: Point): Bubble => ({
  from,
  disc: { ...disc, position },
  number: { ...number, position },
})
/** Back onto the leader, which ends here now. */
export const endingAt = (bubble: Bubble, end: Point): Bubble => {
  const next = centredAt(bubble, end)
  return { ...next, disc: { ...next.disc, end } }
}

/** Beside the leader by one radius on the side of the pointer, or on the leader when that is near. */
export function steppedAside(bubble: Bubble, pointer: Point, radius: number): Bubble {
  const { end } = bubble.disc
  const across = leftNormal(leaderDirection(bubble))
  const off = dot(sub(pointer, end), across)
  return centredAt(bubble, Math.abs(off) <= radius ? end : along(end, across, Math.sign(off) * radius))
}

/** From the leader to the circle of a bubble that stepped aside. */
export const connectorOf = (bubble: Bubble, radius: number): [Point, Point] | undefined =>
  connectorBetween(chordPoint(bubble, radius), bubble.disc.position, radius)

export function connectorBetween(chord: Point, position: Point, radius: number): [Point, Point] | undefined {
  const away = distance(chord, position)
  if (away <= radius * (1 + 1e-6)) return undefined
  return [chord, along(position, unit(sub(chord, position)), radius)]
}

// ----- the row -----

export const partAlong = (offset: Point, direction: Point): Point => mul(direction, dot(offset, direction))
const firstDirection = (props: AxisDimensionProps, side: Side): Point | undefined => {
  const [first] = bubblesOf(props, side)
  return first && leaderDirection(first)
}

const splitOffset = (bubble: Bubble, offset: Point): { onwards: Point; across: Point } => {
  const onwards = partAlong(offset, leaderDirection(bubble))
  return { onwards, across: sub(offset, onwards) }
}

/** The end that is dragged follows the pointer, and the other end of the axis goes sideways. */
export function moveAxis(props: AxisDimensionProps, side: Side, index: number, to: Point): AxisDimensionProps {
  const dragged = bubblesOf(props, side)[index]
  if (!dragged) return props
  const offset = sub(to, dragged.from.start)
  const { across } = splitOffset(dragged, offset)
  return withAll(props, (bubble, i, own) => (i === index ? movedBy(bubble, own === side ? offset : across) : bubble))
}

/** With its neighbours in line. */
function moveAxisInRow(props: AxisDimensionProps, side: Side, index: number, to: Point): AxisDimensionProps {
  const dragged = bubblesOf(props, side)[index]
  const { onwards } = splitOffset(dragged, sub(to, dragged.from.start))
  return withBubbles(moveAxis(props, side, index, to), side, (bubble, i) =>
    i === index ? bubble : movedBy(bubble, onwards),
  )
}

export const leaderLength = (bubble: Bubble, radius: number): number =>
  distance(bubble.from.start, chordPoint(bubble, radius))

/** Leaders of one length for the whole row; bubbles that stepped aside stay there. */
export function dragLeaders(props: AxisDimensionProps, side: Side, index: number, to: Point): AxisDimensionProps {
  const radius = drawnRadius(props)
  const dragged = bubblesOf(props, side)[index]
  if (!dragged) return props
  const direction = leaderDirection(dragged)
  const length = Math.max(0, dot(sub(to, dragged.from.start), direction))
  const longer = length - dot(sub(chordPoint(dragged, radius), dragged.from.start), direction)
  return withBubbles(props, side, (bubble) => discMovedBy(bubble, mul(leaderDirection(bubble), longer)))
}

/** All leaders of the row turn about their starts. */
export function turnLeaders(props: AxisDimensionProps, side: Side, to: Point): AxisDimensionProps {
  const [first] = bubblesOf(props, side)
  if (!first || distance(first.from.start, to) < SPLINE_TOL) return props
  const angle = directionAngle(first.from.start, to) - directionAngle(first.from.start, first.disc.end)
  return withBubbles(props, side, (bubble) => ({
    ...mapPoints(bubble, (point) => rotateAbout(bubble.from.start, point, angle)),
    from: bubble.from,
  }))
}

// ----- grips -----

export const GripKind = { START: 0, CHORD: 1, CENTRE: 2, TURN: 3 } as const
interface Grip {
  side: Side
  index: number
  kind: number
  point: Point
}

/** Start, foot of the circle and centre of every bubble; the first of each end turns the leaders as well. */
export function gripsOf(props: AxisDimensionProps): Grip[] {
  const radius = drawnRadius(props)
  return sides.flatMap((side) =>
    bubblesOf(props, side).flatMap((bubble, index) => {
      if (!isDrawn(bubble)) return []
      const { disc, from } = bubble
      const beyond = along(disc.end, leaderDirection(bubble), 2 * radius)
      const points = [from.start, chordPoint(bubble, radius), disc.position, ...(index ? [] : [beyond])]
      return points.map(({ x, y }, kind) => ({ side, index, kind, point: { x, y } }))
    }),
  )
}

export function moveGrip(props: AxisDimensionProps, grip: number, to: Point): AxisDimensionProps {
  const { side, index, kind } = gripsOf(props)[grip] ?? {}
  if (side === undefined || index === undefined) return props
  if (kind === GripKind.START) return moveAxisInRow(props, side, index, to)
  if (kind === GripKind.CHORD) return dragLeaders(props, side, index, to)
  if (kind === GripKind.TURN) return turnLeaders(props, side, to)
  const radius = drawnRadius(props)
  return withBubbles(props, side, (bubble, i) => (i === index ? steppedAside(bubble, to, radius) : bubble))
}

// ----- sizes -----

export function withRadius(props: AxisDimensionProps, radius: number): AxisDimensionProps {
  const [old, drawn] = [drawnRadius(props), radius * props.drawingRatio]
  const next = withAll(props, (bubble) => {
    const end = along(chordPoint(bubble, old), leaderDirection(bubble), drawn)
    const moved = endingAt(bubble, end)
    return { ...moved, disc: { ...moved.disc, diameter: 2 * radius } }
  })
  return { ...next, radius }
}

export function withLeaderLength(props: AxisDimensionProps, length: number, side: Side): AxisDimensionProps {
  const reach = length * props.drawingRatio + drawnRadius(props)
  return withBubbles(props, side, (bubble) =>
    endingAt(bubble, along(bubble.from.start, leaderDirection(bubble), reach)),
  )
}

/** Leaders keep their length on paper, and starts their place. */
export function withRatio(props: AxisDimensionProps, ratio: number): AxisDimensionProps {
  const factor = ratio / props.drawingRatio
  const sized = sides.reduce((next, side) => {
    const [first] = bubblesOf(props, side)
    if (!first) return next
    const offset = mul(sub(first.disc.end, first.from.start), factor - 1)
    return withBubbles(next, side, (bubble) => {
      const { from, disc, number } = discMovedBy(bubble, offset)
      // One that stepped aside stands one radius from its leader.
      const aside = mul(sub(disc.position, disc.end), factor - 1)
      return {
        from,
        disc: { ...disc, position: add(disc.position, aside), drawingRatio: ratio },
        number: { ...number, position: add(number.position, aside), fontSize: number.fontSize * factor },
      }
    })
  }, props)
  return { ...sized, drawingRatio: ratio }
}

export function scaledSizes(props: AxisDimensionProps, factor: number): AxisDimensionProps {
  const next = withAll(props, ({ from, disc, number }) => ({
    from,
    disc: { ...disc, diameter: disc.diameter * factor },
    number: { ...number, fontSize: number.fontSize * factor },
  }))
  return { ...next, radius: props.radius * factor }
}

/** Wide letters fill the bubbles. */
export function withWriting(props: AxisDimensionProps, circleWriting?: number): AxisDimensionProps {
  const widthFactor = circleWriting === CircleWriting.WIDE ? 1.4 : 1
  const wide = withAll(props, ({ number, ...rest }) => ({ ...rest, number: { ...number, widthFactor } }))
  return { ...wide, circleWriting }
}

// ----- stretching -----

interface Taken {
  /** 1 and 2 the whole first or other row, 3 and 4 one end of an axis. */
  index: number
  point: Point
}

/** Rows move only along their leaders, and an axis that is taken at one end moves sideways at both. */
export function stretched(props: AxisDimensionProps, taken: readonly Taken[], offset: Point): AxisDimensionProps {
  const isAt = (bubble: Bubble | undefined, side: Side) =>
    bubble !== undefined &&
    taken.some(({ index, point }) => index === side + 3 && distance(point, bubble.from.start) < SPLINE_TOL)
  const both = sides.map((side) => bubblesOf(props, side))
  const direction = firstDirection(props, 0) ?? { x: 1, y: 0 }
  const onwards = partAlong(offset, direction)
  const across = sub(offset, onwards)
  return withAll(props, (bubble, i, side) => {
    const isRow = taken.some(({ index }) => index === side + 1)
    const isSideways = sides.some((one) => isAt(both[one][i], one))
    const shift = add(isRow || isAt(bubble, side) ? onwards : { x: 0, y: 0 }, isSideways ? across : { x: 0, y: 0 })
    return movedBy(bubble, shift)
  })
}

// ----- bubbles that stand too close -----

/** Whether the leaders run up and down. */
export function isVertical(props: AxisDimensionProps): boolean {
  const { x, y } = firstDirection(props, 0) ?? { x: 0, y: 1 }
  return Math.abs(y) > Math.abs(x)
}

export function isFromLeftToRight(props: AxisDimensionProps): boolean {
  const [first, second] = props.lefts
  if (!second) return true
  const key = isVertical(props) ? 'x' : 'y'
  return second.start[key] > first.start[key]
}

/** Whether the axis has its first bubble on the leader. */
export const isOnAxis = (bubble: Bubble | undefined): boolean =>
  bubble !== undefined &&
  Math.abs(cross(leaderDirection(bubble), sub(bubble.disc.position, bubble.from.start))) < SPLINE_TOL

const stepTo = (a: Bubble, b: Bubble): number => distance(a.from.start, b.from.start)

/** The bubbles of each end whose circles would overlap the next one. */
export function crowded(props: AxisDimensionProps): [number[], number[]] {
  const diameter = 2 * drawnRadius(props)
  const main = bubblesOf(props, 0)
  return sides.map((side) => {
    const bubbles = bubblesOf(props, side)
    return bubbles.flatMap((bubble, i) => {
      const next = bubbles.slice(i + 1).find(isDrawn)
      return next && isDrawn(bubble) && isOnAxis(main[i]) && stepTo(bubble, next) < diameter ? i : []
    })
  }) as [number[], number[]]
}

/** In runs of neighbours. */
export function crowdedRuns(props: AxisDimensionProps): [number[][], number[][]] {
  const diameter = 2 * drawnRadius(props)
  return crowded(props).map((places, side) => {
    const bubbles = bubblesOf(props, side as Side)
    const runs: number[][] = []
    for (const i of places) {
      const run = runs.at(-1)
      const last = run?.at(-1) ?? Number.NaN
      const touches = i === last || (i === last + 1 && stepTo(bubbles[last], bubbles[i]) < diameter)
      if (run && touches) run.push(...(i === last ? [i + 1] : [i, i + 1]))
      else runs.push([i, i + 1])
    }
    return runs
  }) as [number[][], number[][]]
}

/** The outer ones of each run step aside, away from each other. */
export function setApart(props: AxisDimensionProps): AxisDimensionProps {
  const radius = drawnRadius(props)
  return crowdedRuns(props).reduce((next, runs, side) => {
    const bubbles = bubblesOf(props, side as Side)
    const partners = new Map(
      runs.flatMap((run) => {
        const [first, last] = [run[0], run[run.length - 1]]
        return [
          [first, last],
          [last, first],
        ] as const
      }),
    )
    return withBubbles(next, side as Side, (bubble, i) => {
      const partner = bubbles[partners.get(i) ?? -1]
      if (!partner || stepTo(bubble, partner) < SPLINE_TOL) return bubble
      const away = sub(bubble.from.start, partner.from.start)
      return steppedAside(bubble, along(bubble.disc.end, unit(away), 2 * radius), radius)
    })
  }, props)
}
