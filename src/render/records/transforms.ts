/*
 * Moves and simplifies records while they are still plain data, and converts between matrices,
 * clips and the forms in which they are stored. `compressContainer` hands the matrix it inherits
 * down through groups that it dissolves and lets `transformGeoCache` apply it to what remains.
 * Records are changed in place. `decompose` stands apart and splits a matrix into scale, skew,
 * rotation and position.
 */
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { type Clip, makeClip, transformClip } from '../clip.ts'
import { CONTAINER, type GeometryRecord, type MaskRecord, type SixNumbers } from './record.ts'

export const getMaskSaveData = ({ rings: [points, ...holes] }: Clip): MaskRecord => ({ points, holes })

/**
 * Empty holes are passed over, and the first one with points is the hole that the clip gets.
 */
export const maskToClip = ({ points, holes }: MaskRecord): Clip | undefined =>
  makeClip(
    points,
    holes.find((hole) => hole.length),
  )

/** The transform that applies `own` first. */
export function mergeTransform(own?: SixNumbers, inherited?: SixNumbers): SixNumbers | undefined {
  // Undefined tells the caller that there was nothing to merge, so that it can take the inherited
  // matrix as it is.
  if (!own) return undefined
  const merged = Matrix.create(own)
  return (inherited ? merged.prepend(Matrix.create(inherited)) : merged).toArray()
}

const isIdentity = (matrix: SixNumbers) => matrix.every((value, i) => value === (i === 0 || i === 3 ? 1 : 0))

/** Moves what the record stands for. */
export function transformGeoCache(object: GeometryRecord, matrix?: SixNumbers): void {
  if (!matrix || isIdentity(matrix)) return
  object.transform = mergeTransform(object.transform, matrix) ?? matrix
  const clip = object.mask && maskToClip(object.mask)
  // A mask lies outside the record's own transform, so it is moved by the new matrix alone and not
  // by the merged one.
  if (clip) object.mask = getMaskSaveData(transformClip(clip, Matrix.create(matrix)))
}

/** Groups that do nothing but group are replaced by their parts. */
export function compressContainer(objects: readonly GeometryRecord[], inherited?: SixNumbers): GeometryRecord[] {
  return objects.flatMap((object) => {
    const { type, children = [], transform, mask, isEntity } = object
    if (type === CONTAINER && !transform && !mask && !isEntity) return compressContainer(children, inherited)
    // A group that stays takes the inherited matrix itself, on the next line. Handing it to the
    // children as well would apply it twice.
    if (children.length) object.children = compressContainer(children)
    transformGeoCache(object, inherited)
    return [object]
  })
}

/** How something lies that is scaled, sheared and turned about its pivot. */
export interface ObjectTransform {
  position: Point
  scale: Point
  /** Radians. */
  rotation: number
  skew: Point
  pivot: Point
}

/** Writes the matrix into the parts of a transform. */
export function decompose<T extends ObjectTransform>(transform: T, { a, b, c, d, tx, ty }: MatrixRecord): T {
  const { pivot } = transform
  const skewX = -Math.atan2(-c, d)
  const skewY = Math.atan2(b, a)
  const delta = Math.abs(skewX + skewY)
  // For a plain turn the two angles cancel out. At half a turn both can be pi, which makes the sum
  // 2 pi instead of 0, hence the second check.
  const isTurned = delta < 1e-5 || Math.abs(2 * Math.PI - delta) < 1e-5
  transform.rotation = isTurned ? skewY : 0
  transform.skew = isTurned ? { x: 0, y: 0 } : { x: skewX, y: skewY }
  transform.scale = { x: Math.hypot(a, b), y: Math.hypot(c, d) }
  transform.position = { x: tx + pivot.x * a + pivot.y * c, y: ty + pivot.x * b + pivot.y * d }
  return transform
}
