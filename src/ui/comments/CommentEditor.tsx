/*
 * An editable field whose content the browser owns: React renders an empty div, and the text and
 * mention nodes are put in and read back by hand. Each input reads the items for onChange and
 * looks for a mention being typed. Its search text then yields the offers, and its range says what
 * the chosen offer will replace. Keys, mouse and the parent's handle share this state, and hide
 * ends a search by clearing both parts together.
 */
import { type KeyboardEvent, type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react'
import type { CommentItem } from '#common/protocol/comments.ts'
import { DbUser } from '#common/user.ts'
import { useText } from '../kit/context.ts'
import { caretIn, insertAt, mentionNode, nodesOf, pendingMention, readItems } from './editable.ts'
import { isNamed } from './memberNames.ts'
import { ALL_USERS, type Member, type Mention, mentionOfAll } from './richContent.ts'

export interface EditorHandle {
  readonly hasFocus: boolean
  focus(): void
  /** Offers the people who can be called. */
  mention(): void
  /** What stands there gives way to this. */
  replace(items: readonly CommentItem[]): void
}

interface Props {
  ref?: Ref<EditorHandle>
  first: readonly CommentItem[]
  members: readonly Member[]
  placeholder: string
  onChange(items: CommentItem[]): void
  /** Enter was pressed; with Shift it begins a new line. */
  onSend(): void
}

/** Writes texts with mentions. The nodes belong to the browser; React only gives them their place. */
export function CommentEditor({ ref, first, members, placeholder, onChange, onSend }: Props) {
  const text = useText()
  const element = useRef<HTMLDivElement>(null)
  const pending = useRef<Range>(undefined)
  // Undefined means that no list is offered; an empty string means that a search has begun with
  // nothing typed yet.
  const [search, setSearch] = useState<string>()
  const [chosen, setChosen] = useState(0)
  const allUsers = text('comment.allUsers')

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was written earlier is put back once
  useLayoutEffect(() => element.current?.replaceChildren(...nodesOf(first, allUsers)), [])

  const ownId = DbUser.instance.id
  const others = members.filter(({ id }) => id !== ownId)
  const fits = (name: string) => isNamed(name, search?.trim() ?? '')
  // Calling everybody is offered first, and just when there is more than one other member. The cut
  // to eight comes after the filter, so typing more can bring up people who were cut off.
  const offers: Mention[] =
    search === undefined
      ? []
      : [
          ...(others.length > 1 && fits(allUsers) ? [mentionOfAll(members, ownId)] : []),
          ...others.filter(({ displayName }) => fits(displayName)).map(toMention),
        ].slice(0, 8)

  const hide = () => {
    pending.current = undefined
    setSearch(undefined)
  }
  const changed = () => {
    if (!element.current) return
    onChange(readItems(element.current))
    const found = pendingMention(element.current)
    pending.current = found?.range
    setSearch(found?.search)
    // The offers may be different now, so the old index could point past them or at somebody else.
    setChosen(0)
  }
  // Puts the mention in place of the pending range, or at the caret if there is none, with a
  // no-break space behind it. Nodes inserted by script raise no input event, so onChange is called
  // here by hand.
  const call = (mention: Mention) => {
    if (!element.current) return
    insertAt(
      element.current,
      [mentionNode(mention, allUsers), document.createTextNode('\u00a0')],
      pending.current ?? caretIn(element.current),
    )
    hide()
    element.current.focus()
    onChange(readItems(element.current))
  }
  useImperativeHandle(ref, () => ({
    get hasFocus() {
      return document.activeElement === element.current
    },
    focus: () => element.current?.focus(),
    mention() {
      // Focus comes first, so that the caret is then looked up in this field. The range is copied
      // to keep it independent of the one caretIn returns.
      element.current?.focus()
      pending.current = element.current ? caretIn(element.current)?.cloneRange() : undefined
      setChosen(0)
      setSearch('')
    },
    replace(items) {
      element.current?.replaceChildren(...nodesOf(items, allUsers))
      // Whoever is writing goes on behind it.
      if (element.current && document.activeElement === element.current) {
        getSelection()?.selectAllChildren(element.current)
        getSelection()?.collapseToEnd()
      }
      hide()
    },
  }))

  const press = (event: KeyboardEvent) => {
    const { key, shiftKey, nativeEvent } = event
    // While an input method composes, Enter and the arrows belong to it; acting on them would send
    // a half-written word.
    if (nativeEvent.isComposing) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[key]
    // Wraps round at both ends: with three offers and the first one chosen, up gives (0 - 1 + 3) %
    // 3 = 2, the last.
    if (offers.length && step) setChosen((chosen + step + offers.length) % offers.length)
    else if (offers.length && (key === 'Enter' || key === 'Tab')) call(offers[chosen])
    else if (search !== undefined && key === 'Escape') {
      hide()
      event.nativeEvent.stopImmediatePropagation()
    } else if (key === 'Enter' && !shiftKey) onSend()
    else {
      // Back to the drawing; what was written stays.
      if (key === 'Escape') element.current?.blur()
      return
    }
    // Reached just by keys that were used here. Letters and Shift with Enter have returned above
    // and keep their default action.
    event.preventDefault()
    event.stopPropagation()
  }

  return (
    <div className="comment-editor">
      <div
        ref={element}
        className="comment-input"
        role="textbox"
        tabIndex={0}
        aria-multiline
        aria-label={placeholder}
        data-placeholder={placeholder}
        contentEditable="plaintext-only"
        suppressContentEditableWarning
        onInput={changed}
        onKeyDown={press}
        onBlur={hide}
      />
      {offers.length > 0 && (
        <ul className="comment-people" role="listbox" aria-label={text('comment.mention')}>
          {offers.map((mention, i) => (
            <li
              key={mention.id || mention.name}
              role="option"
              aria-selected={i === chosen}
              // The caret stays where the mention belongs.
              onMouseDown={(event) => {
                // The default action would take the focus from the field, and its onBlur would
                // drop the list and the pending range.
                event.preventDefault()
                call(mention)
              }}
            >
              {mention.name === ALL_USERS ? allUsers : mention.name}
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}

const toMention = ({ id, displayName: name }: Member): Mention => ({ type: '@', name, id })
