/** What stands in a few letters of an SVG may be drawn a billion times, and the page that shows it hangs. */

/** Elements that are drawn once more because others refer to them. Browsers take seconds for more. */
const MOST_REPEATED = 200_000
/** Tags between two pauses. */
const SLICE = 5000

/** An element to which others can refer, or the whole picture. */
interface Part {
  /** Elements in it, without those of the parts in it. */
  count: number
  parts: Part[]
  /** Identifiers of what is drawn here once more. */
  refers: string[]
  /** How many of its elements a rule for ".class", "#id", "tag" or "*" means. */
  styled: Map<string, number>
  weight?: number
}

const newPart = (): Part => ({ count: 0, parts: [], refers: [], styled: new Map() })

const signs: Readonly<Record<string, string>> = { lt: '<', gt: '>', amp: '&', quot: '"', apos: "'" }

/** Texts may hide letters behind their numbers. */
const plain = (text: string) =>
  text
    .replace(/&(?:#x([0-9a-f]{1,6})|#(\d{1,7})|(\w{2,4}));/gi, (whole, hex, number, name) =>
      name ? (signs[name] ?? whole) : letter(hex ? Number.parseInt(hex, 16) : Number(number)),
    )
    .replace(/\\([0-9a-f]{1,6})\s?/gi, (_, hex) => letter(Number.parseInt(hex, 16)))
    .replace(/\s+/g, ' ')
const letter = (code: number) => (code <= 0x10ffff ? String.fromCodePoint(code) : '')

function named(address: string): string {
  try {
    return decodeURIComponent(address)
  } catch {
    return address
  }
}

const urlsIn = (style: string) => [...style.matchAll(/url\( ?["']? ?#([^"') ]+)/gi)].map(([, id]) => named(id))

/** Pictures within the picture, in an attribute or in a style. */
function embedded(text: string): string[] {
  const addresses = text.split(/url\( ?/i).map((part, i) => {
    const [first] = part
    if (!i) return part.trim()
    return first === '"' || first === "'" ? part.slice(1).split(first, 1)[0] : part.split(')', 1)[0]
  })
  return addresses.flatMap((address) => {
    const comma = address.indexOf(',')
    if (comma < 0 || !/^data: ?image\/svg/i.test(address)) return []
    const content = named(address.slice(comma + 1))
    try {
      return /; ?base64 ?$/i.test(address.slice(0, comma).slice(-9)) ? atob(content) : content
    } catch {
      // Browsers can't read it either.
      return []
    }
  })
}

/** What rules of a style sheet have drawn, by the last word of their selector. */
function readRules(css: string, rules: Map<string, string[]>): void {
  for (const rule of plain(css).split('}')) {
    const start = rule.lastIndexOf('{')
    const urls = start < 0 ? [] : urlsIn(rule.slice(start))
    if (!urls.length) continue
    const selectors = rule.slice(rule.lastIndexOf('{', start - 1) + 1, start).split(',')
    for (const selector of selectors) {
      const last =
        selector
          .trim()
          .split(/[ >+~]/)
          .pop() ?? ''
      const key = /[.#][\w-]+/.exec(last)?.[0] ?? /^[\w-]+/.exec(last)?.[0] ?? '*'
      rules.set(key, [...(rules.get(key) ?? []), ...urls])
    }
  }
}

/** With everything that it repeats. What comes back to itself never ends. */
function weigh(all: Part, byId: ReadonlyMap<string, Part>, rules: ReadonlyMap<string, string[]>): number {
  const below = new Map<Part, [part: Part, times: number][]>()
  const partsOf = (part: Part) => {
    const styles = [...part.styled].flatMap(([key, times]) => (rules.get(key) ?? []).map((id) => [id, times] as const))
    const refers = [...part.refers.map((id) => [id, 1] as const), ...styles]
    return [
      ...part.parts.map((one): [Part, number] => [one, 1]),
      ...refers.flatMap(([id, times]): [Part, number][] => {
        const one = byId.get(id)
        return one ? [[one, times]] : []
      }),
    ]
  }
  const way = [all]
  while (way.length) {
    const part = way[way.length - 1]
    const known = below.get(part)
    if (!known) {
      const parts = partsOf(part)
      below.set(part, parts)
      for (const [one] of parts)
        if (one.weight === undefined) {
          if (below.has(one)) return Number.POSITIVE_INFINITY
          way.push(one)
        }
      continue
    }
    way.pop()
    part.weight ??= known.reduce((sum, [one, times]) => sum + times * (one.weight ?? 0), part.count)
  }
  return all.weight ?? 0
}

/** Whether browsers would hang with this picture. Its steps may be done with pauses between them. */
export function* weighSvg(text: string, depth = 0): Generator<void, boolean> {
  const byId = new Map<string, Part>()
  const rules = new Map<string, string[]>()
  const all = newPart()
  const open: Part[] = [all]
  const inner: string[] = []
  let elements = 0
  for (let at = text.indexOf('<'), tags = 1; at >= 0; at = text.indexOf('<', at), tags++) {
    if (tags % SLICE === 0) yield
    const skip = ends.find(([begin]) => text.startsWith(begin, at))
    if (skip) {
      at = text.indexOf(skip[1], at)
      if (at < 0) break
      continue
    }
    if (text[at + 1] === '/') {
      if (open.length > 1) open.pop()
      at += 2
      continue
    }
    const part = open[open.length - 1]
    word.lastIndex = at + 1
    const tag = (word.exec(text)?.[0] ?? '').replace(/^.*:/, '')
    const values = new Map<string, string>()
    let end = at
    for (;;) {
      sign.lastIndex = end + 1
      const next = sign.exec(text)
      if (!next) return false
      const { 0: found, index } = next
      if (found === '>') {
        end = index
        break
      }
      const close = text.indexOf(found, index + 1)
      if (close < 0) return false
      const name =
        text
          .slice(end + 1, index)
          .trimEnd()
          .replace(/=$/, '')
          .trimEnd()
          .split(/[\s:]/)
          .pop() ?? ''
      values.set(tag[0] === '!' ? `${values.size}` : name, text.slice(index + 1, close))
      end = close
    }
    if (tag[0] === '!') {
      // What a document type defines may be markup that is put in again and again.
      if ([...values.values()].some((value) => /[<&]|^ ?#|url\(/i.test(plain(value)))) return true
      at = end + 1
      continue
    }
    elements++
    const id = values.get('id')
    const own = id === undefined ? part : newPart()
    if (id !== undefined) {
      part.parts.push(own)
      if (!byId.has(plain(id))) byId.set(plain(id), own)
    }
    own.count++
    const classes = (values.get('class') ?? '').split(/\s+/).filter(Boolean)
    for (const key of ['*', tag, `#${id}`, ...classes.map((name) => `.${name}`)])
      own.styled.set(key, (own.styled.get(key) ?? 0) + 1)
    for (const [name, value] of values) {
      if (name === 'href' && repeating.has(tag) && plain(value).trim().startsWith('#'))
        own.refers.push(named(plain(value).trim().slice(1)))
      else if (/url|&#|\\/i.test(value)) own.refers.push(...urlsIn(plain(value)))
      if (/data:|&#/i.test(value)) inner.push(...embedded(plain(value)))
    }
    if (text[end - 1] !== '/') open.push(own)
    at = end + 1
    if (tag === 'style') {
      const close = text.indexOf('</', at)
      if (close < 0) return false
      const css = text.slice(at, close)
      readRules(css, rules)
      inner.push(...embedded(plain(css)))
      at = close
    }
  }
  if (weigh(all, byId, rules) - elements > MOST_REPEATED) return true
  for (const picture of inner) if (depth > 5 || (yield* weighSvg(picture, depth + 1))) return true
  return false
}

/** What is no element, with its end. Of a document type only the beginning: what it defines is read. */
const ends = [
  ['<!--', '-->'],
  ['<![', ']]>'],
  ['<?', '?>'],
] as const
const word = /[^\s/>]+/y
const sign = /["'>]/g
/** Elements that draw the one to which they refer. */
const repeating = new Set(['use', 'pattern', 'feImage', 'tref'])

/** The text of a file, for those who look for tags in it. */
export function readSvg(bytes: Uint8Array): string {
  const wide =
    bytes[0] === 0xfe || bytes[0] === 0 ? 'utf-16be' : bytes[0] === 0xff || bytes[1] === 0 ? 'utf-16le' : 'utf-8'
  return new TextDecoder(wide).decode(bytes)
}

/** The same at once. */
export function isHeavySvg(text: string): boolean {
  const steps = weighSvg(text)
  for (;;) {
    const { done, value } = steps.next()
    if (done) return value
  }
}

/** Of a picture that stands in its own address. */
export const isHeavyAddress = (address: string): boolean => embedded(address).some(isHeavySvg)
