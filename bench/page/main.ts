import type { Benchmark } from './benchmark.ts'
import { watchOpening } from './opening.ts'

/** Runs in the page before the program itself does. */
const opening = watchOpening(() => window.VelmoraApp)
window.benchmark = { opening } as Benchmark

const hasDrawing = new URLSearchParams(location.search).get('drawing')
// The other measures need modules of the program, which shall run them as it does without.
void (hasDrawing ? opening : Promise.resolve()).then(async () => {
  const whole = await import('./benchmark.ts')
  window.benchmark = new whole.Benchmark(opening)
})
