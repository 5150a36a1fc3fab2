import { isOnSheet } from '#commands/draw/paperRatio.ts'
import type { BaseCmd } from '#commands/framework/baseCmd.ts'
import { type CommandClass, type LazyCommand, lazyCmd } from '#common/feature.ts'
import { tell } from '#common/program/notify.ts'

/**
 * Like `lazyCmd`, for a command that draws what has a size in the building. Such things stand in the model, where sheets
 * show them at their ratio; on a sheet itself the command says so and ends.
 */
export const modelCmd = (load: () => Promise<{ default: CommandClass }>): LazyCommand =>
  lazyCmd(async () => ({ default: inModel((await load()).default as new (...args: any[]) => BaseCmd) }))

const inModel = (Cmd: new (...args: any[]) => BaseCmd): CommandClass =>
  class extends Cmd {
    override execute() {
      // What already lies there can still be edited.
      const { entity, entityId } = this.attrs
      if (entity || entityId || !isOnSheet(this.drawing)) return super.execute()
      tell('tips.modelOnly', { cmd: this.editor.intl.formatMessage(`cmd.${this.attrs.cmdName}`) }, 'warning')
      this.cancel()
    }
  }
