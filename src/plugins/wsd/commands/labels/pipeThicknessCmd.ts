import { lastUsed } from '#commands/framework/lastUsed.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { tell } from '#common/program/notify.ts'
import { getPipelineSettingFullData, setPipelineSettingDiff, SHOWS_WIDTH } from '../../settings/pipelineSetting.ts'

/** Shows all pipes as wide as they are, or as thin lines again, for everybody in the drawing. */
export default class PipeThicknessCmd extends BaseCmd {
  override onEnd(): void {
    const { drawing, view } = this
    const setting = getPipelineSettingFullData(drawing)
    const isShowPipeWidth = !setting.isShowPipeWidth
    setPipelineSettingDiff(drawing, view, { ...setting, isShowPipeWidth }, 'PipeThicknessCmd')
    lastUsed.set(SHOWS_WIDTH, isShowPipeWidth)
    tell(isShowPipeWidth ? 'hvac.pipeLine.pipelineDisplayThickness' : 'hvac.pipeLine.pipelineNotDisplayThickness')
  }
}
