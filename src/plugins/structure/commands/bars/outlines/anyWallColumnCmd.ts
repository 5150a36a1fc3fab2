/*
 * Reinforces the outlines that are selected. The jig builds ties, bars and dimensions for each
 * outline, previews them in place of what an earlier run drew there, and ends with the new shapes
 * and two lists of old entities: its own and those from elsewhere. The command erases the first
 * list, asks what to do about the second, and commits it all in one transaction. Details are kept
 * by entity until a parameter changes, so the preview and the final result come from the same
 * build.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import { ask } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { LocalStorageKey } from '../../../names.ts'
import type { DetailParams } from '../../../settings/defaults.ts'
import { getWallPillarSetting } from '../../../settings/settings.ts'
import { previewsOf } from '../../../shared/drawn.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import {
  type DetailLayers,
  type DetailPart,
  detailLayerFields,
  layersFor,
  settingToChange,
  storeDetailLayers,
  withDetailLayers,
} from '../detailLayers.ts'
import { buildStructureClass, type ColumnDetail } from '../rebar.ts'
import { foreignDetail, formerDetail } from './formerDetail.ts'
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
  /** What stands there from elsewhere. */
  foreign: DbEntity[]
}

const REPLACE = 'word.replace'
const DRAW_OVER = 'structure.bars.drawOver'

class AnyWallColumnJig extends OutlinesJig<AnyWallColumnParams, AnyWallColumn> {
  /**
   * Runs while the jig is being constructed, before the fields below are set, so fieldsFor can
   * rely only on what the base classes have prepared.
   */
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

  /**
   * The kept details were built with the old parameters. They are dropped before the base class
   * reacts, or detailOf would go on returning shapes with the old cover or spacing.
   */
  protected override onParamsChanged(): void {
    this.built.clear()
    super.onParamsChanged()
  }
  /** Of many outlines only the one that was picked last is built. */
  private detailOf(entity: DbEntity): ColumnDetail {
    const known = this.built.get(entity)
    if (known) return known
    // The flat parameters are split again into the two groups of settings: the spacing belongs to
    // XJCS, the rest is passed as HTSZ.
    const { tendonMaxDis, ...HTSZ } = this.params
    const builder = new buildStructureClass(this, undefined, { HTSZ, XJCS: { tendonMaxDis } })
    const outline = closedOutline(entity) ?? { dataArray: [] }
    const detail = builder.buildStructure(outline, this.view.coordinate.currentAngle)
    this.built.set(entity, detail)
    return detail
  }
  protected showDetails(outlines: readonly DbEntity[]): void {
    const details = outlines.map((entity) => this.detailOf(entity))
    this.detail = {
      structures: details.flatMap(({ structures }) => structures),
      dimensions: details.flatMap(({ dimensions }) => dimensions),
    }
    // What was hidden for the previous selection comes back first; otherwise the old detail of an
    // outline that is no longer selected would stay hidden.
    this.showFormer()
    // An outline without room for new bars keeps its old detail, which is neither hidden nor
    // erased later.
    this.former = outlines.flatMap((entity) => (this.detailOf(entity).structures.length ? formerDetail(entity) : []))
    this.previews.hide(this.former)
    this.setPreviewEntities('detail', previewsOf([...this.detail.structures, ...this.detail.dimensions]))
    if (details.some(({ structures }) => !structures.length)) this.setHint(this.text('structure.bars.noRoom'))
  }

  /**
   * Puts a new array in place of the old one instead of emptying it, because the result passed to
   * end still holds the old array when the cleanup runs.
   */
  private showFormer(): void {
    for (const entity of this.former) if (!entity.isDestroyed()) this.drawing.showEntity(entity)
    this.former = []
  }
  override onCleanup(): void {
    this.showFormer()
    super.onCleanup?.()
  }

  override onStopStage(): void {
    // One outline with room is enough to finish; those without are left out.
    if (this.detail.structures.length) {
      const { detail, drawing, former, detailLayers: updateWallColLayerSetting } = this
      const layersOf = (part: DetailPart) => layersFor(part, drawing, updateWallColLayerSetting)
      const layers = new Set([...layersOf('hoopTendons'), ...layersOf('verticalTendons')])
      // Has to happen before the selection is reset, as it goes through the selected outlines.
      const foreign = drawing.selectSet.data.flatMap((outline) => {
        const { structures, dimensions } = this.detailOf(outline)
        return structures.length ? foreignDetail(outline, layers, dimensions) : []
      })
      drawing.selectSet.reset()
      this.end({ ...detail, former, foreign, outlines: [], updateWallColLayerSetting })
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
  override async onEnd(opts?: AnyWallColumn): Promise<void> {
    if (!opts) return
    const { drawing } = this
    const { outlines, foreign, updateWallColLayerSetting: layers } = opts
    // A single locked entity rules out replacing for the whole lot: of five foreign ones with one
    // locked, none can be replaced and only drawing over is offered.
    const answers = foreign.some(({ locked }) => locked) ? [DRAW_OVER] : [DRAW_OVER, REPLACE]
    const answer = foreign.length ? await ask('structure.bars.drawnBefore', answers) : DRAW_OVER
    // Without an answer nothing is changed, not even the detail of an earlier run. With either
    // answer that earlier detail is erased; the choice concerns only the foreign entities.
    if (!answer) return
    // A colleague may have erased some of it while the question was open.
    const former = [...opts.former, ...(answer === REPLACE ? foreign : [])].filter((entity) => !entity.isDestroyed())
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
