import { decode, encode, ExtensionCodec } from '@msgpack/msgpack'

/** Lists of numbers travel as they lie in memory. The place in this list is stored with them: new kinds come last. */
const arrays = [Float32Array, Uint32Array, Uint16Array]

const codec = new ExtensionCodec()
for (const [type, Numbers] of arrays.entries())
  codec.register({
    type,
    encode: (value) =>
      value instanceof Numbers ? new Uint8Array(value.buffer, value.byteOffset, value.byteLength) : null,
    // What was received lies anywhere; the copy begins where such numbers may.
    decode: (bytes) => new Numbers(bytes.slice().buffer),
  })

/** Tiles and parts of large models: records whose long lists are typed arrays. */
export const packModel = (value: unknown): Uint8Array<ArrayBuffer> =>
  new Uint8Array(encode(value, { extensionCodec: codec }))

export const unpackModel = <T>(bytes: Uint8Array): T => decode(bytes, { extensionCodec: codec }) as T
