import { plainSigns } from '#common/page/typing.ts'
import type { ShownKeyword } from './inputPort.ts'
import type { Keyword } from './vocabulary.ts'

export interface KeywordHost {
  /** Those that start an extra input come first. */
  readonly virtualStageHotkeys: readonly Keyword[]
  readonly intl: { formatMessage(id: string): string }
  readonly inputViewController: { clearAcquireInput(): void }
  record(name: string, attrs?: unknown): void
}

/** The keywords of the prompt on show. */
export class KeywordInput {
  keywords: readonly Keyword[] = []

  constructor(private readonly host: KeywordHost) {}

  /** By its letters, by its text, or for an empty line the default one. */
  find(text: string): Keyword | undefined {
    const letters = plainSigns(text).toUpperCase()
    return [...this.host.virtualStageHotkeys, ...this.keywords].find(
      ({ abbreviation, intlId, isDefault }) =>
        (letters && abbreviation?.toUpperCase() === letters) ||
        (text && this.host.intl.formatMessage(intlId) === text) ||
        (!text && isDefault),
    )
  }

  /** Whether the letters typed so far choose a keyword that doesn't wait for Enter. */
  isComplete(text: string): boolean {
    return text !== '' && this.find(text)?.skipEnter === true
  }

  handle(text: string): boolean {
    const keyword = this.find(text)
    if (!keyword) return false
    const { abbreviation = '', value = abbreviation } = keyword
    this.host.record('keyword', `-${abbreviation.toUpperCase()}`)
    // The step that begins now may already show what it takes.
    this.host.inputViewController.clearAcquireInput()
    keyword.handle?.(value)
    return true
  }

  /** "Close(C)": the letters stand in brackets behind the text. */
  shown(): ShownKeyword[] {
    return this.keywords.map(({ intlId, abbreviation }) => {
      const title = this.host.intl.formatMessage(intlId)
      return { title: abbreviation ? `${title}(${abbreviation.toUpperCase()})` : title, abbreviation }
    })
  }
}
