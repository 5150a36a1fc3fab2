import { readFileSync } from 'node:fs'
import { parse } from 'opentype.js'
import { expect, test } from 'vitest'

test.each(['simplex', 'gbeitc', 'romand', 'complex'])(
  '%s: points on the base line, and thin letters for Russian',
  (name) => {
    const { buffer } = Uint8Array.from(
      readFileSync(new URL(`../../public/app/static/fonts/${name}.ttf`, import.meta.url)),
    )
    const font = parse(buffer)
    const boxOf = (character: string) => font.charToGlyph(character).getBoundingBox()
    expect(boxOf('.').y1).toBeCloseTo(boxOf('1').y1, -1)
    expect(boxOf('.').y2).toBeLessThan(boxOf('1').y2 / 5)
    expect(boxOf(',').y1).toBeLessThan(boxOf('1').y1 - 50)
    const alphabet = [...'абвгдеёжзийклмнопрстуфхцчшщъыьэюя']
    expect([...alphabet, ...alphabet.map((c) => c.toUpperCase())].filter((c) => !font.charToGlyphIndex(c))).toEqual([])
  },
)
