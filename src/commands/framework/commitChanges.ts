import { isPause, type Parts, toEnd } from '#common/slices.ts'
import type { CommitResult } from '#database/commit/sending/queue.ts'
import { BatchRequestTransaction, MANY_SHOWN, type Sent } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ViewHost } from './host.ts'

interface Host {
  drawing: DbDrawing
  view: ViewHost
}

/**
 * Writes what a command has found out into the drawing: one batch, one step of undo, under the name of the command.
 * The change is on the screen when this returns; the answer of the server comes later, and nobody has to wait for it.
 * When `fill` fails, the models are as they were before.
 */
export function commitChanges(
  host: Host,
  name: string,
  models: readonly DbObject[],
  fill: (transaction: BatchRequestTransaction) => void,
): Promise<CommitResult | undefined> {
  return toEnd(filling(host, name, models, whole(fill))).answer
}
const whole = (fill: (transaction: BatchRequestTransaction) => void) =>
  function* (transaction: BatchRequestTransaction): Parts<void> {
    fill(transaction)
    yield
  }

/** The same for few objects that many others look at, such as layers. In a large drawing it takes several turns. */
export function commitSeenByAll(...[host, name, models, fill]: Parameters<typeof commitChanges>) {
  const step = filling(host, name, models, whole(fill))
  const { drawing } = host
  return drawing.entities().length > MANY_SHOWN ? commitInTurns(drawing, step) : toEnd(step).answer
}

/** More are changed a while at a time. */
const AT_ONCE = 1000

/**
 * The same for what is done to one model after another, and to all of them `afterwards`. Thousands take several turns of
 * the page, which goes on answering the pointer: the change is there when somebody wants to make the next one.
 */
export function commitEach<T extends DbObject>(
  host: Host,
  name: string,
  models: readonly T[],
  change: (model: T, transaction: BatchRequestTransaction) => void,
  afterwards: (transaction: BatchRequestTransaction) => void = () => undefined,
): Promise<CommitResult | undefined> {
  const parts = function* (transaction: BatchRequestTransaction) {
    let done = 0
    for (const model of models) {
      change(model, transaction)
      if (isPause(++done)) yield
    }
    afterwards(transaction)
  }
  const step = filling(host, name, models, parts)
  return models.length > AT_ONCE ? commitInTurns(host.drawing, step) : toEnd(step).answer
}

function* filling(
  { drawing, view }: Host,
  name: string,
  models: readonly DbObject[],
  fill: (transaction: BatchRequestTransaction) => Parts<void>,
): Parts<Sent> {
  const transaction = new BatchRequestTransaction(drawing, view, models)
  const before = models.map((model) => model.attrs)
  try {
    yield* fill(transaction)
  } catch (error) {
    models.forEach((model, i) => {
      model.replaceAttrs(before[i])
      model.isDestroyed(false)
    })
    throw error
  }
  yield
  return yield* committingFilled(drawing, name, transaction)
}

/** The same for a transaction that was filled already, in parts. */
export function* committingFilled(drawing: DbDrawing, name: string, transaction: BatchRequestTransaction): Parts<Sent> {
  const { createItems, updateItems, destroyItems, childKeys } = transaction
  if (!createItems.size && !updateItems.size && !destroyItems.size) return { answer: Promise.resolve(undefined) }
  const created = [...createItems.values()].findLast(
    (object) => object instanceof DbEntity && !childKeys.has(object.cid),
  )
  const sent = yield* transaction.committing(name)
  if (created) drawing.selectSet.lastCreate = created.selId
  return sent
}

/** Completes when the server has answered; an undo that is asked for meanwhile takes this step back. */
export async function commitInTurns(drawing: DbDrawing, step: Parts<Sent>): Promise<CommitResult | undefined> {
  const { answer } = await drawing.operationHistory.expect(drawing.longSteps.run(step))
  return answer
}

/** What a new entity gets from the drawing: colour, line type and weight. Its layer is the current one. */
export const newEntityAttrs = (drawing: DbDrawing) => ({
  ...drawing.defaultAttrsManager.getDefaultAttrs(),
  parent_id: drawing.id,
})
