/*
 * Lets the user place an empty column table in the drawing. On each update the jig builds the
 * whole table anew at the acquired point, from the number of columns and the chosen setting, and
 * keeps the entities it previews. When the stage stops it ends with those entities, and the
 * command commits them on the layers for table lines and texts. What is stored is thus the last
 * preview.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { getColumnSetting, getWallPillarSetting } from '../../settings/settings.ts'
import { type Drawn, previewsOf } from '../../shared/drawn.ts'
import { GeoDrawPillarTableByEmptyData, RATIO, tableParts } from './emptyTable.ts'
import { bringTableFonts } from './tableFonts.ts'

interface TableParams {
  num: number
  /** Whose setting gives the sizes. */
  kind: 'columns' | 'wallColumns'
}
interface DrawnTable {
  entities: Drawn[]
}

class DrawPillarTableJig extends ParamsJig<TableParams, DrawnTable> {
  readonly fields: readonly ParamField<TableParams>[] = [
    { field: 'num', message: 'structure.table.columns', kind: 'number', default: 4, min: 0, max: 200, step: 1 },
    {
      field: 'kind',
      message: 'structure.table.sizes',
      kind: 'select',
      default: 'columns',
      options: [
        { value: 'columns', message: 'structure.table.ofColumns' },
        { value: 'wallColumns', message: 'structure.table.ofWallColumns' },
      ],
    },
  ]
  private entities: Drawn[] = []

  private tablesAt(point: Point): Drawn[] {
    const { drawing, params, view } = this
    const setting = params.kind === 'columns' ? getColumnSetting(drawing) : getWallPillarSetting(drawing)
    // The builder wants degrees. Taking the angle of the view keeps the table level on screen when
    // the view is turned.
    const rotate = toDegree(view.coordinate.currentAngle)
    const builder = new GeoDrawPillarTableByEmptyData(drawing, setting)
    // A count of 2.6 gives 3 columns; unrounded, the array length would be cut to 2. With a column
    // width of 3000 they start at 1750, 4750 and 7750 from the insertion point, after the column
    // of row names. A count of 0 leaves that column alone.
    const { leftTable, rightTables } = builder.initTable(RATIO, rotate, point, Math.round(params.num))
    return [leftTable, ...rightTables].flatMap((table) => tableParts(table, drawing))
  }

  override onPrepare(): void {
    super.onPrepare()
    // The fonts arrive later than the first preview, which is then built again, unless the jig has
    // ended meanwhile.
    void bringTableFonts(this.drawing).then(() => this.isRunning && this.update())
  }
  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.insert' }))
  }
  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    // Without a point the former entities and their preview stay as they are.
    if (!point) return
    this.entities = this.tablesAt(point)
    this.setPreviewEntities('table', previewsOf(this.entities))
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // A point counts once it is clicked or typed; a step from another source with nothing typed
    // does not place the table.
    return source === 'click' || !!this.values.typed
  }
  override onStopStage(): void {
    this.end({ entities: this.entities })
  }
}

/** An empty table for columns with their details. */
export default class DrawPillarTableCmd extends ArchCmd<DrawnTable> {
  protected readonly label = 'DrawPillarTableCmd'

  override initJig(attrs: this['attrs']) {
    return new DrawPillarTableJig(attrs)
  }
  override onEnd(result?: DrawnTable): void {
    if (!result) return
    // Layers are assigned here and not in the preview, so that creating them and adding the
    // entities share one transaction.
    void this.commit((transaction) =>
      GeoDrawPillarTableByEmptyData.updatePillarTableLayer(result.entities, this.drawing, transaction),
    )
  }
}
