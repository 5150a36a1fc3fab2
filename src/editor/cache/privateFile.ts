import { decodeMulti, Encoder } from '@msgpack/msgpack'

/** Values by key. What comes from a file is read one by one, as it is asked for. */
export type Entries<T> = Iterable<[key: string, value: T]>

/** A map as it stands in a file, packed value by value so that nothing takes long. */
export class PackedMap<T> {
  private readonly encoder = new Encoder({ ignoreUndefined: true })
  private readonly parts: Blob[] = []
  private part = new Uint8Array(0)
  private used = 0
  private count = 0

  set(key: string, value: T): void {
    this.write(key)
    this.write(value)
    this.count++
  }

  /** Into large parts: the browser takes long to join many small ones. */
  private write(value: unknown): void {
    const bytes = this.encoder.encodeSharedRef(value)
    if (this.used + bytes.length > this.part.length) {
      this.close()
      this.part = new Uint8Array(Math.max(PART_SIZE, bytes.length))
    }
    this.part.set(bytes, this.used)
    this.used += bytes.length
  }

  /** Each part is handed to the browser when it is full, so that there is little to copy in the end. */
  private close(): Blob[] {
    if (this.used) this.parts.push(new Blob([this.part.subarray(0, this.used)]))
    this.part = new Uint8Array(0)
    this.used = 0
    return this.parts
  }

  toBlob(): Blob {
    const head = new DataView(new ArrayBuffer(HEAD_SIZE))
    head.setUint8(0, MAP_WITH_LONG_COUNT)
    head.setUint32(1, this.count)
    return new Blob([head, ...this.close()])
  }
}
const PART_SIZE = 1 << 20
const MAP_WITH_LONG_COUNT = 0xdf
const HEAD_SIZE = 5

export function* unpackMap<T>(content: ArrayBuffer): Generator<[key: string, value: T]> {
  if (content.byteLength <= HEAD_SIZE) return
  let key: string | undefined
  // Behind the head of the map keys and values take turns.
  for (const value of decodeMulti(new Uint8Array(content, HEAD_SIZE))) {
    if (key !== undefined) yield [key, value as T]
    key = key === undefined ? (value as string) : undefined
  }
}

async function open(fileName: string): Promise<FileSystemFileHandle> {
  const directory = await navigator.storage.getDirectory()
  return directory.getFileHandle(fileName, { create: true })
}

const read = async (fileName: string) => (await (await open(fileName)).getFile()).arrayBuffer()

/** Nothing for a file that is empty or can't be read. Its content may be on its way already. */
export async function getPrivateFileData<T>(fileName: string, content = read(fileName)): Promise<Entries<T>> {
  try {
    return unpackMap<T>(await content)
  } catch (error) {
    console.warn(`File could not be read! Code ${(error as DOMException).code ?? error}`)
    return []
  }
}

/** What was there stays until the new content is complete. */
export async function writeToPrivateFile<T>(map: PackedMap<T>, fileName: string): Promise<void> {
  const writable = await (await open(fileName)).createWritable()
  await writable.write(map.toBlob())
  await writable.close()
}
