export type MessageValues = Record<string, string | number | boolean | undefined>
export type NoticeKind = 'info' | 'success' | 'warning' | 'error'

/** How the lower layers reach the user. The user interface hands itself in; without one the notices are logged. */
export interface Notifier {
  tell(messageId: string, values?: MessageValues, kind?: NoticeKind): void
  /** Asks a question with a message identifier for each answer; completes with the chosen one, or nothing when closed. */
  ask(messageId: string, answers: string[], values?: MessageValues): Promise<string | undefined>
}

const logNotifier: Notifier = {
  tell: (id, values, kind = 'info') => console[kind === 'error' ? 'error' : 'info'](id, values ?? ''),
  ask: async () => undefined,
}

const current = { notifier: logNotifier }

/** Returns the function that puts the earlier notifier back. */
export function setNotifier(notifier: Notifier): () => void {
  const previous = current.notifier
  current.notifier = notifier
  return () => {
    current.notifier = previous
  }
}

export function tell(messageId: string, values?: MessageValues, kind?: NoticeKind): void {
  current.notifier.tell(messageId, values, kind)
}

export function ask(messageId: string, answers: string[], values?: MessageValues): Promise<string | undefined> {
  return current.notifier.ask(messageId, answers, values)
}

/** A failure whose text is meant for the user. */
export class UserError extends Error {
  constructor(
    readonly messageId: string,
    readonly values?: MessageValues,
    options?: ErrorOptions,
  ) {
    super(messageId, options)
    this.name = 'UserError'
  }
}
