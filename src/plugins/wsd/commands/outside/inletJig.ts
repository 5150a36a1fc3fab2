/*
 * Leads the user through laying gullies and submits each result as a LaidInlets. A way begins
 * either with selecting objects or with pointing at a place; the steps then fill wells, or at and
 * way, and laidAt computes the gullies from these and the pointer. Preview, check and submission
 * all go through laidAt, so what is shown is what gets laid. After a submission the jig starts
 * over, except in way6, which goes on along the same line from lastPlace. Selected objects that
 * are to be replaced skip laidAt and are converted directly.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DbBlockReference } from '#database/entities/block/reference.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { WaterType } from '../../names.ts'
import type { WellProps } from '../../objects/well/well.ts'
import { type InletLayout, inletFields, LayoutWays } from '../../panels/outside/inletFields.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { inletBeside, inletsAlong, type InletPlace, slantingInlet, squareInlet } from './inletPlaces.ts'
import { type Way, wayUnder } from './runs.ts'
import { isDbWell } from './wells.ts'

/**
 * One submission. Only way3 and way4 fill pipes, and only way2 and way7 fill gone.
 */
export interface LaidInlets {
  inlets: Placed[]
  /** From wells to inlets. */
  pipes: [Point, Point][]
  /** In whose place they come. */
  gone: readonly DbEntity[]
}

/** Objects to work on; a place or a line; the side or the turn; further ones along the same line. */
const [OBJECTS, PLACE, SIDE, FURTHER] = [0, 1, 2, 3]
/**
 * A way that isn't named here takes the general course: a line, then a side.
 */
const { way1, way2, way3, way4, way6, way7 } = LayoutWays
/**
 * These start with a selection, the others with a place.
 */
const byObjects: readonly LayoutWays[] = [way2, way3, way4, way7]

/**
 * The type is trimmed before comparing, so padding around the stored name does no harm.
 */
const isRainWell = (entity: DbEntity): boolean =>
  isDbWell(entity) && String((entity.customedProps as WellProps).pipeType).trim() === PipelineKind.rainWater

/** Gullies in seven ways, which the panel names. */
export class RainwaterInletJig extends ParamsJig<InletLayout, LaidInlets> {
  readonly fields = inletFields
  protected override readonly panelKey = 'RAIN_WATER_INLET_PANE'
  /** Where the last one stands that hasn't been taken back. */
  lastPlace: () => Point | undefined = () => undefined
  /**
   * Filled only in way3 and way4. Whether it is empty decides if a click on a line lays gullies at
   * once or leads on to the side.
   */
  private wells: Point[] = []
  /**
   * The foot on the line, or in way1 the clicked point itself.
   */
  private at?: Point
  private way?: Way

  // ----- what stands where -----

  private inlet({ position, rotate }: InletPlace, more: object = {}): Placed {
    // The scale goes into the properties as well as into sx and sy. What comes in more is spread
    // last and wins.
    const { scale, type } = this.params
    const customedProps = { scale, type, ...more }
    return { typeName: WaterType.RAINWATER_INLET, position, rotate, sx: scale, sy: scale, sz: 1, customedProps }
  }
  private get pointed(): Point | undefined {
    return this.acquirePoint()?.point
  }

  private laidAt(stage: number): LaidInlets {
    const { pointed: pointer, params, at, way, wells } = this
    const laid = (places: readonly InletPlace[], pipes: [Point, Point][] = []): LaidInlets => ({
      ...{ inlets: places.map((place) => this.inlet(place)), pipes, gone: [] },
    })
    if (!pointer) return laid([])
    if (params.layoutWays === way1) return laid([this.turned(stage, pointer)])
    if (params.layoutWays === way3 || params.layoutWays === way4) {
      const under = wayUnder(this.view, pointer)
      if (!under) return laid([])
      const isSquare = params.layoutWays === way3
      // way3 serves every selected well, way4 only the first.
      const pairs = (isSquare ? wells : wells.slice(0, 1)).flatMap((well) => {
        const place = isSquare ? squareInlet(under, well, params) : slantingInlet(under, pointer, well, params)
        // A well without a place drops out here, before gullies and pipes are split into two
        // lists. Three wells of which one lies beyond the line give two gullies and two pipes.
        return place ? [{ well, place }] : []
      })
      return laid(
        pairs.map(({ place }) => place),
        pairs.map(({ well, place }) => [well, place.position]),
      )
    }
    if (!way) return laid([])
    const from = this.lastPlace()
    // The row starts from the last gully, and thus keeps its distance from the line.
    if (stage === FURTHER) return laid(from ? inletsAlong(way, from, pointer, params.distance) : [])
    // The pointer only tells the side. With scale 2 the middle stands 250 * 2 = 500 off the foot.
    // Before at is known nothing is laid.
    return laid(at ? [inletBeside(way.piece, at, pointer, params.scale)] : [])
  }
  private turned(stage: number, pointer: Point): InletPlace {
    const { at } = this
    const { currentRotate } = this.view.coordinate
    // While the place is still sought, the gully follows the pointer unturned.
    if (stage !== SIDE || !at) return { position: pointer, rotate: currentRotate }
    const turn = this.acquireAngle()?.turn
    return { position: at, rotate: turn === undefined ? currentRotate : toDegree(turn) }
  }

  // ----- steps -----

  override onPrepare(): void {
    super.onPrepare()
    this.initialStage = this.firstStage
  }
  private get firstStage(): number {
    return byObjects.includes(this.params.layoutWays) ? OBJECTS : PLACE
  }
  protected override onParamsChanged(changes: Partial<InletLayout>): void {
    if (!this.isRunning) return
    // Another way needs other steps, so all that was gathered is dropped. Other parameters leave
    // the step as it is.
    if (changes.layoutWays) this.begin()
    else super.onParamsChanged(changes)
  }
  private begin(): void {
    // Selection, wells, place and line go together, since a leftover of one would steer the next
    // round wrongly. lastPlace isn't touched.
    this.drawing.selectSet.reset()
    this.wells = []
    this.at = undefined
    this.way = undefined
    this.setPreviewEntities('inlets', [])
    this.resetStage(this.firstStage)
  }

  private promptFor(stage: number): string {
    const { layoutWays } = this.params
    if (stage === OBJECTS)
      return layoutWays === way2
        ? 'wsd.ysk.replaceRainwaterInlet'
        : layoutWays === way7
          ? 'wsd.ysk.transformBlock'
          : 'wsd.ysk.selectWells'
    if (stage === FURTHER) return 'wsd.ysk.selectNextReferenceLine'
    if (layoutWays === way1) return stage === SIDE ? 'wsd.ysk.rotate' : 'wsd.ysk.insertPoint'
    return stage === SIDE ? 'wsd.ysk.selectDirection' : 'wsd.ysk.selectReferenceLine'
  }
  private filter(entity: DbEntity): boolean {
    const { layoutWays } = this.params
    // Replacing needs no more than a position, so whatever has a numeric x will do.
    if (layoutWays === way2) return typeof entity.attrs.position?.x === 'number'
    return layoutWays === way7 ? entity instanceof DbBlockReference : isRainWell(entity)
  }
  override onStartStage(stage: number): void {
    const isSelecting = stage === OBJECTS
    this.setCursor(isSelecting ? 'rect' : 'cross')
    // Only the side or turn is measured from the place taken before.
    this.startPos = stage === SIDE ? this.at : undefined
    this.setUserInputControls({
      ...{ DrawAcquireInputLine: false, PressEnterToCancelJig: !isSelecting, ReserveMessageOnly: isSelecting },
    })
    this.setMessage(this.text(this.promptFor(stage)))
    if (isSelecting)
      void this.acquireSelectionSet([], undefined, {
        isReset: true,
        filterFunction: (entity: DbEntity) => this.filter(entity),
      })
  }
  override onUpdate(stage: number): void {
    // Whoever has taken back the first one points at the line anew.
    if (stage === FURTHER && !this.lastPlace()) {
      this.begin()
      return
    }
    // While objects are being selected the preview stays empty.
    const { inlets } = stage === OBJECTS ? { inlets: [] } : this.laidAt(stage)
    this.setPreviewEntities(
      'inlets',
      inlets.map((inlet) => ({ ...inlet, color: DEFAULT_COLOR.previewColor })),
    )
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    // Clicks add to the selection, so only Enter ends it, and not with nothing selected.
    if (stage === OBJECTS) return source === 'enter' && this.drawing.selectSet.getSelectNum() > 0
    const { pointed: pointer } = this
    // A point counts when it was clicked or typed. Enter alone doesn't take the pointer's place.
    if (!pointer || (source !== 'click' && !this.values.typed)) return false
    const needsLine = stage === PLACE && this.params.layoutWays !== way1
    if (needsLine && !wayUnder(this.view, pointer)) {
      this.setHint(this.text('wsd.ysk.selectReferenceLine'))
      return false
    }
    // With no wells the first click just fixes the place, though laidAt may still be empty. In the
    // other cases at least one gully must come of it.
    const isEnough = (stage === PLACE && this.wells.length === 0) || this.laidAt(stage).inlets.length > 0
    if (!isEnough) this.setHint(this.text('wsd.ysk.none'))
    return isEnough
  }
  override onStopStage(stage: number): void {
    const { pointed: pointer, params } = this
    const { layoutWays } = params
    if (stage === OBJECTS) this.takeObjects()
    else if (stage === PLACE && !this.wells.length && pointer) {
      this.way = layoutWays === way1 ? undefined : wayUnder(this.view, pointer)
      // way1 has no line, so the pointer itself is kept. Elsewhere it is brought onto the line.
      this.at = this.way?.piece.getNearest(pointer).snapPos ?? pointer
      this.resetStage(SIDE)
    } else {
      // The layout is computed before begin clears the wells and the line it depends on.
      void this.submit(this.laidAt(stage))
      // One goes on along the same line until another way is chosen.
      if (layoutWays === way6 && this.way) this.resetStage(FURTHER)
      else this.begin()
    }
  }
  private takeObjects(): void {
    const { layoutWays } = this.params
    // A copy, because the selection is reset below while the objects are still needed.
    const objects = [...this.drawing.selectSet.data]
    if (layoutWays === way3 || layoutWays === way4) {
      // Only the positions are kept, so the selection can be given up before the line is pointed
      // at.
      this.wells = objects.filter(isDbWell).map(({ position }) => position)
      this.drawing.selectSet.reset()
      this.resetStage(PLACE)
      return
    }
    const inlets = objects.map((entity) =>
      layoutWays === way7 && entity instanceof DbBlockReference ? this.inletLike(entity) : this.inletAt(entity),
    )
    void this.submit({ inlets, pipes: [], gone: objects })
    this.begin()
  }
  private inletAt({ attrs: { position, rotate = 0 } }: DbEntity): Placed {
    // An object without a rotation counts as unturned.
    return this.inlet({ position, rotate })
  }
  /** It looks as the block did, turned and mirrored, and its scale counts from that size. */
  private inletLike({ attrs }: DbBlockReference): Placed {
    const { position, rotate, sx, sy, extractId: blockId, symbolId } = attrs
    const { scale } = this.params
    // A symbol is preferred to the block it may come from. Mirroring is read from the signs: with
    // scale 2, an sx of -1 gives flipLR and a new sx of -2.
    const look = { flipLR: sx < 0, flipUD: sy < 0, ...(symbolId ? { symbolId } : { blockId }) }
    return { ...this.inlet({ position, rotate }, look), sx: scale * sx, sy: scale * sy }
  }
  /** One that stands anywhere needs no turn. */
  override onEnterEmpty(source?: StepSource): void {
    const { at, currentStage, params } = this
    // Only way1 with its place fixed can do without an answer; it then takes the current rotation.
    // An empty Enter elsewhere goes to the base class.
    if (currentStage !== SIDE || params.layoutWays !== way1 || !at) {
      super.onEnterEmpty(source)
      return
    }
    const rotate = this.view.coordinate.currentRotate
    void this.submit({ inlets: [this.inlet({ position: at, rotate })], pipes: [], gone: [] })
    this.begin()
  }
  override onEsc(): void {
    // Wells in hand, or a place other than the last gully's, count as work begun, and Esc drops
    // just that. Otherwise it ends the command.
    const isBegun = this.wells.length > 0 || (this.at !== undefined && !samePoint(this.at, this.lastPlace() ?? this.at))
    if (isBegun) this.begin()
    else this.cancel()
  }
}
