// Builds the fonts in public/app/static/fonts. They are part of the repository; run this only to change them:
//
//     node scripts/fonts/build.mjs
//
// The sources are Debian's fonts-droid-fallback and fonts-liberation2, and the npm packages `hersheytext` and
// `hanzi-writer-data`, which are put into a folder that goes away again.
import { execFileSync } from 'node:child_process'
import { copyFileSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { cyrillicLetters } from './cyrillic.mjs'
import { readHanzi, readOutlines, readStrokeFont, simplified, traditional } from './sources.mjs'
import { EM, placed, thickOutline, thinOutline } from './strokes.mjs'
import { drawingSigns, solidSigns, steelSigns, toleranceSigns, wideSigns } from './symbols.mjs'
import { toWoff, writeTrueType } from './truetype.mjs'

/**
 * Taken from the place of this script, so the build may be started in any folder.
 */
const out = fileURLToPath(new URL('../../public/app/static/fonts/', import.meta.url))

const HERSHEY = {
  copyright: 'Created by Dr. A. V. Hershey while working at the U. S. National Bureau of Standards.',
  licence: 'Hershey fonts; see LICENCES.txt beside this file.',
}
/** Both lines of a stem, as in the fonts that have two. */
const DOUBLE = [0, 48]
const OWN = { copyright: 'Drawn for Velmora CAD.', licence: 'See LICENCES.txt beside this file.' }

/**
 * Gives the path of an installed font. Only if the file is missing is the Debian package
 * installed, which needs apt-get and the rights to use it.
 */
function debianFont(path, name) {
  const file = join('/usr/share/fonts/truetype', path)
  if (existsSync(file)) return file
  execFileSync('apt-get', ['install', '-y', '-qq', name], { stdio: 'inherit' })
  return file
}

/**
 * The ending of the name decides the format: .woff is packed, anything else is written as bare
 * TrueType.
 */
function write(name, font) {
  const data = writeTrueType(font)
  writeFileSync(join(out, name), name.endsWith('.woff') ? toWoff(data) : data)
  console.log(name, font.glyphs.length, 'glyphs')
}

const codesOf = (character) => [character.codePointAt(0)]

/** @param {Map<string, import('./strokes.mjs').StrokeGlyph>} letters */
const thin = (letters) => [...letters].map(([character, glyph]) => thinOutline(glyph, codesOf(character)))

function buildStrokeFonts(packages) {
  const simplex = readStrokeFont(packages, 'HersheySans1')
  // In a Map the later entry wins, so a character that the font has itself replaces the drawn
  // sign. The signs are made from Simplex for every font.
  const withSigns = (letters) => new Map([...drawingSigns(simplex), ...letters])
  // The Cyrillic letters come last and so win over signs and letters, as with "№". They are made
  // from the bare letters, and `pens` doubles their strokes where the Latin ones are double.
  const withCyrillic = (letters, pens) => new Map([...withSigns(letters), ...cyrillicLetters(letters, pens)])
  const strokeFont = (name, family, letters, rights = HERSHEY) =>
    write(name, { family: `${family} shx`, unitsPerEm: EM, glyphs: thin(letters), ...rights })
  // Leans the letters by 15 degrees. The tangent is about 0.268, so a point at height 1000 moves
  // 268 to the right, while points on the base line and the advance stay.
  const slanted = new Map(
    [...withCyrillic(simplex)].map(([character, { advance, strokes }]) => [
      character,
      { advance, strokes: strokes.map((stroke) => stroke.map(([x, y]) => [x + y * Math.tan(Math.PI / 12), y])) },
    ]),
  )
  strokeFont('simplex.ttf', 'Simplex', withCyrillic(simplex))
  strokeFont('gbeitc.ttf', 'Simplex Slanted', slanted)
  strokeFont('romand.ttf', 'Duplex', withCyrillic(readStrokeFont(packages, 'HersheySansMed'), DOUBLE))
  strokeFont('complex.ttf', 'Complex', withCyrillic(readStrokeFont(packages, 'HersheySerifMed'), DOUBLE))
  strokeFont('tggj.ttf', 'Steel Grades', steelSigns(), OWN)

  // The two lists overlap, and the set keeps each character once. Those without stroke data are
  // dropped in the next step.
  const characters = new Set([...simplified(), ...traditional()])
  const hanzi = new Map([...characters].flatMap((c) => [[c, readHanzi(packages, c)]]).filter(([, glyph]) => glyph))
  // Every Chinese character has the same advance, so the first one tells the width for the wide
  // signs.
  const size = [...hanzi.values()][0].advance
  strokeFont('gbcbig.ttf', 'Chinese', new Map([...wideSigns(simplex, size), ...hanzi]), {
    copyright: 'Copyright (C) 1999 Arphic Technology Co., Ltd.; made from the stroke data of Make Me a Hanzi.',
    licence: 'Arphic Public License; see ARPHICPL.txt beside this file.',
  })

  // Dialogs show these in the page, where a letter needs an area.
  const signs = toleranceSigns(simplex)
  // These are joined as lists, where a later entry replaces nothing. What the tolerance signs
  // bring is therefore taken out first, or a character would have two glyphs.
  const upper = [...withSigns(simplex)].filter(([character]) => !signs.has(character))
  const glyphs = [...upper, ...signs].map(([character, glyph]) => thickOutline(glyph, codesOf(character)))
  // Both names get the same glyphs; only the family differs.
  write('gdt____.woff', { family: 'GDT', unitsPerEm: EM, glyphs, ...HERSHEY })
  write('gbgdt.woff', { family: 'GBGDT', unitsPerEm: EM, glyphs, ...HERSHEY })
}

function buildTextFaces() {
  const latinFile = debianFont('liberation2/LiberationSans-Regular.ttf', 'fonts-liberation2')
  const chineseFile = debianFont('droid/DroidSansFallbackFull.ttf', 'fonts-droid-fallback')
  // Both ends are included: 0x20 to 0x7e gives 95 characters.
  const range = (from, to) => Array.from({ length: to - from + 1 }, (_, i) => String.fromCodePoint(from + i))
  const western = [
    ...range(0x20, 0x7e),
    ...range(0xa0, 0x17f),
    ...range(0x391, 0x3c9),
    ...range(0x401, 0x45f),
    ...'–—‘’“”†•…‰‹›€№™Ω∂∆∏∑−√∞∫≈≠≤≥',
  ]
  const latin = readOutlines(latinFile, 2048)
  // A character that the font lacks gives undefined and is left out here, so the lists may ask for
  // more than a font has.
  const outlines = (font, characters) => characters.map((c) => font.glyph(c)).filter(Boolean)
  write('arial.woff', {
    family: 'Plain Sans',
    unitsPerEm: 2048,
    glyphs: outlines(latin, western),
    copyright: 'Copyright (c) 2012 Red Hat, Inc.',
    licence: 'SIL Open Font License 1.1; see OFL.txt beside this file.',
  })

  const em = 1024
  const chinese = readOutlines(chineseFile, em)
  const signs = [
    ...range(0x2103, 0x2103),
    ...range(0x2160, 0x216b),
    ...range(0x2190, 0x2199),
    ...range(0x2460, 0x2473),
    ...range(0x25a0, 0x25cf),
    ...range(0x3000, 0x3017),
    ...range(0x338e, 0x33a5),
    ...range(0xff01, 0xff5e),
    ...'∅⌀·×÷±°∠⊥∥≈≠',
  ]
  const characters = new Set([...simplified(), ...traditional(), ...signs])
  // The Latin letters are read again in 1024 units, since all glyphs of one font must share the
  // same em.
  const plain = outlines(readOutlines(latinFile, em), western)
  // Where both fonts have a character, the Latin one is kept and the Chinese one is not asked for.
  const known = new Set(plain.flatMap((glyph) => glyph.codes))
  const more = outlines(
    chinese,
    [...characters].filter((c) => !known.has(c.codePointAt(0))),
  )
  const there = new Set([...plain, ...more].flatMap((glyph) => glyph.codes))
  const letters = readStrokeFont(packages, 'HersheySans1')
  const drawn = new Map([...drawingSigns(letters), ...wideSigns(letters, EM * 1.3)])
  // Only signs that neither font has are drawn, and only if there are strokes for them.
  const made = signs
    .filter((c) => !there.has(c.codePointAt(0)) && drawn.has(c))
    .map((c) => {
      const { strokes, advance } = drawn.get(c)
      // Brings strokes to the em of this font: an advance of EM * 1.3 becomes 1024.
      const size = em / (EM * 1.3)
      return thickOutline({ strokes: placed(strokes, size), advance: advance * size }, codesOf(c))
    })
  for (const [character, outline] of solidSigns) {
    const points = outline.map(([x, y]) => ({ x: Math.round(x * 0.9), y: Math.round(y * 0.9) }))
    // The outline shrinks to nine tenths, but the advance stays a full em, as wide as the font's
    // units.
    if (!there.has(character.codePointAt(0))) made.push({ codes: codesOf(character), advance: em, contours: [points] })
  }
  write('SimSun.woff', {
    family: 'Plain Chinese',
    unitsPerEm: em,
    glyphs: [...plain, ...more, ...made],
    copyright: 'Chinese: Copyright (c) 2006-2010 Google Corp. Latin: Copyright (c) 2012 Red Hat, Inc.',
    licence: 'Apache License 2.0 and SIL Open Font License 1.1; see LICENCES.txt beside this file.',
  })
}

const folder = mkdtempSync(join(tmpdir(), 'fonts-'))
const packages = join(folder, 'node_modules')
try {
  // With a package.json here npm takes this folder as the project. Otherwise it could find one
  // further up and install there.
  writeFileSync(join(folder, 'package.json'), '{"private":true}')
  execFileSync('npm', ['install', '--no-audit', '--no-fund', 'hersheytext@2', 'hanzi-writer-data@2'], { cwd: folder })
  mkdirSync(out, { recursive: true })
  buildStrokeFonts(packages)
  buildTextFaces()
  // The Chinese stroke font names this licence as lying beside it, so it has to come along before
  // the packages are removed.
  copyFileSync(join(packages, 'hanzi-writer-data/ARPHICPL.TXT'), join(out, 'ARPHICPL.txt'))
} finally {
  // Runs after a failure too; the error still ends the script.
  rmSync(folder, { recursive: true, force: true })
}
