/*
 * Lets the user draw a cloud, as a rectangle or along a free path, and places it in the drawing or
 * leaves it to whoever asked for it. The jig keeps the clicked or traced points in a track, and
 * each update makes the polyline items anew from that track. The first completed stage stores the
 * starting point, the second ends the jig with the items. Changing the mode starts over, while
 * other parameters only redraw the preview.
 */
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import { cloudItems } from '#commands/review/cloudLineUtil.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, distance, rotateVector, sub } from '#geometry/base/vec.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchCmd, type Placed } from '../shared/archCmd.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

/**
 * The values also end message keys such as arch.cloudLine.RectDraw, so a new or renamed one needs
 * its message in the feature.
 */
export const DrawMode = { RectDraw: 'RectDraw', FreeDraw: 'FreeDraw' } as const
export const DrawType = { Common: 'Common', Wide: 'Wide' } as const

interface CloudParams {
  mode: keyof typeof DrawMode
  type: keyof typeof DrawType
  /** On paper, like all sizes. */
  startWidth: number
  endWidth: number
  arcLength: number
}
export interface DrawnCloud {
  cloudLine: Placed
  /** The same, as whoever asked for the cloud takes it. */
  attrs: { dataArray: PolylineItem[]; closed: true }
}

const isWide = ({ type }: CloudParams) => type !== DrawType.Common
/**
 * Widths are offered for the wide type only. For arcLength the last spread replaces the min of 0
 * by 1, so the order of the spreads matters.
 */
const sizeField = (field: keyof CloudParams, message: string, value: number): ParamField<CloudParams> => ({
  ...{ field, message, kind: 'number', default: value, min: 0, max: 100, step: 0.5, unit: 'mm' },
  ...(field !== 'arcLength' ? { when: isWide } : { min: 1 }),
})

/** Corners of a rectangle that lies as the user sees the drawing. */
function corners(from: Point, to: Point, angle: number): Point[] {
  // Turning the diagonal back by the angle gives width and height along the user's axes. With a
  // quarter turn, from (0, 0) to (10, 20) gives the corners (0, 0), (0, 20), (10, 20) and (10, 0).
  // Either side may be negative, so dragging works in any direction.
  const { x, y } = rotateVector(sub(to, from), -angle)
  return [
    [0, 0],
    [x, 0],
    [x, y],
    [0, y],
  ].map(([dx, dy]) => add(from, rotateVector({ x: dx, y: dy }, angle)))
}

class DrawCloudLineJig extends ParamsJig<CloudParams, DrawnCloud> {
  readonly fields: readonly ParamField<CloudParams>[] = [
    {
      ...{ field: 'mode', message: 'arch.cloudLine.mode', kind: 'select', default: DrawMode.RectDraw },
      options: Object.values(DrawMode).map((value) => ({ value, message: `arch.cloudLine.${value}` })),
    },
    sizeField('arcLength', 'arch.cloudLine.arcLength', 8),
    {
      ...{ field: 'type', message: 'arch.cloudLine.type', kind: 'select', default: DrawType.Common },
      options: Object.values(DrawType).map((value) => ({ value, message: `arch.cloudLine.${value}` })),
    },
    sizeField('startWidth', 'arch.cloudLine.startWidth', 0),
    sizeField('endWidth', 'arch.cloudLine.endWidth', 1),
  ]
  /** From the first click on; with a rectangle only that one. */
  private track: Point[] = []
  /**
   * Empty until there is a cloud to show; canMoveToNextStage and onEnterEmpty take that as nothing
   * to finish.
   */
  private items: PolylineItem[] = []

  /**
   * The arc length on paper, brought to the size of the drawing.
   */
  private get chord(): number {
    return this.params.arcLength * symbolRatio(this)
  }

  override onStartStage(): void {
    const { mode } = this.params
    // The track, not a stage number, tells which step this is, so it has to be set or cleared
    // before resetStage.
    const isBegun = this.track.length > 0
    const OppositeCorner = isBegun && mode === DrawMode.RectDraw
    this.startPos = OppositeCorner ? this.track[0] : undefined
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: !isBegun, OppositeCorner })
    const [first, next] =
      mode === DrawMode.RectDraw ? ['firstCornerPoint', 'anotherCornerPoint'] : ['startPoint', 'alongCloudLine']
    this.setMessage(this.text(`arch.cloudLine.${isBegun ? next : first}`))
  }

  override onUpdate(): void {
    const point = this.acquirePoint()?.point
    if (!point || !this.track.length) return
    // With arcs of 8 and a symbol ratio of 100 the chord is 800, and a free path takes a new point
    // once the pointer is more than 200 from the last.
    const isFree = this.params.mode === DrawMode.FreeDraw
    // Closer points say no more about the way than its arcs can show.
    if (isFree && distance(point, this.track[this.track.length - 1]) > this.chord / 4) this.track.push(point)
    const { currentAngle } = this.view.coordinate
    const track = isFree ? this.track : corners(this.track[0], point, currentAngle)
    const { type, startWidth, endWidth } = this.params
    // The thin type gets widths of 0, whatever the two hidden fields still hold.
    const scale = type === DrawType.Common ? 0 : symbolRatio(this)
    const widths = { startWidth: startWidth * scale, endWidth: endWidth * scale }
    this.items = cloudItems(track, this.chord).map((item) => ({ ...item, ...widths }))
    this.setPreviewEntity('cloud', this.items.length ? this.cloud : undefined)
  }
  private get cloud(): Placed {
    return {
      ...{ typeName: ObjectNameEnum.PolylinePlus, dataArray: this.items, closed: true },
      ...{ color: DEFAULT_COLOR.byLayer, lineType: 'ByLayer' },
    }
  }

  /**
   * Anything but a click needs typed values. The first point is then accepted as it is; the second
   * only if the cloud has items, otherwise the user gets a hint and the stage goes on.
   */
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    if (!this.acquirePoint()?.point || (source !== 'click' && !this.values.typed)) return false
    const isDone = !this.track.length || this.items.length > 0
    if (!isDone) this.setHint(this.text('arch.cloudLine.tooSmall'))
    return isDone
  }
  override onStopStage(): void {
    if (this.track.length) this.finish()
    else {
      // The cast checks nothing: it relies on canMoveToNextStage having turned away a step without
      // a point.
      this.track = [this.acquirePoint()?.point as Point]
      this.resetStage(1)
    }
  }
  private finish(): void {
    const { cloud, items: dataArray } = this
    // Both forms hold the same array of items, not copies.
    this.end({ cloudLine: cloud, attrs: { dataArray, closed: true } })
  }
  /** A way that was drawn freely may end with Enter as well. */
  override onEnterEmpty(source?: StepSource): void {
    // The mode is not asked, so a rectangle that has a preview ends with Enter too.
    if (this.track.length && this.items.length) this.finish()
    else super.onEnterEmpty(source)
  }

  protected override onParamsChanged(changes: Partial<CloudParams>): void {
    if (!this.isRunning) return
    // A change may name the mode without altering it; only a real switch may throw the track away.
    const isOther = 'mode' in changes && this.shownMode !== this.params.mode
    this.shownMode = this.params.mode
    if (!isOther) {
      this.update()
      return
    }
    this.track = []
    this.items = []
    this.setPreviewEntity('cloud')
    this.resetStage(0)
  }
  /**
   * The mode that the present track belongs to.
   */
  private shownMode = this.params.mode
}

/** Draws a cloud round what was changed. */
export default class DrawCloudLineCmd extends ArchCmd<DrawnCloud> {
  protected readonly label = 'DrawCloudLineCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.CLOUD_LINE

  /** Who may only read leaves a comment with the cloud. */
  override execute(): void | Promise<unknown> {
    // A drawing in read mode goes to the annotation command instead, unless an outside taker is
    // waiting for the cloud.
    if (this.drawing.mode !== DrawingMode.read || this.findExternalUI()?.onEnd) return super.execute()
    this.restartCmd('PadAnnotationsCmd', { subType: 'drawCloudLine' })
    this.endWithoutJig()
    return undefined
  }
  override initJig(attrs: this['attrs']) {
    return new DrawCloudLineJig(attrs)
  }
  /** Whoever asked for the cloud takes it, and then it is no part of the drawing. */
  override onEnd(drawn?: DrawnCloud): Promise<unknown> | undefined {
    // Nothing is placed after a cancelled jig either, as drawn is then undefined.
    return drawn && !this.externalUI?.onEnd ? this.place([drawn.cloudLine]) : undefined
  }
}
