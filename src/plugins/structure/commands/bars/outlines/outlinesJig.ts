import { keepSuited } from '#commands/selection/suited.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { columnOutline } from '../../columns/columnTest.ts'
import { type DetailLayers, type DetailPart, layersFor, layersFrom, type LayerParams } from '../detailLayers.ts'
import type { Outline } from '../rebar.ts'

/** Of anything that is closed: polylines, circles, pillars. */
export function closedOutline(entity: DbEntity): Outline | undefined {
  const dataArray = columnOutline(entity)?.items
  return dataArray?.length &&
    samePoint(dataArray[0].startPoint, (dataArray.at(-1) as (typeof dataArray)[number]).endPoint)
    ? { dataArray }
    : undefined
}

/** On which layers outlines and ties lie. */
export const outlineLayers = ['wallColProfile', 'hoopTendons'] as const
export type OutlineParams = LayerParams<(typeof outlineLayers)[number]>

/** Begins with the outlines of columns. */
export abstract class OutlinesJig<P extends OutlineParams, D> extends ParamsJig<P, D> {
  protected get detailLayers(): DetailLayers {
    return layersFrom(this.params, this.drawing)
  }
  protected isOn(part: DetailPart, entity: DbEntity): boolean {
    return layersFor(part, this.drawing, this.detailLayers).has(entity.layer?.name ?? '')
  }

  /** Whether an entity may be picked as an outline. What is drawn within the outlines is none. */
  protected isOutline(entity: DbEntity): boolean {
    const parts = ['hoopTendons', 'verticalTendons', 'table'] as const
    return !parts.some((part) => this.isOn(part, entity)) && closedOutline(entity) !== undefined
  }
  /** Shows what comes of the selection, or of other values. */
  protected abstract showDetails(outlines: readonly DbEntity[]): void

  override onStartStage(_stage: number): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('structure.bars.pickOutlines'))
    const { selectSet } = this.drawing
    this.selection.leftOut = keepSuited(selectSet, (entity) => this.isOutline(entity), true)
    void this.acquireSelectionSet(selectSet.data, undefined, {
      filterFunction: (entity) => this.isOutline(entity),
      hideSelectedGripPoints: true,
      cancelWithoutSelection: true,
    })
    this.showDetails(selectSet.data)
  }
  override onSelectionChanged(count: number): void {
    super.onSelectionChanged(count)
    this.showDetails(this.drawing.selectSet.data)
  }
  protected override onParamsChanged(): void {
    // While the user points at layers all that lies on them is selected.
    if (this.isRunning && !this.virtualStage) this.showDetails(this.drawing.selectSet.data)
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
}
