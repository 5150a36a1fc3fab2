import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { formerShapes, isAmong } from './formerShapes.ts'

/** Annotations that sit on a curve and follow it. The curve lists them, and each names its curve. */
export interface AttachedProps {
  centerMarkIds?: string[]
  datumIds?: string[]
  gbFcfIds?: string[]
  [key: string]: unknown
}

export const attachedRefs: readonly RefPath[] = [
  { path: 'customedProps.centerMarkIds[]', lone: 'drop' },
  { path: 'customedProps.datumIds[]', lone: 'drop' },
  { path: 'customedProps.gbFcfIds[]', lone: 'drop' },
]

/** The annotations that follow a change of the curve; a copy starts without any. */
export function attachedModels(entity: DbEntity, source?: string): DbEntity[] {
  const props = entity.attrs.customedProps as AttachedProps | undefined
  if (source === 'cloneCmd' || !props) return []
  const listed = (ids: unknown, nameOf: (own: any) => string | undefined): DbEntity[] =>
    (Array.isArray(ids) ? ids : []).flatMap((id) => {
      const model = entity.drawing.getObject(id) as DbEntity | undefined
      const name = model && nameOf(model.attrs.customedProps)
      return name !== undefined && entity.drawing.getObject(name) === entity ? [model as DbEntity] : []
    })
  return [
    ...listed(props.datumIds, (own) => own?.refEnt?.id),
    ...listed(props.gbFcfIds, (own) => own?.guideLine?.ref?.id),
  ]
}

/** An annotation that knows where it stands on its curve. */
export type Sitting = DbEntity & { followCurve(curve: DbEntity, former: DbEntity): void }

const lists = ['centerMarkIds', 'datumIds', 'gbFcfIds']

/**
 * Runs before every commit in drawings with such annotations, which enter it in `drawing.followers` themselves. Those
 * that a command has taken along stay where it put them.
 */
export function followCurves(changes: PendingChanges): void {
  const { drawing, updateItems, destroyItems } = changes
  const formerOf = formerShapes(changes)
  // Grows while it is walked: a frame that has followed a line may carry a letter itself.
  for (const curve of updateItems.values() as Iterable<DbEntity>) {
    const props = curve.attrs.customedProps as AttachedProps | undefined
    for (const id of props ? lists.flatMap((key) => props[key] as string[] | undefined) : []) {
      const sitting = drawing.getObject(id) as Partial<Sitting> | undefined
      if (!sitting?.followCurve || (sitting as Sitting).isDestroyed()) continue
      const former = formerOf(curve)
      if (!former || isAmong(updateItems, sitting as Sitting) || isAmong(destroyItems, sitting as Sitting)) continue
      sitting.followCurve(curve, former)
      changes.updateEntity(sitting as Sitting)
    }
  }
}
