import { type MessageValues, tell } from '#common/program/notify.ts'
import { commitEach } from '#commands/framework/commitChanges.ts'
import type { ViewHost } from '#commands/framework/host.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import type { DbUCS } from '#database/core/tables/ucs.ts'
import { doInUCS } from './inUCS.ts'

/** Only numbers can be places or directions, which depend on the axes. */
const axisKinds: ReadonlySet<string> = new Set(['number', 'linear-unit', 'angle-unit', 'to-angle'])
/** Sizes are numbers too, but those of every object are the same in all directions. */
const ofEveryObject: ReadonlySet<string> = new Set(['lineTypeScale', 'lineWeight', 'opacity'])

type Related = DbEntity & { rerenderRelateEntities?(): DbEntity[] | undefined }
/** An object that knows why it can't take a value, as a message. */
type Choosy = DbEntity & {
  whyNot?(key: string, value: unknown): { refused: string; values?: MessageValues } | undefined
}

const canChange = (entity: DbEntity) => entity.editable && !entity.locked

/** Gives all objects the value, in one step. What lies on a locked layer stays as it is, and the user is told. */
export async function updateProperty(
  view: Pick<ViewHost, 'drawing' | 'coordinate'>,
  entities: readonly DbEntity[],
  { key, kind }: { key: string; kind: PropertyItem['kind'] },
  value: unknown,
): Promise<void> {
  const { drawing } = view
  const free = entities.filter(canChange)
  const left = entities.length - free.length
  if (left) tell('tips.property.locked', { count: left }, 'warning')
  const refusals = free.map((entity) => (entity as Choosy).whyNot?.(key, value))
  // One word is enough for all.
  const [refusal] = refusals.filter(Boolean)
  if (refusal) tell(refusal.refused, refusal.values, 'warning')
  const changed = free.filter((_, i) => !refusals[i])
  if (!changed.length) return
  const ucs = axisKinds.has(kind) && !ofEveryObject.has(key) ? (view.coordinate.ucsHere as DbUCS) : undefined
  // An object ignores a number that it can't have, such as a circle a radius of 0. Every angle is one, after some turns.
  let isTaken = typeof value !== 'number' || kind === 'angle-unit' || kind === 'to-angle'
  const set = (seen: DbEntity) => {
    const before = isTaken || seen.getPropertyByKey(key)
    seen.setProperty(key, value)
    if (isTaken) return
    const after = seen.getPropertyByKey(key)
    isTaken = Number(after) === value || after !== before
  }
  const change = (entity: DbEntity, transaction: BatchRequestTransaction) => {
    doInUCS(entity, ucs, set)
    transaction.updateEntity(entity)
  }
  const host = { drawing, view: view as ViewHost }
  await commitEach(host, 'updateProperty', changed, change, (transaction) => {
    transaction.disconnectRefModel()
    if (!isTaken) tell('field.wrong', {}, 'warning')
  })
  const related = new Set((changed as Related[]).flatMap((entity) => entity.rerenderRelateEntities?.() ?? []))
  if (related.size) drawing.updateEntity([...related])
}
