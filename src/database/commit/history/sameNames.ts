import { isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import { linesApart } from '../records/joinedLines.ts'

/** Beside entities it is noted what dimensions measure, and who belongs together. */
const besideEntities: ReadonlySet<string> = new Set([ObjectNameEnum.DimAssoc, ObjectNameEnum.Group])
export const isInModel = (drawing: DbDrawing, object: DbObject, record: ObjectAttrs | undefined): boolean =>
  record?.parent_id === drawing.id &&
  (object instanceof DbEntity ? object.typeName !== ObjectNameEnum.Viewport : besideEntities.has(object.typeName))

/** What passes make again takes the names of what they had made before: later steps may have changed it. */
export function keepNames(drawing: DbDrawing, changes: readonly Change[], step: readonly Decision[]): void {
  const left = step.filter(
    ({ action, own, payload }) => action === 'create' && own === null && payload.parent_id === drawing.id,
  )
  if (!left.length) return
  const nearest = ({ typeName, attrs }: DbObject) =>
    left
      .filter(({ type }) => type === typeName)
      .map((former) => ({ former, apart: linesApart(former.payload, attrs) }))
      .toSorted((a, b) => a.apart - b.apart)[0]
  const made = changes.flatMap(({ action, object, own }) =>
    action === 'create' && own === null && !isId(object.id) && isInModel(drawing, object, object.attrs) ? object : [],
  )
  const order = new Map(made.map((object) => [object, nearest(object)?.apart ?? 0]))
  // What lies where it did has its own name.
  for (const object of made.toSorted((a, b) => (order.get(a) ?? 0) - (order.get(b) ?? 0))) {
    const { former } = nearest(object) ?? {}
    if (!former) continue
    left.splice(left.indexOf(former), 1)
    const { id } = former.payload
    if (isId(id)) object.setId(id)
    if (former.object) drawing.dataStore.memoizeCid(former.object.cid, object)
  }
}

/** What a command at work has changed so far steps back as well. */
export function workAside(drawing: DbDrawing): () => void {
  const back: (() => void)[] = []
  for (const object of drawing.dataStore.objects()) if (object.isChanged) back.push(object.setWorkAside())
  return () => {
    for (const one of back) one()
  }
}
