import {
  codesOf,
  formatKey,
  type HotKeyEntry,
  type HotKeyPatch,
  type HotKeySetting,
} from '#commands/input/hotKeySetting.ts'

/** The short names while they are being edited: one copy for each entry that was touched. */
export type Edits = readonly HotKeyPatch[]

type Entry = Pick<HotKeyEntry, 'defaultKeyFullName' | 'defaultKey' | 'updatedKey'>

/** The keys of an entry as they are shown. */
export const editedKeys = (edits: Edits, entry: Entry): string[] =>
  edits.find(({ defaultKeyFullName }) => defaultKeyFullName === entry.defaultKeyFullName)?.updatedKey ??
  codesOf(entry as HotKeyEntry)

const withKeys = (edits: Edits, entry: Entry, updatedKey: string[]): Edits => {
  const { defaultKeyFullName } = entry
  const others = edits.filter((edit) => edit.defaultKeyFullName !== defaultKeyFullName)
  return [...others, { defaultKeyFullName, updatedKey, disabled: false }]
}

/** Anything but letters and digits changes nothing. */
export function setHotKey(edits: Edits, entry: Entry, index: number, typed: string): Edits {
  const key = typed === '' ? '' : formatKey(typed)
  return key === undefined ? edits : withKeys(edits, entry, editedKeys(edits, entry).with(index, key))
}

export const addKey = (edits: Edits, entry: Entry): Edits => withKeys(edits, entry, [...editedKeys(edits, entry), ''])

export const removeKey = (edits: Edits, entry: Entry, index: number): Edits =>
  withKeys(edits, entry, editedKeys(edits, entry).toSpliced(index, 1))

/** Without the fields that were left empty. */
const finished = (edits: Edits): HotKeyPatch[] =>
  edits.map((edit) => ({ ...edit, updatedKey: edit.updatedKey?.filter(Boolean) }))

/** The first entry that has to give way, and the one that has its name; nothing is changed then. */
export function applyEdits(
  hotKeys: Pick<HotKeySetting, 'hotKeyIsRegistered' | 'applyPatches'>,
  edits: Edits,
): { edited: string; other: HotKeyEntry } | undefined {
  const patches = finished(edits)
  for (const { defaultKeyFullName } of patches) {
    const other = hotKeys.hotKeyIsRegistered(defaultKeyFullName, patches)
    if (other) return { edited: defaultKeyFullName, other }
  }
  hotKeys.applyPatches(patches)
  return undefined
}

export interface Category<E> {
  /** The discipline, or "other". */
  key: string
  entries: E[]
}

/** The entries in the order of the left bar; then the other commands, and last what starts none. */
export function sortHotKey<E extends Pick<HotKeyEntry, 'commandName' | 'defaultKey'>>(
  hotKeys: readonly E[],
  tools: readonly { module: string; cmd: string }[],
): Category<E>[] {
  const left = new Set(hotKeys.filter(({ commandName, defaultKey }) => !commandName || defaultKey[0] !== 'CPC'))
  const categories = new Map<string, E[]>()
  const take = (key: string, entries: E[]) => {
    if (entries.length) categories.set(key, [...(categories.get(key) ?? []), ...entries])
    for (const entry of entries) left.delete(entry)
  }
  for (const { module, cmd } of tools)
    if (cmd)
      take(
        module,
        [...left].filter(({ commandName }) => commandName === cmd),
      )
  take(
    'other',
    [...left].filter(({ commandName }) => commandName),
  )
  take('other', [...left])
  return [...categories].map(([key, entries]) => ({ key, entries }))
}
