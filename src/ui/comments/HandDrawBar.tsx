/*
 * Offers the actions for a comment being drawn as buttons, and reports them through the dialog's
 * events. The bar changes no drawing itself: operations go out as strings in a 'change' event,
 * chosen members as an object in the same event. The number of preview pieces in the comment store
 * comes back the other way and decides which buttons are enabled.
 */
import { Button, Select } from 'antd'
import { type ReactNode, useEffect } from 'react'
import { ask } from '#common/program/notify.ts'
import { useEditor, useEventValue, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import './comments.css'

/**
 * Pressing a button would move the focus to it. Preventing the default of mousedown leaves the
 * focus where it is, and the click still arrives.
 */
const keepKeyboard = { onMouseDown: (event: { preventDefault(): void }) => event.preventDefault() }

/** What can be done with a comment that is being drawn, for those who have no keys at hand. */
export default function HandDrawBar({ dialog }: DialogContentProps) {
  const text = useText()
  const store = useEditor()?.comments
  // Zero as well while there is no editor, which turns off everything that needs a drawn piece.
  const pieces = useEventValue(store?.changed, () => store?.state.previews.length ?? 0)
  const members = useEventValue(store?.changed, () => store?.state.members)
  useEffect(() => dialog.emit('showed'), [dialog])

  const say = (operation: string) => dialog.emit('change', operation)
  const clear = async () => {
    const answers = ['cmd.comment.clear', 'noun.dialog.cancel']
    // Clears only on the first answer; any other result leaves the drawing as it is.
    if ((await ask('arch.noun.areYouSureClearAllAnnotations', answers)) === answers[0]) say('clear')
  }
  const cancel = async () => {
    const answers = ['cmd.comment.discard', 'cmd.comment.goOn']
    // With no pieces there is nothing to lose, so the question is skipped and the cancel goes out
    // at once.
    if (!pieces || (await ask('cmd.handDraw.exitTips', answers)) === answers[0]) say('cancel')
  }
  // Disabled by default while nothing is drawn. Undo and redo pass false, since redo can still be
  // wanted after undo has taken the last piece away.
  const tool = (name: string, icon: string, run: () => unknown, isOff = !pieces): ReactNode => (
    <button
      type="button"
      className="tool"
      aria-label={text(name)}
      title={text(name)}
      disabled={isOff}
      {...keepKeyboard}
      onClick={() => void run()}
    >
      <Icon name={icon} size={20} />
    </button>
  )
  return (
    <section className="hand-draw-bar" role="toolbar" aria-label={text('cmd.PadAnnotationsCmd')}>
      {tool('cmd.undo', 'undo', () => say('undo'), false)}
      {tool('cmd.redo', 'redo', () => say('redo'), false)}
      {tool('cmd.comment.eraser', 'commentEraser', () => say('cut'))}
      {tool('cmd.comment.clear', 'destroy', clear)}
      <Select<string[]>
        size="small"
        mode="multiple"
        maxTagCount={1}
        aria-label={text('comment.mention')}
        placeholder={`@ ${text('comment.mention')}`}
        optionFilterProp="label"
        options={members?.map(({ id, displayName }) => ({ value: id, label: displayName }))}
        onChange={(ids) =>
          dialog.emit('change', { type: 'members', data: members?.filter(({ id }) => ids.includes(id)) ?? [] })
        }
      />
      <Button size="small" {...keepKeyboard} onClick={() => void cancel()}>
        {text('noun.dialog.cancel')}
      </Button>
      <Button size="small" type="primary" disabled={!pieces} {...keepKeyboard} onClick={() => say('confirm')}>
        {text('comment.send')}
      </Button>
    </section>
  )
}
