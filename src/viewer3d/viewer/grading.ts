import { figuresOf } from '#common/page/typing.ts'

/** A row of a grading table, which a teacher's page may give the viewer. */
export interface GradeRow {
  content: string
  /** Full points. */
  score: number
  /** Points given, as typed. */
  studentScore: string | number
}

/** The row that holds the sum of those above it. */
const TOTAL = '总分'

const pointsOf = ({ studentScore }: GradeRow) => Number.parseFloat(String(studentScore)) || 0

/** Tidies up what was typed into one row, which gives no more than its full points, and adds up the table anew. */
export function gradeInput(row: GradeRow, table: readonly GradeRow[]): void {
  const typed = figuresOf(String(row.studentScore))
  row.studentScore = Number.parseFloat(typed) > row.score ? row.score : typed
  let sum = 0
  for (const other of table) {
    if (other.content === TOTAL) {
      other.studentScore = sum
      return
    }
    sum += pointsOf(other)
  }
}
