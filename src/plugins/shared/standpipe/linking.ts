/*
 * Brings standpipes and their labels into line within the pending changes of one step. Labels that
 * were changed speak first and pass number and size to their standpipe; then standpipes that were
 * created or updated write to their labels, so a value typed at one label reaches its siblings by
 * way of the standpipe. Standpipes that go take their labels along. A pair counts only when each
 * names the other by id.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { isNamed, linked } from '../lines/contacts.ts'

/** A standpipe and its labels show the same number and size. Whichever is changed, the others follow in the same step. */

interface Linked<P> extends DbEntity {
  readonly customedProps: P
  write(changes: Partial<P>): void
}
interface Standpipe extends Linked<{ number: string; diameter: number; type: string; dimensionIds: string[] }> {
  prefixOf(type: string): string | undefined
  /** Its size, where one number doesn't tell it. */
  pipeDim?: string
}
type Label = Linked<{
  standpipeNumber: string
  dimensionPrefix: string
  pipeDiameter: number
  pipeDim?: string
  standPipeId?: string
  startPoint: Point
}>

/**
 * An empty object stands in for a missing entity or missing properties, so the two tests below
 * don't throw.
 */
const props = (object: unknown): object => (object as DbEntity | undefined)?.attrs.customedProps ?? {}
const isStandpipe = (object: unknown): object is Standpipe => 'dimensionIds' in props(object)
const isLabel = (object: unknown): object is Label => 'standpipeNumber' in props(object)

/** Those that name it back: a copy doesn't speak for its original. */
export const labelsOf = (standpipe: DbEntity): DbEntity[] =>
  isStandpipe(standpipe) ? namingLabels(standpipe, standpipe.customedProps.dimensionIds) : []

/**
 * An id in dimensionIds isn't enough: the label must name this standpipe in standPipeId, and ids
 * that lead to nothing or to something else fall out.
 */
const namingLabels = (standpipe: Standpipe, ids: readonly string[]): Label[] =>
  ids.flatMap((id) => {
    const label = linked(standpipe, id)
    return isLabel(label) && isNamed([label.customedProps.standPipeId ?? ''], standpipe) ? label : []
  })

function standpipeOf(label: Label): Standpipe | undefined {
  const found = linked(label, label.customedProps.standPipeId)
  return isStandpipe(found) && isNamed(found.customedProps.dimensionIds, label) ? found : undefined
}

export function followStandpipes(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  // Labels go first: what they write into a standpipe is then handed on by the loop after this
  // one. The maps are copied into arrays, since updateEntity may add to them meanwhile.
  for (const label of [...updateItems.values()].filter(isLabel)) {
    takeFromLabel(label, changes)
    leadBack(label, changes)
  }
  for (const items of [createItems, updateItems])
    for (const standpipe of [...items.values()].filter(isStandpipe))
      if (!standpipe.isDestroyed())
        for (const label of labelsOf(standpipe)) tellLabel(label as Label, standpipe, changes)
  for (const standpipe of [...destroyItems.values()].filter(isStandpipe))
    for (const label of labelsOf(standpipe)) changes.destroyEntity(label)
}

/** What was written at the label in this step. */
function takeFromLabel(label: Label, changes: PendingChanges): void {
  // Only a label with a state from before the step can tell what was changed at it.
  const before = label.originAttrs?.customedProps as Label['customedProps'] | undefined
  const standpipe = before && !label.isDestroyed() ? standpipeOf(label) : undefined
  if (!before || !standpipe) return
  const { standpipeNumber: number, pipeDiameter: diameter, pipeDim } = label.customedProps
  const isOtherSize = pipeDim !== before.pipeDim
  const isNew = number !== before.standpipeNumber || diameter !== before.pipeDiameter || isOtherSize
  if (!isNew) return
  if (isOtherSize) standpipe.pipeDim = pipeDim
  // Only what differs is written. If a label gets number 2 while its standpipe went from 100 to
  // 150 in the same step, the 150 stays and reaches the label afterwards.
  standpipe.write({
    ...(number !== before.standpipeNumber && { number }),
    ...(diameter !== before.pipeDiameter && { diameter }),
  })
  changes.updateEntity(standpipe)
}

/** Moved aside by hand it stays there, but for the end of its leader. */
function leadBack(label: Label, changes: PendingChanges): void {
  const standpipe = label.isDestroyed() ? undefined : standpipeOf(label)
  const before = label.originAttrs?.customedProps as Label['customedProps'] | undefined
  if (!standpipe || !before) return
  const { position } = standpipe.attrs
  // The start counts as attached only if it lay on the standpipe before the step; a leader that
  // began elsewhere is left as it is.
  const began = samePoint(before.startPoint, standpipe.originAttrs?.position ?? position)
  if (!began || samePoint(label.customedProps.startPoint, position)) return
  label.write({ startPoint: copyPoint(position) })
  changes.updateEntity(label)
}

/** With the code of its new system, when it had that of the old one; a building may stand before it. */
function prefixFor({ customedProps: { dimensionPrefix } }: Label, standpipe: Standpipe): string {
  const former = (standpipe.originAttrs?.customedProps as Standpipe['customedProps'] | undefined)?.type
  const { type } = standpipe.customedProps
  if (former === undefined || former === type) return dimensionPrefix
  // With codes XL for the old type and PL for the new one, 3-XL becomes 3-PL. A prefix with
  // another last part, or a type without a code, keeps its text.
  const [from, to] = [former, type].map((one) => standpipe.prefixOf(one))
  const parts = dimensionPrefix.split('-')
  return from && to && parts.at(-1) === from ? [...parts.slice(0, -1), to].join('-') : dimensionPrefix
}

function tellLabel(label: Label, standpipe: Standpipe, changes: PendingChanges): void {
  const { number: standpipeNumber, diameter: pipeDiameter } = standpipe.customedProps
  const { pipeDim } = standpipe
  const { standpipeNumber: shown, pipeDiameter: size, pipeDim: text, startPoint } = label.customedProps
  const dimensionPrefix = prefixFor(label, standpipe)
  const isOfOther = dimensionPrefix !== label.customedProps.dimensionPrefix
  const former = standpipe.originAttrs?.position as Point | undefined
  const { position } = standpipe.attrs
  // One that went along stands right already.
  const isLeft = former && samePoint(startPoint, former) && !samePoint(position, former)
  // Without this return, an update of a standpipe would also write labels that already agree with
  // it and list them as changed.
  if (shown === standpipeNumber && size === pipeDiameter && text === pipeDim && !isOfOther && !isLeft) return
  label.write({
    standpipeNumber,
    pipeDiameter,
    ...(isOfOther && { dimensionPrefix }),
    ...(text !== pipeDim && { pipeDim }),
    ...(isLeft && { startPoint: copyPoint(position) }),
  })
  changes.updateEntity(label)
}
