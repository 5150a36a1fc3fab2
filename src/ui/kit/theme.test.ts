/*
 * Holds the colour table to numbers. The two themes are measured pair by pair for contrast, and
 * the style sheets of the source folder are searched for colours written out by hand. Both tests
 * gather what offends into a list and compare it with an empty one, so a single run names all the
 * weak pairs or sheets.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { type Colors, themes } from './theme.ts'

/** Relative luminance of "#rrggbb". */
function luminance(color: string): number {
  const [r, g, b] = [1, 3, 5].map((at) => {
    const c = Number.parseInt(color.slice(at, at + 2), 16) / 255
    return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}
function contrast(a: string, b: string): number {
  // Sorting by number makes the order of the arguments irrelevant. White and black give (1 + 0.05)
  // / (0 + 0.05) = 21, equal colours give 1.
  const [dark, light] = [luminance(a), luminance(b)].sort((x, y) => x - y)
  return (light + 0.05) / (dark + 0.05)
}

const grounds: (keyof Colors)[] = ['frame', 'panel', 'field', 'hover', 'chosen']
const texts: (keyof Colors)[] = ['text', 'faint', 'accent', 'danger', 'warning', 'success', 'info']

test.each(Object.entries(themes))('in %s, texts and signs can be read on every ground', (_, colors) => {
  const weak: string[] = []
  for (const ground of grounds) {
    for (const text of texts)
      if (contrast(colors[text], colors[ground]) < 4.5)
        weak.push(`${text} on ${ground} ${contrast(colors[text], colors[ground])}`)
    if (contrast(colors.edge, colors[ground]) < 3)
      weak.push(`edge on ${ground} ${contrast(colors.edge, colors[ground])}`)
  }
  for (const ground of ['accent', 'danger'] as const)
    if (contrast(colors['on-accent'], colors[ground]) < 4.5) weak.push(`on-accent on ${ground}`)
  expect(weak).toEqual([])
})

test('no style sheet has colours of its own', () => {
  const src = join(import.meta.dirname, '../..')
  const sheets = readdirSync(src, { recursive: true, encoding: 'utf8' }).filter((path) => path.endsWith('.css'))
  // An empty list would pass the next check, so a wrong folder has to fail here.
  expect(sheets.length).toBeGreaterThan(5)
  expect(
    sheets.filter((path) => /#[0-9a-f]{3,8}\b|\b(rgb|hsl)a?\(/i.test(readFileSync(join(src, path), 'utf8'))),
  ).toEqual([])
})
