import { keyValueStore } from '#common/page/keyValueStore.ts'
import { DbUser } from '#common/user.ts'
import { TransportError } from '#database/api/errors.ts'

/** Milliseconds. Longer than that nobody waits for what he has seen before. */
const PATIENCE = 2000

/**
 * The answer of the server; without a connection, or over a slow one, the one that this account got last. What comes
 * late is there the next time.
 */
export async function kept<T>(name: string, ask: () => Promise<T>): Promise<T> {
  const key = `library:${DbUser.instance.account}:${name}`
  const readKnown = () => keyValueStore.get<T>(key)
  const answer = ask().then((fresh) => {
    // Whoever gets it may go on with it before it is written.
    void keyValueStore.set(key, structuredClone(fresh)).catch((error) => console.warn('Not kept', key, error))
    return fresh
  })
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<T>((resolve) => {
    timer = setTimeout(async () => {
      const known = await readKnown().catch(() => undefined)
      if (known !== undefined) resolve(known)
    }, PATIENCE)
  })
  try {
    return await Promise.race([answer, late])
  } catch (error) {
    const known = error instanceof TransportError ? await readKnown() : undefined
    if (known === undefined) throw error
    return known
  } finally {
    clearTimeout(timer)
  }
}
