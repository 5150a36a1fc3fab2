import { type ReactNode, useEffect } from 'react'
import { intlHelper } from '#common/program/messages.ts'
import { useKit } from './context.ts'
import { DialogHost } from './dialogs/DialogHost.tsx'
import { Notices } from './dialogs/Notices.tsx'
import type { PageTheme } from './theme.ts'
import { WidgetKit } from './WidgetKit.tsx'

interface Props {
  /** Runs once notices can be shown. */
  onReady?(): void
  children?: ReactNode
}

/** Notices, questions and dialogs of a page, and around its content the look of all widgets. */
export function PageWidgets({ onReady, children }: Props) {
  const { theme } = useKit()
  useEffect(() => onReady?.(), [onReady])
  return (
    <WidgetKit intl={intlHelper} theme={theme as PageTheme}>
      <Notices />
      {children}
      <DialogHost />
    </WidgetKit>
  )
}
