/*
 * Checks the SVG text that the surface makes from a few drawing calls. Each case draws on a fresh
 * surface, ends it as a page of 297 by 210 and lists fragments of the text it expects. The
 * fragments must appear in the order listed, so a case proves which element lies above which as
 * well as how each is written.
 */
import { expect, test } from 'vitest'
import type { Surface } from '../pdf/surface.ts'
import { SvgSurface } from './svgSurface.ts'

const line = (y: number) => [
  { x: 0, y },
  { x: 10, y },
]
/**
 * Three corners and the first again: four points, the fewest that count as a closed run.
 */
const square = [
  { x: 0, y: 0 },
  { x: 4, y: 0 },
  { x: 4, y: 4 },
  { x: 0, y: 0 },
]
const ink = { color: '#ff0000', cover: 1, width: 0.25 }
const unit = { a: 20, b: 0, c: 0, d: 10, tx: 5, ty: 5 }

test.each<{ of: string; draw(surface: Surface): void; says: string[] }>([
  {
    of: 'lines of one pen are one path, closed where they end where they began',
    draw(surface) {
      surface.stroke([line(1)], ink)
      surface.stroke([square], ink)
    },
    says: ['<path stroke="#ff0000" stroke-width="0.25" d="M0 1L10 1M0 0L4 0L4 4Z"/>'],
  },
  {
    of: 'what is drawn between two lines lies between them',
    draw(surface) {
      surface.stroke([line(1)], ink)
      surface.fill([square], { color: '#00ff00', cover: 0.5 })
      surface.stroke([line(2)], { ...ink, dashes: [3, 1], phase: 2 })
    },
    says: [
      'd="M0 1L10 1"/>',
      '<path stroke="none" fill="#00ff00" fill-opacity="0.5" fill-rule="evenodd" d="M0 0L4 0L4 4L0 0Z"/>',
      'stroke-dasharray="3 1" stroke-dashoffset="2" stroke-linecap="butt" d="M0 2L10 2"/>',
    ],
  },
  {
    of: 'an edge holds what was drawn within, and nothing without it',
    draw(surface) {
      surface.clip([square], () => surface.stroke([line(1)], ink))
      // Draws nothing, so neither a clip path nor a group may be left behind for it.
      surface.clip([square], () => undefined)
      surface.stroke([line(2)], ink)
    },
    says: ['<clipPath id="d0">', '<g clip-path="url(#d0)">', 'd="M0 1L10 1"/>', '</g>', 'd="M0 2L10 2"/>'],
  },
  {
    of: 'a picture stands upright in its frame, and is written once',
    draw(surface) {
      // The leading 0xff makes it a JPEG, and three bytes encode to /9j/ without padding.
      const picture = { bytes: new Uint8Array([0xff, 0xd8, 0xff]) }
      surface.picture(picture, unit, 1)
      surface.picture(picture, unit, 0.5)
    },
    // Its first row lies where the frame is highest.
    says: [
      'href="data:image/jpeg;base64,/9j/"/>',
      '<use href="#d0" transform="matrix(20 0 0 -10 5 15)"/>',
      '<use href="#d0" transform="matrix(20 0 0 -10 5 15)" opacity="0.5"/>',
    ],
  },
])('$of', ({ draw, says }) => {
  const surface = new SvgSurface()
  draw(surface)
  const text = surface.end({ width: 297, height: 210 }).join('\n')
  expect(text).toMatch(/^<svg [^>]*width="297mm" height="210mm" viewBox="0 0 297 210">/)
  // The search goes on behind the last match, so a fragment that occurs only earlier fails.
  let at = 0
  for (const part of says) {
    expect(text.slice(at)).toContain(part)
    at = text.indexOf(part, at) + part.length
  }
  expect(text.match(/<g clip/g)?.length ?? 0).toBe(text.includes('clipPath') ? 1 : 0)
})
