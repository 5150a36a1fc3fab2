import { TypeEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

type Coder = (record: ObjectAttrs) => ObjectAttrs

/** Read and write the binary form in which a server may keep the bulk of a drawing. */
export interface ByteCoders {
  serializeHatchAttrs: Coder
  deSerializeHatchAttrs: Coder
  serializeLineAttrs: Coder
  deSerializeLineAttrs: Coder
  serializePolylineAttrs: Coder
  deSerializePolylineAttrs: Coder
}

interface Source {
  coders?: ByteCoders
  load?: () => Promise<ByteCoders>
}

const current: { source?: Source } = {}

const kinds: Readonly<Record<number, 'Hatch' | 'Line' | 'Polyline'>> = {
  [TypeEnum.hatch]: 'Hatch',
  [TypeEnum.line]: 'Line',
  [TypeEnum.polyline]: 'Polyline',
  [TypeEnum.polylinePlus]: 'Polyline',
}

/**
 * The server that comes with the program keeps plain records and needs none. Coders in a module of their own come with
 * the first drawing. Returns what takes them off again.
 */
export function registerByteCoders(coders: ByteCoders | (() => Promise<ByteCoders>)): () => void {
  const source: Source = typeof coders === 'function' ? { load: coders } : { coders }
  current.source = source
  return () => {
    if (current.source === source) current.source = undefined
  }
}

/** Has to be done before a drawing is fetched, whose records may need the coders. */
export async function setEMModule(): Promise<void> {
  const { source } = current
  if (source?.load) source.coders ??= await source.load()
}

export const canRunBinaryTransform = (): boolean => current.source?.coders !== undefined

function recode(record: ObjectAttrs, way: 'serialize' | 'deSerialize'): ObjectAttrs {
  const [code, ...rest] = (record.id ?? '').split(':')
  const kind = rest.length ? kinds[Number(code)] : undefined
  return (kind && current.source?.coders?.[`${way}${kind}Attrs`](record)) ?? record
}

export const transformByteMessageToAttrs = (
  coded: ObjectAttrs,
  _drawingId?: string,
  _projectId?: string,
): ObjectAttrs => recode(coded, 'deSerialize')

export const transformAttrsToByteMessage = (attrs: ObjectAttrs): ObjectAttrs => recode(attrs, 'serialize')

/** Decodes a list in place. A record with content of its own stays coded; its content is decoded. */
export function transformNestedEntitiesByteMessageToAttrs(
  drawingId: string,
  projectId: string,
  nestedEntities: ObjectAttrs[] | undefined,
): void {
  nestedEntities?.forEach((record, index) => {
    if ('nestedEntities' in record)
      transformNestedEntitiesByteMessageToAttrs(drawingId, projectId, record.nestedEntities)
    else if (record.byteMessage) nestedEntities[index] = transformByteMessageToAttrs(record, drawingId, projectId)
  })
}

export function transformDrawingEntsByteMessageToAttrs(info?: { drawing?: ObjectAttrs; project?: ObjectAttrs }): void {
  if (!info) return
  const { drawing = {}, project } = info
  const decode = (list?: ObjectAttrs[]) =>
    transformNestedEntitiesByteMessageToAttrs(drawing.id ?? '', project?.id ?? '', list)
  decode(drawing.nestedEntities)
  for (const owner of [...(drawing.extracts ?? []), ...(drawing.layouts ?? [])]) decode(owner.nestedEntities)
}
