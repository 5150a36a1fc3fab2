import { tell, UserError } from '#common/program/notify.ts'
import { withLoading } from './withLoading.ts'

/** Does what takes a while. A refusal is told, and answers nothing. */
export async function attempt<T>(work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await withLoading(work)
  } catch (error) {
    if (error instanceof UserError) tell(error.messageId, error.values, 'error')
    else {
      console.error(error)
      tell('tips.dialog.failed', {}, 'error')
    }
    return undefined
  }
}
