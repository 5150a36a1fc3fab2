import { useText } from '../kit/context.ts'
import { OptionsField } from './FieldSelect.tsx'
import type { FieldInputs } from './fieldProps.ts'

/** Yes or no. A list, unlike a switch, can also show that objects differ. */
export default function SwitchField(props: FieldInputs<boolean>) {
  const text = useText()
  const options = [
    { value: true, label: text('noun.yes') },
    { value: false, label: text('noun.no') },
  ]
  return <OptionsField {...props} options={options} />
}
