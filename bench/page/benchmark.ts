/*
 * Gathers the measuring modules on one object, so that a caller outside the modules reaches them
 * through window.benchmark. Creating it also creates the one FrameClock, which replaces
 * requestAnimationFrame and is shared by the editors handed out here. The app is looked up on each
 * access, not kept.
 */
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import * as books from './books.ts'
import { FrameClock } from './clock.ts'
import * as ducts from './ducts.ts'
import { BenchEditor } from './editor.ts'
import * as houses from './houses.ts'
import type { Opening } from './opening.ts'
import * as pipes from './pipes.ts'
import * as records from './records.ts'
import * as rows from './rows.ts'
import * as walls from './walls.ts'
import * as wires from './wires.ts'
import * as water from './water.ts'

/** Measures the program from inside its page. */
export class Benchmark {
  readonly books = books
  readonly clock = new FrameClock()
  readonly ducts = ducts
  readonly houses = houses
  readonly pipes = pipes
  readonly water = water
  readonly records = records
  readonly rows = rows
  readonly walls = walls
  readonly wires = wires

  constructor(readonly opening: Promise<Opening>) {}

  get app(): VelmoraApp {
    return window.VelmoraApp as VelmoraApp
  }
  get editor(): BenchEditor {
    // A new wrapper comes with each access, so the canvas corner it remembers lasts no longer than
    // that wrapper.
    if (!this.app.editor) throw new Error('There is no drawing')
    return new BenchEditor(this.app.editor, this.clock)
  }
}

declare global {
  interface Window {
    VelmoraApp?: VelmoraApp
    benchmark: Benchmark
  }
}
