/*
 * Turns glyph outlines into the bytes of a font, and packs such a font into WOFF. Each table is
 * built as its own buffer, big-endian, then listed in a directory with checksum, offset and length
 * and joined in the same order. A glyph's index ties the tables together: outlines, offsets,
 * widths and the character map all follow one list, whose first entry is an added empty glyph. The
 * checksum of the whole file comes last, because it covers all other bytes. Packing reads the
 * finished buffer back through its directory, so it relies on nothing but that layout.
 */
import { deflateSync } from 'node:zlib'

/**
 * Writes TrueType fonts, as much as drawings need: outlines, widths, a character map and names.
 *
 * @typedef {{ x: number, y: number, on?: boolean }} OutlinePoint `on` is false for the control point of a curve.
 * @typedef {{ codes: number[], advance: number, contours: OutlinePoint[][] }} GlyphOutline
 */

const FIXED_ONE = 0x00010000
const MAGIC = 0x5f0f3cf5

/**
 * The writers return the object, so calls chain. Values are masked rather than checked: negative
 * ones come out in two's complement, -2 as ff fe in `u16`, while those too large lose their upper
 * bits and fractions are dropped.
 */
class Bytes {
  constructor() {
    /** @type {number[]} */
    this.list = []
  }
  u8(...values) {
    for (const v of values) this.list.push(v & 0xff)
    return this
  }
  u16(...values) {
    for (const v of values) this.list.push((v >> 8) & 0xff, v & 0xff)
    return this
  }
  u32(...values) {
    for (const v of values) this.list.push((v >>> 24) & 0xff, (v >>> 16) & 0xff, (v >>> 8) & 0xff, v & 0xff)
    return this
  }
  text(value) {
    for (const c of value) this.list.push(c.charCodeAt(0))
    return this
  }
  get buffer() {
    return Buffer.from(this.list)
  }
}

/**
 * Without points, Math.min would give Infinity, so an empty glyph gets a box of zeros.
 */
const boundsOf = (contours) => {
  const points = contours.flat()
  const xs = points.map((p) => p.x)
  const ys = points.map((p) => p.y)
  return points.length
    ? { xMin: Math.min(...xs), yMin: Math.min(...ys), xMax: Math.max(...xs), yMax: Math.max(...ys) }
    : { xMin: 0, yMin: 0, xMax: 0, yMax: 0 }
}

/**
 * The last two bits have two meanings. With the short bit set they say that the one-byte step is
 * positive; without it they say that the coordinate stays the same and has no bytes.
 */
const ON_CURVE = 1
const X_SHORT = 2
const Y_SHORT = 4
const REPEAT = 8
const X_SAME_OR_POSITIVE = 16
const Y_SAME_OR_POSITIVE = 32

/** @param {OutlinePoint[][]} contours */
function glyphData(contours) {
  // No bytes at all: two equal offsets in `loca` mark a glyph without an outline, such as a space.
  if (!contours.length) return Buffer.alloc(0)
  const { xMin, yMin, xMax, yMax } = boundsOf(contours)
  const head = new Bytes().u16(contours.length, xMin, yMin, xMax, yMax)
  // The format wants the index of each contour's last point, counted through the glyph. Starting
  // at -1, contours of 4 and 3 points give 3 and 6.
  let end = -1
  for (const contour of contours) head.u16((end += contour.length))
  // The length of the glyph's instructions; there are none.
  head.u16(0)
  const flags = []
  const xs = new Bytes()
  const ys = new Bytes()
  // Steps run on from one contour to the next, so this is not reset between them. Points should be
  // whole numbers, since each step is stored without its fraction.
  let last = { x: 0, y: 0 }
  for (const point of contours.flat()) {
    const dx = point.x - last.x
    const dy = point.y - last.y
    let flag = point.on === false ? 0 : ON_CURVE
    // A step of -40 takes the short bit and the byte 40, a step of 300 two bytes and neither bit.
    if (!dx) flag |= X_SAME_OR_POSITIVE
    else if (Math.abs(dx) < 256) {
      flag |= X_SHORT | (dx > 0 ? X_SAME_OR_POSITIVE : 0)
      xs.u8(Math.abs(dx))
    } else xs.u16(dx)
    if (!dy) flag |= Y_SAME_OR_POSITIVE
    else if (Math.abs(dy) < 256) {
      flag |= Y_SHORT | (dy > 0 ? Y_SAME_OR_POSITIVE : 0)
      ys.u8(Math.abs(dy))
    } else ys.u16(dy)
    flags.push(flag)
    last = point
  }
  const packed = new Bytes()
  // `more` counts the equal flags that follow, up to the 255 that fit in a byte. Five equal flags
  // become the flag with REPEAT and a 4. A single repetition is written out, as a count would save
  // nothing.
  for (let i = 0; i < flags.length; ) {
    let more = 0
    while (more < 255 && flags[i + more + 1] === flags[i]) more++
    if (more > 1) packed.u8(flags[i] | REPEAT, more)
    else for (let n = 0; n <= more; n++) packed.u8(flags[i])
    i += more + 1
  }
  const data = Buffer.concat([head.buffer, packed.buffer, xs.buffer, ys.buffer])
  return data.length % 2 ? Buffer.concat([data, Buffer.alloc(1)]) : data
}

/** Pairs of a code and its glyph, sorted, as runs in which both count up together. */
function runsOf(pairs) {
  // Needs pairs in ascending order of code. 65 to 1, 66 to 2 and 67 to 5 give two runs, 65 to 66
  // from glyph 1 and 67 at glyph 5.
  const runs = []
  for (const [code, glyph] of pairs) {
    const run = runs.at(-1)
    if (run && code === run.end + 1 && glyph === run.glyph + code - run.start) run.end = code
    else runs.push({ start: code, end: code, glyph })
  }
  return runs
}

function characterMap(pairs) {
  // This table holds 16-bit codes, and 0xffff is kept for the closing segment that the format
  // requires.
  const runs = runsOf(pairs.filter(([code]) => code < 0xffff))
  const segments = [...runs, { start: 0xffff, end: 0xffff, glyph: 0 }]
  const count = segments.length
  const power = 2 ** Math.floor(Math.log2(count))
  // Format 4 keeps four parallel lists: ends, starts, deltas and range offsets. A delta is added
  // modulo 65536, so code 65 with glyph 1 stores -64 as 0xffc0, and the closing segment's 1 turns
  // 0xffff into glyph 0.
  const table = new Bytes()
    .u16(4, 16 + 8 * count, 0, 2 * count, 2 * power, Math.log2(power), 2 * (count - power))
    .u16(...segments.map((s) => s.end))
    .u16(0)
    .u16(...segments.map((s) => s.start))
    .u16(...segments.map((s) => (s.start === 0xffff ? 1 : s.glyph - s.start)))
    .u16(...segments.map(() => 0))
  return Buffer.concat([new Bytes().u16(0, 1, 3, 1).u32(12).buffer, table.buffer])
}

const NameId = { copyright: 0, family: 1, style: 2, unique: 3, full: 4, version: 5, postScript: 6, licence: 13 }

function nameTable(names) {
  const records = new Bytes()
  const texts = []
  let at = 0
  // Readers expect the records in ascending order of id, whatever the order of the keys in
  // `names`.
  const entries = Object.entries(names).sort(([a], [b]) => NameId[a] - NameId[b])
  for (const [key, text] of entries) {
    // Names for this platform are big-endian UTF-16, hence the swap; lengths and offsets count
    // bytes, not characters.
    const data = Buffer.from(text, 'utf16le').swap16()
    records.u16(3, 1, 0x409, NameId[key], data.length, at)
    texts.push(data)
    at += data.length
  }
  return Buffer.concat([new Bytes().u16(0, entries.length, 6 + 12 * entries.length).buffer, records.buffer, ...texts])
}

/**
 * The outer remainder avoids four needless bytes when the length already is a multiple of 4.
 */
const padded = (data) => Buffer.concat([data, Buffer.alloc((4 - (data.length % 4)) % 4)])

function checksum(data) {
  let sum = 0
  const whole = padded(data)
  for (let i = 0; i < whole.length; i += 4) sum = (sum + whole.readUInt32BE(i)) >>> 0
  return sum
}

/**
 * Fields for a binary search over the directory. Ten tables of 16 bytes give 128, 3 and 32.
 */
function searchFields(count, unit) {
  const power = 2 ** Math.floor(Math.log2(count))
  return [power * unit, Math.log2(power), (count - power) * unit]
}

/**
 * @param {{ family: string, unitsPerEm: number, glyphs: GlyphOutline[], copyright: string, licence: string }} font
 * @returns {Buffer}
 */
export function writeTrueType({ family, unitsPerEm, glyphs, copyright, licence }) {
  const missing = { codes: [], advance: Math.round(unitsPerEm / 2), contours: [] }
  const all = [missing, ...glyphs]
  const data = all.map((glyph) => glyphData(glyph.contours))
  // One offset more than there are glyphs, so that the last glyph has an end too.
  const offsets = [0]
  for (const one of data) offsets.push(offsets.at(-1) + one.length)
  const boxes = all.filter((g) => g.contours.length).map((g) => ({ ...boundsOf(g.contours), advance: g.advance }))
  // Starting from 0 keeps the origin inside the box, even if no glyph has an outline.
  const least = (key) => boxes.reduce((min, box) => Math.min(min, box[key]), 0)
  const most = (key) => boxes.reduce((max, box) => Math.max(max, box[key]), 0)
  const box = { xMin: least('xMin'), yMin: least('yMin'), xMax: most('xMax'), yMax: most('yMax') }
  const advanceMax = Math.max(...all.map((g) => g.advance))
  // `i` counts the added empty glyph, so the caller's first glyph is 1. The sorting serves both
  // `runsOf` and the first and last code in OS/2; at least one code is needed there.
  const pairs = all.flatMap((g, i) => g.codes.map((code) => [code, i])).sort((a, b) => a[0] - b[0])
  const bearing = (g) => boundsOf(g.contours).xMin
  const names = {
    copyright,
    family,
    style: 'Regular',
    unique: family,
    full: family,
    version: 'Version 1.0',
    postScript: family.replaceAll(' ', ''),
    licence,
  }

  /** @type {Record<string, Buffer>} */
  const tables = {
    'OS/2': new Bytes()
      .u16(4, Math.round(advanceMax / 2), 400, 5, 0)
      .u16(...Array(10).fill(Math.round(unitsPerEm / 10)))
      .u16(0)
      .u8(...Array(10).fill(0))
      .u32(0, 0, 0, 0)
      .text('NONE')
      .u16(0x40, Math.max(pairs[0][0], 0), Math.min(pairs.at(-1)[0], 0xffff))
      .u16(box.yMax, box.yMin, 0, box.yMax, -box.yMin)
      .u32(1, 0)
      .u16(Math.round(unitsPerEm / 2), Math.round(unitsPerEm * 0.7), 0, 32, 1).buffer,
    cmap: characterMap(pairs),
    glyf: Buffer.concat(data),
    head: new Bytes()
      .u32(FIXED_ONE, FIXED_ONE, 0, MAGIC)
      .u16(0, unitsPerEm)
      .u32(0, 0, 0, 0)
      .u16(box.xMin, box.yMin, box.xMax, box.yMax, 0, 8, 2, 1, 0).buffer,
    hhea: new Bytes()
      .u32(FIXED_ONE)
      .u16(box.yMax, box.yMin, 0, advanceMax, box.xMin, 0, box.xMax, 1, 0, 0, 0, 0, 0, 0, 0, all.length).buffer,
    hmtx: new Bytes().u16(...all.flatMap((g) => [g.advance, bearing(g)])).buffer,
    loca: new Bytes().u32(...offsets).buffer,
    maxp: new Bytes()
      .u32(FIXED_ONE)
      .u16(all.length)
      .u16(Math.max(...all.map((g) => g.contours.flat().length)), Math.max(...all.map((g) => g.contours.length)))
      .u16(0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0).buffer,
    name: nameTable(names),
    post: new Bytes().u32(0x00030000, 0, 0, 0, 0, 0, 0, 0).buffer,
  }
  // The keys above stand in ascending order of tag, capitals first, as the directory must; a new
  // table has to go in its place.
  const tags = Object.keys(tables)
  const directory = new Bytes().u32(FIXED_ONE).u16(tags.length, ...searchFields(tags.length, 16))
  let at = 12 + 16 * tags.length
  for (const tag of tags) {
    directory.text(tag).u32(checksum(tables[tag]), at, tables[tag].length)
    // Tables start at multiples of 4, while the directory records the length without padding.
    at += padded(tables[tag]).length
  }
  const file = Buffer.concat([directory.buffer, ...tags.map((tag) => padded(tables[tag]))])
  const head = file.readUInt32BE(12 + 16 * tags.indexOf('head') + 8)
  // The field at head + 8 was written as 0 and must be so while the sums are taken. Filling it
  // brings the sum of the whole file to 0xb1b0afba.
  file.writeUInt32BE((0xb1b0afba - checksum(file)) >>> 0, head + 8)
  return file
}

/** The same font with its tables packed, about half as large. @param {Buffer} font */
export function toWoff(font) {
  const count = font.readUInt16BE(4)
  const directory = new Bytes()
  const parts = []
  let at = 44 + 20 * count
  for (let i = 0; i < count; i++) {
    const entry = 12 + 16 * i
    const start = font.readUInt32BE(entry + 8)
    const table = font.subarray(start, start + font.readUInt32BE(entry + 12))
    const packed = deflateSync(table, { level: 9 })
    // A table that does not shrink is stored as it is; readers recognise that by its two equal
    // lengths.
    const stored = packed.length < table.length ? packed : table
    directory
      .text(font.toString('latin1', entry, entry + 4))
      .u32(at, stored.length, table.length, font.readUInt32BE(entry + 4))
    parts.push(padded(stored))
    at += padded(stored).length
  }
  // Built after the loop, when `at` has grown to the length of the whole packed file.
  const head = new Bytes().text('wOFF').u32(FIXED_ONE, at).u16(count, 0).u32(font.length).u16(1, 0).u32(0, 0, 0, 0, 0)
  return Buffer.concat([head.buffer, directory.buffer, ...parts])
}
