/*
 * Edits the layer, line type, loop number and label of a wire in a panel. The jig reads the
 * current values from the wire, and the command receives the changed ones and replaces the wire's
 * attributes in the given transaction. A change to a label field detaches the label from the
 * layer; otherwise a wire that follows its layer takes over the label of a newly chosen one.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { isDbPlaneWiring } from '../../objects/wires/planeWiring.ts'
import { getCustomedPropsBySetWireDimension, type WireDimension, type WireProps } from '../../objects/wires/props.ts'
import { cableFields, layingFields, loopNumberField } from '../../settings/dimensionFields.ts'
import { allWireLayers, wireLayerId } from '../../settings/wireSetting.ts'

interface Values extends WireDimension, Pick<WireProps, 'loopNumber'> {
  wireLayer: string
  lineType: string
}

/**
 * The fields that make up the label. change uses this list to tell label edits from others; it is
 * not the label property of the command, which is a string.
 */
const label = [...cableFields(), ...layingFields]

const kind = {
  ...{ typeName: ElecObjectNameEnum.PLANE_WIRING, panelKey: 'paramPanel' },
  fields: [
    { field: 'wireLayer', message: 'electrical.wires.layer', kind: 'wireLayer', default: '' },
    { field: 'lineType', message: 'noun.lineType', kind: 'line-type', default: 'ByLayer' },
    loopNumberField,
    ...label,
  ] as readonly ParamField[],
}

class UpdatePlaneWiringJig extends EditObjectJig {
  protected override valuesOf(wire: ObjectEdit['original']): Record<string, unknown> {
    // Layer and line type are not among the custom properties and are added here. A wire without a
    // line type shows ByLayer.
    return { ...super.valuesOf(wire), wireLayer: wire.layer?.name, lineType: wire.attrs.lineType ?? 'ByLayer' }
  }
}

/** Shows layer, loop number and label of a wire beside the drawing. */
export default class UpdatePlaneWiringCmd extends EditObjectCmd<Values> {
  protected readonly label = 'UpdatePlaneWiringCmd'
  protected readonly kind = kind

  override initJig(attrs: this['attrs']) {
    return new UpdatePlaneWiringJig(attrs, kind)
  }

  protected override change(
    wire: ObjectEdit['original'],
    { wireLayer, lineType, loopNumber, ...changes }: Partial<Values>,
    transaction: BatchRequestTransaction,
  ): void {
    if (!isDbPlaneWiring(wire)) return
    // Stays undefined when the layer was not changed, and then the wire keeps its layerId.
    const layer = allWireLayers(this.drawing).find(({ name }) => name === wireLayer)
    // Tests for the key, not the value, so clearing a label field counts as an edit too.
    const isOwn = label.some(({ field }) => field in changes)
    const { customedProps: own } = wire
    // A label of its own no longer follows the layer.
    const dimension = isOwn ? { ...own, ...changes } : own.wireFollowLayer ? layer?.dimesion : undefined
    const customedProps = getCustomedPropsBySetWireDimension(own, dimension, !isOwn)
    // The old attributes are spread first, so whatever was not changed survives. An emptied loop
    // number is written, since only undefined means unchanged; an empty line type is skipped.
    wire.replaceAttrs({
      ...wire.attrs,
      ...(layer && { layerId: wireLayerId(layer, transaction) }),
      ...(lineType && { lineType }),
      customedProps: loopNumber === undefined ? customedProps : { ...customedProps, loopNumber },
    })
  }
}
