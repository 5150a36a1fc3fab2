import type { Pen } from '../pen.ts'
import { type Sample, sample } from '../sample.ts'
import { drawStored, type StoredPlan } from '../stored.ts'
import { type DisciplineSheet, drawDisciplineSheet } from './disciplineSheet.ts'

interface DisciplineSample extends Pick<Sample, 'key' | 'name' | 'shown'> {
  /** On which `scripts/samplePlans/` draws, and what it has drawn there. */
  drawPlan: (pen: Pen, drawingId: string) => void
  plan: StoredPlan
  sheet: DisciplineSheet
}

/** The house with the work of one discipline. */
export const disciplineSample = ({ drawPlan, plan, sheet, ...about }: DisciplineSample): Sample =>
  sample({
    ...about,
    hasWeights: false,
    ratio: 50,
    draw(pen, drawingId) {
      drawStored(pen, drawingId, plan, (under) => drawPlan(under, drawingId))
      drawDisciplineSheet(pen, drawingId, sheet)
    },
  })
