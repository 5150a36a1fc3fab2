import { setNotifier } from '#common/program/notify.ts'
import { meet } from '../headlessClient.ts'
import type { TestServer } from '../server.ts'
import type { Discipline } from './discipline.ts'
import { Draughtsman } from './draughtsman.ts'
import { type Step, tellStep } from './steps.ts'
import { differenceOnReload, stepsOf, withOwnMemory } from './trial.ts'

export interface FastWork {
  /** Steps that the server has refused, errors that were logged, and what differs between windows in the end. */
  faults: string[]
}

/** Some draw on at once, others look for a moment. */
const LONGEST_PAUSE = 12

/**
 * Several people work in one drawing as fast as they can: nobody waits for an answer before he goes on. Whatever they do,
 * the server takes it, and in the end all windows hold what a new one does.
 */
export const workFast = (
  server: TestServer,
  discipline: Discipline,
  { seed, steps, people }: { seed: number; steps: number; people: number },
): Promise<FastWork> => withOwnMemory(() => work(server, discipline, stepsOf(discipline, seed, steps, people), people))

async function work(server: TestServer, discipline: Discipline, steps: readonly Step[], count: number) {
  const faults: string[] = []
  let last = ''
  const note = (text: string) => void faults.push(`${text}\n    after ${last}`)
  const restore = setNotifier({
    tell: (message, values) => void (message === 'tips.commit.refused' && note(`refused: ${values?.steps}`)),
    ask: async () => undefined,
  })
  const { error } = console
  console.error = (...about: unknown[]) =>
    note(
      about
        .map((one) => String((one as Error)?.stack ?? one))
        .join(' ')
        .slice(0, 1500),
    )
  const { id } = await server.newDrawing()
  const first = await Draughtsman.open(server, id, discipline.lineOf)
  const all = [first]
  try {
    await discipline.draw(first)
    const symbols = first.drawing.dataStore.getSymbols().map((symbol) => ({ ...symbol.toJSON(), id: symbol.selId }))
    while (all.length < count) all.push(await Draughtsman.open(server, id, discipline.lineOf, symbols))
    await Promise.all(
      all.map(async (person, who) => {
        person.listen()
        const { server: queueServer } = person.client.queue
        const { commit } = queueServer
        queueServer.commit = (request) =>
          commit(request).catch((refusal: Error & { status?: number; data?: unknown }) => {
            if (refusal.status && refusal.status !== 401)
              note(
                `${request.commandName}: ${refusal.status} ${refusal.message} ${JSON.stringify(refusal.data)}`.slice(
                  0,
                  500,
                ),
              )
            throw refusal
          })
        for (const [i, step] of steps.entries()) {
          if ((step.who ?? 0) !== who) continue
          last = `${i}: ${tellStep(step)}`
          await Promise.resolve(discipline.acts[step.act].do(person, step.values)).catch((thrown: Error) =>
            note(String(thrown.stack)),
          )
          await new Promise((resolve) => setTimeout(resolve, (i * 7) % LONGEST_PAUSE))
        }
      }),
    )
    last = 'the last step'
    await meet(all.map(({ client }) => client))
    for (const [i, person] of all.entries()) {
      const text = await differenceOnReload(server, id, person)
      if (text) note(`window ${i + 1}: ${text}`.slice(0, 900))
    }
  } finally {
    console.error = error
    restore()
    for (const person of all) person.close()
  }
  return { faults }
}
