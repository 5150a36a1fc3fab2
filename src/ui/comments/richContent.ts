import type { CommentItem } from '#common/protocol/comments.ts'

/** What a comment says, as a list of texts, mentions, voices, pictures and drawn things. */

/** The name of the mention that calls everybody. */
export const ALL_USERS = '$allUsers$'
/** As people type it. */
const TYPED_ALL = '@所有人'

export interface Mention {
  type: '@'
  name: string
  id: string
}

export interface Member {
  id: string
  displayName: string
}

export const isMention = (item: CommentItem): item is Mention & CommentItem =>
  typeof item === 'object' && item.type === '@'

const known = new Set([
  '@',
  'voice',
  'image',
  'cloud line',
  'handDraw',
  'drawCloudLine',
  'HandDrawCmd',
  'textComment',
  'leadDimension',
])
/** Any list in brackets is JSON, but "[1]" is something that people write. */
const isItem = (item: unknown) =>
  typeof item === 'string' || known.has(String((item as { type?: unknown } | null)?.type))

/** Others wrote it: with a field of such a name an object breaks whoever wants to write it or count with it. */
const withoutMethods = (name: string, value: unknown) => (name === 'toString' || name === 'valueOf' ? undefined : value)

function itemList(content: string): CommentItem[] | undefined {
  if (!content.startsWith('[') || !content.endsWith(']')) return undefined
  try {
    const items: unknown = JSON.parse(content, withoutMethods)
    return Array.isArray(items) && items.every(isItem) ? items : undefined
  } catch {
    return undefined
  }
}

const idsOf = (members: readonly Member[], ownId: string) =>
  members
    .filter(({ id, displayName }) => displayName && id !== ownId)
    .map(({ id }) => id)
    .join(',')

/** Everybody but the one who writes. */
export const mentionOfAll = (members: readonly Member[], ownId: string): Mention => ({
  type: '@',
  name: ALL_USERS,
  id: idsOf(members, ownId),
})

/** The items of a stored text. In a plain one mentions are written as "@" and a name. */
export function convertRichContent(content: string, members: readonly Member[], ownId = ''): CommentItem[] {
  const items = itemList(content)
  if (items) return items
  const found: { start: number; end: number; id: string }[] = []
  for (const { id, displayName } of members) {
    if (!displayName) continue
    const typed = `@${displayName}`
    for (let start = content.indexOf(typed); start >= 0; start = content.indexOf(typed, start + 1))
      found.push({ start, end: start + typed.length, id })
  }
  const all = content.indexOf(TYPED_ALL)
  if (all >= 0) found.push({ start: all, end: all + TYPED_ALL.length, id: idsOf(members, ownId) })
  found.sort((a, b) => a.start - b.start)
  const result: CommentItem[] = []
  let done = 0
  for (const { start, end, id } of found) {
    if (start > done) result.push(content.slice(done, start))
    result.push({ type: '@', name: content.slice(start + 1, end), id })
    done = Math.max(done, end)
  }
  if (done < content.length) result.push(content.slice(done))
  return result
}

/** What an item says in letters. `allUsers` is what everybody together is called. */
export function richContentToString(item: CommentItem, members: readonly Member[], allUsers: string): string {
  if (typeof item === 'string') return item
  if (!isMention(item)) return ''
  if (item.name === ALL_USERS) return `@${allUsers}`
  return `@${members.find(({ id }) => id === item.id)?.displayName ?? item.name}`
}
