import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { negate } from '#geometry/base/vec.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { LayerCategory, UnitKinds, type UnitKind, type UnitShape, UnitShapeEnum } from '../../names.ts'
import { ductLayerIds } from '../../objects/ducts/look.ts'
import { isDbAirDuctElbow } from '../../objects/fittings/elbow.ts'
import { isDbAirDuctFourWay } from '../../objects/fittings/fourWay.ts'
import { CategoryEnum } from '../../objects/fittings/geoFourWay.ts'
import { getZigZagLength, layZigZag, middlesOf } from '../../objects/fittings/geoZigZag.ts'
import { isDbAirDuctTee } from '../../objects/fittings/tee.ts'
import { type DbZigZagBend, isDbZigZagBend, type ZigZagBendParams } from '../../objects/fittings/zigZagBend.ts'
import { type FittingParams, offsetFields, radiusField, styleField, systemField } from './fittingFields.ts'

interface Values extends Pick<FittingParams, 'currSystemTypes' | 'curvRadius' | 'calcWay' | 'elbowAngle' | 'length'> {
  style: string
  reverse: boolean
}

const kindOf = (entity: unknown): UnitKind =>
  isDbZigZagBend(entity)
    ? UnitKinds.zElbow
    : isDbAirDuctElbow(entity)
      ? UnitKinds.elbow
      : isDbAirDuctTee(entity)
        ? UnitKinds.airDuctTee
        : isDbAirDuctFourWay(entity)
          ? UnitKinds.airDuctFour
          : UnitKinds.reducer

const reverseField: ParamField<Values> = {
  ...{ field: 'reverse', message: 'hvac.fitting.reverse', kind: 'switch', default: false },
}

function fieldsOf(entity: ObjectEdit['original'] | undefined): ParamField<any>[] {
  const kind = kindOf(entity)
  if (!entity || kind === UnitKinds.reducer) return [systemField]
  if (kind === UnitKinds.zElbow) return [systemField, ...offsetFields]
  const { type, currShape } = entity.customedProps as { type: UnitShape; currShape?: UnitShape }
  const shape = (currShape ?? type) === UnitShapeEnum.circle ? UnitShapeEnum.circle : UnitShapeEnum.rect
  const style = { ...styleField(kind, shape), field: 'style', when: undefined }
  if (kind === UnitKinds.airDuctTee) return [systemField, style]
  const isBent = (values: Values) => kind === UnitKinds.elbow || values.style === CategoryEnum.radiusFour
  const radius = { ...radiusField, when: isBent }
  return kind === UnitKinds.elbow ? [systemField, style, radius] : [systemField, style, radius, reverseField]
}

const isZigZag = (props: object): props is ZigZagBendParams => 'partnerIds' in props

/** Anew from its first end to the line on which it ends. */
function bendAnew(bend: DbZigZagBend, { elbowAngle: angle, length }: Partial<Values>): void {
  const { style, diameter: width } = bend.customedProps
  const [first, , , last] = middlesOf(bend.customedProps)
  const way = negate(bend.joint.mouths[0].way)
  const stub = stubIn(bend.parentId, bend.drawing)
  const shape = layZigZag(first, way, last, { style, width, stub, ...(length ? { length } : { angle }) })
  if (!shape) tell('hvac.zigZag.tooNarrow', {}, 'warning')
  else bend.updateCustomedProps((props) => void Object.assign(props, shape, { centers: shape.centers ?? [] }))
}

class UpdateFittingJig extends EditObjectJig {
  protected override valuesOf({ customedProps }: ObjectEdit['original']): Record<string, unknown> {
    const props = customedProps as Record<string, unknown>
    if (isZigZag(customedProps))
      return {
        ...{ currSystemTypes: props.systemType, calcWay: 'angle' },
        ...{ elbowAngle: Math.round(customedProps.angle * 100) / 100 },
        length: Math.round(getZigZagLength(customedProps)),
      }
    const { systemType: currSystemTypes, style, curvatureRadius, curvRadius = curvatureRadius ?? 1 } = props
    return { currSystemTypes, style, curvRadius, reverse: false }
  }
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    return { ...super.fillOptionsByEntity(entity), title: `kind.${entity.typeName}` }
  }
}

/** Changes a fitting that is there. Its ducts come to its new mouths. */
export default class UpdateFittingCmd extends EditObjectCmd<Values> {
  private readonly edited = (this.attrs.entity ?? this.drawing.getObject(this.attrs.entityId)) as
    | ObjectEdit['original']
    | undefined
  protected readonly label = {
    [UnitKinds.elbow]: 'UpdateAirDuctElbowCmd',
    [UnitKinds.airDuctTee]: 'UpdateThreeWayCmd',
    [UnitKinds.airDuctFour]: 'UpdateFourWayCmd',
    [UnitKinds.reducer]: 'pdateReducer',
    [UnitKinds.zElbow]: 'ZigZagBendCmd',
  }[kindOf(this.edited)]
  protected readonly kind = {
    typeName: this.edited?.typeName ?? '',
    panelKey: 'paramPanel',
    fields: fieldsOf(this.edited),
  }

  override initJig(attrs: this['attrs']) {
    return new UpdateFittingJig(attrs, this.kind)
  }

  protected override change(
    original: ObjectEdit['original'],
    changes: Partial<Values>,
    transaction: BatchRequestTransaction,
  ): void {
    const { currSystemTypes, style, curvRadius, reverse } = changes
    if (currSystemTypes) {
      const { layerId, ...lines } = ductLayerIds(currSystemTypes, LayerCategory.airDuct, transaction)
      const { midLineLayerId: midLayerId, endLineLayerId: endLayerId } = lines
      const own = isDbZigZagBend(original) ? { midLayerId, endLayerId } : lines
      super.change(original, { systemType: currSystemTypes, ...own } as object, transaction)
      original.replaceAttrs({ ...original.attrs, layerId })
    }
    if (isDbZigZagBend(original) && (changes.elbowAngle || changes.length)) bendAnew(original, changes)
    if (isDbAirDuctElbow(original) && curvRadius) original.updateUnitAttrs({ curvRadius })
    if (isDbAirDuctFourWay(original) && curvRadius) super.change(original, { curvRadius }, transaction)
    if (isDbAirDuctFourWay(original) && reverse) original.reversal()
    if (style) super.change(original, { style }, transaction)
    if (isDbAirDuctTee(original) || isDbAirDuctFourWay(original)) original.setAnew()
  }
}
