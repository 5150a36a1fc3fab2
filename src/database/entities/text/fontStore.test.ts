/*
 * Checks how fonts are named, located, fetched, retried and searched for letters, and how text
 * styles ask for them. No test needs a network: fetch, the loading methods or the console are
 * replaced by spies, and tiny fonts stand for real ones. Several tests run in stages on one store,
 * so their steps depend on the order: what failed or was loaded earlier decides what the later
 * lines expect.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createObjectClassManager } from '#common/program/classManager.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import { findTextStyle } from '#database/styles/textStyles.ts'
import { formatFontFamilyName, getTtfByFontFamily } from './families.ts'
import { getFontScale, isSHX, type TextFont } from './font.ts'
import { DbFontStore, type FontKind } from './fontStore.ts'
import { glyphSource } from './glyphs.ts'
import { DbTextStyle } from './textStyle.ts'

// Spies on the global fetch and console would otherwise stay in place for the next test.
afterEach(() => vi.restoreAllMocks())

/**
 * The path begins with the kind, so an expected path also tells whose entry won.
 */
const remote = (name: string, kind: FontKind) => ({ name, kind, path: `${kind}/${name}` })

test('families are known by one name, and by their nearest owner', () => {
  expect(['C:\\fonts\\HZTXT.shx', 'hztxt', ' Hztxt.TTF'].map(formatFontFamilyName)).toEqual(Array(3).fill('hztxt'))
  expect(formatFontFamilyName(7 as never)).toBe('')
  expect(['gdt', 'kaiti', 'romans'].map(getTtfByFontFamily)).toEqual(['gdt____.woff', 'simkai.woff', 'romans.ttf'])
  const fonts = new DbFontStore()
  // All three names become "plan", and the person's entry wins although it is listed second.
  fonts.setRemoteFontList([remote('Plan.ttf', 'system'), remote('plan.TTF', 'person'), remote('PLAN.ttf', 'team')])
  expect(fonts.hasFontSource('Plan')?.kind).toBe('person')
  expect(fonts.getFontPath('plan.shx')).toBe('person/plan.TTF')
  // What comes with the program is there besides, and many names share a file.
  expect(fonts.getFontPath('hzfs.shx')).toBe('/app/static/fonts/gbcbig.ttf')
  // Folders are cut off before the lookup, which leaves "secret", a family that nobody offers.
  expect(fonts.getFontPath('../../secret')).toBeUndefined()
})

test('a drawing brings its fonts from its own server only', async () => {
  const fonts = new DbFontStore()
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new Error('offline'))
  await fonts.updateDrawingFont({ fontPath: '/package/7/fonts' })
  // With a base other than the default, the family's own file name is used, not the shipped file
  // that stands in for it.
  expect(fonts.getFontPath('hztxt')).toBe('/package/7/fonts/hztxt.ttf')
  // Another host lies outside the trusted base "/", so the path falls back to the default with a
  // warning. The first path gave none.
  await fonts.updateDrawingFont({ fontPath: 'https://elsewhere.example/fonts' })
  expect(fonts.fontPath).toBe('/app/static/fonts/')
  expect(warn).toHaveBeenCalledOnce()
})

test('fonts that nobody has are noted, others are fetched once', async () => {
  const fonts = new DbFontStore()
  vi.spyOn(console, 'error').mockReturnValue()
  const fetched = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('', { status: 404 }))
  const textStyles = [{ fileName: 'txt.shx', bigFontFileName: 'Lost.shx', standard: true }, { fileName: 'romans.shx' }]
  // The false marks a referenced drawing, whose missing fonts are not noted as absent.
  await fonts.updateDrawingFont({ textStyles }, false)
  expect(fonts.absentFontMap.size).toBe(0)
  // Both stand for one file, which simplex has too.
  expect(fetched).toHaveBeenCalledTimes(1)
  await fonts.updateDrawingFont({ textStyles })
  expect([...fonts.absentFontMap]).toEqual([['lost', { source: 'big' }]])
  // One failed request marks all three families that waited for it. "lost" is not among them,
  // because without a path it was never requested.
  expect([...fonts.errorLoadedFontSet].sort()).toEqual(['romans', 'simplex', 'txt'])
  await expect(fonts.loadFont('a.ttc', true)).rejects.toThrow("'ttc' font not supported.")
})

test('a font that was needed without a connection comes when that is back, whoever notices it first', async () => {
  vi.useFakeTimers()
  const fonts = new DbFontStore()
  // Without this a failed family is only remembered and no timer is started.
  fonts.loadsByItself = true
  vi.spyOn(console, 'error').mockReturnValue()
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  for (const family of ['arial', 'simplex']) expect(await fonts.addFontFamily(family)).toBe(false)
  expect(fonts.isAwaited('arial')).toBe(false)
  const load = vi.spyOn(fonts, 'loadFontDetail')
  await vi.advanceTimersByTimeAsync(60_000)
  // Pauses double from 2 s, so rounds start at 2, 6, 14 and 30 s, the next at 62 s. Four rounds
  // with two families make 8 calls.
  expect(load.mock.calls.length).toBeGreaterThan(4)
  load.mockResolvedValue(tinyFonts().get('pen') as TextFont)
  const arrived = vi.fn()
  fonts.onFontsLoaded.addEventListener(arrived)
  // This takes simplex off the waiting list, so the timer still pending brings only arial and
  // simplex is not announced twice.
  await fonts.loadFailedAgain(['simplex'])
  expect(arrived.mock.calls).toEqual([[['simplex']]])
  await vi.advanceTimersByTimeAsync(60_000)
  expect(arrived.mock.calls).toEqual([[['simplex']], [['arial']]])
  // A file that isn't there won't come.
  load.mockRestore()
  // A 404 is an answer, unlike a failed connection, so no retry is planned. The 200 s below exceed
  // the longest pause of 60 s.
  fetched.mockClear().mockResolvedValue(new Response(null, { status: 404 }))
  await fonts.addFontFamily('romans')
  await vi.advanceTimersByTimeAsync(200_000)
  expect(fetched).toHaveBeenCalledTimes(1)
})

test('a letter comes from the first font that has it', () => {
  const fonts = tinyFonts()
  expect(fonts.getRealFont('I', ['tiny', 'pen']).family).toBe('pen')
  // "pen" is loaded and has the letter, but it is neither listed nor one of the default families,
  // so it isn't asked.
  expect(fonts.getRealFont('I', ['tiny']).glyph).toBeUndefined()
  const pen = fonts.get('pen')
  // Simplex is a default family. Being strokes, it is passed over while area fonts are sought for
  // "tiny", and is taken in the last search.
  fonts.add('simplex', pen as NonNullable<typeof pen>)
  expect(fonts.getRealFont('I', ['tiny']).family).toBe('simplex')
  expect([isSHX(pen), getFontScale(pen), isSHX(fonts.get('tiny')), getFontScale(undefined)]).toEqual([
    true,
    1,
    false,
    1,
  ])
})

test('a letter that no font has shows as a box once all fonts are there', () => {
  const fonts = tinyFonts()
  // The default families have neither loaded nor failed yet, so the letter might still come and no
  // box is shown.
  expect(fonts.getRealFont('か', ['tiny']).glyph).toBeUndefined()
  const tiny = fonts.get('tiny') as TextFont
  const box = tiny.charToGlyphIndex('口')
  // From here on the font knows only the box sign; index 0 means that a letter is lacking.
  vi.spyOn(tiny, 'charToGlyphIndex').mockImplementation((char) => (char === '□' ? box : 0))
  for (const family of fonts.DEFAULT_FONT_FAMILY_LIST) fonts.add(family, tiny)
  expect(fonts.getRealFont('か', ['tiny']).glyph).toBe(tiny.glyphs.get(box))
  // A zero-width space is no visible sign, so nothing is missed and no box stands for it.
  expect(fonts.getRealFont('\u200b', ['tiny']).glyph).toBeUndefined()
})

test('strokes are drawn once, areas keep their holes', () => {
  const glyphs = glyphSource(tinyFonts())
  expect(glyphs.getGlyph('I', { fontFamily: 'pen' })).toEqual({
    advance: 0.5,
    strokes: [
      [
        { x: 0.25, y: 0 },
        { x: 0.25, y: 1 },
      ],
    ],
  })
  const [area, ...more] = glyphs.getGlyph('口', { fontFamily: 'tiny' })?.areas ?? []
  expect(more).toEqual([])
  // Eight points: the outline takes 0 to 3, and the hole starts at index 4.
  expect(area).toMatchObject({ holes: [4], points: { length: 8 } })
  expect(glyphs.getGlyph('x', { fontFamily: 'tiny' })).toBeUndefined()
})

test('a text style is made once for each name, with its fonts', async () => {
  const classes = createObjectClassManager()
  classes.registerModel(DbTextStyle)
  const server = acceptingServer()
  const drawing = new DbDrawing({ id: `3:${'0'.repeat(32)}` }, null, { classes, commitServer: server })
  const fonts = tinyFonts()
  drawing.fontStore = fonts
  // Nothing is fetched; the spy only records which families are asked for.
  const loaded = vi.spyOn(fonts, 'addFontFamily').mockResolvedValue(true)
  const labels = { name: 'Labels', fileName: 'romans.shx', bigFontFileName: 'hztxt.shx', widthFactor: 0.7 }
  // Both searches start before either has finished, so the second must find the style that the
  // first is still making.
  const found = await Promise.all([1, 2].map(() => findTextStyle(drawing, null, labels)))
  const [first, second] = found.map((id) => drawing.getTextStyleById(id))
  expect(second).toBe(first)
  expect(first?.attrs).toMatchObject({ name: 'Labels', widthFactor: 0.7, current: false })
  expect(loaded.mock.calls.flat()).toEqual(['romans.shx', 'hztxt.shx'])
  await drawing.operationHistory.whenSettled()
  // A second style would have shown as another batch sent to the server.
  expect(server.batches).toHaveLength(1)
})
