/*
 * Commits motions of whole entities, either applied to the models themselves or to copies of them.
 * Both ways first ask whether the step is allowed and do nothing if it is not. Small numbers of
 * copies are made in one go, larger ones by a generator that pauses between parts; either way the
 * result is a single step to undo.
 */
import type { Parts } from '#common/slices.ts'
import type { CommitResult } from '#database/commit/sending/queue.ts'
import { BatchRequestTransaction, queueOf, type Sent } from '#database/commit/requestTransaction.ts'
import { namesForCopies } from '#database/commit/transaction/stepSize.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { cloneDimAssocInTransaction } from '#database/entities/dimension/association.ts'
import type { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, commitEach, commitInTurns, committingFilled } from '../framework/commitChanges.ts'
import { canCopy, canTransform } from '../framework/stepSize.ts'
import { copying, copyModels, type Motion, transformationOf } from '../framework/previews/motion.ts'

/** Moves the models in one step. `keepLinks` leaves other entities as they are. */
export function commitMotions(
  cmd: BaseCmd,
  name: string,
  models: DbEntity[],
  motions: readonly Motion[],
  { keepLinks = false } = {},
): void {
  if (!canTransform(models)) return
  void commitEach(cmd, name, models, transformationOf(models, motions), (transaction) => {
    if (!keepLinks) transaction.disconnectRefModel()
  })
}

/** More copies are made a while at a time, so that the page goes on answering. */
const AT_ONCE = 1000

/**
 * Wider than a command: an object with a drawing and its view will do.
 */
type Host = Parameters<typeof commitChanges>[0]

type Copied = readonly [models: readonly DbEntity[], places: readonly Motion[][]]

/** Leaves the models where they are and puts a copy of them at each place, all in one step. */
export function commitCopies(host: Host, name: string, ...copied: Copied): Promise<CommitResult | undefined> {
  const [models, places] = copied
  if (!canCopy(models, places.length)) return Promise.resolve(undefined)
  // Entities are counted, not places: 1001 models at one place go in turns, 1000 do not.
  if (models.length * places.length > AT_ONCE) return commitInTurns(host.drawing, copyingTo(host, name, copied))
  return commitChanges(host, name, [], (transaction) => {
    for (const motions of places) tieCopies(transaction, models, copyModels(transaction, models, motions))
  })
}

function tieCopies(transaction: BatchRequestTransaction, models: readonly DbEntity[], copies: readonly DbEntity[]) {
  // Paired by position, so the copies must come in the order of the models. The map holds one copy
  // for each model, which is why each place needs a map of its own.
  cloneDimAssocInTransaction(copies, transaction, new Map(models.map((model, i) => [model.selId, copies[i].cid])))
}

function* copyingTo({ drawing, view }: Host, name: string, [models, places]: Copied): Parts<Sent> {
  const transaction = new BatchRequestTransaction(drawing, view)
  // Announced for all places at once, before the first copy is made.
  queueOf(drawing).expectObjects(places.length * namesForCopies(models))
  for (const motions of places) {
    const copies = yield* copying(transaction, models, motions)
    tieCopies(transaction, models, copies)
    yield
  }
  return yield* committingFilled(drawing, name, transaction)
}
