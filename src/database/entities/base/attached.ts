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

/** The lists of a curve, each with the place where an annotation in it names the curve. */
const linkPaths = {
  centerMarkIds: ['targetId'],
  datumIds: ['refEnt', 'id'],
  gbFcfIds: ['guideLine', 'ref', 'id'],
} as const
type ListKey = keyof typeof linkPaths
const lists = Object.keys(linkPaths) as ListKey[]

/** An annotation that knows where it stands on its curve. */
export type Sitting = DbEntity & {
  followCurve(curve: DbEntity, former: DbEntity): void
  /** Stays where it is, and belongs to no curve any more. */
  leaveCurve?(): void
}

/** Whether it finds its place on a changed curve itself. */
export const isSitting = (entity: DbEntity): entity is Sitting => 'followCurve' in entity

const read = (props: unknown, path: readonly string[]): unknown => path.reduce<any>((value, key) => value?.[key], props)

/** In which list of its curve an annotation stands, and the name of the curve. */
function linkOf({ attrs: { customedProps } }: DbEntity): { key: ListKey; id: string } | undefined {
  for (const key of lists) {
    const id = read(customedProps, linkPaths[key])
    if (typeof id === 'string' && id) return { key, id }
  }
  return undefined
}
const namedCurve = (sitting: DbEntity) => sitting.drawing.getObject(linkOf(sitting)?.id) as DbEntity | undefined
export function curveUnder(sitting: DbEntity): DbEntity | undefined {
  const curve = namedCurve(sitting)
  return curve?.isDestroyed() ? undefined : curve
}

interface Updates {
  updateEntity(entity: DbEntity): void
}

function writeList(changes: Updates, curve: DbEntity, key: ListKey, ids: readonly string[]): void {
  const { [key]: _old, ...props } = (curve.attrs.customedProps ?? {}) as AttachedProps
  curve.replaceAttrs({ ...curve.attrs, customedProps: ids.length ? { ...props, [key]: ids } : props })
  changes.updateEntity(curve)
}
const listOf = (curve: DbEntity, key: ListKey) =>
  ((curve.attrs.customedProps as AttachedProps | undefined)?.[key] ?? []) as readonly string[]

/** Enters an annotation with the curve that it names. Queues only. */
export function attach(changes: Updates, sitting: DbEntity): void {
  const link = linkOf(sitting)
  const curve = curveUnder(sitting)
  if (!link || !curve || curve.locked || listOf(curve, link.key).includes(sitting.selId)) return
  writeList(changes, curve, link.key, [...listOf(curve, link.key), sitting.selId])
}

/** The curve forgets the annotation. Queues only. */
export function detach(changes: Updates, sitting: DbEntity, link = linkOf(sitting)): void {
  const curve = link && (sitting.drawing.getObject(link.id) as DbEntity | undefined)
  if (!link || !curve || curve.isDestroyed() || curve.locked) return
  const ids = listOf(curve, link.key)
  const left = ids.filter((id) => id !== sitting.id && id !== sitting.cid)
  if (left.length < ids.length) writeList(changes, curve, link.key, left)
}

export function sittingOn(curve: DbEntity): Sitting[] {
  const props = curve.attrs.customedProps as AttachedProps | undefined
  if (!props) return []
  return lists
    .flatMap((key) => (props[key] as string[] | undefined) ?? [])
    .map((id) => curve.drawing.getObject(id) as Sitting | undefined)
    .filter((one): one is Sitting => one !== undefined && !one.isDestroyed() && isSitting(one))
    .filter((one) => namedCurve(one) === curve)
}

/** Who is left of a curve and its annotation forgets the other; undo brings the tie back with it. */
function endLinks(changes: PendingChanges): void {
  for (const gone of changes.destroyItems.values() as Iterable<DbEntity>) {
    if (!gone.attrs.customedProps) continue
    if (isSitting(gone)) detach(changes, gone)
    for (const sitting of sittingOn(gone)) {
      if (isAmong(changes.destroyItems, sitting)) continue
      sitting.leaveCurve?.()
      changes.updateEntity(sitting)
    }
  }
}

/**
 * Runs before every commit in drawings with such annotations, which enter it in `drawing.followers` themselves. Those
 * that a command has taken along stay where it put them.
 */
export function followCurves(changes: PendingChanges): void {
  endLinks(changes)
  const { updateItems, destroyItems } = changes
  const formerOf = formerShapes(changes)
  // Grows while it is walked: a frame that has followed a line may carry a letter itself.
  for (const curve of updateItems.values() as Iterable<DbEntity>)
    for (const sitting of sittingOn(curve)) {
      const former = formerOf(curve)
      if (!former || isAmong(updateItems, sitting) || isAmong(destroyItems, sitting)) continue
      sitting.followCurve(curve, former)
      changes.updateEntity(sitting)
    }
}
