import { EventManager } from './events.ts'
import { stripUndefined, toJSON } from './objects.ts'
import { localTexts, sessionTexts, type TextStorage } from './page/storage.ts'

export const UserType = { normal: 'normal', anonymous: 'anonymous' } as const
export type UserType = keyof typeof UserType

/** The user's role in the organisation. */
export const UserIdentify = { none: 'none', member: 'member', admin: 'admin' } as const
export type UserIdentify = keyof typeof UserIdentify

export const USER_LOCAL_STORAGE_KEY = 'velmora-user'
/** The session token lives in the session storage alone and in no record. */
export const TOKEN_STORAGE_KEY = 'drawing-center-token'

/** What is stored of a user. */
export interface UserData {
  id?: string
  type?: UserType
  identify?: UserIdentify
  account?: string
  username?: string
  displayName?: string
  features?: string[]
  /** The name of the organisation. */
  organization?: string
  organizationId?: string
  organizationFeatures?: string[]
  companyCreator?: boolean
  allowUserNoneDept?: boolean
  allowCollabProject?: boolean
  isNeedResetPassword?: boolean
  velmoraIntroShowed?: Record<string, unknown>
}

const storedFields: Record<keyof UserData, true> = {
  id: true,
  type: true,
  identify: true,
  account: true,
  username: true,
  displayName: true,
  features: true,
  organization: true,
  organizationId: true,
  organizationFeatures: true,
  companyCreator: true,
  allowUserNoneDept: true,
  allowCollabProject: true,
  isNeedResetPassword: true,
  velmoraIntroShowed: true,
}

export interface Organization {
  name?: string
  id?: string
  features: readonly string[]
}

/** The signed-in user. The record outlives the page and is shared by all pages of the server. */
export class DbUser {
  private static shared?: DbUser

  static getInstance(): DbUser {
    DbUser.shared ??= new DbUser()
    return DbUser.shared
  }

  static get instance(): DbUser {
    return DbUser.getInstance()
  }

  static writeData(data: UserData, reload = true): void {
    DbUser.instance.writeData(data, reload)
  }

  static removeData(): void {
    DbUser.instance.removeData()
  }

  readonly events = { authorizationChanged: new EventManager('authorizationChanged') }
  /** The stored text that the fields were read from. */
  private cache = ''
  private stored: UserData = {}
  /** Given for this page alone; they go before the stored ones. */
  private temp: Pick<UserData, 'id' | 'account'> = {}

  constructor(
    private readonly storage: TextStorage = localTexts,
    private readonly session: TextStorage = sessionTexts,
  ) {
    this.refresh()
  }

  get token(): string {
    return this.session.getItem(TOKEN_STORAGE_KEY) ?? ''
  }

  get id(): string {
    return this.temp.id ?? this.stored.id ?? ''
  }

  get account(): string {
    return this.temp.account ?? this.stored.account ?? ''
  }

  get displayName(): string {
    return this.stored.displayName ?? this.account
  }

  get type(): UserType {
    return this.stored.type ?? UserType.normal
  }

  get isAnonymous(): boolean {
    return this.type === UserType.anonymous
  }

  get identify(): UserIdentify {
    return this.stored.identify ?? UserIdentify.none
  }

  get features(): readonly string[] {
    return this.stored.features ?? []
  }

  get companyCreator(): boolean {
    return this.stored.companyCreator ?? false
  }

  get allowUserNoneDept(): boolean {
    return this.stored.allowUserNoneDept ?? false
  }

  get allowCollabProject(): boolean {
    return this.stored.allowCollabProject ?? false
  }

  get isNeedResetPassword(): boolean {
    return this.stored.isNeedResetPassword ?? false
  }

  get velmoraIntroShowed(): Readonly<Record<string, unknown>> {
    return this.stored.velmoraIntroShowed ?? {}
  }

  get organization(): Organization | undefined {
    const { organization: name, organizationId: id, organizationFeatures: features = [] } = this.stored
    return name || id ? { name, id, features } : undefined
  }

  get organizationId(): string | undefined {
    return this.organization?.id
  }

  get organizationFeatures(): readonly string[] {
    return this.organization?.features ?? []
  }

  isLogin(): boolean {
    return Boolean(this.token && (this.id || this.account))
  }

  setToken(token: string): void {
    if (token) this.session.setItem(TOKEN_STORAGE_KEY, token)
    else this.session.removeItem(TOKEN_STORAGE_KEY)
    this.events.authorizationChanged.dispatch()
  }

  setId(id: string): void {
    this.temp.id = id
    this.events.authorizationChanged.dispatch()
  }

  setAccount(account: string): void {
    this.temp.account = account
    this.events.authorizationChanged.dispatch()
  }

  private readStored(): UserData {
    const stored = toJSON<UserData | null>(this.storage.getItem(USER_LOCAL_STORAGE_KEY), null)
    return stored && typeof stored === 'object' ? stored : {}
  }

  /** Reads the stored record anew, which another page may have changed. */
  refresh(): void {
    this.cache = this.storage.getItem(USER_LOCAL_STORAGE_KEY) ?? ''
    this.stored = this.readStored()
  }

  /** Replaces fields of the stored record, and removes those without a value. Other fields are not taken. */
  writeData(data: UserData, reload = true): void {
    const fields = Object.entries(data).filter(([name]) => Object.hasOwn(storedFields, name))
    if (!fields.length) return
    const record = stripUndefined({ ...this.readStored(), ...Object.fromEntries(fields) })
    this.storage.setItem(USER_LOCAL_STORAGE_KEY, JSON.stringify(record))
    if (!reload) return
    this.temp = {}
    this.refresh()
    this.events.authorizationChanged.dispatch()
  }

  /** Forgets the user and ends the session of this page. */
  removeData(): void {
    this.storage.removeItem(USER_LOCAL_STORAGE_KEY)
    this.temp = {}
    this.refresh()
    this.setToken('')
  }

  /** The record as it would be stored. */
  toJSON(): UserData {
    const record = this.readStored()
    if (!this.cache) return record
    const { id, type, identify, account, features, organization, organizationFeatures } = this
    const live: UserData = {
      id,
      type,
      identify,
      account,
      username: account,
      features: [...features],
      organization: organization?.name,
      organizationId: organization?.id,
      organizationFeatures: [...organizationFeatures],
    }
    return { ...record, ...stripUndefined(live) }
  }
}

/** The session token of the signed-in user, or nothing. */
export const getToken = (): string | undefined => DbUser.instance.token || undefined
