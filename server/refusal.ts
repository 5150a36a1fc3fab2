import type { ErrorBody } from '#common/protocol/records.ts'
import { type RefusalCode, refusals } from '#common/protocol/refusals.ts'

/** What a refusal is about: fills the names in its text, and is handed on to the page. */
type About = Readonly<Record<string, string | number | undefined>>

const textOf = (code: RefusalCode, language: 'en' | 'cn' | 'tw' | 'ru', about: About = {}) =>
  refusals[code][language].replace(/\{(\w+)\}/g, (_, name: string) => String(about[name] ?? ''))

/** An answer that says no. Every kind has its row in `common/protocol/refusals.ts`. */
export class Refusal extends Error {
  readonly status: number

  constructor(
    readonly code: RefusalCode,
    readonly about?: About,
  ) {
    super(textOf(code, 'en', about))
    this.status = refusals[code].status
  }

  /** For the few pages that the server writes itself. */
  textIn(language: 'en' | 'cn' | 'tw' | 'ru'): string {
    return textOf(this.code, language, this.about)
  }

  get body(): ErrorBody {
    return { error: { code: this.code, message: this.message }, fieldErrors: this.about ? [this.about] : [] }
  }
}

/** For what no program of ours sends: `field` tells its developer where to look. */
export function mustBe(condition: unknown, field: string): asserts condition {
  if (!condition) throw new Refusal('REQUEST_FAIL', { field })
}

/** What a request says where a text or a number belongs. Anything else may have no text at all. */
export const asText = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' ? String(value) : ''
