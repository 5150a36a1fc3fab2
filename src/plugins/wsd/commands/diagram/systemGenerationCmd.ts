/*
 * Draws a system diagram in two stages: plan pipes are selected and confirmed with Enter, then a
 * preview follows the pointer until it is placed. The preview is built once around the middle of
 * the plan and merely shifted as the pointer moves; it is built again when a parameter changes or
 * symbols arrive. The jig ends with pipes, parameters and place, not with preview objects. From
 * these `SystemGenerationCmd.onEnd` computes the records anew and commits them together.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { pipelineLayerId, previewLayerId } from '../../../shared/settings/settingLayers.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { PipelineKind, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { diagramRecords, diagramSymbols, isPlanPipe, pipesShown, projectionOf } from './diagram.ts'
import { type DiagramParams, diagramFields } from './diagramFields.ts'

const SELECT = 0
const PLACE = 1

interface Placed {
  pipes: readonly DbWaterPipe[]
  params: DiagramParams
  place: Point
}

/** The plan is selected, then the diagram hangs on the pointer. */
class SystemGenerationJig extends ParamsJig<DiagramParams, Placed> {
  readonly fields = diagramFields
  /**
   * Everything selected from the plan, whatever its system. `shown` filters it on each access, so
   * systems can be switched on again in the panel while placing.
   */
  private selected: readonly DbWaterPipe[] = []
  /**
   * The middle of the plan at the last build, from which the shift to the pointer is measured.
   */
  private origin: Point = { x: 0, y: 0 }

  /**
   * Counts from 1, whereas stages count from 0.
   */
  private updateTips(num: number): void {
    const isFirst = num === 1
    this.setMessage(
      this.text(
        isFirst
          ? 'wsd.xt.selectAllFloorPlanPipelinesThatAutomaticallyGenerateSystemDiagrams'
          : 'wsd.xt.clickTheSystemDiagramPosition',
      ),
    )
  }
  override onStartStage(stage: number): void {
    const isSelecting = stage === SELECT
    this.setCursor(isSelecting ? 'rect' : 'cross')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: isSelecting })
    this.updateTips(stage + 1)
    if (isSelecting)
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        filterFunction: (entity: DbEntity) => isPlanPipe(entity),
      })
  }

  private get shown(): DbWaterPipe[] {
    return pipesShown(this.selected, this.params)
  }
  private build(): void {
    const { drawing, params, shown } = this
    // `projectionOf` cannot work without pipes; the preview is then emptied instead.
    const projection = shown.length ? projectionOf(shown, params) : undefined
    if (projection) this.origin = projection.origin
    const layer = getPipelineLayer(PipelineLayerCategories.SPRAYER, PipelineKind.spray, drawing)
    // The preview has no transaction, so its layer comes from `previewLayerId`; the commit uses
    // `pipelineLayerId`.
    const sprinklerLayer = layer && previewLayerId(layer, drawing)
    const diagram = { drawing, params, ratio: symbolRatio(this), sprinklerLayer }
    const records = projection ? diagramRecords(shown, projection, diagram) : []
    this.modelContainer.setChildren(
      records.map(({ typeName, ...record }) => drawing.createTempEntity<DbEntity>(typeName, record)),
    )
    this.update()
  }
  protected override onParamsChanged(): void {
    // During selection there is nothing to rebuild yet; the new values are read when placing
    // starts.
    if (this.isRunning && this.currentStage === PLACE) this.build()
  }

  override onUpdate(stage: number): void {
    const point = stage === PLACE ? this.acquirePoint()?.point : undefined
    // With the middle at (2000, 1000) and the pointer at (50000, 0), the preview moves by (48000,
    // -1000). That matches the records which `onEnd` projects with `place`.
    if (point) this.modelContainer.setPosition(sub(point, this.origin))
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return source === 'enter'
    const isPlaced = source === 'click' || Boolean(this.values.typed)
    // Systems can be switched off after the selection, so the click may find no pipes left.
    if (isPlaced && !this.shown.length) this.setHint(this.text('wsd.diagram.noSystem'))
    return isPlaced && this.shown.length > 0
  }
  override onStopStage(stage: number): void {
    const { drawing, params } = this
    if (stage === PLACE) {
      const place = this.acquirePoint()?.point
      if (place) this.end({ pipes: this.shown, params, place })
      return
    }
    // Read before the reset, which empties the selection.
    this.selected = drawing.selectSet.data.filter(isPlanPipe)
    drawing.selectSet.reset()
    if (!this.shown.length) {
      this.askAgain()
      this.cancel()
      return
    }
    this.resetStage(PLACE)
    this.build()
    // The preview appears at once with plan symbols and is built again when those for diagrams are
    // there. By then the jig may have ended, hence the test.
    loadSymbols(drawing, diagramSymbols(this.shown)).then(
      () => this.isRunning && this.build(),
      (error) => console.warn('Symbols of the diagram could not be loaded', error),
    )
  }
  private askAgain(): void {
    const { editor } = this
    // Taken before the jig is cancelled, as the answer to the dialog comes later.
    const cmdName = this.cmd?.attrs.cmdName
    editor.dialogs?.showDialog('systemGenerationNotice', {}, (type) => {
      if (type === 'confirm' && cmdName) editor.triggerCmd(cmdName)
    })
  }
}

/** The whole diagram is one step. */
export default class SystemGenerationCmd extends BaseCmd<Placed> {
  override initJig(attrs: this['attrs']) {
    return new SystemGenerationJig(attrs)
  }
  override async onEnd(placed?: Placed): Promise<unknown> {
    if (!placed) return undefined
    const { drawing } = this
    const { pipes, params, place } = placed
    // Awaited because records look symbols up in the drawing. A failure is swallowed: devices then
    // keep their plan symbols and the diagram is still drawn.
    await loadSymbols(drawing, diagramSymbols(pipes)).catch(() => undefined)
    return commitChanges(this, 'SystemGenerationCmd', [], (transaction) => {
      const layer = getPipelineLayer(PipelineLayerCategories.SPRAYER, PipelineKind.spray, drawing)
      const sprinklerLayer = layer && pipelineLayerId(layer, transaction)
      const diagram = { drawing, params, ratio: symbolRatio(this), sprinklerLayer }
      // The record is spread last, so its layer, colour and position win over the defaults.
      for (const { typeName, ...record } of diagramRecords(pipes, projectionOf(pipes, params, place), diagram))
        transaction.newEntity(typeName, { ...newEntityAttrs(drawing), ...record })
    })
  }
}
