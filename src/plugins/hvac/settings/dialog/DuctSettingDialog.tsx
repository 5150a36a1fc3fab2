/*
 * Shows the duct setting of the open drawing on tabs for layers, fittings and labels. The pages
 * report edits as dotted paths to one `change`, and `withEdits` lays the gathered edits over what
 * the drawing has, both for display and on confirming. The merged setting then goes to
 * `setAirDuctSettingDiff`, which stores its difference from the defaults and restyles the layers.
 * A drawing that has no setting yet may first be given its user's last one.
 */
import { Tabs } from 'antd'
import { useEffect, useState } from 'react'
import type { ParamField } from '#common/program/paramFields.ts'
import { hvacLineTypeMap } from '#database/core/tables/lineTypes.ts'
import { useEditor, useEventValue, useKit, useText } from '#ui/kit/context.ts'
import { DialogFrame } from '#ui/kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { ParamFields } from '#ui/kit/dialogs/ParamPanel.tsx'
import { Slot } from '#ui/kit/dialogs/Slot.tsx'
import type { Column } from '../../../shared/settings/SettingTable.tsx'
import { useLineTypeChooser, useSettingEdits } from '../../../shared/settings/useSettingEdits.ts'
import {
  arrowSizeOptions,
  arrowStyleOptions,
  dimensionPositionOptions,
  hvacKeyToIntlId,
  textHeightOptions,
} from '../../names.ts'
import type { DuctSetting } from '../defaults.ts'
import { getAirDuctSettingByKey, initAirDuctSetting, setAirDuctSettingDiff } from '../ductSetting.ts'
import { GroupedLayers, layerColumns } from './GroupedLayers.tsx'

/**
 * The width belongs to ducts alone, so it is added here and not to the shared columns. Parts
 * without a width of their own have 0, which the minimum has to allow.
 */
const ductColumns: readonly Column[] = [
  ...layerColumns,
  { key: 'lineWeight', label: 'hvac.setting.width', width: '88px', kind: 'number', min: 0, max: 100 },
]
/**
 * Labels become message ids, so these options are translated; the stored value stays as it is.
 */
const named = (options: readonly { label: string; value: string }[]) =>
  options.map(({ label, value }) => ({ value, message: hvacKeyToIntlId(label) }))
/**
 * Sizes such as '3.0' read the same in every language and need no message.
 */
const plain = (values: readonly string[]) => values.map((value) => ({ value }))
/**
 * Without `as const` the kind would widen to a string and no longer fit a ParamField.
 */
const onOff = { kind: 'switch', default: false } as const

/**
 * Field names have to equal the keys of DuctLabelSetting, because a change is written to the path
 * made from them.
 */
const labelFields: readonly ParamField[] = [
  {
    ...{ field: 'position', message: 'hvac.label.position', kind: 'select', default: 'middle' },
    options: named(dimensionPositionOptions),
  },
  {
    ...{ field: 'textHeight', message: 'noun.property.textHeight', kind: 'select', default: '3.0' },
    options: plain(textHeightOptions),
  },
  {
    ...{ field: 'distance', message: 'hvac.label.distance', kind: 'number', default: 1 },
    ...{ min: 0, max: 100, step: 0.5, unit: 'mm' },
  },
  {
    ...{ field: 'arrowStyle', message: 'hvac.label.arrowStyle', kind: 'select', default: 'arrow' },
    options: named(arrowStyleOptions),
  },
  {
    ...{ field: 'arrowSize', message: 'hvac.label.arrowSize', kind: 'select', default: '2.0' },
    options: plain(arrowSizeOptions),
    // A size means nothing when no sign is drawn, so this is false for 'none'.
    when: ({ arrowStyle }) => arrowStyle !== 'none',
  },
  { field: 'showHeight', message: 'hvac.label.showHeight', ...onOff },
  { field: 'showAirVolume', message: 'hvac.label.showAirVolume', ...onOff },
  { field: 'showSystem', message: 'hvac.label.showSystem', ...onOff },
]

/** The page of the fittings is a panel of theirs. */
const FITTINGS = 'ductSetting.fittings'

export interface DuctSettingInputs {
  /** "systemSetting", "unitDefaultParams" or "dimensionSetting". */
  chooseTab?: keyof DuctSettingTabs
}
/**
 * Just the keys matter here. They serve as tab keys, as values of `chooseTab` and as the ends of
 * the message ids `hvac.setting.…`, so renaming one means renaming its message too.
 */
interface DuctSettingTabs {
  systemSetting: unknown
  unitDefaultParams: unknown
  dimensionSetting: unknown
}
/** What the page of the fittings is given. */
export interface FittingDefaultsInputs {
  params: DuctSetting['unitDefaultParams']
  /**
   * Takes the complete parameters of one kind, since they replace what stood under that kind.
   */
  change(kind: string, params: Record<string, unknown>): void
}

/**
 * Merged into the program's own interface, so that opening the dialog by its name is checked
 * against its inputs.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    'wind-pipe-setting-dialog': DuctSettingInputs
  }
}

/** Layers, fittings and labels of the ducts. The drawing takes them when it is confirmed, and its user's next ones. */
export default function DuctSettingDialog({ dialog, chooseTab }: DialogContentProps<DuctSettingInputs>) {
  const text = useText()
  const { dialogs } = useKit()
  const editor = useEditor()
  const drawing = editor?.drawing
  // The value is never read; setting it draws the dialog again once the user's last setting has
  // arrived.
  const [, setBegun] = useState(false)
  useEffect(() => {
    if (drawing) void initAirDuctSetting(drawing).then(() => setBegun(true))
  }, [drawing])
  // The getter hands out a new copy at each call, so copies can't be compared by identity. As
  // text, equal settings are equal, whichever commit has just ended.
  useEventValue(drawing?.events.onCompleteCommit, () => drawing && JSON.stringify(getAirDuctSettingByKey(drawing)))
  const { change, isEdited, withEdits } = useSettingEdits<DuctSetting>()
  const chooseLineType = useLineTypeChooser(drawing, hvacLineTypeMap, change)
  const [system, setSystem] = useState(0)
  // Has to stay below the hooks, because React needs the same ones called in each render, with or
  // without a drawing.
  if (!drawing) return null

  const setting = withEdits(getAirDuctSettingByKey(drawing))
  const fittings: FittingDefaultsInputs = {
    params: setting.unitDefaultParams,
    // For an elbow the path is `unitDefaultParams.elbow`.
    change: (kind, params) => change(`unitDefaultParams.${kind}`, params),
  }
  // The order of these entries is the order of the tabs, and the Record type demands a page for
  // each key.
  const pages: Record<keyof DuctSettingTabs, React.ReactNode> = {
    systemSetting: (
      <GroupedLayers
        {...{ drawing, change, chooseLineType }}
        groups={setting.systemLayers.map((one, i) => ({ path: `systemLayers.${i}`, ...one }))}
        columns={ductColumns}
        chosen={system}
        choose={setSystem}
      />
    ),
    unitDefaultParams: (
      <div className="pipeline-setting">
        <Slot name={FITTINGS} inputs={fittings} />
      </div>
    ),
    dimensionSetting: (
      <div className="pipeline-setting">
        <div>
          <ParamFields
            fields={labelFields}
            values={{ ...setting.dimensionSetting }}
            onChange={(changes) => {
              // One path per field leaves the other label values alone: `{ showHeight: false }`
              // becomes `dimensionSetting.showHeight` with false.
              for (const [key, value] of Object.entries(changes)) change(`dimensionSetting.${key}`, value)
            }}
          />
        </div>
      </div>
    ),
  }
  // The tab of the fittings is left out unless a panel is registered under its name. Without
  // `chooseTab` the first tab is open.
  return (
    <DialogFrame
      dialog={dialog}
      name="pipeline-setting"
      header={{ titleIntlId: 'cmd.airDuctSetting' }}
      footer={['cancel', 'confirm']}
      width={900}
      clickEvent={(mode) => {
        // Cancelling, or confirming without an edit, must not cause a commit.
        if (mode !== 'confirm' || !isEdited) return
        // The setting is read afresh, so what was committed while the dialog stood open is kept
        // beneath the edits. No key is given because the value holds all branches, layers
        // included.
        setAirDuctSettingDiff(drawing, editor.drawingView, undefined, withEdits(getAirDuctSettingByKey(drawing)))
      }}
    >
      <Tabs
        size="small"
        defaultActiveKey={chooseTab}
        items={Object.entries(pages)
          .filter(([key]) => key !== 'unitDefaultParams' || dialogs.loaderOf('panel', FITTINGS))
          .map(([key, children]) => ({ key, label: text(`hvac.setting.${key}`), children }))}
      />
    </DialogFrame>
  )
}
