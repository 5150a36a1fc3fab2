import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { TypeEnum } from '#common/objectTypes.ts'
import type { DrawingRight, Endpoint, Endpoints, ShapeOf } from '#common/protocol/endpoints.ts'
import type { User } from './accounts.ts'
import type { Steps } from './db.ts'
import type { Holder } from './drawings.ts'
import { asText, Refusal } from './refusal.ts'
import type { Services } from './services.ts'
import { streamOf, Written } from './written.ts'

type Member<S, K extends string> = S extends Record<K, infer V> ? V : undefined

export interface Call<E extends Endpoint = Endpoint> {
  path: Member<ShapeOf<E>, 'path'>
  /** As it came in the address: text, or nothing. */
  query: { [K in keyof Member<ShapeOf<E>, 'query'>]?: string }
  /** All texts that stand in the address under one name, each once. */
  queryList(name: keyof Member<ShapeOf<E>, 'query'> & string): string[]
  body: Member<ShapeOf<E>, 'body'>
  /** Always from the session, never from what the client says about itself. */
  user: E['right'] extends 'anybody' ? User | undefined : User
  /** The one that the request names, when the user may do with it what the endpoint needs. */
  drawing: E['right'] extends DrawingRight ? Holder : undefined
  header(name: string): string
  request: FastifyRequest
  reply: FastifyReply
}

/** Endpoints without a described answer send a stream. */
type Answer<E extends Endpoint> = ShapeOf<E> extends { answer: infer A } ? A | Written<A> : NodeJS.ReadableStream

export type Handlers<E extends Endpoints> = {
  [K in keyof E]: (call: Call<E[K]>) => Answer<E[K]> | Promise<Answer<E[K]>>
}

/** What a file in `routes/` exports: one service with its requests and its tables. */
export interface Routes<E extends Endpoints = any> {
  endpoints: E
  /** What made its tables, by names such as `comments/1`. A released step is never changed. */
  steps?: Steps
  handlers: (services: Services) => Handlers<E>
  /** Once, when a new data folder has got its owner. */
  welcome?: (services: Services, owner: User) => void
}

export const routes = <E extends Endpoints, H extends Handlers<E>>(
  value: Omit<Routes<E>, 'handlers'> & { handlers: (services: Services) => H },
): Routes<E> => value

/** Browsers ask for six things at a time. Each answer that nobody takes holds some of the memory. */
const MOST_AT_ONCE = 60

function limitQuestions(app: FastifyInstance): void {
  const open = new Map<number, number>()
  app.addHook('preParsing', async (request, reply, payload) => {
    const asker = askerOf(request)
    if (!asker) return payload
    const count = open.get(asker.key) ?? 0
    if (count >= MOST_AT_ONCE) throw new Refusal('BUSY')
    open.set(asker.key, count + 1)
    reply.raw.once('close', () => {
      const left = (open.get(asker.key) ?? 1) - 1
      if (left) open.set(asker.key, left)
      else open.delete(asker.key)
    })
    return payload
  })
}

export function addRoutes(app: FastifyInstance, services: Services, all: readonly Routes[]): void {
  limitQuestions(app)
  for (const { endpoints, handlers } of all) {
    const handlerOf = handlers(services)
    for (const name of Object.keys(endpoints)) addRoute(app, services, endpoints[name], handlerOf[name])
  }
}

const askers = new WeakMap<FastifyRequest, User>()

/** Whose session a request belongs to, once that was looked up. */
export const askerOf = (request: FastifyRequest): User | undefined => askers.get(request)

/** Whatever an endpoint answers, somebody may have stored it: opened as a page it can do nothing here. */
const noPage = {
  'content-security-policy':
    "sandbox; default-src 'none'; style-src 'unsafe-inline'; img-src data:; form-action 'none'",
  'x-content-type-options': 'nosniff',
}

function addRoute(
  app: FastifyInstance,
  { sessions, drawings }: Services,
  { method, path, right, drawing: place, kind, maxBody, tokenInQuery }: Endpoint,
  handle: (call: Call) => unknown,
): void {
  const open = (request: FastifyRequest): Holder | undefined => {
    if (right === 'anybody' || right === 'account' || !place) return undefined
    return drawings.open(askers.get(request) as User, drawingIn(request, place), right, kind ?? 'drawing')
  }
  app.route({
    method,
    url: `/${path}`,
    bodyLimit: maxBody,
    // Before the body is read: nobody else may send large ones.
    onRequest: async (request) => {
      const user = sessions.userOf(request, tokenInQuery)
      if (user) askers.set(request, user)
      else if (right !== 'anybody') throw new Refusal('UNAUTHORIZE')
      if (!place?.startsWith('body.')) open(request)
    },
    handler: async (request, reply) => {
      reply.headers({ 'cache-control': 'no-store', ...noPage })
      await drawings.largeSteps.settled(open(request))
      const queried = Object.entries(request.query as Record<string, string | string[]>)
      const answer = await handle({
        path: request.params as never,
        query: Object.fromEntries(queried.map(([name, value]) => [name, [value].flat()[0]])),
        queryList: (name: string) => [...new Set(queried.flatMap(([one, value]) => (one === name ? value : [])))],
        body: request.body as never,
        user: askers.get(request) as User,
        // Once more, since a long body takes its time.
        drawing: open(request) as never,
        header: (field) => textOf(request.headers[field]),
        request,
        reply,
      })
      if (!(answer instanceof Written)) return answer
      reply.type('application/json; charset=utf-8')
      return streamOf(answer)
    },
  })
}

/** The drawing that a request names, also by one of its objects. */
function drawingIn(request: FastifyRequest, place: string): string {
  const [part, name] = place.split('.')
  const parts: Record<string, unknown> = { path: request.params, query: request.query, body: request.body }
  const named = part === 'header' ? textOf(request.headers[name]) : (parts[part] as Record<string, unknown>)?.[name]
  const id = asText(named)
  const [, hash, index] = id.split(':')
  return index === undefined ? id : `${TypeEnum.drawing}:${hash}`
}

/** A header as text; clients encode what headers cannot carry. */
function textOf(value: string | string[] | undefined): string {
  const text = [value].flat()[0] ?? ''
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
