import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { bboxEqual, expandBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import RBush from 'rbush'
import { place } from './copies.ts'

/** Never compared: what others own or what has no look of its own. */
export const IGNORED_DIFF_TYPES: ReadonlySet<string> = new Set([ObjectNameEnum.Viewport, ObjectNameEnum.Empty])

export const isCompared = (entity: DbEntity): boolean => entity.display && !IGNORED_DIFF_TYPES.has(entity.typeName)

/**
 * Names of an object, its owner and its followers say nothing of what it looks like. Layers are compared by name, blocks
 * by what they hold.
 */
const identity = new Set(['id', 'cid', 'parent_id', 'typeName', 'typeCode', 'reactorIds', 'layerId', 'extractId'])

/** Versions of a drawing number their objects alike; only the middle of an identifier tells them apart. */
const identifier = /^(\d+):[0-9a-f]{32}:(\d+)$/
function sameText(a: string, b: string): boolean {
  const first = identifier.exec(a)
  const second = first && identifier.exec(b)
  return second ? first[1] === second[1] && first[2] === second[2] : false
}

function sameRecord(a: unknown, b: unknown, tol: number, isTop = false): boolean {
  if (a === b) return true
  if (typeof a === 'number' && typeof b === 'number') return numberEqual(a, b, tol)
  if (typeof a === 'string' && typeof b === 'string') return sameText(a, b)
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  const [first, second] = [a as Record<string, unknown>, b as Record<string, unknown>]
  for (const key in first) if (!(isTop && identity.has(key)) && !sameRecord(first[key], second[key], tol)) return false
  for (const key in second)
    if (first[key] === undefined && second[key] !== undefined && !(isTop && identity.has(key))) return false
  return true
}

/** Layers of referenced drawings carry the name of their drawing in front. */
const layerOf = ({ layer }: DbEntity) => layer?.attrs.name?.split('|').at(-1)

/** Whether `b`, carried by the matrix, is like `a`. A class may have a test of its own. */
export function checkSimilar(a: DbEntity, b: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
  if (a.typeName !== b.typeName) return false
  if (a.checkSimilar) return a.checkSimilar(b, tf, tol)
  return isParametric(a) || sameAttrs(a, b, tf, tol)
}

/** The record says all of it, and where it stands. */
const isComparedWhole = (entity: DbEntity) => !entity.checkSimilar && !isParametric(entity)

/** Whether the records say the same, beside names. */
export function sameAttrs(a: DbEntity, b: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
  const other = tf ? place(b.clone(), tf) : b
  if (other.typeName !== a.typeName || layerOf(a) !== layerOf(b)) return false
  return sameRecord(a.attrs, other.attrs, tf ? tol : 0, true)
}

/** How far boxes of like entities may differ: texts are measured with the fonts at hand. */
export const BOX_TOL = 1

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
    if (!isCompared(entity)) return true
    const box = entity.bbox()
    const candidates = tree.search(back ? transformBbox(expandBbox(box, BOX_TOL), back) : expandBbox(box, BOX_TOL))
    return candidates.some(
      ({ entity: other }) =>
        other.typeName === entity.typeName &&
        // Lines with letters in them are larger once the block around them has told which these are.
        (isComparedWhole(entity) || bboxEqual(boxOf(other), box, BOX_TOL)) &&
        checkSimilar(entity, other, tf, tol),
    )
  })
}
