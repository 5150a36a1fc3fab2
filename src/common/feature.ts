/** A feature is a value: the `feature.ts` of its folder exports what it adds, and importing it changes nothing. */

import { type BarItem, type Tool, toolItem } from './program/bars.ts'
import { CommandTable } from './program/commandTable.ts'

export interface Texts {
  en: string
  cn: string
  tw: string
  ru: string
}

/**
 * What features are given, by name: the application, an editor and its services. The layer that makes it says what it
 * is, in a `declare module '#common/feature.ts'`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled from above
export interface FeatureHosts {}

/**
 * What features hang on an editor, such as a widget over its canvas. Each feature adds the type of its own, and every
 * editor then has an optional member of that name.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by the features
export interface EditorParts {}

/** The inputs of dialogs and panels by key. A key that a feature adds here can't be opened with anything else. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by the features
export interface PanelInputs {}

export type Host<K extends string> = K extends keyof FeatureHosts ? FeatureHosts[K] : any

/** The inputs that belong to a key; any record for keys that nobody has declared. */
export type InputsOf<K extends string> = K extends keyof PanelInputs ? PanelInputs[K] : Record<string, any>

/** The class of a stored object as the class registry takes it. */
export interface ObjectClass {
  readonly typeName: string
  /** Key under which a drawing record lists the records of this type. */
  readonly drawingAttributeName?: string
  new (attrs: any, drawing: any, ...more: any[]): object
}

export interface HotKeyRecord {
  /** What the user types. */
  key: string | string[]
  intlId?: string
  keyIntlId?: string
  keyFullName?: string
  defaultProps?: Record<string, unknown>
}

export interface CommandSpec {
  type?: string
  /** Attributes of every run, `subType` among them. */
  defaultProps?: Record<string, unknown>
  hotkey?: HotKeyRecord | HotKeyRecord[]
  /** Types of entities on which a double click starts the command. */
  edits?: string[]
}

export type CommandClass = new (...args: any[]) => object

/** A command whose code comes when it first runs, or when the page has nothing else to do. */
export interface LazyCommand {
  readonly loaded?: CommandClass
  load(): Promise<CommandClass>
}

export interface CommandEntry {
  /** The key by which commands, menus and plug-ins find each other. */
  name: string
  /** Short names at the command line, each used once in the program. */
  keys?: string[]
  cmd: CommandClass | LazyCommand
  /** What it fetches only in the midst of its work. The page does so before there may be no connection. */
  later?(): Promise<unknown>
  spec?: CommandSpec
  /** Also allowed while a drawing is open for reading. */
  read?: boolean
  /** Asked for every drawing once it is there; without it the command is offered in all. */
  offered?(editor: Host<'editor'>): boolean
  /** Started by the program alone, so that it has no place in the bars. */
  internal?: boolean
  /** Follows from the folder; the page fills it in. */
  discipline?: string
}

/** `cmd: lazyCmd(() => import('./offsetCmd.ts'))`, where the file exports the command as its default. */
export function lazyCmd(load: () => Promise<{ default: CommandClass }>): LazyCommand {
  let loaded: CommandClass | undefined
  return {
    get loaded() {
      return loaded
    },
    async load() {
      loaded ??= (await load()).default
      return loaded
    },
  }
}

export type Loader = () => Promise<{ default: unknown }>

export interface Feature {
  /** Where it stands below `src/`; the page fills it in. */
  folder?: string
  commands?: CommandEntry[]
  classes?: ObjectClass[]
  /** Settings objects and plug-in objects, which travel under the type of the class that they extend. */
  customClasses?: ObjectClass[]
  /** What the build makes of `customClasses`, so that a drawing without such objects needs none of their code. */
  laterClasses?: () => Promise<ObjectClass[]>
  messages?: Record<string, Texts>
  /** Panels and dialogs by key, loaded when they are first shown. */
  panels?: Record<string, Loader>
  /** Pages by the `key` of the page address. */
  pages?: Record<string, Loader>
  /** Where the commands stand in the bars. */
  tools?: Tool[]
  /** One path each in a square of 24, drawn as a line in the colour of the text. An icon is named after its command. */
  icons?: Record<string, string>
  /** Commands that a right click on an object offers: by its type, or by a name that `kindOf` gives it. */
  contextMenu?: Record<string, readonly string[]>
  /** What an object is besides its type, such as a line that is an axis. */
  kindOf?: (entity: Host<'entity'>) => string | undefined
  /** What buttons do that start no command. */
  actions?: Record<string, (editor: Host<'editor'>) => void>
  /** What stands in a bar without being a button. */
  barComponents?: Record<string, Loader>
  /** First values of the editor's settings, by group. */
  settings?: Record<string, unknown>
  lineTypes?: {
    name: string
    patternLength: number
    /** Dashes, gaps and texts, as `ShapeItem` of the drawing database has them. */
    shapeItems: any[]
  }[]
  /** Smaller numbers come first; features without one keep the order of their folders. */
  order?: number
  /** Once, when the application starts. */
  init?: (app: Host<'app'>) => void
  /** Before a drawing is shown in an editor. */
  premount?: (editor: Host<'editor'>) => void | Promise<void>
  /** Once an editor shows its drawing. Returns what ends it. */
  mount?: (editor: Host<'editor'>) => void | (() => void)
}

export const feature = (value: Feature): Feature => value

/** The features of a set of files, each with its folder, in the order of these. */
export function placeFeatures(modules: Readonly<Record<string, { default: Feature }>>): Feature[] {
  const folderOf = (path: string) => path.replace(/^(\.*\/)*(src\/)?/, '').replace(/\/[^/]*$/, '')
  return Object.keys(modules)
    .sort()
    .map((path) => ({ ...modules[path].default, folder: folderOf(path) }))
}

/** The discipline to which a folder belongs: "plugins/arch/walls" to "arch", whatever all of them use to "general". */
export function disciplineOf(folder = ''): string {
  const [top, discipline = 'shared'] = folder.split('/')
  return top === 'plugins' && discipline !== 'shared' ? discipline : 'general'
}

export interface Registries {
  commands: CommandTable
  classes: readonly ObjectClass[]
  customClasses: readonly ObjectClass[]
  messages: Readonly<Record<string, Texts>>
  panels: ReadonlyMap<string, Loader>
  pages: ReadonlyMap<string, Loader>
  tools: readonly Tool<BarItem>[]
  icons: ReadonlyMap<string, string>
  /** Commands by the name of an object's kind. */
  contextMenu: ReadonlyMap<string, readonly string[]>
  kindsOf(entity: Host<'entity'>): string[]
  actions: ReadonlyMap<string, (editor: Host<'editor'>) => void>
  barComponents: ReadonlyMap<string, Loader>
  settings: Readonly<Record<string, unknown>>
  lineTypes: ReadonlyMap<string, NonNullable<Feature['lineTypes']>[number]>
  /** All features in their order, for `init`, `premount` and `mount`. */
  features: readonly Feature[]
}

/** Several features may offer something for one kind. */
function offersOf(features: readonly Feature[]): Map<string, string[]> {
  const offers = new Map<string, string[]>()
  for (const { contextMenu = {} } of features)
    for (const [kind, commands] of Object.entries(contextMenu))
      offers.set(kind, [...(offers.get(kind) ?? []), ...commands])
  return offers
}

/** Short names and full ones, as they are typed. */
function typedNames({ keys = [], spec }: CommandEntry): string[] {
  const records = [spec?.hotkey ?? []].flat()
  const names = [...keys, ...records.flatMap(({ key, keyFullName }) => [key, keyFullName ?? []].flat())]
  return [...new Set(names.map((name) => name.toUpperCase()))].filter(Boolean)
}

/** A command is typed by its short names, and by its English name written as one word. */
function withHotKey(entry: CommandEntry, messages: Readonly<Record<string, Texts>>): CommandEntry {
  if (!entry.keys?.length || entry.spec?.hotkey) return entry
  const intlId = `cmd.${entry.name}`
  const keyFullName = (messages[intlId]?.en ?? entry.name).replace(/[^a-z0-9]/gi, '')
  return { ...entry, spec: { ...entry.spec, hotkey: { key: entry.keys, intlId, keyFullName } } }
}

/**
 * Gathers what features add. Of two that take the same name the first one stays; `report` is told of the other, and a
 * test sees to it that there is none.
 */
export function createRegistries(features: Iterable<Feature>, report?: (clash: string) => void): Registries {
  const ordered = [...features].sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
  const taken = new Map<string, Map<string, string>>()
  /** Whether the name was free. */
  const take = (kind: string, name: string, { folder = 'somebody' }: Feature): boolean => {
    let owners = taken.get(kind)
    if (!owners) taken.set(kind, (owners = new Map()))
    const owner = owners.get(name)
    if (owner === undefined) owners.set(name, folder)
    else report?.(`The ${kind} "${name}" is added by ${owner} and by ${folder}`)
    return owner === undefined
  }
  const gather = <V>(kind: string, listOf: (f: Feature) => Iterable<readonly [string, V]>): Map<string, V> => {
    const map = new Map<string, V>()
    for (const f of ordered) for (const [key, value] of listOf(f)) if (take(kind, key, f)) map.set(key, value)
    return map
  }
  const records = <V>(kind: string, of: (f: Feature) => Record<string, V> | undefined) =>
    gather(kind, (f) => Object.entries(of(f) ?? {}))

  const messages = Object.fromEntries(records('message', (f) => f.messages))
  const commands: CommandEntry[] = []
  for (const f of ordered) {
    const discipline = disciplineOf(f.folder)
    for (const given of f.commands ?? []) {
      if (!take('command', given.name, f)) continue
      const entry = { ...withHotKey(given, messages), discipline }
      // Finding clashes is all that this is for.
      if (report) for (const name of typedNames(entry)) take('short name', name, f)
      commands.push(entry)
    }
  }
  return {
    commands: new CommandTable(commands),
    classes: ordered.flatMap((f) => (f.classes ?? []).filter(({ typeName }) => take('class', typeName, f))),
    customClasses: ordered.flatMap((f) => f.customClasses ?? []),
    messages,
    panels: records('panel', (f) => f.panels),
    pages: records('page', (f) => f.pages),
    tools: ordered
      .flatMap((f) => (f.tools ?? []).map((tool) => ({ ...tool, item: toolItem(tool.item) })))
      .sort((a, b) => (a.order ?? Infinity) - (b.order ?? Infinity) || 0),
    icons: records('icon', (f) => f.icons),
    contextMenu: offersOf(ordered),
    kindsOf: (entity) => ordered.flatMap((f) => f.kindOf?.(entity) ?? []),
    actions: records('action', (f) => f.actions),
    barComponents: records('bar component', (f) => f.barComponents),
    settings: Object.fromEntries(records('setting', (f) => f.settings)),
    lineTypes: gather('line type', (f) => (f.lineTypes ?? []).map((lineType) => [lineType.name, lineType] as const)),
    features: ordered,
  }
}
