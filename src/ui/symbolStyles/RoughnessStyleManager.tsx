/*
 * Adapts the roughness styles of a drawing to the shared StyleManager. Style properties are nested
 * in groups, so the form addresses them by dotted paths, reading through readPath and writing back
 * a whole group at a time. The kind object passes the manager's actions to the roughness services,
 * and an effect on opening sees to it that there is a style and a current one.
 */
import { useEffect, useMemo } from 'react'
import type { ViewHost } from '#commands/framework/host.ts'
import { objectReplaceForRead } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { readPath } from '#database/core/objects/properties.ts'
import {
  type DbMSRStyle,
  deafultStyle,
  MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS,
  type RoughnessStyleProps,
} from '#database/entities/roughness/style.ts'
import * as services from '#database/styles/roughnessStyles.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { type StyleControl, StyleFields } from '../styles/StyleFields.tsx'
import { type StyleFormProps, type StyleKind, StyleManager } from '../styles/StyleManager.tsx'
import { getRoughnessPreview } from './symbolPreviews.ts'

/**
 * 0 is offered ahead of the heights in the size table, with the message roughnessStyle.height.0.
 */
const heights: StyleControl = [0, ...MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS.map(({ h }) => h)].map((value) => ({
  value,
  message: `roughnessStyle.height.${value}`,
}))

/**
 * Keys are paths of exactly two parts, group and property, because the form's change handler
 * splits them that way. They also end the message ids.
 */
const controls: Readonly<Record<string, StyleControl>> = {
  'text.fontSize': heights,
  'text.color': 'color',
  'styles.textStyleId': 'textStyle',
  'styles.leaderStyleId': 'leaderStyle',
  'symbol.color': 'color',
  'symbol.lineType': 'lineType',
  'symbol.lineWeight': 'lineWeight',
  'scale.dimension': { min: 1e-6 },
}

const Form = ({ values, onChange, disabled }: StyleFormProps<RoughnessStyleProps>) => (
  <StyleFields
    disabled={disabled}
    fields={Object.entries(controls).map(([name, control]) => ({
      name,
      message: `roughnessStyle.${name}`,
      control,
      value: readPath(values, name),
    }))}
    onChange={(path, value) => {
      // The path text.fontSize splits into text and fontSize. The other properties of the group
      // are copied along, since the change carries the group as a whole and would otherwise lose
      // them.
      const [group, name] = path.split('.') as [keyof RoughnessStyleProps, string]
      onChange({ [group]: { ...values[group], [name]: value } })
    }}
  />
)

/** The styles of the roughness symbols of a drawing. */
export default function RoughnessStyleManager({
  dialog,
  drawing,
  view,
}: DialogContentProps<{ drawing: DbDrawing; view: ViewHost }>) {
  const kind = useMemo(
    (): StyleKind<DbMSRStyle, RoughnessStyleProps> => ({
      titleIntlId: 'cmd.roughnessStyleManager',
      list: () => drawing.msrStyles as DbMSRStyle[],
      changed: drawing.events.onCompleteCommit,
      // The default properties are passed in together with the style's own, so the form works on
      // the combined result and not on the stored object.
      valuesOf: ({ properties }) => objectReplaceForRead(deafultStyle.properties, properties),
      // Standard is told by the name alone, so a style under another name does not count as
      // standard.
      marksOf: ({ attrs: { name, isCurrent } }) => ({
        name: String(name),
        current: Boolean(isCurrent),
        standard: name === deafultStyle.name,
      }),
      save: (style, properties) => services.updateMechSurfaceRoughnessStyle(drawing, view, style, { properties }),
      create: (name, properties) => services.createMechSurfaceRoughnessStyle(drawing, view, name, properties),
      // Renaming passes the style's stored properties, not the combined ones that the form shows.
      rename: (style, name) =>
        services.updateMechSurfaceRoughnessStyle(drawing, view, style, { name, properties: style.properties }),
      remove: (style) => services.deleteMechSurfaceRoughnessStyle(drawing, view, style),
      hasHeir: true,
      setCurrent: (style) => services.setAsCurrentMechSurfaceRoughnessStyle(drawing, view, style),
      picture: (values) => getRoughnessPreview(drawing, values),
      Form,
    }),
    [drawing, view],
  )
  // Without styles the default one is created; with styles but no current one, the first becomes
  // current.
  useEffect(() => {
    if (!drawing.msrStyles.length) void services.createDefaultMechSurfaceRoughnessStyle(drawing, view)
    else if (!drawing.currentMSRStyle)
      void services.setAsCurrentMechSurfaceRoughnessStyle(drawing, view, drawing.msrStyles[0] as DbMSRStyle)
  }, [drawing, view])
  return <StyleManager dialog={dialog} drawing={drawing} kind={kind} width={600} />
}
