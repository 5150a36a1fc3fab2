/*
 * Gathers selected columns into numbered groups of like size, previews their labels and, on
 * saving, draws them as multileaders in place of former numbers. The jig holds the state: the
 * groups, the ids of labelled columns and the columns found by a search. The panel acts on it
 * through an interface and learns of changes by an event. Selected columns pass through merge and
 * regroup, which form the groups, redraw the preview and fire that event. Saving ends the jig with
 * its labels, and the command then removes the old ones and draws the new ones in one transaction.
 */
import { keepSuited } from '#commands/selection/suited.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { EventManager } from '#common/events.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbMLeader } from '#database/entities/mleader/mleader.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { findCurrentMLeaderStyle } from '#database/styles/mleaderStyles.ts'
import { bboxToPoints, expandBbox, isPointInBbox, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { LayerFuncEnum, StructureDlgKeyEnum } from '../../../names.ts'
import { getColumnLayerSetting } from '../../../settings/settings.ts'
import { detailRatio } from '../../../shared/detailRatio.ts'
import { type Drawn, previewsOf, queueDrawn } from '../../../shared/drawn.ts'
import { layersField } from '../../../shared/layersField.ts'
import { type OwnAxes, pointOutOf, WORLD } from '../../../shared/ownAxes.ts'
import { isColumn } from '../columnTest.ts'
import { writtenNumbers } from '../numbers/findNumbers.ts'
import { numberLayers, planLayers } from '../planLayers.ts'
import {
  calculateConectBasePoint,
  type ColumnGroup,
  type ColumnItem,
  columnItem,
  leaderStart,
  mergeColumns,
  type MergeParams,
  numbered,
  zoomFactor,
} from './groups.ts'

/** What the panel shows beside the values, and what its buttons do. */
export interface ColumnMergeWork {
  readonly changed: EventManager
  readonly groups: readonly ColumnGroup[]
  /** The columns that were looked for, and the present one, counted from 1. */
  readonly found: { columns: readonly ColumnItem[]; index: number }
  activateColumnSelection(): void
  applyPrefix(): void
  /** Of the groups with these numbers. */
  executeAddNumber(chosen: readonly string[]): void
  executeRemoveNumber(chosen: readonly string[]): void
  executeFind(chosen: readonly string[]): void
  executeNavigate(index: number): void
  executeSync(): void
  onSave(): void
}

/**
 * Stages of the jig: first columns are picked, then the work goes on in the panel.
 */
const SELECT = 0
const CHOOSE = 1

const message = (key: string) => `dialog.column.merge.${key}`
/**
 * The id of its entity stands for a column, because the items are built anew at each selection and
 * each sync.
 */
const keyOf = ({ ids: [id] }: ColumnItem) => id
/** Marks the labels that this command has made, so that a column never has two of them. */
const COLUMN_NUMBER = 'columnNumber'

const labelPositions = ['top-right', 'top-left', 'bottom-right', 'bottom-left'] as const
/**
 * The message key is made of prefix and value: "none" under "end" gives
 * "dialog.column.merge.end.none". A new value needs its text under that key.
 */
const options = (prefix: string, values: readonly string[]) =>
  values.map((value) => ({ value, message: message(`${prefix}.${value}`) }))

/** Gathers columns, numbers those of one size together, and labels them. */
class ColumnMergeJig extends ParamsJig<MergeParams, Drawn[]> implements ColumnMergeWork {
  readonly fields: readonly ParamField<MergeParams>[] = [
    { field: 'prefix', message: message('prefix'), kind: 'text', default: 'KZ' },
    { field: 'lengthTolerance', message: message('lengthTolerance'), kind: 'int-number', default: 5, min: 0 },
    { field: 'coordinateTolerance', message: message('rowTolerance'), kind: 'number', default: 0.5, min: 0 },
    {
      ...{ field: 'labelPosition', message: message('labelPosition'), kind: 'select', default: 'top-right' },
      options: options('position', labelPositions),
    },
    {
      ...{ field: 'lineStyle', message: message('lineStyle'), kind: 'select', default: 'none' },
      options: options('end', ['none', 'dotSmall', 'closedFilled']),
    },
    { field: 'drawingScale', message: message('drawingScale'), kind: 'int-number', default: 100, min: 1 },
    { field: 'outputScale', message: message('outputScale'), kind: 'int-number', default: 200, min: 1 },
    {
      ...{ field: 'type', message: message('settings.selection'), kind: 'select', default: 'outline' },
      options: options('settings.selection', ['outline', 'fill']),
    },
    layersField(this, 'layer', {
      ...getColumnLayerSetting(this.drawing).properties.floorPlanLayer.columnOutline,
      value: planLayers(this.drawing, 'columnLine').join(','),
    }),
    {
      ...{ field: 'findBoxStyle', message: message('findBox'), kind: 'select', default: 'rectangle' },
      options: options('findBox', ['rectangle', 'circle']),
    },
    { field: 'findBoxColor', message: 'word.color', kind: 'color', default: DEFAULT_COLOR.whiteIndex },
  ]
  protected override readonly panelKey = StructureDlgKeyEnum.COLUMN_MERGE_NUMBER
  readonly changed = new EventManager()
  /**
   * Replaced as a whole and not changed in place.
   */
  groups: readonly ColumnGroup[] = []
  /**
   * An index of 0 means that no column has been gone to yet.
   */
  found: ColumnMergeWork['found'] = { columns: [], index: 0 }
  /** Those of the user: his rows run along them, and his labels are read along them. */
  private axes: OwnAxes = WORLD
  /** The columns that have a label so far. */
  private labelled = new Set<string>()

  protected override panelInputs() {
    return { work: this as ColumnMergeWork }
  }

  // ----- columns -----

  private readonly isColumnEnt = (entity: DbEntity): boolean => {
    // Layer and type are read at each call, so a change in the panel counts from the next test on.
    // "A, B" yields the layers "A" and "B", as spaces around a name are cut off.
    const { layer, type } = this.params
    return isColumn(entity, { layers: layer.split(',').map((name) => name.trim()), isFilled: type === 'fill' })
  }
  private readonly itemOf = (entity: DbEntity): ColumnItem => columnItem(entity, this.axes)
  override onPrepare(): void {
    super.onPrepare()
    // Has to be set before any column is measured, since itemOf takes centres and boxes along
    // these axes.
    this.axes = { ...WORLD, angle: this.view.coordinate.currentAngle }
    const { selectSet } = this.drawing
    // Suitable columns that were selected beforehand are merged at once, and the command begins
    // with choosing. They are filtered out before the reset empties the selection.
    const chosen = selectSet.data.filter(this.isColumnEnt)
    selectSet.reset()
    if (!chosen.length) return
    this.merge(chosen.map(this.itemOf))
    this.initialStage = CHOOSE
  }
  activateColumnSelection(): void {
    this.drawing.selectSet.reset()
    this.resetStage(SELECT)
  }

  override onStartStage(stage: number): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    if (stage === CHOOSE) {
      this.setIsUseSnapControls(false)
      this.setMessage(this.text('cmd.columnMerge.choose'))
      return
    }
    this.setCursor('rect')
    const kind = this.text(message(`settings.selection.${this.params.type}`))
    this.setMessage(`${this.text('cmd.columnMerge.selectColumns')} (${kind})`)
    // Pointing at layers in between takes nothing away.
    const { selectSet } = this.drawing
    this.selection.leftOut = keepSuited(selectSet, (entity) => this.isColumnEnt(entity), true)
    void this.acquireSelectionSet(selectSet.data, undefined, {
      filterFunction: this.isColumnEnt,
      hideSelectedGripPoints: true,
    })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Picking ends with Enter and at least one column, so an empty selection is never merged. From
    // the choosing stage no input leads on.
    return stage === SELECT && source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
  }
  override onStopStage(): void {
    const { selectSet } = this.drawing
    // The items must be made before the reset, which takes the entities out of the selection.
    const columns = selectSet.data.map(this.itemOf)
    selectSet.reset()
    // A new selection takes the place of the former groups and isn't added to them.
    this.merge(columns)
    tell(message('message.merge.success'), { total: columns.length, groups: this.groups.length }, 'success')
  }

  /**
   * Takes in each newly read set of columns, whether selected beforehand, picked or synced. The
   * search result is dropped, because its items come from the earlier reading.
   */
  private merge(columns: readonly ColumnItem[]): void {
    const present = new Set(columns.map(keyOf))
    // Labels stay with columns that are still present. If a, b and c had one and now b, c and d
    // are read, b and c keep theirs, and d has none until a number is added.
    this.labelled = new Set([...this.labelled].filter((key) => present.has(key)))
    this.found = { columns: [], index: 0 }
    this.showFound([])
    this.regroup(this.mergeAll(columns))
  }
  /**
   * The groups are set before the event is fired, since the panel reads them when it hears of it.
   */
  private regroup(groups: readonly ColumnGroup[]): void {
    this.groups = groups
    this.showLabels()
    this.changed.dispatch()
  }
  protected override onParamsChanged(changes: Partial<MergeParams>): void {
    super.onParamsChanged(changes)
    if (!this.groups.length) return
    // Only a changed tolerance calls for new groups; other settings just redraw the labels. A new
    // prefix waits for applyPrefix or the next merging, and a new look of the find boxes for the
    // next search.
    if (this.mergedBy !== this.rule) this.regroup(this.mergeAll(this.allColumns))
    else this.showLabels()
  }
  /** Tolerances by which the present groups were made. */
  private mergedBy = ''
  /**
   * Both tolerances in one string, "5 0.5" by default. The space keeps 1 and 15 apart from 11 and
   * 5.
   */
  private get rule(): string {
    const { lengthTolerance, coordinateTolerance } = this.params
    return `${lengthTolerance} ${coordinateTolerance}`
  }
  private mergeAll(columns: readonly ColumnItem[]): ColumnGroup[] {
    this.mergedBy = this.rule
    // With a tolerance of 5, rectangles of 400 × 600 and 404 × 600 share a group, while 406 × 600
    // opens its own: each column is compared with the one that opened the group and not with the
    // latest one.
    return mergeColumns(columns, this.params)
  }
  /**
   * New tolerances are applied to these items as they were last read; only executeSync looks at
   * the entities again.
   */
  private get allColumns(): ColumnItem[] {
    return this.groups.flatMap(({ columns }) => columns)
  }

  /** Columns that were moved, changed or erased meanwhile. */
  executeSync(): void {
    // Entities are looked up by id and put to the same test as when picking. Those that are gone
    // or no longer pass drop out together with their labels. Columns that are new in the drawing
    // aren't found this way.
    const there = this.allColumns.flatMap(({ ids }) => this.entitiesOf(ids))
    this.merge(there.filter(this.isColumnEnt).map(this.itemOf))
  }
  private entitiesOf(ids: readonly string[]): DbEntity[] {
    return ids.flatMap((id) => {
      // An id may lead to nothing or to a destroyed entity, and both are left out.
      const entity = this.drawing.getObject(id) as DbEntity | undefined
      return entity && !entity.isDestroyed() ? entity : []
    })
  }

  // ----- numbers -----

  applyPrefix(): void {
    // Renumbers the groups in their present order without merging again: with the prefix "GZ", KZ1
    // and KZ2 become GZ1 and GZ2. Labels follow, as they are kept by column and take their text
    // from the group.
    this.regroup(numbered(this.groups, this.params.prefix))
  }
  private columnsIn(chosen: readonly string[]): ColumnItem[] {
    return this.groups.flatMap(({ serialNumber, columns }) => (chosen.includes(serialNumber) ? columns : []))
  }
  executeAddNumber(chosen: readonly string[]): void {
    for (const column of this.columnsIn(chosen)) this.labelled.add(keyOf(column))
    // The groups are the same; this redraws the labels and tells the panel. Adding a number twice
    // changes nothing, because the labelled columns are a set.
    this.regroup(this.groups)
  }
  executeRemoveNumber(chosen: readonly string[]): void {
    // Affects only the labels that are previewed and saved now. A label already in the drawing
    // stays, as onEnd replaces only those of columns that get a new one.
    for (const column of this.columnsIn(chosen)) this.labelled.delete(keyOf(column))
    this.regroup(this.groups)
  }

  /**
   * Preview and saving both build their labels here, so what is drawn is what was shown. Each
   * labelled column gets its own multileader, even where the number is shared. The column goes
   * along as "of", by which former labels are found, and is taken off before drawing.
   */
  private get labels(): (Drawn & { of: ColumnItem })[] {
    const { axes, params } = this
    const { labelPosition, outputScale, drawingScale, lineStyle } = params
    const styleId = findCurrentMLeaderStyle(this.drawing)?.selId
    // leaderStart already answers in coordinates of the drawing, while calculateConectBasePoint
    // answers along the user's axes and has to go through pointOutOf. With an outputScale of 200
    // and "top-right", the text is placed 15 × 200 = 3000 to the right of the column's corner and
    // 3000 above it.
    return this.groups.flatMap(({ serialNumber, columns }) =>
      columns
        .filter((column) => this.labelled.has(keyOf(column)))
        .map((column) => ({
          typeName: ObjectNameEnum.MLeader,
          layer: LayerFuncEnum.PUB_TEXT,
          ...(styleId && { styleId }),
          leaders: [[[leaderStart(column, labelPosition, axes)]]],
          conectBasePoint: pointOutOf(axes, calculateConectBasePoint(column.box, labelPosition, outputScale)),
          rotate: axes.angle,
          textContent: deltaOf(serialNumber),
          leaderInfo: { leaderFormat: { arrowType: lineStyle }, leaderStructure: { scale: drawingScale } },
          customedProps: { [COLUMN_NUMBER]: true },
          of: column,
        })),
    )
  }
  private showLabels(): void {
    this.setPreviewEntities('labels', previewsOf(this.labels.map(({ of: _column, ...label }) => label)))
  }

  onSave(): void {
    const { labels } = this
    // Without labels there is only a warning, and the jig goes on, so numbers can still be added.
    if (!labels.length) {
      tell(message('error.noLabels'), {}, 'warning')
      return
    }
    this.end(labels)
  }

  // ----- finding -----

  private showFound(columns: readonly ColumnItem[]): void {
    const { findBoxStyle, findBoxColor: color } = this.params
    const look = { color, lineType: 'Continuous' }
    const around = ({ center: own, box, width, height }: ColumnItem) => {
      // Width and height run along the column's own sides. For 400 × 600 the margin is 600 / 4 =
      // 150, and the circle's radius is half the diagonal plus the margin, about 361 + 150 = 511.
      const margin = Math.max(width, height) / 4
      // Centre and box lie along the user's axes, but previews are drawn in coordinates of the
      // drawing. The rectangle is therefore widened first and then turned point by point.
      const center = pointOutOf(this.axes, own)
      return findBoxStyle === 'circle'
        ? {
            ...look,
            typeName: ObjectNameEnum.Circle,
            cx: center.x,
            cy: center.y,
            radius: Math.hypot(width, height) / 2 + margin,
          }
        : {
            ...{ ...look, typeName: ObjectNameEnum.Polygon },
            points: bboxToPoints(expandBbox(box, margin)).map((point) => pointOutOf(this.axes, point)),
          }
    }
    this.setPreviewEntities('findingBoxes', columns.map(around))
  }
  executeFind(chosen: readonly string[]): void {
    const columns = this.columnsIn(chosen)
    this.found = { columns, index: 0 }
    this.showFound(columns)
    // Goes to the first column and fires the event, so this method needn't do so itself.
    this.executeNavigate(1)
  }
  executeNavigate(index: number): void {
    // An index of 0 or past the end finds no column, and nothing changes.
    const column = this.found.columns[index - 1]
    if (!column) return
    this.found = { ...this.found, index }
    this.navigateToColumn(column)
    this.changed.dispatch()
  }
  private navigateToColumn({ ids }: ColumnItem): void {
    const there = this.entitiesOf(ids)
    // For a column erased meanwhile the view stays where it is, though its index has become the
    // present one.
    if (!there.length) return
    const { view } = this
    // The box is taken from the entities as they are now. That of the item dates from the last
    // reading and lies along the user's axes.
    const box = mergeBboxArray(there.map((entity) => entity.bbox()))
    const scale = Matrix.calcScaleValue(view.getTransformInActiveViewport())
    const center = { x: (box.minX + box.maxX) / 2, y: (box.minY + box.maxY) / 2 }
    // The factor is relative to the present scale. For a box 600 long on a canvas of 1200 × 900
    // the wanted scale is 900 / (3 × 600) = 0.5, which at a present scale of 0.1 gives a factor of
    // 5.
    view.zoomToPoint?.(center, zoomFactor(box, { ...view.canvasSize, scale }))
  }
}

/**
 * The jig only previews; the drawing itself is changed here, in onEnd.
 */
export default class ColumnMergeCmd extends ArchCmd<(Drawn & { of: ColumnItem })[]> {
  protected readonly label = 'ColumnMergeCmd'

  override initJig(attrs: this['attrs']) {
    const drawingScale = detailRatio(this.drawing)
    // Values in attrs.params are spread last and win over those taken from the drawing. A
    // drawingScale of 100 brings an outputScale of 200.
    return new ColumnMergeJig({
      ...attrs,
      params: { drawingScale, outputScale: 2 * drawingScale, ...attrs.params },
    })
  }

  /** Numbers of the same columns from an earlier run, or written by hand. */
  private formerLabels({ ids: [id], outline }: ColumnItem): DbEntity[] {
    const { drawing } = this
    const column = drawing.getObject(id) as DbEntity | undefined
    if (!column) return []
    // The margin of 1 lets an arrow on the very edge of the column count as well.
    const around = expandBbox(column.bbox(), 1)
    // Handwritten numbers are found by the outline. Hatches have none, so for them only labels
    // with this command's mark are looked for.
    const written = outline ? writtenNumbers(column, outline, numberLayers(drawing)) : []
    const labels = entitiesHere(this.drawing, around).filter((entity) => {
      // The mark alone isn't enough: the first point of the first leader must also lie at this
      // column, or labels of neighbours would go too. Locked labels are kept.
      const arrow =
        isDbMLeader(entity) && entity.attrs.customedProps?.[COLUMN_NUMBER] && entity.attrs.leaders[0]?.[0]?.[0]
      return arrow && isPointInBbox(around, arrow) && !entity.locked
    })
    return [...labels, ...written]
  }
  override onEnd(labels?: (Drawn & { of: ColumnItem })[]): void {
    // Ending without labels leaves the former numbers as they are.
    if (!labels?.length) return
    // Looked up before the new labels are drawn, as those bear the same mark. The set is needed
    // because one label can turn up twice, by its mark and as a written number, or at two columns
    // that touch.
    const former = [...new Set(labels.flatMap(({ of }) => this.formerLabels(of)))]
    void this.commit((transaction) => {
      for (const entity of former) transaction.destroyEntity(entity)
      queueDrawn(
        transaction,
        labels.map(({ of: _column, ...label }) => label as Drawn),
      )
    }, former)
  }
}
