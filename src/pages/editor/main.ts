import { nextTurn } from '#common/slices.ts'

/** Running all modules of the program in one go would hold up the page, so each of these parts has a turn of its own. */
const parts = [
  () => import('#database/core/drawing/drawing.ts'),
  () => import('#editor/app/velmoraApp.ts'),
  () => import('./features.ts'),
  () => import('./program.tsx'),
]

// Never by a waiting module: Safari runs what several requests fetch at once in a false order then.
async function start(): Promise<void> {
  for (const run of parts) {
    await run()
    await nextTurn()
  }
}
void start()
