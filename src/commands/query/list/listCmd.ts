/*
 * Lists the facts about the selected objects, in a panel if there is one and else in the command
 * line. Objects selected beforehand are listed at once; otherwise a jig asks for them and `onEnd`
 * gets them.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { CommandAttrs } from '#editor/ports.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { QuickSelectJig } from '../../selection/selectCommands.ts'
import { listEntries } from './entries.ts'

/** Says what the selected objects are. It runs until the list is closed. */
export default class ListCmd extends BaseCmd<DbEntity[]> {
  override execute(): void {
    this.externalUI = this.findExternalUI()
    const { data } = this.drawing.selectSet
    if (data.length) {
      // No jig runs on this path, so the status is set by hand.
      this.status = 'running'
      this.list(data)
    } else void this.executeJig()
  }

  override initJig(attrs: CommandAttrs) {
    return new QuickSelectJig(attrs as this['attrs'])
  }
  override onEnd(entities: DbEntity[] = []): void {
    if (entities.length) this.list(entities)
    else this.finish()
  }

  private list(entities: readonly DbEntity[]): void {
    const { intl, inputViewController: input } = this.editor
    const entries = listEntries(entities, (id, values) => intl.formatMessage(id, values))
    if (this.externalUI?.showModal) {
      // The panel may answer "apply" and stay open; every other answer ends the command.
      this.showExternalUI({ data: entries }, (_data, result) => result !== 'apply' && this.finish())
      return
    }
    for (const { label, value } of entries) input.addHistroy(`${label}: ${value}`)
    this.finish()
  }

  private finish(): void {
    // There is no jig where the selection was made beforehand.
    this.jig?.end()
    this.settle()
  }
}
