/*
 * Joins two curves at a corner and reports the outcome as lists of curves to create, update and
 * destroy. The corner comes from joinAt, which answers with shapes or with a reason that becomes a
 * flag on an empty result. Input curves go by the indexes 1 and 2, new ones by -1, so a result can
 * be turned round by exchanging 1 and 2.
 */
import type { FilletEntry, FilletResult, GeoCurve } from '../curve/curve.ts'
import type { Piece } from '../intersect/meet.ts'
import type { Point } from '../base/types.ts'
import { type CornerOptions, joinAt, type NoCorner, type Shape } from './corner.ts'

/**
 * A function, because callers push into the lists and a shared constant would carry entries over.
 */
export const emptyFillet = (): FilletResult => ({ createGeos: [], updateGeos: [], destroyGeos: [] })

/** The same result seen from the other curve. */
export function swapFilletIndexes(result: FilletResult): FilletResult {
  const swap = (entries: FilletEntry[]) =>
    entries.map(({ index, geo }) => ({ index: index === 1 ? 2 : index === 2 ? 1 : index, geo }))
  return { ...result, updateGeos: swap(result.updateGeos), destroyGeos: swap(result.destroyGeos) }
}

export function refusal(reason: NoCorner): FilletResult {
  const result = emptyFillet()
  if (reason === 'collinear') result.isColinear = true
  if (reason === 'noRadiusFits') result.isFilletRadiusInCorrect = true
  if (reason === 'nothingLeft') result.isFilletRadiusTooBig = true
  return result
}

export type FilletCurve = GeoCurve & { piece: Piece }

/** Joins two curves; `toGeo` makes curves of the shapes, since curve classes know only those below them. */
export function joinCurves(
  first: FilletCurve,
  second: FilletCurve,
  firstPos: Point,
  secondPos: Point,
  radius: number,
  options: CornerOptions | null | undefined,
  toGeo: (shape: Shape) => GeoCurve,
): FilletResult {
  const corner = joinAt({ piece: first.piece, pos: firstPos }, { piece: second.piece, pos: secondPos }, radius, options)
  if (typeof corner === 'string') return refusal(corner)
  const result = emptyFillet()
  if (corner.joint) result.createGeos.push({ index: -1, geo: toGeo(corner.joint) })
  if (options?.trim === false) return result
  for (const [index, original, shape] of [
    [1, first, corner.first],
    [2, second, corner.second],
  ] as const) {
    // A curve without a shape stays as it is, such as a full circle.
    if (!shape) continue
    const geo = toGeo(shape)
    // An update can't change the kind of a curve: a construction line cut to a ray is destroyed
    // and the ray created.
    if (geo.geoType === original.geoType) {
      result.updateGeos.push({ index, geo })
    } else {
      result.destroyGeos.push({ index, geo: original })
      result.createGeos.push({ index: -1, geo })
    }
  }
  return result
}
