import { InputNumber, type InputNumberProps } from 'antd'
import { shownName } from '#common/storedNames.ts'
import { plainNumber } from '#common/page/typing.ts'

/** The widget would leave out each sign that it doesn't know, and make 125 of "12,5". */
const parse = (typed = '') => plainNumber(typed).trim() as unknown as number

/** A number that may be typed on any keyboard. */
export const NumberInput = ({ suffix, ...props }: InputNumberProps<number>) => (
  <InputNumber<number> parser={parse} suffix={typeof suffix === 'string' ? shownName(suffix) : suffix} {...props} />
)
