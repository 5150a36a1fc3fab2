/*
 * Shows records as a row of buttons, each with a picture or icon above its name, and reports a
 * click with the id and type of the record. Nothing is kept here: the caller marks the active card
 * through activeId.
 */
import { Icon } from './Icon.tsx'

export interface CardRecord {
  id: string
  name: string
  /** "file" for a drawing, anything else for what holds some. */
  type: string
  thumbnailPath?: string
  icon?: string
}

interface CardItemProps extends Omit<CardRecord, 'id'> {
  active?: boolean
  onClick(): void
}

export function CardItem({ name, type, thumbnailPath, icon, active = false, onClick }: CardItemProps) {
  // Only a "file" with a path gets its picture; any other type shows the icon even when it has
  // one.
  return (
    <button type="button" className="card" aria-pressed={active} title={name} onClick={onClick}>
      <span className="card-picture">
        {type === 'file' && thumbnailPath ? <img src={thumbnailPath} alt="" /> : <Icon name={icon} size={24} />}
      </span>
      <span className="card-name">{name}</span>
    </button>
  )
}

interface CardListProps {
  items: readonly CardRecord[]
  activeId?: string
  /** From a stored path to an address. */
  parseThumbnailPath?(path: string): string
  onClick(id: string, type: string): void
}

/** Files and folders with their pictures. */
export function CardList({ items, activeId, parseThumbnailPath = (path) => path, onClick }: CardListProps) {
  // An absent or empty path skips parseThumbnailPath, so that function can count on a real one.
  return (
    <div className="cards">
      {items.map(({ id, thumbnailPath, ...item }) => (
        <CardItem
          key={id}
          {...item}
          thumbnailPath={thumbnailPath && parseThumbnailPath(thumbnailPath)}
          active={id === activeId}
          onClick={() => onClick(id, item.type)}
        />
      ))}
    </div>
  )
}
