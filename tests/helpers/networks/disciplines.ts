import type { Discipline } from './discipline.ts'
import { water } from './water.ts'

export const disciplines: readonly Discipline[] = [water]
