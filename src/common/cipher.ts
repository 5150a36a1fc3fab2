const rotate = (word: number, bits: number) => (word << bits) | (word >>> (32 - bits))

/** SHA-1 by hand: the browser's own digest is missing on pages that come from a plain http address. */
export function sha1(message: Uint8Array): Uint8Array {
  const padded = new Uint8Array(Math.ceil((message.length + 9) / 64) * 64)
  padded.set(message)
  padded[message.length] = 0x80
  const view = new DataView(padded.buffer)
  view.setBigUint64(padded.length - 8, BigInt(message.length) * 8n)

  const state = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0]
  const words = new Int32Array(80)
  for (let offset = 0; offset < padded.length; offset += 64) {
    for (let i = 0; i < 80; i++) {
      words[i] =
        i < 16 ? view.getInt32(offset + 4 * i) : rotate(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1)
    }
    let [a, b, c, d, e] = state
    for (let i = 0; i < 80; i++) {
      const [mixed, constant] =
        i < 20
          ? [(b & c) | (~b & d), 0x5a827999]
          : i < 40
            ? [b ^ c ^ d, 0x6ed9eba1]
            : i < 60
              ? [(b & c) | (b & d) | (c & d), 0x8f1bbcdc]
              : [b ^ c ^ d, 0xca62c1d6]
      const next = (rotate(a, 5) + mixed + e + constant + words[i]) | 0
      e = d
      d = c
      c = rotate(b, 30)
      b = a
      a = next
    }
    for (const [i, word] of [a, b, c, d, e].entries()) state[i] = (state[i] + word) | 0
  }
  const digest = new DataView(new ArrayBuffer(20))
  for (const [i, word] of state.entries()) digest.setInt32(4 * i, word)
  return new Uint8Array(digest.buffer)
}

/**
 * Sixteen signed key bytes from a seed text. The generator hashes its state, itself the hash of the seed, once for
 * every twenty bytes, so sixteen are the beginning of a double hash.
 */
export async function SHA1PRNG(seed: string): Promise<number[]> {
  const block = sha1(sha1(new TextEncoder().encode(seed)))
  return [...new Int8Array(block.buffer, 0, 16)]
}

export interface MessageCipher {
  /** Plain text is there at once. */
  encryptMessage(text: string): string | Promise<string>
  decryptMessage(text: string): Promise<string>
}

const IV_LENGTH = 12

/** The cipher of server messages. Its seed is a setting of the installation; without one messages stay plain text. */
export function createMessageCipher(seed = ''): MessageCipher {
  if (!seed) return { encryptMessage: (text) => text, decryptMessage: async (text) => text }
  const name = 'AES-GCM'
  const importKey = async () =>
    crypto.subtle.importKey('raw', new Int8Array(await SHA1PRNG(seed)), name, false, ['encrypt', 'decrypt'])
  let importing: ReturnType<typeof importKey> | undefined
  const getKey = () => (importing ??= importKey())
  return {
    async encryptMessage(text) {
      const iv = crypto.getRandomValues(new Uint8Array(IV_LENGTH))
      const body = new Uint8Array(
        await crypto.subtle.encrypt({ name, iv }, await getKey(), new TextEncoder().encode(text)),
      )
      return btoa(toBinaryText(iv) + toBinaryText(body))
    },
    async decryptMessage(text) {
      const bytes = Uint8Array.from(atob(text), (char) => char.charCodeAt(0))
      const iv = bytes.subarray(0, IV_LENGTH)
      return new TextDecoder().decode(
        await crypto.subtle.decrypt({ name, iv }, await getKey(), bytes.subarray(IV_LENGTH)),
      )
    },
  }
}

function toBinaryText(bytes: Uint8Array): string {
  let text = ''
  for (let i = 0; i < bytes.length; i += 8192) text += String.fromCharCode(...bytes.subarray(i, i + 8192))
  return text
}
