import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { PreviewRecord } from '#commands/framework/previews/previewSet.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import { arrangedItems } from '#database/entities/dimension/continued/texts.ts'
import { isDbLine } from '#database/entities/line/line.ts'
import { centerPos, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, sub } from '#geometry/base/vec.ts'
import { ArchCmd } from '../../../../arch/commands/shared/archCmd.ts'
import { StructureDlgKeyEnum } from '../../../names.ts'
import { defaultPositionLayers, type LayerItem } from '../../../settings/defaults.ts'
import { findLayerIdByFunction } from '../../../settings/layers.ts'
import { getColumnLayerSetting, layerNames } from '../../../settings/settings.ts'
import { layersField } from '../../../shared/layersField.ts'
import { type DimensionLook, lookOf, styleField, styleIn, textsOutside } from '../../dimensions/look.ts'
import { columnOutline, isColumn } from '../columnTest.ts'
import { planLayers } from '../planLayers.ts'
import {
  axisPointFor,
  calcAxis,
  calcDirNums,
  getPerpendicularVecs,
  getSideDims,
  insertProjectPtToDims,
  rectangleAround,
  type SideChain,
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
  columnLayer: string
  axisLayer: string
  positionType: keyof typeof PositionType
  /** Leaves out the sides that the axes halve. */
  noPosCenter: boolean
  edgeCount: number
}

interface MeasuredColumn {
  entity: DbEntity
  center: Point
  /** Outwards, for each side. */
  normals: Point[]
  chains: SideChain[]
}

interface PositionDimensions {
  dims: PreviewRecord[]
}

const SELECT = 0
const CHOOSE_SIDES = 1
const ALL_SIDES = 4
/** Previews of so many columns follow the pointer. */
const MOST_SHOWN = 60

const message = (key: string) => `arch.pillarPosDim.${key}`

/** Measures the sides of columns, and where the axes cross them. */
class ColumnPositionDimensionJig extends ParamsJig<ColPosParams, PositionDimensions> {
  readonly fields = this.fieldsFor()
  private columns: MeasuredColumn[] = []
  private axes: DbEntity[] = []
  private sides = ''
  private at?: Point

  private fieldsFor(): readonly ParamField<ColPosParams>[] {
    const { drawing } = this
    const scale = { kind: 'number', min: 1, max: 100_000 } as const
    const onPaper = { kind: 'number', min: 0, max: 1000, unit: 'mm' } as const
    const { columnOutline: columns } = getColumnLayerSetting(drawing).properties.floorPlanLayer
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
  private readonly isColumnEnt = (entity: DbEntity): boolean =>
    isColumn(entity, { layers: layerNames(this.params.columnLayer) })

  override onStartStage(stage: number): void {
    if (stage === CHOOSE_SIDES) {
      this.setCursor('cross')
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
    selectSet.removeEntitiesImp(selectSet.data.filter((entity) => !filterFunction(entity)))
    void this.acquireSelectionSet(selectSet.data, undefined, { filterFunction, hideSelectedGripPoints: true })
  }
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    return this.at !== undefined && (source === 'click' || this.values.typed !== undefined)
  }
  override onStopStage(stage: number): void {
    if (stage === CHOOSE_SIDES) {
      this.finish(this.sidesTowards(this.at as Point))
      return
    }
    const { selectSet } = this.drawing
    this.axes = selectSet.data.filter(this.isAxis)
    const columns = selectSet.data.filter((entity) => !this.isAxis(entity))
    this.measure(columns)
    if (!this.columns.length) {
      this.resetStage(SELECT)
      this.setHint(this.text(message('noColumns')))
      return
    }
    selectSet.reset()
    if (this.params.edgeCount >= ALL_SIDES) this.finish([0, 1, 2, 3])
  }

  /** Outlines are worked out here, and not while the pointer moves. */
  private measure(entities: readonly DbEntity[]): void {
    const { positionType, noPosCenter } = this.params
    const axes = calcAxis(
      this.axes
        .filter(isDbLine)
        .map(({ attrs: { x1, y1, x2, y2 } }) => ({ p1: { x: x1, y: y1 }, p2: { x: x2, y: y2 } })),
    )
    this.columns = entities.flatMap((entity) => {
      const points = columnOutline(entity)?.points
      if (!points || points.length < 3) return []
      const rectangle = rectangleAround(points)
      const center = centerPos(getBboxFromPoints(rectangle))
      const chains = getSideDims(points, rectangle, positionType === PositionType.PointToPoint)
      const axisPoint = axisPointFor(axes, center)
      return {
        entity,
        center,
        normals: getPerpendicularVecs(rectangle),
        chains: axisPoint ? insertProjectPtToDims(chains, axisPoint, noPosCenter) : chains,
      }
    })
  }

  // ----- dimensions -----

  private get look(): DimensionLook {
    const { styleId, drawingRatio1, outDrawingRatio1, d } = this.params
    return lookOf(this.drawing, styleId, drawingRatio1, d * outDrawingRatio1)
  }
  private dimsOf({ chains, normals }: MeasuredColumn, sides: readonly number[], look: DimensionLook): PreviewRecord[] {
    const { h, outDrawingRatio1, color } = this.params
    return sides.flatMap((index) => {
      const outside = textsOutside(look, normals[index])
      const items = chains[index].slice(1).map((linePoint2, i): ChainItem => {
        const dimLinePoint = along(linePoint2, normals[index], h * outDrawingRatio1)
        return { ...outside, linePoint1: chains[index][i], linePoint2, dimLinePoint }
      })
      return arrangedItems(items, this.drawing).map((item) => ({
        ...item,
        ...{ color, lineType: 'ByLayer', typeName: ObjectNameEnum.AlignedDimension },
      }))
    })
  }
  private finish(sides: readonly number[]): void {
    const { look } = this
    this.end({ dims: this.columns.flatMap((column) => this.dimsOf(column, sides, look)) })
  }

  private sidesTowards(pointer: Point): number[] {
    const [{ center, normals }] = this.columns
    return calcDirNums(normals, sub(pointer, center), this.params.edgeCount)
  }
  override onUpdate(stage: number): void {
    if (stage !== CHOOSE_SIDES) return
    this.at = this.acquirePoint()?.point ?? this.at
    if (this.at) this.updateDimPreviews(this.sidesTowards(this.at))
  }
  private updateDimPreviews(sides: readonly number[]): void {
    const shown = sides.toSorted((a, b) => a - b).join(' ')
    if (shown === this.sides) return
    this.sides = shown
    const { look } = this
    const near = this.columns.slice(0, MOST_SHOWN)
    this.setPreviewEntities(
      'dimensions',
      near.flatMap((column) => this.dimsOf(column, sides, look)),
    )
  }
  protected override onParamsChanged(changes: Partial<ColPosParams>): void {
    this.sides = ''
    if (this.isRunning && this.currentStage === CHOOSE_SIDES) this.measure(this.columns.map(({ entity }) => entity))
    super.onParamsChanged(changes)
  }
}

export default class ColumnPositionDimensionCmd extends ArchCmd<PositionDimensions> {
  protected readonly label = 'ColumnPositionDimension'

  override initJig(attrs: this['attrs']) {
    return new ColumnPositionDimensionJig(attrs)
  }
  override onEnd(result?: PositionDimensions): void {
    if (!result?.dims.length) return
    void this.commit((transaction) => {
      const layerId = findLayerIdByFunction('DIMENSION', this.drawing, transaction)
      for (const { typeName, styleId, ...attrs } of result.dims)
        transaction.newEntity(typeName, {
          ...{ ...newEntityAttrs(this.drawing), ...attrs, layerId },
          styleId: styleIn(transaction, styleId),
        })
    })
  }
}
