import type { DbObject } from '../objects/object.ts'
import { readPath, writePath } from '../objects/properties.ts'
import type { ObjectAttrs } from '../objects/record.ts'
import type { PendingChanges } from './drawingTypes.ts'

/** Where the record of a layer or a style says that it is the current one of its kind. */
const marks: ReadonlyMap<string, string> = new Map([
  ['layer', 'isCurrentLayer'],
  ['textStyle', 'current'],
  ['dimensionStyle', 'current'],
  ['mLeaderStyle', 'current'],
  ['tableStyle', 'current'],
  ['msrStyle', 'isCurrent'],
  ['datumIdentifierStyle', 'properties.current'],
])

export function isMarked({ typeName }: DbObject, record: ObjectAttrs | undefined): boolean {
  const mark = marks.get(typeName)
  return mark !== undefined && Boolean(readPath(record, mark))
}

/** A change of what may be current. */
export interface Marked {
  object: DbObject
  before?: ObjectAttrs
  after?: ObjectAttrs
}
export const isChosen = ({ object, before, after }: Marked): boolean =>
  isMarked(object, after) && !isMarked(object, before)

/** Leaves one of a kind current: what these changes choose. Answers what is it no longer, written already. */
export function keepOneCurrent(changes: Iterable<Marked>): DbObject[] {
  const left: DbObject[] = []
  for (const change of changes) {
    if (!isChosen(change) || !isMarked(change.object, change.object.attrs)) continue
    const { object } = change
    const { layers, textStyles, dimensionStyles, mLeaderStyles, tableStyles, UDOs } = object.drawing
    for (const other of [layers, textStyles, dimensionStyles, mLeaderStyles, tableStyles, UDOs].flat() as DbObject[]) {
      const isKind = other.typeName === object.typeName && other.drawing === object.drawing
      if (!isKind || other === object || other.isDestroyed() || !isMarked(other, other.attrs)) continue
      other.updateAttrs((draft) => writePath(draft, marks.get(other.typeName) as string, false))
      left.push(other)
    }
  }
  return left
}

/** What a step makes current takes the place of what is it now, though the step may have been made in view of another. */
export function leaveFormerlyCurrent(changes: PendingChanges): void {
  const chosen: Marked[] = []
  for (const items of [changes.createItems, changes.updateItems])
    for (const object of items.values())
      if (marks.has(object.typeName)) chosen.push({ object, before: object.originAttrs, after: object.attrs })
  for (const object of keepOneCurrent(chosen)) changes.updateEntity(object)
}
