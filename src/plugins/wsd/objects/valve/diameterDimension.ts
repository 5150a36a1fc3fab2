import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/paramFields.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { positionOn } from '#plugins/shared/joints/axis.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { DbBaseWsdValve, type ValveParams } from '#plugins/shared/pipes/valve.ts'
import { CustomTypeEnum } from '../../names.ts'
import { withFields } from '../../../shared/objects/withFields.ts'
import { readable } from '../pipe/label.ts'
import { type DbWaterPipe, isDbWaterPipe } from '../pipe/waterPipe.ts'

export interface DiameterDimensionProps extends ValveParams {
  /** Those of its pipe. */
  prefix: string
  diameter: number
  /** On paper. */
  textHeight: number
  drawingRatio: number
  textStyleId?: string
}

const fields: readonly ParamField<DiameterDimensionProps>[] = [
  { field: 'textHeight', message: 'noun.property.textHeight', kind: 'number', default: 3.5, min: 0.5, max: 100 },
]
/** How far from its pipe a label may stand, in heights of its letters. */
const REACH = 6

/** Tells the size of one pipe, beside which it stands. */
export class DbPipeDiameterDimension extends withFields(DbBaseWsdValve<DiameterDimensionProps>) {
  static override readonly typeName: string = CustomTypeEnum.DbPipeDiameterDimension
  static override readonly refs: readonly RefPath[] = [
    ...lineRefs('pipeId'),
    { path: 'customedProps.textStyleId', type: RefIdType.TextStyle },
  ]
  static override readonly defaultProps: object = { prefix: 'DN', diameter: 0, textHeight: 3.5, drawingRatio: 100 }
  readonly fields = fields

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followDiameters, 'notes')
  }
  override get reach(): number {
    const { textHeight, drawingRatio } = this.customedProps as DiameterDimensionProps
    return REACH * textHeight * drawingRatio
  }
  getRefPipe(): DbWaterPipe | undefined {
    const pipe = linked(this, this.customedProps.pipeId)
    return isDbWaterPipe(pipe) ? pipe : undefined
  }

  override buildTemplateEntitiesAttributes(props: DiameterDimensionProps): TemplateRecord[] {
    const { prefix, diameter, textHeight, drawingRatio, textStyleId } = props
    const text = {
      typeName: ObjectNameEnum.MultiText,
      delta: deltaOf(`${prefix}${diameter}`),
      position: { x: 0, y: 0 },
    }
    const look = { fontSize: textHeight * drawingRatio, alignment: 'middle', verticalMode: 2 }
    return [{ ...text, ...look, ...(textStyleId && { textStyleId }) }]
  }
  override drawingRatioChange(drawingRatio: number): void {
    if (drawingRatio > 0) this.updateCustomedProps((props) => void Object.assign(props, { drawingRatio }))
  }

  /** Writing stays readable, also in a mirror, and has the size that its values tell. */
  protected override writePlacement(place: Partial<Placement>, _: () => MatrixRecord, skipChangedKeys?: boolean) {
    const { sx, rotate, customedProps, ...attrs } = { ...this.attrs, ...place }
    const textHeight = customedProps.textHeight * Math.abs(sx)
    const upright = { sx: 1, sy: 1, rotate: readable(sx < 0 ? rotate + 180 : rotate) }
    this.replaceAttrs({ ...attrs, ...upright, customedProps: { ...customedProps, textHeight } }, skipChangedKeys)
  }
  /** As long as it stays beside its pipe. */
  override moveGripPointsAt(index: number, newPos: Point): void {
    const axis = this.getRefPipe()?.axis
    const at = axis ? positionOn(axis, newPos) : -1
    if (at >= 0 && at <= 1) super.moveGripPointsAt(index, newPos)
  }
}

/** Labels tell what their pipes say. */
function followDiameters(changes: PendingChanges): void {
  const { createItems, updateItems } = changes
  const changed = [...createItems.values(), ...updateItems.values()]
  const beside = changed.filter(isDbWaterPipe).flatMap((pipe) => (pipe.isDestroyed() ? [] : pipe.getDevices()))
  for (const label of new Set([...changed, ...beside])) {
    if (!(label instanceof DbPipeDiameterDimension) || label.isDestroyed()) continue
    const its = label.getRefPipe()?.customedProps
    const own = label.customedProps as DiameterDimensionProps
    if (!its || (its.diameter === own.diameter && (its.prefix || 'DN') === own.prefix)) continue
    const next = { diameter: its.diameter, prefix: its.prefix || 'DN' }
    label.updateCustomedProps((props) => void Object.assign(props, next))
    changes.updateEntity(label)
  }
}
