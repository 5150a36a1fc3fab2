import { setNotifier } from '#common/program/notify.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { referencesIn } from '#editor/app/referenceVersions.ts'
import { type HeadlessOptions, meet } from '../headlessClient.ts'
import { Draughtsman } from '../networks/draughtsman.ts'
import { Dice } from '../networks/steps.ts'
import { withOwnMemory } from '../networks/trial.ts'
import type { Scene } from '../scenes/scene.ts'
import type { TestServer } from '../server.ts'
import { differenceBetween, lookAt, type Sight } from './look.ts'

/**
 * How two people do two things, and one of them takes his back:
 * - connected: both hear of each other at once
 * - away: the second has no connection until the first has taken his back
 * - back: the second has no connection until both are done
 * - later: it is the later change that is taken back
 */
export const modes = ['connected', 'away', 'back', 'later'] as const
export type Mode = (typeof modes)[number]

export interface Fault {
  scene: string
  first: string
  second: string
  mode: Mode
  /** After which steps it didn't look as it should. */
  stages: string[]
  /** The first thing that was wrong then. */
  text: string
}

/** Who does what, and who takes one of his steps back then. */
export interface Round {
  deeds: { who: number; name: string }[]
  back: number[]
}

export function roundOf(scene: Scene, seed: number, people: number, steps: number): Round {
  const dice = new Dice(seed)
  const names = Object.keys(scene.deeds)
  const deeds = Array.from({ length: steps }, () => ({ who: dice.between(0, people - 1), name: dice.pick(names) }))
  // A deed may take several steps.
  const back = Array.from({ length: 4 * steps }, () => dice.between(0, people - 1))
  return { deeds, back: [...back, ...deeds.flatMap(({ who }) => [who, who, who])] }
}
export const tellRound = ({ deeds, back }: Round): string =>
  `${deeds.map(({ who, name }) => `${'abcde'[who]} ${name}`).join(', ')}; back ${back.map((who) => 'abcde'[who]).join('')}`

/** Longer than anything takes here. */
const PATIENCE = 60_000

/** What else there is, far from everything that the two do. */
export interface Crowd {
  /** Further objects of the drawing. */
  objects: number
  /** Steps of a third person before one of them takes his back. */
  steps: number
}
const NOBODY: Crowd = { objects: 0, steps: 0 }
const FAR = 1e6

/** Attached drawings come after whoever names them. */
async function whenAttached({ drawing }: Draughtsman): Promise<void> {
  const { externalReferenceDrawing: known } = referencesIn(drawing)
  const isMissing = () =>
    referencesIn(drawing)
      .getExternalReferences()
      .some(({ attrs }) => !known.has(attrs.extractId))
  while (isMissing()) await new Promise((resolve) => setTimeout(resolve, 1))
}

/** One scene, drawn once and copied for each trial. */
export class Trials {
  private readonly looks = new Map<string, Sight[] | undefined>()

  private constructor(
    private readonly server: TestServer,
    readonly scene: Scene,
    private readonly source: { drawingId: string; projectId: string; symbols: HeadlessOptions['symbols'] },
    private readonly crowd: Crowd,
  ) {}

  static async of(server: TestServer, scene: Scene, crowd = NOBODY): Promise<Trials> {
    const { id: drawingId } = await server.newDrawing()
    const person = await Draughtsman.open(server, drawingId)
    await withOwnMemory(() => scene.draw(person))
    if (crowd.objects)
      await person.change([], (transaction) => {
        for (let i = 0; i < crowd.objects; i++)
          transaction.newEntity('line', { x1: FAR + 10 * i, y1: FAR, x2: FAR + 10 * i, y2: FAR + 1000 })
      })
    const projectId = person.drawing.attrs.parent_id as string
    const symbols = person.drawing.dataStore.getSymbols().map((symbol) => ({ ...symbol.toJSON(), id: symbol.selId }))
    person.close()
    return new Trials(server, scene, { drawingId, projectId, symbols }, crowd)
  }

  get deeds(): string[] {
    return Object.keys(this.scene.deeds)
  }

  private async copy(): Promise<string> {
    const body = { name: 'Trial', drawingId: this.source.drawingId, projectId: this.source.projectId }
    const { status, body: answer } = await this.server.ask(projectEndpoints.copyDrawing, { body })
    if (status !== 200) throw new Error(`The scene can't be copied: ${JSON.stringify(answer)}`)
    return answer.result.id as string
  }
  private enter(drawingId: string): Promise<Draughtsman> {
    return Draughtsman.open(this.server, drawingId, undefined, this.source.symbols)
  }
  /** So many people in a copy of the drawing. */
  async enterAll(count: number): Promise<Draughtsman[]> {
    const id = await this.copy()
    const people: Draughtsman[] = []
    while (people.length < count) people.push(await this.enter(id))
    return people
  }
  /** Answers how many steps it took. */
  private async do(person: Draughtsman, name: string): Promise<number> {
    const { actions } = person.drawing.operationHistory
    const before = actions.length
    await withOwnMemory(() => this.scene.deeds[name](person))
    return actions.length - before
  }

  /**
   * What the drawing looks like when one person does this, or nothing, in a window that is opened afterwards. None when
   * there was nothing left to do.
   */
  private async after(...names: string[]): Promise<Sight[] | undefined> {
    const key = JSON.stringify(names)
    if (!this.looks.has(key)) this.looks.set(key, await this.lookAfter(names))
    return this.looks.get(key)
  }
  private async lookAfter(names: readonly string[]): Promise<Sight[] | undefined> {
    const id = await this.copy()
    const person = await this.enter(id)
    try {
      for (const name of names) if (!(await this.do(person, name))) return undefined
      return await this.lookAnew(id)
    } finally {
      person.close()
    }
  }
  private async lookAnew(drawingId: string): Promise<Sight[]> {
    const late = await this.enter(drawingId)
    const look = lookAt(late.drawing)
    late.close()
    return look
  }

  /** Whether the order of two changes doesn't matter to one person. */
  async commute(x: string, y: string): Promise<boolean> {
    for (const name of [x, y]) if (!(await this.after(name))) throw new Error(`"${name}" changes nothing`)
    const [one, other] = [await this.after(x, y), await this.after(y, x)]
    return one !== undefined && other !== undefined && !differenceBetween(one, other)
  }

  async try(first: string, second: string, mode: Mode): Promise<Fault[]> {
    const found = await this.watched((people, note) => this.play(first, second, mode, people, note))
    if (!found.length) return []
    const stages = [...new Set(found.map(({ stage }) => stage))]
    return [{ scene: this.scene.name, first, second, mode, stages, text: found[0].text }]
  }

  /** Several people do this, and take all of it back, in whatever order: then all is as it was. Answers what isn't. */
  async tryRound({ deeds, back }: Round): Promise<string | undefined> {
    const beginning = (await this.after()) ?? []
    const found = await this.watched(async (people, note) => {
      const id = await this.copy()
      while (people.length < Math.max(...deeds.map(({ who }) => who)) + 1) people.push(await this.enter(id))
      const gather = async () => {
        await meet(people.map(({ client }) => client))
        await Promise.all(people.map(whenAttached))
      }
      const left = people.map(() => 0)
      for (const { who, name } of deeds) {
        left[who] += await this.do(people[who], name)
        await gather()
      }
      for (const who of back)
        if (left[who]) {
          left[who]--
          await people[who].replay('undo', 1)
          await gather()
        }
      note('end', differenceBetween(beginning, await this.lookAnew(id)))
      for (const [i, { drawing }] of people.entries()) {
        const text = differenceBetween(beginning, lookAt(drawing))
        note('end', text && `${text} (window ${i + 1})`)
      }
    })
    return found[0]?.text
  }

  /** What was noted meanwhile, with errors and refusals. */
  private async watched(
    play: (people: Draughtsman[], note: (stage: string, text: string | undefined) => void) => Promise<void>,
  ): Promise<{ stage: string; text: string }[]> {
    const found: { stage: string; text: string }[] = []
    const note = (stage: string, text: string | undefined) => void (text && found.push({ stage, text }))
    const restore = setNotifier({
      tell: (message, values) => void (message === 'tips.commit.refused' && note('refused', String(values?.steps))),
      ask: async () => undefined,
    })
    const { error } = console
    console.error = (...about: unknown[]) => note('error', about.map(String).join(' '))
    const clock = new AbortController()
    const tooLong = new Promise<void>((resolve) => {
      const timer = setTimeout(() => {
        note('never ends', `waited ${PATIENCE / 1000} s`)
        resolve()
      }, PATIENCE)
      clock.signal.addEventListener('abort', () => clearTimeout(timer))
    })
    const people: Draughtsman[] = []
    try {
      await Promise.race([play(people, note), tooLong])
    } catch (thrown) {
      note('error', String((thrown as Error).stack ?? thrown))
    } finally {
      clock.abort()
      console.error = error
      restore()
      for (const person of people) person.close()
    }
    return found
  }

  /** Of which nothing is left in the end. */
  private async workElsewhere(drawingId: string): Promise<void> {
    const other = await this.enter(drawingId)
    for (let i = 0; i < this.crowd.steps; i += 2) {
      await other.change([], (transaction) => {
        transaction.newEntity('line', { x1: -FAR, y1: i, x2: -FAR, y2: i + 1 })
      })
      const made = other.entities('line').at(-1)
      await other.change([], (transaction) => transaction.destroyEntity(made))
    }
    other.close()
  }

  private async play(
    first: string,
    second: string,
    mode: Mode,
    people: Draughtsman[],
    note: (stage: string, text: string | undefined) => void,
  ): Promise<void> {
    const looks = [await this.after(), await this.after(first), await this.after(second)]
    const [beginning, x, y, both] = [...looks, await this.after(first, second)].map((look) => look ?? [])
    const id = await this.copy()
    for (let i = 0; i < 2; i++) people.push(await this.enter(id))
    const [a, b] = people
    const gather = async () => {
      await meet(people.map(({ client }) => client))
      await Promise.all(people.map(whenAttached))
    }
    const check = async (stage: string, expected: readonly Sight[]) => {
      await gather()
      const see = (who: string, drawing: DbDrawing) => {
        const text = differenceBetween(expected, lookAt(drawing))
        return text && `${text} (${who})`
      }
      const fault = see('first window', a.drawing) ?? see('second window', b.drawing)
      // Opening one takes as long as all the rest.
      if (fault || stage === 'done' || stage === 'redone') return note(stage, fault)
      const late = await this.enter(id)
      note(stage, see('opened anew', late.drawing))
      late.close()
    }
    if (mode === 'away' || mode === 'back') b.client.leave(true)
    const own = await this.do(a, first)
    if (!b.client.isAway) await gather()
    const its = await this.do(b, second)
    if (this.crowd.steps) await this.workElsewhere(id)
    if (mode === 'back') await check('done', both)
    if (mode === 'later') {
      await b.replay('undo', its)
      await check('undone', x)
      await b.replay('redo', its)
      await check('redone', both)
      return
    }
    await a.replay('undo', own)
    await check('undone', y)
    await a.replay('redo', own)
    await check('redone', both)
    await a.replay('undo', own)
    await gather()
    await b.replay('undo', its)
    await check('both undone', beginning)
  }
}

/** Of one pair, one behind the other in whatever modes they were found. */
export function tellFaults(faults: readonly Fault[]): string {
  const [{ scene, first, second, text }] = faults
  const found = faults.map(({ mode, stages }) => `${mode} (${stages.join(', ')})`)
  return `${scene}: "${first}", then "${second}": ${found.join(', ')}: ${text}`
}
