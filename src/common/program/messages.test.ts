/*
 * Checks how the language of a page is found, kept and changed, and which text wins when built-in,
 * registered and temporary ones meet. Nearly every test makes its own helper over a storage in
 * memory, so neither choices nor texts leak into the next. The helper starts in "cn", and a
 * formatter taken once is asked again after each change.
 */
import { expect, test } from 'vitest'
import { getSupportedLangFromBrowser, IntlShapeHelper, readIntlByLocalStorage } from './messages.ts'
import { memoryTextStorage } from '../page/storage.ts'

const trim = { 'cmd.trim': { en: 'Trim', cn: '修剪', tw: '修剪', ru: 'Обрезать' } }

// The comparison minds case, so "EN-us" falls to the default "cn", as do "zh-SG" and the empty
// tag.
test.each([
  ['en-GB', 'en'],
  ['ru', 'ru'],
  ['zh', 'cn'],
  ['zh-HK', 'tw'],
  ['zh-Hant-HK', 'tw'],
  ['zh-SG', 'cn'],
  ['EN-us', 'cn'],
  ['', 'cn'],
])('a browser that speaks "%s" gets %s', (tag, language) => expect(getSupportedLangFromBrowser(tag)).toBe(language))

// An unsupported name, a stored null and a text that isn't JSON all lead to the default handed in.
test.each([
  ['{"name":"tw"}', 'tw'],
  ['{"name":"de"}', 'ru'],
  ['null', 'ru'],
  ['tw', 'ru'],
])('stored choice %s', (text, language) => {
  const storage = memoryTextStorage()
  storage.setItem('language', text)
  expect(readIntlByLocalStorage('ru', storage)).toBe(language)
})

// "cn" and "tw" both count as "zh" there, so "tw" survives beside "zh". Where the two disagree,
// the pages for files win: "cn" with "en" gives "en".
test.each([
  ['en', 'zh', 'cn'],
  ['tw', 'zh', 'tw'],
  ['ru', 'en', 'ru'],
  ['cn', 'en', 'en'],
])('%s, and %s in the pages for files, gives %s', (name, value, language) => {
  const storage = memoryTextStorage()
  storage.setItem('language', JSON.stringify({ name }))
  storage.setItem('lang', JSON.stringify({ value }))
  expect(readIntlByLocalStorage(undefined, storage)).toBe(language)
  // A choice made here holds there too.
  new IntlShapeHelper(storage).changeLanguage('ru')
  expect(readIntlByLocalStorage(undefined, storage)).toBe('ru')
})

test('the formatter stays the same object when the language changes, and the choice is kept', () => {
  const storage = memoryTextStorage()
  const page = new IntlShapeHelper(storage)
  page.registerFeatureMessages(trim)
  const { intl } = page
  const heard: string[] = []
  // Listeners are called before the new texts are applied, so each entry pairs the new language
  // with a text in the earlier one.
  page.eventChangeLanguage.addEventListener((language) => heard.push(`${language} after ${intl('cmd.trim')}`))
  expect(page.changeLanguage('en')).toBe(intl)
  expect([intl('cmd.trim'), intl.formatMessage({ id: 'cmd.trim' }), intl('cmd.none')]).toEqual([
    'Trim',
    'Trim',
    'cmd.none',
  ])
  expect(intl.formatNumber(1234.5)).toBe('1,234.5')
  page.changeLanguage('ru')
  expect([intl.locale, intl('cmd.trim')]).toEqual(['ru', 'Обрезать'])
  expect(heard).toEqual(['en after 修剪', 'ru after Trim'])
  expect(readIntlByLocalStorage('en', storage)).toBe('ru')
})

test('values are filled in', () => {
  const page = new IntlShapeHelper(memoryTextStorage())
  page.registerIntlMessages('en', {
    count: '{count, plural, one {# line} other {# lines}} <{layer}>',
    quote: "it's {name}",
    constructor: '',
  })
  const intl = page.changeLanguage('en')
  expect([intl('and'), intl('and', { upper: true }), intl('connection', { first: 'a', second: 'b' })]).toEqual([
    'and',
    'And',
    'a b',
  ])
  // Angle brackets are kept as plain characters, because the formatter is told to ignore tags.
  expect(intl('count', { count: 2, layer: 'A' })).toBe('2 lines <A>')
  expect(intl('quote', { name: 'B' })).toBe("it's B")
  // An empty text counts as none, and "toString" exists only on the prototype of the table, so
  // both identifiers come back.
  expect([intl('constructor'), intl('toString')]).toEqual(['constructor', 'toString'])
  expect(page.changeLanguage('cn')('connection', { first: 'a', second: 'b' })).toBe('ab')
})

test('temporary messages last until the messages are built again', () => {
  const page = new IntlShapeHelper(memoryTextStorage())
  // Without `overlay` the built-in "and" keeps its text, while "extra" is free and gets one.
  const intl = page.changeLanguage('en', { and: '&', extra: 'x' }, { overlay: false })
  expect([intl('and'), intl('extra')]).toEqual(['and', 'x'])
  // The language is the same and nothing was registered, so the new temporary text is dropped
  // unless `force` is given.
  page.changeLanguage('en', { extra: 'y' })
  expect(intl('extra')).toBe('x')
  page.changeLanguage('en', { extra: 'y' }, { force: true })
  expect(intl('extra')).toBe('y')
  // Registering for the language on show rebuilds its messages without temporary ones, so "extra"
  // falls back to its identifier.
  page.registerIntlMessages('en', { more: 'z' })
  expect([intl('extra'), intl('more')]).toEqual(['extra', 'z'])
})

test('registered texts leave present ones alone on request and may appear later', () => {
  const page = new IntlShapeHelper(memoryTextStorage())
  const intl = page.changeLanguage('en')
  // One text is written, "a"; "and" counts as present because it is built in.
  expect(page.registerIntlMessages('en', { and: '&', a: '1' }, { overlay: false })).toBe(1)
  expect(intl('and')).toBe('and')
  // Now only registered texts count as present: "and" is written over the built-in one, and "a"
  // keeps "1".
  expect(page.registerIntlMessages('en', { and: '&', a: '2' }, { overlay: false, checkBuiltIn: false })).toBe(1)
  expect([intl('and'), intl('a')]).toEqual(['&', '1'])
  expect(page.registerIntlMessages('de', { a: '1' })).toBe(0)
  // The table has the text at once, but the formatter gets it only when `changeLanguage` is
  // called, even for the same language.
  page.registerIntlMessages('en', { late: 'now' }, { delayEffect: true })
  expect(intl('late')).toBe('late')
  page.changeLanguage('en')
  expect(intl('late')).toBe('now')
  page.registerIntlMessages('en', {}, { clear: true })
  expect(intl('a')).toBe('a')
})

test('views find the formatter among the global properties', () => {
  const page = new IntlShapeHelper(memoryTextStorage())
  const properties: Record<string, any> = {}
  // Bound before any texts or language are set: it keeps working because later changes update this
  // same object.
  expect(page.uiBind(properties)).toBe(properties['$intl'])
  page.registerFeatureMessages(trim)
  page.changeLanguage('tw')
  expect([properties['$formatMessage']('cmd.trim'), properties['$intl'].locale]).toEqual(['修剪', 'zh-TW'])
})
