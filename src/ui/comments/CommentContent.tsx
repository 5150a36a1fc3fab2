/*
 * Turns the mixed items of a comment into elements. An item is tested in turn for plain text, a
 * mention, a voice, a picture and a placed text, and the first match decides; whatever is left
 * shows as an icon with a general label. fieldsOf evens out the two shapes in which voices,
 * pictures and texts arrive.
 */
import { Image } from 'antd'
import type { CommentItem } from '#common/protocol/comments.ts'
import { DbUser } from '#common/user.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { numbered } from './drawn.ts'
import { fileAddress } from '../kit/state/fileAddress.ts'
import { isMention, type Member, richContentToString } from './richContent.ts'
import { VoicePlayer } from './VoicePlayer.tsx'

type Fields = Record<string, any>

/** What was placed in the drawing has its fields in a record of its own, what was written in a panel beside its type. */
const fieldsOf = (item: Exclude<CommentItem, string>, kind: string): Fields => (item[kind] as Fields) ?? item

function Item({ item, members }: { item: CommentItem; members: readonly Member[] }) {
  const text = useText()
  if (typeof item === 'string') return item
  if (isMention(item)) {
    // The id of a mention may list several people with commas. Splitting compares whole ids: user
    // '7' is found in '7,12' but not in '17,12', where a plain text search would match.
    const isMe = String(item.id).split(',').includes(DbUser.instance.id)
    const name = richContentToString(item, members, text('comment.allUsers'))
    return <span className={isMe ? 'mention me' : 'mention'}>{name}</span>
  }
  if (item.type === 'voice') {
    const { url, duration } = fieldsOf(item, 'voice')
    // A missing or unreadable duration gives NaN, which becomes 0.
    return <VoicePlayer address={fileAddress(url)} duration={Number(duration) || 0} />
  }
  if (item.type === 'image') {
    const { path, name } = fieldsOf(item, 'image')
    return <Image className="comment-picture" src={fileAddress(path)} alt={String(name ?? '')} height={64} />
  }
  if (item.type === 'textComment') return <p>{String(fieldsOf(item, 'text').content ?? '')}</p>
  return (
    <span className="comment-drawn">
      <Icon name={item.type === 'drawCloudLine' ? 'commentCloud' : 'commentStroke'} size={16} />
      {text('comment.drawn')}
    </span>
  )
}

export function CommentContent({ items, members }: { items: readonly CommentItem[]; members: readonly Member[] }) {
  return (
    <div className="comment-content">
      {numbered(items).map(({ key, part }) => (
        <Item key={key} item={part} members={members} />
      ))}
    </div>
  )
}
