import { normalizeDegrees, toDegree, toRadian, turnedDegrees } from '#geometry/base/angle.ts'
import type { Bbox, MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, dot, leftNormal, length, rotateVector, transform } from '#geometry/base/vec.ts'
import { mirrors } from '../base/motions.ts'
import { type Delta, deltaEqual } from './delta.ts'

export interface TextPlacement {
  position: Point
  /** Degrees. */
  rotate: number
}

const NO_BOX: Bbox = { minX: 0, minY: 0, maxX: 0, maxY: 0 }

/** Rounded angles just beyond the vertical still count as upright. */
const isReadable = (degrees: number) => degrees <= 90.001 || degrees >= 269.999

/**
 * Where a text goes with a transform. Letters are never mirrored: a mirrored text fills the mirrored place of its box
 * and reads from left to right there.
 */
export function placeText(position: Point, rotate: number, tf: MatrixRecord, box: Bbox = NO_BOX): TextPlacement {
  // Moving and scaling leave the angle alone, down to its last digit.
  if (tf.b === 0 && tf.c === 0 && tf.a > 0 && tf.d > 0 && (tf.a === tf.d || rotate === 0))
    return { position: transform(position, tf), rotate }
  const direction = rotateVector({ x: 1, y: 0 }, toRadian(rotate))
  const { x, y } = transform(direction, { ...tf, tx: 0, ty: 0 })
  const along = toDegree(Math.atan2(y, x))
  if (!mirrors(tf)) return { position: transform(position, tf), rotate: along }
  const backward = normalizeDegrees(along + 180)
  const upright = isReadable(backward)
  // The end of the box that the position has after the text was turned to be read.
  const corner = upright ? { x: box.minX + box.maxX, y: 0 } : { x: 0, y: box.minY + box.maxY }
  const from = add(position, rotateVector(corner, toRadian(rotate)))
  return { position: transform(from, tf), rotate: upright ? backward : normalizeDegrees(along) }
}

/** What a matrix makes of lengths along a text that it turns from one angle to another, in degrees. */
export function stretchBetween(tf: MatrixRecord, from: number, to: number) {
  const seen = (v: Point) => transform(v, { ...tf, tx: 0, ty: 0 })
  const [before, after] = [from, to].map((degrees) => rotateVector({ x: 1, y: 0 }, toRadian(degrees)))
  const up = seen(leftNormal(before))
  const rise = dot(up, leftNormal(after))
  /** `lean` is how far heads stand beside feet, relative to the height. */
  return { across: length(seen(before)), high: Math.abs(rise), lean: rise ? dot(up, after) / rise : 0 }
}

interface PlacedText {
  position: Point
  rotate?: number
}

/** Operations on the records of texts, whoever holds them. */
export const GeoMultiText = {
  transformBy: (position: Point, rotate: number, tf: MatrixRecord): TextPlacement => placeText(position, rotate, tf),
  translate<T extends PlacedText>(textAttrs: T, offset: Point): T {
    return { ...textAttrs, position: add(textAttrs.position, offset) }
  },
  /** About the origin, by radians. */
  rotate: (position: Point, rotate: number, angle: number): TextPlacement => ({
    position: rotateVector(position, angle),
    rotate: turnedDegrees(rotate, angle),
  }),
  deltaEqual: (a: Delta, b: Delta): boolean => deltaEqual(a, b),
} as const
