import { Select, type SelectProps } from 'antd'
import { useOpenList } from './openList.ts'

/** Whoever opens a longer list may type what he looks for, if it is made of words. */
const LONG = 12
const isSearched = ({ options = [] }: Pick<SelectProps, 'options'>): boolean =>
  options.length > LONG && options.every(({ label }) => typeof label === 'string' || typeof label === 'number')

/** A list to choose from. */
export function ListSelect<V>(inputs: SelectProps<V> & { isOpenFirst?: boolean }) {
  const { isOpenFirst = false, ...props } = inputs
  const opening = useOpenList(props, isOpenFirst)
  const list = (
    <Select<V>
      autoFocus={isOpenFirst}
      showSearch={isSearched(props) ? { optionFilterProp: 'label' } : undefined}
      {...props}
      {...opening}
    />
  )
  if (props.mode !== 'multiple') return list
  return (
    <div
      role="presentation"
      style={{ display: 'contents' }}
      // Who leaves with Tab has chosen: the entry that was chosen last would be taken out again.
      onKeyDownCapture={(event) => event.key === 'Tab' && event.stopPropagation()}
    >
      {list}
    </div>
  )
}
