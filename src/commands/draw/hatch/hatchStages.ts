import { Disposers } from '#common/disposers.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbHatch, isDbHatch } from '#database/entities/hatch/hatch.ts'
import { bboxToRect, isPointInBbox } from '#geometry/base/bboxMath.ts'
import { isInOutline, ptIsInEnclose } from '#geometry/region/inside.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseChildStage, type StageClass } from '../../framework/stages/loopStage.ts'
import type { StepSource } from '../../framework/input/vocabulary.ts'
import type { HatchJig, HatchRecord } from './hatchJig.ts'
import { type FoundPath, RegionSearch } from './regionSearch.ts'
import { fillAttrs, hasSameFill } from './settings.ts'

/** Milliseconds for which the pointer rests before a region is searched for. */
export const HOVER_TIME = 200
/** Radius of the circles round gaps, relative to the view. */
const GAP_RADIUS = 0.01

/** One circle for all gaps in the same square of the drawing's units. */
export function gapCircles(gaps: readonly Point[], { width, height }: { width: number; height: number }) {
  const byPlace = new Map(gaps.map(({ x, y }) => [`${Math.floor(x)}:${Math.floor(y)}`, { x, y }]))
  const radius = GAP_RADIUS * Math.max(width, height)
  return [...byPlace.values()].map(({ x, y }) => ({ cx: x, cy: y, radius }))
}

/** Shows the region under the pointer as it would be filled, and fills it with a click. */
export class HatchChildStageHatch extends BaseChildStage<HatchJig> {
  /** What a click would fill now. */
  override lastData: HatchRecord[] = []
  private fillItem?: FoundPath
  private timer?: ReturnType<typeof setTimeout>
  private readonly ends = new Disposers()
  private readonly search: RegionSearch

  constructor(...args: ConstructorParameters<StageClass<HatchJig>>) {
    super(...args)
    this.search = new RegionSearch(this.view)
  }

  override onPrepare(): void {
    this.loopStage = true
    this.drawing.selectSet.reset()
    this.ends.addAll([
      this.view.viewEvents.canvasTransformChanged.addEventListener(() => this.search.forget()),
      this.drawing.events.onCompleteCommit.addEventListener(() => this.search.forget()),
    ])
  }
  override onCleanup(): void {
    clearTimeout(this.timer)
    this.ends.clear()
  }

  override onStartStage(): void {
    const { ownerJig: jig } = this
    jig.setCursor('cross')
    jig.setIsUseSnapControls(false)
    jig.setUserInputControls({ HideDynamicInputInfo: true })
    this.setMessage(jig.text('cmd.Aor', { A: 'cmd.hatch.internalPoints' }), [
      { intlId: 'cmd.hatch.origin', abbreviation: 'O', handle: () => this.events.onChangeStage?.('selectPos') },
    ])
  }

  // ----- following the pointer -----

  override onUpdate(_stage: number, source?: StepSource): void {
    clearTimeout(this.timer)
    const point = this.acquirePoint()?.point
    if (!point || source === 'click' || source === 'enter') return
    if (this.fillItem && this.isIn(this.fillItem, point)) return
    const isInHole = this.fillItem?.region.conInfo.some((hole) => ptIsInEnclose(point, hole))
    if (isInHole) this.getHatch(point)
    else {
      this.show()
      this.timer = setTimeout(() => this.getHatch(point), HOVER_TIME)
    }
  }

  private isIn({ region }: FoundPath, point: Point): boolean {
    return isInOutline(region.graph, point) && !region.conInfo.some((hole) => ptIsInEnclose(point, hole))
  }

  private getHatch(point: Point): void {
    if (!this.ownerJig.isRunning) return
    const found = this.search.getHatchPath(point)
    if (this.search.tooManyModels) this.ownerJig.setHint(this.ownerJig.text('cmd.hatch.tooManyEntitiesCurrentArea'))
    this.show(found && !this.isOnText(found, point) ? found : undefined)
  }

  /** Letters inside a region are left out of it, and a click on them means no region. */
  private isOnText({ ids, region }: FoundPath, point: Point): boolean {
    const [outer = []] = ids
    const isText = (id: string) => (this.drawing.getObject(id) as DbEntity | undefined)?.isLettering ?? false
    return outer.length > 0 && outer.every(isText) && isInOutline(region.graph, point)
  }

  /** The settings may have changed while the region stays. */
  refresh(): void {
    this.show(this.fillItem)
  }

  private show(found?: FoundPath): void {
    const { ownerJig: jig } = this
    if (found !== this.fillItem) {
      jig.setPreviewEntities('gaps', [])
      jig.clearHint()
    }
    this.fillItem = found
    this.lastData = found ? [this.recordOf(found)] : []
    const [record] = this.lastData
    const hatch = jig.setPreviewEntity(
      'hatch',
      record && { ...jig.previewAttrs, ...record, typeName: ObjectNameEnum.Hatch },
    )
    if (!isDbHatch(hatch)) return
    // Lines further apart than the region is wide leave it empty.
    if (hatch.isIntersectedWith(bboxToRect(hatch.bbox()))) jig.clearHint()
    else jig.setHint(jig.text('cmd.hatch.tooWide'), 'warn')
  }

  /** A hatch can follow what lies in the drawing itself, not the content of blocks. */
  private recordOf({ loops, ids }: FoundPath): HatchRecord {
    const { ownerJig: jig, drawing } = this
    const isOwn = (id: string) => drawing.getObject(id)?.attrs.parent_id === drawing.id
    const assocIds = ids.map((loop) => loop.filter(isOwn))
    const fill = fillAttrs(jig.settings, this.view.coordinate.currentAngle)
    return {
      ...fill,
      pathGraphics: JSON.stringify(loops),
      assocIds: assocIds.filter((loop) => loop.length > 0),
      associative: fill.associative && assocIds[0].length === ids[0].length,
    }
  }

  // ----- a click -----

  /** The stage goes on only with a region; otherwise it stays and says what is wrong. */
  override canMoveToNextStage(): boolean {
    clearTimeout(this.timer)
    const point = this.acquirePoint()?.point
    if (!point) return false
    if (!this.fillItem || !this.isIn(this.fillItem, point)) this.getHatch(point)
    if (!this.lastData.length) {
      this.createGapPreviewPoints(point)
      return false
    }
    if (!this.isFilled(point)) return true
    this.show()
    this.ownerJig.setHint(this.ownerJig.text('cmd.hatch.filledAlready'), 'info')
    return false
  }

  /** Whether a hatch of the same look is there; the lines of a pattern need not lie under the point. */
  private isFilled(point: Point): boolean {
    const isSame = (hatch: DbHatch) =>
      isPointInBbox(hatch.bbox(), point) &&
      hasSameFill(hatch, this.lastData[0]) &&
      hatch.checkGeometryContainPoint(point)
    return this.view.getEntitiesInScreen().some((entity) => isDbHatch(entity) && isSame(entity))
  }

  override onEndStage(needEnd?: boolean): void {
    super.onEndStage(needEnd)
    this.show()
  }

  createGapPreviewPoints(point: Point): void {
    const { ownerJig: jig, view } = this
    const { tooManyModels } = this.search
    const { minX, minY, maxX, maxY } = view.viewBbox
    const gaps = tooManyModels ? [] : this.search.findGaps(point)
    const style = { typeName: ObjectNameEnum.Circle, color: DEFAULT_COLOR.red, lineType: 'Continuous' }
    const circles = gapCircles(gaps, { width: maxX - minX, height: maxY - minY })
    jig.setPreviewEntities(
      'gaps',
      circles.map((circle) => ({ ...style, ...circle })),
    )
    const problem = tooManyModels ? 'tooManyEntitiesCurrentArea' : gaps.length ? 'notClosed' : 'noBoundary'
    jig.setHint(jig.text(`cmd.hatch.${problem}`))
    jig.tellPanel({ showUnclosedDialog: !tooManyModels, tooManyModels })
  }

  override onEnterEmpty(): void {
    this.ownerJig.end()
  }
}

/** Where the pattern begins. */
export class HatchChildStageSelectPos extends BaseChildStage<HatchJig> {
  override onStartStage(): void {
    const { ownerJig: jig } = this
    jig.setCursor('cross')
    jig.setIsUseSnapControls(true)
    jig.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(jig.text('cmd.select.A', { A: 'noun.point.pick' }))
  }
  override onUpdate(): void {
    this.lastData = this.acquirePoint()?.point ?? { x: 0, y: 0 }
  }
  override onStopStage(): void {
    this.events.onOrigin?.(this.lastData)
    this.events.onChangeStage?.('hatch')
  }
}
