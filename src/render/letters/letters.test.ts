/*
 * Gives the glyph book outlines from a made-up source and tells from vertex counts and the right
 * edge what was written and what was kept.
 */
import { expect, test } from 'vitest'
import type { LetterRun } from '#database/core/objects/renderer.ts'
import { GlyphBook } from './letters.ts'
import { Shape } from '../meshes/mesh.ts'
import { GpuRenderer } from '../renderer.ts'

/**
 * The order 0, 1, 3, 2 goes around the square, so its sides don't cross.
 */
const square = [0, 1, 3, 2].map((i) => ({ x: i % 2, y: i >> 1 }))

test('each letter of a font is cut once, and again when other outlines have come', () => {
  const renderer = new GpuRenderer('#000000')
  const book = new GlyphBook(renderer)
  const asked: string[] = []
  const source = (advance: number) => ({
    getGlyph(character: string) {
      asked.push(character)
      if (character === '?') return undefined
      return { advance, areas: character === ' ' ? [] : [{ points: square }] }
    },
  })
  const right = (run: Partial<LetterRun> = {}) => {
    const shape = new Shape().begin('area')
    const matrix = { a: 1, b: 0, c: 0, d: 1, tx: 100, ty: 0 }
    book.addAreas(shape, { text: 'o o?', fontFamily: 'any', size: 10, matrix, ...run })
    // An empty shape gives 0 here and is not asked for its box.
    return [shape.vertexCount, shape.indexCount, shape.vertexCount && shape.bbox().maxX]
  }
  expect(right()).toEqual([0, 0, 0])
  renderer.glyphs = source(2)
  // The second letter begins two advances after the first and is ten wide.
  expect(right()).toEqual([8, 12, 150])
  // The edge is 100 + 2 * 2 + 1.
  expect(right({ size: 1 })).toEqual([8, 12, 105])
  // What has no outline yet is asked for again.
  expect(asked.join('')).toBe('o ??')
  right({ bold: true })
  // The letter and the space, each plain and bold; the question mark is never kept.
  expect(renderer.textExtractMap.size).toBe(4)
  renderer.glyphs = source(3)
  // Letters kept from the first source would still end at 150.
  expect(right()).toEqual([8, 12, 170])
})
