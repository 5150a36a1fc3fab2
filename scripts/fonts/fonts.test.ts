/*
 * Reads the built stroke fonts back and compares the boxes of their glyphs.
 */
import { readFileSync } from 'node:fs'
import { parse } from 'opentype.js'
import { expect, test } from 'vitest'

test.each(['simplex', 'gbeitc', 'romand', 'complex'])(
  '%s: points on the base line, raised figures in their own line, and thin letters for Russian',
  (name) => {
    // Copied, because the buffer behind a file that Node has read may be larger than the file.
    const { buffer } = Uint8Array.from(
      readFileSync(new URL(`../../public/app/static/fonts/${name}.ttf`, import.meta.url)),
    )
    const font = parse(buffer)
    const boxOf = (character: string) => font.charToGlyph(character).getBoundingBox()
    // A precision of -1 allows a difference of less than 5 units.
    expect(boxOf('.').y1).toBeCloseTo(boxOf('1').y1, -1)
    expect(boxOf('.').y2).toBeLessThan(boxOf('1').y2 / 5)
    expect(boxOf(',').y1).toBeLessThan(boxOf('1').y1 - 50)
    expect(boxOf('³').y1).toBeLessThan(0.7 * boxOf('3').y2)
    const alphabet = [...'абвгдеёжзийклмнопрстуфхцчшщъыьэюя']
    // Index 0 stands for a missing glyph, so the list names the letters that are lacking.
    expect([...alphabet, ...alphabet.map((c) => c.toUpperCase())].filter((c) => !font.charToGlyphIndex(c))).toEqual([])
  },
)
