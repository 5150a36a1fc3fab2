import type { CSSProperties } from 'react'
import type { DialogContentProps } from './DialogHost.tsx'

/** What the tool under the finger wants next; it stays until its opener takes it away. */
export default function PadMessage({ message, top = '80px' }: DialogContentProps<{ message?: string; top?: string }>) {
  return (
    <div className="pad-message" role="status" style={{ '--top': top } as CSSProperties}>
      {message}
    </div>
  )
}
