import { type RefSelectProps, Select, type SelectProps } from 'antd'
import { useRef } from 'react'

/** A list in the frame around the drawing. However it closes, what is typed next belongs to the drawing. */
export function FrameSelect<T extends string>(props: SelectProps<T>) {
  const select = useRef<RefSelectProps>(null)
  return (
    <Select<T>
      ref={select}
      size="small"
      variant="borderless"
      onOpenChange={(isOpen) => !isOpen && select.current?.blur()}
      {...props}
    />
  )
}
