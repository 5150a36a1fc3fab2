import { EventManager } from '#common/events.ts'
import { asList } from '#common/objects.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { isWide } from './characters.ts'
import { FaceBook, type MeasuredLetter } from './faces.ts'
import {
  bigFamilies,
  builtInFamilies,
  DEFAULT_BIG_FONT_FAMILY_LIST,
  DEFAULT_FONT_FAMILY_LIST,
  formatFontFamilyName,
  getFontMappingByFontFamily,
  getTtfByFontFamily,
  shippedFile,
} from './families.ts'
import { type FontGlyph, isSHX, prepareFont, type TextFont } from './font.ts'
import { textNeeds } from './recordTexts.ts'

export type FontKind = 'person' | 'team' | 'system'

export interface FontEntry {
  name: string
  path: string
  kind: FontKind
  /** Both the name in its normal form. */
  labelIntlId: string
  value: string
  isBig?: boolean
  isShx?: boolean
  id?: string
}

/** Whether a style names a family as its font or as its big font. */
export interface FontSource {
  source: 'shx' | 'big'
}

export interface RealFont {
  font: TextFont | undefined
  /** Both missing when no loaded font has the letter. */
  glyph?: FontGlyph
  family?: string
}

const DEFAULT_FONT_PATH = '/app/static/fonts/'

/** Signs for which many fonts have only a letter that looks alike. */
const lookAlikes: Readonly<Record<string, string>> = { '∅': 'Ø', '⌀': 'Ø' }
/** Shown for letters that no font has: whoever reads the drawing must see that something is written there. */
const NO_LETTER = '□'
const VISIBLE = /[\p{L}\p{N}\p{P}\p{S}]/u

const withSlash = (path: string) => (path.endsWith('/') ? path : `${path}/`)

// The parser is large, and a page without texts does without it.
const fetchParser = () => import('opentype.js')

/** Nobody has answered, so the font may still come. */
export class NoAnswer extends Error {}
const unanswered = (cause: unknown): never => {
  throw new NoAnswer('The server did not answer', { cause })
}
/** Milliseconds until such a font is asked for again; each time longer. */
const FIRST_PAUSE = 2000
const LONGEST_PAUSE = 60_000

async function parseFont(data: ArrayBuffer): Promise<TextFont> {
  const parser = await fetchParser().catch(unanswered)
  const { parse } = 'parse' in parser ? parser : (parser as { default: typeof parser }).default
  // A plan shows a few dozen of the ten thousand letters that some fonts have.
  return prepareFont(parse(data, { lowMemory: true }) as unknown as TextFont)
}

/** Knows the fonts that there are, loads them and finds one for each letter. */
export class DbFontStore {
  private static shared?: DbFontStore
  /** All drawings of a page share one. */
  static getInstance(): DbFontStore {
    DbFontStore.shared ??= new DbFontStore()
    return DbFontStore.shared
  }

  readonly DEFAULT_FONT_FAMILY_LIST = DEFAULT_FONT_FAMILY_LIST
  readonly DEFAULT_BIG_FONT_FAMILY_LIST = DEFAULT_BIG_FONT_FAMILY_LIST
  readonly personFontMap = new Map<string, FontEntry>()
  readonly teamFontMap = new Map<string, FontEntry>()
  readonly systemFontMap = new Map<string, FontEntry>()
  readonly fontPathMap = new Map<string, string>()
  readonly store = new Map<string, TextFont>()
  /** Families that drawings name and nobody offers. */
  readonly absentFontMap = new Map<string, FontSource>()
  readonly errorLoadedFontSet = new Set<string>()
  readonly onFontsLoaded = new EventManager<[families: string[]]>()
  readonly faces = new FaceBook(this)

  isLoadFromFile = false
  /** Pages fetch spare fonts when a letter is missing; programs without one say what they need. */
  loadsByItself = globalThis.document !== undefined
  /** The width of a letter that no font draws; the renderer puts its own in. */
  getGpuTextWidth: (letter: MeasuredLetter) => number = () => 0
  /** Addresses and folders below which a drawing may have its fonts. */
  trustedBases: string[] = ['/']

  /** Addresses whose files are on their way. */
  readonly _loadingFont = new Map<string, boolean>()
  private readonly files = new Map<string, Promise<TextFont>>()
  private readonly unanswered = new Set<string>()
  private pause = FIRST_PAUSE
  private isAskedAgain = false
  private remoteFonts: FontEntry[] = []
  private basePath = DEFAULT_FONT_PATH
  private readFile?: (path: string) => Promise<ArrayBuffer>

  constructor() {
    this.setRemoteFontList([])
  }

  // ----- where the files are -----

  get fontPath(): string {
    return this.basePath
  }

  /** A drawing may bring its fonts along, but not from anywhere. */
  set fontPath(path: string | undefined) {
    const next = path && this.isTrusted(path) ? withSlash(path) : DEFAULT_FONT_PATH
    if (path && next === DEFAULT_FONT_PATH && withSlash(path) !== next) console.warn('Fonts are not taken from', path)
    if (next === this.basePath) return
    this.basePath = next
    this.setRemoteFontList(this.remoteFonts)
  }

  get fontPathUrl(): string {
    return this.basePath
  }

  private isTrusted(path: string): boolean {
    const page = globalThis.location?.href?.startsWith('http') ? globalThis.location.href : 'http://localhost/'
    const resolve = (address: string) => {
      try {
        return new URL(withSlash(address.replaceAll('\\', '/')), page).href
      } catch {
        return undefined
      }
    }
    const wanted = resolve(path)
    return wanted !== undefined && this.trustedBases.some((base) => wanted.startsWith(resolve(base) ?? '\0'))
  }

  /** For the desktop program, which has no server to ask. */
  setFileReader(read: (path: string) => Promise<ArrayBuffer>): void {
    this.readFile = read
  }

  /** What the server offers, besides the fonts that come with the program. */
  setRemoteFontList(items: readonly (Omit<FontEntry, 'labelIntlId' | 'value'> & Partial<FontEntry>)[]): void {
    const maps = { person: this.personFontMap, team: this.teamFontMap, system: this.systemFontMap }
    for (const map of Object.values(maps)) map.clear()
    this.fontPathMap.clear()
    this.remoteFonts = items.map((item) => {
      const name = formatFontFamilyName(item.name)
      return { ...item, labelIntlId: name, value: name }
    })
    for (const entry of this.remoteFonts) maps[entry.kind]?.set(entry.value, entry)
    for (const listed of [...builtInFamilies, ...DEFAULT_FONT_FAMILY_LIST, ...DEFAULT_BIG_FONT_FAMILY_LIST]) {
      const name = formatFontFamilyName(listed)
      if (this.systemFontMap.has(name)) continue
      const file = this.basePath === DEFAULT_FONT_PATH ? shippedFile(name) : getTtfByFontFamily(name)
      this.systemFontMap.set(name, {
        name,
        path: this.fontPathUrl + file,
        kind: 'system',
        labelIntlId: name,
        value: name,
        isBig: bigFamilies.has(listed),
        isShx: true,
      })
    }
    // One's own font comes before the organisation's, and that before the system's.
    for (const map of [this.personFontMap, this.teamFontMap, this.systemFontMap])
      for (const [name, { path }] of map) if (!this.fontPathMap.has(name)) this.fontPathMap.set(name, path)
  }

  hasFontSource(family: string): FontEntry | undefined {
    const name = formatFontFamilyName(family)
    return this.personFontMap.get(name) ?? this.teamFontMap.get(name) ?? this.systemFontMap.get(name)
  }

  getFontPath(family: string): string | undefined {
    return this.fontPathMap.get(formatFontFamilyName(family))
  }

  canLoadFont(family: string): boolean {
    return this.getFontPath(family) !== undefined
  }

  getSystemFontList(): FontEntry[] {
    return [...this.systemFontMap.values()]
  }

  /** Small, since every new drawing needs it. Chinese letters come from the fonts that help out. */
  defaultFontFamilyForSystem(): string {
    return 'arial'
  }

  collectNullFont(family: string, source: FontSource['source']): void {
    this.absentFontMap.set(formatFontFamilyName(family), { source })
  }

  // ----- loaded fonts -----

  has(family: string): boolean {
    return this.store.has(formatFontFamilyName(family))
  }
  get(family: string): TextFont | undefined {
    return this.store.get(formatFontFamilyName(family))
  }
  add(family: string, font: TextFont): void {
    this.store.set(formatFontFamilyName(family), prepareFont(font))
    this.faces.forget()
  }

  defaultFont(): TextFont | undefined {
    for (const family of DEFAULT_FONT_FAMILY_LIST) if (this.store.has(family)) return this.store.get(family)
    return this.store.values().next().value
  }

  /** The whole file; the same address is read once however many ask for it. */
  loadFontDetail(path: string): Promise<TextFont> {
    const known = this.files.get(path)
    if (known) return known
    const font = this.isLoadFromFile ? this.readFont(path) : this.fetchFont(path)
    this.files.set(path, font)
    font.catch(() => this.files.delete(path))
    return font
  }

  private async fetchFont(path: string): Promise<TextFont> {
    // Both come at the same time. A failure is heard of where the parser is needed.
    fetchParser().catch(() => undefined)
    const response = await fetch(path).catch(unanswered)
    // The address carries the session and must not reach a log.
    if (!response.ok) throw new (response.status < 500 ? Error : NoAnswer)(`The server answered ${response.status}`)
    return parseFont(await response.arrayBuffer().catch(unanswered))
  }

  /** Answers what went wrong, or the bytes. */
  loadFromFile(path: string, callback: (error: string | null, data?: ArrayBuffer) => void): void {
    if (!this.readFile) callback('There is nothing to read font files with')
    else
      this.readFile(path).then(
        (data) => callback(null, data),
        (error) => callback(error instanceof Error ? error.message : String(error)),
      )
  }
  private readFont(path: string): Promise<TextFont> {
    return new Promise((resolve, reject) =>
      this.loadFromFile(path, (error, data) => (data ? resolve(parseFont(data)) : reject(new Error(error ?? path)))),
    )
  }

  /** With `async` a failure reaches the caller, else it is logged and there is no font. */
  async loadFont(path: string, async = false): Promise<TextFont | undefined> {
    this._loadingFont.set(path, true)
    try {
      if (/ttc$/i.test(path)) throw new Error("'ttc' font not supported.")
      return await this.loadFontDetail(path)
    } catch (error) {
      if (async) throw error
      const family = [...this.fontPathMap].find(([, known]) => known === path)?.[0]
      console.error(`Font Name:${family}; ${error}`)
      console.error('加载错误')
      return undefined
    } finally {
      this._loadingFont.delete(path)
    }
  }

  /** Loads a family unless it is there. False when nobody offers it or its file is broken. */
  async addFontFamily(family: string): Promise<boolean> {
    const name = formatFontFamilyName(family)
    if (this.store.has(name)) return true
    const path = this.getFontPath(name)
    if (!path) return false
    try {
      const font = (await this.loadFont(path, true)) as TextFont
      if (this.store.has(name)) return true
      this.add(name, font)
      this.errorLoadedFontSet.delete(name)
      this.pause = FIRST_PAUSE
      this.onFontsLoaded.dispatch([name])
      return true
    } catch (error) {
      this.errorLoadedFontSet.add(name)
      console.error('Font', name, error)
      if (error instanceof NoAnswer) this.askAgainLater(name)
      return false
    }
  }

  /** A short break is noticed by nobody else. */
  private askAgainLater(family: string): void {
    this.unanswered.add(family)
    if (!this.loadsByItself || this.isAskedAgain) return
    this.isAskedAgain = true
    setTimeout(() => {
      this.isAskedAgain = false
      void this.loadFailedAgain(this.unanswered)
    }, this.pause)
    this.pause = Math.min(2 * this.pause, LONGEST_PAUSE)
  }

  /** For when the server is back: whatever was needed meanwhile takes the place of what stood in for it. */
  async loadFailedAgain(families: Iterable<string> = this.errorLoadedFontSet): Promise<void> {
    const failed = [...families]
    for (const family of failed) {
      this.errorLoadedFontSet.delete(family)
      this.unanswered.delete(family)
    }
    await Promise.all(failed.map((family) => this.addFontFamily(family)))
  }

  /** Fetches files that will be asked for in a moment. Which font is taken for a family is decided then. */
  fetchAhead(families: Iterable<string>): void {
    for (const family of families) {
      const path = this.has(family) ? undefined : this.getFontPath(this.fileFamily(family))
      // Whoever asks for it again hears what went wrong.
      if (path && !/ttc$/i.test(path)) this.loadFontDetail(path).catch(() => undefined)
    }
  }

  loadFontInfoByTextStyle(textStyles: readonly ObjectAttrs[]): Map<string, FontSource> {
    const families = new Map<string, FontSource>()
    for (const { fileName, bigFontFileName } of textStyles) {
      if (fileName) families.set(formatFontFamilyName(fileName), { source: 'shx' })
      if (bigFontFileName) families.set(formatFontFamilyName(bigFontFileName), { source: 'big' })
    }
    return families
  }

  /** Referenced drawings load what they name too, but their missing fonts are not this drawing's. */
  async loadFontByFontInfo(families: ReadonlyMap<string, FontSource>, isFromRoot = true): Promise<void> {
    const wanted = [...families].map(([family, { source }]) => {
      if (this.canLoadFont(family)) return family
      if (isFromRoot) this.collectNullFont(family, source)
      return getFontMappingByFontFamily(family).fontFamily
    })
    await Promise.all(wanted.map((family) => this.addFontFamily(family)))
  }

  /** Loads what the drawing's styles and texts name, before its texts are built. */
  async updateDrawingFont(drawing: ObjectAttrs, isFromRoot = true): Promise<void> {
    if (isFromRoot) this.fontPath = drawing.fontPath
    const { families, otherLetters } = await textNeeds(drawing)
    const styles = asList<ObjectAttrs>(drawing.textStyles)
    if (!styles.some(({ standard }) => standard)) families.add(this.defaultFontFamilyForSystem())
    const named = new Map<string, FontSource>([...families].map((f) => [formatFontFamilyName(f), { source: 'shx' }]))
    for (const [family, source] of this.loadFontInfoByTextStyle(styles)) named.set(family, source)
    const spare = otherLetters
      ? [...DEFAULT_FONT_FAMILY_LIST, ...DEFAULT_BIG_FONT_FAMILY_LIST]
      : DEFAULT_FONT_FAMILY_LIST.slice(0, 1)
    await Promise.all([
      this.loadFontByFontInfo(named, isFromRoot),
      ...[...new Set(spare)].map((family) => this.addFontFamily(family)),
    ])
  }

  // ----- letters -----

  private find(char: string, families: Iterable<string>): RealFont | undefined {
    for (const fontFamily of families) {
      const name = formatFontFamilyName(fontFamily)
      const family = this.store.has(name) ? name : getFontMappingByFontFamily(name).fontFamily
      const font = this.store.get(family)
      const index = font?.charToGlyphIndex(char) || font?.charToGlyphIndex(lookAlikes[char] ?? char)
      if (font && index) return { family, font, glyph: font.glyphs.get(index) as FontGlyph }
    }
    return undefined
  }

  /** Among areas a letter of strokes is hard to see: others are asked before. */
  private findAlike(char: string, list: Iterable<string>, spare: readonly string[]): RealFont | undefined {
    const own = [...list].map((family) => this.get(family)).find(Boolean)
    if (!own || isSHX(own)) return undefined
    return this.find(
      char,
      spare.filter((family) => !isSHX(this.store.get(family))),
    )
  }

  /** The first listed family that has the letter, else the first of those that always help out. */
  getRealFont(char: string, list: Iterable<string>, isBigFont = false): RealFont {
    const spare = isBigFont ? DEFAULT_BIG_FONT_FAMILY_LIST : DEFAULT_FONT_FAMILY_LIST
    const found = this.find(char, list) ?? this.findAlike(char, list, spare) ?? this.find(char, spare)
    if (found) return found
    const isFinal = spare.every((family) => this.store.has(family) || this.errorLoadedFontSet.has(family))
    return (isFinal && VISIBLE.test(char) && this.find(NO_LETTER, spare)) || { font: this.defaultFont() }
  }

  /** For texts that are laid out: what arrives later reaches them by `onFontsLoaded`. */
  loadMissing(families: Iterable<string>): void {
    if (!this.loadsByItself) return
    for (const family of families) {
      const name = this.fileFamily(family)
      if (this.isAwaited(name) && !this._loadingFont.has(this.getFontPath(name) as string))
        void this.addFontFamily(name)
    }
  }

  /** The family whose font draws the letters of this one. */
  fileFamily(family: string): string {
    const name = formatFontFamilyName(family)
    return this.store.has(name) || this.canLoadFont(name) ? name : getFontMappingByFontFamily(name).fontFamily
  }

  /** Whether its font may still arrive. */
  isAwaited(family: string): boolean {
    const name = this.fileFamily(family)
    return !this.store.has(name) && !this.errorLoadedFontSet.has(name) && this.canLoadFont(name)
  }

  /** A letter that no loaded font has may be in one that is not loaded yet. */
  loadSpareFonts(char: string): void {
    this.loadMissing([...DEFAULT_FONT_FAMILY_LIST, ...(isWide(char) ? DEFAULT_BIG_FONT_FAMILY_LIST : [])])
  }
}
