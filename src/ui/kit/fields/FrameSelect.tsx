import type { SelectProps } from 'antd'
import { ListSelect } from './ListSelect.tsx'

/** A list in the frame around the drawing. */
export function FrameSelect<T extends string>(props: SelectProps<T>) {
  return <ListSelect<T> size="small" variant="borderless" {...props} />
}
