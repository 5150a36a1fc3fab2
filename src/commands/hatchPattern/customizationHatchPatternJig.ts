/*
 * Leads through the curves of a tile, its base point, two spacings and a name, and ends with the
 * finished pattern lines. No step is counted: actionStatus derives it from the fields that are
 * filled so far, so an answer only has to set its field and the next start of a stage asks the
 * following question. The name comes from the command line or from a dialog.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import { type DbCurve, isDbCurve } from '#database/entities/base/curve.ts'
import type { PatternLineAttrs } from '#database/entities/hatch/hatchPattern.ts'
import { hasName } from '#database/entities/hatch/patterns.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { BaseDlgJig, commandOf } from '../framework/panels/panelJigs.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { getHatchPatternData } from './patternData.ts'

export interface HatchPatternData {
  patternName: string
  patternLines: PatternLineAttrs[]
}

/** What the user does, in this order; a typed spacing leaves out its second point. */
const messages = [
  'selectCurve',
  'selectBasePoint',
  'specifiesTheHorizontalRepeatSpacing',
  'specifiesTheHorizontalRepeatSpacingNextPoint',
  'specifiesTheVerticalRepeatSpacing',
  'specifiesTheVerticalRepeatSpacingNextPoint',
  'inputPatternName',
] as const

/**
 * Both are indexes into messages, and so are the numbers that actionStatus returns. A new message
 * in between shifts them.
 */
const SELECT = 0
const NAME = 6

/** Takes one tile of a pattern from the drawing, how far apart it is repeated, and a name. */
export class customizationHatchPatternJig extends BaseDlgJig<HatchPatternData> {
  selectEntities: DbCurve[] = []
  basePoint?: Point
  /**
   * Zero means that the spacing has not been given yet.
   */
  horizonLen = 0
  verticalLen = 0
  /** Of the spacing that is being shown. */
  private firstPos?: Point

  /** The step reached. */
  get actionStatus(): number {
    if (!this.selectEntities.length) return SELECT
    if (!this.basePoint) return 1
    if (this.horizonLen && this.verticalLen) return NAME
    // Without a horizontal spacing this is 2, or 3 once its first point is set; with one it is 4
    // or 5 for the vertical spacing.
    return (this.horizonLen ? 4 : 2) + (this.firstPos ? 1 : 0)
  }
  private get isSpacing(): boolean {
    return this.actionStatus > 1 && this.actionStatus < NAME
  }

  override onPrepare(): void {
    this.view.snapUtil.onlyEnableSomeObjSnap?.([OsnapEnum.nearest, OsnapEnum.intersection, OsnapEnum.end])
    // The dialog for the name says on this channel what was entered.
    this.paramsChangeEventManager.addEventListener((name: string) => {
      // The channel carries names and the word "close" alike, so an empty text and "close" both
      // cancel.
      if (!name || name === 'close') this.cancel()
      else this.takeName(name)
    })
  }
  override onCleanup(): void {
    this.drawing.selectSet.reset()
  }

  override onStartStage(): void {
    const { actionStatus } = this
    this.setCursor(actionStatus === SELECT ? 'rect' : 'cross')
    this.startPos = this.firstPos
    const isAsked = actionStatus === SELECT || actionStatus === NAME
    // Space acts as Enter except while curves are selected and while the name is typed, which may
    // thus contain spaces.
    this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true, TreatSpaceAsEnter: !isAsked })
    this.setMessage(this.text(`noun.customizationHatchPattern.${messages[actionStatus]}`))
    if (actionStatus === SELECT) this.askForCurves()
    // Without an external interface the name is just typed.
    if (actionStatus === NAME && commandOf(this)?.externalUI) this.showDlg('CUSTOMIZATION_HATCH_PATTERN_DIALOG')
  }

  private askForCurves(): void {
    // Curves without an end are left out, as they do not fit into a tile.
    const canRepeat = (entity: DbEntity) => isDbCurve(entity) && !entity.isUnbounded
    void this.acquireSelectionSet([], this.drawing.activeEntities, {
      isReset: true,
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
      filterFunction: canRepeat,
    })
  }

  override onUpdate(): void {
    const { actionStatus, firstPos } = this
    if (actionStatus === SELECT) return
    if (actionStatus === NAME) this.acquireString(false, true)
    else if (this.isSpacing && !firstPos) this.acquireDistance()
    else {
      const point = this.acquirePoint(firstPos, { isLengthMeant: true })?.point
      if (firstPos && point) this.showLine(firstPos, point)
    }
  }

  private showLine({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): void {
    const line = { typeName: ObjectNameEnum.Line, x1, y1, x2, y2 }
    // Each update replaces the line under the same key until takeSpacing removes it.
    this.setPreviewEntity('spacing', { ...line, color: 'yellow', lineType: 'DASHED' })
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    const { actionStatus } = this
    // Clicks only gather curves, so the selection needs an Enter and at least one curve.
    if (actionStatus === SELECT) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    // What merely follows the pointer is no answer.
    if (actionStatus !== NAME) return Boolean(this.nextPos || this.values.typed)
    const name = this.values.typed?.text.trim()
    // Only Enter completes a name. A taken one, whether among the known patterns or those of this
    // drawing, gives a hint and keeps the question open.
    if (source !== 'enter') return false
    // Without a name there is no pattern.
    if (!name) this.cancel()
    else if (hasName(name) || this.drawing.getHatchPatternMap().has(name))
      this.setHint(this.text('cmd.hatchPattern.nameTaken', { A: name }))
    else return true
    return false
  }

  override onStopStage(): void {
    const { actionStatus, values } = this
    if (actionStatus === SELECT) {
      this.selectEntities = this.drawing.selectSet.data as DbCurve[]
      return
    }
    if (actionStatus === NAME) {
      this.takeName(values.typed?.text.trim() ?? '')
      return
    }
    // A typed distance counts only as long as no first point is set. The sign is dropped, so -50
    // means 50.
    const spacing = this.isSpacing && !this.firstPos ? values.typed?.distance : undefined
    if (spacing) this.takeSpacing(Math.abs(spacing))
    else this.takePos(values.typed?.point ?? this.nextPos)
  }

  /**
   * Fills the first gap: the base point, then the first point of a spacing, then its length. From
   * (0, 0) to (30, 40) the spacing is 50.
   */
  private takePos(point: Point | undefined): void {
    if (!point) return
    if (!this.basePoint) this.basePoint = point
    else if (!this.firstPos) this.firstPos = point
    else this.takeSpacing(distance(this.firstPos, point))
  }

  private takeSpacing(length: number): void {
    // Two clicks on one place say nothing.
    if (!length) return
    // The horizontal spacing is always filled first, which makes the next length the vertical one.
    if (this.horizonLen) this.verticalLen = length
    else this.horizonLen = length
    // The vertical spacing needs a first point of its own; with the old one kept, step 4 would be
    // skipped.
    this.firstPos = undefined
    this.setPreviewEntity('spacing')
  }

  private takeName(patternName: string): void {
    const { selectEntities, basePoint, verticalLen, horizonLen } = this
    if (!basePoint) return
    // The vertical spacing goes before the horizontal one. Both are numbers, so the type checker
    // would not notice a swap.
    this.end({ patternName, patternLines: getHatchPatternData(selectEntities, basePoint, verticalLen, horizonLen) })
  }
}
