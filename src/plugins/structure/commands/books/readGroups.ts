import { tell } from '#common/program/notify.ts'
import { formatDate } from '#common/page/page.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { CalcFileListRow, CalculationFileImportParams } from '../../objects/frame/params.ts'
import { type ImportedGroup, readGroup } from './importing.ts'

export interface WantedGroup {
  rows: readonly CalcFileListRow[]
  params: CalculationFileImportParams
}

/**
 * The groups in their order, one after the other, so that no more drawings are held than one group has. One that can't be
 * read, or has nothing in it, is left out, and the user is told so, unless he has given up meanwhile.
 */
export async function readGroups<G extends WantedGroup>(
  drawing: DbDrawing,
  wanted: readonly G[],
  isGivenUp: () => boolean,
): Promise<{ of: G; group: ImportedGroup }[]> {
  const known = new Map<string, string>()
  const now = formatDate(Date.now(), true)
  const found: { of: G; group: ImportedGroup }[] = []
  const missing: string[] = []
  const empty: string[] = []
  for (const of of wanted) {
    const name = of.rows.map(({ drawingName }) => drawingName.replace(/\.dwg$/, '')).join(' + ')
    try {
      const group = await readGroup(drawing, of.rows, of.params, known, now)
      if (group) found.push({ of, group })
      else empty.push(name)
    } catch (error) {
      console.warn('A calculation drawing could not be read', error)
      missing.push(name)
    }
    if (isGivenUp()) return found
  }
  if (missing.length) tell('structure.calculationFile.unreadable', { names: missing.join(', ') }, 'warning')
  if (empty.length) tell('structure.calculationFile.empty', { names: empty.join(', ') }, 'warning')
  return found
}
