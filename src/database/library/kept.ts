import { keyValueStore } from '#common/keyValueStore.ts'
import { DbUser } from '#common/user.ts'
import { TransportError } from '#database/api/errors.ts'

/** The answer of the server, or without a connection the one that this account got last. */
export async function kept<T>(name: string, ask: () => Promise<T>): Promise<T> {
  const key = `library:${DbUser.instance.account}:${name}`
  try {
    const answer = await ask()
    // Whoever gets it may go on with it before it is written.
    void keyValueStore.set(key, structuredClone(answer)).catch((error) => console.warn('Not kept', key, error))
    return answer
  } catch (error) {
    const known = error instanceof TransportError ? await keyValueStore.get<T>(key) : undefined
    if (known === undefined) throw error
    return known
  }
}
