/*
 * Replaces picked frames and their contents by freshly read drawings. The jig gathers one
 * FileUpdate per frame, with the folder chosen on the way if there is one, and submits the list.
 * onEnd turns it into wanted groups through rowsFor, reads them, and in one transaction destroys
 * the old frame and contents and queues the new group in their place. Reading comes first, so a
 * frame whose group didn't come back from readGroups stays as it was.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseDlgJig } from '#commands/framework/panels/panelJigs.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { type DbCalculationFileInfo, isFrame } from '../../objects/frame/calculationFileInfo.ts'
import type { CalculationFileImportParams, FolderChoice } from '../../objects/frame/params.ts'
import { isBookFrame } from './books.ts'
import { drawingsIn, selectDirectory } from './directory.ts'
import { placeOf, queueGroup, releaseGroup } from './importing.ts'
import { readGroups, type WantedGroup } from './readGroups.ts'

interface FileUpdate {
  params: CalculationFileImportParams
  fileBorder: DbCalculationFileInfo
  folder?: FolderChoice
}

/** Lets the user pick frames. Enter without one chooses another folder to take the drawings from. */
class CalculationFileUpdateJig extends BaseDlgJig<FileUpdate[]> {
  private changeFolder?: FolderChoice
  private isReading = false

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    if (this.isReading) {
      this.setMessage(this.text('noun.loading'))
      return
    }
    this.setCursor('rect')
    const { changeFolder } = this
    this.setMessage(
      this.text('structure.calculationFile.update.tips') + (changeFolder ? ` (${changeFolder.label})` : ''),
    )
    void this.acquireSelectionSet([], undefined, {
      filterFunction: isBookFrame,
      isReset: true,
      hideSelectedGripPoints: true,
    })
  }
  /**
   * Neither clicks nor Enter move the stage on; the jig is left through submit in onEnterEmpty.
   */
  override canMoveToNextStage(_stage: number, _source: StepSource): boolean {
    return false
  }
  override onEnterEmpty(): void {
    if (this.isReading) return
    const { selectSet } = this.drawing
    if (!selectSet.getSelectNum()) {
      void this.chooseFolder()
      return
    }
    // Picked entities that are no frames or carry no params drop out, so the list can end up
    // empty, which onEnd answers with a warning. It has to be built before the selection is reset
    // below.
    const data = selectSet.data.flatMap((entity) => {
      const params = isFrame(entity) ? entity.customedProps.params : undefined
      return params ? [{ params, fileBorder: entity as DbCalculationFileInfo, folder: this.changeFolder }] : []
    })
    selectSet.reset()
    this.isReading = true
    this.resetStage()
    void this.submit(data).finally(() => this.end())
  }
  private async chooseFolder(): Promise<void> {
    const { dialogs } = this.editor
    const folder = dialogs && (await selectDirectory(dialogs))
    // The command may have ended while the dialog was open, so isRunning is asked after the wait.
    // Leaving the dialog without a choice keeps the former folder.
    if (!folder || !this.isRunning) return
    this.changeFolder = folder
    this.resetStage()
  }
}

/** Brings the drawings of frames in again, where the frames stand by now. */
export default class CalculationFileUpdateCmd extends ArchCmd<FileUpdate[]> {
  protected readonly label = 'CalculationFileUpdateCmd'

  override initJig(attrs: this['attrs']) {
    return this.isRefusedInBlock() ? undefined : new CalculationFileUpdateJig(attrs)
  }

  /** The drawings of the same names in the folder. */
  private async rowsFor({ params, folder }: FileUpdate): Promise<WantedGroup> {
    // Without another folder the rows keep the drawing ids stored in the frame, and nothing is
    // looked up by name.
    if (!folder) return { rows: params.drawings, params }
    // Rows carry the extension and the names on the server don't: a drawing "A" is entered as
    // "A.dwg" to match its row. Of two drawings with the same name the later one counts.
    const there = new Map((await drawingsIn(folder.value)).map(({ id, name }) => [`${name}.dwg`, id]))
    // What isn't there can't be read.
    const rows = params.drawings.map((row) => ({ ...row, folder, drawingId: there.get(row.drawingName) ?? '' }))
    return { rows, params: { ...params, currentFolder: folder } }
  }

  override async onEnd(data?: FileUpdate[]): Promise<void> {
    if (!data) return
    const { drawing } = this
    // Undefined means the jig ended without data and is passed over in silence; an empty list
    // means that frames were picked but none could be updated.
    if (!data.length) {
      tell('structure.calculationFile.notImported', {}, 'warning')
      return
    }
    let wanted: (WantedGroup & { frame: DbCalculationFileInfo })[]
    try {
      // One folder that can't be read rejects the whole list, so no frame is updated rather than
      // some of them. The frame travels along in the wanted group and comes back under "of".
      wanted = await Promise.all(
        data.map(async (update) => ({ ...(await this.rowsFor(update)), frame: update.fileBorder })),
      )
    } catch (error) {
      console.warn('The folder could not be read', error)
      tell('structure.calculationFile.noFolder', {}, 'warning')
      return
    }
    const read = await readGroups(drawing, wanted, () => this.isCleanup)
    // A colleague may have erased the frame meanwhile.
    const standing = read.filter(({ of: { frame } }) => drawing.getObject(frame.selId) === frame)
    if (standing.length && !this.isCleanup) {
      // The contents are collected before the transaction, because commit also takes them as its
      // second argument. There flat(2) turns a pair [F, [a, b]] into F, a, b.
      const former = new Map(standing.map(({ of: { frame } }) => [frame, contentOf(frame)]))
      void this.commit(
        (transaction) => {
          for (const {
            of: { frame },
            group,
          } of standing) {
            // The place is taken from the old frame, so this comes before the frame is destroyed.
            const { corner, motions } = placeOf(frame, group.params.sortOrder)
            for (const entity of former.get(frame) ?? []) transaction.destroyEntity(entity)
            transaction.destroyEntity(frame)
            queueGroup(transaction, group, corner, motions)
          }
        },
        [...former].flat(2),
      )
    }
    // This runs over read, not standing: groups whose frame has vanished need releasing too.
    for (const { group } of read) releaseGroup(group, drawing)
  }
}

/** What was brought in with the frame and is still there. */
function contentOf({ customedProps, drawing }: DbCalculationFileInfo): DbEntity[] {
  // A frame without recorded ids has no contents. Ids that no longer lead to a living entity are
  // skipped, so nothing is destroyed twice.
  return (customedProps.entitiesIds ?? []).flatMap((id) => {
    const entity = drawing.getObject(id) as DbEntity | undefined
    return entity && !entity.isDestroyed() ? entity : []
  })
}
