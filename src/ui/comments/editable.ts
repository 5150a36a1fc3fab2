import type { CommentItem } from '#common/protocol/comments.ts'
import { ALL_USERS, isMention, type Mention } from './richContent.ts'

/**
 * Texts and mentions as nodes of an editable element, and back. What others wrote only ever becomes text and attributes
 * of nodes.
 */

export function mentionNode({ name, id }: Mention, allUsers: string): HTMLElement {
  const span = document.createElement('span')
  span.className = 'mention'
  span.contentEditable = 'false'
  Object.assign(span.dataset, { type: '@', name, id })
  span.textContent = `@${name === ALL_USERS ? allUsers : name}`
  return span
}

export const nodesOf = (items: readonly CommentItem[], allUsers: string): Node[] =>
  items.flatMap((item) => {
    if (typeof item === 'string') return document.createTextNode(item)
    return isMention(item) ? mentionNode(item, allUsers) : []
  })

function* itemsIn(parent: Node): Generator<string | Mention> {
  for (const node of parent.childNodes) {
    if (node instanceof Text) yield node.data
    else if (node instanceof HTMLBRElement) yield '\n'
    else if (node instanceof HTMLElement && node.dataset.type === '@')
      yield { type: '@', name: node.dataset.name ?? '', id: node.dataset.id ?? '' }
    else yield* itemsIn(node)
  }
}

/** What stands in the element, neighbouring texts as one. Blanks and line breaks alone are nothing. */
export function readItems(element: Node): CommentItem[] {
  const items: CommentItem[] = []
  for (const item of itemsIn(element)) {
    const last = items.at(-1)
    if (typeof item !== 'string') items.push(item as Mention & CommentItem)
    else if (typeof last === 'string') items[items.length - 1] = last + item
    else if (item) items.push(item)
  }
  // A browser keeps a line open after the last one.
  const last = items.at(-1)
  if (typeof last === 'string') {
    const text = last.trimEnd()
    if (text) items[items.length - 1] = text
    else items.pop()
  }
  return items
}

/** The caret, when it is in the element. */
export function caretIn(element: Node): Range | undefined {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  return range && element.contains(range.startContainer) ? range : undefined
}

/** What is written after an "@" up to the caret, and where it stands. */
export function pendingMention(element: Node): { search: string; range: Range } | undefined {
  const caret = caretIn(element)
  if (!caret?.collapsed || !(caret.startContainer instanceof Text)) return undefined
  const before = caret.startContainer.data.slice(0, caret.startOffset)
  const search = /(?:^|[^\w])@([^@\n]{0,30})$/.exec(before)?.[1]
  if (search === undefined) return undefined
  const range = document.createRange()
  range.setStart(caret.startContainer, caret.startOffset - search.length - 1)
  range.setEnd(caret.startContainer, caret.startOffset)
  return { search, range }
}

function putCaretAfter(node: Node): void {
  const range = document.createRange()
  range.setStartAfter(node)
  range.collapse(true)
  const selection = getSelection()
  selection?.removeAllRanges()
  selection?.addRange(range)
}

/** In place of the range; after the mention that holds it, or at the end when it lies elsewhere. */
export function insertAt(element: HTMLElement, nodes: readonly Node[], range?: Range): void {
  const place = range && element.contains(range.startContainer) ? range : document.createRange()
  if (place !== range) {
    place.selectNodeContents(element)
    place.collapse(false)
  }
  const start = place.startContainer
  const mention = (start instanceof Element ? start : start.parentElement)?.closest('.mention')
  if (mention) {
    place.setStartAfter(mention)
    place.collapse(true)
  }
  place.deleteContents()
  const all = document.createDocumentFragment()
  all.append(...nodes)
  place.insertNode(all)
  const last = nodes.at(-1)
  if (last) putCaretAfter(last)
}
