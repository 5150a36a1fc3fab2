import type { ParamField } from '#common/program/paramFields.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { boxesMeet, expandBbox } from '#geometry/base/bboxMath.ts'
import { positionOn } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { DbLineLabel, type LineLabelParams } from '#plugins/shared/labels/lineLabel.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { withFields } from '../../../shared/objects/withFields.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../pipe/waterPipe.ts'

export interface PipeLabelProps extends LineLabelParams {
  pipeId?: string
}

const fields: readonly ParamField<PipeLabelProps>[] = [
  { field: 'textHeight', message: 'noun.property.textHeight', kind: 'number', default: 3.5, min: 0.5, max: 100 },
]
/** How far from its pipe a label may stand, in heights of its letters. */
const REACH = 6
/** Closer ones look like one text that says everything twice, in heights of their letters. */
const TOGETHER = 2

/** Tells something of one pipe, beside which it stands, or to which a line leads from its text. */
export abstract class DbPipeLabel<P extends PipeLabelProps = PipeLabelProps> extends withFields(
  DbLineLabel<PipeLabelProps>,
) {
  static override readonly lineField = 'pipeId'
  static override readonly refs: readonly RefPath[] = [
    ...lineRefs('pipeId'),
    { path: 'customedProps.textStyleId', type: RefIdType.TextStyle },
  ]
  static override readonly defaultProps: object = { textHeight: 3.5, drawingRatio: 100 }
  readonly fields: readonly ParamField<any>[] = fields

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(leaveOne, 'notes')
  }
  protected abstract textOf(props: P): string
  /** Whether the pipe tells the same in its own text, and where. */
  protected ownTextOf(_pipe: DbWaterPipe): Bbox | undefined {
    return undefined
  }
  /** Beside one that says the same of its pipe. */
  get isRepeated(): boolean {
    const pipe = this.getRefPipe()
    if (!pipe) return false
    const others = (pipe.getDevices() as unknown[]).filter((one) => one instanceof DbPipeLabel && one !== this)
    const twins = (others as DbPipeLabel[]).filter(({ typeName }) => typeName === this.typeName)
    const box = expandBbox(this.bbox(), TOGETHER * this.fontSize)
    return [...twins.map((one) => one.bbox()), this.ownTextOf(pipe)].some((other) => other && boxesMeet(box, other))
  }

  override get reach(): number {
    return REACH * this.fontSize
  }
  getRefPipe(): DbWaterPipe | undefined {
    const { line } = this
    return isDbWaterPipe(line) ? line : undefined
  }
  /** Where the text stands that a line leads to; nothing when it stands at the place of the label. */
  get leadSecondPoint(): Point | undefined {
    const { offset } = this.customedProps
    return offset && this.toDrawing(offset)
  }

  /** The line from its text goes on leading to its pipe, wherever the two were put. */
  override setLines(lines: readonly ConnectionLine[]): void {
    super.setLines(lines)
    const text = this.leadSecondPoint
    const foot = lines[0]?.axis.getNearest(this.position).snapPos
    if (!text || !foot || samePoint(foot, this.position, JOINT)) return
    this.replaceAttrs({ ...this.attrs, position: foot })
    const customedProps = { ...this.customedProps, offset: this.toOwnFrame(text) }
    this.replaceAttrs({ ...this.attrs, customedProps })
  }

  override buildTemplateEntitiesAttributes(props: P): TemplateRecord[] {
    const { offset } = props
    const text = this.textRecord(this.textOf(props), offset ?? { x: 0, y: 0 })
    if (!offset) return [text]
    // Up to the line of the letters, not through them.
    const x2 = offset.x
    const y2 = offset.y - Math.sign(offset.y) * 0.7 * this.fontSize
    return [{ typeName: ObjectNameEnum.Line, x1: 0, y1: 0, x2, y2 }, text]
  }
  /** As long as it stays beside its pipe. */
  override moveGripPointsAt(index: number, newPos: Point): void {
    const axis = this.getRefPipe()?.axis
    const at = axis ? positionOn(axis, newPos) : -1
    if (at >= 0 && at <= 1) super.moveGripPointsAt(index, newPos)
  }
}

/** Two pipes that have become one may bring a label each. */
function leaveOne(changes: PendingChanges): void {
  const gone = new Set([...changes.destroyItems.values()].filter(isDbWaterPipe).map(({ selId }) => selId))
  if (!gone.size) return
  for (const label of changes.updateItems.values()) {
    if (!(label instanceof DbPipeLabel) || label.isDestroyed()) continue
    if (!gone.has(label.originAttrs?.customedProps.pipeId) || !label.isRepeated) continue
    const pipe = label.getRefPipe()
    changes.destroyEntity(label)
    if (!pipe) continue
    pipe.setDevices(pipe.getDevices())
    changes.updateEntity(pipe)
  }
}
