/*
 * Edits a setting, group by group, in a local copy that starts as the defaults overlaid with what
 * was given. Fields read and write that copy by path, and a button other than cancel emits it as a
 * whole.
 */
import { Tabs } from 'antd'
import { useState } from 'react'
import { readPath, writePath } from '#database/core/objects/properties.ts'
import { useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { type FieldGroup, type SettingDialogType, settingDialogs } from './fields.ts'

interface Inputs {
  /** A copy, in which groups may lack what is as usual. */
  setting: Record<string, object>
}

type Props = DialogContentProps<Inputs> & { type: SettingDialogType }

/** The groups of a setting as pages. Whoever opened it hears of "change" with the whole edited record. */
function SettingDialog({ dialog, type, setting: given }: Props) {
  const text = useText()
  const { groups, defaults, footer } = settingDialogs[type]
  // The overlay is one level deep: a nested object that is given replaces the usual one entirely.
  // Groups unknown to the defaults are left out.
  const [setting, setSetting] = useState<Record<string, object>>(() =>
    Object.fromEntries(Object.entries(defaults).map(([key, usual]) => [key, { ...usual, ...given[key] }])),
  )
  const change = (key: string, changes: Record<string, unknown>) =>
    setSetting((known) => {
      // `writePath` changes the group in place, and nested objects may still be those of the
      // defaults, so it works on a deep clone.
      const group = structuredClone(known[key])
      // What is emptied goes back to what is usual, or is no rule any more.
      for (const [path, value] of Object.entries(changes)) writePath(group, path, value === '' ? undefined : value)
      return { ...known, [key]: group }
    })
  const page = ({ key, fields }: FieldGroup) => {
    // A value that is missing or was emptied appears as an empty field, the counterpart of ''
    // becoming undefined in `change`.
    const values = Object.fromEntries(fields.map(({ field }) => [field, readPath(setting[key], field) ?? '']))
    return <ParamFields fields={fields} values={values} onChange={(changes) => change(key, changes)} />
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: `cmd.${type}` }}
      footer={[...footer]}
      width={440}
      clickEvent={(mode) => {
        // The round trip through JSON drops what is undefined: { a: undefined, b: 3 } goes out as
        // { b: 3 }, so emptied fields are absent from the record.
        if (mode !== 'cancel') dialog.emit('change', JSON.parse(JSON.stringify(setting)))
      }}
    >
      <Tabs
        items={groups.map((group) => ({
          key: group.key,
          label: text(`structure.setting.${group.key}`),
          children: page(group),
        }))}
      />
    </DialogFrame>
  )
}

/**
 * Fixes the type, so that whoever opens the dialog passes just the inputs.
 */
export const ColumnSettingDialog = (inputs: DialogContentProps<Inputs>) => (
  <SettingDialog {...inputs} type="columnSetting" />
)
export const WallPillarSettingDialog = (inputs: DialogContentProps<Inputs>) => (
  <SettingDialog {...inputs} type="wallPillarSetting" />
)
