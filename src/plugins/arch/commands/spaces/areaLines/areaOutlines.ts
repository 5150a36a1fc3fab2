/*
 * Turns loose edges into closed outer loops and builds a named area line at a given width round
 * each of them.
 */
import type { CurveRecord } from '#geometry/region/track.ts'
import { GeoHatch } from '#geometry/region/hatch.ts'
import { curveOfRecord, type EdgeRecord } from '#geometry/region/record.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { buildAreaLine } from '../../../objects/spaces/build.ts'
import type { AreaLine } from '../../../objects/spaces/areaLine/areaLineGroup.ts'
import { nextAreaLineName } from '../../../objects/spaces/areaLine/formulas.ts'
import { type Loop, Territory } from '../../../objects/spaces/loops.ts'

/** What runs round some closed ways. Those that touch are one, those within others don't count. */
export function outlinesOf(edges: readonly EdgeRecord[]): Loop[] {
  const curves = edges.map((edge, i): CurveRecord => ({ id: `${i}`, geo: curveOfRecord(edge) as GeoCurve }))
  // One contour can yield several loops, hence the flattening before they are compared with each
  // other.
  const loops = new GeoHatch()
    .getContours(curves)
    .maxConInfo.flatMap(({ graph }) => GeoHatch.graphToEntityEdge(graph, [], []) as Loop[])
  const spaces = loops.map((loop) => ({ loop, space: new Territory([loop]) }))
  // A loop is dropped when the space of another holds its innermost point. The index check keeps a
  // loop from being tested against itself.
  return spaces
    .filter(({ space }, i) => !spaces.some((other, k) => k !== i && other.space.holds(space.innermost())))
    .map(({ loop }) => loop)
}

/** New area lines, numbered behind those that are there. */
export function areaLinesRound(edges: readonly EdgeRecord[], width: number, known: readonly AreaLine[]): AreaLine[] {
  const lines = [...known]
  // Each new line joins the list before the next name is chosen; otherwise two loops would get the
  // same number.
  for (const loop of outlinesOf(edges)) lines.push(buildAreaLine(nextAreaLineName(lines), loop, width))
  return lines.slice(known.length)
}
