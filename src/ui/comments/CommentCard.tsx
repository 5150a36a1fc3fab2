/*
 * Shows a comment, its replies and the actions open to the current user. Rights come from the
 * user's id, the drawing's owner and the editor's right to edit, and decide which buttons are
 * drawn. Changes go through the store; resolving and deleting pass through run, which marks the
 * card busy meanwhile, and deleting asks first. A destroyed comment keeps its content and replies
 * but loses the action row and the composer.
 */
import { Button } from 'antd'
import { useState } from 'react'
import { ask } from '#common/program/notify.ts'
import { DbUser } from '#common/user.ts'
import { VlAvatar } from '../kit/fields/Avatar.tsx'
import { useEditor, useEventValue, usePage, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { CommentContent } from './CommentContent.tsx'
import type { CommentStore, ListedComment } from './commentStore.ts'
import { Composer } from './Composer.tsx'

interface HeadProps {
  id: string
  name: string
  time: string
  isNew: boolean
}

function Head({ id, name, time, isNew }: HeadProps) {
  const text = useText()
  const { locale } = usePage().app.intl
  // The raw string goes into dateTime for machines, while the date made from it is written in the
  // page's locale.
  const when = new Date(time)
  return (
    <header>
      <VlAvatar data={{ id, displayName: name }} size={20} popover={{ disabled: true }} />
      <strong>{name}</strong>
      <time dateTime={time}>{when.toLocaleString(locale, { dateStyle: 'short', timeStyle: 'short' })}</time>
      {isNew && (
        <span className="comment-new" role="img" aria-label={text('comment.new')} title={text('comment.new')} />
      )}
    </header>
  )
}

interface Props {
  store: CommentStore
  comment: ListedComment
  /** The answer is written at once, without a button for it. */
  isOpen?: boolean
}

/** One comment with its answers, and what may be done with it. */
export function CommentCard({ store, comment, isOpen }: Props) {
  const text = useText()
  const editor = useEditor()
  // Members are passed on for writing mentions. Reading them through store.changed lets the card
  // follow when the store reports a change.
  const { members } = useEventValue(store.changed, () => store.state)
  const [isReplying, setReplying] = useState(false)
  const [isBusy, setBusy] = useState(false)
  const { id } = DbUser.instance
  const isOwner = (store.drawing.attrs as { ownerId?: string }).ownerId === id
  // Whoever can edit the drawing may resolve a comment, though that right alone isn't enough to
  // delete one.
  const mayResolve = comment.creator === id || isOwner || editor?.drawingCanEdit
  // Takes the author as a parameter because a reply is judged by its own sender: the writer of the
  // comment can't delete somebody else's answer without owning the drawing.
  const mayDelete = (author: string) => author === id || isOwner

  // While busy, the resolve and delete buttons of the comment are disabled, so a second click
  // doesn't start the same work twice.
  const run = async (work: () => Promise<unknown>) => {
    setBusy(true)
    await work()
    setBusy(false)
  }
  // ask gives back the key of the chosen answer, and anything but 'word.delete' leaves the comment
  // or reply as it is.
  const remove = async (question: string, work: () => Promise<unknown>) => {
    if ((await ask(question, ['word.delete', 'noun.dialog.cancel'])) === 'word.delete') await run(work)
  }
  return (
    <article className={comment.resolved ? 'comment resolved' : 'comment'} aria-busy={isBusy}>
      <Head id={comment.creator} name={comment.username} time={comment.createTime} isNew={!comment.read} />
      <CommentContent items={comment.richContent} members={members} />
      {comment.replies.length > 0 && (
        <ul className="comment-replies">
          {comment.replies.map((reply) => (
            <li key={reply.id}>
              <Head id={reply.sender} name={reply.username} time={reply.createTime} isNew={!reply.read} />
              <CommentContent items={reply.richContent} members={members} />
              {mayDelete(reply.sender) && (
                <button
                  type="button"
                  className="comment-remove"
                  aria-label={text('comment.deleteReply')}
                  title={text('comment.deleteReply')}
                  onClick={() => void remove('comment.askDeleteReply', () => store.removeReply(reply))}
                >
                  <Icon name="destroy" size={16} />
                </button>
              )}
            </li>
          ))}
        </ul>
      )}
      {!comment.destroyed && (
        <div className="comment-actions">
          {!isOpen && (
            <Button size="small" type="text" onClick={() => setReplying(!isReplying)}>
              {text('comment.reply')}
            </Button>
          )}
          {mayResolve && (
            <Button
              size="small"
              type="text"
              disabled={isBusy}
              onClick={() => void run(() => store.setResolved(comment, !comment.resolved))}
            >
              {text(comment.resolved ? 'comment.reopen' : 'comment.resolve')}
            </Button>
          )}
          {mayDelete(comment.creator) && (
            <Button
              size="small"
              type="text"
              danger
              disabled={isBusy}
              onClick={() => void remove('comment.askDelete', () => store.remove(comment))}
            >
              {text('word.delete')}
            </Button>
          )}
        </div>
      )}
      {(isOpen || isReplying) && !comment.destroyed && (
        <Composer
          key={comment.id}
          store={store}
          draftKey={comment.id}
          placeholder={text('comment.writeReply')}
          hasFocus
          onSend={async (items) => {
            // The reply field closes after a success and stays open otherwise. With isOpen it
            // stays in both cases, since isReplying isn't what shows it then. The Composer gets
            // the result too.
            const done = await store.reply(comment, items)
            if (done) setReplying(false)
            return done
          }}
        />
      )}
    </article>
  )
}
