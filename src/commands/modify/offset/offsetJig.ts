/*
 * Asks for a distance, an entity and a side, and submits parallel copies for each side picked.
 * DISTANCE is skipped when a distance or a through point is given, ENTITY when a source is at
 * hand. While the pointer moves in SIDE, onUpdate keeps the current copies in results, and the
 * click submits these. The jig then goes back to a picking stage instead of ending, until an empty
 * Enter. The distance and the erase choice are remembered through lastUsed.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbCurve } from '#database/entities/base/curve.ts'
import { centerPos } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import { yesNoKeywords } from '../../framework/switchMode.ts'
import type { Keyword, StepSource } from '../../framework/input/vocabulary.ts'

export interface OffsetData {
  source: DbEntity
  /** What is to be stored. */
  results: DbEntity[]
  eraseSource: boolean
}

const DISTANCE_KEY = 'OffsetDist'
const ERASE_KEY = 'OffsetEraseSource'
const HOVER_COLOR = '#ffff00'

/**
 * Stage numbers in the order they are passed through; onEnterEmpty relies on DISTANCE being the
 * lowest.
 */
const DISTANCE = 0
const ENTITY = 1
const SIDE = 2

type Copied = DbEntity & { getPerpendicularPointAndExtendLine?(point: Point): { point: Point } | undefined }

/**
 * Measured to the nearest point of the entity, however far, or to the middle of its box when it
 * gives none.
 */
const distanceTo = (entity: DbEntity, point: Point): number =>
  distance(entity.getNearest(point, Number.POSITIVE_INFINITY)?.snapPos ?? centerPos(entity.bbox()), point)

/** Not every class looks at the point: of the copies on both sides those are meant that lie nearer to it. */
function copiesTowards(entity: DbEntity, far: number, point: Point): DbEntity[] {
  const copies = (value: number) => (entity.getOffsetCurves?.(value, point) ?? []).filter((copy) => copy !== entity)
  // A curve is given the point and one positive value, and its answer is taken as it is.
  if (isDbCurve(entity)) return copies(far)
  const sides = [copies(far), copies(-far)].filter((side) => side.length)
  const distances = sides.map((side) => Math.min(...side.map((copy) => distanceTo(copy, point))))
  // Each side counts by its nearest copy, and a tie goes to the positive side. A wall at 500 with
  // distance 100 gives 600 and 400, and a point at 450 takes 400. With no side at all indexOf
  // gives -1, and the result is empty.
  return sides[distances.indexOf(Math.min(...distances))] ?? []
}

/** Parallel copies: how far, of what, to which side; then the next one, until Enter. */
export class OffsetJig extends BaseJig<OffsetData> {
  /** What is copied now. */
  entity?: DbEntity
  dist?: number
  /** The copy goes through the picked point; there is no distance. */
  pass = false
  /** Each copy is the source of the next one. */
  isMultiple = false
  eraseSource = false
  /** One pick gives copies at these multiples of the distance, from the first to the last. */
  distanceNumber: [first: number, last: number] = [1, 1]
  /**
   * Filled by onUpdate in the SIDE stage, checked by canMoveToNextStage, and emptied by place once
   * submitted.
   */
  private results: DbEntity[] = []

  override onInitialized({ entity, dist, distanceNumber, isMultiple, eraseSource, pass }: this['attrs']): void {
    // An entity that cannot be offset is dropped, and the jig asks for one instead.
    this.entity = entity && this.canOffSet(entity) ? entity : undefined
    this.dist = dist
    this.pass = pass ?? false
    this.distanceNumber = distanceNumber ?? [1, 1]
    // A given range of multiples turns this on unless the caller says otherwise.
    this.isMultiple = isMultiple ?? distanceNumber !== undefined
    this.eraseSource = eraseSource ?? lastUsed.get<boolean>(ERASE_KEY, false)
  }

  canOffSet(entity: DbEntity): boolean {
    return entity.getOffsetCurves !== undefined && entity.canSelect('offset') && !entity.locked
  }

  override onPrepare(): void {
    const { selectSet } = this.drawing
    const selected = selectSet.data.filter((entity) => this.canOffSet(entity))
    // Only a single suitable entity is taken from the selection, and one passed to the command
    // comes first. This has to precede the choice of the initial stage, which depends on the
    // entity.
    if (selected.length === 1) this.entity ??= selected[0]
    selectSet.reset()
    this.initialStage = this.isDistanceKnown ? this.stageOfPick : DISTANCE
  }

  private get isDistanceKnown(): boolean {
    return this.pass || this.dist !== undefined
  }
  private get stageOfPick(): number {
    return this.entity ? SIDE : ENTITY
  }

  // ----- prompts -----

  override onStartStage(stage: number): void {
    this.setUserInputControls({ DrawAcquireInputLine: stage === DISTANCE, ReserveMessageOnly: stage !== DISTANCE })
    // Snaps serve where the exact point counts: measuring a distance, or the through point. For a
    // side, a rough position is enough.
    this.setIsUseSnapControls(stage === DISTANCE || (stage === SIDE && this.pass))
    this.setCursor(stage === ENTITY ? 'rect' : 'cross')
    if (stage === DISTANCE) this.promptDistance()
    else if (stage === ENTITY) this.setMessage(this.text('cmd.offset.selectObject'))
    else {
      const handle = () => this.toggleMultiple()
      const other = this.isMultiple
        ? { intlId: 'cmd.clone.single', abbreviation: 'S', handle }
        : { intlId: 'cmd.offset.multiple', abbreviation: 'M', handle }
      this.setMessage(this.text(this.pass ? 'cmd.offset.throughPoint' : 'cmd.offset.side', { A: '[]' }), [other])
    }
  }

  private promptDistance(): void {
    // A set startPos means the first of two clicks has been made.
    if (this.startPos) {
      this.setMessage(this.text('cmd.specify.A', { A: 'noun.point.second' }))
      return
    }
    const through: Keyword = { intlId: 'cmd.offset.through', abbreviation: 'T', handle: () => this.passThrough() }
    const erase: Keyword = { intlId: 'cmd.offset.erase', abbreviation: 'E', handle: () => this.askErase() }
    // Zero stands for nothing remembered, since setDistance refuses to store it; the Through
    // option is then shown as the default.
    const last = lastUsed.get<number>(DISTANCE_KEY, 0)
    const text = this.text('cmd.specify.AorB', { A: 'cmd.offset.distance', B: '[]' })
    this.setMessage(text, [through, erase], last || this.text(through.intlId))
  }

  private passThrough(): void {
    this.pass = true
    this.startPos = undefined
    this.resetStage(this.stageOfPick)
  }

  private askErase(): void {
    const choose = (value: boolean) => {
      this.eraseSource = value
      lastUsed.set(ERASE_KEY, value)
      this.resetStage()
    }
    this.setMessage(this.text('cmd.offset.eraseAsk', { A: '[]' }), yesNoKeywords(choose, this.eraseSource))
  }

  private toggleMultiple(): void {
    this.isMultiple = !this.isMultiple
    this.resetStage()
  }

  // ----- values -----

  private setDistance(value: number): boolean {
    // Also catches NaN. A negative number is accepted, but offsetsAt uses its size alone, as the
    // pointer decides the side.
    if (!Number.isFinite(value) || value === 0) {
      this.setHint(this.text('noun.inputErr'))
      return false
    }
    this.dist = value
    lastUsed.set(DISTANCE_KEY, value)
    return true
  }

  /** A number typed while picking is a new distance. */
  override onEnter(source?: StepSource): void {
    const { inputViewController: input, currentStage, pass } = this
    const typed = input.getInputObject(input.acquireString())
    // setDistance comes last because it stores the value: it must run only for a number typed
    // while picking, and not when a through point is used.
    if (currentStage === DISTANCE || pass || typed.type !== 'number' || !this.setDistance(typed.value)) {
      super.onEnter(source)
      return
    }
    input.clearAcquireInput()
    this.resetStage()
    this.addHistroy(`${this.text('cmd.offset.distance')}: ${typed.value}`)
  }

  override onEnterEmpty(): void {
    // Ends without data, as place has already submitted every copy.
    if (this.currentStage > DISTANCE) this.end()
  }

  override onUpdate(stage: number): void {
    if (stage === DISTANCE) {
      this.acquireDistance()
      return
    }
    const point = this.acquirePoint()?.point
    if (!point) return
    if (stage === ENTITY) this.updateHoverEntity(point)
    else {
      this.results = this.offsetsAt(point)
      this.setPreviewEntities('results', this.results)
    }
  }

  private pickEntity(pos: Point): DbEntity | undefined {
    const select = this.view.getSelectUtil().setFilterFunction((entity) => this.canOffSet(entity))
    return select.getEntityByPos(pos)
  }

  private updateHoverEntity(pos: Point): void {
    const entity = this.pickEntity(pos)
    this.setPreviewEntity('hover', entity && { ...entity.attrs, typeName: entity.typeName, color: HOVER_COLOR })
  }

  /** They look like the source. Some curves have none at a distance, as a circle inside itself. */
  private offsetsAt(point: Point): DbEntity[] {
    const { distanceNumber } = this
    const entity = this.entity as Copied
    const foot = entity.getPerpendicularPointAndExtendLine?.(point)?.point
    // For a through point the step runs from the foot on the extended line if there is one: a line
    // at y 100 and the point (350, 180) give 80. Otherwise the nearest point counts.
    const step = this.pass ? (foot ? distance(foot, point) : distanceTo(entity, point)) : Math.abs(this.dist ?? 0)
    // The point lies on the source, or there is no distance.
    if (!step) return []
    const look = { ...entity.cloneStyleAttrs(), parent_id: entity.attrs.parent_id }
    const [first, last] = distanceNumber
    // A range of [1, 3] with a step of 20 gives copies at 20, 40 and 60. A range that runs
    // backwards still gives its first multiple.
    const factors = Array.from({ length: Math.max(1, last - first + 1) }, (_, i) => first + i)
    const results = factors.flatMap((factor) => copiesTowards(entity, step * factor, point))
    // The copy's own attributes come last, so the source's look fills in only what the copy lacks.
    for (const result of results) result.replaceAttrs({ ...look, ...result.attrs })
    return results
  }

  // ----- steps -----

  override canMoveToNextStage(stage: number, source: StepSource): boolean {
    if (stage === DISTANCE) return this.takeDistance(source)
    if (source !== 'click' && !this.values.typed) return false
    if (stage === ENTITY) {
      const point = this.acquirePoint()?.point
      // A miss leaves no entity, and the stage stays.
      this.entity = point && this.pickEntity(point)
      return this.entity !== undefined
    }
    if (!this.results.length) this.setHint(this.text('cmd.offset.impossible'))
    return this.results.length > 0
  }

  /** Typed, or the way between two clicks. */
  private takeDistance(source: StepSource): boolean {
    // The first click is only kept as the start, and false holds the stage; clicks at (0, 0) and
    // (0, 25) then give 25.
    if (source === 'click' && !this.startPos) {
      this.startPos = this.nextPos
      this.resetStage()
      return false
    }
    const found = this.acquireDistance()
    return found !== undefined && this.setDistance(found.distance)
  }

  override onStopStage(stage: number): void {
    this.setPreviewEntity('hover')
    if (stage === DISTANCE) {
      // Without this, the next distance prompt would ask for a second point.
      this.startPos = undefined
      this.resetStage(this.stageOfPick)
    } else if (stage === SIDE) this.place()
  }

  private place(): void {
    const { entity: source, results, eraseSource } = this
    if (!source) return
    // A source may add what it carries, as a wall its opening; without such a method the copy
    // stands alone.
    const whole = results.flatMap((result) => source.trimOffsetResult?.(result) ?? [result])
    void this.submit({ source, results: whole, eraseSource })
    this.results = []
    this.setPreviewEntities('results', [])
    // Taken from results, not from whole, so the next source is the last parallel copy and not
    // something it carries. It is set before stageOfPick is read, which goes to SIDE with an
    // entity and to ENTITY without.
    this.entity = this.isMultiple ? results.at(-1) : undefined
    this.resetStage(this.stageOfPick)
  }
}
