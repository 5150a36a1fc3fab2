/*
 * Brings the ties between runs and fittings up to date with the pending changes of a commit. It
 * sorts these into new, changed and gone, frees what was tied to gone things, ties ends to the
 * mouths they lie in, lets `Settling` carry moves on to neighbours, and finally ties what that has
 * brought together. The steps build on each other's ties, so their order matters.
 */
import { tell } from '#common/program/notify.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Fitting, isFitting, isRun, type Joint, type Run } from './contacts.ts'
import { heal, link, rejoin, untie } from './linking.ts'
import { Settling } from './settling.ts'

const listed = <T>(items: ReadonlyMap<string, unknown>, isWanted: (object: unknown) => object is T): T[] =>
  [...items.values()].filter(isWanted)

/**
 * Compared with tolerance 0, so the smallest shift counts. A run without a former axis counts as
 * moved.
 */
function isRunMoved({ formerAxis, axis, originAttrs, width }: Run): boolean {
  const isSame = formerAxis && samePoint(formerAxis.start, axis.start, 0) && samePoint(formerAxis.end, axis.end, 0)
  return !isSame || originAttrs?.customedProps.width !== width
}

const placeOf = ({ center, mouths }: Joint): string =>
  JSON.stringify([center, mouths.map(({ point, way, width }) => [point, way, width])])
const isFittingMoved = ({ joint, formerJoint }: Fitting): boolean =>
  !formerJoint || placeOf(joint) !== placeOf(formerJoint)

/**
 * Holds runs and fittings together, before every commit in drawings with any: what ends in a mouth is tied to it, and what
 * was moved, turned or made wider takes its neighbours along.
 */
export function followFittings(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  // An undefined `isStep` counts as a step; just an explicit `false` skips this.
  if (changes.isStep !== false) for (const fitting of listed(updateItems, isFitting)) fitting.handOn?.(changes)
  const [newRuns, newFittings] = [listed(createItems, isRun), listed(createItems, isFitting)]
  const runs = listed(updateItems, isRun).filter((run) => !run.isDestroyed())
  const adapted = new Set(runs.filter((run) => run.adaptFittings?.(changes)))
  const fittings = listed(updateItems, isFitting).filter((fitting) => !fitting.isDestroyed())
  const [goneRuns, goneFittings] = [listed(destroyItems, isRun), listed(destroyItems, isFitting)]
  if (![newRuns, newFittings, runs, fittings, goneRuns, goneFittings].some((list) => list.length)) return

  for (const entity of [...newRuns, ...newFittings]) entity.takePlacement?.()
  for (const fitting of fittings) fitting.exchangeRuns?.()
  const movedRuns = [...newRuns, ...runs.filter((run) => isRunMoved(run) || adapted.has(run))]
  const movedFittings = [...newFittings, ...fittings.filter(isFittingMoved)]
  // Untying comes first, so that `link` finds the mouths of erased runs free. Healing waits for
  // `link`, because an end that another fitting has taken by then must not be merged with its
  // opposite.
  const left = untie(changes, goneRuns, goneFittings)
  link(changes, movedRuns, movedFittings)
  for (const spokes of left) heal(changes, spokes)
  const settling = new Settling(changes)
  settling.carryOn(
    movedRuns.filter((run) => !run.isDestroyed()),
    movedFittings,
  )
  // Also those that have lost something: where two lay on each other the one that is left takes the place of the other.
  const changed = listed(updateItems, isFitting).filter((fitting) => !fitting.isDestroyed())
  const freed = left.flatMap((spokes) => spokes.flatMap(({ run }) => (run.isDestroyed() ? [] : run)))
  rejoin(
    changes,
    [...new Set([...settling.reached(isRun), ...settling.parted, ...freed])],
    [...new Set([...settling.reached(isFitting), ...changed])],
  )
  if (changes.isStep !== false && settling.hasLostUnseen) tell('fitting.letGo', {}, 'warning')
}
