/*
 * Checks the texts of the program against its feature registries and its own sources. The English
 * messages are gathered when the module loads, put into the shared formatter while the tests run
 * and taken out again afterwards. Two tests look for names that still hold Chinese characters once
 * they are translated. The other two search the raw source with regular expressions, so they see
 * only ids that are written out as literals.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createRegistries, type Feature, placeFeatures } from '#common/feature.ts'
import { shownLayerName } from '#common/layerNames.ts'
import type { LayerStandard } from '#common/protocol/standards.ts'
import { $intl } from '#common/program/messages.ts'
import { shownName } from '#common/storedNames.ts'
import { ElecLayers } from '#plugins/electrical/names.ts'
import { defaultWireLayers } from '#plugins/electrical/settings/wireLayers.ts'
import { bridgeSystems } from '#plugins/electrical/settings/trays/bridgeSetting.ts'
import { allSymbolSets } from '#server/gathered.ts'
import { symbolTexts } from '#testing/symbolTexts.ts'

const chinese = /\p{Script=Han}/u
const modules = import.meta.glob<{ default: Feature }>(['../**/feature.ts', '!../viewer3d/**'], { eager: true })
/** The pages around the editor have texts of their own. */
const sources = import.meta.glob<string>(['../**/*.{ts,tsx}', '!../**/*.test.*', '!../**/{shell,viewer3d}/**'], {
  eager: true,
  query: '?raw',
  import: 'default',
})
const english = Object.entries(createRegistries(placeFeatures(modules)).messages).map(([id, { en }]) => [id, en])

/** Files that run beside this one expect no texts. */
const formatter = $intl as { messages: Readonly<Record<string, string>> }
/**
 * Taken while the module loads, before beforeAll swaps the record, so that afterAll can put the
 * same object back.
 */
const { messages } = formatter
beforeAll(() => {
  formatter.messages = Object.fromEntries(english)
})
afterAll(() => {
  formatter.messages = messages
})

/**
 * One Chinese character anywhere in a name is enough, and a name that is shown often is reported
 * once.
 */
const untranslated = (shown: readonly string[]) => [...new Set(shown)].filter((name) => chinese.test(name))

test('all that comes with the library has a name in each language', () => {
  // A folder path such as 'a/b' gives the names 'a' and 'b', followed by the texts of the symbols
  // in it.
  const names = allSymbolSets.flatMap(({ folders }) =>
    Object.entries(folders).flatMap(([path, symbols]) => [...path.split('/'), ...symbols.flatMap(symbolTexts)]),
  )
  expect(untranslated(names.map(shownName))).toEqual([])
})

test('the layers that the program makes are shown in the language of the user', () => {
  const files = import.meta.glob<Record<string, LayerStandard>>('../common/layerStandards/*.ts', { eager: true })
  // A module may export other things beside its standards; only exports with an array of items are
  // taken.
  const standards = Object.values(files).flatMap((file) =>
    Object.values(file).filter((one) => Array.isArray(one?.items)),
  )
  const layers = [
    ...standards.flatMap(({ items }) => items as { name?: string; desc?: string }[]),
    ...defaultWireLayers.flat().map(({ attrs }) => attrs),
    ...bridgeSystems.map((system) => ({ name: `TRAY-${system}`, desc: system })),
    ...Object.values(ElecLayers),
  ]
  // With an empty glob or list the next check would pass without having looked at much.
  expect(layers.length).toBeGreaterThan(100)
  expect(untranslated(layers.flatMap(({ name = '', desc = '' }) => [shownLayerName(name), shownName(desc)]))).toEqual(
    [],
  )
})

test('every text that the program names exists', () => {
  // Finds single-quoted ids with one of these first words and at least one part after a dot:
  // 'noun.retry' is found, 'noun' alone is not.
  const names = /'((?:cmd|noun|word|tips|help|arch|hvac|electrical)(?:\.[\w-]+)+)'/g
  const known = new Set(english.map(([id]) => id))
  // Some are put together.
  const exists = (id: string) => known.has(id) || [...known].some((one) => one.startsWith(`${id}.`))
  const missing = Object.entries(sources).flatMap(([file, source]) =>
    Array.from(source.matchAll(names), ([, id]) => id).flatMap((id) => (exists(id) ? [] : `${id} in ${file}`)),
  )
  expect(missing).toEqual([])
})

test('a text with gaps is never shown without anything to fill them', () => {
  const gaps = new Map(english.map(([id, text]) => [id, /\{\w+/.test(text)]))
  // Matches calls that pass no values: text('a.b'), text('a.b', {}) and tell('a.b', {}, 'error'),
  // but not text('a.b', { name }).
  const calls = /\b(?:text|tell|UserError)\(\s*'([\w.-]+)'(?:,\s*(?:\{\}|undefined))?\s*(?:\)|,\s*')/g
  const empty = Object.entries(sources).flatMap(([file, source]) =>
    Array.from(source.matchAll(calls), ([, id]) => id).flatMap((id) => (gaps.get(id) ? `${id} in ${file}` : [])),
  )
  expect(empty).toEqual([])
})
