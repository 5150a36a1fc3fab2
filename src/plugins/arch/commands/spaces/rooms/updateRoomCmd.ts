/*
 * Changes the values of one existing room through a dialog, with a live preview and a single
 * commit at the end. The jig records the room's values when its options are filled, and what the
 * dialog sends is reduced to the differences from them. Those go onto a temporary copy for the
 * preview, while the values of the room itself stay untouched. Ending the jig hands room and
 * differences to the command, which applies them in one transaction. Without differences nothing
 * is handed over and nothing is committed.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { UpdateEntityJig } from '#commands/framework/panels/panelJigs.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbRoom, isDbRoom } from '../../../objects/spaces/room.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd } from '../../shared/archCmd.ts'

const length = { kind: 'number', default: 0, unit: 'mm' } as const
const roomFields: readonly ParamField[] = [
  { field: 'name', message: 'arch.room.name', kind: 'text', default: '' },
  { field: 'number', message: 'word.number', kind: 'number', default: undefined, min: 0, step: 1 },
  { field: 'squareMetres', message: 'arch.room.area', kind: 'number', default: 0, min: 0 },
  { ...length, field: 'fontSize', message: 'wsd.common.textHeight', min: 1 },
  { ...length, field: 'elevation', message: 'word.elevation' },
  { ...length, field: 'floorThickness', message: 'arch.room.floorThickness', min: 0 },
  { ...length, field: 'lowerBottom', message: 'arch.room.lowerBottom' },
]

/** Opacities count how much is seen through. */
const HIDDEN = 100

type RoomValues = Record<string, unknown>
interface RoomEdit {
  room: DbRoom
  changes: RoomValues
}

const valuesOf = (room: DbRoom): RoomValues =>
  Object.fromEntries(roomFields.map(({ field }) => [field, room.getPropertyByKey(field)]))

/** Shows the values of a room in a dialog. The drawing shows a copy with them until they are confirmed. */
class UpdateRoomJig extends UpdateEntityJig<RoomEdit> {
  private before: RoomValues = {}
  private changes: RoomValues = {}
  private unlisten?: () => void

  /**
   * Checked anew at each use, since a commit can destroy the room while the dialog is open.
   */
  private get room(): DbRoom | undefined {
    const { entity } = this
    return isDbRoom(entity) && !entity.isDestroyed() ? entity : undefined
  }
  protected override get wanted() {
    return [ArchObjectNameEnum.Room]
  }
  override filterSelection(entity: DbEntity): boolean {
    return isDbRoom(entity) && super.filterSelection(entity)
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    this.before = isDbRoom(entity) ? valuesOf(entity) : {}
    return { title: 'cmd.UPDATE_ROOM', fields: roomFields, params: this.before }
  }
  override openExternalUI(options: Record<string, unknown>): void {
    const { entity } = this
    if (!entity || !this.filterSelection(entity)) {
      this.cancel()
      return
    }
    this.drawing.selectSet.reset()
    this.showDlg('EDIT_ROOM_DIALOG', options, (type, data) => {
      // A message that arrives after the jig has ended must neither start a preview nor end the
      // jig a second time.
      if (!this.isRunning) return
      if (type === 'change' || type === 'confirm') this.take(data)
      if (type === 'confirm') this.finish()
      else if (type !== 'change') this.cancel()
    })
    // Once a commit has destroyed the room there is nothing left to edit, so the jig gives up.
    this.unlisten = this.drawing.events.onCompleteCommit.addEventListener(() => {
      if (this.isRunning && !this.room) this.cancel()
    })
  }

  private take(data: RoomValues): void {
    const { room, before } = this
    if (!room) return
    // Compared with the values at the start, not with the last message, so a value typed back to
    // its old one drops out again. If the name was 'A', 'B' gives { name: 'B' } and a later 'A'
    // gives {}. Keys that are not among the room's fields are ignored.
    const differing = Object.entries(data).filter(([key, value]) => key in before && value !== before[key])
    this.changes = Object.fromEntries(differing)
    // The copy gets neither id nor cid, so it does not carry the identity of the room it stands
    // for.
    const copy = this.drawing.createTempEntity<DbRoom>(room.typeName, { ...room.attrs, id: undefined, cid: undefined })
    copy.editEntityByUIParams(this.changes)
    this.view.onSetModelRenderOpacity(room, HIDDEN)
    this.setPreviewEntity('room', { ...copy.attrs, typeName: room.typeName })
  }
  private finish(): void {
    const { room, changes } = this
    this.end(room && Object.keys(changes).length ? { room, changes } : undefined)
  }

  override onStartStage(stage: number): void {
    super.onStartStage(stage)
    if (!stage) return
    this.setIsUseSnapControls(false)
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, PressEnterToCancelJig: true })
    // The dialog may lie over the pointer, and a prompt there would look out from behind it.
    this.setDynamicInputMessage('')
    this.setCommandLineMessage(this.text('arch.room.changeValues'))
  }
  /** Who types a name and Enter is faster than the dialog. */
  override onEnter(source?: StepSource): void {
    const { inputViewController: input } = this
    // In stage 0, and for input from a program, no string is fetched, so Enter then changes no
    // name.
    const name = this.currentStage && !input.inputFromProgram ? input.acquireString(true).trim() : ''
    if (name) this.take({ ...this.before, name })
    super.onEnter(source)
  }
  /** Enter in the drawing means the same as the button. */
  override onEnterEmpty(): void {
    if (this.currentStage) this.finish()
    else super.onEnterEmpty()
  }
  override cleanup(): void {
    this.unlisten?.()
    // Takes back what the preview did to the room, which would otherwise stay invisible after the
    // jig. A destroyed room is passed over.
    if (this.room) this.view.onSetModelRenderOpacity(this.room, 0)
    super.cleanup()
  }
}

export default class UpdateRoomCmd extends ArchCmd<RoomEdit> {
  protected readonly label = 'UpdateRoomCmd'

  override initJig(attrs: this['attrs']) {
    return new UpdateRoomJig(attrs)
  }
  override onEnd(edit?: RoomEdit): Promise<unknown> | undefined {
    if (!edit) return undefined
    const { room, changes } = edit
    return this.commit(
      (transaction) => {
        room.editEntityByUIParams(changes)
        transaction.updateEntity(room)
      },
      [room],
    )
  }
}
