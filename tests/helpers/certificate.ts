/*
 * Builds a certificate by hand, since node:crypto makes keys and signatures but no certificates.
 * Nested calls of der wrap each value in its tag and length from the inside out; the content is
 * signed, joined with its signature and written as PEM text, with the key beside it.
 */
import { generateKeyPairSync, sign } from 'node:crypto'

function der(tag: number, ...parts: (Buffer | string)[]): Buffer {
  // latin1 keeps each character at one byte; in UTF-8 those from 128 on would take two.
  const content = Buffer.concat(parts.map((part) => (typeof part === 'string' ? Buffer.from(part, 'latin1') : part)))
  const { length } = content
  // Below 128 the length is one byte, else a first byte says how many follow: 300 becomes 0x82, 1,
  // 44. Two bytes reach up to 65535.
  const size = length < 128 ? [length] : length < 256 ? [0x81, length] : [0x82, length >> 8, length & 255]
  return Buffer.concat([Buffer.from([tag, ...size]), content])
}
const [INTEGER, BITS, OCTETS, NAME, TEXT, TIME, LIST, SET] = [2, 3, 4, 6, 12, 23, 48, 49]

/** As an office makes it for its own server: signed by itself. */
export function makeCertificate(host: string): { cert: Buffer; key: Buffer } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  const method = der(LIST, der(NAME, '\x2a\x86\x48\xce\x3d\x04\x03\x02'))
  const name = der(LIST, der(SET, der(LIST, der(NAME, '\x55\x04\x03'), der(TEXT, host))))
  const names = der(LIST, der(NAME, '\x55\x1d\x11'), der(OCTETS, der(LIST, der(0x82, host))))
  const content = der(
    LIST,
    der(0xa0, der(INTEGER, '\x02')),
    der(INTEGER, '\x01'),
    method,
    name,
    der(LIST, der(TIME, '200101000000Z'), der(TIME, '491231000000Z')),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(0xa3, der(LIST, names)),
  )
  const whole = der(LIST, content, method, der(BITS, '\0', sign('sha256', content, privateKey)))
  const lines = whole.toString('base64').replace(/.{64}/g, '$&\n')
  return {
    cert: Buffer.from(`-----BEGIN CERTIFICATE-----\n${lines}\n-----END CERTIFICATE-----\n`),
    key: Buffer.from(privateKey.export({ type: 'pkcs8', format: 'pem' })),
  }
}
