/**
 * How axes are numbered. Main axes count 1 2 3 or A B C; an attached one is named after the main axis before it, so that
 * 2/3 is the second after axis 3, and 1/0A stands right before axis A.
 */

/** How numbers count on: "changeNum" counts what they begin with. */
export type CountingRule = 'changeNum' | (string & {})

export const isAttached = (number: string): boolean => number.includes('/')

const plusOne = (digits: string): string => String(BigInt(digits) + 1n).padStart(digits.length, '0')

/** I and O look like 1 and 0, and Z like 2. */
function letterAfter(letter: string): string {
  const isSmall = letter === letter.toLowerCase()
  const upper = letter.toUpperCase()
  const next = upper >= 'Y' ? 'AA' : ({ H: 'J', N: 'P' }[upper] ?? String.fromCharCode(upper.charCodeAt(0) + 1))
  return isSmall ? next.toLowerCase() : next
}

export function numberAfter(number: string, rule?: CountingRule): string {
  const leading = rule === 'changeNum' ? /^\d+/.exec(number)?.[0] : undefined
  if (leading) return plusOne(leading) + number.slice(leading.length)
  const last = /(\d+|[a-z])$/i.exec(number)?.[0]
  if (!last) return `${number}1`
  return number.slice(0, -last.length) + (/\d/.test(last) ? plusOne(last) : letterAfter(last))
}

/** So many numbers, beginning with this one. */
export function numbersFrom(first: string, count: number, rule?: CountingRule): string[] {
  const numbers: string[] = []
  for (let number = first; numbers.length < count; number = numberAfter(number, rule)) numbers.push(number)
  return numbers
}

/**
 * Names the attached axes of a row after the main ones that stand there now. Those between two main axes are named
 * together, where one of them or the main axis before them is `stale`.
 */
function nameAttached(
  numbers: readonly string[],
  attached: readonly boolean[],
  isStale: (place: number) => boolean = () => true,
): string[] {
  const named = [...numbers]
  for (let from = 0; from < numbers.length; from++) {
    if (!attached[from]) continue
    let to = from
    while (attached[to]) to++
    const [before, after] = [numbers[from - 1], numbers[to]] as (string | undefined)[]
    const places = Array.from({ length: to - from }, (_, i) => from + i)
    if ([from - 1, ...places].some(isStale))
      for (const place of places) {
        if (before !== undefined) named[place] = `${place - from + 1}/${before}`
        else if (after !== undefined) named[place] = `${to - place}/0${after}`
      }
    from = to
  }
  return named
}

const firstMain = (numbers: readonly string[]): string | undefined => numbers.find((number) => !isAttached(number))

/** The whole row anew: its main axes count on from the first. */
function renumbered(numbers: readonly string[], attached: readonly boolean[], first: string, rule?: CountingRule) {
  const main = numbersFrom(first, attached.filter((is) => !is).length, rule)
  return nameAttached(
    numbers.map((number, i) => (attached[i] ? number : (main.shift() as string))),
    attached,
  )
}

/** What remains when axes lose their numbers. With `isReorder` the others close up. */
export function numbersWithout(
  numbers: readonly string[],
  isGone: (place: number) => boolean,
  isReorder: boolean,
  rule?: CountingRule,
): string[] {
  const kept = numbers.filter((_, place) => !isGone(place))
  const first = firstMain(numbers)
  return isReorder && first !== undefined ? renumbered(kept, kept.map(isAttached), first, rule) : kept
}

export interface Addition {
  /** Named after its neighbours. */
  isAttached: boolean
  isReorder: boolean
  /** Of a main axis, when the others don't count on. */
  number?: string
}

/** The row with one more axis at a place. */
export function numbersWith(
  numbers: readonly string[],
  place: number,
  { isAttached: isNewAttached, isReorder, number }: Addition,
  rule?: CountingRule,
): string[] {
  const first = firstMain(numbers)
  const next = numbers.toSpliced(place, 0, number ?? '')
  const attached = next.map((one, i) => (i === place ? isNewAttached : isAttached(one)))
  if (isReorder) return renumbered(next, attached, first ?? '1', rule)
  // Without any main axis there is nothing to be named after.
  if (isNewAttached && first === undefined) next[place] = numberAfter(numbers[place - 1] ?? '')
  return nameAttached(next, attached, (one) => one === place)
}

/** For a new main axis among others that keep their numbers: the next one, or what an attached one would be called. */
export function proposedNumber(numbers: readonly string[], place: number, rule?: CountingRule): string {
  const before = numbers.slice(0, place).findLast((number) => !isAttached(number))
  const next = before === undefined ? undefined : numberAfter(before, rule)
  if (next !== undefined && !numbers.includes(next)) return next
  return numbersWith(numbers, place, { isAttached: true, isReorder: false })[place]
}

export type SwitchMode = 'MAIN_TO_ATTACH' | 'ATTACH_TO_MAIN' | 'AUTO_SWITCH'

/** Picked main axes become attached ones, or the other way round. */
export function numbersSwitched(
  numbers: readonly string[],
  isPicked: (place: number) => boolean,
  { mode, isReorder }: { mode: SwitchMode; isReorder: boolean },
  rule?: CountingRule,
): string[] {
  const was = numbers.map(isAttached)
  const attached = was.map((is, place) => {
    if (!isPicked(place)) return is
    return mode === 'AUTO_SWITCH' ? !is : mode === 'MAIN_TO_ATTACH'
  })
  const isChanged = (place: number) => attached[place] !== was[place]
  if (!numbers.some((_, place) => isChanged(place))) return [...numbers]
  const ownPart = (number: string) => number.slice(number.lastIndexOf('/') + 1)
  const first = attached.indexOf(false)
  if (isReorder && first >= 0) return renumbered(numbers, attached, firstMain(numbers) ?? ownPart(numbers[0]), rule)
  let before: string | undefined
  const next = numbers.map((number, place) => {
    if (attached[place]) return number
    if (isChanged(place)) before = before === undefined ? ownPart(number) : numberAfter(before, rule)
    else before = number
    return before
  })
  const named = nameAttached(next, attached, isChanged)
  // Those before all main axes keep the number that they had.
  const leading = first < 0 ? numbers.length : first
  return named.map((number, place) => {
    if (place >= leading) return number
    return isChanged(place) ? `1/${numbers[place]}` : numbers[place]
  })
}
