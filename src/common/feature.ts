/** A feature is a value: the `feature.ts` of its folder exports what it adds, and importing it changes nothing. */

export interface Texts {
  en: string
  cn: string
  tw: string
  ru: string
}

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

export interface CommandEntry {
  /** The key by which commands, menus and plug-ins find each other. */
  name: string
  /** Short names at the command line, each used once in the program. */
  keys?: string[]
  cmd: new (...args: any[]) => object
  spec?: CommandSpec
  /** Also allowed while a drawing is open for reading. */
  read?: boolean
}

type Loader = () => Promise<{ default: unknown }>

export interface Feature {
  commands?: CommandEntry[]
  classes?: ObjectClass[]
  /** Settings objects and plug-in objects, which travel under the type of the class that they extend. */
  customClasses?: ObjectClass[]
  messages?: Record<string, Texts>
  /** Panels and dialogs by key, loaded when they are first shown. */
  panels?: Record<string, Loader>
  /** Pages by the `key` of the page address. */
  pages?: Record<string, Loader>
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
  init?: (app: any) => void
  /** Before a drawing is shown in an editor. */
  premount?: (editor: any) => void | Promise<void>
  /** Once an editor shows its drawing. Returns what ends it. */
  mount?: (editor: any) => void | (() => void)
}

export const feature = (value: Feature): Feature => value

export interface Registries {
  commands: ReadonlyMap<string, CommandEntry>
  /** Command names by short name in lower case. */
  aliases: ReadonlyMap<string, string>
  classes: readonly ObjectClass[]
  customClasses: readonly ObjectClass[]
  messages: Readonly<Record<string, Texts>>
  panels: ReadonlyMap<string, Loader>
  pages: ReadonlyMap<string, Loader>
  settings: Readonly<Record<string, unknown>>
  lineTypes: ReadonlyMap<string, NonNullable<Feature['lineTypes']>[number]>
  /** All features in their order, for `init`, `premount` and `mount`. */
  features: readonly Feature[]
}

/** Gathers what features add. Two that add the same name are a mistake of the program and fail at once. */
export function createRegistries(features: Iterable<Feature>): Registries {
  const ordered = [...features].sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
  const commands = new Map<string, CommandEntry>()
  const aliases = new Map<string, string>()
  const panels = new Map<string, Loader>()
  const pages = new Map<string, Loader>()
  const lineTypes = new Map<string, NonNullable<Feature['lineTypes']>[number]>()
  const messages: Record<string, Texts> = {}
  const settings: Record<string, unknown> = {}

  const put = <V>(kind: string, map: Map<string, V>, key: string, value: V) => {
    if (map.has(key)) throw new Error(`Two features add the ${kind} "${key}"`)
    map.set(key, value)
  }
  for (const f of ordered) {
    for (const entry of f.commands ?? []) {
      put('command', commands, entry.name, entry)
      for (const key of entry.keys ?? []) put('short name', aliases, key.toLowerCase(), entry.name)
    }
    for (const [key, loader] of Object.entries(f.panels ?? {})) put('panel', panels, key, loader)
    for (const [key, loader] of Object.entries(f.pages ?? {})) put('page', pages, key, loader)
    for (const lineType of f.lineTypes ?? []) put('line type', lineTypes, lineType.name, lineType)
    Object.assign(messages, f.messages)
    Object.assign(settings, f.settings)
  }
  return {
    commands,
    aliases,
    classes: ordered.flatMap((f) => f.classes ?? []),
    customClasses: ordered.flatMap((f) => f.customClasses ?? []),
    messages,
    panels,
    pages,
    settings,
    lineTypes,
    features: ordered,
  }
}
