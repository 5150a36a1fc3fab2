import { createMessageCipher, type MessageCipher } from '#common/cipher.ts'
import type { BatchAnswer } from '#common/protocol/records.ts'
import { endpointPath, endpoints } from '#common/protocol/endpoints.ts'
import { MIDDLE_AWAIT_TIME } from '#common/limits.ts'
import { DbUser, getToken } from '#common/user.ts'
import { type Composed, composed } from './composed.ts'
import { DrawingFiles } from './drawingFile.ts'
import { HttpClient, type HttpSettings } from './httpClient.ts'
import { type OperationName, type Operations, operations } from './operations.ts'
import type { Request } from './request.ts'

export interface ApiOptions {
  gateway: string
  token?(): string | undefined
  /** Of batches and notices; without a seed they stay plain text. */
  cipher?: MessageCipher
  decryptFile?(body: string): string[] | Promise<string[]>
  fetch?: typeof fetch
}

export interface CommitHeaders {
  batchId: string
  drawingId: string
  sourceDrawingId?: string
  sessionId?: string
  commandName?: string
  revision: number | string
}

/** Headers carry no other letters; the server decodes them. */
const headerText = (value: string | undefined) =>
  value === undefined || /^[\x20-\x7e]*$/.test(value) ? value : encodeURIComponent(value)

export const revisionHeader = (revision: number | string | undefined): number => {
  const number = Number(revision)
  return Number.isSafeInteger(number) && number >= 0 ? number : 0
}

class RestClient {
  readonly http: HttpClient
  readonly files: DrawingFiles
  readonly cipher: MessageCipher

  constructor(options: string | ApiOptions) {
    const given: ApiOptions = typeof options === 'string' ? { gateway: options } : options
    const token = given.token ?? getToken
    this.http = new HttpClient({
      gateway: given.gateway,
      fetch: given.fetch,
      authorization: () => {
        const value = token()
        return value && `Bearer ${value}`
      },
    })
    this.files = new DrawingFiles({ http: this.http, decryptFile: given.decryptFile })
    this.cipher = given.cipher ?? createMessageCipher()
    // A method of the class goes before the table's row of the same name.
    const methods = this as unknown as Record<string, (...input: any[]) => Promise<unknown>>
    for (const name of Object.keys(operations) as OperationName[]) {
      const row = operations[name] as (...input: any[]) => Request
      methods[name] = (...input) => this.callApi(name, async (values) => this.send(row(...values)), input)
    }
    for (const name of Object.keys(composed) as (keyof Composed)[]) {
      const work = composed[name] as (api: unknown, ...input: any[]) => Promise<unknown>
      methods[name] = (...input) => this.callApi(name, (values) => work(this, ...values), input)
    }
  }

  get gateway(): string {
    return this.http.gateway
  }

  callApi<I, R>(_name: string, operation: (input: I) => Promise<R>, input: I): Promise<R> {
    return operation(input)
  }

  private async send({ method, path, body, settings, read, enciphered }: Request): Promise<unknown> {
    const text = enciphered ? await this.cipher.encryptMessage(JSON.stringify(body)) : body
    const { data } = await this.http.request<any>(method, path, text, {
      ...settings,
      headers: { ...(enciphered ? { 'Content-Type': 'application/json' } : {}), ...settings?.headers },
    })
    return read ? read(data) : data
  }

  /** Sends a batch. Failures reach only the caller, who repeats it. */
  async commitBatch(items: unknown[], about: CommitHeaders): Promise<BatchAnswer> {
    const { drawingId, sessionId, commandName, sourceDrawingId, batchId } = about
    const user = DbUser.instance
    const settings: HttpSettings = {
      headers: {
        'content-type': 'application/json',
        'batch-id': batchId,
        'source-drawing-id': sourceDrawingId,
        'session-id': sessionId,
        'command-name': headerText(commandName),
        revision: revisionHeader(about.revision),
        operator: encodeURIComponent(user.displayName),
        username: headerText(user.account),
      },
      timeout: MIDDLE_AWAIT_TIME,
      silent: true,
    }
    const body = await this.cipher.encryptMessage(JSON.stringify(items))
    const path = endpointPath(endpoints.commitBatch, {}, { drawingId })
    const { data } = await this.http.post<BatchAnswer | string>(path, body, settings)
    return typeof data === 'string' ? JSON.parse(await this.cipher.decryptMessage(data)) : data
  }

  destory(): void {}
}

/** The operations of one server, each under its own name. */
export type RestfulApiService = RestClient & Operations & Composed
export const RestfulApiService = RestClient as new (options: string | ApiOptions) => RestfulApiService

const settings: { options: ApiOptions } = {
  options: { gateway: globalThis.location?.origin?.startsWith('http') ? globalThis.location.origin : '' },
}

/** Said once by the page, before the first request. */
export function configureApi(options: Partial<ApiOptions>): void {
  settings.options = { ...settings.options, ...options }
}

export const apiServiceShape: { type: string; service?: RestfulApiService } = { type: 'restful' }

/** The page's one connection to its server. */
export class ApiService {
  static get gateway(): string {
    return settings.options.gateway.replace(/\/+$/, '')
  }

  static get instance(): RestfulApiService {
    return apiServiceShape.service ?? ApiService.getInstance(apiServiceShape.type)
  }

  static getInstance(type = 'restful', force = false): RestfulApiService {
    if (force || type !== apiServiceShape.type) {
      apiServiceShape.service?.destory()
      apiServiceShape.service = undefined
    }
    apiServiceShape.service ??= new RestfulApiService(settings.options)
    apiServiceShape.type = 'restful'
    return apiServiceShape.service
  }
}

export const getApiServiceGateway = (): string => ApiService.gateway

/** When the server last answered, in milliseconds since 1970. */
export const getLastResponseTimestamp = (): number => ApiService.instance.http.lastResponse
