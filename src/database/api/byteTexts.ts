const text = (value: string) => [value.length, ...Array.from(value, (letter) => letter.charCodeAt(0))]
const section = (id: number, ...content: number[]) => [id, content.length, ...content]

/**
 * A module of one function, `text(length)`: it copies so many bytes of its memory to a list of character codes, and
 * answers the text that they make, or null when one of them is no ASCII character.
 */
const program = Uint8Array.of(
  ...[0x00, 0x61, 0x73, 0x6d, 1, 0, 0, 0],
  // Types: a list of codes, (codes, from, to) => text, (length) => text or null.
  ...section(1, 3, 0x5e, 0x77, 1, 0x60, 3, 0x63, 0, 0x7f, 0x7f, 1, 0x64, 0x6f, 0x60, 1, 0x7f, 1, 0x6f),
  ...section(2, 1, ...text('wasm:js-string'), ...text('fromCharCodeArray'), 0, 1),
  ...section(3, 1, 2),
  // A memory of 64 KB, and a list of 64 K codes.
  ...section(5, 1, 0, 1),
  ...section(6, 1, 0x64, 0, 0, 0x41, 0x80, 0x80, 4, 0xfb, 7, 0, 0x0b),
  ...section(7, 2, ...text('memory'), 2, 0, ...text('text'), 0, 1),
  ...section(
    ...[10, 1, 60, 1, 3, 0x7f],
    // do { codes[i] = byte = memory[i]; all |= byte } while (++i < length)
    ...[0x03, 0x40, 0x23, 0, 0x20, 1, 0x20, 1, 0x2d, 0, 0, 0x22, 2, 0xfb, 0x0e, 0, 0x20, 2, 0x20, 3, 0x72, 0x21, 3],
    ...[0x20, 1, 0x41, 1, 0x6a, 0x22, 1, 0x20, 0, 0x49, 0x0d, 0, 0x0b],
    // if (all >= 128) return null
    ...[0x20, 3, 0x41, 0x80, 1, 0x4f, 0x04, 0x40, 0xd0, 0x6f, 0x0f, 0x0b],
    // return fromCharCodeArray(codes, 0, length)
    ...[0x23, 0, 0x41, 0, 0x20, 0, 0x10, 0, 0x0b],
  ),
)

interface Exports {
  memory: WebAssembly.Memory
  text(length: number): string | null
}

function start(): Exports | undefined {
  try {
    const options = { builtins: ['js-string'] }
    const Module = WebAssembly.Module as new (bytes: BufferSource, options: object) => WebAssembly.Module
    return new WebAssembly.Instance(new Module(program, options)).exports as unknown as Exports
  } catch {
    // An older browser.
    return undefined
  }
}

/** Makes texts of bytes. */
export class ByteTexts {
  private readonly decoder = new TextDecoder()
  private readonly fast = start()
  private readonly memory = this.fast && new Uint8Array(this.fast.memory.buffer)

  /**
   * What a decoder makes stays until the browser tidies up all of its memory: a large drawing would need new room for
   * each of its letters, and getting that takes longer than anything else here.
   */
  of(bytes: Uint8Array): string {
    if (this.fast && this.memory && bytes.length && bytes.length <= this.memory.length) {
      this.memory.set(bytes)
      const text = this.fast.text(bytes.length)
      if (text !== null) return text
    }
    return this.decoder.decode(bytes)
  }
}
