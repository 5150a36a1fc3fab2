import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { moving, turning } from '#database/entities/base/motions.ts'
import { parseLoops, recordOf, toCurves } from '#database/entities/hatch/loops.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, polar, rotateVector, samePoint, transform } from '#geometry/base/vec.ts'

export const PillarShape = { rect: 'rect', polygon: 'polygon', circle: 'circle' } as const

/** What a pillar stores besides its place. */
export interface PillarProps {
  /** Anything but "standard" has its outline in `pathGraphics`. */
  type: string
  shape: keyof typeof PillarShape
  horizontalSpace: number
  verticalSpace: number
  radius: number
  sideNum: number
  height: number
  material: string
  /** The user's own choice; whether the pillar is filled depends on its material as well. */
  hatchVisible: boolean
  patternName?: string
  drawingRatio: number
  usage: string
  /** Loops of curves in the drawing, as those of a hatch. */
  pathGraphics?: string
  wallIds: readonly string[]
  hatchLayerId?: string | null
}
export type PillarRecord = PillarProps & { position: Point; rotate: number }

export const STANDARD = 'standard'
export const SPECIAL = 'special'

export const defaultPillar = {
  type: STANDARD,
  shape: PillarShape.rect,
  horizontalSpace: 400,
  verticalSpace: 400,
  radius: 200,
  sideNum: 6,
  height: 3000,
  material: '钢筋砼',
  hatchVisible: false,
  drawingRatio: 100,
  usage: 'arch',
} satisfies Partial<PillarProps>

export interface PillarEdge {
  attrs: { start: Point; end: Point } | { cx: number; cy: number; radius: number }
}

/** Degrees as they are stored. */
export const roundDegrees = (degrees: number): number => Math.round(degrees * 1e6) / 1e6 + 0

/**
 * The corners round the pillar's own centre. Each shape is the same on its left and on its right, so that a mirrored one
 * is a turned one: the first corner of a polygon stands at the top.
 */
export function cornersOf({ shape, horizontalSpace, verticalSpace, radius, sideNum }: PillarProps): Point[] {
  const [x, y] = [horizontalSpace / 2, verticalSpace / 2]
  if (shape === PillarShape.circle) return []
  if (shape === PillarShape.polygon) {
    const count = Math.max(3, Math.round(sideNum))
    const turn = (2 * Math.PI) / count
    return Array.from({ length: count }, (_, i) => polar({ x: 0, y: 0 }, radius, Math.PI / 2 + i * turn))
  }
  return [
    { x: -x, y: -y },
    { x, y: -y },
    { x, y },
    { x: -x, y },
  ]
}

/** The curves of a path where a matrix takes them. */
export function movedPath(drawing: DbDrawing, pathGraphics: string | undefined, tf: MatrixRecord): string | undefined {
  const loops = parseLoops(pathGraphics)
  if (!loops) return pathGraphics
  const moved = toCurves(drawing, loops).map((loop) =>
    loop.map((curve) => {
      const { id: _id, cid: _cid, ...record } = recordOf((curve.transformBy(tf) as typeof curve | undefined) ?? curve)
      return record
    }),
  )
  return JSON.stringify(moved)
}

/** Operations on the records of pillars. They answer a new record. */
export const GeoPillar = {
  /** About the origin, by radians. */
  rotate<P extends PillarRecord>(pillar: P, angle: number, drawing: DbDrawing): P {
    const tf = turning(angle)
    const rotate = roundDegrees(pillar.rotate + (angle * 180) / Math.PI)
    return { ...GeoPillar.transformBy(pillar, tf, drawing), rotate }
  },
  translate: <P extends PillarRecord>(pillar: P, offset: Point, drawing: DbDrawing): P =>
    GeoPillar.transformBy(pillar, moving(offset), drawing),
  /** The outline goes along; the angle is whoever's turned it. */
  transformBy<P extends PillarRecord>(pillar: P, tf: MatrixRecord, drawing: DbDrawing): P {
    const { position, pathGraphics } = pillar
    return {
      ...pillar,
      ...(position && { position: transform(position, tf) }),
      ...(pathGraphics && { pathGraphics: movedPath(drawing, pathGraphics, tf) }),
    }
  },
  equal(a: PillarRecord, b: PillarRecord, tol?: number): boolean {
    if (a.type !== b.type) return false
    return a.type === STANDARD ? samePoint(a.position, b.position, tol) : a.pathGraphics === b.pathGraphics
  },
  /** The outline in the drawing: edges in order, or a circle. */
  explode(pillar: PillarRecord): PillarEdge[] {
    const { position, rotate, shape, radius } = pillar
    if (shape === PillarShape.circle) return [{ attrs: { cx: position.x, cy: position.y, radius } }]
    const corners = cornersOf(pillar).map((corner) => add(position, rotateVector(corner, toRadian(rotate))))
    return corners.map((start, i) => ({ attrs: { start, end: corners[(i + 1) % corners.length] } }))
  },
} as const
