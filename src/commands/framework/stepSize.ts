import { tell } from '#common/program/notify.ts'
import { mostOf, shareOfStep } from '#database/commit/transaction/stepSize.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

/**
 * Whether the server takes a step on so many objects. Commands ask before they begin: it would refuse what is too much
 * after all the work, and everything be taken back.
 */

/** The share of a step that copies may take: where they come to lie, much else may change. */
const SHARE_OF_COPIES = 0.7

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
