/*
 * Gathers the scenes built in the sibling modules into one flat, read-only list, so that code
 * working through them needs a single import. A scene that is imported here but not spread into
 * the list stays out of it.
 */
import { beams } from './beams.ts'
import { columns } from './columns.ts'
import { columnTables } from './columnTables.ts'
import { ducts } from './ducts.ts'
import { fans } from './fans.ts'
import { fixtures } from './fixtures.ts'
import { groups } from './groups.ts'
import { heating } from './heating.ts'
import { house } from './house.ts'
import { references } from './references.ts'
import { risers } from './risers.ts'
import { sheets, writings } from './papers.ts'
import type { Scene } from './scene.ts'
import { layers, settings, styles } from './tables.ts'
import { trays } from './trays.ts'
import { water } from './water.ts'
import { wiring } from './wires.ts'

/**
 * The inner arrays merely group the names by line; spreading them keeps this order.
 */
export const scenes: readonly Scene[] = [
  ...[house, water, fixtures, risers, heating],
  ...[ducts, fans, wiring, trays, beams, columns, columnTables],
  ...[layers, styles, settings, groups, writings, sheets, references],
]
