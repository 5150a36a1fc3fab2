/*
 * Runs readAhead() on byte streams made by answerOf() and checks that no byte is lost or doubled
 * however the body is read, that reading ahead stops near its limit, and that a broken stream
 * reaches whoever reads.
 */
import { expect, test } from 'vitest'
import { readAhead } from './readAhead.ts'

const MEGABYTE = 2 ** 20

/** An answer of so many bytes, each the number of its piece, and how many of them were asked for. */
function answerOf(pieces: number, size: number, fails = false) {
  const asked = { bytes: 0 }
  let piece = 0
  const body = new ReadableStream({
    type: 'bytes',
    pull(stream) {
      if (piece === pieces) {
        if (fails) throw new Error('The connection is lost')
        stream.close()
        // A reader that waits with its own memory is only released by an answer of zero bytes
        // after the close.
        stream.byobRequest?.respond(0)
        return
      }
      asked.bytes += size
      // Since each byte carries the number of its piece, counting the values shows whether a piece
      // arrived whole.
      stream.enqueue(new Uint8Array(size).fill(piece++))
    },
  })
  return { asked, answer: new Response(body, { status: 201 }) }
}

const turns = () => new Promise((resolve) => setTimeout(resolve, 20))

test.each([
  ['nothing', 0, 1000],
  ['less than there is room for', 3, 1000],
  ['more', 20, MEGABYTE],
])('%s is read whole, by either kind of reader', async (_, pieces, size) => {
  for (const mode of [undefined, 'byob'] as const)
    for (const waits of [false, true]) {
      const { answer } = answerOf(pieces, size)
      const ahead = readAhead(answer)
      expect(ahead.status).toBe(201)
      if (waits) await turns()
      const counts = new Uint32Array(pieces)
      const reader = ahead.body?.getReader({ mode } as { mode: 'byob' })
      // A read with own memory detaches the buffer, so the next read has to use the one that came
      // back.
      for (let memory = new ArrayBuffer(300_000); ; ) {
        const { done, value } = (await reader?.read(new Uint8Array(memory))) ?? { done: true }
        if (done || !value) break
        for (const byte of value) counts[byte]++
        if (mode) memory = value.buffer
      }
      expect([...counts]).toEqual(new Array(pieces).fill(size))
    }
})

test('so much is read before anybody asks, and no more; a lost connection is told of', async () => {
  const { answer, asked } = answerOf(30, MEGABYTE)
  const ahead = readAhead(answer)
  await turns()
  // The room is 4 megabytes, and the source hands out whole ones.
  expect(asked.bytes / MEGABYTE).toBeGreaterThanOrEqual(4)
  expect(asked.bytes / MEGABYTE).toBeLessThan(8)
  await ahead.body?.cancel()
  await expect(readAhead(answerOf(3, 10, true).answer).text()).rejects.toThrow()
})
