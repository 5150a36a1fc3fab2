import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, numberEqual } from '#common/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { bboxEqual, expandBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import RBush from 'rbush'
import { place } from './copies.ts'

/** Never compared: what others own or what has no look of its own. */
export const IGNORED_DIFF_TYPES: ReadonlySet<string> = new Set([ObjectNameEnum.Viewport, ObjectNameEnum.Empty])

/** Names of an object and its owner say nothing of what it looks like. */
const identity = new Set(['id', 'cid', 'parent_id', 'typeName', 'typeCode'])

function sameRecord(a: unknown, b: unknown, tol: number, isTop = false): boolean {
  if (a === b) return true
  if (typeof a === 'number' && typeof b === 'number') return numberEqual(a, b, tol)
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  const [first, second] = [a as Record<string, unknown>, b as Record<string, unknown>]
  const keys = new Set([...Object.keys(first), ...Object.keys(second)])
  for (const key of keys) {
    if (isTop && identity.has(key)) continue
    if (!sameRecord(first[key], second[key], tol)) return false
  }
  return true
}

/** Whether `b`, carried by the matrix, is like `a`. A class may have a test of its own. */
export function checkSimilar(a: DbEntity, b: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
  if (a.typeName !== b.typeName) return false
  if (a.checkSimilar) return a.checkSimilar(b, tf, tol)
  if (isParametric(a)) return true
  const other = tf ? place(b.clone(), tf) : b
  return other.typeName === a.typeName && sameRecord(a.attrs, other.attrs, tf ? tol : 0, true)
}

/** How far boxes of like entities may differ: texts are measured with the fonts at hand. */
const BOX_TOL = 1

/** Whether the second list holds an entity like each of the first one, at the same place. */
export function checkBlockSimilar(
  first: readonly DbEntity[],
  second: readonly DbEntity[],
  tf?: MatrixRecord,
  tol?: number,
): boolean {
  if (!first.length) return true
  const boxOf = (entity: DbEntity): Bbox => (tf ? transformBbox(entity.bbox(), tf) : entity.bbox())
  const tree = new RBush<Bbox & { entity: DbEntity }>().load(second.map((entity) => ({ ...entity.bbox(), entity })))
  const back = tf && Matrix.create(tf).inverse()
  return first.every((entity) => {
    if (!entity.display || IGNORED_DIFF_TYPES.has(entity.typeName)) return true
    const box = entity.bbox()
    const candidates = tree.search(back ? transformBbox(expandBbox(box, BOX_TOL), back) : expandBbox(box, BOX_TOL))
    return candidates.some(
      ({ entity: other }) =>
        other.typeName === entity.typeName &&
        bboxEqual(boxOf(other), box, BOX_TOL) &&
        checkSimilar(entity, other, tf, tol),
    )
  })
}
