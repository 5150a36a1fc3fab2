/** Before its triangles a body has a free text and their number. */
const HEAD = 84
const TRIANGLE = 50

/**
 * Where the bodies of a binary STL lie, which stand one behind the other; nothing when the bytes are none. Of a large file
 * its first bytes and its size are enough to say what it is.
 */
export function stlBodies(bytes: ArrayBufferLike | Uint8Array, size = bytes.byteLength) {
  const known = bytes instanceof Uint8Array ? bytes : new Uint8Array(bytes)
  const view = new DataView(known.buffer, known.byteOffset, known.byteLength)
  const bodies: { start: number; end: number }[] = []
  for (let start = 0; start < size; start = bodies[bodies.length - 1].end) {
    if (start + HEAD > known.length) return known.length < size && bodies.length ? bodies : undefined
    const count = view.getUint32(start + HEAD - 4, true)
    const end = start + HEAD + TRIANGLE * count
    // A file may be empty, but not a body among others.
    if (end > size || (!count && end - start < size)) return undefined
    bodies.push({ start, end })
  }
  return bodies.length ? bodies : undefined
}
