/*
 * Adds or deletes the doorway lines of selected openings, round after round. The jig runs two
 * stages: a selection confirmed with enter, then a click that is needed for `single` alone. It
 * submits the openings, the panel values and perhaps a point, and starts again with the selection.
 * The command works out the outcome for each opening and writes the changes in one commit.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { Point } from '#geometry/base/types.ts'
import { type DbCustomDoorWindow, isDbCustomDoorWindow } from '../../../objects/opening/opening.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { doorwayAfter, type DoorwaySettings, sideOf, writeDoorway } from './doorwayLines.ts'

interface DoorwayChange {
  openings: DbCustomDoorWindow[]
  settings: DoorwaySettings
  /** On the side that is meant. */
  point?: Point
}

const SELECT = 0
const SIDE = 1

const isDeleting = ({ operType }: DoorwaySettings) => operType === 'deleteLine'
const options = (...values: string[]) => values.map((value) => ({ value, message: `arch.doorwayLine.${value}` }))

/**
 * Both versions write `posType`; their `when` conditions exclude each other, so one of them is
 * shown at a time, and `allPos` is offered just for deleting.
 */
const position = { field: 'posType', message: 'arch.doorwayLine.position', kind: 'select', default: 'middle' } as const

const doorwayFields: readonly ParamField<DoorwaySettings>[] = [
  {
    field: 'operType',
    message: 'arch.doorwayLine.operation',
    kind: 'select',
    default: 'addLine',
    options: options('addLine', 'deleteLine'),
  },
  { ...position, options: options('middle', 'single', 'double'), when: (settings) => !isDeleting(settings) },
  { ...position, options: options('middle', 'single', 'double', 'allPos'), when: isDeleting },
  {
    ...{ field: 'offset', message: 'arch.doorwayLine.offset', kind: 'number', default: 0, unit: 'mm' },
    when: (settings) => !isDeleting(settings) && settings.posType !== 'middle',
  },
]

/** Selects openings, and a side where that matters, again and again. */
class DoorwayLineJig extends ParamsJig<DoorwaySettings, DoorwayChange> {
  readonly fields = doorwayFields
  private openings: DbCustomDoorWindow[] = []
  /**
   * The operation the current stage began with, so that a switch between adding and deleting can
   * be told from changes of other fields.
   */
  private operation?: DoorwaySettings['operType']

  override onStartStage(stage: number): void {
    this.operation = this.params.operType
    const what = isDeleting(this.params) ? 'Delete' : 'Add'
    this.setCursor(stage === SELECT ? 'rect' : 'cross')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: stage === SELECT })
    if (stage === SIDE) {
      this.setMessage(this.text(`arch.doorwayLine.select${what}LineSide`))
      return
    }
    this.setMessage(this.text(`arch.doorwayLine.select${what}LineDoor`))
    void this.acquireSelectionSet([], undefined, { filterFunction: isDbCustomDoorWindow, isReset: true })
  }
  override onUpdate(stage: number): void {
    if (stage === SIDE) this.acquirePoint()
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    return stage === SIDE ? source === 'click' : source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(stage: number): void {
    // `filter` makes a new array, so the openings outlive the reset of the selection set below.
    if (stage === SELECT) this.openings = this.drawing.selectSet.data.filter(isDbCustomDoorWindow)
    // `single` still needs its side, so nothing is submitted yet and the selection stays for the
    // next stage.
    if (stage === SELECT && this.params.posType === 'single') return
    const point = stage === SIDE ? this.acquirePoint()?.point : undefined
    void this.submit({ openings: this.openings, settings: this.params, point })
    this.drawing.selectSet.reset()
    this.resetStage(SELECT)
  }

  protected override onParamsChanged(): void {
    // The prompts differ for adding and deleting, so a switch begins again at the selection; a new
    // offset or position leaves the stage as it is.
    if (this.isRunning && this.operation !== this.params.operType) this.resetStage(SELECT)
  }
  override cleanup(): void {
    this.drawing.selectSet.reset()
    super.cleanup()
  }
}

export default class DoorwayLineCmd extends ArchCmd<DoorwayChange> {
  protected readonly label = 'DoorwayLineCmd'

  override initJig(attrs: this['attrs']) {
    return new DoorwayLineJig({ ...attrs, ableToEditLocked: false })
  }
  override onEnd(change?: DoorwayChange): Promise<unknown> | undefined {
    if (!change) return undefined
    const { settings, point } = change
    const openings = change.openings.filter((opening) => !opening.isDestroyed())
    const children = openings.flatMap((opening) => opening.childEntities())
    return this.commit(
      (transaction) => {
        for (const opening of openings) {
          const { doorwayParam } = opening.customedProps
          // Lines may be drawn without a stored parameter, so both are looked at before an opening
          // is passed over.
          if (isDeleting(settings) && !doorwayParam && !opening.getDoorway().length) continue
          // Worked out for each opening, as one click can be inside for one and outside for
          // another.
          const clicked = point && sideOf(opening, point)
          const after = doorwayAfter(doorwayParam, settings, clicked)
          // Null goes through and clears the lines; only undefined leaves the opening untouched.
          if (after !== undefined) writeDoorway(opening, after, transaction)
        }
      },
      [...openings, ...children],
    )
  }
}
