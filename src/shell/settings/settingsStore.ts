import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { createMessageCipher, type MessageCipher } from '#common/cipher.ts'
import { EventManager } from '#common/events.ts'
import type { Settings } from '../protocol.ts'

export const defaultSettings: Readonly<Settings> = {
  language: '',
  isOnline: true,
  host: 'unknown',
  officialHost: 'unknown',
}

/** The settings of the desktop program, in a file that outlives it. */
export class SettingsStore {
  readonly changed = new EventManager()
  private saving: Promise<void> = Promise.resolve()

  private constructor(
    private readonly file: string,
    private readonly cipher: MessageCipher,
    private current: Settings,
  ) {}

  /** What can't be read is cleared, and the defaults apply. */
  static async open(file: string, key?: string): Promise<SettingsStore> {
    const cipher = createMessageCipher(key)
    const store = new SettingsStore(file, cipher, { ...defaultSettings })
    try {
      const stored = JSON.parse(await cipher.decryptMessage(await readFile(file, 'utf8')))
      for (const [name, fallback] of Object.entries(defaultSettings))
        if (typeof stored[name] === typeof fallback) Object.assign(store.current, { [name]: stored[name] })
    } catch {
      await rm(file, { force: true })
    }
    return store
  }

  get values(): Settings {
    return this.current
  }

  /** Completes when the file has it. */
  set(values: Partial<Settings>): Promise<void> {
    const isNew = Object.entries(values).some(([name, value]) => this.current[name as keyof Settings] !== value)
    if (!isNew) return this.saving
    this.current = { ...this.current, ...values }
    this.changed.dispatch()
    this.saving = this.saving.then(() => this.write()).catch((error) => console.error(error))
    return this.saving
  }

  /** Beside the file first, so that a crash leaves the old one. */
  private async write(): Promise<void> {
    await mkdir(dirname(this.file), { recursive: true })
    const next = `${this.file}.new`
    await writeFile(next, await this.cipher.encryptMessage(JSON.stringify(this.current)), { mode: 0o600 })
    await rename(next, this.file)
  }
}
