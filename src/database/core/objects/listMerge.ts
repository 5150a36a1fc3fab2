/** Lists of things, such as the rows of a table, that two people have changed at once. */

type Same = (a: unknown, b: unknown) => boolean
type Merge = (present: unknown, from: unknown, to: unknown) => unknown

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/** More pairs than that aren't compared one by one. */
const MOST_COMPARED = 20_000

const nameOf = (thing: unknown): unknown => (isObject(thing) ? (thing.id ?? thing.cid) : undefined)
const areNamed = (list: readonly unknown[]): boolean =>
  new Set(list.map(nameOf)).size === list.length && list.every((one) => nameOf(one) !== undefined)

/** How much of one thing is in another, from 0 to 1. */
function likeness(a: unknown, b: unknown, same: Same): number {
  if (!isObject(a) || !isObject(b) || Array.isArray(a) !== Array.isArray(b)) return same(a, b) ? 1 : 0
  const keys = [...new Set([...Object.keys(a), ...Object.keys(b)])]
  return keys.filter((key) => same(a[key], b[key])).length / (keys.length || 1)
}

/** What is laid over another object, which has an identifier and only values of its own: each of them stands alone. */
const isLaidOver = (thing: unknown): boolean =>
  nameOf(thing) !== undefined && isObject((thing as { attrs: unknown }).attrs)

function isRenamed(former: unknown, thing: unknown, same: Same): boolean {
  if (!isObject(former) || !isObject(thing) || isLaidOver(former)) return false
  const [{ id: _a, cid: _b, ...before }, { id: _c, cid: _d, ...now }] = [former, thing]
  return Object.keys(now).length > 0 && same(before, now)
}

/** For each thing of a changed list its place in the former one; -1 for a new one. */
function placesIn(from: readonly unknown[], list: readonly unknown[], same: Same): number[] {
  if (areNamed(from) && areNamed(list)) {
    const known = new Map(from.map((one, i) => [nameOf(one), i]))
    const places = list.map((one) => known.get(nameOf(one)) ?? -1)
    // What names another object, as a fitting does a duct that was divided there, is the same thing at that place.
    return places.map((place, i) =>
      place < 0 && i < from.length && !places.includes(i) && isRenamed(from[i], list[i], same) ? i : place,
    )
  }
  const places = list.map(() => -1)
  const least = Math.min(from.length, list.length)
  let begin = 0
  while (begin < least && same(from[begin], list[begin])) places[begin] = begin++
  let end = 0
  while (end < least - begin && same(from[from.length - 1 - end], list[list.length - 1 - end])) {
    end++
    places[list.length - end] = from.length - end
  }
  const free = new Set(Array.from({ length: from.length - begin - end }, (_, i) => begin + i))
  const left = Array.from({ length: list.length - begin - end }, (_, i) => begin + i)
  const take = (at: number, place: number) => {
    places[at] = place
    free.delete(place)
  }
  if (free.size * left.length <= MOST_COMPARED) {
    // What has only gone elsewhere comes before what has changed where it was.
    for (const at of left) {
      const place = [...free].find((one) => same(from[one], list[at]))
      if (place !== undefined) take(at, place)
    }
    if (from.length !== list.length)
      for (const at of left) {
        if (places[at] >= 0) continue
        const [best] = [...free]
          .map((place) => ({ place, like: likeness(from[place], list[at], same) }))
          .sort((a, b) => b.like - a.like)
        if (best?.like >= 0.5) take(at, best.place)
      }
  }
  if (from.length === list.length) for (const at of left) if (places[at] < 0 && free.has(at)) take(at, at)
  return places
}

const isInOrder = (places: readonly number[]): boolean => {
  const known = places.filter((place) => place >= 0)
  return known.every((place, i) => i === 0 || place > known[i - 1])
}

/**
 * Each thing has what either has changed in it, what one has taken out is gone, and what one has put in comes behind the
 * thing behind which he has put it.
 */
export function mergedLists(
  present: readonly unknown[],
  from: readonly unknown[],
  to: readonly unknown[],
  same: Same,
  merge: Merge,
): unknown[] {
  const theirs = placesIn(from, present, same)
  const ours = placesIn(from, to, same)
  // The order is that of whoever has changed it.
  const isOurs = !isInOrder(ours)
  const [list, places, other, otherPlaces] = isOurs ? [to, ours, present, theirs] : [present, theirs, to, ours]
  const merged = (place: number, one: unknown, two: unknown): unknown =>
    isOurs ? merge(two, from[place], one) : merge(one, from[place], two)

  const result: { place: number; thing: unknown }[] = []
  const at = new Map(otherPlaces.map((place, i) => [place, i]))
  /** Where one has taken it out: what the other has changed in it since. */
  const left = (place: number, thing: unknown, isOther: boolean): unknown[] => {
    if (!isLaidOver(thing) || same(from[place], thing)) return []
    const { id, cid } = thing as Record<string, unknown>
    const none = { ...(id !== undefined && { id }), ...(cid !== undefined && { cid }) }
    const kept = isOther ? merged(place, none, thing) : merged(place, thing, none)
    return isLaidOver(kept) ? [kept] : []
  }
  list.forEach((thing, i) => {
    const place = places[i]
    if (place < 0) result.push({ place, thing })
    else if (at.has(place)) result.push({ place, thing: merged(place, thing, other[at.get(place) as number]) })
    else for (const kept of left(place, thing, false)) result.push({ place, thing: kept })
  })
  other.forEach((thing, i) => {
    const place = otherPlaces[i]
    if (place >= 0) {
      if (!places.includes(place)) for (const kept of left(place, thing, true)) result.push({ place, thing: kept })
      return
    }
    const twin = isLaidOver(thing)
      ? result.find((one) => one.place < 0 && nameOf(one.thing) === nameOf(thing))
      : undefined
    if (twin) {
      twin.thing = isOurs ? merge(thing, undefined, twin.thing) : merge(twin.thing, undefined, thing)
      return
    }
    // Both may have put in the same; two empty rows are two.
    const isOne = !isObject(thing) || nameOf(thing) !== undefined
    if (isOne && result.some(({ place, thing: known }) => place < 0 && same(known, thing))) return
    let before = i - 1
    while (before >= 0 && !result.some(({ place, thing: known }) => isBehind(place, known, before))) before--
    const index = before < 0 ? -1 : result.findIndex(({ place, thing: known }) => isBehind(place, known, before))
    result.splice(index + 1, 0, { place: -1, thing })
  })
  return result.map(({ thing }) => thing)

  function isBehind(place: number, known: unknown, before: number): boolean {
    return otherPlaces[before] >= 0 ? place === otherPlaces[before] : known === other[before]
  }
}
