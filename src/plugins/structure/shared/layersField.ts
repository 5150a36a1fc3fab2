import type { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { LayerItem } from '../settings/defaults.ts'
import { pickLayers } from './pickLayers.ts'

/** Names of layers, joined by ",". */
export interface LayersParam<P> extends ParamField<P> {
  disabled?: boolean
  /** Lets the user point at the layers in the drawing. */
  pick?(): void
}

/** A field for such names in the panel of a running command. */
export const layersField = <P extends object>(
  jig: ParamsJig<P>,
  field: LayersParam<P>['field'],
  { label, value, disabled }: LayerItem,
): LayersParam<P> => ({
  field,
  message: label,
  kind: 'layers',
  default: value,
  disabled,
  pick: () =>
    pickLayers(jig, {
      value: String(jig.params[field] ?? ''),
      onPicked: (names) => jig.changeParams({ [field]: names } as Partial<P>),
    }),
})
