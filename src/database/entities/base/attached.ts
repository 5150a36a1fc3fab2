import type { DbEntity } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'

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
