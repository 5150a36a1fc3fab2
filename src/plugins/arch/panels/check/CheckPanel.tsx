/*
 * Lets the user choose what kind of building is checked, starts the check on the selected area and
 * shows its rules, progress and findings. The run owns the state of the check and the panel
 * renders again when it reports a change; only the form belongs to the panel, which also remembers
 * it for the next time.
 */
import { Button, Progress } from 'antd'
import { useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { useEventValue, useText } from '#ui/kit/context.ts'
import type { DialogContentProps } from '#ui/kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '#ui/kit/dialogs/DraggablePanel.tsx'
import type { CheckForm, CheckRun } from '../../commands/check/checkRun.ts'
import './checkPanel.css'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'

/** In the words of the code, which are sent. */
const choices: Record<keyof CheckForm, string[]> = {
  type: ['公共建筑', '居住建筑', '工业建筑'],
  archType: ['单层', '多层', '高层'],
  fireLevel: ['一级', '二级', '三级', '四级'],
}
/**
 * Each value must be spelled as in choices, since the select finds its option by it. The texts
 * shown are looked up from these same words.
 */
const usual: CheckForm = { type: '公共建筑', archType: '多层', fireLevel: '二级' }
const STORED = 'params.archCheck'

type Inputs = DialogContentProps<{ run: CheckRun; selectArea(): void }>

/** What is checked of the selected area, how far the check is, and what it has found. */
export default function CheckPanel({ dialog, run, selectArea }: Inputs) {
  const text = useText()
  const state = useEventValue(run.changed, () => run.state)
  // Stored values are laid over the usual ones, so a key that was never stored still has a value.
  // The function form reads them once, when the panel is first rendered.
  const [form, setForm] = useState<CheckForm>(() => ({ ...usual, ...lastUsed.get(STORED, {}) }))
  const { selectLength, rules, failRules, currentValidatingIndex, isStartCheck, isRunning, progress } = state
  const change = (key: keyof CheckForm, value: string) => {
    // The new form is built first because setForm does not change the present one: storing form
    // here would keep the values from before the change.
    const next = { ...form, [key]: value }
    lastUsed.set(STORED, next)
    setForm(next)
  }
  // While a check is running, area and choices are locked, so the form shown remains the one it
  // was started with. The start button also needs a selection that is not empty. A rule is marked
  // as current only during the run, whereas the progress bar depends on isStartCheck and on there
  // being rules.
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.archCheck')}
      left={48}
      top={100}
      width={340}
      saveOptions="ARCH_CHECK"
    >
      <div className="arch-check">
        <div className="arch-check-row">
          <span>{text('arch.check.selected', { count: selectLength })}</span>
          <Button size="small" disabled={isRunning} onClick={selectArea}>
            {text('arch.check.anew')}
          </Button>
        </div>
        <div className="param-fields">
          {(Object.keys(choices) as (keyof CheckForm)[]).map((key) => (
            <div key={key}>
              <label htmlFor={`check-${key}`}>{text(`arch.check.${key}`)}</label>
              <ListSelect
                id={`check-${key}`}
                size="small"
                disabled={isRunning}
                value={form[key]}
                options={choices[key].map((value) => ({ value, label: text(`arch.check.${key}.${value}`) }))}
                onChange={(value) => change(key, value)}
              />
            </div>
          ))}
        </div>
        {rules.length > 0 && (
          <ol aria-label={text('arch.check.rules')}>
            {rules.map(({ prompt }, i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two lifts may be alike
              <li key={i} aria-current={isRunning && i === currentValidatingIndex}>
                {prompt}
              </li>
            ))}
          </ol>
        )}
        {isStartCheck && rules.length > 0 && <Progress size="small" percent={Math.round(progress)} />}
        {failRules.length > 0 && (
          <>
            <strong>{text('arch.check.findings')}</strong>
            <ul aria-label={text('arch.check.findings')}>
              {failRules.map(({ reason, source }, i) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they only grow
                <li key={i}>
                  {reason} <small>{source}</small>
                </li>
              ))}
            </ul>
          </>
        )}
        <Button type="primary" loading={isRunning} disabled={!selectLength} onClick={() => void run.check(form)}>
          {text('arch.check.start')}
        </Button>
      </div>
    </DraggablePanel>
  )
}
