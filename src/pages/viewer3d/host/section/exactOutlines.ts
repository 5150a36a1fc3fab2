import { Vector3 } from 'three'
import type { MeasureData } from '#common/protocol/models.ts'
import { kindName } from '#viewer3d/model/kinds.ts'
import { nearestOnSurface, type Surface, surfaceAt } from '#viewer3d/tools/measuring/surfaces.ts'
import type { Outline, Spot } from './outlines.ts'
import type { Sheet } from './sheet.ts'

/** Nearer than this a point lies on a surface, in millimetres. */
const ON = 1e-9
/** Where a surface only touches the plane, nothing tells where they meet. */
const TOUCHING = 1e-3

export function surfaceOf(record?: MeasureData): Surface | undefined {
  const { loc = record?.center, vDir } = record ?? {}
  if (!record || !loc || !vDir) return undefined
  const [at, axis] = [loc, vDir].map(({ x, y, z }) => new Vector3(x, y, z))
  return surfaceAt(kindName(record.type, false), record, at, axis)
}

/** The point near this one in which the plane of the cut meets the surface. */
export function onto(surface: Surface, sheet: Sheet, spot: Spot, farthest = Infinity): Spot {
  let [x, y] = spot
  for (let i = 0; i < 12; i++) {
    const point = sheet.pointOf([x, y])
    const way = nearestOnSurface(surface, point).sub(point)
    const distance = way.length()
    if (distance < ON) break
    const [dx, dy] = [way.dot(sheet.across), way.dot(sheet.up)]
    const within = Math.hypot(dx, dy)
    if (within < TOUCHING * distance) return spot
    // Within the plane it is farther.
    const longer = (distance / within) ** 2
    x += dx * longer
    y += dy * longer
  }
  return Math.hypot(x - spot[0], y - spot[1]) <= farthest ? [x, y] : spot
}

const apart = (a: Spot, b: Spot) => Math.hypot(a[0] - b[0], a[1] - b[1])

/** Triangles lie inside round bodies. This brings an outline to where the surfaces are, one for each of its stretches. */
export function exactOutline(outline: Outline, sheet: Sheet, surfaces: readonly (Surface | undefined)[]): Outline {
  const longest = outline.map(({ points }) =>
    points.slice(1).reduce((most, spot, i) => Math.max(most, apart(spot, points[i])), 0),
  )
  const corners = outline.map(({ points: [corner] }, i): Spot => {
    const before = (i || outline.length) - 1
    const both = [...new Set([before, i])].flatMap((k) => surfaces[k] ?? [])
    const farthest = Math.max(longest[before], longest[i])
    let found = corner
    for (let round = 0; round < 40; round++) {
      const last = found
      for (const surface of both) found = onto(surface, sheet, found, farthest)
      if (apart(last, found) < ON) break
    }
    return apart(corner, found) <= farthest ? found : corner
  })
  return outline.map((stretch, i) => {
    const surface = surfaces[i]
    const inner = stretch.points.slice(1, -1)
    const points = surface ? inner.map((spot) => onto(surface, sheet, spot, longest[i])) : inner
    return { ...stretch, points: [corners[i], ...points, corners[(i + 1) % corners.length]] }
  })
}
