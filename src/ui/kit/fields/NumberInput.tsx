import { InputNumber, type InputNumberProps } from 'antd'
import { shownName } from '#common/storedNames.ts'
import { plainNumber } from '#common/page/typing.ts'

/** The widget would leave out each sign that it doesn't know, and make 125 of "12,5". */
const parse = (typed = '') => plainNumber(typed).trim() as unknown as number

const DECIMALS = 6

/** Calculated values are off by a little in the last of their many digits: 0.905999987 is 0.906. */
export function shownNumber(value: number | string | undefined): string {
  const number = Number(value)
  if (value === undefined || value === '' || !Number.isFinite(number)) return `${value ?? ''}`
  const short = Number(number.toFixed(DECIMALS))
  return `${Math.abs(short - number) <= Math.abs(number) * 10 ** -DECIMALS ? short : number}`
}
const format: InputNumberProps<number>['formatter'] = (value, { userTyping, input }) =>
  userTyping ? input : shownNumber(value)

/** A number that may be typed on any keyboard. */
export const NumberInput = ({ suffix, ...props }: InputNumberProps<number>) => (
  <InputNumber<number>
    // Who has only visited the field has typed nothing.
    parser={(typed) => (typed === shownNumber(props.value ?? undefined) ? Number(props.value) : parse(typed))}
    {...(props.precision === undefined && { formatter: format })}
    suffix={typeof suffix === 'string' ? shownName(suffix) : suffix}
    {...props}
  />
)
