import type { HotKeyService } from '#editor/ports.ts'

export interface HotKeyEntry {
  /** Short names, in capitals. */
  defaultKey: string[]
  /** What the entry is known by. */
  defaultKeyFullName: string
  displayName: string
  commandName: string
  handle(): void
}

const formatKey = (code: string): string | undefined => {
  const key = code.toUpperCase()
  return /^[A-Z0-9]+$/.test(key) ? key : undefined
}

/** The names by which commands are typed. */
export class HotKeySetting implements HotKeyService {
  readonly list: HotKeyEntry[] = []
  canProcessKeyInput = true
  /** What Enter would start. */
  currentHotkey?: HotKeyEntry

  register(record: Record<string, unknown>): void {
    const entry = record as unknown as HotKeyEntry
    const defaultKeyFullName = formatKey(entry.defaultKeyFullName)
    if (!defaultKeyFullName) return
    const defaultKey = [entry.defaultKey].flat().flatMap((code) => formatKey(code) ?? [])
    const formatted = { ...entry, defaultKey, defaultKeyFullName }
    const at = this.list.findIndex((other) => other.defaultKeyFullName === defaultKeyFullName)
    if (at < 0) this.list.push(formatted)
    else this.list[at] = formatted
  }

  removeRegisteredCommands(): void {
    const own = this.list.filter((entry) => !entry.commandName)
    this.list.splice(0, this.list.length, ...own)
  }

  /** By short name, else by full name or as it is called in the user's language. */
  find(text: string): HotKeyEntry | undefined {
    const typed = text.trim().toUpperCase()
    if (!typed) return undefined
    return (
      this.list.find((entry) => entry.defaultKey.includes(typed)) ??
      this.list.find((entry) => entry.defaultKeyFullName === typed || entry.displayName.toUpperCase() === typed)
    )
  }
}
