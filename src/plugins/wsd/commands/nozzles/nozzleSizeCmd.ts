import { type ChainPick, nameChain, tiedItems } from '#commands/dimension/continue/chainTies.ts'
import { sizesOf } from '#commands/dimension/continue/continueDimensionJig.ts'
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type ChainItem, EditionType } from '#database/entities/dimension/continued/chain.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import { _VCH_ARCH, queueArchDimensionStyle } from '#database/styles/archDimensions.ts'
import { expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { DbWall } from '../../../arch/objects/wall/wall.ts'
import { axisTest } from '../../../arch/shared/axisLayers.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { facesOf, wallsNear } from '../../../shared/placing/besideWalls.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { type DbNozzle, isDbNozzle } from '../../objects/valve/nozzle.ts'
import { nozzleSizeFields, type NozzleSizeParams } from '../../panels/nozzles/nozzleFields.ts'
import { PipelineKind, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { lookBeyond, measuredAt, measuredPlaces, spacingsOf } from './spacings.ts'

const SELECT = 0
const PLACE = 1

interface Chained {
  items: ChainItem[]
  picks: readonly ChainPick[]
}

/** Sprinklers are selected, then the place of the dimension line is clicked. */
class NozzleSizeJig extends ParamsJig<NozzleSizeParams, Chained> {
  readonly fields = nozzleSizeFields
  protected override readonly panelKey = 'NOZZLE_SIZE_PANEL'
  private nozzles: readonly DbNozzle[] = []
  private outer: { before?: ChainPick; behind?: ChainPick } = {}

  override onStartStage(stage: number): void {
    const isSelecting = stage === SELECT
    this.setCursor(isSelecting ? 'rect' : 'cross')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: isSelecting })
    this.setMessage(this.text(isSelecting ? 'wsd.nozzle.selectToMeasure' : 'wsd.nozzle.placeLine'))
    if (isSelecting)
      void this.acquireSelectionSet(this.drawing.selectSet.data.filter(isDbNozzle), undefined, {
        isReset: true,
        filterFunction: (entity: DbEntity) => isDbNozzle(entity),
      })
  }

  /** The nearest face or axis on the way out from an outer sprinkler. */
  private beyond(from: Point, end: Point): ChainPick | undefined {
    const { drawing, params } = this
    if (!params.isSideNeedDimension) return undefined
    const reach = params.maxDistance * 1000
    const way = new GeoLine(end, lookBeyond(from, end, reach))
    const isWall = (entity: DbEntity): entity is DbWall => entity instanceof DbWall
    const lines =
      params.sideDimensionType === 'wall'
        ? wallsNear(end, reach, { drawing, isWall }).flatMap((wall) => facesOf(wall).map((face) => ({ wall, face })))
        : entitiesHere(drawing, expandBbox(getBboxFromPoints([way.start, way.end]), 1))
            .filter(axisTest(drawing))
            .filter(({ selectable }) => selectable)
            .map((axis) => ({ wall: axis, face: axis.toGeo() as GeoLine }))
    const found = lines.flatMap(({ wall, face }) => way.intersectWith(face).map((point) => ({ point, wall })))
    const [nearest] = found.sort((a, b) => distance(a.point, end) - distance(b.point, end))
    // Those in blocks are met again through their block.
    const isOwn = nearest && drawing.getObject(nearest.wall.selId) === nearest.wall
    return nearest && { point: nearest.point, at: nearest.point, picked: isOwn ? [nearest.wall] : [] }
  }

  protected override onParamsChanged(changes: Partial<NozzleSizeParams>): void {
    this.findOuter()
    super.onParamsChanged(changes)
  }
  private findOuter(): void {
    const points = measuredPlaces(this.nozzles.map(({ position }) => position))
    const [first, second] = points
    const [beforeLast, last] = points.slice(-2)
    this.outer = second ? { before: this.beyond(second, first), behind: this.beyond(beforeLast, last) } : {}
  }

  private get items(): ChainItem[] {
    const pointer = this.acquirePoint()?.point
    const places = this.nozzles.map(({ position }) => position)
    const { dimensionStyles } = this.drawing
    const style = dimensionStyles.find(({ attrs }) => attrs.name === _VCH_ARCH.name)
    const allDim = (style ?? { attrs: _VCH_ARCH }).attrs.allDim as StyleOverrides | undefined
    const { currentRotate } = this.view.coordinate
    const look = {
      ...{ styleId: style?.selId, color: DEFAULT_COLOR.byBlock },
      ...(currentRotate && { readAxis: currentRotate }),
      dimensionInfo: sizesOf(allDim, symbolRatio(this)),
    }
    const outer = { before: this.outer.before?.point, behind: this.outer.behind?.point }
    return pointer ? spacingsOf(places, pointer, outer).map((measured) => ({ ...look, ...measured })) : []
  }
  /** What each of its points belongs to. */
  private get picks(): ChainPick[] {
    const { nozzles, outer } = this
    const points = measuredAt(nozzles.map(({ position }) => position))
    const own = nozzles.map((nozzle, i) => ({ point: points[i], at: nozzle.position, picked: [nozzle] }))
    return [...own, ...[outer.before, outer.behind].filter((one) => one !== undefined)]
  }
  override onUpdate(stage: number): void {
    const alignedDimensions = stage === PLACE ? this.items : []
    const customedProps = { alignedDimensions, drawingRatio: symbolRatio(this), dimensionEdition: EditionType.ARCH }
    this.setPreviewEntity(
      'chain',
      alignedDimensions.length ? { typeName: ObjectNameEnum.ContinueDimension, customedProps } : undefined,
    )
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === PLACE) return (source === 'click' || Boolean(this.values.typed)) && this.items.length > 0
    if (source !== 'enter') return false
    const places = this.drawing.selectSet.data.filter(isDbNozzle).map(({ position }) => position)
    const isEnough = measuredPlaces(places).length > 1
    if (!isEnough) this.setHint(this.text('wsd.nozzle.selectTwo'))
    return isEnough
  }
  override onStopStage(stage: number): void {
    const { selectSet } = this.drawing
    if (stage === SELECT) {
      this.nozzles = selectSet.data.filter(isDbNozzle)
      selectSet.reset()
      this.findOuter()
      this.resetStage(PLACE)
      return
    }
    void this.submit({ items: this.items, picks: this.picks })
    this.nozzles = []
    this.setPreviewEntity('chain')
    this.resetStage(SELECT)
  }
}

/** One chain of dimensions through the sprinklers, and up to the walls or axes beside them. */
export default class NozzleSizeCmd extends BaseCmd<Chained> {
  override initJig(attrs: this['attrs']) {
    return new NozzleSizeJig(attrs)
  }
  override onEnd(chained?: Chained): Promise<unknown> | undefined {
    if (!chained?.items.length) return undefined
    const { drawing } = this
    return commitChanges(this, 'NozzleSizeCmd', [], (transaction) => {
      const { selId } = queueArchDimensionStyle(transaction)
      const styled = chained.items.map((item) => ({ ...item, styleId: item.styleId ?? selId }))
      const alignedDimensions = tiedItems(this, styled, chained.picks)
      const layer = getPipelineLayer(PipelineLayerCategories.DIMENSION, PipelineKind.spray, drawing)
      const chain = transaction.newEntity<DbEntity>(ObjectNameEnum.ContinueDimension, {
        ...newEntityAttrs(drawing),
        ...(layer && { layerId: pipelineLayerId(layer, transaction) }),
        customedProps: { alignedDimensions, drawingRatio: symbolRatio(this), dimensionEdition: EditionType.ARCH },
      })
      nameChain(transaction, chain, alignedDimensions)
    })
  }
}
