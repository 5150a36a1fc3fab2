import { drainageRows } from '../fixtures/fixtureTable.ts'
import { initPLattachments } from './drainage.ts'
import { type PlacingInputs, PlacingPanel } from './PlacingPanel.tsx'

/** Floor drains and what else gives waste water. */
export default function PLAttachmentsPanel(inputs: PlacingInputs) {
  return <PlacingPanel {...inputs} rows={drainageRows} read={initPLattachments} />
}
