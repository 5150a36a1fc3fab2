import { textTargetOf } from '#commands/draw/multiText/textTarget.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { symbolReplaceList } from '#database/entities/text/controlCodes.ts'
import { getDelta, type TextRun } from '#database/entities/text/delta.ts'
import { keepLinks } from '#database/entities/block/connectedCopies.ts'
import type { Point } from '#geometry/base/types.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { isDbArchText } from '../../../shared/texts/archText.ts'
import { type Counter, counterAt } from './counting.ts'

/** Texts, and annotations that can be copied with another text in them. */
export const isCountable = (entity: DbEntity): boolean =>
  isDbMultiText(entity) || isDbArchText(entity) || 'getIncrementTextEntity' in entity

/** Where a letter of a layout comes from. */
interface Origin {
  run: number
  at: number
  /** What the layout shows for it. */
  sign: string
}

/** Codes are one sign, and so is all that stands in a circle. */
const originsOf = (runs: readonly TextRun[]): Origin[] =>
  runs.flatMap(({ insert, attributes }, run): Origin[] => {
    if (attributes?.circle) return [{ run, at: 0, sign: insert }]
    let at = 0
    return symbolReplaceList(insert).flatMap(({ text, key }) =>
      [...text].map((sign) => {
        const origin = { run, at, sign }
        at += (key ?? sign).length
        return origin
      }),
    )
  })

/** Where each letter comes from, in the order of their frames. */
export function lettersIn(text: DbMultiText, runs: readonly TextRun[]): (Origin | undefined)[] {
  const origins = originsOf(runs)
  let next = 0
  // Blanks at the end of a line and the line breaks have no letter.
  return text
    .getTextLayout()
    .flatMap((row) => row.letters)
    .map(({ circle, character }) => {
      while (next < origins.length && origins[next].sign !== (circle ?? character)) next++
      return origins[next++]
    })
}

/** The place in the content of the letter at a point of the drawing. */
function letterAt(text: DbMultiText, runs: readonly TextRun[], point: Point): Origin | undefined {
  const hit = text.getCharBboxArray().findIndex((frame) => isPointInPoly(point, frame))
  if (hit < 0) return undefined
  const letters = text.getTextLayout().flatMap((row) => row.letters)
  const origin = lettersIn(text, runs)[hit]
  return letters[hit].circle === undefined ? origin : inCircle(text, letters, hit, origin, point)
}

function inCircle(
  text: DbMultiText,
  letters: readonly { circle?: string }[],
  hit: number,
  origin: Origin | undefined,
  point: Point,
): Origin | undefined {
  const before = letters.slice(0, hit).filter(({ circle }) => circle !== undefined).length
  const inner = text.getOtherModels().filter(isDbMultiText)[before]
  const at = inner && letterAt(inner, inner.getDelta(), point)?.at
  // Beside the letters the circle itself was meant.
  return origin && { ...origin, at: at ?? 0 }
}

/** A text of an entity with what counts on in it. */
export interface CountedText extends Counter {
  /** A copy: colleagues may change the entity, or erase it. */
  source: DbEntity
  /** Where the text was clicked. */
  point: Point
  run: number
}

export function countedTextAt(entity: DbEntity, point: Point): CountedText | undefined {
  const target = textTargetOf(entity, point)
  const text = target?.textIn(entity)
  if (!target || !isDbMultiText(text)) return undefined
  const runs = getDelta(target.attrs.delta)
  const origin = letterAt(text, runs, point)
  const counter = origin && counterAt(runs[origin.run].insert, origin.at)
  if (!counter) return undefined
  const source = entity.clone()
  keepLinks([entity], [source])
  return { ...counter, source, point, run: origin.run }
}

/** A copy that says something else in this place. */
export function withCounter({ source, point, run, start, token }: CountedText, next: string): DbEntity {
  const copy = source.clone()
  const target = textTargetOf(copy, point)
  if (!target) return copy
  const runs = getDelta(target.attrs.delta).map((one, i) =>
    i === run ? { ...one, insert: one.insert.slice(0, start) + next + one.insert.slice(start + token.length) } : one,
  )
  for (const [object, record] of target.changed({ ...target.attrs, delta: JSON.stringify(runs) }))
    object.replaceAttrs(record)
  return copy
}
