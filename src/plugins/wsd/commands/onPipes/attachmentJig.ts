/*
 * Lets an attachment be placed freely or at the end of a branch that starts on a pipe. A first
 * click on a fitting pipe stores the branch and restarts the stage without placing anything; the
 * next click goes to the base class, which places it, and the branch is then cleared. While a
 * branch exists it decides the height, angle, prompt, preview layer and pointer position. The held
 * symbol therefore has to be renewed with hold whenever the branch changes.
 */
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, dot, leftNormal, mul, samePoint, sub } from '#geometry/base/vec.ts'
import { directionOf, travelAt } from '#plugins/shared/joints/axis.ts'
import { HeldJig } from '../../../shared/placing/heldJig.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import type { ChosenSymbols } from '../../panels/attachments/attachmentSymbols.ts'
import { PipelineKind } from '../../settings/kinds.ts'
import { equipmentPreviewLayer } from './equipmentLayer.ts'
import { pipeUnder } from './ontoPipe.ts'

/** Where a branch leaves its pipe. */
export interface Branch {
  pipe: DbWaterPipe
  foot: Point
}

interface AttachmentParams extends ChosenSymbols {
  flow: number
  equivalent: number
  scale: number
}

/**
 * A tap or a drain hangs on the pointer. Beside all pipes a click leaves it there; on a pipe it begins a branch, at whose
 * end it will stand. A second click at the same place leaves it on the pipe itself, such as at its end.
 */
export abstract class AttachmentJig<P extends AttachmentParams> extends HeldJig<P> {
  protected abstract readonly typeName: string
  /** Whether branches leave their pipe at a right angle. */
  protected abstract readonly isSquare: boolean
  /** The systems that it belongs to. */
  protected abstract readonly systems: readonly PipelineKind[]
  /** Metres. */
  protected abstract heightOn(branch: Branch | undefined): number
  /**
   * Set by a click on a pipe and undefined otherwise. The command reads it when a result arrives.
   */
  branch?: Branch

  /**
   * Without a branch the preview takes the layer of feedwater, for drains too.
   */
  protected previewLayer(): string | undefined {
    return equipmentPreviewLayer(this.branch?.pipe.getCategory() ?? PipelineKind.feedwater, this.drawing)
  }
  /**
   * Gives nothing as long as the drawing lacks the symbol; fetch reports when it has come.
   */
  protected sample(): Placed | undefined {
    const { symbolId, sysId, flow, equivalent, scale } = this.params
    if (!this.drawing.getSymbol(symbolId)) return undefined
    const elevation = this.heightOn(this.branch)
    const customedProps = { flow, equivalent, scale, elevation, ...(sysId && { associateSystemId: sysId }) }
    return { typeName: this.typeName, symbolId, sx: scale, sy: scale, sz: 1, customedProps }
  }

  override onPrepare(): void {
    this.changeParams({ scale: symbolRatio(this) } as Partial<P>)
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<P>): void {
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
  }
  /**
   * The callback passes an empty change to the base class, so the arrival of the symbol is handled
   * like a change of the panel although no value differs.
   */
  private fetch(): void {
    fetchSymbol(this.drawing, this.params.symbolId, () => super.onParamsChanged({}))
  }

  /**
   * One step is one symbol ratio, which is also the least scale: with a ratio of 100, enlarging
   * 100 gives 200, and reducing 100 leaves it at 100.
   */
  private resize(by: number): void {
    const unit = symbolRatio(this)
    this.changeParams({ scale: Math.max(unit, this.params.scale + by * unit) } as Partial<P>)
  }
  protected override get turningKeywords(): Keyword[] {
    const size = (abbreviation: string, intlId: string, by: number): Keyword => ({
      ...{ intlId, abbreviation, skipEnter: true, handle: () => this.resize(by) },
    })
    const turning = super.turningKeywords.filter(({ abbreviation }) => abbreviation === 'A')
    return [...turning, size('E', 'wsd.jl.enlargement', 1), size('D', 'wsd.jl.downsize', -1)]
  }

  // ----- the branch -----

  override acquirePoint(...args: Parameters<HeldJig<P>['acquirePoint']>) {
    // The preview line and the final click both take their point from here, so squaring it in this
    // place keeps them the same.
    const found = super.acquirePoint(...args)
    const { branch } = this
    if (!found || !branch || !this.isSquare) return found
    return { ...found, point: this.squareTo(branch, found.point) }
  }
  /** On the side of the pointer, as far away as it is. */
  private squareTo({ pipe, foot }: Branch, pointer: Point): Point {
    const normal = leftNormal(travelAt(pipe.axis, foot))
    const side = dot(sub(pointer, foot), normal) < 0 ? -1 : 1
    // For a foot at (0, 0) on a level pipe and the pointer at (300, 400), the branch is 400 long
    // and ends at (0, 400). If the length was typed the full distance counts, so it ends at (0,
    // 500).
    const away = this.values.typed ? distance(pointer, foot) : Math.abs(dot(sub(pointer, foot), normal))
    return add(foot, mul(normal, side * away))
  }
  protected override angleAt(point: Point): number | undefined {
    if (!this.branch) return undefined
    const { pipe, foot } = this.branch
    // Away from the foot it points along the branch. On the foot there is no such direction, and
    // the pipe has to give it.
    if (!samePoint(foot, point)) return toDegree(directionOf(sub(point, foot)))
    // At the end of a pipe it stands as at that of a branch.
    const ends = [pipe.start, pipe.end]
    const at = ends.findIndex((end) => samePoint(end, foot, 1))
    // At the start the direction of travel is reversed so that it points out of the pipe: a pipe
    // from (0, 0) to (1000, 0) gives 180 degrees at its start and 0 at its end. A foot in between
    // gives no angle.
    return at < 0 ? undefined : toDegree(directionOf(mul(travelAt(pipe.axis, ends[at]), at ? 1 : -1)))
  }

  override onStartStage(stage: number): void {
    this.placePrompt = this.branch ? 'wsd.jl.needNumber' : 'wsd.jl.insertPoint'
    super.onStartStage(stage)
    if (this.branch) this.startPos = this.branch.foot
  }
  override onUpdate(stage: number): void {
    super.onUpdate(stage)
    const from = this.branch?.foot
    const to = this.acquirePoint()?.point
    const look = { typeName: ObjectNameEnum.Line, color: DEFAULT_COLOR.previewColor }
    this.setPreviewEntity('branch', from && to && { ...look, x1: from.x, y1: from.y, x2: to.x, y2: to.y })
  }
  override onStopStage(stage: number): void {
    const point = this.acquirePoint()?.point
    // Only searched for while there is no branch, so the end of a branch may lie on another pipe
    // without starting a new one.
    const pipe = !this.branch && point && pipeUnder(point, this, undefined, this.systems)
    if (pipe) {
      // The foot is the nearest point of the axis, not the clicked point, so the branch starts
      // exactly on the pipe.
      this.branch = { pipe, foot: pipe.axis.getNearest(point).snapPos }
      // Its height may be that of the pipe.
      this.hold()
      this.resetStage(0)
      return
    }
    // The base class goes first, while the branch is still there for height, angle and point;
    // clearing it earlier would place the attachment as if it stood free.
    super.onStopStage(stage)
    this.leaveBranch()
  }
  private leaveBranch(): void {
    if (!this.branch) return
    this.branch = undefined
    this.setPreviewEntity('branch')
    this.hold()
    this.resetStage(0)
  }
  /**
   * The first Esc gives up just the branch; without one the base class handles it.
   */
  override onEsc(): void {
    if (this.branch) this.leaveBranch()
    else super.onEsc()
  }
}
