/*
 * Hooks a drawing's comment store up to the outside events that change it, and draws what the
 * store holds. New comments, server notices and a regained connection lead to reloads, while
 * previews go straight into the store's state. Each store change renders the layer over the canvas
 * again: the marks, the selected comment at its place, and the composer for a comment about to be
 * placed. The list is mounted beside it when its panel is visible. Both parts are keyed by the
 * editor's id, so another editor gets fresh subscriptions and component state.
 */
import { useEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { commentRecord } from '#commands/review/comments.ts'
import { useEditor, useEventCount, useEventValue, usePage, useText } from '../kit/context.ts'
import { useRoomBeside } from '../kit/state/keepPlace.ts'
import { usePageState } from '../kit/state/pageState.ts'
import { AtPlace } from './AtPlace.tsx'
import { CommentCard } from './CommentCard.tsx'
import { CommentMarks } from './CommentMarks.tsx'
import { CommentPanel } from './CommentPanel.tsx'
import type { CommentStore } from './commentStore.ts'
import { Composer } from './Composer.tsx'
import './comments.css'
import { PLACED_DRAFT } from './placeComment.ts'
import { isInSpace } from './showPlace.ts'

/** The list of comments beside the drawing, and the comments in it. */
export default function Comments() {
  const [isVisible] = usePageState('commentPanelVisible')
  const editor = useEditor()
  // Runs before the early return below, because React needs the same hooks on each render; the
  // editor may still be undefined here.
  useRoomBeside(editor, isVisible)
  const store = editor?.comments
  if (!store) return null
  return (
    <>
      <Places key={editor.id} store={store} editor={editor} />
      {isVisible && <CommentPanel key={`list ${editor.id}`} store={store} editor={editor} />}
    </>
  )
}

function Places({ store, editor }: { store: CommentStore; editor: VelmoraEditor2d }) {
  const text = useText()
  const { app } = usePage()
  const { active, draft } = useEventValue(store.changed, () => store.state)
  const card = useRef<HTMLDivElement>(null)
  // isInSpace is evaluated while rendering, so a change of space has to cause a render although
  // nothing in the store has changed.
  useEventCount(editor.drawingView.viewEvents.spaceChanged)

  useEffect(() => {
    const { drawing, drawingView: view } = editor
    const { onAddComment, onChangePreviewComment } = drawing.events
    const load = () => store.reloadSoon()
    // The first load shares the store's 100 ms delay with later notices, so several requests close
    // together become one reload.
    load()
    const ends = [
      // Whatever the list was asked for, a new comment is seen in it.
      onAddComment.addEventListener(() => void store.resetFilter()),
      onChangePreviewComment.addEventListener(store.hearPreview),
      app.events.notice.addEventListener(store.hear),
      // What others wrote meanwhile was told to nobody.
      app.coediting.connectionChanged.addEventListener((isLost) => {
        if (!isLost) load()
      }),
      view.events.onMouseDown.addEventListener(({ button }) => {
        const { active } = store.state
        // Only the left button outside a running command counts, so panning with another button or
        // drawing leaves the card open.
        if (button !== 0 || !active || editor.hasActiveCmd) return
        const answer = store.drafts.get(active.id)
        // An unsent answer is kept under the comment's id. With no text items and no files in it
        // the click closes the card; otherwise the card stays.
        if (!answer?.items.length && !answer?.files.length) store.select()
        // What is written isn't thrown away by a click.
        else if (card.current) shake(card.current)
      }),
    ]
    // Disposing stops a waiting reload and makes answers still on their way count as overtaken.
    // The drafts stay in the store for the next mount.
    return () => {
      store.dispose()
      for (const end of ends) end()
    }
  }, [store, editor, app])

  const { parentElement: over } = editor.drawingView.canvasElement
  return (
    <>
      {over && createPortal(<CommentMarks store={store} editor={editor} />, over)}
      {active?.position && isInSpace(editor, active) && (
        <AtPlace
          key={active.id}
          editor={editor}
          point={active.position}
          title={text('cmd.createComment')}
          onClose={() => store.select()}
        >
          <div ref={card}>
            <CommentCard store={store} comment={active} isOpen />
          </div>
        </AtPlace>
      )}
      {draft && (
        <AtPlace editor={editor} point={draft} title={text('comment.newAtPlace')} onClose={() => editor.cancelCmd()}>
          <Composer
            store={store}
            draftKey={PLACED_DRAFT}
            placeholder={text('comment.write')}
            hasFocus
            onSend={(items) => {
              editor.drawing.events.acceptComment.dispatch({ data: commentRecord(editor.drawing, draft, items) })
              // Without a promise the composer keeps the text, so it is still there if the comment
              // isn't stored in the end.
              return undefined
            }}
          />
        </AtPlace>
      )}
    </>
  )
}

/**
 * Six positions spread over 400 ms, 80 ms apart. The first and last are 0, so the card ends where
 * it stood.
 */
const shake = (element: HTMLElement) =>
  element.animate(
    [0, -6, 6, -4, 4, 0].map((x) => ({ transform: `translateX(${x}px)` })),
    { duration: 400 },
  )
