import { linkDoubleRun } from '../../commands/stairs/doubleRun/doubleRunParams.ts'
import { CustomTypeEnum } from '../../shared/names.ts'
import { StairPanel, type StairPanelInputs } from './StairPanel.tsx'

const picture = { typeName: CustomTypeEnum.DOUBLE_RUN_STAIR, width: 130, height: 200 }

export default function DoubleRunStairPanel(props: StairPanelInputs) {
  return <StairPanel {...props} link={linkDoubleRun} picture={picture} />
}
