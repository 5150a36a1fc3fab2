/*
 * Places septic tanks one after another. `DesignPoolJig` holds the rows and the chosen row as
 * parameters, and `tankAt` joins them with the pointer's position into a pool. Preview, click
 * check and placing all go through that one method, so what is shown is what gets placed. After a
 * tank is submitted the jig returns to stage 0, ready for the next. `DesignPoolCmd.onEnd` builds
 * the entity with its texts and commits it.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { WaterType } from '../../names.ts'
import type { DbPool, PoolProps } from '../../objects/devices/pool.ts'
import { placedTank, type TankRow } from '../../objects/devices/septicTank.ts'
import { type TankSize, tankSizeFields } from '../../objects/devices/tankFields.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { getPipelineLayer, getTextStyleByType, textStyleValues } from '../../settings/pipelineSetting.ts'

export interface PoolParams extends TankSize {
  rows: readonly TankRow[]
  /** The name of the row whose tank is placed. */
  chosen: string
}

/**
 * Spread as it is into the attributes of the preview and of the new entity, so its fields must
 * keep the names that entities use.
 */
interface PlacedPool {
  position: Point
  rotate: number
  customedProps: PoolProps
}

/** Lists the buildings that need a septic tank, and places the tank of one of them, or of all together. */
class DesignPoolJig extends ParamsJig<PoolParams, PlacedPool> {
  /**
   * These fields cover the size alone, hence the cast. The rows and the chosen name have no field
   * and get their start values in `onPrepare`.
   */
  readonly fields = tankSizeFields as ParamsJig<PoolParams>['fields']
  protected override readonly panelKey = 'DESIGN_POOL'

  override onPrepare(): void {
    // The list is that of one run.
    this.changeParams({ rows: [], chosen: '' })
    super.onPrepare()
  }
  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    this.setMessage(this.text('wsd.pool.place'))
  }

  /**
   * Undefined while the chosen row gives no tank or the pointer has no position; callers treat
   * both alike. Length and width come last in the spread, so the values of the panel win over any
   * that the tank brings.
   */
  private tankAt(position: Point | undefined): PlacedPool | undefined {
    const { rows, chosen, length, width } = this.params
    const tank = placedTank(rows, chosen)
    if (!tank || !position) return undefined
    const rotate = this.view.coordinate.currentRotate
    return { position: copyPoint(position), rotate, customedProps: { ...tank, length, width } }
  }
  override onUpdate(): void {
    const tank = this.tankAt(this.acquirePoint()?.point)
    const look = { typeName: WaterType.POOL, color: DEFAULT_COLOR.previewColor }
    this.setPreviewEntity('tank', tank && { ...tank, ...look })
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Sources other than a click never place a tank, even when a point is known.
    if (source !== 'click') return false
    if (this.tankAt(this.acquirePoint()?.point)) return true
    this.setHint(this.text('wsd.pool.noRow'))
    return false
  }
  override onStopStage(): void {
    const tank = this.tankAt(this.acquirePoint()?.point)
    if (tank) void this.submit(tank)
    this.resetStage(0)
  }
}

/** Each tank is a step of its own, with the pipes that it meets. */
export default class DesignPoolCmd extends BaseCmd<PlacedPool> {
  override initJig(attrs: this['attrs']) {
    return new DesignPoolJig(attrs)
  }
  override onEnd(placed?: PlacedPool): Promise<unknown> | undefined {
    if (!placed) return undefined
    const { drawing } = this
    return commitChanges(this, 'designPoolCmd', [], (transaction) => {
      const layerOf = (name: string) => {
        const record = getPipelineLayer(PipelineLayerCategories.OTHER, name, drawing)
        return record && pipelineLayerId(record, transaction)
      }
      // Later entries win: general defaults first, then position, rotation and properties of the
      // placed tank, then layer and scale.
      const attrs = { ...newEntityAttrs(drawing), ...placed, layerId: layerOf('VWT_室外'), sx: 1, sy: 1, sz: 1 }
      const tank = drawing.createNormalEntity<DbPool>(WaterType.POOL, attrs)
      const style = getTextStyleByType(DimensionCategories.OTHER_DIMENSION, drawing)
      // Texts are made on the model before the transaction takes it, so it is handed over
      // complete.
      tank.createTexts({
        layerId: layerOf('VWT_TEXT'),
        drawingRatio: symbolRatio(this),
        textStyleId: style && queueTextStyle(transaction, textStyleValues(style)).selId,
      })
      transaction.newEntityByDbModel(tank)
    })
  }
}
