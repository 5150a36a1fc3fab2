interface ByteReader {
  read(view: ArrayBufferView): Promise<{ done: boolean; value?: Uint8Array<ArrayBuffer> }>
  cancel(reason?: unknown): Promise<void>
}

/**
 * Reads the first megabytes of an answer before anybody asks for them: without room the server would wait until somebody
 * does, with more the program would wait for the answer. What comes after that goes where its reader wants it, since new
 * memory for each piece takes longer than reading it.
 *
 * Stands in the head of a page as text, so it may name nothing from outside.
 */
export function readAhead(answer: Response): Response {
  const room = 2 ** 22
  const chunkSize = 2 ** 18
  let reader: ByteReader | undefined
  try {
    reader = answer.body?.getReader({ mode: 'byob' }) as ByteReader | undefined
  } catch {
    // An older browser, which reads when it is asked to.
  }
  if (!reader) return answer
  const source = reader
  let isWanted = false
  let isOver = false
  let ahead: Promise<void> | undefined
  const body = new ReadableStream({
    type: 'bytes',
    autoAllocateChunkSize: chunkSize,
    start(stream) {
      const readOn = async () => {
        for (let size = 0; size < room && !isWanted && !isOver; ) {
          const { done, value } = await source.read(new Uint8Array(chunkSize))
          isOver = done
          size += value?.length ?? 0
          if (done) stream.close()
          else if (value) stream.enqueue(value)
        }
      }
      ahead = readOn().catch((error) => stream.error(error))
    },
    async pull(stream) {
      isWanted = true
      await ahead
      const { byobRequest: place } = stream
      // What was on its way has met the wish.
      if (!place?.view) return
      if (isOver) {
        place.respond(0)
        return
      }
      const { done, value } = await source.read(place.view)
      isOver = done
      if (done) stream.close()
      if (value) place.respondWithNewView(value)
    },
    cancel: (reason) => source.cancel(reason),
  })
  return new Response(body, answer)
}
