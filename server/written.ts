import { Readable } from 'node:stream'
import { pause } from './slices.ts'

const PIECE = 64 * 1024

/**
 * An answer that is JSON already. Its pieces are fetched while there is room for them: what is stored goes out as it is,
 * and however much somebody asks for, the server holds little of it at a time.
 */
export class Written<T = unknown> {
  /** Never set: says what the text means. */
  declare readonly value?: T

  constructor(readonly pieces: Iterable<string> | AsyncIterable<string>) {}
}

/** A JSON list of stored texts. What isn't there any more is left out. */
export function* listOf(texts: Iterable<string | undefined>): Generator<string> {
  let before = '['
  for (const text of texts) {
    if (text === undefined) continue
    yield before + text
    before = ','
  }
  yield before === '[' ? '[]' : ']'
}

/** The form in which most services answer. */
export function* inResult(pieces: Iterable<string>): Generator<string> {
  yield '{"result":'
  yield* pieces
  yield '}'
}

/** A stored record with further fields: of two with one name the last counts. */
export const withFields = (text: string, fields: object): string =>
  text === '{}' ? JSON.stringify(fields) : `${text.slice(0, -1)},${JSON.stringify(fields).slice(1)}`

/** In larger pieces, between which others are served. */
export async function* inTime(pieces: Written['pieces']): AsyncGenerator<string> {
  let text = ''
  for await (const piece of pieces) {
    text += piece
    if (text.length < PIECE) continue
    yield text
    text = ''
    await pause()
  }
  yield text
}

export const streamOf = ({ pieces }: Written): Readable => Readable.from(inTime(pieces), { objectMode: false })
