import { getIdHash } from '#common/ids.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import { bboxEqual, expandBbox, transformBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord } from '#geometry/base/types.ts'
import { BOX_TOL, checkSimilar, isCompared } from './similar.ts'

/** Where entities are looked for: a drawing has it. */
export interface SearchedStore {
  readonly drawing: DbDrawing
  get(id: string | undefined): unknown
  search(box: Bbox): DbEntity[]
}

export interface Match {
  entity: DbEntity
  /** What is like it in the store. */
  compared: DbEntity
}

export const comparedEntities = (drawing: DbDrawing): DbEntity[] => drawing.entities().filter(isCompared)

/** Of a text or dimension that nobody has seen yet the record alone says where it is. */
const isGuessed = (entity: DbEntity) => (entity as { hasExactBox?: boolean }).hasExactBox === false

function likenessIn(store: SearchedStore, tf?: MatrixRecord, tol?: number) {
  const back = tf && Matrix.create(tf).inverse()
  const hash = getIdHash(store.drawing.id ?? '')
  const isLike = (entity: DbEntity, other: DbEntity): boolean => {
    if (other.typeName !== entity.typeName || !isCompared(other)) return false
    const [own, its] = [entity.bbox(), tf ? transformBbox(other.bbox(), tf) : other.bbox()]
    return (
      (isGuessed(entity) || isGuessed(other) || bboxEqual(own, its, BOX_TOL)) && checkSimilar(entity, other, tf, tol)
    )
  }
  return {
    /** In another version of the same drawing most have kept their number, and needn't be searched. */
    namesake(entity: DbEntity): DbEntity | undefined {
      const [type, , index] = entity.id?.split(':') ?? []
      const other = index === undefined ? undefined : store.get(`${type}:${hash}:${index}`)
      return other instanceof DbEntity && isLike(entity, other) ? other : undefined
    },
    near(entity: DbEntity): DbEntity[] {
      const box = expandBbox(entity.bbox(), BOX_TOL)
      return store.search(back ? transformBbox(box, back) : box).filter((other) => isLike(entity, other))
    },
  }
}

/** The entities of the first drawing to which the second, carried by the matrix, has nothing alike at the same place. */
export function compareDrawing(first: DbDrawing, second: DbDrawing, tf?: MatrixRecord, tol?: number): DbEntity[] {
  const { namesake, near } = likenessIn(second.dataStore, tf, tol)
  return comparedEntities(first).filter((entity) => !namesake(entity) && !near(entity).length)
}

/** Every pair of one of the entities and something like it in the store. */
export function compareDrawingXref(
  entities: readonly DbEntity[],
  store: SearchedStore | undefined,
  tf?: MatrixRecord,
  tol?: number,
): Match[] {
  if (!store) return []
  const { near } = likenessIn(store, tf, tol)
  return entities.filter(isCompared).flatMap((entity) => near(entity).map((compared) => ({ entity, compared })))
}
