import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { LocalStorageKey } from '../../../names.ts'
import type { DetailParams } from '../../../settings/defaults.ts'
import { getWallPillarSetting } from '../../../settings/settings.ts'
import { previewsOf } from '../../../shared/drawn.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import {
  type DetailLayers,
  detailLayerFields,
  settingToChange,
  storeDetailLayers,
  withDetailLayers,
} from '../detailLayers.ts'
import { buildStructureClass, type ColumnDetail } from '../rebar.ts'
import { formerDetail } from './formerDetail.ts'
import { closedOutline, outlineLayers, type OutlineParams, OutlinesJig } from './outlinesJig.ts'

interface AnyWallColumnParams extends DetailParams, OutlineParams {
  tendonMaxDis: number
}

interface AnyWallColumn extends ColumnDetail {
  updateWallColLayerSetting: DetailLayers
  /** Those that were changed. */
  outlines: DbEntity[]
  /** What an earlier run has drawn there. */
  former: DbEntity[]
}

class AnyWallColumnJig extends OutlinesJig<AnyWallColumnParams, AnyWallColumn> {
  readonly fields = this.fieldsFor()
  private readonly built = new Map<DbEntity, ColumnDetail>()
  private detail: ColumnDetail = { structures: [], dimensions: [] }
  private former: DbEntity[] = []

  private fieldsFor(): readonly ParamField<AnyWallColumnParams>[] {
    const { HTSZ, XJCS } = getWallPillarSetting(this.drawing)
    const length = { kind: 'linear-unit', min: 0.1 } as const
    return [
      { ...length, field: 'protectionLayer', message: 'structure.bars.cover', default: HTSZ.protectionLayer, min: 0 },
      { ...length, field: 'stirrupLineWeight', message: 'structure.bars.tieWidth', default: HTSZ.stirrupLineWeight },
      { ...length, field: 'LR_LineWeight', message: 'structure.bars.dotRadius', default: HTSZ.LR_LineWeight },
      { ...length, field: 'tendonMaxDis', message: 'structure.bars.spacing', default: XJCS.tendonMaxDis, min: 10 },
      ...detailLayerFields(this, outlineLayers),
    ]
  }
  protected override get storageKey(): string {
    return LocalStorageKey.ANY_WALL_COLUMN
  }

  protected override onParamsChanged(): void {
    this.built.clear()
    super.onParamsChanged()
  }
  /** Of many outlines only the one that was picked last is built. */
  private detailOf(entity: DbEntity): ColumnDetail {
    const known = this.built.get(entity)
    if (known) return known
    const { tendonMaxDis, ...HTSZ } = this.params
    const builder = new buildStructureClass(this, undefined, { HTSZ, XJCS: { tendonMaxDis } })
    const detail = builder.buildStructure(closedOutline(entity) ?? { dataArray: [] })
    this.built.set(entity, detail)
    return detail
  }
  protected showDetails(outlines: readonly DbEntity[]): void {
    const details = outlines.map((entity) => this.detailOf(entity))
    this.detail = {
      structures: details.flatMap(({ structures }) => structures),
      dimensions: details.flatMap(({ dimensions }) => dimensions),
    }
    this.showFormer()
    this.former = outlines.flatMap((entity) => (this.detailOf(entity).structures.length ? formerDetail(entity) : []))
    this.previews.hide(this.former)
    this.setPreviewEntities('detail', previewsOf([...this.detail.structures, ...this.detail.dimensions]))
    if (details.some(({ structures }) => !structures.length)) this.setHint(this.text('structure.bars.noRoom'))
  }

  private showFormer(): void {
    for (const entity of this.former) if (!entity.isDestroyed()) this.drawing.showEntity(entity)
    this.former = []
  }
  override onCleanup(): void {
    this.showFormer()
    super.onCleanup?.()
  }

  override onStopStage(): void {
    if (this.detail.structures.length) {
      const { detail, former, detailLayers: updateWallColLayerSetting } = this
      this.drawing.selectSet.reset()
      this.end({ ...detail, former, outlines: [], updateWallColLayerSetting })
      return
    }
    this.resetStage(0)
    this.setHint(this.text('structure.bars.noRoom'))
  }
}

/** Puts ties, bars and dimensions into outlines of any shape. */
export default class AnyWallColumnCmd extends ArchCmd<AnyWallColumn> {
  protected readonly label = 'AnyWallColumnCmd'

  override initJig(attrs: this['attrs']) {
    return new AnyWallColumnJig(withDetailLayers(attrs, this.drawing))
  }
  override onEnd(opts?: AnyWallColumn): void {
    if (!opts) return
    const { drawing } = this
    const { outlines, former, updateWallColLayerSetting: layers } = opts
    void this.commit(
      (transaction) => {
        for (const entity of former) transaction.destroyEntity(entity)
        buildStructureClass.updateStructureLayerId(opts, drawing, transaction)
        storeDetailLayers(transaction, layers)
        for (const outline of outlines) transaction.updateEntity(outline)
      },
      [...outlines, ...former, ...settingToChange(layers, drawing)],
    )
  }
}
