import type { Readable } from 'node:stream'
import { mustBe } from './refusal.ts'

const MOST_HEADERS = 16 * 1024

export interface FormFile {
  name: string
  /** To be read once, piece by piece. */
  bytes: AsyncIterable<Uint8Array>
}

/** The file at the beginning of a form, while it is still coming in: it may be larger than the memory. */
export async function readFormFile(stream: Readable, contentType = ''): Promise<FormFile> {
  const boundary = /\bboundary="?([^";]{1,70})"?/i.exec(contentType)?.[1]
  mustBe(boundary, 'body')
  const border = Buffer.from(`\r\n--${boundary}`)
  const pieces = stream[Symbol.asyncIterator]()
  // The first border lacks the line end before it.
  let rest = Buffer.from('\r\n')
  const readMore = async () => {
    const { value, done } = await pieces.next()
    mustBe(!done, 'body')
    rest = Buffer.concat([rest, value as Buffer])
  }
  let end = -1
  while (end < 0) {
    mustBe(rest.length < MOST_HEADERS || rest.indexOf('\r\n\r\n') >= 0, 'body')
    await readMore()
    end = rest.indexOf('\r\n\r\n')
  }
  const headers = rest.toString('utf8', 0, end)
  const name = /\bfilename="([^"]*)"/i.exec(headers)?.[1]
  mustBe(headers.startsWith(`\r\n--${boundary}\r\n`) && name !== undefined, 'body')
  rest = rest.subarray(end + 4)

  async function* bytes() {
    let at = rest.indexOf(border)
    while (at < 0) {
      // The last bytes may be the beginning of the border.
      const sure = Math.max(0, rest.length - border.length + 1)
      if (sure) yield rest.subarray(0, sure)
      rest = rest.subarray(sure)
      await readMore()
      at = rest.indexOf(border)
    }
    if (at) yield rest.subarray(0, at)
    // Who sends is heard to the end, and then listens.
    while (!(await pieces.next()).done);
  }
  return { name: name.replace(/%22/g, '"'), bytes: bytes() }
}
