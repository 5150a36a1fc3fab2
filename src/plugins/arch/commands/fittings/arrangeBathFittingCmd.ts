/*
 * Places bath fittings, either freely on the pointer, which the base class handles, or along a
 * wall. Along a wall, stage 0 looks for the wall and stage 1 for the place on it. An even row
 * needs no second point and is placed with the first click; the other two arrangements first
 * remember the wall and the side that was clicked. Preview and placement both take their fittings
 * from row and drop those that isMissing finds standing already, so what is shown is what gets
 * placed.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { tell } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { OsnapEnum } from '#database/core/objects/enums.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { clamp, distance } from '#geometry/base/vec.ts'
import type { Wall } from '../../objects/wall/wallProps.ts'
import { createPreviewLayerByFunction, LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { PlacingCmd, type Placed } from '../shared/archCmd.ts'
import { ArchHeldJig } from '../shared/archHeldJig.ts'
import { wallBeside } from '../openings/hostWalls.ts'
import { ArrangeType, type FittingParams, fittingFields, scalesOf, symbolBox } from './fittingParams.ts'
import { lengthTo, sideBySide, sideOfWall, spreadEvenly, standingAt, type WallSide } from './wallSide.ts'

/** The cosine between fittings that stand at the same side of a wall. */
const ALIKE = 0.99

/** Fittings hang on the pointer one by one, or line up along the wall that is picked, with their backs to it. */
export class ArrangeBathFittingJig extends ArchHeldJig<FittingParams> {
  readonly fields = fittingFields
  protected readonly layerFunction = LayerTranslateKeyEnum.LVTRY
  protected override readonly panelKey = 'ARRANGE_CLEANER_FITTINGS'
  private wall?: Wall
  /** Which side of it, and from which end. */
  private picked?: Point

  protected override get storageKey(): string {
    return 'arrangeCleanerTree'
  }
  private get isAlongWall(): boolean {
    return this.params.arrangeType !== ArrangeType.SINGLE
  }

  override onPrepare(): void {
    super.onPrepare()
    const { params, drawing } = this
    if (!params.id || drawing.getSymbol(params.id)) return
    // What was used last may come from another drawing. Without a connection the panel says that it is missing.
    const show = () => this.isRunning && this.onParamsChanged({})
    loadSymbols(drawing, [params.id]).then(show, (error) => console.warn('The fitting could not be loaded', error))
  }

  private get size() {
    const { params, drawing } = this
    const box = symbolBox(drawing, params.id)
    return box && scalesOf(params, box)
  }
  protected sample(): Placed | undefined {
    const { size } = this
    if (!size) return undefined
    const { sx, sy } = size
    return { typeName: ObjectNameEnum.BlockReference, symbolId: this.params.id, sx, sy, sz: 1 }
  }
  protected override hold(): void {
    // Along a wall the fittings are shown by showRow, so nothing may hang on the pointer as well.
    if (this.isAlongWall) this.drop()
    else super.hold()
  }

  // ----- along a wall -----

  private sideAt(point: Point): WallSide | undefined {
    const wall = this.wall ?? wallBeside(this.drawing, point, this.view.getSelectRect(point).width / 2)
    // Once a wall is picked, the first click settles the side, even if the pointer later crosses
    // the wall.
    return wall && sideOfWall(wall, this.picked ?? point)
  }

  /**
   * Empty without a loaded symbol, a wall, or enough length. One by one, the middle is kept half a
   * fitting away from both ends: on 3000 of wall a fitting of 600 stays between 300 and 2700, so a
   * pointer at 100 gives 300.
   */
  private row(point: Point): Placed[] {
    const [sample, size, side] = [this.sample(), this.size, this.sideAt(point)]
    if (!sample || !size || !side) return []
    const { arrangeType, cleanerLength: width } = this.params
    const { length } = side
    // This also keeps the limits of the clamp below in order: 500 of wall would give 300 to 200.
    if (length < width) return []
    const reach = lengthTo(side, point)
    const places =
      arrangeType === ArrangeType.EVENLY
        ? spreadEvenly(length, width)
        : arrangeType === ArrangeType.SIDE_BY_SIDE
          ? sideBySide(length, width, this.wall ? reach : 0)
          : [clamp(reach, width / 2, length - width / 2)]
    return places.map((at) => ({ ...sample, ...standingAt(side, at, size) }))
  }
  /** Whoever clicks twice wants no second one in the first. */
  private readonly isMissing = ({ symbolId, position, rotate }: Placed): boolean => {
    // Half a length tells a repeat from a neighbour. With fittings of 600, one of the same symbol
    // 200 away counts as present, while the next in a tight row, 600 away, doesn't. The angle may
    // differ by about 8 degrees; one turned round at the other face of the wall is no repeat.
    const reach = this.params.cleanerLength / 2
    const { x, y } = position as Point
    return !this.drawing
      .searchEntities({ minX: x - reach, maxX: x + reach, minY: y - reach, maxY: y + reach })
      .some(
        ({ typeName, attrs }) =>
          typeName === ObjectNameEnum.BlockReference &&
          attrs.symbolId === symbolId &&
          distance(attrs.position, position as Point) < reach &&
          Math.cos(toRadian(attrs.rotate - (rotate as number))) > ALIKE,
      )
  }
  private showRow(point: Point): void {
    const { selId: layerId } = createPreviewLayerByFunction(this.layerFunction, this.drawing)
    const look = { layerId, color: 'ByLayer', lineType: 'ByLayer', parent_id: this.drawing.id }
    this.setPreviewEntities(
      'row',
      this.row(point)
        .filter(this.isMissing)
        .map((fitting) => ({ ...look, ...fitting })),
    )
  }

  /**
   * Back to the search for a wall, with the preview removed.
   */
  private otherWall(): void {
    this.wall = undefined
    this.picked = undefined
    this.setPreviewEntities('row', [])
    this.resetStage(0)
  }

  // ----- steps -----

  override onStartStage(stage: number): void {
    if (!this.isAlongWall) {
      super.onStartStage(stage)
      return
    }
    const { wall, picked, view } = this
    this.startPos = wall && picked ? this.sideAt(picked)?.start : undefined
    // Enter ends the command only while no wall is picked. After that onEnterEmpty uses it to go
    // to another wall.
    this.setUserInputControls({ DrawAcquireInputLine: Boolean(wall), PressEnterToCancelJig: !wall })
    view.snapUtil.enableSnapOptions?.([OsnapEnum.nearest])
    const isRow = this.params.arrangeType === ArrangeType.SIDE_BY_SIDE
    const step = wall ? (isRow ? 'endOfRow' : 'place') : 'wall'
    this.setMessage(this.text(`arch.fittings.${step}`))
  }

  override onUpdate(stage: number): void {
    if (!this.isAlongWall) {
      super.onUpdate(stage)
      return
    }
    const { target } = this
    if (target) this.showRow(target)
  }
  private get target(): Point | undefined {
    return this.acquirePoint()?.point
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.isAlongWall) return super.canMoveToNextStage(stage, source)
    // onStopStage relies on the target being there.
    return Boolean(this.sample()) && (source === 'click' || Boolean(this.values.typed)) && Boolean(this.target)
  }

  override onStopStage(stage: number): void {
    if (!this.isAlongWall) {
      super.onStopStage(stage)
      return
    }
    const point = this.target as Point
    // Checked before sideAt, which would go on measuring the erased wall.
    if (this.wall?.isDestroyed?.()) {
      this.otherWall()
      this.setHint(this.text('arch.fittings.wallGone'))
      return
    }
    const side = this.sideAt(point)
    if (!side) {
      tell('arch.fittings.noWall', {}, 'warning')
      this.cancel()
      return
    }
    const row = this.row(point)
    if (!row.length) {
      this.otherWall()
      this.setHint(this.text('arch.fittings.noRoom'))
      return
    }
    const { arrangeType } = this.params
    // For a single fitting or a tight row the first click only picks the wall.
    const isPlacing = arrangeType === ArrangeType.EVENLY || this.wall !== undefined
    const missing = row.filter(this.isMissing)
    if (isPlacing && missing.length) void this.submit(missing)
    // One by one keeps the same wall for the next fitting; a finished row leads to another wall.
    if (this.wall && arrangeType === ArrangeType.BY_DISTANCE) this.resetStage(1)
    else if (this.wall || arrangeType === ArrangeType.EVENLY) this.otherWall()
    else {
      this.wall = wallBeside(this.drawing, point, this.view.getSelectRect(point).width / 2)
      this.picked = point
      this.resetStage(1)
    }
    if (isPlacing && !missing.length) this.setHint(this.text('arch.fittings.isThere'))
  }

  override onEnterEmpty(source?: StepSource): void {
    if (this.wall) this.otherWall()
    else super.onEnterEmpty(source)
  }
  override onEsc(): void {
    if (this.wall) this.otherWall()
    else super.onEsc()
  }

  /**
   * A new arrangement or size makes the picked wall and its preview stale, so the choice starts
   * afresh before the base class reacts.
   */
  protected override onParamsChanged(changes: Partial<FittingParams>): void {
    if (this.isRunning) {
      this.wall = undefined
      this.picked = undefined
      this.setPreviewEntities('row', [])
    }
    super.onParamsChanged(changes)
  }
}

/** Places fittings until it is left; what one click places is one step. */
export default class ArrangeBathFittingCmd extends PlacingCmd {
  protected readonly label = 'ArrangeBathFittingCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.LVTRY

  override initJig(attrs: this['attrs']) {
    return new ArrangeBathFittingJig(attrs)
  }
}
