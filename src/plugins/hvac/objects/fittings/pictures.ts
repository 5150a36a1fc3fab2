/*
 * Draws the previews of fittings around the origin from sample sizes. pictureOf chooses by kind,
 * and for offset bends by style too; it lays out made-up arms or points, lets the geometry modules
 * give the walls, and adds end lines and middles where those don't bring them.
 */
import type { Point } from '#geometry/base/types.ts'
import { distance, pointTowards } from '#geometry/base/vec.ts'
import {
  armsAround,
  chain,
  endLine,
  leftOf,
  lineStroke,
  type OutlineArm,
  rightOf,
  type Stroke,
} from '#plugins/shared/fittings/outline.ts'
import { UnitKinds, type UnitKind } from '../../names.ts'
import { _getElbowMidLine, AirDuctElbowStyleEnum, bendRadius, elbowWalls } from './geoElbow.ts'
import { fourWayWalls } from './geoFourWay.ts'
import { getPointsByType, teeWalls } from './geoTee.ts'
import { layZigZag, type ZigZagPlan, zigZagSample, zigZagStrokes } from './geoZigZag.ts'
import { ZigZagStyleEnum } from './zigZagStyles.ts'

/** What a fitting is shown with where one chooses it: the same lines as in the drawing. */
export interface FittingPicture {
  walls: Stroke[]
  middles: Stroke[]
}

const CENTER: Point = { x: 0, y: 0 }
const WIDTH = 400
const around = (...points: [x: number, y: number, width?: number][]): OutlineArm[] =>
  armsAround(
    CENTER,
    points.map(([x, y, width = WIDTH]) => ({ point: { x, y }, width })),
  )
/**
 * The middles run straight from each mouth to the centre; an elbow replaces them by its curve.
 */
const picture = (arms: readonly OutlineArm[], walls: readonly Stroke[]): FittingPicture => ({
  walls: [...walls, ...arms.map(endLine)],
  middles: arms.map(({ point }) => lineStroke(point, CENTER)),
})

function twoElbows(): FittingPicture {
  // Without curvRadius the radius is one width, 250. Going 700 aside at 60 degrees makes the
  // slanted line about 808 long, enough for both bends, so layZigZag gives a plan and the cast
  // holds.
  const wish = { style: ZigZagStyleEnum.twoElbows, width: 250, angle: 60 }
  const { points } = layZigZag({ x: -500, y: -350 }, { x: 1, y: 0 }, { x: 0, y: 350 }, wish) as ZigZagPlan
  const [from, a, b, to] = points
  const reach = distance(from, a)
  const elbows = [
    [a, from, b],
    [b, a, to],
  ].map(([corner, ...ends]) =>
    armsAround(
      corner,
      ends.map((end) => ({ point: pointTowards(corner, end, reach), width: wish.width })),
    ),
  )
  // The two mouths that face each other across the duct in between. They look opposite ways, so
  // the left of one joins the right of the other.
  const [[, out], [into]] = elbows
  return {
    walls: [
      ...elbows.flatMap((arms) => [...elbowWalls(arms, AirDuctElbowStyleEnum.arc), ...arms.map(endLine)]),
      ...[lineStroke(leftOf(out), rightOf(into)), lineStroke(rightOf(out), leftOf(into))],
    ],
    middles: chain(...points),
  }
}

export function pictureOf(kind: UnitKind, style: string): FittingPicture {
  if (kind === UnitKinds.elbow) {
    const arms = around([-450, 0], [0, -450])
    const [from, to] = arms.map(({ point }) => point)
    const middles = _getElbowMidLine(from, to, { position: CENTER }, bendRadius(arms))
    return { ...picture(arms, elbowWalls(arms, style)), middles }
  }
  if (kind === UnitKinds.airDuctTee) {
    const { p1, p2, p3 } = getPointsByType(style, CENTER, [WIDTH, WIDTH, WIDTH])
    const arms = around([p1.x, p1.y], [p2.x, p2.y], [p3.x, p3.y])
    return picture(arms, teeWalls(arms, style))
  }
  if (kind === UnitKinds.airDuctFour) {
    const arms = around([-500, 0], [500, 0], [0, 500], [0, -500])
    return picture(arms, fourWayWalls(arms, style, 1))
  }
  // Has to come before zigZagStrokes, which wants eight points for a style without arcs: two
  // elbows are stored with four and would give an empty picture.
  if (style === ZigZagStyleEnum.twoElbows) return twoElbows()
  if (kind === UnitKinds.zElbow) return zigZagStrokes(zigZagSample(style))
  const corners = [
    { x: -300, y: 300 },
    { x: 300, y: 150 },
    { x: 300, y: -150 },
    { x: -300, y: -300 },
  ]
  // Kinds not handled above end up here, with a body that narrows from 600 to 300.
  return { walls: chain(...corners, corners[0]), middles: chain({ x: -300, y: 0 }, { x: 300, y: 0 }) }
}
