import type { ReactNode } from 'react'
import { MessageIcon } from './MessageIcon.tsx'

const focused = { ref: (text: HTMLDivElement | null) => text?.focus(), tabIndex: -1, 'data-focus': true }

/**
 * What a question or a message says. Where it comes unasked it has the keyboard: the next Enter of somebody who was typing
 * is no answer.
 */
export const Message = ({ icon, unasked, children }: { icon?: string; unasked?: boolean; children: ReactNode }) => (
  <div className="message-dialog" style={{ outline: 'none' }} {...(unasked && focused)}>
    {icon && <MessageIcon name={icon} />}
    <div>{children}</div>
  </div>
)
