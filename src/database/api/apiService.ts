/*
 * Builds the client through which a page calls its server and keeps one shared instance of it. The
 * constructor turns each row of the operations table into a method that makes a Request, enciphers
 * its body if asked, sends it and picks the result from the answer; composed operations become
 * methods that work on the client itself. Settings are merged by configureApi and read when the
 * shared instance is first made, so they have to be set before that.
 */
import { createMessageCipher, type MessageCipher } from '#common/cipher.ts'
import { getToken } from '#common/user.ts'
import { type Composed, composed } from './composed.ts'
import { DrawingFiles } from './drawingFile.ts'
import { HttpClient } from './httpClient.ts'
import { allOperations, type OperationName, type Operations } from './catalogue.ts'
import type { Request } from './request.ts'

/** What the `Authorization` header says. */
export const getAuthorization = (token = getToken()): string | undefined => token && `Bearer ${token}`

/**
 * Only the gateway is required. Left out, the token comes from the signed-in user and the cipher
 * from createMessageCipher.
 */
export interface ApiOptions {
  gateway: string
  token?(): string | undefined
  /** Of batches and notices; without a seed they stay plain text. */
  cipher?: MessageCipher
  decryptFile?(body: string): string[] | Promise<string[]>
  fetch?: typeof fetch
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
      // Given as a function, so the token is read when the client asks and a later sign-in counts.
      // If the token is undefined, the default parameter of getAuthorization steps in and takes
      // the signed-in user's.
      authorization: () => getAuthorization(token()),
    })
    this.files = new DrawingFiles({ http: this.http, decryptFile: given.decryptFile })
    this.cipher = given.cipher ?? createMessageCipher()
    // A method of the class goes before the table's row of the same name.
    const methods = this as unknown as Record<string, (...input: any[]) => Promise<unknown>>
    for (const name of Object.keys(allOperations) as OperationName[]) {
      const row = allOperations[name] as (...input: any[]) => Request
      // The inner function is async, so an error thrown while the row builds its request becomes a
      // rejected promise and not an exception at the caller.
      methods[name] = (...input) => this.callApi(name, async (values) => this.send(row(...values)), input)
    }
    // Assigned after the plain rows, so a composed operation replaces a row of the same name. It
    // receives this client and can call the other operations on it.
    for (const name of Object.keys(composed) as (keyof Composed)[]) {
      const work = composed[name] as (api: unknown, ...input: any[]) => Promise<unknown>
      methods[name] = (...input) => this.callApi(name, (values) => work(this, ...values), input)
    }
  }

  get gateway(): string {
    return this.http.gateway
  }

  /**
   * Every method made from the tables passes through here, with its name and its arguments as one
   * array.
   */
  callApi<I, R>(_name: string, operation: (input: I) => Promise<R>, input: I): Promise<R> {
    return operation(input)
  }

  private async send({ method, path, body, settings, read, enciphered }: Request): Promise<unknown> {
    // The cipher takes text, so the body is made JSON first; a plain body goes on as it is.
    const text = enciphered ? await this.cipher.encryptMessage(JSON.stringify(body)) : body
    // The headers come after the spread of the settings, which would otherwise replace the merged
    // ones. Headers from the settings win over the Content-Type set here.
    const { data } = await this.http.request<any>(method, path, text, {
      ...settings,
      headers: { ...(enciphered ? { 'Content-Type': 'application/json' } : {}), ...settings?.headers },
    })
    return read ? read(data) : data
  }

  destory(): void {}
}

/** The operations of one server, each under its own name. */
export type RestfulApiService = RestClient & Operations & Composed
/**
 * The methods are attached at run time, where the compiler can't see them; the cast gives the
 * constructor its full type.
 */
export const RestfulApiService = RestClient as new (options: string | ApiOptions) => RestfulApiService

/**
 * The page's origin serves as gateway only if it begins with http. A page opened from a file may
 * report the text null, and outside a browser there is no location; both give an empty gateway.
 */
const settings: { options: ApiOptions } = {
  options: { gateway: globalThis.location?.origin?.startsWith('http') ? globalThis.location.origin : '' },
}

/** Said once by the page, before the first request. */
export function configureApi(options: Partial<ApiOptions>): void {
  // A shared service that exists already keeps the options it was built with, whereas
  // ApiService.gateway reads the new ones at once.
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

  /**
   * Makes the service on first use and then returns the same one. With force, or a type other than
   * the recorded one, the old service is told to end and a new one is built from the current
   * settings.
   */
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

/** The services behind the gateway, by the first part of their paths. */
export const ApiModule = {
  ProjectManager: 'project-management',
  AuthHub: 'authHub',
  DrawingHub: 'drawingHub',
  PayHub: 'payHub',
  UploadHub: 'uploadHub',
  FileManager: 'fileManagerHub',
  ContentHub: 'contentHub',
  TaskApi: 'task-api',
} as const
export type ApiModule = (typeof ApiModule)[keyof typeof ApiModule]

/**
 * The path comes without a leading slash: the module authHub and the path v1.0/a give the gateway
 * followed by /api/authHub/v1.0/a.
 */
export const buildApiUrl = (module: ApiModule, path: string): string => `${ApiService.gateway}/api/${module}/${path}`

/** Files may lie on the server or elsewhere. */
export const formatApiUrl = (address: string): string => ApiService.instance.http.url(address)

export const getApiServiceGateway = (): string => ApiService.gateway

/** When the server last answered, in milliseconds since 1970. */
export const getLastResponseTimestamp = (): number => ApiService.instance.http.lastResponse
