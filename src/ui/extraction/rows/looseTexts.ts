import type { Point } from '#geometry/base/types.ts'
import { distance, midPoint, samePoint } from '#geometry/base/vec.ts'

/** Drawings from elsewhere may have sizes in pieces: "25", "+0.1" and "-0.2" are three texts. Here they are one again. */

export interface TextRecord {
  text: string
  position: Point
  fontSize: number
  fontFamily?: string
  /** How far it reaches to the right. */
  width: number
  /** Single-line texts stand closer to each other than those of many lines. */
  isSingle: boolean
  /** It belongs to its neighbours on the line, and to nothing above or below. */
  skipMerge?: boolean
}

const isNumber = (text: string): boolean => /^[+-]?\s*(\d+(\.\d*)?|\.\d+)$/.test(text)
const isDeviation = (text: string): boolean => /^[+-]/.test(text) && isNumber(text)
const beginsWithNumber = (text: string): boolean => isNumber(text) || /^\d/.test(text)

/** The nearest number on the same line. */
export function findNearNumber(
  target: TextRecord,
  records: readonly TextRecord[],
  getLeft: boolean,
): TextRecord | undefined {
  const { position, fontSize } = target
  let [best, least]: [TextRecord | undefined, number] = [undefined, Infinity]
  for (const record of records) {
    const { x, y } = record.position
    if (getLeft ? x >= position.x : x <= position.x) continue
    const tolerance = Math.min(1, 0.2 * Math.min(fontSize, record.fontSize))
    if (!beginsWithNumber(record.text) || Math.abs(y - position.y) >= tolerance) continue
    const gap = distance(record.position, position)
    if (gap < least) [best, least] = [record, gap]
  }
  return best
}

/** The number straight above or below: the other one of two deviations. */
export function getNearVertical(target: TextRecord, records: readonly TextRecord[]): TextRecord | undefined {
  const wide = records.filter(({ text }) => isDeviation(text)).length === 2 ? 5 : 3
  return records.find((record) => {
    if (record.skipMerge || record === target || samePoint(record.position, target.position)) return false
    const isPair = isDeviation(record.text) && (!target.isSingle || isDeviation(target.text))
    const near = isPair ? wide : target.isSingle ? 0.5 : 1
    const reach = target.isSingle ? 2 * record.fontSize : 3 * target.fontSize
    return (
      isNumber(record.text) &&
      Math.abs(record.position.x - target.position.x) < near &&
      Math.abs(record.fontSize - target.fontSize) < 0.1 &&
      Math.abs(record.position.y - target.position.y) < reach
    )
  })
}

/** The line on which two stacked texts and their nominal size stand. */
export function getTargetPositionY(first: TextRecord, second: TextRecord, records: readonly TextRecord[]): number {
  const others = records.filter(({ position, text }) => {
    const isOwn = samePoint(position, first.position) || samePoint(position, second.position)
    return !isOwn && !isDeviation(text)
  })
  const stands = (y: number, tolerance: number) => others.find(({ position }) => Math.abs(position.y - y) < tolerance)
  const middle = midPoint(first.position, second.position).y
  return (
    stands(first.position.y, 1)?.position.y ??
    stands(second.position.y, 1)?.position.y ??
    (stands(middle, 2) ? middle : first.position.y)
  )
}

/** From the upper left to the lower right. */
export function sortTextByPosition(records: TextRecord[]): void {
  const tolerance = (records[0]?.fontSize ?? 1) < 1 ? 0.1 : 1
  records.sort(({ position: a }, { position: b }) => (Math.abs(a.y - b.y) < tolerance ? a.x - b.x : b.y - a.y))
}

/** Marks what belongs together on one line: "25", "±" and "0.1". */
export function findNoNeedMergeText(records: readonly TextRecord[]): void {
  for (const record of records) {
    if (record.skipMerge) continue
    const { text, fontFamily } = record
    const left = /^[-±`]/.test(text) ? findNearNumber(record, records, true) : undefined
    if (!left) continue
    if (text === '±' || text === '-' || (text === '`' && fontFamily === 'gdt')) {
      const right = findNearNumber(record, records, false)
      if (right) for (const one of [left, right]) one.skipMerge = true
    } else if (text !== '`') {
      for (const one of [left, record]) one.skipMerge = true
    }
  }
}

/** Gaps between the pieces of one size, relative to the height of its letters. */
const MOST_GAP = 1.2

const follows = (left: TextRecord, right: TextRecord): boolean => {
  const gap = right.position.x - left.position.x - left.width
  return Math.abs(gap) < MOST_GAP * left.fontSize
}

export interface MergedText<T> {
  /** The nominal size comes first. */
  pieces: T[]
  text: string
}

/** Sizes whose pieces are texts of their own. What stands alone is left out. */
export function mergeLooseTexts<T extends TextRecord>(given: readonly T[]): MergedText<T>[] {
  const records = [...given]
  sortTextByPosition(records)
  const used = new Set<TextRecord>()
  const merged: MergedText<T>[] = []
  const merge = (text: string, ...pieces: TextRecord[]) => {
    if (pieces.some((piece) => used.has(piece))) return
    for (const piece of pieces) used.add(piece)
    merged.push({ pieces: pieces as T[], text })
  }
  /** A deviation with the one above or below it, and the size before them. */
  const mergeStacks = (isPartner: (text: string) => boolean) => {
    for (const record of records) {
      if (!isDeviation(record.text) || used.has(record)) continue
      const partner = getNearVertical(record, records)
      if (!partner || !isPartner(partner.text)) continue
      const [upper, lower] = record.position.y > partner.position.y ? [record, partner] : [partner, record]
      const x = Math.min(upper.position.x, lower.position.x)
      const place = { ...record, position: { x, y: getTargetPositionY(upper, lower, records) } }
      const nominal = findNearNumber(place, records, true)
      if (nominal && follows(nominal, place))
        merge(`${nominal.text} ${upper.text}/${lower.text}`, nominal, upper, lower)
    }
  }
  // Two deviations are a pair, also when one stands on the line of the size. Other numbers may belong to that line.
  mergeStacks(isDeviation)
  findNoNeedMergeText(records)
  mergeStacks((text) => Number(text) === 0)
  for (const record of records) {
    const { text } = record
    if (!/^[±-]/.test(text)) continue
    const left = findNearNumber(record, records, true)
    if (!left || !follows(left, record)) continue
    const right = text.length === 1 ? findNearNumber(record, records, false) : undefined
    if (text.length > 1) merge(`${left.text} ${text}`, left, record)
    else if (right && follows(record, right)) merge(`${left.text} ${text}${right.text}`, left, record, right)
  }
  return merged
}
