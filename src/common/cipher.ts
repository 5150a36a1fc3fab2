/**
 * Sixteen signed key bytes from a seed text. The generator hashes its state, itself the hash of the seed, once for
 * every twenty bytes, so sixteen are the beginning of a double hash.
 */
export async function SHA1PRNG(seed: string): Promise<number[]> {
  const digest = (data: BufferSource) => crypto.subtle.digest('SHA-1', data)
  return [...new Int8Array(await digest(await digest(new TextEncoder().encode(seed))), 0, 16)]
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
