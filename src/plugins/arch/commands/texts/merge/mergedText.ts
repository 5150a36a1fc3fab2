/*
 * Turns several single-line texts into the record of one new text. The sources are first put in
 * reading order; the first of them then gives the layer, colour, rotation, look and default place,
 * while the contents of all are joined in that order. Both plain and architectural texts are
 * taken, and small helpers hide where each kind keeps its content and its letters. Nothing is
 * changed in the drawing here: the caller gets a description to preview or store.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { isDbMultiText } from '#database/entities/multiText/multiText.ts'
import { isWide } from '#database/entities/text/characters.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { ArchType } from '../../../shared/names.ts'
import { type DbArchText, isDbArchText } from '../../../shared/texts/archText.ts'
import { type ArchTextProps, writtenText } from '../../../shared/texts/layout.ts'
import type { Placed } from '../../shared/archCmd.ts'

export type MergeMode = 'row' | 'rows'
type SourceText = DbArchText | DbMultiText

/** On paper, between stacked rows, whatever their height. */
const ROW_GAP = 1.5

const contentOf = (text: SourceText): string =>
  isDbArchText(text) ? text.customedProps.content : writtenText(text.attrs.delta)

/** Single lines. */
export const isMergeable = (entity: DbEntity): entity is SourceText =>
  (isDbArchText(entity) || isDbMultiText(entity)) && !contentOf(entity).trim().includes('\n')

const shownOf = (text: SourceText): DbMultiText => (isDbArchText(text) ? text.getTextModel() : text)

/** The lower left corner of the letters. */
function cornerOf(text: SourceText): Point {
  const { leftBottom } = shownOf(text).getTextAreaAroundPoints()
  return leftBottom
}

/** As they are read: from the top to the bottom, then from left to right, as the first of them lies. */
export function inReadingOrder(texts: readonly SourceText[]): SourceText[] {
  // Needs at least one text, as the first given one sets the angle and the line height. Turning
  // all corners back by its rotation lets slanted texts be compared by plain x and y.
  const [first] = texts
  const turn = -toRadian(first.attrs.rotate)
  const places = texts.map((text) => ({ text, ...rotateVector(cornerOf(text), turn) }))
  const halfHeight = shownOf(first).height / 2
  const lines: (typeof places)[] = []
  for (const place of places.sort((a, b) => b.y - a.y)) {
    // Each text is measured against the first one of its line, so small steps can't add up. With a
    // height of 4, corners at y 10 and 9 share a line, while 7.5 is 2.5 below the first and opens
    // a new one.
    const line = lines.at(-1)
    if (line && line[0].y - place.y < halfHeight) line.push(place)
    else lines.push([place])
  }
  return lines.flatMap((line) => line.sort((a, b) => a.x - b.x).map(({ text }) => text))
}

/** Chinese characters stand beside each other, words apart. */
export const joinWords = (contents: readonly string[]): string =>
  contents.reduce((all, next) => {
    // "Room", "12" and "室" become "Room 12室". An empty piece adds no blank.
    const isClose = !all || !next || isWide(all.at(-1) as string) || isWide(next[0])
    return all + (isClose ? '' : ' ') + next
  }, '')

/**
 * A plain text has its size in drawing units, so it is divided by the scale: 300 at a scale of 100
 * becomes 3 with a ratio of 100, which multiply to 300 again.
 */
function lookOf(text: SourceText, scale: number): Partial<ArchTextProps> {
  if (!isDbArchText(text))
    return { fontSize: text.getFontSize() / scale, drawingRatio: scale, textStyleId: text.attrs.textStyleId }
  const { fontSize, drawingRatio, textStyleId, widthFactor, color } = text.customedProps
  return { fontSize, drawingRatio, textStyleId, ...(widthFactor !== undefined && { widthFactor }), color }
}

/** One text in place of several. It looks like the first of them, and begins there or at `at`. */
export function mergedText(texts: readonly SourceText[], mode: MergeMode, scale: number, at?: Point): Placed {
  const [first, ...others] = inReadingOrder(texts)
  const contents = [first, ...others].map((text) => contentOf(text).trim())
  const look = lookOf(first, scale)
  const size = (look.fontSize ?? 0) * (look.drawingRatio ?? 1)
  const { layerId, color, rotate } = first.attrs
  const corner = at ?? cornerOf(first)
  const common = { layerId, color, rotate }
  if (mode === 'row')
    return {
      ...{ typeName: ArchType.ARCH_TEXT, ...common, position: corner },
      customedProps: { ...look, content: joinWords(contents), alignment: 'start', verticalMode: 1 },
    }
  // The corner is at the bottom of the first line, so the position goes up by one letter height,
  // along the turned text. The gap is given relative to that height: a ratio of 100 and a size of
  // 300 make a factor of 0.5.
  return {
    ...{ typeName: ArchType.ARCH_MULTILINE_TEXT, ...common },
    position: add(corner, rotateVector({ x: 0, y: size }, toRadian(rotate))),
    customedProps: {
      ...{ ...look, content: contents.join('\n'), textAlign: 'LEFT', width: 0, adapteText: true },
      lineSpacingFactor: (ROW_GAP * (look.drawingRatio ?? 1)) / size,
    },
  }
}
