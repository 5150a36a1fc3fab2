import { TypeEnum } from '#common/objectTypes.ts'
import type { ObjectAttrs } from '#database/core/record.ts'

/** Reads and writes the binary form in which a server may keep the bulk of a drawing. */
export interface ByteCoder {
  serialize(attrs: ObjectAttrs): ObjectAttrs
  deSerialize(coded: ObjectAttrs): ObjectAttrs
}

export interface ByteCoders {
  hatch: ByteCoder
  line: ByteCoder
  polyline: ByteCoder
}

const current: { coders?: ByteCoders } = {}

const kinds: Readonly<Record<number, keyof ByteCoders>> = {
  [TypeEnum.hatch]: 'hatch',
  [TypeEnum.line]: 'line',
  [TypeEnum.polyline]: 'polyline',
  [TypeEnum.polylinePlus]: 'polyline',
}

/** The server that comes with the program keeps plain records and needs none. Returns what takes them off again. */
export function registerByteCoders(coders: ByteCoders): () => void {
  current.coders = coders
  return () => {
    if (current.coders === coders) current.coders = undefined
  }
}

export const canRunBinaryTransform = (): boolean => current.coders !== undefined

function coderOf(id: string | undefined): ByteCoder | undefined {
  const [code, ...rest] = (id ?? '').split(':')
  return rest.length ? current.coders?.[kinds[Number(code)]] : undefined
}

export function transformByteMessageToAttrs(coded: ObjectAttrs, _drawingId?: string, _projectId?: string): ObjectAttrs {
  const coder = coderOf(coded.id)
  return coder ? coder.deSerialize(coded) : coded
}

export function transformAttrsToByteMessage(attrs: ObjectAttrs): ObjectAttrs {
  const coder = coderOf(attrs.id)
  return coder ? coder.serialize(attrs) : attrs
}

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
