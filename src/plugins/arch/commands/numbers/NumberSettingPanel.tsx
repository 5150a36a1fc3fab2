/*
 * Edits the prefixes of openings, one tab per kind, together with the numbering rule and the
 * hyphen switch. The panel keeps its own copy of the settings; each edit updates that copy and
 * emits the complete settings as a 'change'. In the other direction, whoever opened the panel can
 * replace the copy through `handle.update`. Nothing is stored here.
 */
import { Input, Switch, Tabs } from 'antd'
import { useEffect, useState } from 'react'
import { shownName } from '#common/storedNames.ts'
import { useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import { ArchNumberSetting, type NumberSettingProps } from '../../shared/numberSetting.ts'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

interface Told {
  setting: NumberSettingProps
}
/**
 * `handle` is an object of the opener's, into which the panel writes its `update` function.
 */
type Inputs = DialogContentProps<Told & { handle?: { update?(told: Told): void } }>

/** The prefix of each type of opening, and how numbers go on behind it. */
export default function NumberSettingPanel({ dialog, setting, handle }: Inputs) {
  const text = useText()
  // The prop only gives the first values. Later ones arrive through `handle.update`, since
  // useState ignores a changed initial value.
  const [values, setValues] = useState(setting)
  useEffect(() => {
    if (handle) handle.update = (told) => setValues(told.setting)
  }, [handle])
  const change = (changes: Partial<NumberSettingProps>) => {
    // The whole settings are emitted and not the difference, so the receiver can replace what it
    // has without merging.
    const next = { ...values, ...changes }
    setValues(next)
    dialog.emit('change', next)
  }
  // The kinds come from ArchNumberSetting, so a new one needs a message 'arch.numberSetting.' plus
  // its name, and a list of entries under that name in the settings.
  const kinds = Object.values(ArchNumberSetting).map((kind) => ({
    key: kind,
    label: text(`arch.numberSetting.${kind}`),
    children: (
      <div className="param-fields">
        {values[kind].map(({ name, value }, i) => (
          <div key={name}>
            <label htmlFor={`number-${kind}-${i}`}>{shownName(name)}</label>
            <Input
              // What somebody else has written meanwhile takes its place.
              key={value}
              id={`number-${kind}-${i}`}
              defaultValue={value}
              maxLength={20}
              onPressEnter={(event) => event.currentTarget.blur()}
              onBlur={(event) => {
                // The text counts when the field loses focus, and Enter gets here too by blurring
                // it. An unchanged prefix emits nothing: 'M ' typed over 'M' is trimmed to 'M' and
                // ends here.
                const typed = event.target.value.trim()
                if (typed !== value)
                  change({ [kind]: values[kind].map((entry, k) => (k === i ? { name, value: typed } : entry)) })
              }}
            />
          </div>
        ))}
      </div>
    ),
  }))
  return (
    <DraggablePanel dialog={dialog} title={text('cmd.numberSetting')} left={48} top={100} width={340}>
      <Tabs size="small" items={kinds} style={{ marginBottom: 8 }} />
      <div className="param-fields">
        <div>
          <label htmlFor="number-rule">{text('arch.opening.numbering')}</label>
          <ListSelect
            id="number-rule"
            value={values.numberRule}
            options={(['SIZE', 'ORDER'] as const).map((value) => ({
              value,
              label: text(`arch.opening.numbering.${value}`),
            }))}
            onChange={(numberRule) => change({ numberRule })}
          />
        </div>
        <div>
          <label htmlFor="number-link">{text('arch.numberSetting.addLinkSymbol')}</label>
          <Switch
            id="number-link"
            size="small"
            checked={values.addLinkSymbol}
            onChange={(addLinkSymbol) => change({ addLinkSymbol })}
          />
        </div>
      </div>
    </DraggablePanel>
  )
}
