/*
 * Turns the steps of a macro into one line of text, and such a text back into steps. Writing walks
 * the nested steps and joins the pieces without separators. Reading searches for the tokens, which
 * come from the same two tables, so an entry added to a table works both ways. The two sides meet
 * in the encoding: values hold no ";", "," or "." of their own, so the reader can cut at these
 * characters before it decodes anything.
 */
import { AutoMacroOptionName as Option, AutoMacroType, type MacroNode } from './vocabulary.ts'

/** Matches a text literally. */
export const convertRegExp = (text: string, flags = 'g'): RegExp =>
  new RegExp(text.replace(/[\^$\-+*?|.,(){}[\]\\]/g, '\\$&'), flags)

/** Nothing that a script gives a meaning to is left in a value, not even a point: "S." begins a pause. */
export function encode(value: unknown): string {
  // JSON.stringify gives undefined for undefined and for functions; without the fallback the
  // script would hold the word "undefined".
  const text = typeof value === 'string' ? value : (JSON.stringify(value) ?? '')
  return encodeURIComponent(text).replaceAll('.', '%2E')
}

// ----- writing -----

/** Options that stand alone. */
const marks: Readonly<Record<string, string>> = {
  [Option.ENTER]: ';',
  [Option.BACKSPACE]: '^H',
  [Option.ESC]: '^C',
  [Option.TAB]: '^I',
  [Option.PAUSE]: '\\',
  [Option.CLICK]: '^K',
}
/** Options with a value behind them. */
const prefixes: Readonly<Record<string, string>> = {
  [Option.MOUSE]: '^M',
  [Option.SELECT]: '^S',
  [Option.UI]: '^U',
  [Option.TRANSFORM]: '^T',
  [Option.FUNC]: '^F',
}
const COMMAND = '_.'
const UI = 'U.'
const SLEEP = 'S.'

function writeOption({ name = '', attrs }: MacroNode): string {
  // Marks close themselves and drop any attrs. Input at the end of this method gets no closing
  // sign, so two inputs in a row, "1" and "2", read back as one "12".
  if (marks[name]) return marks[name]
  if (prefixes[name]) return `${prefixes[name]}${encode(attrs)};`
  if (name === Option.KEYWORD) return `${encode(attrs)};`
  return attrs === undefined ? '' : encode(attrs)
}

const withAttrs = (name: string, attrs: unknown) =>
  attrs === undefined ? `${name};` : `${name},${encode(JSON.stringify(attrs))};`

function writeNode(node: MacroNode): string {
  const { type, name, attrs } = node
  switch (type) {
    case AutoMacroType.FLOW:
      return compileFlow(node.children ?? [])
    case AutoMacroType.UI:
      return name ? UI + withAttrs(name, attrs) : ''
    case AutoMacroType.COMMAND:
      return COMMAND + withAttrs(name ?? '', attrs)
    case AutoMacroType.SLEEP:
      // Fractions of a millisecond are cut off: 1500.7 becomes "S.1500;".
      return `${SLEEP}${Math.trunc(Number(attrs))};`
    default:
      return writeOption(node)
  }
}

/**
 * Flows and lists are flattened here, so reading gives one plain list back, without the nesting.
 */
export const compileFlow = (children: readonly (MacroNode | MacroNode[])[]): string =>
  children.map((child) => (Array.isArray(child) ? compileFlow(child) : writeNode(child))).join('')

// ----- reading -----

const invert = (table: Readonly<Record<string, string>>) =>
  new Map(Object.entries(table).map(([name, token]) => [token, name]))
const markNames = invert(marks)
const prefixNames = invert(prefixes)
const tokens = [...markNames.keys(), ...prefixNames.keys(), COMMAND, UI, SLEEP]
const anyToken = tokens.map((token) => convertRegExp(token).source).join('|')

const option = (name: string, attrs?: unknown): MacroNode => ({ type: AutoMacroType.OPTION, name, attrs })

/** Plain data; whatever a script says, nothing of it is run. */
function readNamed(type: AutoMacroType, body: string): MacroNode {
  // The comma is unambiguous because the one inside attrs was encoded. Broken attrs make
  // decodeURIComponent or JSON.parse throw.
  const [name, attrs] = body.split(',')
  return attrs === undefined ? { type, name } : { type, name, attrs: JSON.parse(decodeURIComponent(attrs)) }
}

function readValued(token: string, body: string): MacroNode {
  if (token === COMMAND) return readNamed(AutoMacroType.COMMAND, body)
  if (token === UI) return readNamed(AutoMacroType.UI, body)
  if (token === SLEEP) return { type: AutoMacroType.SLEEP, attrs: Number(body) }
  // The value stays text: a mouse step written from an object comes back as its JSON, which
  // whoever plays it has to parse.
  return option(prefixNames.get(token) as string, decodeURIComponent(body))
}

/** The steps of a script. Keywords come back as what is typed for them. Throws when the text is no script. */
export function parseScript(script: string): MacroNode[] {
  const text = script.trim()
  const search = new RegExp(anyToken, 'g')
  const steps: MacroNode[] = []
  let at = 0
  for (let found = search.exec(text); found; found = search.exec(text)) {
    const [token] = found
    // What stands between two tokens was typed. "P;" gives the input "P" and then Enter, also
    // where it was written as a keyword.
    if (found.index > at) steps.push(option(Option.INPUT, decodeURIComponent(text.slice(at, found.index))))
    at = search.lastIndex
    const mark = markNames.get(token)
    if (mark) {
      steps.push(option(mark))
      continue
    }
    // This semicolon closes the value and is no Enter. In "_.line;" the name runs from 2 to 6.
    const end = text.indexOf(';', at)
    if (end < 0) throw new SyntaxError(`"${token}" has no end`)
    steps.push(readValued(token, text.slice(at, end)))
    at = end + 1
    // The search has to go on behind the semicolon, here at 7, or it would find it again as Enter.
    search.lastIndex = at
  }
  // Whatever is typed is entered as well.
  if (at < text.length || !steps.length) throw new SyntaxError('The script breaks off')
  return steps
}
