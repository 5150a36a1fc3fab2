import { getTypeCode, isCid } from '#common/ids.ts'
import { convertTypeName, getTypeName } from '#common/objectTypes.ts'
import { type IdMap, idLookup } from '../references/refs.ts'
import type { EntityAttrs } from './entityTypes.ts'
import type { DbObject } from './object.ts'
import type { ObjectAttrs } from './record.ts'

/** What identifiers tell, and those that the record of every entity holds: of its layer and of what follows it. */

export function partsOfId(id: string | undefined): { type?: number; orderIndex?: number } {
  if (!id) throw new Error(`id 为空：${id}！`)
  if (isCid(id)) throw new Error(`${id} 是 cid！`)
  const [type, , index] = (id as string).split(':')
  return getTypeName(type) ? { type: Number(type), orderIndex: Number(index) } : {}
}

export function typeNameOfRecord(attrs: ObjectAttrs, dataStore?: { get(id: string): DbObject | undefined }): string {
  const known = getTypeName(attrs.typeCode ?? getTypeCode(attrs.id))
  if (known) return convertTypeName(known)
  if (attrs.typeName) return convertTypeName(attrs.typeName)
  const stored = isCid(attrs.cid) ? dataStore?.get(attrs.cid as string) : undefined
  return stored ? convertTypeName(stored.typeName) : ''
}

type Named = Pick<EntityAttrs, 'layerId' | 'reactorIds'>

const changed = (layerId: string | undefined, reactorIds: string[] | undefined): Named | undefined =>
  layerId || reactorIds ? { ...(layerId && { layerId }), ...(reactorIds && { reactorIds }) } : undefined

/**
 * After new objects were given their identifiers; nothing where that changes nothing. Who follows and waits for its own
 * keeps its name in this window; who is gone is left out.
 */
export function withGivenIds(
  { layerId, reactorIds }: Named,
  created: ReadonlyMap<string, DbObject>,
  objectOf: (cid: string) => DbObject | undefined,
): Named | undefined {
  const layer = isCid(layerId) ? created.get(layerId as string) : undefined
  const givenTo = (cid: string): string | [] => {
    const follower = created.get(cid) ?? objectOf(cid)
    return follower ? (follower.id ?? cid) : []
  }
  const reactors = reactorIds?.some(isCid) ? reactorIds.flatMap((id) => (isCid(id) ? givenTo(id) : id)) : undefined
  return changed(layer?.id, reactors)
}

/** Among copies that have other identifiers; nothing where none of them is named. */
export function withOtherIds({ layerId, reactorIds }: Named, idMap: IdMap): Named | undefined {
  const look = idLookup(idMap)
  const reactors = reactorIds?.some(look) ? reactorIds.map((id) => look(id) ?? id) : undefined
  return changed(layerId && look(layerId), reactors)
}
