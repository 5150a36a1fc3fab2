/*
 * Holds the stages behind the area coverage command, which collect corners, pick closed polylines
 * or choose the border setting. They share the record format of a coverage and the way of ending:
 * submit() stores the data and then raises the event on which the jig reads it. The outline stage
 * is one instance that runs round after round, keeping its corners between rounds.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { Border, type DbAreaCoverage } from '#database/entities/areaCoverage/areaCoverage.ts'
import { type DbCurve, isDbCurve } from '#database/entities/base/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { BaseChildStage } from '../../framework/stages/loopStage.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'
import type { AreaCoverageData, AreaCoverageJig } from './areaCoverageCmd.ts'

export const coveragesOf = (drawing: { getModelsByTypeName(name: string): DbEntity[] }): DbAreaCoverage[] =>
  drawing.getModelsByTypeName(ObjectNameEnum.AreaCoverage) as DbAreaCoverage[]

/** What the ways of making an area coverage have in common. */
abstract class AreaCoverageChildStage extends BaseChildStage<AreaCoverageJig> {
  submitData?: AreaCoverageData
  /**
   * Holds for a drawing that has no coverage yet.
   */
  border: Border = Border.on

  override onPrepare(): void {
    // The setting is changed for all coverages together, so the first can stand for the rest, and
    // new ones match those already there.
    const [first] = coveragesOf(this.drawing)
    if (first) this.border = first.customedProps.border
  }

  override onStartStage(): void {
    const controls = { DrawAcquireInputLine: false, HideDynamicInputInfo: true, PressEnterToCancelJig: true }
    this.ownerJig.setUserInputControls(controls)
  }

  protected way(type: string, intlId: string, abbreviation: string): Keyword {
    return { intlId, abbreviation, handle: () => this.events.onChangeStage?.(type) }
  }

  /**
   * The points stay in drawing coordinates: position zero, scale one and no rotation leave them
   * where they were picked.
   */
  protected attrsOf(points: Point[]): Record<string, unknown> {
    return {
      customType: ObjectNameEnum.AreaCoverage,
      customedProps: { rotate: 0, width: 1, height: 1, scale: 1, border: this.border, points },
      sx: 1,
      sy: 1,
      sz: 1,
      rotate: 0,
      annos: [],
      position: { x: 0, y: 0 },
    }
  }

  protected submit(data: AreaCoverageData): void {
    // Must come before the event, whose handler reads submitData at once.
    this.submitData = data
    this.events.onEndStage?.()
  }
}

/** Draws the outline corner by corner. */
export class OutlineStage extends AreaCoverageChildStage {
  private readonly points: Point[] = []

  override onPrepare(): void {
    super.onPrepare()
    // Each round asks for one corner, and the stage repeats until Enter ends it.
    this.loopStage = true
  }
  override onStartStage(): void {
    super.onStartStage()
    const { points, ownerJig: jig } = this
    // The last corner is the base for the next point; before the first corner it is undefined.
    jig.startPos = points.at(-1)
    // Another way can be chosen only while there is no corner to lose; after that the only keyword
    // is undo.
    if (!points.length)
      this.setMessage(jig.text('cmd.specify.Aor', { A: 'noun.point.first' }), [
        this.way('polyline', 'word.polyline', 'P'),
        this.way('border', 'cmd.areaCoverage.border', 'B'),
      ])
    else {
      const undo = { intlId: 'cmd.undo', abbreviation: 'U', handle: () => this.undo() }
      this.setMessage(jig.text('cmd.specify.Aor', { A: 'noun.point.next' }), [undo])
    }
  }

  undo(): void {
    this.points.pop()
    this.ownerJig.resetStage()
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    // The pointer counts as a corner for the preview only and isn't stored.
    if (point) this.showOutline([...this.points, point])
  }
  private showOutline(points: Point[]): void {
    // One stored corner plus the pointer makes an open line, two plus the pointer make an area. A
    // single point clears the preview.
    const isArea = points.length > 2
    const typeName = isArea ? ObjectNameEnum.AreaCoverage : ObjectNameEnum.Polygon
    const shape = isArea ? this.attrsOf(points) : { points, closed: false }
    this.ownerJig.setPreviewEntity('outline', points.length > 1 ? { ...shape, typeName } : undefined)
  }
  override onStopStage(): void {
    const point = this.acquirePoint()?.point
    const last = this.points.at(-1)
    // Skips a point equal to the last corner, so clicking twice on one spot adds no side of zero
    // length.
    if (point && !(last && samePoint(point, last))) this.points.push(point)
  }
  /** A round is one corner, which the jig need not hear of. */
  override onEndStage(): void {}

  override onEnterEmpty(): void {
    const { points } = this
    // An area needs at least three stored corners; with fewer, Enter cancels the command.
    if (points.length > 2) this.submit({ attrs: [this.attrsOf(points)] })
    else this.events.onCancel?.()
  }
}

/**
 * Polygons and rectangles count as closed by their type, while a PolylinePlus has to carry the
 * closed flag.
 */
const isClosed = (entity: DbEntity): entity is DbCurve =>
  isDbCurve(entity) &&
  (entity.typeName === ObjectNameEnum.Polygon ||
    entity.typeName === ObjectNameEnum.Rect ||
    (entity.typeName === ObjectNameEnum.PolylinePlus && Boolean(entity.attrs.closed)))

/** Puts coverages in the place of closed polylines. */
export class PolylineStage extends AreaCoverageChildStage {
  override onStartStage(): void {
    super.onStartStage()
    this.ownerJig.setCursor('rect')
    this.setMessage(this.ownerJig.text('cmd.areaCoverage.selectPolylines'))
    void this.ownerJig.acquireSelectionSet([], undefined, {
      isReset: true,
      cancelWithoutSelection: true,
      hideSelectedGripPoints: true,
      filterFunction: isClosed,
    })
  }
  /**
   * A click only adds to the selection; it takes Enter to finish it.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  override onEnterEmpty(): void {
    this.ownerJig.moveToNextStepIfPossible('enter')
  }
  override onStopStage(): void {
    // The cast holds because the selection was filtered with isClosed.
    const polylines = this.drawing.selectSet.data as DbCurve[]
    const attrs = polylines.map((polyline) => this.attrsOf(withoutRepeat(polyline.getTessellationPoints())))
    // Hands over the polylines as well, so that the command can remove them in the same commit.
    this.submit({ attrs, polylines })
  }
}

/**
 * Drops each point that equals the one before it, with the last standing before the first. A
 * closed list A, B, C, A thus becomes B, C, A: index 0 is compared with index 3 and goes. Copying
 * x and y keeps the coverage from sharing point objects with the curve.
 */
const withoutRepeat = (points: readonly Point[]): Point[] =>
  points.filter((p, i) => !samePoint(p, points[(i || points.length) - 1])).map(({ x, y }) => ({ x, y }))

/** Shows or hides the outlines of all coverages. */
export class BorderStage extends AreaCoverageChildStage {
  override onStartStage(): void {
    super.onStartStage()
    // Submits the border alone, without records or polylines, so the command only changes
    // coverages that exist already.
    const choose = (border: Border) => this.submit({ border })
    const keyword = (intlId: string, abbreviation: string, value: Border): Keyword => {
      // The setting now in force is marked as the default.
      return { intlId, abbreviation, value, handle: choose, isDefault: value === this.border }
    }
    this.setMessage(
      this.ownerJig.text('noun.coverage.inputMode'),
      [keyword('cmd.on', 'ON', Border.on), keyword('cmd.off', 'OFF', Border.off)],
      this.border,
    )
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
}
