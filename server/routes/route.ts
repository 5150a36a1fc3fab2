import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { type Endpoint, type EndpointName, endpoints, type ShapeOf } from '#common/protocol/endpoints.ts'
import type { User } from '../accounts.ts'
import { Refusal } from '../refusal.ts'
import type { Services } from '../services.ts'

/** These say themselves what they answer to somebody who is not signed in. */
type OpenEndpoint = 'session' | 'logout' | 'writeAuth'
const openEndpoints: ReadonlySet<string> = new Set<OpenEndpoint>(['session', 'logout', 'writeAuth'])

type Member<S, K extends string> = S extends Record<K, infer V> ? V : undefined

export interface Call<N extends EndpointName> {
  path: Member<ShapeOf<N>, 'path'>
  /** As it came in the address: text, or nothing. */
  query: { [K in keyof Member<ShapeOf<N>, 'query'>]?: string }
  body: Member<ShapeOf<N>, 'body'>
  /** Always from the session, never from what the client says about itself. */
  user: N extends OpenEndpoint ? User | undefined : User
  header(name: string): string
  request: FastifyRequest
  reply: FastifyReply
}

/** Endpoints without a described answer send a stream. */
type Answer<N extends EndpointName> = ShapeOf<N> extends { answer: infer A } ? A : NodeJS.ReadableStream

export type Handlers<N extends EndpointName = EndpointName> = {
  [K in N]: (call: Call<K>) => Answer<K> | Promise<Answer<K>>
}

interface RouteOptions {
  /** Largest body in bytes, where the usual megabyte is too little. */
  bodyLimits: Partial<Record<EndpointName, number>>
  /** Endpoints for which the token may stand in the address, since pictures send no headers. */
  tokenInQuery: ReadonlySet<EndpointName>
}

export function addRoutes(app: FastifyInstance, services: Services, handlers: Handlers, options: RouteOptions): void {
  for (const name of Object.keys(endpoints) as EndpointName[]) {
    const { method, path }: Endpoint = endpoints[name]
    const handler = handlers[name] as (call: Call<EndpointName>) => unknown
    const users = new WeakMap<FastifyRequest, User>()
    app.route({
      method,
      url: `/${path}`,
      bodyLimit: options.bodyLimits[name],
      // Before the body is read: nobody else may send large ones.
      onRequest: async (request) => {
        const user = services.sessions.userOf(request, options.tokenInQuery.has(name))
        if (user) users.set(request, user)
        else if (!openEndpoints.has(name)) throw new Refusal(401, 'Sign in first')
      },
      handler: async (request, reply) => {
        reply.header('cache-control', 'no-store')
        return handler({
          path: request.params as never,
          query: request.query as never,
          body: request.body as never,
          user: users.get(request) as User,
          header: (field) => textOf(request.headers[field]),
          request,
          reply,
        })
      },
    })
  }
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

export function mustBe(condition: unknown, message: string): asserts condition {
  if (!condition) throw new Refusal(400, message)
}
