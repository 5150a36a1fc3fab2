import { Popover } from 'antd'
import { type CSSProperties, useState } from 'react'
import { DEFAULT_AVATAR_ABBR_NAME_MAX, getAbbrName, getBorderWidth } from './avatarRules.ts'

export interface Person {
  id: string
  displayName: string
  /** Address of a picture. */
  avatar?: string
  organization?: string
}

interface AvatarProps {
  data: Person
  /** In pixels. */
  size?: number
  border?: boolean | number
  /** Who it is, under the pointer. */
  popover?: { disabled?: boolean }
  style?: CSSProperties
}

const GROUNDS = ['accent', 'success', 'warning', 'danger', 'faint'] as const

/** The same person has the same colour in every window. */
const groundOf = (id: string) =>
  `var(--${GROUNDS[[...id].reduce((sum, sign) => sum + (sign.codePointAt(0) ?? 0), 0) % GROUNDS.length]})`

/** A person as a round sign: the picture, else the beginning of the name. */
export function VlAvatar({ data, size = 24, border = false, popover, style }: AvatarProps) {
  const { displayName, organization, avatar } = data
  const [isBroken, setIsBroken] = useState(false)
  const face = (
    <span
      className="avatar"
      role="img"
      aria-label={displayName}
      style={{
        width: size,
        height: size,
        borderWidth: getBorderWidth(border, size),
        fontSize: size * 0.55,
        background: groundOf(data.id),
        ...style,
      }}
    >
      {avatar && !isBroken ? (
        <img src={avatar} alt="" onError={() => setIsBroken(true)} />
      ) : (
        getAbbrName(displayName, DEFAULT_AVATAR_ABBR_NAME_MAX).toUpperCase()
      )}
    </span>
  )
  if (popover?.disabled) return face
  const who = (
    <div className="avatar-who">
      <strong>{displayName}</strong>
      {organization && <span>{organization}</span>}
    </div>
  )
  return <Popover content={who}>{face}</Popover>
}

interface GroupProps {
  data: readonly Person[]
  size?: number
  /** Between neighbours; they overlap when it is below 0. */
  space?: number
  /** The others are one sign with their number. */
  max?: number
}

export function VlAvatarGroup({ data, size = 24, space = -6, max = 4 }: GroupProps) {
  const shown = data.length > max ? data.slice(0, max - 1) : data
  const others = data.slice(shown.length)
  const place = (i: number) => ({ marginInlineStart: i ? space : 0 })
  return (
    <span className="avatars">
      {shown.map((person, i) => (
        <VlAvatar key={person.id} data={person} size={size} border style={place(i)} />
      ))}
      {others.length > 0 && (
        <Popover content={others.map(({ id, displayName }) => <div key={id}>{displayName}</div>)}>
          <span className="avatar" style={{ width: size, height: size, fontSize: size * 0.45, ...place(1) }}>
            +{others.length}
          </span>
        </Popover>
      )}
    </span>
  )
}
