/*
 * Runs the shared StairPanel with linkSection as its rule, without a picture.
 */
import { linkSection } from '../../commands/stairs/section/sectionParams.ts'
import { StairPanel, type StairPanelInputs } from './StairPanel.tsx'

export default function SectionStairPanel(props: StairPanelInputs) {
  return <StairPanel {...props} link={linkSection} />
}
