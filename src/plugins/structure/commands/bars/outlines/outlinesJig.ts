import type { Keyword, StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { getWallColLayerSetting } from '../../../settings/settings.ts'
import { pickLayers } from '../../../shared/pickLayers.ts'
import { columnOutline } from '../../columns/columnTest.ts'
import { type DetailLayers, type DetailPart, layersFor, restoreLayer } from '../detailLayers.ts'
import type { Outline } from '../rebar.ts'

/** Of anything that is closed: polylines, circles, pillars. */
export function closedOutline(entity: DbEntity): Outline | undefined {
  const dataArray = columnOutline(entity)?.items
  return dataArray?.length &&
    samePoint(dataArray[0].startPoint, (dataArray.at(-1) as (typeof dataArray)[number]).endPoint)
    ? { dataArray }
    : undefined
}

const pickable = [
  { part: 'wallColProfile', abbreviation: 'O' },
  { part: 'hoopTendons', abbreviation: 'T' },
] as const

/** Begins with the outlines of columns. The user may say on the way which layers hold them, and which the ties. */
export abstract class OutlinesJig<P extends object, D> extends ParamsJig<P, D> {
  /** As the user has changed them; the drawing hears of it with the result. */
  protected changedLayers?: DetailLayers

  protected get detailLayers(): DetailLayers {
    return this.changedLayers ?? getWallColLayerSetting(this.drawing).properties.detailLayer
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

  private get layerKeywords(): Keyword[] {
    return pickable.map(({ part, abbreviation }) => ({
      intlId: `structure.bars.layers.${part}`,
      abbreviation,
      skipEnter: true,
      handle: () => this.changeLayers(part),
    }))
  }
  private changeLayers(part: DetailPart): void {
    const { [part]: item } = this.detailLayers
    const onPicked = (value: string) => {
      this.changedLayers = restoreLayer({ [part]: { ...item, value } }, this.detailLayers)
    }
    pickLayers(this, { value: item.value, onPicked })
  }

  override onStartStage(_stage: number): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('structure.bars.pickOutlines'), this.layerKeywords)
    const { selectSet } = this.drawing
    selectSet.removeEntitiesImp(selectSet.data.filter((entity) => !this.isOutline(entity)))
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
    if (this.isRunning) this.showDetails(this.drawing.selectSet.data)
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
}
