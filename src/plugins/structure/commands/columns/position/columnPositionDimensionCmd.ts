/*
 * Dimensions the sides of columns, with the places where axes cross them. The selection is split
 * into axes and columns, and each column is measured once into a surrounding rectangle, outward
 * normals and a chain of points for each side. The pointer then chooses sides by their index, and
 * the same step turns their chains into dimensions for the preview and for the result. Axes must
 * be stored before columns are measured, since they decide how a round column is turned and which
 * points are added. The command puts all finished chains into one transaction.
 */
import { keepSuited } from '#commands/selection/suited.ts'
import type { ChainPick } from '#commands/dimension/continue/chainTies.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type ChainItem, EditionType } from '#database/entities/dimension/continued/chain.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { centerPos, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { LineRecord, Point } from '#geometry/base/types.ts'
import { along, leftNormal, polar, samePoint, sub } from '#geometry/base/vec.ts'
import { direction, type TwoPoints } from '#geometry/line/lineMath.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { StructureDlgKeyEnum } from '../../../names.ts'
import { defaultPositionLayers, type LayerItem } from '../../../settings/defaults.ts'
import { findLayerIdByFunction } from '../../../settings/layers.ts'
import { getColumnLayerSetting, layerNames } from '../../../settings/settings.ts'
import { detailRatio } from '../../../shared/detailRatio.ts'
import { layersField } from '../../../shared/layersField.ts'
import { type DimensionLook, lookOf, styleField, textsOutside } from '../../dimensions/look.ts'
import { type NewChain, queueChain } from '../../dimensions/newChains.ts'
import { type ColumnOutline, columnOutline, farthestOnArcs, isColumn, turningPoints } from '../columnTest.ts'
import { planLayers } from '../planLayers.ts'
import {
  axisPlace,
  axisPointFor,
  calcAxis,
  calcDirNums,
  cornerAt,
  getPerpendicularVecs,
  getSideDims,
  insertProjectPtToDims,
  rectangleAround,
  wayNear,
} from './sideDims.ts'

/** Which corners of a column are measured: those that are seen from a side, or all. */
const PositionType = { Point: 'Point', PointToPoint: 'PointToPoint' } as const

interface ColPosParams {
  color: string
  /** Of letters and arrows. */
  drawingRatio1: number
  /** Of distances. */
  outDrawingRatio1: number
  /** From a side to its dimensions, in millimetres on paper. */
  h: number
  /** From a side to the beginning of the extension lines. */
  d: number
  /** A name. */
  styleId: string
  /**
   * One string that may name several layers; the default joins them with commas.
   */
  columnLayer: string
  axisLayer: string
  positionType: keyof typeof PositionType
  /** Leaves out the sides that the axes halve. */
  noPosCenter: boolean
  /**
   * From 1 to 3 the pointer chooses the sides; with 4 there is nothing to choose and that stage is
   * cut short.
   */
  edgeCount: number
}

/**
 * An index means the same side in normals and chains. For an upright column side 0 is the bottom
 * with the normal (0, -1), and the others follow counter-clockwise. A chain may be empty, and its
 * side then gets no dimension.
 */
interface MeasuredColumn {
  entity: DbEntity
  center: Point
  /** Outwards, for each side. */
  normals: Point[]
  /** What is measured along each side, and where on the column or on an axis it comes from. */
  chains: ChainPick[][]
}

interface PositionDimensions {
  chains: NewChain[]
  color: string
}

const ORIGIN = { x: 0, y: 0 }
const SELECT = 0
const CHOOSE_SIDES = 1
const ALL_SIDES = 4
/** Previews of so many columns follow the pointer. */
const MOST_SHOWN = 60

const lineOf = ({ x1, y1, x2, y2 }: LineRecord): TwoPoints => ({ p1: { x: x1, y: y1 }, p2: { x: x2, y: y2 } })
/** A round column in a square along its axes, and where it touches the sides of that. */
function squared({ center, radius: r }: NonNullable<ColumnOutline['circle']>, way: Point) {
  // With the centre (0, 0), a radius of 5 and the way (1, 0), the square runs from (-5, -5) to (5,
  // 5), and the circle touches it at (-5, 0), (5, 0), (0, -5) and (0, 5).
  const across = leftNormal(way)
  const at = (s: number, t: number) => along(along(center, way, s), across, t)
  return { points: [at(-r, -r), at(r, -r), at(r, r), at(-r, r)], corners: [at(-r, 0), at(r, 0), at(0, -r), at(0, r)] }
}

const message = (key: string) => `arch.pillarPosDim.${key}`

/** Measures the sides of columns, and where the axes cross them. */
class ColumnPositionDimensionJig extends ParamsJig<ColPosParams, PositionDimensions> {
  /**
   * Filled while the jig is constructed, so fieldsFor can use what the base class has set up, but
   * not the fields that follow here.
   */
  readonly fields = this.fieldsFor()
  private columns: MeasuredColumn[] = []
  private axes: DbEntity[] = []
  /**
   * The sides shown last, as a sorted key. Emptying it forces the next preview to be built.
   */
  private sides = ''
  private at?: Point

  private fieldsFor(): readonly ParamField<ColPosParams>[] {
    const { drawing } = this
    const scale = { kind: 'number', min: 1, max: 100_000 } as const
    const onPaper = { kind: 'number', min: 0, max: 1000, unit: 'mm' } as const
    const { columnOutline: columns } = getColumnLayerSetting(drawing).properties.floorPlanLayer
    // Keeps the rest of a layer item and replaces its value, here by all the layers on which plans
    // have columns.
    const layer = (item: LayerItem, value: string) => ({ ...item, value })
    return [
      {
        ...{ field: 'edgeCount', message: message('edgeCount'), kind: 'select', default: 2 },
        options: [1, 2, 3, ALL_SIDES].map((value) => ({ value })),
      },
      {
        ...{ field: 'positionType', message: message('positionType'), kind: 'select', default: PositionType.Point },
        options: Object.keys(PositionType).map((value) => ({ value, message: message(value) })),
      },
      { field: 'noPosCenter', message: message('noPosCenter'), kind: 'switch', default: false },
      { ...onPaper, field: 'h', message: message('h'), default: 8 },
      { ...onPaper, field: 'd', message: message('d'), default: 2 },
      { ...scale, field: 'drawingRatio1', message: message('drawingRatio'), default: 100 },
      { ...scale, field: 'outDrawingRatio1', message: message('outDrawingRatio'), default: 100 },
      styleField(drawing, 'styleId'),
      { field: 'color', message: 'word.color', kind: 'color', default: '3' },
      layersField(this, 'columnLayer', layer(columns, planLayers(drawing, 'columnLine').join(','))),
      layersField(this, 'axisLayer', defaultPositionLayers.axis),
    ]
  }
  protected override get storageKey(): string {
    return StructureDlgKeyEnum.COLUMN_POSITION_DIMENSION
  }

  // ----- selection -----

  private readonly isAxis = (entity: DbEntity): boolean =>
    isDbLine(entity) && layerNames(this.params.axisLayer).includes(entity.layer?.name ?? '')
  /**
   * Reads the parameters at each call, so a change of layers counts for the next entity that is
   * tested.
   */
  private readonly isColumnEnt = (entity: DbEntity): boolean =>
    isColumn(entity, { layers: layerNames(this.params.columnLayer) })

  override onStartStage(stage: number): void {
    if (stage === CHOOSE_SIDES) {
      this.setCursor('cross')
      // Just the direction from the column to the pointer matters, so snapping to points would add
      // nothing.
      this.setIsUseSnapControls(false)
      this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
      this.setMessage(this.text(message('moveMouseToSelectLabelPosition')))
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text(message('selectColumnAndAxisForLabeling')))
    const filterFunction = (entity: DbEntity) => this.isAxis(entity) || this.isColumnEnt(entity)
    const { selectSet } = this.drawing
    // Sifts what was selected beforehand, and has to run before the selection is read for the next
    // call.
    this.selection.leftOut = keepSuited(selectSet, filterFunction, true)
    void this.acquireSelectionSet(selectSet.data, undefined, { filterFunction, hideSelectedGripPoints: true })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    // A point is required here, which is why the end of this stage can use it without a test.
    return this.at !== undefined && (source === 'click' || this.values.typed !== undefined)
  }
  override onStopStage(stage: number): void {
    if (stage === CHOOSE_SIDES) {
      this.finish(this.sidesTowards(this.at as Point))
      return
    }
    const { selectSet } = this.drawing
    this.axes = selectSet.data.filter(this.isAxis)
    // Whatever passes as an axis is no column, even if it would suit both filters.
    const columns = selectSet.data.filter((entity) => !this.isAxis(entity))
    this.measure(columns)
    // Entities whose outline cannot be measured are dropped, so the list can be empty although
    // something was selected. The later stage reads the first column and must not be reached then.
    if (!this.columns.length) {
      this.resetStage(SELECT)
      this.setHint(this.text(message('noColumns')))
      return
    }
    selectSet.reset()
    // All sides are wanted, so the jig ends here without waiting for the pointer.
    if (this.params.edgeCount >= ALL_SIDES) this.finish([0, 1, 2, 3])
  }

  /** Outlines are worked out here, and not while the pointer moves. */
  private measure(entities: readonly DbEntity[]): void {
    // Replaces the whole list of columns. It runs after the selection and again when parameters
    // change, each time with the axes that were stored at the selection.
    const { positionType, noPosCenter } = this.params
    const { currentAngle } = this.view.coordinate
    // Keeps each entity beside its line, so that a measured point can later name the axis it comes
    // from.
    const lines = this.axes.filter(isDbLine).map((entity) => ({ entity, line: lineOf(entity.attrs) }))
    const axes = calcAxis(lines.map(({ line }) => line))
    this.columns = entities.flatMap((entity) => {
      const { points: drawn = [], items = [], circle } = columnOutline(entity) ?? {}
      // Without two points there is no side to measure.
      if (drawn.length < 2) return []
      // The nearest axis gives the direction, or the angle of the current view if there are no
      // axes. It turns the square of a round column and, for others, settles which of equally long
      // sides leads.
      const axis = wayNear(axes, circle?.center ?? drawn[0]) ?? polar(ORIGIN, 1, currentAngle)
      const round = circle && squared(circle, axis)
      // Chains come from the corners of the outline, while the rectangle below is laid round all
      // its drawn points.
      const points = round?.points ?? turningPoints(items)
      const rectangle = rectangleAround(round?.points ?? drawn, items, axis)
      const center = centerPos(getBboxFromPoints(rectangle))
      const own = getSideDims(points, rectangle, positionType === PositionType.PointToPoint)
      const axisPoint = axisPointFor(axes, center, direction(rectangle[0], rectangle[1]))
      // On a side of 600 an axis at 200 makes the chain 0, 200, 600. An axis at 300 empties the
      // chain if halved sides are left out. Without an axis point the chains stay as they are.
      const chains = axisPoint ? insertProjectPtToDims(own, axisPoint, noPosCenter) : own
      const way = direction(rectangle[0], rectangle[1])
      const farthest = [way, leftNormal(way)].flatMap((one) => farthestOnArcs(items, one))
      // Places that an arc reaches beyond the corners need a point on the column too. A round
      // column has its touching points instead, since the corners of its square do not lie on it.
      const corners = round?.corners ?? [...points, ...farthest]
      // The column is asked first, then the axes, so a place that both share is tied to the
      // column. What neither explains stands for itself and names no entity.
      const pickFor = (point: Point, side: number): ChainPick => {
        // The direction of this one side, which hides the outer name. The remainder closes the
        // ring: side 3 runs from corner 3 back to corner 0.
        const way = direction(rectangle[side], rectangle[(side + 1) % rectangle.length])
        if (own[side].some((corner) => samePoint(corner, point)))
          return { point, at: cornerAt(point, way, corners) ?? point, picked: [entity] }
        for (const axis of lines) {
          // Found if the axis runs across this side and passes through the axis point.
          const at = axisPoint && axisPlace(axis.line, way, axisPoint)
          if (at) return { point, at, picked: [axis.entity] }
        }
        return { point, at: point }
      }
      return {
        ...{ entity, center, normals: getPerpendicularVecs(rectangle) },
        chains: chains.map((chain, side) => chain.map((point) => pickFor(point, side))),
      }
    })
  }

  // ----- dimensions -----

  private get look(): DimensionLook {
    const { styleId, drawingRatio1, outDrawingRatio1, d } = this.params
    // The gap is a paper size and becomes a distance by the ratio for distances: 2 mm at 100 are
    // 200 units.
    return lookOf(this.drawing, styleId, drawingRatio1, d * outDrawingRatio1)
  }
  private chainsOf({ chains, normals }: MeasuredColumn, sides: readonly number[], look: DimensionLook): NewChain[] {
    const { h, drawingRatio1: drawingRatio, outDrawingRatio1 } = this.params
    return sides.flatMap((side) => {
      const outside = textsOutside(look, normals[side], this.view.coordinate.currentRotate)
      const picks = chains[side]
      // Each dimension joins a point to the one before it. The first is sliced off, so index i
      // still finds the predecessor: 0, 200, 600 gives 0 to 200 and 200 to 600.
      const alignedDimensions = picks.slice(1).map(({ point: linePoint2 }, i): ChainItem => {
        // Moved outwards from the side, by 800 units for 8 mm at a ratio of 100.
        const dimLinePoint = along(linePoint2, normals[side], h * outDrawingRatio1)
        return { ...outside, linePoint1: picks[i].point, linePoint2, dimLinePoint, color: DEFAULT_COLOR.byBlock }
      })
      // An empty chain, such as that of a halved side that is left out, must not become a
      // dimension without parts.
      if (!alignedDimensions.length) return []
      return { props: { drawingRatio, alignedDimensions, dimensionEdition: EditionType.ARCH }, picks }
    })
  }
  private finish(sides: readonly number[]): void {
    const { look } = this
    // Takes every measured column, also those beyond the limit of the preview.
    const chains = this.columns.flatMap((column) => this.chainsOf(column, sides, look))
    this.end({ chains, color: this.params.color })
  }

  private sidesTowards(pointer: Point): number[] {
    // The first column decides for all, so that every column is measured on the sides with the
    // same indices. With the pointer at (300, 100) from its centre and two sides wanted, an
    // upright one gives 1 and 2, right and top.
    const [{ center, normals }] = this.columns
    return calcDirNums(normals, sub(pointer, center), this.params.edgeCount)
  }
  override onUpdate(stage: number): void {
    if (stage !== CHOOSE_SIDES) return
    this.at = this.acquirePoint()?.point ?? this.at
    if (this.at) this.updateDimPreviews(this.sidesTowards(this.at))
  }
  private updateDimPreviews(sides: readonly number[]): void {
    // The sides arrive by their nearness to the pointer, so 2, 1 and 1, 2 are sorted to the same
    // key, and a mere change of order builds nothing anew.
    const shown = sides.toSorted((a, b) => a - b).join(' ')
    if (shown === this.sides) return
    this.sides = shown
    const { look, params } = this
    const chains = this.columns.slice(0, MOST_SHOWN).flatMap((column) => this.chainsOf(column, sides, look))
    this.setPreviewEntities(
      'dimensions',
      chains.map(({ props: customedProps }) => ({
        ...{ typeName: ObjectNameEnum.ContinueDimension, color: params.color, lineType: 'ByLayer' },
        customedProps,
      })),
    )
  }
  protected override onParamsChanged(changes: Partial<ColPosParams>): void {
    // The same sides may now look different, so the key must not hold back the next preview.
    this.sides = ''
    // Measures the same entities again, as chains depend on the parameters. During selection this
    // is not needed, because the columns are measured when that stage stops.
    if (this.isRunning && this.currentStage === CHOOSE_SIDES) this.measure(this.columns.map(({ entity }) => entity))
    super.onParamsChanged(changes)
  }
}

export default class ColumnPositionDimensionCmd extends ArchCmd<PositionDimensions> {
  protected readonly label = 'ColumnPositionDimension'

  override initJig(attrs: this['attrs']) {
    const ratio = detailRatio(this.drawing)
    return new ColumnPositionDimensionJig({
      ...attrs,
      params: { drawingRatio1: ratio, outDrawingRatio1: ratio, ...attrs.params },
    })
  }
  override onEnd(result?: PositionDimensions): void {
    if (!result?.chains.length) return
    const { chains, color } = result
    void this.commit((transaction) => {
      // Looked up once within the transaction, and shared by all chains that are queued in it.
      const layerId = findLayerIdByFunction('DIMENSION', this.drawing, transaction)
      for (const chain of chains)
        queueChain(this, transaction, chain, { typeName: ObjectNameEnum.ContinueDimension, color, layerId })
    })
  }
}
