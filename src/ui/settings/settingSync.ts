import type { UserSetting } from '#common/protocol/settings.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'

/** The settings of a user, by kind, as the server keeps them for each discipline. */
export type Settings = Record<string, unknown>

interface LogEntry {
  type: string
  changes: unknown
  timestamp: string
  /** Why the server doesn't have it yet. */
  error: string | null
  /** Several people may use one browser. */
  userId?: string
}

export interface SyncHost {
  readonly userId: string
  readonly module: string
  read(): Settings
  /** Only what is named changes. */
  take(settings: Settings): void
  fetch(): Promise<{ userSetting?: UserSetting[] }>
  send(module: string, settingInfo: string): Promise<unknown>
}

const LOG_KEY = 'SETTING_SYNC_LOG_KEY'
const LOG_DAYS = 30
const LOG_SIZE = 100
const NOT_SENT = 'not sent yet'
const SEND_AFTER = 1000

const isSettings = (value: unknown): value is Settings =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

export function cleanupOldLogs(logs: LogEntry[], now = Date.now()): void {
  const oldest = now - LOG_DAYS * 24 * 60 * 60 * 1000
  const kept = logs.filter(({ timestamp }) => !(Date.parse(timestamp) < oldest)).slice(-LOG_SIZE)
  logs.splice(0, logs.length, ...kept)
}

/** What the records say for a discipline; older ones are kept by kind. Those that can't be read are passed over. */
export function settingsIn(records: readonly UserSetting[], module: string): Settings {
  const parsed = records.map(({ type, settingInfo }) => ({ type: String(type), value: parse(settingInfo) }))
  const own = parsed.find(({ type, value }) => type === module && isSettings(value))
  if (own) return own.value as Settings
  const byKind = parsed.filter(({ type, value }) => type !== module && value !== null && value !== undefined)
  return Object.fromEntries(byKind.map(({ type, value }) => [type, value]))
}

/**
 * Keeps the settings of a user the same here and on the server. Each change is in the log from the moment it is made;
 * what the log has as not sent goes before what the server says.
 */
export class SettingSync {
  /** JSON texts by kind, to see what has changed. */
  private known: Record<string, string>
  private readonly unsent: Set<string>
  private timer?: ReturnType<typeof setTimeout>
  private sending = Promise.resolve()
  private isTaking = false

  constructor(
    private readonly host: SyncHost,
    private readonly storage: TextStorage = localTexts,
  ) {
    this.known = this.texts()
    this.unsent = this.unsentInLog()
  }

  private texts(): Record<string, string> {
    return Object.fromEntries(Object.entries(this.host.read()).map(([type, value]) => [type, JSON.stringify(value)]))
  }

  private readLog(): LogEntry[] {
    const logs = readLocal<unknown>(LOG_KEY, [], this.storage)
    return Array.isArray(logs) ? logs.filter(isSettings).map((entry) => entry as unknown as LogEntry) : []
  }

  private unsentInLog(): Set<string> {
    const last = new Map<string, LogEntry>()
    for (const entry of this.readLog()) if (entry.userId === this.host.userId) last.set(entry.type, entry)
    return new Set([...last.values()].flatMap(({ type, error }) => (error === null ? [] : type)))
  }

  logSettingChange(type: string, changes: unknown, error: string | null = null): void {
    try {
      const logs = this.readLog()
      const timestamp = new Date().toISOString()
      logs.push({ type, changes, timestamp, error, userId: this.host.userId })
      cleanupOldLogs(logs)
      writeLocal(LOG_KEY, logs, this.storage)
    } catch (failure) {
      console.error(failure)
      this.storage.removeItem(LOG_KEY)
    }
  }

  private async fetchSettings(): Promise<Settings> {
    const { userSetting } = await this.host.fetch()
    return Array.isArray(userSetting) ? settingsIn(userSetting, this.host.module) : {}
  }

  /** Takes over what the account has elsewhere; what it hasn't got from here follows by itself. */
  async start(): Promise<void> {
    const there = await this.fetchSettings()
    const news = Object.entries(there).filter(([type]) => !this.unsent.has(type))
    this.isTaking = true
    try {
      if (news.length) this.host.take(Object.fromEntries(news))
    } finally {
      this.isTaking = false
      this.known = this.texts()
    }
    if (this.unsent.size) void this.send()
  }

  /** Something may have changed. */
  note(): void {
    if (this.isTaking) return
    const settings = this.host.read()
    const texts = this.texts()
    const changed = Object.keys(texts).filter((type) => texts[type] !== this.known[type])
    this.known = texts
    for (const type of changed) {
      if (!this.unsent.has(type)) this.logSettingChange(type, settings[type], NOT_SENT)
      this.unsent.add(type)
    }
    if (!changed.length) return
    clearTimeout(this.timer)
    this.timer = setTimeout(() => void this.send(), SEND_AFTER)
  }

  /** One after the other, so that the last change is the one that stays. */
  send(): Promise<void> {
    clearTimeout(this.timer)
    this.sending = this.sending.then(() => this.sendNow())
    return this.sending
  }

  private async sendNow(): Promise<void> {
    const types = [...this.unsent]
    if (!types.length) return
    const settings = this.host.read()
    this.unsent.clear()
    try {
      // Another window may have changed the other kinds.
      const record = { ...settings, ...(await this.fetchSettings()) }
      for (const type of types) record[type] = settings[type]
      await this.host.send(this.host.module, JSON.stringify(record))
      // What has changed meanwhile is still to be sent.
      for (const type of types) if (!this.unsent.has(type)) this.logSettingChange(type, settings[type])
    } catch (error) {
      for (const type of types) {
        this.unsent.add(type)
        this.logSettingChange(type, settings[type], String((error as Error)?.message ?? error))
      }
    }
  }
}
