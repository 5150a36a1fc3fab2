/*
 * Measures area and perimeter of an outline drawn point by point or of closed objects that are
 * picked, one alone or several added and subtracted. Both ways make a Region and hand it to take,
 * which shows it as the result or, when totalling, reports the sum and starts again for the next.
 * Drawing an outline is left to the base class. Picking objects goes round its stages: onUpdate
 * finds the object, and canMoveToNextStage takes it and stays where it is.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { enclosedArea } from '#geometry/polyline/area.ts'
import { selfIntersection } from '#geometry/polyline/intersect.ts'
import { closingItem, vertices } from '#geometry/polyline/items.ts'
import { itemLength } from '#geometry/polyline/segments.ts'
import type { Keyword, StepSource } from '../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import { Measurement } from './measurement.ts'
import { MeasurePathJig } from './measurePathJig.ts'

const AreaAcquireMethod = { points: 0, objects: 1 } as const
const AreaCalculateMethod = { single: 0, add: 1, subtract: 2 } as const
type ValueOf<T> = T[keyof T]

const { addingColor, subtractingColor } = DEFAULT_COLOR.area
/** The drawing under it stays legible. */
const AREA_HATCH_OPACITY = 70
/**
 * The one region under the pointer or being drawn, replaced at each update. The plural name below
 * collects those already taken.
 */
const HATCH = 'hatch'
const HATCHES = 'hatches'

/**
 * What outlines and objects have in common once they are measured, so that summing and drawing
 * need not tell them apart.
 */
interface Region {
  area: number
  length: number
  /** As a hatch keeps it. */
  pathGraphics: string
}

/** Area and perimeter of an outline or of closed objects, also of several together. */
export class AreaJig extends MeasurePathJig {
  protected readonly measurement = new Measurement(this, 'area')
  areaAcquireMethod: ValueOf<typeof AreaAcquireMethod> = AreaAcquireMethod.points
  areaCalculateMethod: ValueOf<typeof AreaCalculateMethod> = AreaCalculateMethod.single
  /** Of the region, or of all together. */
  area = 0
  length = 0
  /**
   * Regions taken so far. A sum of 0 can be a true result, so the area cannot tell whether there
   * is a total to show.
   */
  private count = 0
  /**
   * Found by onUpdate and used by canMoveToNextStage.
   */
  private hovered?: DbEntity

  private get isPickingObjects(): boolean {
    return this.areaAcquireMethod === AreaAcquireMethod.objects
  }
  private get isTotalling(): boolean {
    return this.areaCalculateMethod !== AreaCalculateMethod.single
  }

  // ----- what is asked -----

  protected ownKeywords(isFirst: boolean): Keyword[] {
    // The method can be changed before the first point of an outline, not in the middle of it.
    if (!isFirst) return []
    const method = (intlId: string, abbreviation: string, change: () => void): Keyword => ({
      intlId,
      abbreviation,
      // The change comes first, so that the question asked by startAgain already fits the new
      // method. The sum is kept: after adding, a switch to subtracting goes on from the same
      // total.
      handle: () => {
        change()
        this.startAgain()
      },
    })
    const { points, objects } = AreaAcquireMethod
    const { add, subtract } = AreaCalculateMethod
    const calculate = (way: ValueOf<typeof AreaCalculateMethod>) => () => {
      this.areaCalculateMethod = way
    }
    // Offers what is not in force already: the other way to pick, and the modes of calculation
    // besides the present one.
    return [
      this.isPickingObjects
        ? method('cmd.measure.byPoints', 'P', () => this.acquireBy(points))
        : method('cmd.measure.objects', 'O', () => this.acquireBy(objects)),
      ...(this.areaCalculateMethod === add ? [] : [method('noun.mode.add', 'A', calculate(add))]),
      ...(this.areaCalculateMethod === subtract ? [] : [method('noun.mode.subtract', 'S', calculate(subtract))]),
    ]
  }
  private acquireBy(method: ValueOf<typeof AreaAcquireMethod>): void {
    this.areaAcquireMethod = method
  }

  override onStartStage(stage: number, repeat?: boolean): void {
    // Objects are picked without snapping, so the snaps are switched off for them and restored for
    // points.
    const isPicking = this.isFirst && this.isPickingObjects
    if (isPicking) this.view.snapUtil.onlyEnableSomeObjSnap?.([])
    else this.view.snapUtil.resetSnapOptions?.()
    this.setIsUseSnapControls(!isPicking)
    this.setCursor(isPicking ? 'rect' : 'cross')
    if (isPicking) this.setMessage(this.text('cmd.select.Aor', { A: 'cmd.measure.closedObject' }))
    else super.onStartStage(stage, repeat)
  }

  override setMessage(...[message, ...rest]: Parameters<MeasurePathJig['setMessage']>): void {
    const isAdding = this.areaCalculateMethod === AreaCalculateMethod.add
    const mode = isAdding ? 'noun.mode.add' : 'noun.mode.subtract'
    // Puts the mode in front of the question, but not while the result is open. Messages of the
    // base class pass through here too and get it as well.
    const isAsking = this.isTotalling && !this.measurement.isExternalUIActive
    super.setMessage(isAsking ? `(${this.text(mode)}) ${message}` : message, ...rest)
  }

  // ----- objects -----

  override onUpdate(stage: number): void {
    if (!this.isFirst || !this.isPickingObjects || this.measurement.isExternalUIActive) super.onUpdate(stage)
    else {
      const pos = this.acquirePoint()?.point
      // Measuring changes nothing, so objects that cannot be edited will do.
      const select = this.view.getSelectUtil().setRequireEditable(false)
      // The first closed one counts, so an open line at the same place does not get in the way.
      this.hovered = pos && select.getEntitiesByPos(pos).find(isClosedObject)
      const region = this.hovered && regionOf(this.hovered)
      this.setPreviewEntity(HATCH, region && this.hatchOf(region))
    }
  }

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (!this.isFirst || !this.isPickingObjects || this.measurement.isExternalUIActive)
      return super.canMoveToNextStage(stage, source)
    // The answer is false even after a region was taken: take has already shown the result or
    // started again, and there is no further stage to go to.
    if (this.hovered) this.take(regionOf(this.hovered))
    else if (source === 'click') this.addHistroy(this.text('help.selectedObjectNotClosed'))
    return false
  }

  // ----- outlines -----

  private closed(next?: PolylineItem): PolylineItem[] {
    // A copy in both cases, so that the closing side does not end up among the sides the user has
    // drawn.
    const items = next ? [...this.data.dataArray, next] : [...this.data.dataArray]
    const closing = closingItem(true, items)
    return closing ? [...items, closing] : items
  }

  override showItems(next?: PolylineItem): void {
    const items = this.closed(next)
    this.setPreviewEntity('polyline', items.length ? this.outline(items, true) : undefined)
    // Two straight sides, the closing one included, run there and back and enclose nothing; the
    // hatch waits for a third.
    this.setPreviewEntity(HATCH, items.length > 2 ? this.hatchOf(outlineRegion(items)) : undefined)
  }

  protected finish(): void {
    const items = this.closed()
    const region = outlineRegion(items)
    // Crossing is tested first, because the area of such an outline says nothing useful even when
    // it is not 0.
    const refusal = crossesItself(items) ? 'help.outlineCrossesItself' : region.area ? '' : 'help.noAreaYet'
    if (refusal) {
      // The outline is opened again, so that the user can go on with it after the hint.
      this.data.closed = false
      this.setHint(this.text(refusal))
    } else this.take(region)
  }

  protected onEnterAtStart(): void {
    // Enter without a pick goes back one step at a time. When totalling objects, the first Enter
    // returns to drawing points and the next one shows the total, if anything was taken.
    if (this.isTotalling && this.isPickingObjects) {
      this.acquireBy(AreaAcquireMethod.points)
      this.resetStage()
    } else if (this.isTotalling && this.count) this.showTotal()
    else if (this.isPickingObjects) this.measurement.showResult([])
  }

  // ----- results -----

  private hatchOf({ pathGraphics }: Region): PreviewRecord {
    // The colour follows the mode in force at the moment of the call. Regions already taken keep
    // theirs when the mode changes.
    const isSubtracting = this.areaCalculateMethod === AreaCalculateMethod.subtract
    return {
      typeName: ObjectNameEnum.Hatch,
      parent_id: this.drawing.id,
      solidFill: true,
      patternName: 'SOLID',
      color: isSubtracting ? subtractingColor : addingColor,
      opacity: AREA_HATCH_OPACITY,
      pathGraphics,
    }
  }

  /**
   * Adding a region of 100 with perimeter 40 and subtracting one of 20 with perimeter 18 leaves an
   * area of 80 and a length of 22: perimeters are subtracted like areas. Without totalling, the
   * values are replaced.
   */
  private take(region: Region): void {
    const { measurement } = this
    const sign = this.areaCalculateMethod === AreaCalculateMethod.subtract ? -1 : 1
    this.area = this.isTotalling ? this.area + sign * region.area : region.area
    this.length = this.isTotalling ? this.length + sign * region.length : region.length
    this.count++
    // The passing hatch gives way to a lasting one; both together would lie on top of each other
    // and look darker.
    this.setPreviewEntity(HATCH)
    this.addPreviewEntities(HATCHES, [this.hatchOf(region)])
    if (!this.isTotalling) {
      measurement.showResult(this.rowsOf(region))
      return
    }
    const own = this.rowsOf(region).map(({ label, value }) => `${label} = ${value}`)
    const total = measurement.length('total', 'noun.measure.totalArea', this.area)
    // The history gets the region by itself and then the sum so far, before startAgain asks for
    // the next.
    measurement.report(this.totalRows, [own.join(', '), `${total.label} = ${total.value}`])
    this.startAgain()
  }
  private rowsOf({ area, length }: Pick<Region, 'area' | 'length'>) {
    const { measurement } = this
    return [
      measurement.length('area', 'word.area', area),
      measurement.length('length', 'noun.measure.perimeter', length),
    ]
  }
  /**
   * The same names as the rows of a single region, with labels that speak of totals.
   */
  private get totalRows() {
    const { measurement } = this
    return [
      measurement.length('area', 'noun.measure.totalArea', this.area),
      measurement.length('length', 'noun.measure.totalPerimeter', this.length),
    ]
  }
  private showTotal(): void {
    this.measurement.showResult(this.totalRows)
  }

  /** With the next region; those before it stay in sight. */
  private startAgain(): void {
    // Clears what belongs to one outline. The sum, the count and the modes are left alone, as the
    // next region builds on them.
    this.data = { dataArray: [], closed: false }
    this.startPos = undefined
    this.arcDirectPoints = undefined
    this.setPreviewEntity('polyline')
    this.setPreviewEntity(HATCH)
    this.currentStage = 0
    this.changeStage('line')
    this.resetStage(0)
  }
}

/** Sides that follow each other meet at their corner, which is no crossing. */
function crossesItself(items: readonly PolylineItem[]): boolean {
  // With corners (0, 0), (10, 10), (10, 0) and (0, 10) two sides cross at (5, 5), which is no
  // corner, so the outline is refused.
  const corners = vertices(items)
  return selfIntersection(items).some((point) => !corners.some((corner) => samePoint(corner, point)))
}

/**
 * A hatch counts as closed without being asked; other entities have to be curves that say so.
 */
function isClosedObject(entity: DbEntity): boolean {
  return entity.typeName === ObjectNameEnum.Hatch || (isDbCurve(entity) && entity.closed())
}

function regionOf(entity: DbEntity): Region {
  // The cast holds for what isClosedObject lets through, so test an entity with it first.
  const measured = entity as DbEntity & { getArea(): number; getLength?(): number }
  const { typeName, attrs } = entity
  const pathGraphics =
    typeName === ObjectNameEnum.Hatch ? attrs.pathGraphics : JSON.stringify([[{ ...attrs, typeName }]])
  // An object that cannot tell its length adds 0 to the perimeter.
  return { area: measured.getArea(), length: measured.getLength?.() ?? 0, pathGraphics }
}

/**
 * Expects the closing side among the items, or the perimeter comes out short: sides of 3 and 4
 * with the closing 5 give a length of 12 and an area of 6.
 */
const outlineRegion = (items: readonly PolylineItem[]): Region => ({
  area: enclosedArea(items),
  length: items.reduce((sum, item) => sum + itemLength(item), 0),
  pathGraphics: JSON.stringify([[{ typeName: ObjectNameEnum.PolylinePlus, dataArray: items, closed: true }]]),
})
