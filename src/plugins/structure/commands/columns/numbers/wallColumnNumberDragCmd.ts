/*
 * Moves the numbers of columns by the offset between a base point and the pointer. Numbers that
 * are already selected go straight to dragging, others are picked first; either way they are
 * wrapped in logic numbers that know their column and their leader. While the pointer moves, these
 * give the preview for the whole offset, and the originals are hidden until the end. When the drag
 * stops, the command gets the same objects and writes what they hold to the drawing in one
 * transaction.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbMLeader, isDbMLeader } from '#database/entities/mleader/mleader.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { numberLayers } from '../planLayers.ts'
import {
  type ColumnNumberSettings,
  columnOfNumber,
  findTextAssociatedColumnAndLine,
  isDraggableColumnNumber,
  type LeaderType,
} from './findNumbers.ts'
import { LineTextLogicNumber, type LogicNumber, MLeaderLogicNumber } from './logicNumber.ts'

interface DraggedNumbers {
  dragLeaders: LogicNumber[]
  /** The user wants to see the layers first. */
  triggerLayerSetting?: true
}

/**
 * Stage numbers: dragging comes right after selecting, and is where the jig starts if suitable
 * numbers were already selected.
 */
const SELECT = 0
const DRAG = 1

/** The fields of the layer setting that matter to numbers. */
const LAYERS = ['wallNumber', 'wallLead', 'wallOutline'] as const
const text = (key: string) => `cmd.wallColumnNumberDrag.${key}`

class WallColumnNumberDragJig extends BaseJig<DraggedNumbers> {
  /**
   * The object is changed in place by the keywords. The logic numbers get a function that returns
   * it, so a new leader type or flip shows at their next move.
   */
  private readonly settings: ColumnNumberSettings = {
    ...numberLayers(this.drawing),
    leaderType: 'polyline',
    flipText: false,
  }
  private logicNumbers: LogicNumber[] = []
  private startPoint: Point = { x: 0, y: 0 }
  private currentPoint?: Point

  /**
   * An arrow function, because it is handed over bare as a filter and still needs the settings of
   * this jig.
   */
  private readonly filterLeader = (entity: DbEntity): boolean => isDraggableColumnNumber(entity, this.settings)

  /**
   * The filter makes an array of its own, so the chosen numbers outlast the reset of the
   * selection. The selection is emptied even if nothing in it suits, and picking then starts
   * afresh.
   */
  override onPrepare(): void {
    const { selectSet } = this.drawing
    const chosen = selectSet.data.filter(this.filterLeader)
    selectSet.reset()
    if (!chosen.length) return
    this.take(chosen)
    this.initialStage = DRAG
  }

  /**
   * Needs at least one number, which both callers ensure, because the first one gives the base
   * point of the drag. Numbers without a column that can be found are left out.
   */
  private take(numbers: readonly DbEntity[]): void {
    const settings = () => this.settings
    this.logicNumbers = numbers.flatMap((entity): LogicNumber[] => {
      if (isDbMLeader(entity)) {
        const column = columnOfNumber(entity, this.settings)
        return column ? [new MLeaderLogicNumber(entity as DbMLeader, column.selId, settings)] : []
      }
      const found = findTextAssociatedColumnAndLine(entity as DbMultiText, this.settings)
      return found ? [new LineTextLogicNumber(entity as DbMultiText, found.lines, found.column.selId, settings)] : []
    })
    this.startPoint = centerPos(numbers[0].bbox())
  }
  private get hidden(): DbEntity[] {
    return this.logicNumbers.flatMap(({ originEntities }) => originEntities)
  }

  override onStartStage(stage: number): void {
    if (stage === SELECT) {
      this.setCursor('rect')
      this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true, TreatSpaceAsEnter: false })
      this.setMessage(this.text(text('selectText')))
      void this.acquireSelectionSet([], undefined, { filterFunction: this.filterLeader, hideSelectedGripPoints: true })
      return
    }
    this.setCursor('cross')
    this.startPos = this.startPoint
    this.setUserInputControls({ DrawAcquireInputLine: false })
    const type = (intlId: string, abbreviation: string, leaderType: LeaderType) => ({
      ...{ intlId: text(`keywords.${intlId}`), abbreviation, skipEnter: true },
      handle: () => this.setLeaderType(leaderType),
    })
    this.setMessage(this.text(text('dragText')), [
      type('none', 'B', 'none'),
      type('oblique', 'X', 'oblique'),
      type('polyline', 'Z', 'polyline'),
      { intlId: text('keywords.flip'), abbreviation: 'F', skipEnter: true, handle: () => this.flipText() },
    ])
    // They are shown where the pointer has them.
    this.previews.hide(this.hidden)
  }

  /**
   * Space on an empty selection asks for the layer settings; in every other case it does what
   * Enter does.
   */
  override onSpace(): void {
    const isWanted = this.currentStage === SELECT && !this.drawing.selectSet.getSelectNum()
    if (isWanted) this.end({ dragLeaders: [], triggerLayerSetting: true })
    else this.onEnter()
  }

  override onUpdate(stage: number): void {
    if (stage !== DRAG) return
    // Without a new point the last one stays, so the preview does not jump back.
    this.currentPoint = this.acquirePoint(this.startPoint)?.point ?? this.currentPoint
    this.updateClonedObjects()
  }
  private updateClonedObjects(): void {
    const { currentPoint, startPoint } = this
    if (!currentPoint) return
    // Counted from the base point and not from the last move: from (100, 50) to (130, 90) it is
    // (30, 40), however many updates lie between.
    const offset = sub(currentPoint, startPoint)
    const shown = this.logicNumbers.flatMap((number) => number.movedBy(offset))
    this.setPreviewEntityTuple('previews', shown)
  }
  private setLeaderType(leaderType: LeaderType): void {
    // Before the pointer has given a point nothing is redrawn, but the choice is kept for the
    // first preview.
    this.settings.leaderType = leaderType
    this.updateClonedObjects()
  }
  private flipText(): void {
    this.settings.flipText = !this.settings.flipText
    this.updateClonedObjects()
  }

  /**
   * A click does not end the selection, since it picks numbers. Dragging ends by a click or a
   * typed value, once there is a point to move to.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    return this.currentPoint !== undefined && (source === 'click' || this.values.typed !== undefined)
  }
  override onStopStage(stage: number): void {
    if (stage === SELECT) {
      // Has to come before the reset, which empties the selection that is read here.
      this.take(this.drawing.selectSet.data)
      this.drawing.selectSet.reset()
    } else this.end({ dragLeaders: this.logicNumbers })
  }

  /** However the command ends, nothing stays hidden. */
  override onCleanup(): void {
    // Originals are hidden when dragging starts, so an earlier end has nothing to bring back.
    if (this.currentStage !== DRAG) return
    for (const entity of this.hidden) if (!entity.isDestroyed()) this.drawing.showEntity(entity)
  }
}

/** Drags numbers of columns, and their leaders go with them. */
export default class WallColumnNumberDragCmd extends ArchCmd<DraggedNumbers> {
  protected readonly label = 'WallColumnNumberDrag'

  override initJig(attrs: this['attrs']) {
    return new WallColumnNumberDragJig(attrs)
  }
  override onEnd(opts?: DraggedNumbers): void {
    if (!opts) return
    // Comes before the commit: this result carries no numbers, and another command takes over.
    if (opts.triggerLayerSetting) {
      this.restartCmd('wallColumnLayerSetting', {
        dlgProps: {
          displayFloorPlanLayerFields: LAYERS,
          displayDetailedLayersFields: [],
          titleIntlId: 'cmd.wallColumnNumber',
        },
        afterCommandName: 'wallColumnNumber',
      })
      return
    }
    const { dragLeaders } = opts
    void this.commit(
      (transaction) => {
        // No offset is passed on, so each number applies the state that its last preview left in
        // it.
        for (const number of dragLeaders)
          for (const entity of number.applyPreviewToEntities()) transaction.updateEntity(entity)
      },
      dragLeaders.flatMap(({ originEntities }) => originEntities),
    )
  }
}
