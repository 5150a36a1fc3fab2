import type { DbEntity } from '#database/core/objects/entity.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { arcBetween } from '#geometry/arc/arcMath.ts'
import { GeoCircle } from '#geometry/arc/circle.ts'
import { boxesMeet, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { GeoHatch } from '#geometry/region/hatch.ts'
import { simpleCurves } from '#geometry/region/track.ts'
import { type Axis, between, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import { GeoWall } from '../../../objects/wall/geoWall.ts'
import { writeAxis } from '../../../objects/wall/wallAxis.ts'
import { defaultWall, isWall, type WallParams } from '../../../objects/wall/wallProps.ts'
import type { LineWallSettings } from './lineWallSettings.ts'

/** Shorter pieces are what rounding leaves. */
const SLIVER = 1

/** The straight and round pieces of what was drawn. Ellipses and splines give none. */
export function axesOf(entity: DbEntity): Axis[] {
  const geo = entity.toGeo?.() as GeoCurve | undefined
  if (!geo) return []
  return simpleCurves(geo).flatMap((curve): Axis[] => {
    if (curve instanceof GeoCircle) {
      const { cx, cy, radius } = curve
      const [left, right] = [cx - radius, cx + radius].map((x) => ({ x, y: cy }))
      const half = (from: Point, to: Point) => GeoArc.toGeo(arcBetween({ x: cx, y: cy }, from, to, false))
      return [half(right, left), half(left, right)]
    }
    return curve instanceof GeoLine || curve instanceof GeoArc ? [curve] : []
  })
}

/** Part of an axis, from 0 at its start to 1 at its end. */
interface Span {
  from: number
  to: number
}
interface Stretch extends Span {
  /** The side of the axis that looks out of the building, where it bounds that. */
  outside?: 'left' | 'right'
}

interface Outline {
  ring: Point[]
  edges: { id: string; curve: Axis; box: ReturnType<Axis['getBbox']> }[]
}

const ARC_PIECES = 24
const bent = (arc: GeoArc): Point[] => arc.getTessellationPoints(ARC_PIECES).slice(1)

/** The outer contours of everything that hangs together, without those that lie in another one. */
export function findOutlines(axes: readonly Axis[]): Outline[] {
  const { maxConInfo } = new GeoHatch().getContours(axes.map((geo, i) => ({ id: String(i), geo })))
  return maxConInfo
    .filter((one) => !maxConInfo.some((other) => other !== one && GeoHatch.contoursContain(other, one)))
    .map(({ graph }) => ({
      ring: graph.flatMap(({ splitgeo, end }) => (splitgeo instanceof GeoArc ? bent(splitgeo) : [end])),
      edges: graph.map(({ modelId, splitgeo }) => ({
        id: modelId,
        curve: splitgeo as Axis,
        box: expandBbox(splitgeo.bbox(), SLIVER),
      })),
    }))
}

/**
 * The stretches of an axis that become walls. Where it bounds the building they are told apart from the others; what
 * runs on past the outline has only carried the number of the axis.
 */
export function stretchesOf(axis: Axis, id: string, outlines: readonly Outline[]): Stretch[] {
  const box = axis.getBbox()
  const near = outlines.flatMap(({ edges }) => edges.filter((edge) => edge.id === id || boxesMeet(edge.box, box)))
  const own = near
    .filter((edge) => edge.id === id)
    .map(({ curve }) => {
      const [a, b] = [curve.start, curve.end].map((point) => positionOn(axis, point))
      // The outline runs clockwise, so that it has the outside on its left.
      return { from: Math.min(a, b), to: Math.max(a, b), outside: a < b ? ('left' as const) : ('right' as const) }
    })
  const crossed = near.filter((edge) => edge.id !== id).flatMap(({ curve }) => axis.intersectWith(curve))
  const places = [0, 1, ...own.flatMap(({ from, to }) => [from, to]), ...crossed.map((p) => positionOn(axis, p))]
  const stops = places.filter((at) => at >= 0 && at <= 1).sort((a, b) => a - b)
  const least = SLIVER / (axis.getLength() || 1)
  const found: (Stretch & { isBeyond: boolean })[] = []
  let from = 0
  for (const to of stops) {
    if (to - from < least) continue
    const middle = (from + to) / 2
    const outside = own.find((edge) => edge.from < middle && middle < edge.to)?.outside
    const point = pointOn(axis, middle)
    const isBeyond = !outside && !outlines.some(({ ring }) => isPointInPoly(point, ring))
    const last = found.at(-1)
    if (last && last.outside === outside && last.isBeyond === isBeyond) last.to = to
    else found.push({ from, to, isBeyond, ...(outside && { outside }) })
    from = to
  }
  // One that bounds nothing and lies in nothing is a wall that stands alone.
  const kept = found.some(({ isBeyond }) => !isBeyond) ? found.filter(({ isBeyond }) => !isBeyond) : found
  return kept.map(({ isBeyond: _isBeyond, ...stretch }) => stretch)
}

type Placed = Pick<WallParams, 'type' | 'start' | 'end' | 'radius' | 'largeArc' | 'sweep' | 'leftWidth' | 'rightWidth'>

/** Where walls stand along an axis already. */
export function wallsAlong(axis: Axis, walls: readonly Placed[]): Span[] {
  return walls.flatMap((wall) => {
    const [a, b] = [wall.start, wall.end].map((point) => positionOn(axis, point)).sort((p, q) => p - q)
    const [from, to] = [Math.max(0, a), Math.min(1, b)]
    if (!(to > from)) return []
    const isAlong = [from, (from + to) / 2, to].every((at) => GeoWall.isPtOnWall(wall, pointOn(axis, at), true))
    return isAlong ? [{ from, to }] : []
  })
}

/** What is left of a stretch beside others. */
export function without<S extends Span>(stretch: S, taken: readonly Span[], least: number): S[] {
  const left: S[] = []
  let free = stretch.from
  for (const { from, to } of [...taken].sort((a, b) => a.from - b.from)) {
    if (to <= free || from >= stretch.to) continue
    if (from - free > least) left.push({ ...stretch, from: free, to: from })
    free = Math.max(free, to)
  }
  if (stretch.to - free > least) left.push({ ...stretch, from: free })
  return left
}

export interface LinesToWalls {
  walls: WallParams[]
  /** Lines that have become walls. */
  destroyEntities: DbEntity[]
}

/**
 * Walls along axes and lines. None is made where one stands already. Axes stay, lines go once they are a wall; axes that
 * bound the building get its outer walls.
 */
export function wallsFrom(
  entities: readonly DbEntity[],
  settings: LineWallSettings,
  wallsNear: (axis: Axis) => readonly Placed[],
): LinesToWalls {
  const isAxis = settings.cmdType !== 'line'
  const lines = entities.flatMap((entity) => axesOf(entity).map((axis) => ({ entity, axis })))
  const outlines = isAxis ? findOutlines(lines.map(({ axis }) => axis)) : []
  const walls: WallParams[] = []
  const used = new Set<DbEntity>()
  lines.forEach(({ entity, axis }, i) => {
    const stretches = isAxis ? stretchesOf(axis, String(i), outlines) : [{ from: 0, to: 1 }]
    const taken = wallsAlong(axis, [...wallsNear(axis), ...walls])
    const least = SLIVER / (axis.getLength() || 1)
    for (const { from, to, outside } of stretches.flatMap((one: Stretch) => without(one, taken, least))) {
      used.add(entity)
      walls.push({
        ...defaultWall,
        ...writeAxis(between(axis, pointOn(axis, from), pointOn(axis, to))),
        ...widthsFor(settings, outside),
        ...(outside && { purpose: 'exterior' }),
        partnerIds: [],
      })
    }
  })
  return { walls, destroyEntities: isAxis ? [] : [...used] }
}

function widthsFor(settings: LineWallSettings, outside?: 'left' | 'right') {
  const { leftWidth, rightWidth, outerWallOuterWidth, outerWallInterWidth } = settings
  if (!outside) return { leftWidth, rightWidth }
  return outside === 'left'
    ? { leftWidth: outerWallOuterWidth, rightWidth: outerWallInterWidth }
    : { leftWidth: outerWallInterWidth, rightWidth: outerWallOuterWidth }
}

/** The parameters of the drawing's walls near an axis. */
export const wallsNear = ({ drawing }: Pick<DbEntity, 'drawing'>, axis: Axis): WallParams[] =>
  drawing
    .searchEntities(expandBbox(axis.getBbox(), SLIVER))
    .flatMap((entity) => (isWall(entity) && !entity.isDestroyed() ? [entity.customedProps] : []))
