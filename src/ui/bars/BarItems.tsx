import type { BarItem } from '#common/bars.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/Icon.tsx'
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
  const text = useText()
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
  if (!defaultItem)
    return (
      <div className="bar-group">
        <BarItems items={children} {...props} />
      </div>
    )
  const label = text(item.intlId ?? defaultItem.intlId ?? '')
  return (
    <div className="tool-group">
      <BarButton item={defaultItem} {...props} />
      <ToolList className="tool-corner" label={label} title={label} items={children} onPress={props.onPress}>
        <Icon name="down" size={16} />
      </ToolList>
    </div>
  )
}
