import { supplyRows } from '../fixtures/fixtureTable.ts'
import { type PlacingInputs, PlacingPanel } from './PlacingPanel.tsx'
import { initJLattachments } from './supply.ts'

/** Taps, showers and what else takes water. */
export default function JLAttachmentsPanel(inputs: PlacingInputs) {
  return <PlacingPanel {...inputs} rows={supplyRows} read={initJLattachments} />
}
