import type { MouseEvent } from 'react'
import type { BarItem } from '#common/program/bars.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { BarButton, BarComponentHost } from './BarButton.tsx'
import './bars.css'
import { ToolList } from './ToolList.tsx'

interface Props {
  items: readonly BarItem[]
  onPress(item: BarItem): void
  iconSize?: 16 | 20 | 24
}

/** Draws a prepared configuration: layouts in each other, groups set apart, buttons and named components. */
export function BarItems({ items, ...props }: Props) {
  return items.map((item, i) => <AnyItem key={item.key ?? item.component ?? i} item={item} {...props} />)
}

function AnyItem({ item, ...props }: Omit<Props, 'items'> & { item: BarItem }) {
  const { type, children = [], defaultItem, mode = 'left', percent } = item
  if (type === 'DIVIDER') return <hr className="bar-divider" />
  if (type === 'COMPONENT') return <BarComponentHost item={item} />
  if (type === 'BUTTON') return <BarButton item={item} {...props} />
  if (type === 'LAYOUT')
    return (
      <div className={`bar-layout ${mode}`} style={percent === undefined ? undefined : { width: `${percent}%` }}>
        <BarItems items={children} {...props} />
      </div>
    )
  if (item.icon || defaultItem) return <BarGroup item={item} {...props} />
  return (
    <div className="bar-group">
      <BarItems items={children} {...props} />
    </div>
  )
}

interface GroupProps extends Omit<Props, 'items'> {
  item: BarItem
  /** With its name beside the icon. */
  isNamed?: boolean
  side?: 'below' | 'right'
}

/** Also a long press or the right button opens the list. */
function openList(event: MouseEvent<HTMLElement>): void {
  event.preventDefault()
  event.currentTarget.querySelector<HTMLElement>('[popover]')?.showPopover()
}

/** Tools behind one sign, or behind the one that stands for them all: then the corner opens the list. */
export function BarGroup({ item, onPress, iconSize = 20, isNamed, side }: GroupProps) {
  const text = useText()
  const { defaultItem, children = [] } = item
  const label = text(item.intlId ?? defaultItem?.intlId ?? '')
  return (
    <div className="tool-group" role="presentation" onContextMenu={openList}>
      {defaultItem && <BarButton item={defaultItem} onPress={onPress} iconSize={iconSize} isNamed={isNamed} />}
      <ToolList
        className={defaultItem ? 'tool-corner' : `tool grouped${isNamed ? ' named' : ''}`}
        label={label}
        title={label}
        items={children}
        onPress={onPress}
        side={side}
        hint={defaultItem ? undefined : item.intlId}
      >
        {!defaultItem && <Icon name={item.icon} size={iconSize} />}
        {!defaultItem && isNamed && <span>{label}</span>}
      </ToolList>
    </div>
  )
}
