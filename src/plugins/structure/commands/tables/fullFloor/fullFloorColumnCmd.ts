/*
 * Lets the user gather the columns of a building floor by floor and puts them into one table. The
 * jig loops between picking columns, picking a base point and a dialog; each pass adds to
 * `columnInfo` and `elevationData`, which the dialog shows and may send back changed. When the
 * dialog asks for the table, a preview is built once and follows the pointer until a point is
 * given. The jig ends with plain data, not with the drawn table: `onEnd` of the command draws it
 * anew at the chosen point, removes the numbers it replaces, and stores the setting in the same
 * commit.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { BaseDlgJig } from '#commands/framework/panels/panelJigs.ts'
import { applyMotions } from '#commands/framework/previews/motion.ts'
import { tell } from '#common/program/notify.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { setUDO } from '#database/core/tables/udo.ts'
import { centerPos, countPointsBbox, createByCenterAndDistance } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { LocalStorageKey } from '../../../names.ts'
import type { ColumnSetting } from '../../../settings/defaults.ts'
import { getLayerAttrsByType } from '../../../settings/layers.ts'
import { DbColumnSetting, getColumnSetting, withChanges } from '../../../settings/settings.ts'
import { type Drawn, previewsOf, queueDrawn } from '../../../shared/drawn.ts'
import { columnOutline, isColumn } from '../../columns/columnTest.ts'
import { writtenNumbers } from '../../columns/numbers/findNumbers.ts'
import { numberLayers } from '../../columns/planLayers.ts'
import { contentOf } from '../fillColumnTable.ts'
import { type ColumnElevationRow, type ColumnInfo, isSamePlace, mergeBar } from '../records.ts'
import { bringTableFonts } from '../tableFonts.ts'
import { elevationFromText, getElevationData, nextElevation } from './floors.ts'
import { columnReviews, drawPillarTableByData, entitiesOf, updatePillarTableEntsByData } from './pillarTable.ts'
import { columnLayers, getColumnInfoBySelect } from './readColumns.ts'

/** Of the floor that is read next. */
export interface FormInfo {
  /**
   * Both levels are text. Joined as `0.000~3.600` they form the key by which columns of the same
   * floor are recognised.
   */
  bottonElevation: string
  topElevation: string
}

/** What the dialog tells the jig, by the type of the change. */
export interface FullFloorAnswers {
  /** Records and floors, when the table is wanted. */
  draw: Columns
  updateColumnSetting: ColumnSetting
  /**
   * Replaces the records while the dialog stays open; no stage changes.
   */
  onMounted: readonly ColumnInfo[]
  /** The dialog makes way until the user has picked something. */
  selectColumns: Columns & { formInfo: FormInfo }
  selectElevation: Columns & { formInfo: FormInfo }
}
/**
 * A union with one member for each key above, so that a test of `type` also narrows `data`.
 */
export type FullFloorAnswer = {
  [T in keyof FullFloorAnswers]: { type: T; data: FullFloorAnswers[T] }
}[keyof FullFloorAnswers]

interface Columns {
  columnInfo: readonly ColumnInfo[]
  elevationData: readonly ColumnElevationRow[]
}

/**
 * The result of the jig. A setting without `tableInfo` comes from a user who confirmed a setting
 * but then left without a table.
 */
interface FullFloorColumn {
  columnSettingProps?: ColumnSetting
  tableInfo?: Columns & {
    tablePosition: Point
    /** Of the user's axes, along which the table stands. */
    angle: number
    /**
     * Handed over empty by `finish`, since the dimensions of the sections come with the table that
     * `onEnd` draws.
     */
    dimensions: Drawn[]
    columnReviews: Drawn[]
  }
}

/**
 * `selectMode` runs on into `pickBasePointMode` by itself, so these two have to stay neighbours.
 * The dialog, the picking of a level and the placing are entered through `resetStage`.
 */
const stages = { selectMode: 0, pickBasePointMode: 1, dialog: 2, selectElevationMode: 3, place: 4 } as const
export const FULL_FLOOR_DIALOG = 'FULL_FLOOR_COLUMN'
const ORIGIN = { x: 0, y: 0 }

/** New numbers, but for the columns that the user has numbered. */
function numbered(records: readonly ColumnInfo[], setting: ColumnSetting): ColumnInfo[] {
  // `mergeBar` numbers the whole list, and `ownTag` then wins over its result. Because of `??`,
  // only a missing `ownTag` falls back to the new number.
  return mergeBar(records, setting).map((record) => ({ ...record, tag: record.ownTag ?? record.tag }))
}

/** Reads the columns of floor after floor, lets the user correct them in a dialog, and hangs their table on the pointer. */
class FullFloorColumnJig extends BaseDlgJig<FullFloorColumn> {
  /**
   * Kept from the selection until the base point is known, because the same entities are read a
   * second time then.
   */
  private picked: readonly DbEntity[] = []
  /**
   * Grows with each floor that is read, and is replaced by whatever list the dialog sends back.
   */
  private columnInfo: readonly ColumnInfo[] = []
  private elevationData: readonly ColumnElevationRow[] = []
  /**
   * Undefined until the dialog sends a changed setting; from then on it takes the place of the
   * stored one for this table.
   */
  private columnSettingProps?: ColumnSetting
  /** Before the user changed it. */
  private shownSetting?: ColumnSetting
  private formInfo: FormInfo = lastUsed.get(LocalStorageKey.FULL_FLOOR_COLUMN, {
    bottonElevation: '0.000',
    topElevation: '3.600',
  })
  /**
   * The last point that the pointer gave, so that an update without a point leaves the preview
   * where it is.
   */
  private at: Point = ORIGIN

  /** As the user has changed it for this table. */
  private get setting(): DbColumnSetting {
    // The edited values are wrapped in a setting object of their own, so the drawing's setting
    // stays untouched until the commit.
    const { columnSettingProps: properties, drawing } = this
    return properties ? new DbColumnSetting({ properties }, drawing) : getColumnSetting(drawing)
  }
  private get settingProps(): ColumnSetting {
    const { HTSZ, XJCS, GBCS } = this.setting
    return { HTSZ, XJCS, GBCS }
  }

  // ----- the dialog -----

  private showDialog(): void {
    // The user's picks have been read by now; the selection is emptied before the dialog stands
    // over the drawing.
    this.drawing.selectSet.reset()
    // In the dialog stage `canMoveToNextStage` refuses each source, so a stray click or Enter
    // can't advance the jig behind the dialog.
    this.resetStage(stages.dialog)
    const { columnInfo, elevationData, formInfo, settingProps: setting } = this
    this.showDlg(FULL_FLOOR_DIALOG, { columnInfo, elevationData, formInfo, setting }, (type, data) => {
      if (type === 'change') this.hear(data as FullFloorAnswer)
      else if (type === 'closed' && this.isRunning) this.leave()
    })
  }

  /** Without a table; a setting that was confirmed stays all the same. */
  private leave(): void {
    // With an edited setting the jig ends with a result that has no `tableInfo`: `onEnd` then
    // stores the setting and draws nothing.
    const columnSettingProps = this.settingToStore
    if (columnSettingProps) this.end({ columnSettingProps })
    else this.cancel()
  }
  /** A colleague may have changed other values meanwhile. */
  private get settingToStore(): ColumnSetting | undefined {
    // The drawing's setting is read afresh here and merged with the values from before and after
    // the edit. Undefined as long as the user has changed nothing.
    const { columnSettingProps: edited, shownSetting: shown, drawing } = this
    return edited && shown && (withChanges(getColumnSetting(drawing), shown, edited) as ColumnSetting)
  }

  /**
   * A changed setting and `onMounted` are only noted. The other three answers take over the lists,
   * close the dialog and lead to the next stage.
   */
  private hear({ type, data }: FullFloorAnswer): void {
    if (type === 'updateColumnSetting') {
      // This has to come before the assignment below, because `settingProps` prefers the edited
      // values once they exist. After two changes, A to B and B to C, the values shown first are
      // still A.
      this.shownSetting ??= this.settingProps
      this.columnSettingProps = data
    } else if (type === 'onMounted') this.columnInfo = data
    else {
      this.columnInfo = data.columnInfo
      this.elevationData = data.elevationData
      // `draw` carries no `formInfo`, so the floor that was noted last stays.
      if ('formInfo' in data) this.formInfo = data.formInfo
      this.closeDlg(FULL_FLOOR_DIALOG)
      // The preview must exist before the placing begins, since `onUpdate` merely moves what the
      // container holds.
      if (type === 'draw') this.buildTableContainer()
      this.resetStage(
        { draw: stages.place, selectColumns: stages.selectMode, selectElevation: stages.selectElevationMode }[type],
      )
    }
  }

  /**
   * Closing the message brings the dialog back; without that the jig would rest in the dialog
   * stage with nothing on the screen.
   */
  private warn(messageId: string): void {
    const inputs = { title: 'VelmoraCad', message: this.text(messageId), icon: 'WarningFilled' }
    this.editor.dialogs?.showDialog('alert-dialog', inputs, (event: string) => {
      if (event === 'closed' && this.isRunning) this.showDialog()
    })
  }

  // ----- steps -----

  override onPrepare(): void {
    // Started early and not awaited, so the selection can begin at once.
    void bringTableFonts(this.drawing)
  }
  override onStartStage(stage: number): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: stage !== stages.place })
    if (stage === stages.selectMode) this.askForColumns()
    else if (stage === stages.pickBasePointMode) this.setMessage(this.text('structure.FullFloorColumn.pickBasePoint'))
    else if (stage === stages.selectElevationMode) {
      this.setCursor('rect')
      this.setMessage(this.text('structure.FullFloorColumn.pickElevation'))
      // One text is enough: `canMoveToNextStage` lets the stage end as soon as something is
      // selected, without Enter.
      const options = { filterFunction: (entity: DbEntity) => entity.isText, maxSelectionCount: 1, isReset: true }
      void this.acquireSelectionSet([], undefined, options)
    } else this.setMessage(stage === stages.place ? this.text('cmd.specify.A', { A: 'noun.point.insert' }) : '')
  }
  private askForColumns(): void {
    this.setCursor('rect')
    const { bottonElevation, topElevation } = this.formInfo
    const floor = `${bottonElevation}~${topElevation}`
    this.setMessage(this.text('structure.FullFloorColumn.selectColumns', { floor }))
    const layers = columnLayers(this.drawing)
    void this.acquireSelectionSet([], undefined, {
      // Texts are let through together with the columns, as both are read from the selection later
      // and texts that stay over are counted as stray.
      filterFunction: (entity) => entity.isText || isColumn(entity, { layers }),
      hideSelectedGripPoints: true,
      isReset: true,
    })
  }

  override onUpdate(stage: number): void {
    if (stage !== stages.pickBasePointMode && stage !== stages.place) return
    // A missing point keeps the previous one; `onStopStage` uses this value as the base point or
    // as the place of the table.
    this.at = this.acquirePoint()?.point ?? this.at
    if (stage !== stages.place) return
    // The preview was built at the origin, so it has to be turned there first and shifted
    // afterwards. The other way round the table would swing away from the pointer.
    this.modelContainer.show([{ rotate: this.view.coordinate.currentAngle, base: ORIGIN }, { translate: this.at }])
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // A click only adds to the selection here, so Enter alone ends it.
    if (stage === stages.selectMode) return source === 'enter'
    if (stage === stages.selectElevationMode) return this.drawing.selectSet.getSelectNum() > 0
    return stage !== stages.dialog && (source === 'click' || this.values.typed !== undefined)
  }

  override onStopStage(stage: number): void {
    const { drawing } = this
    if (stage === stages.selectMode) {
      this.picked = drawing.selectSet.data
      // A trial reading with neither base point nor floor, for the warnings and to see whether
      // there are columns at all. The records that count are made by `readFloor`.
      const { columns, odd, stray } = getColumnInfoBySelect(this.picked, ORIGIN, drawing, '')
      if (stray) tell('structure.FullFloorColumn.strayTexts', { count: stray }, 'warning')
      if (odd.length) tell('structure.FullFloorColumn.oddShapes', { count: odd.length }, 'warning')
      // With columns found, the jig goes on to the base point.
      if (columns.length) return
      // Without this the jig would go on to ask for a base point although there is nothing to
      // read.
      this.resetStage(stages.dialog)
      this.warn('structure.FullFloorColumn.entitiesEmpty')
    } else if (stage === stages.pickBasePointMode) {
      this.readFloor(this.at)
      this.showDialog()
    } else if (stage === stages.selectElevationMode) {
      this.readElevation(drawing.selectSet.data[0])
      this.showDialog()
    } else if (stage === stages.place) this.finish(this.at)
  }

  /**
   * Reads the picked columns relative to the base point, merges them with the floors known so far,
   * and then moves the form on to the next floor.
   */
  private readFloor(basePoint: Point): void {
    const { bottonElevation, topElevation } = this.formInfo
    const elevation = `${bottonElevation}~${topElevation}`
    const { columns: read } = getColumnInfoBySelect(this.picked, basePoint, this.drawing, elevation)
    // The next table begins with the same floor, not with the roof.
    if (!this.columnInfo.length) lastUsed.set(LocalStorageKey.FULL_FLOOR_COLUMN, this.formInfo)
    // Whoever reads a column again means it anew.
    const isAnew = (known: ColumnInfo) =>
      read.some((one) => one.elevation === known.elevation && isSamePlace(one, known))
    // A known record gives way only if both floor and place agree: reading 0.000~3.600 twice
    // replaces its columns, while those at the same places in 3.600~7.200 stay. The numbering runs
    // over the whole list, so earlier numbers may change too.
    this.columnInfo = numbered([...this.columnInfo.filter((known) => !isAnew(known)), ...read], this.settingProps)
    // Rebuilt after the merge, with the rows known so far passed along, so that it follows the new
    // list of columns.
    this.elevationData = getElevationData(this.columnInfo, this.elevationData)
    const [bottom, top] = nextElevation(elevation)
    this.formInfo = { bottonElevation: bottom, topElevation: top }
  }

  private readElevation(text: DbEntity | undefined): void {
    // If no floor can be read from the text, both levels fall back to the defaults given here
    // instead of keeping the earlier ones.
    const [bottonElevation = '', topElevation = ''] = elevationFromText(contentOf(text)) ?? []
    this.formInfo = { bottonElevation, topElevation }
  }

  // ----- the table -----

  private buildTableContainer(): void {
    // Uses the setting as edited, which isn't stored yet, and draws at the origin because
    // `onUpdate` turns and shifts the result.
    const { drawing, columnInfo, elevationData, setting } = this
    const table = drawPillarTableByData(columnInfo, elevationData, this, ORIGIN, setting)
    // These come first in the spread below, so a record that has a colour of its own keeps it.
    const look = { color: 'ByLayer', parent_id: drawing.id }
    const shown = previewsOf(entitiesOf(table)).map(({ typeName, ...attrs }) =>
      drawing.createPreviewEntity(typeName, { ...look, ...attrs }),
    )
    this.modelContainer.setChildren(shown)
  }

  /**
   * The numbers in the plan are made for the turned axes already, while the table is handed over
   * as data with its point and angle.
   */
  private finish(tablePosition: Point): void {
    const { drawing, columnInfo, elevationData, settingToStore: columnSettingProps, view } = this
    const angle = view.coordinate.currentAngle
    const reviews = columnReviews(columnInfo, drawing, angle)
    const tableInfo = { columnInfo, elevationData, tablePosition, angle, dimensions: [], columnReviews: reviews }
    this.end({ columnSettingProps, tableInfo })
  }

  /** What was read isn't lost with a step that the user gives up. */
  override onEsc(): void {
    if (!this.columnInfo.length) {
      this.leave()
      return
    }
    // The table would otherwise stay on the screen behind the dialog. A later `draw` builds it
    // again.
    this.modelContainer.clear()
    this.showDialog()
  }
}

/** A table of all columns of a building, and their numbers in the plan. */
export default class FullFloorColumnCmd extends ArchCmd<FullFloorColumn> {
  protected readonly label = 'FullFloorColumnCmd'

  override initJig(attrs: this['attrs']) {
    return new FullFloorColumnJig(attrs)
  }

  /** Numbers that were written at the same places before, also those that stand upright while the axes are turned. */
  private oldReviews({ columnInfo, columnReviews: shown }: NonNullable<FullFloorColumn['tableInfo']>): DbEntity[] {
    // One set along the current axes and one along unturned axes; their places tell where earlier
    // numbers can be.
    const reviews = [...shown, ...columnReviews(columnInfo, this.drawing)]
    // A text has a position; a lead line is known by the start of its first segment.
    const placeOf = ({ position, dataArray }: Record<string, any>): Point | undefined =>
      position ?? dataArray?.[0]?.startPoint
    const places = reviews.flatMap((review) => placeOf(review) ?? [])
    // Records name their layer by type, entities by the actual name, so the types are translated
    // before the comparison.
    const names = new Set(
      reviews.flatMap(({ layer }) =>
        typeof layer === 'string' ? (getLayerAttrsByType(layer, this.drawing).name as string) : [],
      ),
    )
    // Layer and place decide, within a tolerance of 1. The text isn't compared, so a number that
    // has changed meanwhile is found as well.
    const same = this.drawing.activeEntities.filter((entity) => {
      const place = names.has(entity.layer?.name ?? '') ? placeOf(entity.attrs) : undefined
      return place && places.some((other) => samePoint(other, place, 1))
    })
    // Both searches can find the same entity, and the set keeps it from being destroyed twice.
    return [...new Set([...same, ...this.otherNumbers(columnInfo)])]
  }
  /** What numbers these columns otherwise: the plan has to say the same as the table. */
  private otherNumbers(columnInfo: readonly (ColumnInfo & { place?: Point })[]): DbEntity[] {
    const { drawing } = this
    const layers = numberLayers(drawing)
    const test = { layers: columnLayers(drawing) }
    return columnInfo.flatMap(({ tag, place }) => {
      if (!tag || !place) return []
      return entitiesHere(drawing, createByCenterAndDistance(place, 1)).flatMap((column) => {
        const outline = isColumn(column, test) ? columnOutline(column) : undefined
        // The search may also catch a column that merely reaches this spot. Only one whose
        // bounding box is centred there is meant.
        const isMeant = outline && samePoint(centerPos(countPointsBbox(outline.points)), place, 1)
        return isMeant ? writtenNumbers(column, outline, layers) : []
      })
    })
  }

  override onEnd(result?: FullFloorColumn): void {
    if (!result) return
    const { drawing } = this
    const { columnSettingProps, tableInfo } = result
    const setting = getColumnSetting(drawing)
    // Collected before the commit, because the commit is given the list of affected objects as
    // well as the steps.
    const old = tableInfo ? this.oldReviews(tableInfo) : []
    void this.commit(
      (transaction) => {
        if (columnSettingProps) {
          // Has to happen before the table is drawn below, which reads the same `setting` object
          // and so uses the confirmed values.
          setting.updateProperties(() => ({ ...columnSettingProps }))
          setUDO(setting, transaction)
        }
        if (!tableInfo) return
        // Old numbers go in the same transaction that brings the new ones, so the plan doesn't
        // show both.
        for (const entity of old) transaction.destroyEntity(entity)
        queueDrawn(transaction, [...tableInfo.dimensions, ...tableInfo.columnReviews])
        const { columnInfo, elevationData, tablePosition, angle } = tableInfo
        // Drawn unturned at its final point. The turn about this point below gives the same
        // picture as the preview, which was turned at the origin and then shifted.
        const table = drawPillarTableByData(columnInfo, elevationData, this, tablePosition, setting)
        const stored = updatePillarTableEntsByData(table, transaction, drawing, angle)
        if (angle) for (const entity of stored) applyMotions(entity, [{ rotate: angle, base: tablePosition }])
        if (table.lacking.length) tell('structure.table.noChoice', { numbers: table.lacking.join(', ') }, 'warning')
        if (table.unknown.length) tell('structure.table.noValues', { numbers: table.unknown.join(', ') }, 'warning')
      },
      [...old, ...(columnSettingProps ? [setting] : [])],
    )
  }
}
