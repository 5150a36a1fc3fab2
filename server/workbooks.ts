import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { ColumnConfig } from '#common/protocol/extraction.ts'
import type { User } from './accounts.ts'
import { Refusal } from './refusal.ts'
import { Turns } from './turns.ts'
import type { WorkbookAnswer, WorkbookJob, WorkbookReply } from './workbookProcess.ts'

/**
 * A few bytes of a workbook can describe billions of cells. Whoever reads one may run out of memory, which in a thread
 * would end the server as well.
 */
const MOST_MEMORY = '--max-old-space-size=512'
const MOST_TIME = 30_000

const turns = new Turns(2, 20)

async function run<T extends WorkbookJob['do']>(
  { id }: User,
  job: Extract<WorkbookJob, { do: T }>,
): Promise<WorkbookAnswer[T]> {
  // The program knows where the build has put it.
  const { file, WORKBOOKS } = await import('./workbookProcess.ts')
  const reply = await turns.take(
    () =>
      new Promise<WorkbookReply>((resolve, reject) => {
        const child = fork(fileURLToPath(file), [WORKBOOKS], {
          execArgv: [...process.execArgv, MOST_MEMORY],
          serialization: 'advanced',
          // It says much when its memory is full.
          stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
          timeout: MOST_TIME,
          killSignal: 'SIGKILL',
        })
        child.once('message', (message) => resolve(message as WorkbookReply))
        child.once('error', reject)
        child.once('exit', () => resolve({ refusal: 'TOO_LARGE' }))
        child.send(job, (error) => error && reject(error))
      }),
    id,
  )
  if ('failure' in reply) throw new Error(reply.failure)
  if ('refusal' in reply) throw new Refusal(reply.refusal, reply.about)
  return reply.answer as WorkbookAnswer[T]
}

/** A workbook with what the `sheetSettings` of a JSON text say; without a template a plain list. */
export const fillWorkbook = async (user: User, content: string, template?: Uint8Array): Promise<Buffer> =>
  Buffer.from(await run(user, { do: 'fill', content, template }))

export const sheetNames = (user: User, template: Uint8Array): Promise<string[]> => run(user, { do: 'names', template })

/** From the first to the last cell with a border. Of cells that are merged only the first can be written into. */
export const exampleColumns = (
  user: User,
  template: Uint8Array,
  sheetName: string,
  row: number,
): Promise<ColumnConfig[]> => run(user, { do: 'columns', template, sheetName, row })
