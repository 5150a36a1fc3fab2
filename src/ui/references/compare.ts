import { tell } from '#common/program/notify.ts'
import { comparisonOf } from '#editor/app/comparisonApp.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { attempt } from '../kit/state/attempt.ts'
import { COMPARE_BAR } from './keys.ts'

/** Shows how another version of a referenced drawing differs, and asks which of both to keep. */
export async function compareReference(app: VelmoraApp, versionId: string): Promise<void> {
  const comparison = comparisonOf(app)
  const isShown = await attempt(() => comparison.startWork(versionId))
  if (isShown) app.dialogs.showPanel(COMPARE_BAR, {})
  else if (isShown === false) tell('noun.externalReference.nothingToCompare')
}
