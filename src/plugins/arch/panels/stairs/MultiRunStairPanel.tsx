/*
 * Runs the shared StairPanel with linkMultiRun as its rule and without a picture.
 */
import { linkMultiRun } from '../../commands/stairs/multiRun/multiRunParams.ts'
import { StairPanel, type StairPanelInputs } from './StairPanel.tsx'

export default function MultiRunStairPanel(props: StairPanelInputs) {
  return <StairPanel {...props} link={linkMultiRun} />
}
