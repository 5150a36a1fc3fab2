/*
 * Checks that closing a server message reloads the page while the drawing is unfinished, and
 * leaves a finished one alone.
 */
import { expect, test, vi } from 'vitest'
import { ServiceDialogs } from './serviceDialogs.ts'

test.each([
  { finished: true, reloads: 0 },
  { finished: false, reloads: 1 },
])(
  'a message of the server loads the page anew only while there is no drawing ($finished)',
  async ({ finished, reloads }) => {
    let close = () => {}
    const reload = vi.fn()
    const app = {
      intl: { formatMessage: (id: string) => id },
      editor: { drawing: { finished } },
      apiService: { getSession: async () => ({}) },
      dialogs: {
        closeAllDialog() {},
        // Keeps the onCancel handler, so that the test can close the message itself.
        showDialog: (_key: string, { onCancel }: { onCancel(): void }) => (close = onCancel),
      },
    }
    const page = { location: { reload }, navigator: {} }
    new ServiceDialogs(app as never, {} as never, page as never).showApiServiceErrorDialog()
    close()
    // The reload comes after the promise of getSession. A timer runs once the pending promise
    // callbacks are done, so the count is final by then.
    await new Promise((resolve) => setTimeout(resolve))
    expect(reload).toHaveBeenCalledTimes(reloads)
  },
)
