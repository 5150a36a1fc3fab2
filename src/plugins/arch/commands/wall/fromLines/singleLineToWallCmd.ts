/*
 * Turns selected axes or drawn lines into walls with a single commit. The jig has one stage: it
 * collects a selection, and on Enter wallsFrom works out the walls, which go to the command's
 * onEnd to be written. The parameter cmdType decides what can be selected, so switching it starts
 * the stage again. If no wall results, the jig returns to selecting with a hint instead of ending.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { keepSuited } from '#commands/selection/suited.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { axisTest } from '../../../shared/axisLayers.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { type LineWallSettings, lineWallFields } from './lineWallSettings.ts'
import { type LinesToWalls, wallsFrom, wallsNear } from './linesToWalls.ts'

const { Line, Arc, Polyline, PolylinePlus, Polygon, Rect } = ObjectNameEnum
const drawn: ReadonlySet<string> = new Set([Line, Arc, Polyline, PolylinePlus, Polygon, Rect])

/** Selects axes, or lines that somebody has drawn, and hands over the walls along them. */
export class SingleLineToWallJig extends ParamsJig<LineWallSettings, LinesToWalls> {
  readonly fields = lineWallFields
  protected override readonly panelKey = 'SINGLE_LINE_TO_WALL_PANEL'

  /**
   * Follows the cmdType of the moment at each read. onStartStage reads it once, so that the
   * existing selection and new picks meet the same test.
   */
  private get isMeant(): (entity: DbEntity) => boolean {
    return this.params.cmdType === 'line' ? ({ typeName }) => drawn.has(typeName) : axisTest(this.drawing)
  }

  override onStartStage(): void {
    const { drawing, isMeant } = this
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text(`arch.singleLineToWall.choose.${this.params.cmdType}`))
    const { selectSet } = drawing
    // The selection can still hold entities from before this stage, such as lines picked before a
    // switch to axes, so it is sifted before it is handed on.
    this.selection.leftOut = keepSuited(selectSet, isMeant)
    void this.acquireSelectionSet(selectSet.data, undefined, {
      filterFunction: (entity) => !entity.locked && isMeant(entity),
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
    })
  }

  protected override onParamsChanged(changes: Partial<LineWallSettings>): void {
    // A report may repeat the cmdType in force or carry only widths. Comparing with the kind noted
    // last keeps the selection in those cases.
    const isOther = changes.cmdType !== undefined && changes.cmdType !== this.kind
    this.kind = this.params.cmdType
    if (this.isRunning && isOther) this.resetStage(0)
  }
  private kind?: LineWallSettings['cmdType']
  override onPrepare(): void {
    // Noted ahead of the base class, so that a later report of this same cmdType does not pass for
    // a switch.
    this.kind = this.params.cmdType
    super.onPrepare()
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(): void {
    const { drawing, params } = this
    const entities = drawing.selectSet.data.filter((entity) => !entity.isDestroyed())
    const made = wallsFrom(entities, params, (axis) => wallsNear({ drawing }, axis))
    if (made.walls.length) this.end(made)
    else {
      this.resetStage(0)
      this.setHint(this.text('arch.singleLineToWall.nothing'))
    }
  }
  override cleanup(): void {
    super.cleanup()
    this.drawing.selectSet.reset()
  }
}

export default class SingleLineToWallCmd extends ArchCmd<LinesToWalls> {
  protected readonly label = 'SingleLineToWallCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.WALL_LINE

  override initJig(attrs: this['attrs']) {
    return new SingleLineToWallJig(attrs)
  }
  override onEnd(made?: LinesToWalls): Promise<unknown> | undefined {
    if (!made?.walls.length) return undefined
    const { drawing, editor, view } = this
    return this.commit((transaction, layerOf) => {
      const hatchLayerId = layerOf(LayerTranslateKeyEnum.WALL_HATCH)
      // Spread after the wall below, so these values replace any that came with defaultWall. The
      // hatch angle follows the view's current rotation.
      const look = { hatchLayerId, hatchAngle: view.coordinate.currentRotate }
      // The place of a wall is in its start and end, which are drawing coordinates; position
      // therefore stays at the origin.
      for (const wall of made.walls)
        transaction.newEntity(ArchObjectNameEnum.Wall, {
          ...newEntityAttrs(drawing),
          layerId: layerOf(),
          position: { x: 0, y: 0 },
          customedProps: { ...wall, ...look, drawingRatio: editor.systemSetting.globalScale },
        })
      // Empty for axes. For lines it holds just those that yielded a wall, so one that lies on an
      // existing wall survives.
      for (const entity of made.destroyEntities) transaction.destroyEntity(entity)
    }, made.destroyEntities)
  }
}
