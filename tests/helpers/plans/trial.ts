import { setNotifier } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { sameData } from '#database/core/objects/record.ts'
import { contentOf } from '../headlessClient.ts'
import type { TestServer } from '../server.ts'
import { Story } from '../networks/joints.ts'
import { type Change, checks, withoutWall } from './checks.ts'
import { meet, Person } from './people.ts'
import { nameOf, Plan, type PlanDimension } from './plan.ts'
import { tellStep, type Trial, type Turn } from './steps.ts'

export interface Fault {
  /** Which check found it. */
  check: string
  text: string
  /** Of the step after which it was seen. */
  index: number
}

/** Draws a house, changes it, and works every figure out after each step. Answers the first one that is false. */
export async function tryPlan(server: TestServer, { house, turns, people }: Trial): Promise<Fault | undefined> {
  const { id } = await server.newDrawing()
  const handled = new Set<string>()
  const refused: string[] = []
  const restore = setNotifier({
    tell: (message, values) => void (message === 'tips.commit.refused' && refused.push(String(values?.steps))),
    ask: async () => undefined,
  })
  const all = [await Person.open(server, id, handled)]
  try {
    await all[0].drawHouse(house)
    while (all.length < people) all.push(await Person.open(server, id, handled))
    let before = new Plan(all[0].entities())
    const story = new Story()
    const tell = (plan: Plan) =>
      story.add(
        linesIn(plan),
        all.flatMap(({ steps }) => steps),
      )
    tell(before)
    const start = faultIn({ now: before, before, turns: [], handled, story })
    if (start) return { ...start, index: -1 }
    let since: Turn[] = []
    const seen = new Map<Person, Plan>()
    /** As they were called when somebody saw them, also those that he has erased since. */
    const walls = new Map<string, DbEntity>()
    for (const [index, turn] of turns.entries()) {
      const person = all[turn.who]
      const known = new Set(handled)
      try {
        if (people > 1) for (const { client } of all) client.leave()
        await person.do(turn)
        since.push(turn)
        const own = new Plan(person.entities())
        story.goOn(linesIn(seen.get(person) ?? before), linesIn(own))
        seen.set(person, own)
        for (const wall of person.entities('wall')) walls.set(nameOf(wall), wall)
        if (people > 1 && !turn.meet && index < turns.length - 1) continue
        await meet(all)
      } catch (error) {
        return { check: 'Errors', text: String((error as Error).stack ?? error), index }
      }
      for (const [name, wall] of walls) story.rename(name, nameOf(wall))
      walls.clear()
      if (refused.length) return { check: 'Refused steps', text: refused.join(', '), index }
      const now = new Plan(all[0].entities())
      tell(now)
      for (const id of movedAside(now, since)) if (!known.has(id)) handled.delete(id)
      const free = [
        ...bereft(before, now, since, handled),
        ...copied(before, now, since, handled),
        ...parted(before, now),
      ]
      for (const id of free) handled.add(id)
      const fault = faultIn({ now, before, turns: since, handled, story }) ?? differing(all)
      if (fault) return { ...fault, index }
      for (const id of withoutWall(now)) handled.add(id)
      before = now
      since = []
      seen.clear()
    }
    const late = await Person.open(server, id)
    all.push(late)
    const fault = differing([all[0], late])
    return fault && { ...fault, index: turns.length - 1 }
  } finally {
    for (const person of all) person.close()
    restore()
  }
}

const linesIn = ({ walls }: Plan) =>
  walls.map(({ id, start, end, left, right }) => ({ id, start, end, half: Math.max(left, right) }))

/** A dimension that was only moved away from what it measures goes on measuring that. */
function movedAside(now: Plan, [turn, more]: readonly Turn[]): string[] {
  if (turn?.act !== 'move' || turn.kind !== 'dimension' || more) return []
  const { x, y } = turn.by
  return now.dimensions.filter(({ way }) => Math.abs(way.x * x + way.y * y) < 1).map(({ id }) => id)
}

/** Dimensions on something that was erased, or on an opening that was moved by hand and need not stay in its wall. */
function bereft(before: Plan, now: Plan, turns: readonly Turn[], handled: ReadonlySet<string>): string[] {
  const erases = turns.some(({ act }) => act === 'erase' || act === 'undo' || act === 'redo')
  const isLost = (id: string) => handled.has(id) || (erases && !now.has(id))
  // An axis is measured wherever its line goes, and a wall from afar where nothing else is.
  const axes = new Set(before.axes.map(({ id }) => id))
  const holders = (one: PlanDimension, i: number) => {
    const near = before.holders(one, i, 1000)
    return [...near, ...before.holders(one, i).filter((id) => !near.length || axes.has(id))]
  }
  const lost = before.dimensions.filter((one) => one.ends.some((_, i) => holders(one, i).some(isLost)))
  // What lay under one that was made between two looks may have been erased since.
  const unsure = erases && turns.length > 1 ? now.dimensions.filter(({ id }) => !before.has(id)) : []
  return [...lost, ...unsure].map(({ id }) => id)
}

/** Between two things of which one was turned nothing is left to measure. */
function parted(before: Plan, now: Plan): string[] {
  return before.dimensions.flatMap((one) => {
    const held = new Set(one.ends.flatMap((_, i) => before.holders(one, i, 10)))
    const turns = new Set([...held].flatMap((id) => now.hasTurned(id, before) ?? []))
    return turns.size > 1 ? one.id : []
  })
}

/** Copies may be of dimensions that were moved by hand. */
function copied(before: Plan, now: Plan, turns: readonly Turn[], handled: ReadonlySet<string>): string[] {
  const copies = new Set(['copy', 'copyWindow', 'mirror'])
  if (!before.dimensions.some(({ id }) => handled.has(id)) || !turns.some(({ act }) => copies.has(act))) return []
  return now.dimensions.flatMap(({ id }) => (before.has(id) ? [] : id))
}

function faultIn(change: Change): Omit<Fault, 'index'> | undefined {
  for (const { name, faults } of checks) {
    const [text] = faults(change)
    if (text) return { check: name, text }
  }
  return undefined
}

/** Everybody sees the same drawing. */
function differing([first, ...others]: readonly Person[]): Omit<Fault, 'index'> | undefined {
  const truth = contentOf(first.drawing)
  for (const other of others) {
    const content = contentOf(other.drawing)
    const different = [...new Set([...truth.keys(), ...content.keys()])].filter(
      (id) => !sameData(truth.get(id), content.get(id)),
    )
    if (different.length)
      return { check: 'Same for everybody', text: `${different.length} objects, such as ${different[0]}` }
  }
  return undefined
}

/** The fewest steps after which the same check still finds something. */
export async function shortest(
  server: TestServer,
  trial: Trial,
  fault: Fault,
): Promise<{ trial: Trial; fault: Fault }> {
  let best = { turns: trial.turns.slice(0, fault.index + 1), fault }
  for (let size = Math.ceil(best.turns.length / 2); size >= 1; size = size > 1 ? Math.ceil(size / 2) : 0) {
    for (let end = best.turns.length; end > 0; end -= size) {
      const turns = [...best.turns.slice(0, Math.max(0, end - size)), ...best.turns.slice(end)]
      const found = turns.length ? await tryPlan(server, { ...trial, turns }) : undefined
      if (found?.check === fault.check) best = { turns: turns.slice(0, found.index + 1), fault: found }
    }
  }
  return { trial: { ...trial, turns: best.turns }, fault: best.fault }
}

export function tellFault({ check, text, index }: Fault, { house, turns, people }: Trial): string {
  const walls = house.partitions.map(([a, b]) => `${a.x},${a.y} to ${b.x},${b.y}`)
  const inside = [`partitions ${walls.join(', ')}`, ...house.pillars.map(({ x, y }) => `pillar ${x},${y}`)]
  const steps = turns.slice(0, index + 1).map((turn) => `  ${tellStep(turn, people)}`)
  return [`${check}: ${text}`, `  ${inside.join(', ')}`, ...steps].join('\n')
}
