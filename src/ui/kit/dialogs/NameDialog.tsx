/*
 * Checks the typed name at each rendering and hands it over as a 'save' event once nothing is
 * wrong with it. The confirm button and Enter both go through save, whose result decides whether
 * the dialog closes.
 */
import { Input } from 'antd'
import { type ReactNode, useState } from 'react'
import { useText } from '../context.ts'
import { DialogFrame } from './DialogFrame.tsx'
import type { DialogContentProps } from './DialogHost.tsx'

export interface NameDialogInputs {
  titleIntlId: string
  /** Names that others have; capitals make no difference. */
  taken?: readonly string[]
  name?: string
  /** Characters that no name may have. */
  forbidden?: string
  onSave(name: string): void
  /** What else is asked. */
  children?: ReactNode
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    'name-dialog': NameDialogInputs
  }
}

/** Asks for a name that is still free. */
export default function NameDialog(props: DialogContentProps<NameDialogInputs>) {
  const { dialog, titleIntlId, taken = [], name = '', forbidden = '', children } = props
  const text = useText()
  const [typed, setTyped] = useState(name)
  const [isAsked, setIsAsked] = useState(false)
  const wanted = typed.trim()
  // The first failing check names the error. With "Wall" taken, " wall " is trimmed and gives
  // 'tips.name.taken'.
  const wrong = !wanted
    ? 'tips.name.empty'
    : [...forbidden].some((sign) => wanted.includes(sign))
      ? 'tips.name.forbidden'
      : taken.some((other) => other.toLowerCase() === wanted.toLowerCase())
        ? 'tips.name.taken'
        : undefined
  // The name given at the start and an emptied field show no error until the user has tried to
  // confirm.
  const isShown = wrong !== undefined && (isAsked || (typed !== name && wanted !== ''))
  // False keeps the dialog open, since DialogFrame closes unless clickEvent answers false. From
  // then on errors show at once.
  const save = (): boolean => {
    setIsAsked(true)
    if (!wrong) dialog.emit('save', wanted)
    return !wrong
  }
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId }}
      footer={['cancel', 'confirm']}
      width={320}
      clickEvent={(mode) => mode !== 'confirm' || save()}
    >
      <Input
        data-focus
        aria-label={text('word.name')}
        aria-invalid={isShown}
        status={isShown ? 'error' : undefined}
        value={typed}
        maxLength={255}
        onFocus={(event) => event.target.select()}
        onChange={(event) => setTyped(event.target.value)}
        onPressEnter={(event) => {
          // Enter that ends an input method's composition only accepts the characters. Otherwise
          // it closes the dialog here, as no button was clicked.
          if (!event.nativeEvent.isComposing && save()) dialog.close('confirm')
        }}
      />
      {isShown && (
        <div className="name-wrong" role="alert">
          {text(wrong, { signs: forbidden })}
        </div>
      )}
      {children}
    </DialogFrame>
  )
}
