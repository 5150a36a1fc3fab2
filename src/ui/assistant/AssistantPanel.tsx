/*
 * Shows a session's questions and answers in a draggable panel and passes new questions on to it.
 * The session owns the dialogues, the loading state and the chosen module; the panel itself keeps
 * just the unsent draft. Changes flow back through `session.changed`, whose event count makes the
 * panel render again. Since the session comes in from outside, a panel opened later with the same
 * session shows the earlier dialogues.
 */
import { Button, Input } from 'antd'
import { useLayoutEffect, useRef, useState } from 'react'
import { formatDate } from '#common/page/page.ts'
import { VlAvatar } from '../kit/fields/Avatar.tsx'
import { useEventCount, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { AH_MODULES, type AssistantProvider, type AssistantSession, type Dialogue } from './assistantSession.ts'
import { copyToClipboard } from './copy.ts'
import { convertMakeDown } from './markdown.ts'
import './assistant.css'

interface Inputs {
  provider: AssistantProvider
  session: AssistantSession
}

declare module '#common/feature.ts' {
  interface PanelInputs {
    assistant: Inputs
  }
}

function CopyButton({ content }: { content: string }) {
  const text = useText()
  return (
    <button
      type="button"
      className="assistant-copy"
      aria-label={text('ahp.copy')}
      onClick={() => copyToClipboard(content)}
    >
      <Icon name="copy" size={16} />
    </button>
  )
}

/**
 * React puts the parts in as text, so HTML in an answer appears as written; the `kind` of a block
 * doubles as its tag name.
 */
function Answer({ answer }: { answer: string }) {
  // The whole answer is parsed anew at each render, so '**bo' is plain text until the closing '**'
  // has streamed in.
  return convertMakeDown(answer).map(({ kind: Kind, bold, text }, i) =>
    Kind === 'hr' ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added
      <hr key={i} />
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines are only ever added
      <Kind key={i}>
        {bold && <strong>{bold}</strong>}
        {text}
      </Kind>
    ),
  )
}

/**
 * The statuses that have a text under `ahp.status.`. A provider may report others, and those are
 * shown as they are.
 */
const known = new Set(['streaming', 'done', 'canceled', 'fail'])

function DialogueView({ dialogue, sender }: { dialogue: Dialogue; sender: AssistantProvider['sender'] }) {
  const text = useText()
  // `usage` is of unknown type, so only a string or a number is drawn; React would throw on a
  // plain object.
  const { question, answer, status, usage } = dialogue
  return (
    <article>
      <header>
        {sender && <VlAvatar data={sender} size={24} />}
        <span>{sender?.displayName}</span>
        <time>{formatDate(question.createTime, { includeTime: true })}</time>
        <span>{question.index}</span>
        <CopyButton content={question.content} />
      </header>
      <p className="assistant-question">{question.content}</p>
      <div className="assistant-answer">
        <div className="assistant-status" role="status">
          <span>{known.has(status) ? text(`ahp.status.${status}`) : status}</span>
          {typeof usage === 'string' || typeof usage === 'number' ? <span>{usage}</span> : null}
          {answer && <CopyButton content={answer} />}
        </div>
        <Answer answer={answer} />
      </div>
    </article>
  )
}

/** Asks the assistant that the page has brought along, and shows its answers as they come in. */
export default function AssistantPanel({ dialog, provider, session }: DialogContentProps<Inputs>) {
  const text = useText()
  // The session is changed in place, outside React's state; this subscription is what brings the
  // changes to the screen, and its count also triggers the scrolling below.
  const version = useEventCount(session.changed)
  const [draft, setDraft] = useState('')
  const list = useRef<HTMLDivElement>(null)
  const { dialogues, loading, module } = session
  // biome-ignore lint/correctness/useExhaustiveDependencies: what streams in stays in view
  useLayoutEffect(() => {
    // Runs before the browser paints, so a longer answer doesn't first appear at the old position.
    list.current?.scrollTo({ top: list.current.scrollHeight })
  }, [version])

  const ask = (content: string) => {
    // The session makes the same test, but here it also keeps the draft from being cleared when
    // nothing would be sent.
    if (session.loading || !content.trim()) return
    // Not awaited: the promise lasts until the provider has taken the question, and the session
    // turns a failed submission into the status 'fail' itself.
    void session.handleEditorSubmit(content)
    setDraft('')
  }
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('ahp.title')}
      left={window.innerWidth - 400}
      top={100}
      width={380}
      height={Math.min(600, window.innerHeight - 160)}
      saveOptions={{ key: 'assistant', position: true, size: true }}
    >
      <div className="assistant">
        <div ref={list} className="assistant-list">
          {dialogues.length
            ? dialogues.map((dialogue) => (
                <DialogueView key={dialogue.question.index} dialogue={dialogue} sender={provider.sender} />
              ))
            : provider.suggestions?.map((suggestion) => (
                <button key={suggestion} type="button" className="assistant-suggestion" onClick={() => ask(suggestion)}>
                  {suggestion}
                </button>
              ))}
        </div>
        <div className="assistant-modules">
          {AH_MODULES.map(({ value, intlId, icon }) => (
            <Button
              key={value}
              size="small"
              type={value === module ? 'primary' : 'default'}
              aria-pressed={value === module}
              disabled={loading}
              icon={<Icon name={icon} size={24} />}
              onClick={() => session.chooseModule(value)}
            >
              {text(intlId)}
            </Button>
          ))}
        </div>
        <Input.TextArea
          autoSize={{ minRows: 2, maxRows: 6 }}
          aria-label={text('ahp.question')}
          placeholder={text('ahp.question')}
          value={draft}
          onChange={({ target }) => setDraft(target.value)}
          onPressEnter={(event) => {
            // Shift+Enter makes a new line, and Enter while an input method is composing only
            // confirms its characters; neither may send.
            if (event.shiftKey || event.nativeEvent.isComposing) return
            event.preventDefault()
            ask(draft)
          }}
        />
        {loading ? (
          <Button onClick={() => session.handleEditorCancel()}>{text('ahp.cancel')}</Button>
        ) : (
          <Button type="primary" disabled={!draft.trim()} onClick={() => ask(draft)}>
            {text('ahp.send')}
          </Button>
        )}
      </div>
    </DraggablePanel>
  )
}
