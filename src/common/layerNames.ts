import { $intl } from './program/messages.ts'
import { shownName } from './storedNames.ts'

/** Where the words of the program's own layers are translated, by what their names begin with. */
const words: Readonly<Record<string, string>> = {
  结构: 'name.',
  VWT: 'wsd.word.',
  TEXT: 'wsd.word.',
  PIPE: 'hvac.word.',
  DUCT: 'hvac.word.',
  TRAY: 'electrical.tray.system.',
  WIRE: 'name.',
  DIM: 'name.',
}

/** "VWT-给水-管线" is "VWT-Cold water-Pipes". Names that users gave stay as they are. */
export function shownLayerName(name: string): string {
  const [kind] = name.split(/[-_]/, 1)
  if (kind === name || !Object.hasOwn(words, kind)) return name
  return name.replace(/[^-_]+/g, (word) => $intl.messages[words[kind] + word] || shownName(word))
}
