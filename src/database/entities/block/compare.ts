import RBush from 'rbush'
import { getIdHash, getOrderIndex } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { inSlices, nextTurn } from '#common/slices.ts'
import type { DbDrawing, LayoutLike } from '#database/core/drawing/drawing.ts'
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

function likenessIn(store: SearchedStore, tf?: MatrixRecord, tol?: number, counts = isCompared) {
  const back = tf && Matrix.create(tf).inverse()
  const hash = getIdHash(store.drawing.id ?? '')
  const isLike = (entity: DbEntity, other: DbEntity): boolean => {
    if (other.typeName !== entity.typeName || !counts(other)) return false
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

function lackingIn({ dataStore }: DbDrawing, tf?: MatrixRecord, tol?: number): (entity: DbEntity) => boolean {
  const { namesake, near } = likenessIn(dataStore, tf, tol)
  return (entity) => !namesake(entity) && !near(entity).length
}

/** The entities of the first drawing to which the second, carried by the matrix, has nothing alike at the same place. */
export const compareDrawing = (first: DbDrawing, second: DbDrawing, tf?: MatrixRecord, tol?: number): DbEntity[] =>
  comparedEntities(first).filter(lackingIn(second, tf, tol))

/** Milliseconds of comparing at a time. */
const COMPARING_TIME = 30

/** The same while the page answers. */
export async function compareInSlices(first: DbDrawing, second: DbDrawing): Promise<DbEntity[]> {
  const isLacking = lackingIn(second)
  const found: DbEntity[] = []
  const look = (entity: DbEntity) => {
    if (isLacking(entity)) found.push(entity)
  }
  await inSlices(comparedEntities(first), look, { budget: COMPARING_TIME, step: 10, pause: nextTurn })
  return found
}

/** On a sheet its windows onto the model are drawn like everything else. */
const isOnPaper = (entity: DbEntity): boolean =>
  isCompared(entity) || (entity.typeName === ObjectNameEnum.Viewport && entity.display && entity.selectable)

/** By its number, or, when it was made anew, by its name. */
export const sameSheet = (sheet: LayoutLike, { layouts }: DbDrawing): LayoutLike | undefined =>
  layouts.find(({ id }) => id && getOrderIndex(id) === getOrderIndex(sheet.id ?? '')) ??
  layouts.find(({ attrs }) => attrs.name === sheet.attrs.name)

/** What each sheet of the first drawing has and the same sheet of the second lacks. */
export function compareSheets(first: DbDrawing, second: DbDrawing): Map<LayoutLike, DbEntity[]> {
  return new Map(
    first.layouts.map((sheet) => {
      const others = sameSheet(sheet, second)?.entities() ?? []
      const there = new Set(others)
      const tree = new RBush<Bbox & { entity: DbEntity }>()
      tree.load(others.map((entity) => ({ ...entity.bbox(), entity })))
      const store: SearchedStore = {
        drawing: second,
        get(id) {
          const found = second.dataStore.get(id)
          return there.has(found as DbEntity) ? found : undefined
        },
        search: (box) => tree.search(box).map(({ entity }) => entity),
      }
      const { namesake, near } = likenessIn(store, undefined, undefined, isOnPaper)
      return [sheet, sheet.entities().filter((one) => isOnPaper(one) && !namesake(one) && !near(one).length)]
    }),
  )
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
