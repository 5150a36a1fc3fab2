/*
 * Shows a choice of fan models with a button that opens the dialog where the list is edited.
 */
import { EllipsisOutlined } from '@ant-design/icons'
import { Button } from 'antd'
import { useKit, useText } from '#ui/kit/context.ts'
import type { FieldProps } from '#ui/kit/dialogs/ParamPanel.tsx'
import { ListSelect } from '#ui/kit/fields/ListSelect.tsx'
import { fanModel, fanModels } from '../../objects/fans/fanModels.ts'
import './fanSpec.css'

/** A model of the user's list, which opens beside it. */
export default function FanModelField({ id, value, onChange }: FieldProps<string>) {
  const text = useText()
  const { dialogs } = useKit()
  // Confirming reports a value even when the same model stays chosen. A model that is gone from
  // the list gives way to the first one, so the list has to keep at least one. Other events of the
  // dialog change nothing.
  const edit = () =>
    dialogs.showDialog('fan-spec-dialog', {}, (event) => {
      // One that is still there may have become larger.
      if (event === 'confirm') onChange(fanModel(value) ? value : fanModels()[0].modelNum)
    })
  return (
    <div className="fan-model">
      <ListSelect
        id={id}
        options={fanModels().map(({ modelNum }) => ({ value: modelNum, label: modelNum }))}
        value={value || undefined}
        onChange={onChange}
      />
      <Button
        icon={<EllipsisOutlined aria-hidden />}
        aria-label={text('hvac.fan.models')}
        title={text('hvac.fan.models')}
        onClick={edit}
      />
    </div>
  )
}
