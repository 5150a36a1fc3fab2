/*
 * Times the import of a calculation drawing beside a yardstick, the copying of what the drawing
 * holds already. Each run does both, lets the commit queue drain after each, and the medians are
 * returned. The clock stops as soon as commit has handed back its promise, so waiting for the
 * queue is in neither number.
 */
import { copyModels } from '#commands/framework/previews/motion.ts'
import { BatchRequestTransaction, queueOf } from '#database/commit/requestTransaction.ts'
import { rowsOf } from '#plugins/structure/commands/books/choosing.ts'
import { queueGroup, readGroup } from '#plugins/structure/commands/books/importing.ts'
import type { CalculationFileImportParams } from '#plugins/structure/objects/frame/params.ts'
import { median, now, repeats } from './clock.ts'
import type { BenchEditor } from './editor.ts'
import type { Measured } from './rows.ts'

/**
 * Of three runs the median is the middle one. A quick run has two, and median then takes index 1,
 * the larger.
 */
const RUNS = repeats(3)

/** Milliseconds of script until a calculation drawing is there, without the way from the server, and until it is copied. */
export async function bringIn({ drawing, view }: BenchEditor, id: string): Promise<Measured> {
  const { options } = drawing
  const data = await options.getDrawingDataById?.(id)
  const params: CalculationFileImportParams = {
    ...{ drawings: [], currentFolder: { label: '', value: '' }, scale: 1, rotate: 0 },
    ...{ outsideOffestDis: 0, outsideDis: 'default', sortOrder: '2' },
    ...{ ignoreBeam: false, ignoreColumn: false, ignoreWallHole: false },
    ...{ mergerAddColor: '1', mergerSubColor: '3', settingColorVal: '6' },
  }
  // Listed before the first run, so later runs don't copy what earlier ones have added.
  const [models, times] = [[...drawing.entities()], { value: [] as number[], yardstick: [] as number[] }]
  for (let run = 1; run <= RUNS; run++) {
    const at = { x: 0, y: run * 1e6 }
    const copying = now()
    const copied = new BatchRequestTransaction(drawing, view)
    copyModels(copied, models, [{ translate: at }])
    void copied.commit('copy')
    times.yardstick.push(now() - copying)
    await queueOf(drawing).whenEmpty()

    // Loading takes the records for its own.
    const records = structuredClone(data)
    // The answer is now a clone that was made before the clock starts, so neither the server nor
    // the cloning is in the time.
    options.getDrawingDataById = async () => records
    const reading = now()
    const group = await readGroup(drawing, rowsOf([{ id, name: 'Book' }]), params, new Map(), '')
    if (!group) throw new Error('There is nothing in the drawing')
    const brought = new BatchRequestTransaction(drawing, view)
    queueGroup(brought, group, { x: 1e6, y: at.y })
    void brought.commit('import')
    times.value.push(now() - reading)
    await queueOf(drawing).whenEmpty()
  }
  return { value: median(times.value), yardstick: median(times.yardstick) }
}
