/*
 * Runs a small HTTP server on the local machine that answers in two steps. A chat request stores
 * its question and streams events with a number for it; a later request with that number as
 * chat_id gets the question and its answer as JSON. The array questions links the two.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'

export interface CheckStandIn {
  address: string
  authorization: string
  /** What was asked, in order. */
  questions: string[]
  close(): Promise<void>
}

/**
 * Stands in for the service that knows the building code. It says what `answerTo` says to a question; without an answer
 * it breaks off. Its events come in pieces that end anywhere.
 */
export async function startCheckService(answerTo: (question: string) => unknown): Promise<CheckStandIn> {
  const authorization = 'Key of the check service'
  const questions: string[] = []
  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://stand.in')
    if (request.headers.authorization !== authorization) response.writeHead(401).end()
    else if (pathname === '/v3/chat') {
      const { message } = (await json(request)) as { message: string }
      // push returns the new length, so less one it is the place of this question: the first gets
      // "0".
      const chat = { conversation_id: 'c1', chat_id: String(questions.push(message) - 1) }
      const events = `event: created\ndata: ${JSON.stringify(chat)}\n\nevent: done\ndata: [DONE]\n\n`
      response.writeHead(200, { 'content-type': 'text/event-stream' })
      // The s flag lets the dot match line breaks too; without it they would be missing from the
      // pieces.
      for (const piece of events.match(/.{1,18}/gs) ?? []) {
        response.write(piece)
        await pause(1)
      }
      if (answerTo(message) === undefined) response.destroy()
      else response.end()
    } else {
      const question = questions[Number(searchParams.get('chat_id'))]
      const data = [{ content: question }, { content: JSON.stringify(answerTo(question)) }]
      response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify({ data }))
    }
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    authorization,
    questions,
    async close() {
      // Connections kept alive would otherwise hold back the close event awaited below.
      server.closeAllConnections()
      server.close()
      await once(server, 'close')
    },
  }
}
