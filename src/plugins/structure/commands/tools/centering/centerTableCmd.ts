/*
 * Centres what stands in the cells of picked tables, whether these are table objects or just lines
 * and polylines. The jig collects the selection, shows the cells found so far and hands over cells
 * and table objects on Enter; a side step lets the user pick an entity whose layer then limits the
 * choice. The command looks up the texts in the drawing itself, so they need not be selected.
 * Texts are moved, while table objects get a new alignment in their cells, all in one commit.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { tell } from '#common/program/notify.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { isDbPolyline } from '#database/entities/polyline/polyline.ts'
import { TableCellAlignment } from '#database/entities/table/records.ts'
import { type DbTable, isDbTable } from '#database/entities/table/table.ts'
import { centerPos, getBboxFromPoints, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { midPoint, samePoint, sub } from '#geometry/base/vec.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { defaultPositionLayers } from '../../../settings/defaults.ts'
import { getLayerAttrsByType } from '../../../settings/layers.ts'
import { layerNames } from '../../../settings/settings.ts'
import { layersFor } from '../../bars/detailLayers.ts'
import { planLayers } from '../../columns/planLayers.ts'
import { textIn } from '../forces.ts'
import { type Cell, cellAround, extractTurnedCells, goesOn, segmentsOf } from './cells.ts'

const CENTER = TableCellAlignment.Center
const CELL_COLOR = '#FFF574'
/** So many lines are looked at while they are being selected. */
const MOST_SHOWN = 50

/**
 * SELECT ends with the result; CHOOSE_LAYER is entered by the keyword C and leads back to SELECT.
 */
const SELECT = 0
const CHOOSE_LAYER = 1

/** Of tables that are objects of their own, of polylines that run along all lines, and of what lies between lines. */
function cellsOf(entities: readonly DbEntity[]): Cell[] {
  // Polylines are read alone and again together with the lines, so cells may overlap or come
  // twice. A frame 3000 wide with one line down its middle gives the whole frame and both halves;
  // cellAround takes the smallest, so a text goes to its half.
  const frames = entities.filter(isDbPolyline)
  const lines = entities.filter(isDbLine)
  return [
    ...entities.filter(isDbTable).flatMap((table) => table.tableCells.map(({ points }) => points)),
    ...frames.flatMap((table) => extractTurnedCells(segmentsOf(table))),
    // A frame may be one piece, with single lines in it.
    ...(lines.length ? extractTurnedCells([...lines, ...frames].flatMap(segmentsOf)) : []),
  ]
}

/**
 * What the jig hands to the command. The cells come from all kinds of tables, but only table
 * objects are listed in tables.
 */
interface Tables {
  tables: DbTable[]
  cells: Cell[]
  /** Lines that were picked and are no table. */
  left: number
}

/**
 * Of what was picked the tables. Where some lie on the layers of tables the others are none; elsewhere everything may be
 * one but the lines of a plan.
 */
function tablesAmong(picked: readonly DbEntity[], drawing: DbDrawing): DbEntity[] {
  // An entity without a layer is looked up under the empty name.
  const isOn = (layers: ReadonlySet<string>) => (entity: DbEntity) => layers.has(entity.layer?.name ?? '')
  const whole = picked.filter(isDbTable)
  const drawn = picked.filter((entity) => isDbLine(entity) || isDbPolyline(entity))
  const onLayers = drawn.filter(isOn(layersFor('table', drawing)))
  // A single line or polyline on these layers is enough to drop all that lie elsewhere; table
  // objects stay in any case.
  if (onLayers.length) return [...whole, ...onLayers]
  const { axis, couplingBeam } = defaultPositionLayers
  const ofPlan = isOn(
    new Set([
      ...(['wallOutline', 'wallLine', 'columnLine'] as const).flatMap((part) => planLayers(drawing, part)),
      ...[axis, couplingBeam].flatMap(layerNames),
      getLayerAttrsByType('AXIS', drawing).name as string,
    ]),
  )
  const others = drawn.filter((entity) => !ofPlan(entity))
  const lines = others.flatMap(segmentsOf)
  // Only single lines are tested for going on. One of length 10,000 crossed first at 500 and last
  // at 9,500 has 0.05 and 0.95, within 0.01 and 0.99, and is dropped; a line that ends on the
  // border has 0 and 1 and stays.
  return [...whole, ...others.filter((entity) => !isDbLine(entity) || !goesOn(segmentsOf(entity)[0], lines))]
}

class CenterTableJig extends BaseJig<Tables> {
  /** Lines and polylines of tables lie here; without it anywhere. */
  private tableLayerName?: string

  /**
   * An arrow function, as it is handed on as a value and still needs this jig. A polyline has to
   * hold a cell by itself, but a single line passes unasked, since it can enclose nothing alone.
   */
  private readonly filterFunction = (entity: DbEntity): boolean => {
    if (isDbTable(entity)) return true
    if (!isDbLine(entity) && !isDbPolyline(entity)) return false
    const { tableLayerName: layerName } = this
    if (layerName && entity.layer?.name !== layerName) return this.refuse('wrongLayer', { layerName })
    return isDbLine(entity) || cellsOf([entity]).length > 0 || this.refuse('noRectangleCells')
  }
  /** While a window is open nothing is refused aloud. */
  private refuse(reason: string, values = {}): false {
    if (!this.selection.hasWindow) this.setHint(this.text(`cmd.tableCenter.error.${reason}`, values))
    return false
  }

  override onStartStage(stage: number): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    if (stage === CHOOSE_LAYER) {
      this.setMessage(this.text('cmd.select.A', { A: this.text('cmd.tableCenter.entityOnLayer') }))
      // No filter here: any entity will do, as only its layer is read.
      void this.acquireSelectionSet([], undefined, { isReset: true, maxSelectionCount: 1, onlySelectByClick: true })
      return
    }
    const choose = {
      intlId: 'cmd.tableCenter.respecifyLayer',
      abbreviation: 'C',
      handle: () => this.resetStage(CHOOSE_LAYER),
    }
    this.setMessage(this.text('cmd.tableCenter.selectTable'), [choose])
    void this.acquireSelectionSet([], undefined, { isReset: true, filterFunction: this.filterFunction })
  }

  override onUpdate(stage: number): void {
    const { data } = this.drawing.selectSet
    // Only lines count towards the limit. With 49 the cells are shown; with 50 the list is empty,
    // which also replaces cells shown before.
    const isClear = stage === SELECT && data.filter(isDbLine).length < MOST_SHOWN
    const cells = isClear ? cellsOf(this.tableLayerName ? data : tablesAmong(data, this.drawing)) : []
    this.setPreviewEntities(
      'Cells',
      cells.map((points) => ({ typeName: ObjectNameEnum.Polygon, points, color: CELL_COLOR, lineType: 'Continuous' })),
    )
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    const count = this.drawing.selectSet.getSelectNum()
    // One pick is enough to settle the layer, without Enter. Tables are taken only on Enter and
    // with something selected.
    return stage === CHOOSE_LAYER ? count > 0 : source === 'enter' && count > 0
  }
  override onStopStage(stage: number): void {
    const { data } = this.drawing.selectSet
    if (stage === CHOOSE_LAYER) {
      // Without a layer this becomes undefined, and lines and polylines are accepted from anywhere
      // again.
      this.tableLayerName = data[0]?.layer?.name
      this.resetStage(SELECT)
      return
    }
    // With a chosen layer the filter has already sorted the selection, so nothing more is left out
    // and left is 0.
    const tables = this.tableLayerName ? data : tablesAmong(data, this.drawing)
    const cells = cellsOf(tables)
    if (cells.length) this.end({ cells, tables: tables.filter(isDbTable), left: data.length - tables.length })
    else {
      this.resetStage(SELECT)
      this.setHint(this.text('cmd.tableCenter.error.noRectangleCells'))
    }
  }
}

/** Puts every text in a table into the middle of its cell. */
export default class CenterTableCmd extends BaseCmd<Tables> {
  override initJig(attrs: this['attrs']) {
    return new CenterTableJig(attrs)
  }

  override onEnd(found?: Tables): void {
    if (!found) return
    const { drawing } = this
    // The lists in found were built anew by the jig, so emptying the selection does not empty
    // them.
    drawing.selectSet.reset()
    const { cells, tables, left } = found
    // There is at least one cell, as the jig ends with a result only then. The box spans all
    // tables, so texts between them are found too; they lie in no cell and drop out below.
    const box = mergeBboxArray(cells.map(getBboxFromPoints))
    const placed = entitiesHere(drawing, box).flatMap((text) => {
      // The middle of the text's box decides on the cell, not its insertion point. What is no text
      // gives no middle and so no cell.
      const middle = textIn(text) && centerPos(text.bbox())
      const cell = middle && cellAround(middle, cells)
      return cell ? [{ text, middle, cell }] : []
    })
    // Cells are compared as objects, which works because cellAround returns entries of the one
    // list. Locked texts count as well: a free text that shares its cell with a locked one stays
    // where it is.
    const moves = placed.flatMap(({ text, middle, cell }) => {
      // Several would lie on each other.
      if (placed.some((other) => other.cell === cell && other.text !== text)) return []
      // Opposite corners give the middle. For a cell from (0, 0) to (3000, 400) it is (1500, 200),
      // so a text around (1200, 250) moves by (300, -50).
      const target = midPoint(cell[0], cell[2])
      return !text.locked && !samePoint(middle, target) ? [{ text, offset: sub(target, middle) }] : []
    })
    const isCentered = (table: DbTable) => table.attrs.cells.flat().every((cell) => cell.alignment === CENTER)
    // Tables already centred throughout are left out, so they are not written again.
    const changed = tables.filter((table) => !table.locked && !isCentered(table))
    // Entities left out are reported even when others were changed; that there was nothing to do
    // is said only if none were left out.
    if (left) tell('cmd.tableCenter.left', { count: left })
    else if (!moves.length && !changed.length) tell('cmd.tableCenter.nothing')
    void commitChanges(this, 'CenterTableCmd', [...changed, ...moves.map(({ text }) => text)], (transaction) => {
      for (const { text, offset } of moves) {
        text.translate?.(offset)
        transaction.updateEntity(text)
      }
      for (const table of changed) {
        // Rows and cells are copied, so the old attributes stay as they were until replaceAttrs
        // puts in the new ones.
        const aligned = table.attrs.cells.map((row) => row.map((cell) => ({ ...cell, alignment: CENTER })))
        table.replaceAttrs({ ...table.attrs, cells: aligned })
        transaction.updateEntity(table)
      }
    })
  }
}
