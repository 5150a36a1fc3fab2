import type { Registries } from '#common/feature.ts'
import { isReplaced } from '#common/page/newVersion.ts'
import { sleep } from '#common/page/page.ts'
import { WsdDlgNameEnum } from '#common/program/panelKeys.ts'
import { whenIdle } from '#editor/cache/idleTime.ts'

const connected = () =>
  navigator.onLine ? undefined : new Promise<unknown>((resolve) => addEventListener('online', resolve, { once: true }))

const RESTART = 10_000

const isThere = (load: () => Promise<unknown>) =>
  load().then(
    () => true,
    (error) => {
      console.warn(error)
      return false
    },
  )

/** Fetches what the page has not needed so far. When somebody wants it, there may be no connection. */
export async function fetchRestOfProgram({ commands, panels, barComponents }: Registries): Promise<void> {
  await whenIdle()
  // Asks how to go on when the connection is lost, which may be any moment.
  await panels
    .get(WsdDlgNameEnum.CONFIRM_DIALOG)?.()
    .catch((error) => console.warn(error))
  const commandLoaders = [...commands].flatMap(({ cmd, later }) => [
    ...(typeof cmd === 'function' ? [] : [() => cmd.load()]),
    ...(later ? [later] : []),
  ])
  for (const load of [...commandLoaders, ...panels.values(), ...barComponents.values()]) {
    await connected()
    await whenIdle()
    if (await isThere(load)) continue
    if (await isReplaced()) return
    // A server that restarts is back soon.
    await sleep(RESTART)
    await isThere(load)
  }
}
