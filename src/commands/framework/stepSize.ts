import { MAX_STEP_CHANGES, MAX_STEP_SIGNS } from '#common/limits.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'

/**
 * Whether the server takes a step on so many objects. Commands ask before they begin: it would refuse what is too much
 * after all the work, and everything be taken back.
 */

/** So many are never too much, unless each of them is huge. */
const FEW = 5000
/** What stands around each record on its way. */
const SIGNS_AROUND = 60
/** The share of a step that copies may take: where they come to lie, much else may change. */
const SHARE_OF_COPIES = 0.7

/** The share of the largest step that these take with what their blocks hold, which is `renewed` so often. */
function shareOfStep(models: readonly DbEntity[], renewed: number): number {
  let changes = 0
  let signs = 0
  const add = ({ attrs }: DbObject, times: number) => {
    changes += times
    signs += JSON.stringify(attrs).length + SIGNS_AROUND
  }
  const addAll = (entity: DbEntity, times: number) => {
    add(entity, times)
    for (const child of entity.childEntities()) addAll(child, times)
    const block = definitionOf(entity)
    if (!block?.attrs.anonymous) return
    add(block, 1)
    for (const inner of block.entities()) addAll(inner, renewed)
  }
  for (const model of models) addAll(model, 1)
  return Math.max(changes / MAX_STEP_CHANGES, signs / MAX_STEP_SIGNS)
}

/** How many objects like these one step can take; nothing when it takes all of them. */
function mostOf(count: number, shareOf: () => number): number | undefined {
  const share = count > FEW ? shareOf() : 0
  if (share <= 1) return undefined
  // A round number.
  const digits = 10 ** Math.max(0, Math.floor(Math.log10(count / share)) - 1)
  return Math.max(1, Math.floor(count / share / digits) * digits)
}

/** How many copies of these objects one step can make; nothing when it can copy all, so often. */
export const mostCopies = (models: readonly DbEntity[], times = 1): number | undefined =>
  mostOf(models.length * times, () => (times * shareOfStep(models, 1)) / SHARE_OF_COPIES)

function isTold(most: number | undefined): boolean {
  if (most !== undefined) tell('tips.step.tooLarge', { C: most }, 'warning')
  return most !== undefined
}

/** Otherwise the user hears how many can be copied at a time. */
export const canCopy = (models: readonly DbEntity[], times?: number): boolean => !isTold(mostCopies(models, times))
/** The same for erasing. An undo brings everything back in one step. */
export const canErase = (models: readonly DbEntity[]): boolean =>
  !isTold(mostOf(models.length, () => shareOfStep(models, 1)))
/** And for moving, turning and scaling. Objects with parameters get new content in place of the old. */
export const canTransform = (models: readonly DbEntity[]): boolean =>
  !isTold(mostOf(models.length, () => shareOfStep(models, 2)))
