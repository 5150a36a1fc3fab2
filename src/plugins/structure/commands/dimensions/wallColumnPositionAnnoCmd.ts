/*
 * Runs a two-stage command that selects wall columns with their axis lines and turns their
 * distances into dimension chains. Ending the selection fills `areas` once; from then on
 * `onUpdate` merely picks chains from them by the pointer position `at` and previews them.
 * `result` picks the same way for the commit and adds the entities that the points may be tied to.
 * The command's `onEnd` then queues the chains in one transaction. `at`, `areas`, `selected` and
 * `shown` belong to one round and are cleared after each submit, because the jig starts again with
 * a new selection.
 */
import { keepSuited } from '#commands/selection/suited.ts'
import { paperRatio } from '#commands/draw/paperRatio.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type ChainItem, EditionType } from '#database/entities/dimension/continued/chain.ts'
import type { ChainProps } from '#database/entities/dimension/continued/geoAxisNet.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'
import { ArchCmd } from '../../../arch/commands/shared/archCmd.ts'
import { DbAxisNetDimension } from '../../../arch/objects/annotation/axisNet/axisNetDimension.ts'
import { getArchSetting } from '../../../arch/shared/archSettings.ts'
import { LocalStorageKey } from '../../names.ts'
import { defaultPositionLayers } from '../../settings/defaults.ts'
import { findLayerIdByFunction } from '../../settings/layers.ts'
import { getWallColLayerSetting, layerNames } from '../../settings/settings.ts'
import { layersField } from '../../shared/layersField.ts'
import { planLayers } from '../columns/planLayers.ts'
import {
  type AreaChain,
  chainsTowards,
  getContinueDimensionPts,
  getSelectAxisLine,
  getSplitAreaModels,
  getTargetEnts,
  type LayerList,
  LocateMode,
  type MeasuredArea,
} from './chains.ts'
import { lookOf, styleField, textsOutside } from './look.ts'
import { type NewChain, queueChain } from './newChains.ts'

/**
 * Each value is one string of layer names, joined by commas in the defaults of `layerKeys`. It has
 * to pass through `layerNames` before the measuring functions can use it.
 */
type Layers = Record<keyof LayerList, string>

interface PanelParams extends Layers {
  /** Sides of a wall column that get dimensions. */
  annoEdgeNumber: number
  locateMode: LocateMode
  /** From the outermost edge to the dimension line, in units of the drawing. */
  c: number
  /** From the edge to its extension lines. */
  d: number
  /** A name. */
  dismensionStyleId: string
  color: string
}

/**
 * What the jig submits and `onEnd` receives. The colour travels beside the chains because it goes
 * on the chain entity, while the single dimensions in it are coloured by block.
 */
interface NewChains {
  propss: NewChain[]
  color: string
}

const SELECT = 0
const PLACE = 1
/**
 * With this many sides there is nothing left to choose with the pointer, so the PLACE stage is
 * passed over.
 */
const ALL_SIDES = 4
/** So many chains follow the pointer. */
const MOST_SHOWN = 120
/**
 * The keys that are found both in the floor plan layers of the settings and in `planLayers`. The
 * axis has a default from elsewhere and so gets its own field.
 */
const layerKeys = ['wallOutline', 'wallLine', 'columnLine'] as const

const message = (key: string) => `structure.dimensions.${key}`

/** Measures wall columns from their axes. The dimensions follow the pointer round them until they have their sides. */
class WallColumnPositionAnnoJig extends ParamsJig<PanelParams, NewChains> {
  readonly fields = this.fieldsFor()
  private selected: readonly DbEntity[] = []
  private areas: MeasuredArea[] = []
  private at?: Point
  private shown: readonly AreaChain[] = []

  /**
   * Runs while the instance is being built, before `selected`, `areas` and `shown` have their
   * values, so it may use nothing but what the base class provides.
   */
  private fieldsFor(): readonly ParamField<PanelParams>[] {
    const { drawing } = this
    const { floorPlanLayer } = getWallColLayerSetting(drawing).properties
    const length = { kind: 'linear-unit', min: 0 } as const
    return [
      {
        ...{ field: 'annoEdgeNumber', message: message('sides'), kind: 'select', default: 2 },
        options: [1, 2, 3, ALL_SIDES].map((value) => ({ value })),
      },
      {
        ...{ field: 'locateMode', message: message('corners'), kind: 'select', default: LocateMode.WWBZ },
        options: Object.keys(LocateMode).map((value) => ({ value, message: message(`corners.${value}`) })),
      },
      { ...length, field: 'c', message: message('lineDistance'), default: 800 },
      { ...length, field: 'd', message: message('originDistance'), default: 200 },
      styleField(drawing, 'dismensionStyleId'),
      { field: 'color', message: 'word.color', kind: 'color', default: DEFAULT_COLOR.byLayer },
      layersField(this, 'axis', defaultPositionLayers.axis),
      ...layerKeys.map((key) =>
        layersField(this, key, { ...floorPlanLayer[key], value: planLayers(drawing, key).join(',') }),
      ),
    ]
  }
  protected override get storageKey(): string {
    return LocalStorageKey.WALL_COLUMN_POSITION_ANNO
  }
  /**
   * Built anew from the params at each reading, so a layer changed in the panel counts from the
   * next test or measurement on.
   */
  private get layerList(): LayerList {
    const { axis, wallOutline, wallLine, columnLine } = this.params
    return {
      ...{ axis: layerNames(axis), wallOutline: layerNames(wallOutline) },
      ...{ wallLine: layerNames(wallLine), columnLine: layerNames(columnLine) },
    }
  }

  // ----- selection -----

  override onStartStage(stage: number): void {
    // The pointer merely chooses sides here, so snapping is off.
    if (stage === PLACE) {
      this.setCursor('cross')
      this.setIsUseSnapControls(false)
      this.setUserInputControls({ DrawAcquireInputLine: false, HideDynamicInputInfo: true })
      this.setMessage(this.text('structure.moveMouseSelectAnnotationPosition'))
      return
    }
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.text('structure.selectTheWallColumnsAndPositioningAxisLinesToBeAnnotated'))
    // Tests one entity at a time: it suits if it yields a target or an axis line on the layers
    // chosen at that moment.
    const filterFunction = (entity: DbEntity) => {
      const { layerList } = this
      return getTargetEnts([entity], layerList).length > 0 || getSelectAxisLine([entity], layerList).length > 0
    }
    // What was selected before the command goes through the same filter, and what remains is the
    // start of the new selection.
    const { selectSet } = this.drawing
    this.selection.leftOut = keepSuited(selectSet, filterFunction, true)
    void this.acquireSelectionSet(selectSet.data, undefined, { filterFunction, hideSelectedGripPoints: true })
  }
  /**
   * Selecting ends with Enter and at least one entity. Placing needs a known pointer position, and
   * then either a click or a typed value.
   */
  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === SELECT) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    return this.at !== undefined && (source === 'click' || this.values.typed !== undefined)
  }
  /**
   * Ending the selection measures it. Without a column the stage starts over and the selection is
   * left as it is, so that it can be completed. With 1 to 3 sides the method returns and PLACE
   * follows; with 4 it goes straight on to submitting, as it does when PLACE itself ends.
   */
  override onStopStage(stage: number): void {
    const { selectSet } = this.drawing
    if (stage === SELECT) {
      this.selected = selectSet.data
      this.measure()
      if (!this.areas.length) {
        this.resetStage(SELECT)
        this.setHint(this.text(message('nothing')))
        return
      }
      selectSet.reset()
      if (this.params.annoEdgeNumber < ALL_SIDES) return
    }
    // `result` is worked out from `selected`, `areas` and `at`, so it must be read before
    // `resetData` empties them.
    void this.submit(this.result)
    this.resetData()
    this.resetStage(SELECT)
  }
  /**
   * Forgetting `at` makes the next round wait for a new pointer position, and emptying `shown`
   * together with the preview keeps the comparison in `onUpdate` true to what is on the screen.
   */
  private resetData(): void {
    this.selected = []
    this.areas = []
    this.at = undefined
    this.shown = []
    this.setPreviewEntities('chains', [])
  }

  /** Once for a selection, and not while the pointer moves. */
  private measure(): void {
    // The axes are gathered from the whole selection and offered to every column. The params go in
    // too, which is why a change in the panel calls for measuring again.
    const { selected, layerList, params } = this
    const axes = getSelectAxisLine(selected, layerList)
    this.areas = getSplitAreaModels(getTargetEnts(selected, layerList)).map((area) =>
      getContinueDimensionPts(area, axes, params),
    )
  }

  // ----- chains -----

  private get chosenChains(): { measured: MeasuredArea; chain: AreaChain }[] {
    // Without a PLACE stage `at` is still undefined, and the origin stands in for it. A chain with
    // a single point is dropped, since n points give n - 1 dimensions.
    const { areas, at = { x: 0, y: 0 }, params } = this
    return areas.flatMap((measured) =>
      chainsTowards(measured, at, params.annoEdgeNumber)
        .filter(({ points }) => points.length > 1)
        .map((chain) => ({ measured, chain })),
    )
  }
  /**
   * The commit takes all chosen chains, also those beyond the 120 that the preview shows. A point
   * at the origin of the axes is tied to axis entities, any other to the entities of its column.
   * That test is by identity, so `measured` has to be the area from which the chain came.
   */
  private get result(): NewChains {
    const { selected, layerList, params } = this
    const axes = selected.filter((entity) => getSelectAxisLine([entity], layerList).length > 0)
    const propss = this.chosenChains.map(({ measured, chain }) => ({
      props: this.propsOf(chain),
      // Leaders may end at the same corners.
      picks: chain.points.map((point) => ({
        ...point,
        picked: point.at === measured.axes.origin ? axes : measured.area.entities,
      })),
    }))
    return { propss, color: params.color }
  }
  /**
   * `away` leads from a measured point to the dimension line, and also tells on which side the
   * texts stand. The rotation of the view is the axis along which they are read.
   */
  private propsOf({ points, away }: AreaChain): ChainProps {
    const { drawing, params, view } = this
    const drawingRatio = paperRatio(drawing)
    const own = lookOf(drawing, params.dismensionStyleId, drawingRatio, params.d)
    const look = textsOutside(own, away, view.coordinate.currentRotate)
    // Since the first point is sliced off, `points[i]` is the one before `point`: A, B, C give the
    // dimensions AB and BC.
    const alignedDimensions = points.slice(1).map(
      ({ point }, i): ChainItem => ({
        ...look,
        ...{ linePoint1: points[i].point, linePoint2: point, dimLinePoint: add(point, away) },
        color: DEFAULT_COLOR.byBlock,
      }),
    )
    const props = { drawingRatio, alignedDimensions, dimensionEdition: EditionType.ARCH }
    // The text positions are worked out with a temporary chain, as none is in the drawing yet.
    // `props` holds the very array that is passed on, so changes to its items reach the caller.
    const chain = drawing.createTempEntity<DbAxisNetDimension>(ObjectNameEnum.AxisNetDimension, {
      customedProps: props,
    })
    const marking = getArchSetting(drawing).properties.pointWiseDimensionMarkingType
    DbAxisNetDimension.updateDimensionsTextPt(alignedDimensions, drawing, chain, marking)
    return props
  }

  /**
   * Where no point can be acquired the last one stays in use, and before the first one nothing is
   * shown.
   */
  override onUpdate(stage: number): void {
    if (stage !== PLACE) return
    this.at = this.acquirePoint()?.point ?? this.at
    if (!this.at) return
    const chains = this.chosenChains.slice(0, MOST_SHOWN).map(({ chain }) => chain)
    // The pointer moves far more often than the choice of sides changes. Chains are compared by
    // identity, so the preview is built again only when others are chosen or their order differs.
    if (chains.length === this.shown.length && chains.every((chain, i) => chain === this.shown[i])) return
    this.shown = chains
    this.setPreviewEntities(
      'chains',
      chains.map((chain) => ({
        ...{ typeName: ObjectNameEnum.AxisNetDimension, color: DEFAULT_COLOR.whiteIndex, lineType: 'ByLayer' },
        customedProps: this.propsOf(chain),
      })),
    )
  }
  /**
   * During PLACE the same selection is measured again with the new values. During SELECT that can
   * wait, because `onStopStage` measures anyway.
   */
  protected override onParamsChanged(changes: Partial<PanelParams>): void {
    if (this.isRunning && this.currentStage === PLACE) this.measure()
    super.onParamsChanged(changes)
  }
}

export default class WallColumnPositionAnnoCmd extends ArchCmd<NewChains> {
  protected readonly label = 'WallColumnPositionAnnoCmd'

  override initJig(attrs: this['attrs']) {
    return new WallColumnPositionAnnoJig(attrs)
  }
  /**
   * A cancelled jig and an empty result leave the drawing alone, without opening a transaction.
   */
  override onEnd(opts?: NewChains): void {
    if (!opts?.propss.length) return
    const { drawing } = this
    void this.commit((transaction) => {
      // The chain and its single dimensions lie on different layers. Both are looked up with the
      // transaction, so this has to happen inside the commit.
      const look = {
        typeName: ObjectNameEnum.AxisNetDimension,
        color: opts.color,
        itemLayerId: findLayerIdByFunction('AXIS', drawing, transaction),
        layerId: findLayerIdByFunction('AXIS_DIMENSION', drawing, transaction),
      }
      for (const chain of opts.propss) queueChain(this, transaction, chain, look)
    })
  }
}
