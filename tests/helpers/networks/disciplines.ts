/*
 * Gathers the discipline objects of the sibling modules into one read-only array, so that a caller
 * can go through them in a fixed order. A new discipline reaches such a caller once it is added
 * here.
 */
import { beams } from './beams.ts'
import { cabinets } from './cabinets.ts'
import { columns } from './columns.ts'
import type { Discipline } from './discipline.ts'
import { ducts } from './ducts.ts'
import { fans } from './fans.ts'
import { fixtures } from './fixtures.ts'
import { heating } from './heating.ts'
import { risers } from './risers.ts'
import { schedules } from './schedules.ts'
import { tables } from './tables.ts'
import { trays } from './trays.ts'
import { water } from './water.ts'
import { wires } from './wires.ts'

export const disciplines: readonly Discipline[] = [
  water,
  fixtures,
  risers,
  heating,
  ducts,
  fans,
  wires,
  cabinets,
  trays,
  beams,
  columns,
  tables,
  schedules,
]
