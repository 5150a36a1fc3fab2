/*
 * Places drawings listed in a dialog into the open drawing at a picked point. The jig keeps one
 * ImportOptions in data: changes in the dialog fill it, the point completes it, and submit hands
 * it to onEnd while isReading holds the jig still. onEnd sorts the ticked rows into groups and
 * reads them before it opens the transaction. Groups that were read are released at the end,
 * whether or not they were committed.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseDlgJig } from '#commands/framework/panels/panelJigs.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { StructureDlgKeyEnum } from '../../names.ts'
import type { CalculationFileImportParams } from '../../objects/frame/params.ts'
import { groupsIn, validNumber } from './choosing.ts'
import { type ImportOptions, queueGroup, releaseGroup, updateAci, updateOffest } from './importing.ts'
import { readGroups } from './readGroups.ts'

const MERGE = 'merge'

/** Asks in a dialog what is to come, then where it is to stand. It goes on until all of it is there. */
class CalculationFileImportJig extends BaseDlgJig<ImportOptions[]> {
  private isReading = false

  override onPrepare(): void {
    const importMerge = this.attrs.subType === MERGE
    this.showDlg(StructureDlgKeyEnum.CALCULATION_FILE_IMPORT, { importMerge }, (type, params) => {
      // A change replaces data as a whole, so the newest settings count. Any other event before
      // the first change leaves nothing to place, and the command is cancelled.
      if (type === 'change') {
        this.data = [{ params: params as CalculationFileImportParams }]
        this.resetStage()
      } else if (!this.data && this.isRunning) this.cancel()
    })
  }
  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: !this.data || this.isReading })
    if (this.isReading) this.setMessage(this.text('noun.loading'))
    else this.setMessage(this.text(this.data ? 'cmd.image.setPoint' : 'structure.calculationFile.choose'))
  }
  override onUpdate(): void {
    if (this.data && !this.isReading) this.acquirePoint()
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Enter alone isn't enough: it takes a click or a typed point. While reading, both are
    // refused, or the same data would be submitted again.
    return source === 'click' || this.values.typed?.point !== undefined
      ? this.data !== undefined && !this.isReading
      : false
  }
  override onStopStage(): void {
    const [opts] = this.data ?? []
    if (!opts) return
    const offest = this.acquirePoint()?.point ?? this.mousePos
    // With no row ticked groupsIn would return no group, so there is nothing to read.
    if (!offest || !opts.params.drawings.some(({ checked }) => checked)) {
      this.cancel()
      return
    }
    opts.params = { ...opts.params, offest: { x: offest.x, y: offest.y } }
    this.isReading = true
    void this.submit(this.data).finally(() => this.end())
  }
}

/** Brings calculation drawings in, side by side and each group in a frame. */
export default class CalculationFileImportCmd extends ArchCmd<ImportOptions[]> {
  protected readonly label = 'CalculationFileImportCmd'

  override initJig(attrs: this['attrs']) {
    return this.isRefusedInBlock() ? undefined : new CalculationFileImportJig(attrs)
  }

  override async onEnd(data?: ImportOptions[]): Promise<void> {
    const [opts] = data ?? []
    if (!opts?.params.offest) return
    const { drawing, attrs } = this
    const params = validNumber(opts.params)
    updateAci({ params })
    // For ticked A, unticked B and ticked C, merging gives [A, B] and [C]; otherwise B is left out
    // and the groups are [A] and [C].
    const groups = groupsIn(params.drawings, attrs.subType === MERGE)
    const read = await readGroups(
      drawing,
      groups.map((rows) => ({ rows, params })),
      () => this.isCleanup,
    )
    // Esc was meant for it.
    if (read.length && !this.isCleanup) {
      // One copy serves the whole loop: updateOffest moves it on after a group is queued, so the
      // order of read decides who stands where.
      const offest = { ...opts.params.offest }
      void this.commit((transaction) => {
        for (const { group } of read) {
          queueGroup(transaction, group, offest)
          updateOffest(group.box, offest, { params })
        }
      })
    }
    for (const { group } of read) releaseGroup(group, drawing)
  }
}
