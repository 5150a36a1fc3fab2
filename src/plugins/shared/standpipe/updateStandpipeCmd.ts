/*
 * Edits standpipes that are already drawn, through a panel whose choices of diameter, material,
 * size and layer come from the subclass. The jig reads the current values of an object, and
 * `change` writes the edited ones back within the transaction it is given. The layer goes its own
 * way: it belongs to the object and not to its custom properties, so the panel handles it by name
 * and `change` turns that name into an id.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { shownLayerName } from '#common/layerNames.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from '../objects/editObject.ts'
import { pipelineLayerId, type SettingLayer } from '../settings/settingLayers.ts'
import { directions, radiusLimits, type StandpipeProps } from './standpipe.ts'
import { smallCircle, styleOf } from './style.ts'

class UpdateStandpipeJig extends EditObjectJig {
  /**
   * The name is taken from the object's layer, as `change` keeps it out of the custom properties.
   * It is undefined for an object without a layer.
   */
  protected override valuesOf(standpipe: ObjectEdit['original']): Record<string, unknown> {
    return { ...super.valuesOf(standpipe), layerName: standpipe.layer?.name }
  }
}

/**
 * Spread into the fields of both elevations, so a change here moves the bounds of both.
 */
export const heightLimits = { min: -10_000, max: 10_000, step: 0.1, unit: 'm' } as const

type Options = NonNullable<ParamField['options']>

/** Shows the values of a standpipe beside the drawing. Pipes and labels follow each change. */
export abstract class UpdateStandpipeCmd extends EditObjectCmd {
  protected readonly label: string = 'UpdateStandpipeCmd'
  protected abstract readonly standpipeType: string
  protected abstract readonly diameters: Options
  protected abstract readonly materials: Options
  /** What tells their size beside the diameter. */
  protected readonly sizes: readonly ParamField[] = []
  /** Whether the diameter does. */
  protected readonly hasDiameter?: ParamField['when']
  /** Those that the setting has for standpipes. */
  protected abstract get layers(): readonly SettingLayer[]

  /**
   * The options carry the stored layer name as value and the shown name only as label, because
   * `change` looks the layer up by the stored one.
   */
  protected get kind() {
    const options = this.layers.map(({ layerName: value }) => ({ value, label: shownLayerName(value) }))
    const fields: readonly ParamField<StandpipeProps & { layerName: string }>[] = [
      { field: 'number', message: 'standpipe.number', kind: 'text', default: '' },
      {
        ...{ field: 'diameter', message: 'standpipe.diameter', kind: 'select', default: 100 },
        ...{ options: this.diameters, when: this.hasDiameter },
      },
      ...(this.sizes as ParamField<any>[]),
      { field: 'material', message: 'standpipe.material', kind: 'select', default: '', options: this.materials },
      { field: 'bottomElevation', message: 'standpipe.bottom', kind: 'number', default: 0, ...heightLimits },
      { field: 'topElevation', message: 'standpipe.top', kind: 'number', default: 3, ...heightLimits },
      {
        ...{ field: 'direction', message: 'standpipe.direction', kind: 'select', default: 'unknown' },
        options: directions.map((value) => ({ value, message: `standpipe.${value}` })),
      },
      {
        ...{ field: 'radius', message: 'standpipe.radius', kind: 'number', default: 0.5 },
        ...{ ...radiusLimits, step: 0.5, unit: 'mm' },
      },
      { field: 'radiusOfSmallCircle', message: 'standpipe.style', kind: 'standpipeStyle', default: 0 },
      { field: 'layerName', message: 'word.layer', kind: 'select', default: '', options },
    ]
    return { typeName: this.standpipeType, panelKey: 'update-stand-pipe-panel', fields }
  }

  override initJig(attrs: this['attrs']) {
    return new UpdateStandpipeJig(attrs, this.kind)
  }
  protected override change(
    original: ObjectEdit['original'],
    { layerName, ...changes }: Record<string, unknown>,
    transaction: BatchRequestTransaction,
  ): void {
    // Properties that no field has touched keep their stored values. The style is read from the
    // old small circle before a new one is worked out: with 0.5 stored and the radius changed to
    // 3, the style is 'double' and the small circle becomes 1.5, while -1 and 0 stay as they are.
    const props = { ...(original.customedProps as StandpipeProps), ...changes }
    // A second circle is half as large as the first.
    const radiusOfSmallCircle = smallCircle(styleOf(props.radiusOfSmallCircle), props.radius)
    const layer = this.layers.find((one) => one.layerName === layerName)
    // A name that is not among the setting's layers gives no id, and the object then stays on the
    // layer it has.
    const layerId = (layer && pipelineLayerId(layer, transaction)) ?? original.attrs.layerId
    // The small circle stands after the spread so that the derived value replaces the one in
    // `props`.
    original.replaceAttrs({ ...original.attrs, layerId, customedProps: { ...props, radiusOfSmallCircle } })
  }
}
