/*
 * Lets the user pick column tables and writes number, elevation, bars and stirrups into their
 * rows. The jig gathers the candidates once, offers those on the table layers for selection, and
 * on Enter works out all texts without changing the drawing. Its result goes to the command, which
 * replaces the old texts and stores the chosen layers in one transaction. When nothing can be
 * filled, the jig cancels and the command writes nothing.
 */
import { keepSuited } from '#commands/selection/suited.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { type DbPolyline, isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { LocalStorageKey } from '../../names.ts'
import { getWallColLayerSetting, getWallPillarSetting, layerNames } from '../../settings/settings.ts'
import { detailRatio } from '../../shared/detailRatio.ts'
import { queueDrawn, textRecord } from '../../shared/drawn.ts'
import {
  type DetailLayers,
  type DetailPart,
  detailLayerFields,
  type LayerParams,
  layersFor,
  layersFrom,
  settingToChange,
  storeDetailLayers,
  withDetailLayers,
} from '../bars/detailLayers.ts'
import { isOutlineType, isPillar } from '../columns/columnTest.ts'
import { LETTER_HEIGHT, TABLE_TEXTS } from './emptyTable.ts'
import {
  type FilledRows,
  generateTableInfo,
  getWallColumnInfo,
  numbersOf,
  type TableInfo,
  tablesIn,
  textsIn,
} from './fillColumnTable.ts'

/** Millimetres on paper. */
const MOST_LETTERS = 3

type FillParams = FilledRows & LayerParams

interface Filled extends TableInfo {
  layers: DetailLayers
}

/**
 * The label key is built from the field name, so a new field needs a message of the same ending.
 * Every row is switched on by default.
 */
const isFilled = (field: keyof FilledRows) =>
  ({ field, message: `structure.table.row.${field}`, kind: 'switch', default: true }) as const

const textsOf = (entities: readonly DbEntity[]) => entities.filter((entity) => entity.isText)

class FillColumnTableJig extends ParamsJig<FillParams, Filled> {
  /**
   * The four parts named for the layer fields are the ones layersOf is asked for later.
   */
  readonly fields: readonly ParamField<FillParams>[] = [
    isFilled('number'),
    isFilled('elevation'),
    isFilled('reinforcement'),
    isFilled('stirrup'),
    ...detailLayerFields(this, ['table', 'wallColProfile', 'verticalTendons', 'hoopTendons']),
  ]
  /** Of which tables and sections are drawn. */
  private polylines: DbPolyline[] = []
  private outlines: DbEntity[] = []
  private lines: DbEntity[] = []

  protected override get storageKey(): string {
    return LocalStorageKey.FILL_COLUMN_TABLE
  }
  /**
   * Worked out anew on each call, so it follows the layers that are set in the panel at that
   * moment.
   */
  private layersOf(part: DetailPart): ReadonlySet<string> {
    return layersFor(part, this.drawing, layersFrom(this.params, this.drawing))
  }

  override onPrepare(): void {
    this.polylines = this.drawing.activeEntities.filter(isDbPolyline)
    this.lines = this.drawing.activeEntities.filter(isDbLine)
    // Bars and stirrups are looked for in this list as well, not only outlines. If the filter let
    // no polylines through, every table with an outline would count as bare.
    this.outlines = this.drawing.activeEntities.filter((one) => isOutlineType(one) || isPillar(one))
    super.onPrepare()
  }
  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('structure.table.selectTables'))
    const layers = this.layersOf('table')
    const { selectSet } = this.drawing
    // The lists date from onPrepare, and the stage can start again later, so entities destroyed in
    // between have to be left out here.
    const isOfTable = (one: DbEntity) => !one.isDestroyed() && layers.has(one.layer?.name ?? '')
    const tables = [...this.polylines, ...this.lines].filter(isOfTable)
    this.selection.leftOut = keepSuited(selectSet, (entity) => tables.includes(entity), true)
    void this.acquireSelectionSet(selectSet.data, tables, { hideSelectedGripPoints: true })
  }
  /** Other layers hold other tables. */
  protected override onParamsChanged(): void {
    // A restart filters the tables by the new layers; before the jig runs, or in a virtual stage,
    // there is no selection to renew.
    if (this.isRunning && !this.virtualStage) this.resetStage(0)
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }

  override onStopStage(): void {
    const { drawing, params } = this
    // Reads the selection, so it has to come before the reset below.
    const { records, bare } = getWallColumnInfo(tablesIn(drawing.selectSet.data), this.outlines, {
      outlineLayerNames: this.layersOf('wallColProfile'),
      reinforcementLayerNames: this.layersOf('verticalTendons'),
      stirrupLayerNames: this.layersOf('hoopTendons'),
    })
    drawing.selectSet.reset()
    // Tables that are all bare end here too, since they yield no records; the count of bare ones
    // is told only when others can be filled.
    if (!records.length) {
      tell('structure.table.nothingToFill', {}, 'warning')
      this.cancel()
      return
    }
    if (bare) tell('structure.table.bare', { count: bare }, 'warning')
    const { wallNumber } = getWallColLayerSetting(drawing).properties.floorPlanLayer
    // A table keeps the number it already has, and the rest are counted past those. Three tables
    // of which only the second has one, GBZ1, become GBZ2, GBZ1 and GBZ3.
    const numbers = numbersOf(records, textsOf(drawing.activeEntities), new Set(layerNames(wallNumber)))
    // A row that is switched off gets an empty text here, and so no entry in the result.
    const info = generateTableInfo(records, numbers, params, getWallPillarSetting(drawing))
    this.end({ ...info, layers: layersFrom(params, drawing) })
  }
}

/** Writes numbers, elevations, bars and stirrups into tables in which the sections are drawn. */
export default class FillColumnTableCmd extends ArchCmd<Filled> {
  protected readonly label = 'FillColumnTableCmd'

  override initJig(attrs: this['attrs']) {
    return new FillColumnTableJig(withDetailLayers(attrs, this.drawing))
  }
  override onEnd(filled?: Filled): void {
    if (!filled) return
    const { drawing } = this
    const { tableText, lacking, layers } = filled
    const texts = textsOf(drawing.activeEntities)
    // Collected only from cells that get a new text, so what stands in a row that is switched off,
    // or beside the section, stays. A text belongs to a cell when its middle lies in it, seen in
    // the axes of the table.
    const old = new Set(tableText.flatMap(({ cell, axes }) => textsIn(cell, texts, axes)))
    void this.commit(
      (transaction) => {
        // What was written there before makes way.
        for (const text of old) transaction.destroyEntity(text)
        // The position is already turned back into the drawing, but the cell is still given in the
        // axes of the table, so its height is that of the row even when the table is turned. The
        // letters take a share of that height, up to 3 mm on paper: at a detail ratio of 25 they
        // stop growing at 75.
        const records = tableText.map(({ cell, delta, axes, ...place }) =>
          textRecord(drawing, JSON.parse(delta), {
            ...{ ...place, rotate: toDegree(axes?.angle ?? 0) },
            fontSize: Math.min((cell.maxY - cell.minY) * LETTER_HEIGHT, MOST_LETTERS * detailRatio(drawing)),
            layer: TABLE_TEXTS,
          }),
        )
        queueDrawn(transaction, records)
        // In the same transaction as the texts, so that both belong to one change.
        storeDetailLayers(transaction, layers)
      },
      [...old, ...settingToChange(layers, drawing)],
    )
    // These tables are filled all the same, with a dash in the row concerned. A column lacking
    // both bars and stirrups is named once.
    if (lacking.length) tell('structure.table.noChoice', { numbers: lacking.join(', ') }, 'warning')
  }
}
