import { createIntl, createIntlCache, type IntlShape } from '@formatjs/intl'
import { EventManager } from '../events.ts'
import type { Texts } from '../feature.ts'
import type { MessageValues } from './notify.ts'
import { localTexts, readLocal, type TextStorage, writeLocal } from '../page/storage.ts'

export const Language = { en: 'en', ru: 'ru', cn: 'cn', tw: 'tw' } as const
export type Language = keyof typeof Language
export const DEFAULT_LANGUAGE: Language = 'cn'

export const LANGUAGE_LOCALES: readonly { lang: Language; locale: string; name: string }[] = [
  { lang: 'en', locale: 'en', name: 'English' },
  { lang: 'ru', locale: 'ru', name: 'Русский' },
  { lang: 'cn', locale: 'zh-CN', name: '简体中文' },
  { lang: 'tw', locale: 'zh-TW', name: '繁體中文' },
]

const STORAGE_KEY = 'language'

type Table = Record<string, string>

/** English texts that can begin a sentence take their capital when the value `upper` is true. */
const builtIn: Readonly<Record<string, Readonly<Table>>> = {
  en: {
    and: '{upper, select, true {And} other {and}}',
    or: '{upper, select, true {Or} other {or}}',
    connection: '{first} {second}',
    enterFullEditor: 'Edit Mode',
  },
  ru: {
    and: '{upper, select, true {И} other {и}}',
    or: '{upper, select, true {Или} other {или}}',
    connection: '{first} {second}',
    enterFullEditor: 'Режим редактирования',
  },
  cn: { and: '和', or: '或', connection: '{first}{second}', enterFullEditor: '编辑模式' },
  tw: { and: '和', or: '或', connection: '{first}{second}', enterFullEditor: '編輯模式' },
}

export const convertLanguage = (language: string): string =>
  LANGUAGE_LOCALES.find(({ lang }) => lang === language)?.locale ?? language

/** The supported language that is closest to the browser's. */
export function getSupportedLangFromBrowser(tag = globalThis.navigator?.language ?? ''): Language {
  if (tag.startsWith('en')) return 'en'
  if (tag.startsWith('ru')) return 'ru'
  if (tag === 'zh' || tag === 'zh-CN') return 'cn'
  if (tag === 'zh-TW' || tag === 'zh-HK' || tag.startsWith('zh-Hant')) return 'tw'
  return DEFAULT_LANGUAGE
}

/** The pages that manage files beside this one know two languages, and keep theirs here. */
const FILES_KEY = 'lang'
const filesLanguage = (language: string): 'zh' | 'en' => (language === 'cn' || language === 'tw' ? 'zh' : 'en')

/** The language that the user chose on this machine, here or last in the pages for files. */
export function readIntlByLocalStorage(defaultValue?: Language, storage: TextStorage = localTexts): Language {
  const stored = readLocal<{ name?: unknown } | null>(STORAGE_KEY, null, storage)
  const found = LANGUAGE_LOCALES.find(({ lang }) => lang === stored?.name)
  const language = found?.lang ?? defaultValue ?? getSupportedLangFromBrowser()
  const other = readLocal<{ value?: unknown } | null>(FILES_KEY, null, storage)?.value
  if (typeof other !== 'string' || (other === 'zh') === (filesLanguage(language) === 'zh')) return language
  return other === 'zh' ? 'cn' : 'en'
}

type MessageId = string | { id: string }
type Operations = Pick<
  IntlShape,
  'formatDate' | 'formatTime' | 'formatRelativeTime' | 'formatDisplayName' | 'formatNumber' | 'formatList'
>

/** Stays the same object in every language. Called as a function, it formats a message. */
export interface MessageFormatter extends Operations {
  (id: MessageId, values?: MessageValues): string
  readonly locale: string
  readonly messages: Readonly<Table>
  /** The text of a message in the language of the page; an identifier without a text comes back unchanged. */
  formatMessage(id: MessageId, values?: MessageValues): string
}

function createFormatter() {
  const cache = createIntlCache()
  let made: IntlShape | undefined
  // Making one is dear, and the first texts of a page are plain.
  const shape = () => {
    made ??= createIntl({ locale: formatter.locale, messages: formatter.messages }, cache) as IntlShape
    return made
  }

  function formatMessage(message: MessageId, values?: MessageValues): string {
    const id = typeof message === 'string' ? message : message.id
    const text = Object.hasOwn(formatter.messages, id) ? formatter.messages[id] : ''
    if (!text) return id
    // Most texts are plain: only these signs mean something to the formatter.
    if (!/[{']/.test(text)) return text
    return shape().formatMessage({ id }, { upper: false, ...values }, { ignoreTag: true })
  }

  const formatter = Object.assign((id: MessageId, values?: MessageValues) => formatMessage(id, values), {
    locale: 'en',
    messages: {} as Table,
    formatMessage,
    formatDate: (...args) => shape().formatDate(...args),
    formatTime: (...args) => shape().formatTime(...args),
    formatRelativeTime: (...args) => shape().formatRelativeTime(...args),
    formatDisplayName: (...args) => shape().formatDisplayName(...args),
    formatNumber: (...args) => shape().formatNumber(...args),
    formatList: (...args: Parameters<Operations['formatList']>) => shape().formatList(...args) as string,
  } satisfies Operations & Record<string, unknown>)

  function update(locale: string, messages: Table): void {
    made = undefined
    Object.assign(formatter, { locale, messages })
  }
  return { formatter: formatter as MessageFormatter, update }
}

interface ChangeOptions {
  /** Temporary messages replace those that are there. */
  overlay?: boolean
  /** Also when the language stays the same. */
  force?: boolean
}

interface RegisterOptions {
  /** Forgets first what was registered before. */
  clear?: boolean
  /** Replaces texts that are there. */
  overlay?: boolean
  /** Without `overlay`, built-in texts count as there too. */
  checkBuiltIn?: boolean
  /** The texts appear at the next `changeLanguage`. */
  delayEffect?: boolean
}

/** The messages of a page and the language in which it shows them. */
export class IntlShapeHelper {
  /** Whether a language was chosen; until then texts appear in the default one. */
  inited = false
  language: string = DEFAULT_LANGUAGE
  readonly eventChangeLanguage = new EventManager<[language: string]>('changeLanguage')
  private readonly registered: Record<string, Table> = { en: {}, ru: {}, cn: {}, tw: {} }
  /** Texts of features that the tables of these languages don't have yet: a page shows one language. */
  private readonly waiting: Record<string, Readonly<Record<string, Texts>>[]> = { en: [], ru: [], cn: [], tw: [] }
  private readonly current = createFormatter()
  private tablesChanged = false

  constructor(private readonly storage: TextStorage = localTexts) {
    this.apply(this.language, this.messagesOf(this.language))
  }

  get intl(): MessageFormatter {
    return this.current.formatter
  }

  private messagesOf(language: string): Table {
    return { ...builtIn[language], ...this.tableOf(language) }
  }

  private tableOf(language: string): Table | undefined {
    const table = this.registered[language]
    // What has no text in a language stands there in English.
    for (const messages of this.waiting[language]?.splice(0) ?? [])
      for (const [id, texts] of Object.entries(messages)) table[id] = texts[language as Language] ?? texts.en
    return table
  }

  private apply(language: string, messages: Table): void {
    this.language = language
    this.tablesChanged = false
    this.current.update(convertLanguage(language), messages)
  }

  /** Listeners run while the formatter still speaks the earlier language. */
  changeLanguage = (
    language: string,
    tempLocaleMessages: Table = {},
    { overlay = true, force = false }: ChangeOptions = {},
  ): MessageFormatter => {
    const messages = this.messagesOf(language)
    for (const [id, text] of Object.entries(tempLocaleMessages)) if (overlay || !messages[id]) messages[id] = text
    this.eventChangeLanguage.dispatch(language)
    if (!this.inited || force || this.tablesChanged || convertLanguage(language) !== this.intl.locale) {
      writeLocal(STORAGE_KEY, { name: language }, this.storage)
      const files = readLocal<object | null>(FILES_KEY, null, this.storage)
      if (files) writeLocal(FILES_KEY, { ...files, value: filesLanguage(language) }, this.storage)
      this.inited = true
      this.apply(language, messages)
    }
    return this.intl
  }

  /** Returns how many texts were written. */
  registerIntlMessages = (
    language: string,
    messages: Table,
    { clear = false, overlay = true, checkBuiltIn = true, delayEffect = false }: RegisterOptions = {},
  ): number => {
    if (clear) {
      this.waiting[language]?.splice(0)
      this.registered[language] = {}
    }
    const table = this.tableOf(language)
    if (!table) return 0
    const isThere = (id: string) => Boolean(table[id] || (checkBuiltIn && builtIn[language]?.[id]))
    const entries = Object.entries(messages).filter(([id]) => overlay || !isThere(id))
    for (const [id, text] of entries) table[id] = text
    if (language === this.language) {
      if (delayEffect) this.tablesChanged = true
      else if (this.inited) this.changeLanguage(language, {}, { force: true })
      else this.apply(language, this.messagesOf(language))
    }
    return entries.length
  }

  /** Messages as features bring them: for each identifier its text in every language. */
  registerFeatureMessages = (messages: Readonly<Record<string, Texts>>): void => {
    for (const { lang } of LANGUAGE_LOCALES) this.waiting[lang].push(messages)
    this.registerIntlMessages(this.language, {})
  }

  /** Puts the formatter and its operations where the views of a page look for them. */
  uiBind = (globalProperties: Record<string, unknown>): MessageFormatter => {
    const { intl } = this
    Object.assign(globalProperties, {
      $intl: intl,
      $formatMessage: intl.formatMessage,
      $formatDate: intl.formatDate,
      $formatTime: intl.formatTime,
      $formatRelativeTime: intl.formatRelativeTime,
      $formatDisplayName: intl.formatDisplayName,
      $formatNumber: intl.formatNumber,
      $formatList: intl.formatList,
    })
    return intl
  }
}

/** The texts of the page; tests make their own. */
export const intlHelper = new IntlShapeHelper()
export const { changeLanguage, registerIntlMessages, registerFeatureMessages, uiBind, eventChangeLanguage } = intlHelper
export const getIntl = (): MessageFormatter => intlHelper.intl
export const $intl = getIntl()
export const { formatMessage } = $intl
/** Of the user. The pages that the server writes, such as the list of drawings, follow it as well. */
export function chooseLanguage(language: string): void {
  // biome-ignore lint/suspicious/noDocumentCookie: not all browsers have the cookie store
  document.cookie = `velmora-language=${convertLanguage(language)}; path=/; max-age=31536000; samesite=lax`
  changeLanguage(language)
}
export const intlIdToLocalName = (id: string): string => formatMessage(id)
export const isEnLang = (): boolean => intlHelper.language === 'en'
