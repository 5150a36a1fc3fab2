import { EventManager } from '#common/events.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'
import { plainSigns } from '#common/page/typing.ts'
import type { HotKeyService } from '#editor/ports.ts'

export interface HotKeyEntry {
  /** Short names, in capitals. */
  defaultKey: string[]
  /** What the entry is known by. */
  defaultKeyFullName: string
  /** The user's own short names, in place of the others. */
  updatedKey?: string[]
  disabled?: boolean
  displayName: string
  commandName: string
  handle(): void
}

/** What a user has changed. */
export type HotKeyPatch = Pick<HotKeyEntry, 'defaultKeyFullName' | 'updatedKey' | 'disabled'>

type Conflicting = HotKeyEntry | undefined

/** Codes consist of letters and digits alone. */
export const formatKey = (code: unknown): string | undefined => {
  const key = typeof code === 'string' ? code.toUpperCase() : ''
  return /^[A-Z0-9]+$/.test(key) ? key : undefined
}
export const formatKeys = (codes: readonly unknown[]): string[] => codes.flatMap((code) => formatKey(code) ?? [])

/** The codes in force. */
export const codesOf = ({ updatedKey, defaultKey }: HotKeyEntry): string[] => updatedKey ?? defaultKey

const shares = (a: readonly string[], b: readonly string[]) => a.some((code) => b.includes(code))

/** The names by which commands are typed. */
export class HotKeySetting implements HotKeyService {
  readonly localStorageKey = 'HotKeyList'
  readonly list: HotKeyEntry[] = []
  canProcessKeyInput = true
  /** What Enter would start. */
  currentHotkey?: HotKeyEntry
  patches: HotKeyPatch[]
  /** Codes of commands used lately, the last one first. */
  historyCmdKeys: string[] = []
  readonly registerEvent = new EventManager()
  /** The list has changed, by a command or by the user. */
  readonly uploadEvent = new EventManager()
  /** Says what a text may stand for that is no name of a command. */
  complete?: (text: string) => HotKeyEntry | undefined
  /** Whether a text is the beginning of names that are offered: the list waits for the rest of it, or for a choice. */
  isBegun?: (text: string) => boolean
  private readonly refused = new Set<string>()
  /** What was chosen in the list for a text. */
  private chosen?: { typed: string; entry: HotKeyEntry }

  constructor(private readonly storage: TextStorage = localTexts) {
    this.patches = this.readPatches()
  }

  private readPatches(): HotKeyPatch[] {
    const stored = readLocal<unknown>(this.localStorageKey, [], this.storage)
    return Array.isArray(stored) ? stored.filter((patch) => typeof patch?.defaultKeyFullName === 'string') : []
  }

  // ----- entries -----

  register(record: Record<string, unknown>): void {
    const entry = record as unknown as HotKeyEntry
    const defaultKeyFullName = formatKey(entry.defaultKeyFullName)
    if (!defaultKeyFullName) return
    const defaultKey = formatKeys([entry.defaultKey].flat())
    // A code that the user has switched off stays off.
    const { updatedKey, disabled } =
      this.patches.find((patch) => patch.defaultKeyFullName === defaultKeyFullName) ?? entry
    const own = { updatedKey: updatedKey && formatKeys(updatedKey), disabled }
    const formatted = { ...entry, defaultKey, defaultKeyFullName, ...own }
    const at = this.list.findIndex((other) => other.defaultKeyFullName === defaultKeyFullName)
    if (at < 0) this.list.push(formatted)
    else this.list[at] = formatted
    this.registerEvent.dispatch()
    this.uploadEvent.dispatch()
  }

  /** Short names of commands that the present mode doesn't allow. */
  refuse(codes: readonly string[]): void {
    for (const code of formatKeys(codes)) this.refused.add(code)
  }
  isRefused(text: string): boolean {
    return this.refused.has(plainSigns(text).trim().toUpperCase()) && !this.find(text)
  }

  removeRegisteredCommands(): void {
    this.refused.clear()
    const own = this.list.filter((entry) => !entry.commandName)
    this.list.splice(0, this.list.length, ...own)
  }

  // ----- what the user changes -----

  applyPatches(patches: readonly HotKeyPatch[]): void {
    for (const { defaultKeyFullName, updatedKey, disabled } of patches) {
      const entry = this.list.find((one) => one.defaultKeyFullName === defaultKeyFullName)
      if (entry) Object.assign(entry, { disabled, updatedKey: updatedKey && formatKeys(updatedKey) })
    }
    const changed = this.list
      .filter((entry) => entry.updatedKey || entry.disabled)
      .map(({ defaultKeyFullName, updatedKey, disabled }) => ({ defaultKeyFullName, updatedKey, disabled }))
    // The commands of a discipline are there only while it is open.
    const known = new Set(this.list.map((entry) => entry.defaultKeyFullName))
    const absent = this.patches.filter((patch) => !known.has(patch.defaultKeyFullName))
    writeLocal(this.localStorageKey, [...changed, ...absent], this.storage)
    this.patches = this.readPatches()
    this.uploadEvent.dispatch()
  }

  /** The entry that stands in the way of the codes that a patch gives to another one. */
  hotKeyIsRegistered(defaultKeyFullName: string, patches: readonly HotKeyPatch[]): Conflicting {
    const patchOf = (name: string) => patches.find((patch) => patch.defaultKeyFullName === name)
    const codes = patchOf(defaultKeyFullName)?.updatedKey
    if (!codes?.length) return undefined
    return this.list.find((entry) => {
      if (entry.defaultKeyFullName === defaultKeyFullName) return new Set(codes).size < codes.length
      const patch = patchOf(entry.defaultKeyFullName)
      if (patch) return shares(codes, patch.updatedKey ?? [])
      if (entry.updatedKey) return shares(codes, entry.updatedKey)
      return shares(codes, [...entry.defaultKey, entry.defaultKeyFullName])
    })
  }

  /** The part of the settings that the server keeps for a user. */
  getQuickSetting() {
    const read = (key: string) => readLocal<unknown>(key, undefined, this.storage)
    return {
      patches: this.patches,
      number: {
        arch: read('archNumericHotKeyData'),
        machinery: read('machineryNumericHotKeyData'),
        enable: this.storage.getItem('isAgreeActivateHotKey') === 'true',
      },
    }
  }

  // ----- finding -----

  /** Full names of what the user has switched off. */
  get disableKeySet(): ReadonlySet<string> {
    return new Set(this.list.flatMap((entry) => (entry.disabled ? [entry.defaultKeyFullName] : [])))
  }

  /** What the user chose for the text, else the entry with this short name, full name or name in the user's language. */
  find(text: string): HotKeyEntry | undefined {
    const typed = plainSigns(text).trim().toUpperCase()
    if (!typed) return undefined
    if (this.chosen?.typed === typed) return this.chosen.entry
    const { disableKeySet } = this
    const active = this.list.filter((entry) => !disableKeySet.has(entry.defaultKeyFullName))
    return (
      active.find((entry) => codesOf(entry).includes(typed)) ??
      active.find((entry) => entry.defaultKeyFullName === typed || entry.displayName.toUpperCase() === typed) ??
      this.complete?.(typed)
    )
  }

  /** Enter will start this entry as long as the text stays as it is. */
  choose(text: string, entry?: HotKeyEntry): void {
    this.chosen = entry && { typed: plainSigns(text).trim().toUpperCase(), entry }
    this.currentHotkey = entry
  }
}
