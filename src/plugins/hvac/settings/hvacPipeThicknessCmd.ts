/*
 * Switches the wide drawing of pipes and ducts on or off, by storing the opposite of what the
 * drawing's setting says now.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { isShowHvacPipeWidth, setIsShowHvacPipeWidth } from './pipelineSetting.ts'

export default class HvacPipeThicknessCmd extends BaseCmd {
  override onEnd(): void {
    setIsShowHvacPipeWidth(this.drawing, this.view, !isShowHvacPipeWidth(this.drawing))
  }
}
