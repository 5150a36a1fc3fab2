import { codesOf, type HotKeyEntry, type HotKeySetting } from './hotKeySetting.ts'

type Test = (entry: HotKeyEntry, typed: string) => boolean

const upper = (text: string) => text.toUpperCase()

/** From the best match to the weakest. */
const beginnings: readonly Test[] = [
  (entry, typed) => codesOf(entry).includes(typed),
  (entry, typed) => entry.defaultKeyFullName === typed || upper(entry.displayName) === typed,
  (entry, typed) => codesOf(entry).some((code) => code.startsWith(typed)),
  (entry, typed) => entry.defaultKeyFullName.startsWith(typed) || upper(entry.displayName).startsWith(typed),
  // "Window" is found in "Doors and windows".
  (entry, typed) => typed.length > 1 && upper(entry.displayName).includes(` ${typed}`),
]
const tests: readonly Test[] = [
  ...beginnings,
  // One letter is in every second name.
  (entry, typed) =>
    typed.length > 1 && (entry.defaultKeyFullName.includes(typed) || upper(entry.displayName).includes(typed)),
]

/** Whether the text is a code or a name from its first letter to its last. */
export const isNamedBy = (entry: HotKeyEntry, text: string): boolean =>
  beginnings.slice(0, 2).some((test) => test(entry, upper(text.trim())))

/** Whether the text is a code or a name, or begins one. */
export const isBegunBy = (entry: HotKeyEntry, text: string): boolean =>
  beginnings.some((test) => test(entry, upper(text.trim())))

/** The length of the shortest of its names that the text is a part of: the less is left to type, the likelier it is. */
const lengthOf = (entry: HotKeyEntry, typed: string): number => {
  const names = [...codesOf(entry), entry.defaultKeyFullName, upper(entry.displayName)]
  return Math.min(...names.filter((name) => name.includes(typed)).map((name) => name.length))
}

/** The entries that a typed text may mean. Disabled ones are never offered. */
export function search(list: readonly HotKeyEntry[], text: string): HotKeyEntry[] {
  const typed = upper(text.trim())
  if (!typed) return []
  const rankOf = (entry: HotKeyEntry) => (entry.disabled ? -1 : tests.findIndex((test) => test(entry, typed)))
  return list
    .map((entry) => ({ entry, rank: rankOf(entry), length: lengthOf(entry, typed) }))
    .filter(({ rank }) => rank >= 0)
    .sort((a, b) => a.rank - b.rank || a.length - b.length)
    .map(({ entry }) => entry)
}

const sameList = (a: readonly string[], b: readonly string[]) => a.length === b.length && a.every((x, i) => x === b[i])

/** Commands used lately come first where the text is exactly one of their codes. */
export function updateHotKeyList(
  { historyCmdKeys, list: registered }: Pick<HotKeySetting, 'historyCmdKeys' | 'list'>,
  list: readonly HotKeyEntry[],
  text: string,
): HotKeyEntry[] {
  if (!historyCmdKeys.length) return [...list]
  const typed = upper(text.trim())
  const recent = historyCmdKeys
    .flatMap((code) => registered.find(({ defaultKey }) => defaultKey.some((key) => upper(key) === upper(code))) ?? [])
    .filter((entry, i, all) => codesOf(entry).some((code) => upper(code) === typed) && all.indexOf(entry) === i)
    .filter((entry) => !entry.disabled)
  const rest = [...list]
  for (const entry of recent) {
    const find = (test: (other: HotKeyEntry) => boolean) => rest.findIndex(test)
    const at = [
      find((other) => upper(other.defaultKeyFullName) === upper(entry.defaultKeyFullName)),
      find((other) => sameList(other.defaultKey, entry.defaultKey)),
      find((other) => other.commandName === entry.commandName),
    ].find((index) => index >= 0)
    if (at !== undefined) rest.splice(at, 1)
  }
  return [...recent, ...rest]
}
