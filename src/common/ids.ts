import { TypeEnum } from './objectTypes.ts'

/**
 * How objects are named. An object: `type code:drawing hash:order index`. A drawing: `3:drawing hash`. A library
 * symbol: `s` or `u`, a number and a hash. An object that the server doesn't know yet: `c` and a number.
 */
const drawingId = new RegExp(`^${TypeEnum.drawing}:[0-9a-f]{32}(:\\d+)?$`)
const symbolId = /^[su]:\d+:[0-9a-f]{32}$/
const objectId = /^\d+:[0-9a-f]{32}:\d+$/i
const clientId = /^c\d+$/

/** The number in the identifiers of title blocks from the symbol library. */
export const FRAME_SYMBOL_CODE = 25

/** Makes identifiers that nothing else in this window has. */
export class IdCreate {
  private static shared?: IdCreate

  static getInstance(): IdCreate {
    IdCreate.shared ??= new IdCreate()
    return IdCreate.shared
  }

  /** Stored records may bring client identifiers of an earlier window, so each window counts from its own time on. */
  constructor(private last = Date.now() * 1000) {}

  newId(): string {
    this.last += 1
    return `c${this.last}`
  }
}

/** The name of a new object until its first commit. */
export const createCid = (): string => IdCreate.getInstance().newId()

const hexBytes = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))

/** A fresh random name. */
export function guid(): string {
  let name = ''
  for (const byte of crypto.getRandomValues(new Uint8Array(16))) name += hexBytes[byte]
  return name
}

/** The identifier of an object in the drawing or project that `ownerId` names. */
export function buildId(typeCode: number, ownerId: string, orderIndex: number): string {
  const hash = getIdHash(ownerId)
  if (!hash) throw new Error(`"${ownerId}" names no drawing`)
  return `${typeCode}:${hash}:${orderIndex}`
}

export function idShortfy(id: string, hash: string): string {
  return id.replace(`:${hash}:`, '::')
}

export function idShortfyToNormal(id: string, hash: string): string {
  return id.replace('::', `:${hash}:`)
}

/** The order index at the end of an object's identifier; not a number for anything else. */
export function getOrderIndex(id: string): number {
  let index = 0
  const start = id.lastIndexOf(':') + 1
  if (!start || start === id.length) return Number.NaN
  for (let at = start; at < id.length; at++) {
    const digit = id.charCodeAt(at) - 48
    if (digit < 0 || digit > 9) return Number.NaN
    index = 10 * index + digit
  }
  return index
}

/** The type code at the beginning of an object's identifier; not a number for client identifiers. */
export function getTypeCode(id: string | undefined): number {
  if (!id) return Number.NaN
  let code = 0
  let at = 0
  for (; at < id.length; at++) {
    const digit = id.charCodeAt(at) - 48
    if (digit < 0 || digit > 9) break
    code = 10 * code + digit
  }
  return at ? code : Number.NaN
}

/** The second field of an identifier of any kind. */
export function getIdHash(id: string): string | undefined {
  return id.split(':', 2)[1]
}

export function idHashSame(a: string, b: string): boolean {
  return getIdHash(a) === getIdHash(b)
}

/** The hash of a drawing identifier; object identifiers give none. */
export function getDrawingHash(id: string): string | undefined {
  return isDrawingId(id) ? getIdHash(id) : undefined
}

function hasForm(form: RegExp, value: unknown, decodeURI: boolean): value is string {
  if (typeof value !== 'string' || !value) return false
  try {
    return form.test((decodeURI ? decodeURIComponent(value) : value).toLowerCase())
  } catch {
    return false
  }
}

/** With `decodeURI` the identifier may still be percent-encoded, as it stands in a page address. */
export function isDrawingId(value: unknown, decodeURI = false): value is string {
  return hasForm(drawingId, value, decodeURI)
}

export function isSymbolId(value: unknown, decodeURI = false): value is string {
  return hasForm(symbolId, value, decodeURI)
}

/** Whether a library symbol is a title block. */
export function isFrameId(value: unknown): boolean {
  return isSymbolId(value) && Number(getIdHash(value)) === FRAME_SYMBOL_CODE
}

/** Whether the server gave this identifier to an object or a drawing. */
export function isId(value: unknown): value is string {
  if (typeof value !== 'string') return false
  // Most other texts show at once that they are none.
  const first = value.charCodeAt(0)
  return first >= 48 && first <= 57 && (objectId.test(value) || isDrawingId(value))
}

export function isCid(value: unknown): value is string {
  return typeof value === 'string' && clientId.test(value)
}

/** Finds client identifiers in JSON text; a hash may also begin with "c", so only whole quoted texts count. */
export const matchCid = (): RegExp => /(?<=")c\d+(?=\\*")/g

/** Finds the drawing hashes in the identifiers of a longer text. The hash of a library symbol is none. */
export const matchDrawingHash = (): RegExp => /(?<=(?<![\w:])\d+:)[0-9a-f]{32}(?![0-9a-f])/gi
