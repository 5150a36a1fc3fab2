import type { HistoryAction } from '#database/core/drawing/history.ts'
import { apart, beside, isOn, lengthOf, place, shared, type Straight } from './shapes.ts'

/** What ends at others of its kind, such as a wall. */
export interface Line extends Straight {
  /** To its face. */
  half: number
  /** The only one that ends there. What passes at another height isn't joined. */
  joins?: string
}

const mayMeet = (line: Line, { id }: Line): boolean => line.joins === undefined || line.joins === id

/** What consists of several lines has a name for each. */
export const partOf = (id: string, index: number): string => `${id}, ${index}`
const MOST_PARTS = 4
export const withParts = (id: string): string[] => [id, ...Array.from({ length: MOST_PARTS }, (_, i) => partOf(id, i))]

/** What somebody has done in one step. What he has chosen for it goes together, and may leave the rest. */
export interface Deed {
  chosen: ReadonlySet<string>
  /** By it or by what followed. */
  made: Set<string>
  /** It may part or put together anything, such as a stretch that pushes all to one side. */
  folds?: boolean
}

/** More than this two lines share by intent, or by a fault. */
const SPAN = 10
/** Nobody sees less of a gap. */
const GAP = 1

type End = 'start' | 'end'
const ends: readonly End[] = ['start', 'end']
const other = (end: End): End => (end === 'start' ? 'end' : 'start')

/** A drawing as it was once, and the steps that counted then. */
class Moment {
  private readonly byName: ReadonlyMap<string, Line>
  private readonly partners = new Map<string, readonly Line[]>()
  private pairs?: readonly (readonly [Line, Line])[]

  constructor(
    readonly lines: readonly Line[],
    readonly standing: ReadonlySet<Deed>,
  ) {
    this.byName = new Map(lines.map((line) => [line.id, line]))
  }

  get(id: string): Line | undefined {
    return this.byName.get(id)
  }

  isLoose(line: Line, end: End): boolean {
    return !this.lines.some((one) => one !== line && isOn(one, line[end], one.half + GAP))
  }

  /** What ends or passes where a line ends, and doesn't lie on it. */
  at(line: Line, end: End): readonly Line[] {
    const key = `${line.id} ${end}`
    const known =
      this.partners.get(key) ??
      this.lines.filter(
        (one) =>
          one !== line &&
          mayMeet(one, line) &&
          mayMeet(line, one) &&
          isOn(one, line[end], GAP) &&
          shared(one, line) < SPAN,
      )
    this.partners.set(key, known)
    return known
  }

  get doubled(): readonly (readonly [Line, Line])[] {
    this.pairs ??= this.lines.flatMap((a, i) =>
      this.lines.slice(i + 1).flatMap((b) => (shared(a, b) > SPAN ? [[a, b] as const] : [])),
    )
    return this.pairs
  }
}

function goesOn(line: Line, end: End, next: Line): End | undefined {
  const near = ends.find((one) => apart(next[one], line[end]) <= GAP)
  const far = near && next[other(near)]
  if (!far) return undefined
  const { ahead, aside, length } = beside({ start: line[other(end)], end: line[end] }, far)
  return Math.abs(aside) <= GAP && ahead > length ? other(near) : undefined
}

/**
 * All that a drawing has been, so that it can be told what has to be joined now, and what lies apart: as it was once, unless
 * a step has parted or put together the two that was not there then, or isn't there any more.
 */
export class Story {
  private readonly moments: Moment[] = []
  private readonly deeds = new Map<HistoryAction, Deed>()
  /** Lines are divided and become whole again. By name, the first one of each that was. */
  private readonly kin = new Map<string, string>()
  /** Of what was chosen for a step. */
  private readonly families = new Map<Deed, ReadonlySet<string>>()

  /** Whether what ends at something that is moved goes along, and what ends at that: then nobody can tell what it means. */
  constructor(private readonly follows = false) {}

  private rootOf(id: string): string {
    const parent = this.kin.get(id)
    return parent === undefined ? id : this.rootOf(parent)
  }

  /** A piece and its whole, whichever came first. */
  private note(line: Line, others: readonly Line[], rest?: Line): void {
    const middle = { x: (line.start.x + line.end.x) / 2, y: (line.start.y + line.end.y) / 2 }
    const whole = others.find((one) => isOn(one, middle, GAP) && shared(line, one) > GAP)
    const [own, its] = [line, whole ?? rest ?? line].map(({ id }) => this.rootOf(id))
    if (own !== its) this.kin.set(own, its)
  }

  /** One window before and after a step. Pieces that are moved and then become whole are found only there. */
  goOn(former: readonly Line[], lines: readonly Line[]): void {
    const [known, present] = [former, lines].map((list) => new Set(list.map(({ id }) => id)))
    for (const line of former) if (!present.has(line.id)) this.note(line, lines)
    const cut = lines.filter((line) => {
      const was = former.find(({ id }) => id === line.id)
      return was && lengthOf(line) < lengthOf(was) - GAP
    })
    for (const line of lines)
      if (!known.has(line.id)) {
        // What has divided a line may have moved it as well.
        const rest = cut.find((one) => ends.some((end) => goesOn(one, end, line)))
        this.note(line, former, rest)
      }
  }
  /** What was new in a window has another name for everybody. */
  rename(from: string, to: string): void {
    const [own, its] = [to, from].map((id) => this.rootOf(id))
    if (own !== its) this.kin.set(own, its)
  }

  /** What was done is told by the steps of everybody that count now. */
  add(lines: readonly Line[], steps: readonly { action: HistoryAction; deed: Deed }[]): void {
    const last = this.moments.at(-1)
    this.families.clear()
    const fresh = steps
      .filter(({ action }) => !this.deeds.has(action))
      .map(({ action, deed }) => {
        this.deeds.set(action, deed)
        return deed
      })
    const former = last?.lines ?? []
    for (const line of last ? lines : [])
      if (!this.moments.some((one) => one.get(line.id))) for (const { made } of fresh) made.add(line.id)
    this.goOn(former, lines)
    const standing = new Set(steps.flatMap(({ action }) => this.deeds.get(action) ?? []))
    this.moments.push(new Moment(lines, standing))
  }

  /** Whether one of these steps can have taken one of two things away from the other, or to it. */
  private areFree(a: string, b: string, deeds: readonly Deed[]): boolean {
    const [one, other] = [a, b].map((id) => this.rootOf(id))
    return deeds.some((deed) => {
      const { chosen, made, folds } = deed
      if (folds || (this.follows && chosen.size) || made.has(a) || made.has(b) || chosen.has(a) !== chosen.has(b))
        return true
      const known = this.families.get(deed) ?? new Set(Array.from(chosen, (id) => this.rootOf(id)))
      this.families.set(deed, known)
      return known.has(one) !== known.has(other)
    })
  }

  private get views(): View[] {
    const now = this.moments.at(-1)
    return this.moments.slice(0, -1).map((then) => {
      const deeds = [...new Set([...then.standing, ...(now?.standing ?? [])])]
      // A piece that somebody has moved may be whole again, and then it means all of that.
      const hasMerged = ({ chosen }: Deed) => [...chosen].some((id) => !then.get(id) !== !now?.get(id))
      return {
        then,
        deeds: deeds.filter((one) => then.standing.has(one) !== now?.standing.has(one) || hasMerged(one)),
      }
    })
  }

  /** Ends in the open that met something, which nobody has taken away. */
  looseEnds(): string[] {
    const now = this.moments.at(-1)
    const open = (now?.lines ?? []).flatMap((line) =>
      lengthOf(line) > GAP ? ends.flatMap((end) => (now?.isLoose(line, end) ? [{ line, end }] : [])) : [],
    )
    if (!now || !open.length) return []
    const views = this.views
    return open.flatMap(({ line, end }) => {
      const once = views.map((view) => ({ ...view, met: this.metOnce(view, now, line, end) }))
      const partners = [...new Set(once.flatMap(({ met }) => met.map(({ id }) => id)))]
      const areBound = (id: string, deeds: readonly Deed[]) => !this.areFree(line.id, id, deeds)
      const wasLoose = once.some(({ then, deeds }) => {
        const own = then.get(line.id)
        return own && then.isLoose(own, end) && partners.every((id) => areBound(id, deeds))
      })
      // Where one of them was taken away, it may have gone along.
      const left = once.flatMap(({ deeds, met }) =>
        met.every(({ id }) => areBound(id, deeds)) ? met.filter(({ id }) => now.get(id)) : [],
      )
      // A piece of the same line, which lay there alone.
      const isErased = once.some(({ then, deeds }) =>
        deeds.some(({ chosen }) =>
          [...chosen].some((id) => {
            const piece = now.get(id) ? undefined : then.get(id)
            return piece && ends.some((one) => apart(piece[one], line[end]) <= GAP)
          }),
        ),
      )
      return wasLoose || isErased || !left.length
        ? []
        : [`${line.id} ends in the open at ${place(line[end])}, and met ${left[0].id}`]
    })
  }

  /** What had divided a line may have gone, so that it ends where the next piece did. */
  private metOnce({ then, deeds }: View, now: Moment, { id }: Line, end: End): readonly Line[] {
    let line = then.get(id)
    let at = end
    const seen = new Set<Line>()
    const hasMerged = (one: Line) =>
      !now.get(one.id) && !deeds.some(({ chosen, made }) => chosen.has(one.id) || made.has(one.id))
    while (line && !seen.has(line)) {
      seen.add(line)
      const met = then.at(line, at)
      const [own, from] = [line, at]
      const next = met.find((one) => hasMerged(one) && goesOn(own, from, one))
      if (!next) return met
      at = goesOn(own, from, next) as End
      line = next
    }
    return []
  }

  /** What lies on each other, though nobody has put it there. */
  doubled(): string[] {
    const now = this.moments.at(-1)
    if (!now?.doubled.length) return []
    const views = this.views
    const familiesOf = (pair: readonly [Line, Line]) =>
      pair
        .map(({ id }) => this.rootOf(id))
        .sort()
        .join()
    return now.doubled.flatMap(([a, b]) => {
      const own = views.filter(({ then, deeds }) => {
        const former = [a, b].map(({ id }) => then.get(id))
        return !former.includes(undefined) && !this.areFree(a.id, b.id, deeds)
      })
      // Another piece of one of them may have lain there.
      const families = familiesOf([a, b])
      const isKnown = own.some(({ then }) => then.doubled.some((pair) => familiesOf(pair) === families))
      return isKnown || !own.length
        ? []
        : [`${a.id} and ${b.id} lie on each other at ${place(a.start)} to ${place(a.end)}`]
    })
  }
}

/** A former moment, and the steps that only counted then, or only count now. */
interface View {
  then: Moment
  deeds: readonly Deed[]
}
