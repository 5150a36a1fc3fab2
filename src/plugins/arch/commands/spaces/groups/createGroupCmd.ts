/*
 * Makes suites or floors of picked rooms, one after another in the same run. The jig gathers a
 * selection, by single clicks in leftPress or by the selection of the base class, and each change
 * of selection or parameters rebuilds the preview from it. Enter with something selected builds
 * the record in the same way, submits it, counts name and number on and starts the stage again.
 * The commands take the first name and number from the groups in the drawing and place each
 * submitted record.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { increaseNumber } from '#plugins/shared/numbers.ts'
import { roomAt } from '../../../objects/spaces/build.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { SCALE_CONVERT_CONST } from '../rooms/createRoomCmd.ts'
import { isOnSheet } from '../spaceFinder.ts'
import { freeFor, type GroupKind, layerOfGroup, membersOf, nextGroup, suitesOf } from './groupRecords.ts'

export interface GroupParams {
  name: string
  floorNum: number
  elevation: number
  floorThickness: number
}

/**
 * The default has the form that nextGroup gives to the first group of a drawing.
 */
const nameField = (name: string): ParamField<GroupParams> => ({
  field: 'name',
  message: 'arch.room.name',
  kind: 'text',
  default: `${name} 1`,
})
/**
 * Number and elevation have no lower limit, so storeys below ground can be entered, while the
 * thickness stops at 0.
 */
const floorFields: readonly ParamField<GroupParams>[] = [
  { field: 'floorNum', message: 'arch.floor.number', kind: 'number', default: 1, step: 1 },
  { field: 'elevation', message: 'word.elevation', kind: 'number', default: 0, unit: 'mm' },
  { field: 'floorThickness', message: 'arch.room.floorThickness', kind: 'number', default: 0, min: 0, unit: 'mm' },
]

/** Rooms are picked by a click into them, or with a window that begins outside. What comes of them is shown at once. */
abstract class CreateGroupJig extends ParamsJig<GroupParams, Placed> {
  protected abstract readonly kind: GroupKind
  /**
   * Lets nothing be picked until onStartStage puts the real test here.
   */
  private isFree: (entity: DbEntity) => boolean = () => false
  /**
   * Remembered so that moving about within one object doesn't set its highlight again.
   */
  private hovered?: DbEntity

  override onStartStage(): void {
    const { drawing, kind } = this
    this.setCursor('rectCross0')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    // What is taken is collected here and stays as it is until the stage starts again.
    this.isFree = freeFor(kind, drawing)
    const isSuite = kind === ArchObjectNameEnum.Suite
    this.setMessage(this.text(isSuite ? 'arch.createSuite.help.choose' : 'arch.createFloor.help.choose'))
    void this.acquireSelectionSet([], undefined, {
      // Goes through the field instead of passing the function itself, so it follows the test that
      // is current.
      filterFunction: (entity) => this.isFree(entity),
      isReset: true,
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
    })
    // With an empty selection, as after a submit, this hands over undefined as the preview.
    this.showGroup()
  }

  /** What a click at the pointer would take. */
  private under(event: PointerEvent): DbEntity | undefined {
    const { drawing, view, selection } = this
    // There is nothing to click on a sheet or while a selection window is open.
    if (isOnSheet(drawing) || selection.hasWindow) return undefined
    const room = roomAt(drawing, view.getPosInViewportByEvent(event))
    if (!room || this.isFree(room)) return room
    // A floor may hold the room itself but not its suite. The room then stands for the suite, if
    // that is still free. For a suite there is no such way round, and the click takes nothing.
    return this.kind === ArchObjectNameEnum.Floor
      ? suitesOf(drawing).find((suite) => this.isFree(suite) && suite.getRooms().includes(room))
      : undefined
  }
  override leftPress(event: PointerEvent): void {
    const room = this.under(event)
    // Where nothing can be taken the press goes to the base class, which lets a window begin
    // there.
    if (!room) {
      super.leftPress(event)
      return
    }
    const { selectSet } = this.drawing
    // A second click takes it out again.
    if (selectSet.has(room)) selectSet.removeEntities([room])
    else this.selection.pick([room])
    // Called directly, so that the preview follows the click at once.
    this.onSelectionChanged(selectSet.getSelectNum())
  }
  override onMouseMove(event: PointerEvent): void {
    super.onMouseMove(event)
    // Once the jig has stopped running nothing counts as hovered, which also clears a highlight
    // that was left.
    const room = this.isRunning ? this.under(event) : undefined
    if (room === this.hovered) return
    this.hovered = room
    // Objects without a hightLight method simply give no lines.
    const lines = (room as { hightLight?(): DbEntity[] } | undefined)?.hightLight?.() ?? []
    this.setPreviewEntities('hovered', lines)
  }

  override onSelectionChanged(count: number): void {
    super.onSelectionChanged(count)
    this.showGroup()
  }
  protected override onParamsChanged(): void {
    if (this.isRunning) this.showGroup()
  }
  private showGroup(): void {
    const group = this.group()
    const { selId: layerId } = createPreviewLayerByFunction(LayerTranslateKeyEnum.PUB_TEXT, this.drawing)
    // Layer and line type go into a copy, so the record that is submitted carries neither.
    this.setPreviewEntity('group', group && { ...group, layerId, lineType: 'Continuous' })
  }

  /**
   * Builds the record from the selection as it is now. Preview and submit both use it, so the user
   * gets what was shown. Answers undefined when nothing usable is selected.
   */
  private group(): Placed | undefined {
    const { drawing, kind, fields, params } = this
    // Picked objects may have been destroyed since they were selected.
    const picked = drawing.selectSet.data.filter((entity) => !entity.isDestroyed())
    if (!picked.length) return undefined
    // Only the fields of this kind are copied, so a suite gets a name but no number, elevation or
    // thickness.
    const asked = Object.fromEntries(fields.map(({ field }) => [field, params[field]]))
    const fontSize = SCALE_CONVERT_CONST * this.editor.systemSetting.globalScale
    return { typeName: kind, customedProps: { ...asked, fontSize, ...membersOf(kind, drawing, picked) } }
  }

  /**
   * Clicks and windows only change the selection. It takes enter, and at least one selected
   * object, to finish a group.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(): void {
    // Must come before the reset, which empties the selection that the record is built from.
    const group = this.group()
    this.drawing.selectSet.reset()
    if (group) {
      void this.submit(group)
      const { name, floorNum } = this.params
      // Counted on after the record was built, so the record keeps its own values: floor 3 is
      // submitted with 3, and 4 is offered next.
      this.changeParams({ name: increaseNumber(name), ...(this.kind === 'floor' && { floorNum: floorNum + 1 }) })
    }
    this.resetStage(0)
  }
  override cleanup(): void {
    // Objects picked for a group that was never confirmed don't stay selected.
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

/**
 * The fields here and in the floor jig are assigned after the base constructors have run, so those
 * can't read kind or fields yet.
 */
class CreateSuiteJig extends CreateGroupJig {
  readonly fields = [nameField(this.text('kind.suite'))]
  protected readonly kind = ArchObjectNameEnum.Suite
}
class CreateFloorJig extends CreateGroupJig {
  readonly fields = [nameField(this.text('kind.floor')), ...floorFields]
  protected readonly kind = ArchObjectNameEnum.Floor
}

abstract class CreateGroupCmd extends ArchCmd<Placed> {
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TEXT
  protected override readonly ownLayer = layerOfGroup

  protected counting(attrs: this['attrs'], kind: GroupKind): this['attrs'] {
    // Parameters handed in come last and win over the counted ones. With a last floor numbered 3
    // the jig starts at 4, unless params names another floorNum.
    return { ...attrs, params: { ...nextGroup(kind, this.drawing), ...attrs.params } }
  }
  override onEnd(group?: Placed): Promise<unknown> | undefined {
    return group && this.place([group])
  }
}
export class CreateSuiteCmd extends CreateGroupCmd {
  protected readonly label = 'CreateSuite'
  override initJig(attrs: this['attrs']) {
    return new CreateSuiteJig(this.counting(attrs, ArchObjectNameEnum.Suite))
  }
}
export class CreateFloorCmd extends CreateGroupCmd {
  protected readonly label = 'CreateFloor'
  override initJig(attrs: this['attrs']) {
    return new CreateFloorJig(this.counting(attrs, ArchObjectNameEnum.Floor))
  }
}
