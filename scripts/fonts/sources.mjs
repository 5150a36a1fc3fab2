import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import opentype from 'opentype.js'
import { EM, placed } from './strokes.mjs'

/** Open fonts and stroke data, read into the forms that the built fonts are written from. */

/** Height of the capital letters in the stroke data, and their units. */
const HERSHEY_CAPITALS = 661.5
/** Every letter stands this far to the right in the data. */
const MARGIN = 94.5
const SIDE = 45

const entities = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }
const decode = (text) =>
  text.replace(/&(#x?)?(\w+);/g, (_, kind, value) =>
    kind ? String.fromCodePoint(Number.parseInt(value, kind === '#x' ? 16 : 10)) : entities[value],
  )

const RAISED_TOO_FAR = 0.4 * EM

/** Letters of a single-stroke font by character. @returns {Map<string, import('./strokes.mjs').StrokeGlyph>} */
export function readStrokeFont(folder, name) {
  const svg = readFileSync(join(folder, 'hersheytext/svg_fonts', `${name}.svg`), 'utf8')
  const scale = EM / HERSHEY_CAPITALS
  const glyphs = new Map()
  for (const [, attributes] of svg.matchAll(/<glyph ([^>]*)\/>/g)) {
    const read = (key) => attributes.match(new RegExp(`${key}="([^"]*)"`))?.[1]
    const strokes = (read('d') ?? '')
      .split('M')
      .slice(1)
      .map((run) => {
        const numbers = run.match(/-?[\d.]+/g).map(Number)
        return Array.from({ length: numbers.length / 2 }, (_, i) => [numbers[2 * i], numbers[2 * i + 1]])
      })
    const given = Number(read('horiz-adv-x'))
    const xs = strokes.flat().map(([x]) => x)
    const [left, right] = [Math.min(...xs), Math.max(...xs)]
    // A few signs stand outside the room that the data give them.
    const astray = xs.length > 0 && right - MARGIN > given
    const advance = astray ? right - left + 2 * SIDE : given
    glyphs.set(decode(read('unicode')), {
      advance: advance * scale,
      strokes: placed(strokes, scale, (astray ? SIDE - left : -MARGIN) * scale),
    })
  }
  // Some of the fonts have their points above the base line, where a comma looks like one and a point like a product.
  const float = Math.min(
    ...glyphs
      .get('.')
      .strokes.flat()
      .map(([, y]) => y),
  )
  for (const sign of '.,:;') {
    const glyph = glyphs.get(sign)
    glyph.strokes = placed(glyph.strokes, 1, 0, -float)
  }
  // Their raised figures stand on top of the capitals, in the line above.
  for (const sign of '¹²³') {
    const glyph = glyphs.get(sign)
    if (glyph) glyph.strokes = placed(glyph.strokes, 1, 0, -RAISED_TOO_FAR)
  }
  return glyphs
}

/** The characters of one plane of a two-byte code, in its order. */
function charactersOf(encoding, [firstRow, lastRow], columns) {
  const decoder = new TextDecoder(encoding)
  const found = []
  for (let row = firstRow; row <= lastRow; row++)
    for (const [from, to] of columns)
      for (let column = from; column <= to; column++) {
        const character = decoder.decode(Uint8Array.of(row, column))
        if (character.length === 1 && character !== '\ufffd') found.push(character)
      }
  return found
}

/** The 6,763 characters of simplified Chinese that drawings are written in. */
export const simplified = () =>
  charactersOf('gb18030', [0xb0, 0xf7], [[0xa1, 0xfe]]).filter((c) => /\p{Script=Han}/u.test(c))

/** The 5,401 frequent characters of traditional Chinese. */
export const traditional = () =>
  charactersOf(
    'big5',
    [0xa4, 0xc6],
    [
      [0x40, 0x7e],
      [0xa1, 0xfe],
    ],
  ).filter((c) => /\p{Script=Han}/u.test(c))

/** Units of the stroke data of Chinese characters; its box reaches below the base line. */
const HANZI_BOX = 1024
const HANZI_BOTTOM = -124
/** Chinese characters fill their box less than capitals their height. */
const HANZI_SIZE = 1.24 * EM

const distance = (a, b) => Math.hypot(a[0] - b[0], a[1] - b[1])

/** Without the short dabs with which a brush enters and leaves, and without points that say nothing. */
function plainStroke(points) {
  const turn = (a, b, c) => {
    const angle = Math.atan2(c[1] - b[1], c[0] - b[0]) - Math.atan2(b[1] - a[1], b[0] - a[0])
    return Math.abs(Math.atan2(Math.sin(angle), Math.cos(angle)))
  }
  let stroke = points
  while (stroke.length > 2 && distance(stroke[0], stroke[1]) < 75 && turn(stroke[0], stroke[1], stroke[2]) > 0.3)
    stroke = stroke.slice(1)
  while (stroke.length > 2) {
    const [a, b, c] = stroke.slice(-3)
    if (distance(b, c) > 60 || turn(a, b, c) < 0.3) break
    stroke = stroke.slice(0, -1)
  }
  return simplify(stroke, 9)
}

/** Keeps what lies further than the tolerance beside the line between its neighbours. */
function simplify(points, tolerance) {
  if (points.length < 3) return points
  const [a, b] = [points[0], points.at(-1)]
  const length = distance(a, b) || 1
  let far = 0
  let at = 0
  for (let i = 1; i < points.length - 1; i++) {
    const [x, y] = points[i]
    const off = Math.abs((b[0] - a[0]) * (a[1] - y) - (a[0] - x) * (b[1] - a[1])) / length
    if (off > far) [far, at] = [off, i]
  }
  if (far <= tolerance) return [a, b]
  return [...simplify(points.slice(0, at + 1), tolerance).slice(0, -1), ...simplify(points.slice(at), tolerance)]
}

/** A Chinese character as the middle lines of its strokes; nothing for one that the data lack. */
export function readHanzi(folder, character) {
  let data
  try {
    data = JSON.parse(readFileSync(join(folder, 'hanzi-writer-data', `${character}.json`), 'utf8'))
  } catch {
    return undefined
  }
  const scale = HANZI_SIZE / HANZI_BOX
  const strokes = placed(data.medians.map(plainStroke), scale, 0, -HANZI_BOTTOM * scale - 0.1 * EM)
  return { advance: HANZI_SIZE, strokes }
}

/** Letters of a TrueType font as outlines in the given units. */
export function readOutlines(file, unitsPerEm) {
  const data = readFileSync(file)
  const font = opentype.parse(data.buffer.slice(data.byteOffset, data.byteOffset + data.length))
  const scale = unitsPerEm / font.unitsPerEm
  return {
    /** @param {string} character */
    glyph(character) {
      const index = font.charToGlyphIndex(character)
      if (!index) return undefined
      const glyph = font.glyphs.get(index)
      const contours = []
      const add = (x, y, on) => contours.at(-1).push({ x: Math.round(x), y: Math.round(-y), on })
      for (const c of glyph.getPath(0, 0, unitsPerEm).commands) {
        if (c.type === 'M') contours.push([])
        if (c.type === 'Q') add(c.x1, c.y1, false)
        if (c.type !== 'Z') add(c.x, c.y, true)
      }
      for (const contour of contours) {
        const [first, last] = [contour[0], contour.at(-1)]
        if (contour.length > 1 && first.x === last.x && first.y === last.y && last.on) contour.pop()
      }
      return {
        codes: [character.codePointAt(0)],
        advance: Math.round((glyph.advanceWidth ?? 0) * scale),
        contours: contours.map(withoutRepeats).filter((contour) => contour.length > 2),
      }
    },
  }
}

const withoutRepeats = (points) =>
  points.filter((p, i) => !i || p.x !== points[i - 1].x || p.y !== points[i - 1].y || p.on !== points[i - 1].on)
