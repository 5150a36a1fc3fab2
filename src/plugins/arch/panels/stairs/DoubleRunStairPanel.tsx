/*
 * Gives the shared StairPanel the rule linkDoubleRun and a picture of 130 by 200, and passes its
 * other inputs through.
 */
import { linkDoubleRun } from '../../commands/stairs/doubleRun/doubleRunParams.ts'
import { ArchType } from '../../shared/names.ts'
import { StairPanel, type StairPanelInputs } from './StairPanel.tsx'

const picture = { typeName: ArchType.DOUBLE_RUN_STAIR, width: 130, height: 200 }

export default function DoubleRunStairPanel(props: StairPanelInputs) {
  return <StairPanel {...props} link={linkDoubleRun} picture={picture} />
}
