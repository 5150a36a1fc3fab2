import { EventManager } from '#common/events.ts'
import { localTexts, type TextStorage } from '#common/page/storage.ts'

/**
 * All colours of the program: in light, and in dark. Style sheets take them as variables, as `var(--panel)`; nobody
 * writes a colour as a number. The drawing is the brightest thing on the screen, so its ground is dark in both.
 */
const table = {
  /** The drawing, and pictures of drawn things. */
  canvas: ['#212830', '#212830'],
  /** What surrounds everything: header, status bar, tabs of the disciplines. */
  frame: ['#e5e9ed', '#181d23'],
  /** What holds tools and fields: ribbon, palette, windows, menus. */
  panel: ['#f5f7f9', '#2a323b'],
  /** Fields and tooltips. */
  field: ['#ffffff', '#1c2229'],
  /** Separators, edges of windows. */
  line: ['#cdd4db', '#404b57'],
  /** Borders of fields, signs of the usual state. */
  edge: ['#717c89', '#8795a6'],
  text: ['#1b242d', '#d8dfe6'],
  /** Labels, units, what can't be edited. */
  faint: ['#4e5965', '#a5b1be'],
  /** What is on, focus, the main button. */
  accent: ['#1a57a8', '#7fb2ee'],
  /** Text on accent and danger. */
  'on-accent': ['#ffffff', '#0f151c'],
  hover: ['#d8dee5', '#37424e'],
  /** Chosen rows, tools that are on. */
  chosen: ['#c6e2ff', '#29435f'],
  danger: ['#b32b23', '#f5968e'],
  warning: ['#7d5000', '#e5b466'],
  success: ['#176a3d', '#70c898'],
  info: ['#1e49f4', '#9db1ff'],
  /** Of what floats. */
  shadow: ['0 6px 20px #0003', '0 8px 24px #0008'],
} as const

export type ThemeName = 'light' | 'dark'
export type Colors = Record<keyof typeof table, string>

const column = (at: 0 | 1) => Object.fromEntries(Object.entries(table).map(([key, pair]) => [key, pair[at]])) as Colors
export const themes: Readonly<Record<ThemeName, Colors>> = { light: column(0), dark: column(1) }

const variables = (name: ThemeName) =>
  Object.entries(themes[name])
    .map(([key, value]) => `--${key}:${value}`)
    .join(';')

/** An element may have a theme of its own, as what lies over the drawing does. */
export const themeSheet = `:root,.light{color-scheme:light;${variables('light')}}.dark{color-scheme:dark;${variables('dark')}}`

const STORAGE_KEY = 'currentTheme'

/** Stands in the head of the page as text, so that nothing is seen in the wrong colours. It may name nothing from outside. */
function startTheme(key: string): void {
  document.documentElement.classList.add(localStorage.getItem(key) === 'dark' ? 'dark' : 'light')
}
export const themeScript = `(${startTheme})('${STORAGE_KEY}')`

/** The theme of the page. Without a choice it is light. */
export class PageTheme {
  readonly changed = new EventManager()
  name: ThemeName

  constructor(
    private readonly root: Pick<HTMLElement, 'classList'>,
    private readonly storage: TextStorage = localTexts,
  ) {
    this.name = storage.getItem(STORAGE_KEY) === 'dark' ? 'dark' : 'light'
    this.mark()
  }

  private mark(): void {
    const { classList } = this.root
    classList.remove('light', 'dark')
    classList.add(this.name)
  }

  choose(name: ThemeName): void {
    this.storage.setItem(STORAGE_KEY, name)
    if (name === this.name) return
    this.name = name
    this.mark()
    this.changed.dispatch()
  }
}
