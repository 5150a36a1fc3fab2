import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { circleOf } from '#database/entities/base/round.ts'
import { meet, type Piece, xlinePiece } from '#geometry/intersect/meet.ts'
import { direction, generalLine, type TwoPoints } from '#geometry/line/lineMath.ts'
import { itemCenter, nearestOnItem } from '#geometry/polyline/segments.ts'
import { getCenterWidthThreeLineTangent, getMaxSuitCircleDifference } from '#geometry/arc/tangentCircles.ts'
import type { CircleRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { add, along, dot, leftNormal, sub } from '#geometry/base/vec.ts'
import type { ViewHost } from '../../framework/host.ts'

/** Circles that touch what was picked. */

/** The whole line or circle that a new circle has to touch, and where it was picked. */
export type Tangent = Point & ({ line: TwoPoints; circle?: undefined } | { circle: CircleRecord; line?: undefined })

const straightSided: ReadonlySet<string> = new Set([
  ObjectNameEnum.Line,
  ObjectNameEnum.Polyline,
  ObjectNameEnum.PolylinePlus,
  ObjectNameEnum.Polygon,
  ObjectNameEnum.Rect,
])

function carrierOf(entity: DbEntity, pos: Point): Tangent | undefined {
  const { x, y } = pos
  const { basePoint, unitDir } = entity.attrs
  if (basePoint && unitDir) return { x, y, line: { p1: basePoint, p2: add(basePoint, unitDir) } }
  const circle = circleOf(entity)
  if (circle) return { x, y, circle }
  if (!straightSided.has(entity.typeName)) return undefined
  const items = [entity.toPolylineItem() ?? []].flat() as PolylineItem[]
  const away = (item: PolylineItem) => nearestOnItem(item, pos).distance
  const item = items.reduce<PolylineItem | undefined>(
    (best, one) => (best && away(best) <= away(one) ? best : one),
    undefined,
  )
  if (item?.type !== 'arc') return item && { x, y, line: { p1: item.startPoint, p2: item.endPoint } }
  const { x: cx, y: cy } = itemCenter(item)
  return { x, y, circle: { cx, cy, radius: item.radius } }
}

/** The topmost line or circle at a place; ellipses and splines are none. */
export function tangentAt(view: ViewHost, pos: Point): Tangent | undefined {
  for (const entity of view.getSelectUtil().getEntitiesByPos(pos)) {
    const found = carrierOf(entity, pos)
    if (found) return found
  }
  return undefined
}

function bestOf(circles: CircleRecord[], [a, b, c]: readonly Point[]): CircleRecord | undefined {
  const misfit = ({ cx, cy, radius }: CircleRecord) => getMaxSuitCircleDifference({ x: cx, y: cy }, radius, a, b, c)
  return circles.reduce<CircleRecord | undefined>(
    (best, one) => (best && misfit(best) <= misfit(one) ? best : one),
    undefined,
  )
}

/** Where the centres of circles with this radius lie that touch it. */
function centersBeside({ line, circle }: Tangent, radius: number): Piece[] {
  if (circle)
    return [circle.radius + radius, Math.abs(circle.radius - radius)]
      .filter((r) => r > 0)
      .map((r) => ({ circle: { ...circle, radius: r } }))
  const unitDir = direction(line.p1, line.p2)
  return [radius, -radius].map((d) => xlinePiece({ basePoint: along(line.p1, leftNormal(unitDir), d), unitDir }))
}

/** Of all circles that touch both, the one nearest to the picks. */
export function touchingTwo(a: Tangent, b: Tangent, radius: number): CircleRecord | undefined {
  if (!(radius > 0)) return undefined
  const second = centersBeside(b, radius)
  const centers = centersBeside(a, radius).flatMap((p) => second.flatMap((q) => meet(p, q)))
  return bestOf(
    centers.map(({ x, y }) => ({ cx: x, cy: y, radius })),
    [a, b],
  )
}

export function touchingThree(...picks: [Tangent, Tangent, Tangent]): CircleRecord | undefined {
  const round = picks.find(({ circle }) => circle)
  return round
    ? bestOf(
        besideCircle(
          round.circle as CircleRecord,
          picks.filter((p) => p !== round),
        ),
        picks,
      )
    : betweenLines(picks)
}

function betweenLines(picks: readonly Tangent[]): CircleRecord | undefined {
  const [a, b, c] = picks.map(({ line }) => generalLine(line!.p1, line!.p2))
  const [p, q, r] = picks
  const center = getCenterWidthThreeLineTangent(a, b, c, p, q, r)
  const radius = center ? Math.abs(a.a * center.x + a.b * center.y + a.c) / Math.hypot(a.a, a.b) : 0
  return center && radius > 0 ? { cx: center.x, cy: center.y, radius } : undefined
}

type Row = [x: number, y: number, r: number, value: number]

/**
 * Circles that touch a circle and two other things. Seen from the centre of the first, the others say something linear
 * about centre and radius, so that the solutions lie where a straight line of them meets the first circle's cone.
 */
function besideCircle({ cx, cy, radius: own }: CircleRecord, others: readonly Tangent[]): CircleRecord[] {
  const origin = { x: cx, y: cy }
  // The sides on which the others may lie; a negative radius stands for the first circle touched from inside.
  const rows = others.map(({ line, circle }): Row[] =>
    [1, -1].map((side) => {
      if (circle) {
        const { x, y } = sub({ x: circle.cx, y: circle.cy }, origin)
        return [x, y, side * circle.radius - own, (x * x + y * y + own * own - circle.radius ** 2) / 2]
      }
      const normal = leftNormal(direction(line!.p1, line!.p2))
      return [normal.x, normal.y, -side, dot(normal, sub(line!.p1, origin))]
    }),
  )
  return rows[0]
    .flatMap((a) => rows[1].flatMap((b) => onCone(a, b, own)))
    .map(([x, y, r]) => ({ cx: cx + x, cy: cy + y, radius: Math.abs(r) }))
}

const crossed = ([a, b, c]: number[], [d, e, f]: number[]) => [b * f - c * e, c * d - a * f, a * e - b * d]

/** Where both rows hold and x² + y² = (r + own)². */
function onCone(a: Row, b: Row, own: number): number[][] {
  const along3 = crossed(a, b)
  const square = along3.reduce((sum, v) => sum + v * v, 0)
  if (!(square > 0)) return []
  const [p, q] = [crossed(b, along3), crossed(along3, a)]
  const [x, y, r] = p.map((v, i) => (a[3] * v + b[3] * q[i]) / square)
  const [dx, dy, dr] = along3.map((v) => v / Math.sqrt(square))
  const rest = r + own
  const [k2, k1, k0] = [dx * dx + dy * dy - dr * dr, x * dx + y * dy - rest * dr, x * x + y * y - rest * rest]
  return rootsOf(k2, 2 * k1, k0)
    .map((t) => [x + t * dx, y + t * dy, r + t * dr])
    .filter(([, , size]) => Math.abs(size) > DEFAULT_TOL)
}

function rootsOf(a: number, b: number, c: number): number[] {
  if (Math.abs(a) < 1e-12) return b ? [-c / b] : []
  const square = b * b - 4 * a * c
  // Rounding may miss a circle that touches just once.
  if (square < -1e-9 * b * b) return []
  const root = Math.sqrt(Math.max(0, square))
  const q = -(b + (b < 0 ? -root : root)) / 2
  return q ? [q / a, c / q] : [0]
}
