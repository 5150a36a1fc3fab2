/*
 * Checks `isHeavySvg` from both sides: short pictures that repeat themselves enormously must be
 * found, and long or ordinary ones must pass. The helpers build chains in which each level draws
 * the one before ten times.
 */
import { expect, test } from 'vitest'
import { isHeavySvg } from './svgWeight.ts'

const svg = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${content}</svg>`
const ten = (text: string) => text.repeat(10)
const bar = '<rect width="9" height="9"/>'
/** Each level has ten of the one before. */
const levels = (count: number, level: (id: string, before: string) => string) =>
  `<defs><g id="a0">${bar}</g>${Array.from({ length: count }, (_, i) => level(`a${i + 1}`, `a${i}`)).join('')}</defs>`
/**
 * The group `a0` weighs 2, itself and its bar. Each further level adds 11 elements and ten times
 * the one before: 31, 321, 3221. Three levels thus stay below the limit of 200,000, which `a5`
 * already passes with 322,221.
 */
const uses = (count: number) =>
  svg(
    `${levels(count, (id, before) => `<g id="${id}">${ten(`<use href="#${before}"/>`)}</g>`)}<use href="#a${count}"/>`,
  )
/**
 * Only the first capital A in `paint` is replaced by the level before.
 */
const painted = (paint: string, sheet = '') =>
  svg(
    `${sheet}${levels(8, (id, before) => `<mask id="${id}">${ten(`<rect ${paint.replace('A', before)}/>`)}</mask>`)}<rect mask="url(#a8)"/>`,
  )

test.each<[what: string, picture: string]>([
  ['use in use', uses(8)],
  ['with a prefix and numbers for letters', uses(8).replaceAll('<use href="#', '<s:use x:href = "&#35;')],
  ['masks, patterns, clips and markers', painted('mask="url(#A)"')],
  ['by a style', painted(`style="fill : url( '#A' )"`)],
  [
    'by classes',
    painted(
      'class="b A"',
      `<style>${Array.from({ length: 9 }, (_, i) => `.a${i}{mask:url(#a${i})}`).join('')}</style>`,
    ),
  ],
  ['in a circle', svg(`<g id="a">${ten('<use href="#b"/>')}</g><g id="b">${ten('<use href="#a"/>')}</g>`)],
  ['in a picture within it', svg(`<image href="data:image/svg+xml;base64,${btoa(uses(8))}"/>`)],
  ['by entities', `<!DOCTYPE svg [<!ENTITY n "x"><!ENTITY a "&lt;use href='#b'/>">]>${svg('&a;')}`],
])('a few letters that would be drawn millions of times are found: %s', (_, picture) => {
  // Shows that the verdict comes from repetition, not from the length of the text.
  expect(picture.length).toBeLessThan(8000)
  expect(isHeavySvg(picture)).toBe(true)
})

// 50,000 uses of a group of two elements repeat 100,000, half the limit. The 300,000 paths repeat
// nothing, as elements written out are subtracted.
test.each<[what: string, picture: string]>([
  ['a page of letters, each of which is used', svg(`<g id="e">${bar}</g>${'<use href="#e" x="5"/>'.repeat(50_000)}`)],
  ['three levels', uses(3)],
  ['a large plan', svg('<path d="M0 0L9 9"/>'.repeat(300_000))],
  [
    'as drawing programs write it',
    `<?xml version="1.0"?><!-- <use> --><!DOCTYPE svg PUBLIC "-//W3C//DTD SVG 1.1//EN" "http://www.w3.org/svg11.dtd" [
      <!ENTITY ns "http://www.w3.org/2000/svg"><!ENTITY space "&#160;">]>
    ${svg(`<style><![CDATA[.a{clip-path:url(#c)}]]></style><clipPath id="c">${bar}</clipPath><g class="a">${bar}</g>`)}`,
  ],
])('others are not: %s', (_, picture) => expect(isHeavySvg(picture)).toBe(false))
