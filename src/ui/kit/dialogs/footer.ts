/** The buttons of a dialog from their short description. */

export interface FooterButton {
  mode?: string
  /** Message identifier of the label. */
  intlId: string
  type?: 'primary' | 'default'
  /** Deletes something. */
  danger?: boolean
  /** Runs in place of what the mode does; the dialog stays open. */
  handle?(): Promise<unknown> | unknown
  loading?: boolean
}

export type FooterEntry = string | Partial<FooterButton>
export type FooterDescription = false | undefined | FooterEntry[] | { buttons: FooterEntry[] }

const labels: Readonly<Record<string, string>> = {
  apply: 'noun.dialog.apply',
  cancel: 'noun.dialog.cancel',
  confirm: 'noun.dialog.confirm',
}

export function convertModalFooter(footer: FooterDescription): FooterButton[] {
  if (footer === false) return []
  const entries = Array.isArray(footer) ? footer : (footer?.buttons ?? ['apply', 'cancel', 'confirm'])
  const taken = new Set<string | undefined>()
  return entries.flatMap((entry) => {
    const button = typeof entry === 'string' ? { mode: entry } : entry
    const { mode, handle } = button
    const intlId = button.intlId ?? (mode && Object.hasOwn(labels, mode) ? labels[mode] : undefined)
    if (!intlId || (!handle && taken.has(mode))) return []
    if (!handle) taken.add(mode)
    return [{ type: mode === 'confirm' ? ('primary' as const) : undefined, ...button, intlId }]
  })
}
