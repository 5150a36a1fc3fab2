import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { rotateVector, samePoint } from '#geometry/base/vec.ts'
import { type ConnectionLine, isConnectionLine, linked } from '../lines/contacts.ts'
import { DbBaseDevice } from '../lines/device.ts'
import { keepWithin, wayWithin } from '../lines/labelled.ts'

export interface LineLabelParams {
  /** On paper. */
  textHeight: number
  /** How much larger it is drawn. */
  drawingRatio: number
  textStyleId?: string
  /** Of the system in which it was written, and is read; degrees. */
  layout?: number
  /** From its place on the line to the middle of its text, in its own frame. */
  offset?: Point
}

/** Texts are read from the left, upright ones from below. */
export function readable(degrees: number, layout = 0): number {
  const turned = ((((degrees - layout + 90) % 180) + 180) % 180) - 90
  return layout + (turned <= -90 + 1e-6 ? turned + 180 : turned)
}

/**
 * The base of what tells something of one line: it goes with the line, stays readable, and is written anew when the line
 * changes. A class names its line with `lineField` and `refs`, as every device does.
 */
export abstract class DbLineLabel<P extends LineLabelParams = LineLabelParams> extends DbBaseDevice<P> {
  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followLabels, 'notes')
  }
  /** What it says of its line as it is now; nothing when that isn't its line. */
  abstract tellOf(line: ConnectionLine): Partial<P> | undefined

  get line(): ConnectionLine | undefined {
    const line = linked(this, this.lineIds[0])
    return isConnectionLine(line) ? line : undefined
  }
  override isLikePillar(): boolean {
    return false
  }
  override get isLabel(): boolean {
    return true
  }

  /** Of its letters in the drawing. */
  protected get fontSize(): number {
    const { textHeight, drawingRatio } = this.customedProps
    return textHeight * drawingRatio
  }
  /** Its text, the middle of which stands at a point of its own frame. */
  protected textRecord(text: string, position: Point): TemplateRecord {
    const { textStyleId } = this.customedProps
    const look = { fontSize: this.fontSize, alignment: 'middle', verticalMode: 2 }
    return {
      typeName: ObjectNameEnum.MultiText,
      delta: deltaOf(text),
      position,
      ...look,
      ...(textStyleId && { textStyleId }),
    }
  }
  override drawingRatioChange(drawingRatio: number): void {
    if (drawingRatio > 0) this.updateCustomedProps((props) => void Object.assign(props, { drawingRatio }))
  }

  /** Writing stays readable, also in a mirror, and where it is seen; its size is told by its values. */
  protected override writePlacement(place: Partial<Placement>, _: () => MatrixRecord, skipChangedKeys?: boolean): void {
    const { sx, sy, rotate, customedProps, ...attrs } = { ...this.attrs, ...place }
    const upright = readable(sx < 0 ? rotate + 180 : rotate, customedProps.layout)
    const { offset } = customedProps
    const seen = offset && rotateVector({ x: offset.x * sx, y: offset.y * sy }, toRadian(rotate - upright))
    const props = {
      ...customedProps,
      textHeight: customedProps.textHeight * Math.abs(sx),
      ...(seen && { offset: seen }),
    }
    this.replaceAttrs({ ...attrs, sx: 1, sy: 1, rotate: upright, customedProps: props }, skipChangedKeys)
  }
}

/** Has a label say what is so now. */
export function writeAnew(label: DbLineLabel, changes: PendingChanges): void {
  const { line, customedProps } = label
  if (!line || label.isDestroyed()) return
  const told = label.tellOf(line)
  const isNew = ([key, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(customedProps[key as keyof LineLabelParams])
  if (!told || !Object.entries(told).some(isNew)) return
  const { position } = label
  const wasWithin = !wayWithin(position, label.polygonBorder(), line)
  label.replaceAttrs({ ...label.attrs, customedProps: { ...customedProps, ...told } })
  // A longer text may reach beyond the end, and what it tells depend on its place.
  if (wasWithin) keepWithin(label, line)
  if (!samePoint(label.position, position))
    label.replaceAttrs({ ...label.attrs, customedProps: { ...label.customedProps, ...label.tellOf(line) } })
  changes.updateEntity(label)
}

/** Before every commit, when lines and labels have found each other. */
function followLabels(changes: PendingChanges): void {
  const { createItems, updateItems } = changes
  const changed = [...createItems.values(), ...updateItems.values()]
  const beside = changed.flatMap((line) => (isConnectionLine(line) && !line.isDestroyed() ? line.getDevices() : []))
  for (const label of new Set<unknown>([...changed, ...beside]))
    if (label instanceof DbLineLabel) writeAnew(label, changes)
}
