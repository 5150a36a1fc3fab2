import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { brotliCompressSync, constants, gzipSync } from 'node:zlib'

/** Pictures are packed already. */
const worthIt = /\.(js|css|html|svg|json|ttf)$/

/** Browsers take the first only from servers with a certificate. */
const ways = {
  br: (bytes) => brotliCompressSync(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gz: (bytes) => gzipSync(bytes, { level: 9 }),
}

/** Puts packed twins beside the files of the built pages, which the server sends to browsers that take them. */
export function packPages(folder) {
  for (const name of readdirSync(folder, { recursive: true })) {
    const file = join(folder, name)
    if (!worthIt.test(name)) continue
    const bytes = readFileSync(file)
    if (bytes.length > 1024)
      for (const [ending, pack] of Object.entries(ways)) writeFileSync(`${file}.${ending}`, pack(bytes))
  }
}
