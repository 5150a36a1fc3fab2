/*
 * Checks the key derivation against digests made with Node's own crypto module, and the message
 * cipher by round trips.
 */
import { createHash } from 'node:crypto'
import { expect, test } from 'vitest'
import { createMessageCipher, SHA1PRNG } from './cipher.ts'

test('key bytes are the beginning of a double digest', async () => {
  const once = createHash('sha1').update('чертёж').digest()
  const twice = createHash('sha1').update(once).digest()
  expect(await SHA1PRNG('чертёж')).toEqual(Array.from({ length: 16 }, (_, i) => twice.readInt8(i)))
})

test('messages are enciphered only with a seed, and read only with the same one', async () => {
  // Some 30,000 bytes in UTF-8, so the enciphered bytes are turned into text in four pieces of at
  // most 8192.
  const text = `{"name":"${'墙'.repeat(10_000)}"}`
  expect(await createMessageCipher().encryptMessage(text)).toBe(text)
  const sent = await createMessageCipher('a').encryptMessage(text)
  expect(sent).not.toContain('name')
  expect(await createMessageCipher('a').decryptMessage(sent)).toBe(text)
  // GCM checks a tag while decrypting, so a wrong key rejects instead of returning garbled text.
  await expect(createMessageCipher('b').decryptMessage(sent)).rejects.toThrow()
})
