/*
 * Gathers the input for the ways to zoom that need some. While it runs, a stage reads the pointer,
 * typed text or the selection; canMoveToNextStage decides whether the answer will do, and the
 * result goes into the data of the owning jig, which ends with it. Only realtime zooming moves the
 * view during the stage; the other stages describe what is to be seen and leave the zooming to
 * applyZoom. Proportions and heights come from frameOf, so they also hold in a viewport on a
 * sheet.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { scaleOf } from '#editor/view/camera.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { rectOnScreen } from '#commands/selection/selectionArea.ts'
import type { Keyword, StepSource } from '../framework/input/vocabulary.ts'
import { BaseChildStage } from '../framework/stages/loopStage.ts'
import { type MovableView, viewState } from './viewState.ts'
import { frameOf, heightSeen, type ZoomResult } from './zoom.ts'
import type { ZoomJig } from './zoomJig.ts'

const frame = { typeName: ObjectNameEnum.Rect, lineType: 'DASHED', color: '7', lineWeight: 0 }

/** One way to zoom. It leaves its result with the jig. */
abstract class ZoomStage extends BaseChildStage<ZoomJig> {
  protected get movable(): MovableView {
    return this.view as MovableView
  }
  protected ask(id: string, keywords: readonly Keyword[] = [], proposed?: number): void {
    this.setMessage(this.ownerJig.text(id), keywords, proposed)
  }
  /** Where the pointer is, or what was typed: views don't snap. */
  protected point(from?: Point): Point | undefined {
    return this.ownerJig.acquirePoint(from, { isUseSnap: false })?.point
  }
  protected showFrame(rect?: Rect): void {
    this.ownerJig.setPreviewEntity('frame', rect && { ...frame, ...rect })
  }
  protected set result(result: ZoomResult) {
    this.ownerJig.data = result
  }
}

/** What lies between two corners. */
export class ZoomWindowChildStage extends ZoomStage {
  private first?: Point
  private rect?: Rect

  override onPrepare(): void {
    this.maxStage = 2
  }
  override onStartStage(stage: number): void {
    const { ownerJig: jig } = this
    jig.setCursor('zoomWindow')
    jig.setUserInputControls({
      DrawAcquireInputLine: false,
      ReserveMessageOnly: stage > 0,
      OppositeCorner: stage > 0,
    })
    if (stage) this.setMessage(jig.text('cmd.specify.A', { A: 'cmd.zoom.diagonalPoint' }))
    else this.setMessage(jig.text('cmd.specify.Aor', { A: 'cmd.zoom.firstCorner' }), jig.ways)
  }
  override onUpdate(stage: number): void {
    const point = this.point(stage ? this.first : undefined)
    if (!point) return
    if (!stage) this.first = point
    else if (this.first) {
      this.rect = rectOnScreen(this.first, point, this.view.getTransformInActiveViewport())
      this.showFrame(this.rect)
    }
  }
  override canMoveToNextStage(stage: number): boolean {
    const { rect } = this
    // A frame without width or height is refused, because applyZoom divides by both to find the
    // factor.
    return stage ? rect !== undefined && rect.width > 0 && rect.height > 0 : this.first !== undefined
  }
  override onStopStage(stage: number): void {
    if (stage) this.result = { type: 'W', data: this.rect as Rect }
  }
}

/** A frame in the proportions of what is seen, set down first and then opened. */
export class ZoomDynamicChildStage extends ZoomStage {
  private center?: Point
  private rect?: Rect

  override onPrepare(): void {
    this.maxStage = 2
  }
  override onStartStage(stage: number): void {
    this.ownerJig.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.ask(stage ? 'cmd.zoom.frameSize' : 'cmd.zoom.frameCenter')
  }
  override onUpdate(stage: number): void {
    const point = this.point()
    if (!point) return
    if (!stage) this.center = point
    // The point stands in for a centre that was never set, so a frame can be drawn in either
    // stage.
    const { center = point } = this
    const matrix = this.view.getTransformInActiveViewport()
    const { width, height } = frameOf(this.movable)
    const scale = scaleOf(matrix)
    // Across what is seen, as a share of its size: a quarter until the pointer says more.
    const { width: x, height: y } = rectOnScreen(center, point, matrix)
    // The larger share wins, so the frame reaches the pointer in one direction and encloses it in
    // the other. On an upright canvas of 800 by 600 pixels at scale 2, a pointer 100 units to the
    // right and 30 up gives 200/800 = 0.25 and 60/600 = 0.1, so 0.25 is taken.
    const share = stage && !samePoint(center, point) ? Math.max((x * scale) / width, (y * scale) / height) : 0.25
    // The share counts from the centre to the edge: 0.25 of 800 by 600 pixels at scale 2 makes
    // halves of 100 and 75 units, a frame half as wide and high as what is seen.
    const half = { x: (width * share) / scale, y: (height * share) / scale }
    // The direction in the drawing that points right on the screen; the frame is turned by it to
    // look upright in a twisted view.
    const angle = Math.atan2(matrix.c, matrix.a)
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
    // From the centre half a width back and half a height up, both along the turned axes. Without
    // a turn, halves of 100 and 75 around (0, 0) give (-100, 75).
    const corner = { x: center.x - half.x * cos - half.y * sin, y: center.y - half.x * sin + half.y * cos }
    // An angle of zero is left out of the rectangle altogether.
    this.rect = { ...corner, width: 2 * half.x, height: 2 * half.y, ...(angle && { angle }) }
    this.showFrame(this.rect)
  }
  override canMoveToNextStage(): boolean {
    return this.rect !== undefined
  }
  override onStopStage(stage: number): void {
    if (stage) this.result = { type: 'D', data: this.rect as Rect }
  }
}

/** Reads "3", or "2x" for twice as large as now; nothing when it is neither. */
function readSize(text: string): { value: number; isFactor: boolean } | undefined {
  // A sign in front or a bare dot at the end doesn't match; ".5", "1e3" and "2 X" do.
  const [, digits, times] = /^(\d*\.?\d+(?:e[+-]?\d+)?)\s*(x?)$/i.exec(text.trim()) ?? []
  const value = Number(digits)
  // Text that didn't match has become NaN and fails here, as do zero and a number too large to be
  // finite.
  return value > 0 && Number.isFinite(value) ? { value, isFactor: times !== '' } : undefined
}

/**
 * Common to the stages that are answered with a typed size. The text is parsed when the stage is
 * about to be left, and the parsed size is kept for onStopStage.
 */
abstract class ZoomSizeStage extends ZoomStage {
  protected size?: { value: number; isFactor: boolean }

  protected startTyping(): void {
    this.ownerJig.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false })
  }
  protected readSize(): boolean {
    const { ownerJig: jig } = this
    this.size = readSize(jig.values.typed?.text ?? '')
    // The stage stays open after this hint, since a false answer keeps it from moving on.
    if (!this.size) jig.setHint(jig.text('noun.inputErr'))
    return this.size !== undefined
  }
}

/** A point in the middle, and how much is to be seen around it. */
export class ZoomCenterChildStage extends ZoomSizeStage {
  private center?: Point

  override onPrepare(): void {
    this.maxStage = 2
  }
  private get height(): number {
    return heightSeen(this.movable)
  }
  override onStartStage(stage: number): void {
    this.startTyping()
    if (stage) this.ask('cmd.zoom.height', [], this.height)
    else this.ask('cmd.zoom.center')
  }
  override onUpdate(stage: number): void {
    if (stage) this.acquireString(false, true)
    else this.center = this.point() ?? this.center
  }
  override canMoveToNextStage(stage: number): boolean {
    return stage ? this.readSize() : this.center !== undefined
  }
  override onStopStage(stage: number): void {
    const { center, size } = this
    if (!stage || !center || !size) return
    // A factor becomes a height, as applyZoom expects one: with 300 units seen, "2x" gives 150,
    // which shows everything twice as large, while a plain 600 shows it at half the size.
    this.result = { type: 'C', data: { center, height: size.isFactor ? this.height / size.value : size.value } }
  }
}

/** So many times larger. */
export class ZoomScaleChildStage extends ZoomSizeStage {
  override onStartStage(): void {
    this.startTyping()
    this.ask('cmd.zoom.scale')
  }
  override onUpdate(): void {
    this.acquireString(false, true)
  }
  override canMoveToNextStage(): boolean {
    return this.readSize()
  }
  override onStopStage(): void {
    // The x makes no difference here: "2" and "2x" both double what is shown now.
    if (this.size) this.result = { type: 'S', data: this.size.value }
  }
}

/** What is selected. */
export class ZoomObjChildStage extends ZoomStage {
  override onStartStage(): void {
    const { drawing, ownerJig: jig } = this
    // Objects selected beforehand answer the question, so the jig ends without asking.
    if (this.take(drawing.selectSet.data)) {
      jig.end(jig.data)
      return
    }
    jig.setCursor('rect')
    jig.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.ask('cmd.change.select')
    void this.acquireSelectionSet(drawing.selectSet.data, undefined, { cancelWithoutSelection: true })
  }
  private take(entities: readonly DbEntity[]): boolean {
    // Without objects no result is written, so an empty selection can't replace one.
    if (entities.length) this.result = { type: 'O', data: entities.map(({ selId }) => selId) }
    return entities.length > 0
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  override onStopStage(): void {
    this.take(this.drawing.selectSet.data)
  }
}

/** Pixels that the pointer moves for a view twice as large. */
const DOUBLING = 150

/** Larger and smaller while the button is held. */
export class ZoomRealtimeChildStage extends ZoomStage {
  private last?: number

  override onStartStage(): void {
    this.ownerJig.setCursor('realTimeZoomNormal')
    this.ownerJig.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.ask('cmd.zoom.realtime')
  }
  override onUpdate(): void {
    const { cachedMouseEvent: event } = this.view
    // Only the left button counts, the lowest bit of buttons.
    const at = event && (event.buttons ?? 0) & 1 ? event.clientY : undefined
    const { last } = this
    // Forgotten as soon as the button is up, so the next drag starts afresh instead of jumping by
    // the distance moved in between.
    this.last = at
    if (at === undefined || last === undefined || at === last) return
    this.ownerJig.setCursor(at < last ? 'realTimeZoomIn' : 'realTimeZoomOut')
    // Moving up enlarges: from 400 to 250 is 150 pixels and gives 2 ** 1 = 2, and the same way
    // down gives a half. Because the distance is an exponent, many small moves multiply to the
    // same factor as one long move.
    this.movable.applyTransformations(2 ** ((last - at) / DOUBLING), frameOf(this.movable).middle)
    // Taken after the move, so the jig holds the view as it now stands, whichever way the stage
    // ends.
    this.result = { type: 'R', data: viewState(this.movable) }
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
}
