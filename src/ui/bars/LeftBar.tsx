/*
 * Draws the vertical bars at both sides of the drawing from the columns that BarState has
 * prepared. Both bars share one path: Columns lays out a column for each entry, and LeftBarItem
 * picks the element by the item's type. The width travels down as a number and decides there
 * whether names and short names appear. The left bar keeps that width in its own state while its
 * edge is dragged, and stores it when the drag ends. What the bars show is read through
 * useBarValue, so it follows the changed event.
 */
import { type PointerEvent, useState } from 'react'
import type { BarItem } from '#common/program/bars.ts'
import { localTexts } from '#common/page/storage.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { startDrag } from '../kit/state/useDrag.ts'
import { BarButton, BarComponentHost } from './BarButton.tsx'
import { BarGroup } from './BarItems.tsx'
import { useBars, useBarValue } from './barState.ts'
import './leftBar.css'
import { leftBarWidth, NARROW, ROOMY, settle, WIDE, WIDTH_KEY } from './leftBarWidth.ts'
import { triggerButton } from './press.ts'
import { Toolbar } from './Toolbar.tsx'

/**
 * A component of its own because it calls a hook, while LeftBarItem shows it only from ROOMY on.
 */
function ShortName({ item }: { item: BarItem }) {
  return <kbd>{useBarValue((bars) => bars.shortNameOf(item))}</kbd>
}

function LeftBarItem({ item, width }: { item: BarItem; width: number }) {
  const isWide = width >= WIDE
  const bars = useBars()
  // Takes the pressed item as an argument, since a group gets the same handler as a single button.
  const press = (pressed: BarItem) => {
    triggerButton(bars.app, pressed)
    // A switch may have changed without a command.
    bars.changed.dispatch()
  }
  if (item.type === 'DIVIDER') return <hr />
  if (item.type === 'COMPONENT') return <BarComponentHost item={item} />
  if (item.type === 'GROUP') return <BarGroup item={item} onPress={press} isNamed={isWide} side="right" />
  return (
    <div className="tool-row">
      <BarButton item={item} onPress={press} isNamed={isWide} />
      {width >= ROOMY && <ShortName item={item} />}
    </div>
  )
}

function Columns({ label, columns, width }: { label: string; columns: readonly BarItem[]; width: number }) {
  return (
    <Toolbar aria-label={label} aria-orientation="vertical">
      {columns.map(({ children = [], key }, i) => (
        <div className="tool-column" key={key ?? i}>
          {children.map((item, at) => (
            <LeftBarItem key={item.key ?? at} item={item} width={width} />
          ))}
        </div>
      ))}
    </Toolbar>
  )
}

/** At the other side of the drawing, for whoever wants it. */
export function RightBar() {
  const text = useText()
  const columns = useBarValue((state) => state.rightColumns)
  // Empty while a drawing is only read or the setting is off. The hooks above must run before this
  // return.
  if (!columns.length) return null
  return (
    <aside className="left-bar right-bar">
      <Columns label={text('noun.customLeftBar.right')} columns={columns} width={NARROW} />
    </aside>
  )
}

/** The tabs of the disciplines, and the tools of the chosen one. */
export function LeftBar() {
  const text = useText()
  const bars = useBars()
  const { app } = bars
  const [width, setWidth] = useState(leftBarWidth)
  const isReading = useBarValue((state) => state.isReading)
  // A string compares by its content, so the same keys count as the same value whichever array
  // holds them.
  const tabs = useBarValue(() => app.getPluginModulesInfo().useds.join())
  const columns = useBarValue((state) => state.columns)
  const selected = useBarValue((state) => state.discipline)
  // Split again before the search: in the joined text, "arc" would also be found inside "arch".
  // The tabs keep the order of the configured groups, not that of the used ones.
  const groups = isReading ? [] : app.menus.leftBarConfigGroup.filter(({ key = '' }) => tabs.split(',').includes(key))
  const isWide = width >= WIDE

  // Each move is added to the width at the start of the drag, because this closure keeps the width
  // of its render. The variable next carries the last settled width to the end of the drag, where
  // the state can't be read from here.
  const resize = (event: PointerEvent<HTMLDivElement>) => {
    let next = width
    startDrag(
      event,
      (dx) => {
        next = settle(width + dx)
        setWidth(next)
      },
      () => localTexts.setItem(WIDTH_KEY, String(next)),
    )
  }

  return (
    <aside className={`left-bar${isWide ? ' wide' : ''}`} style={{ width }}>
      {groups.length > 1 && (
        <div className="left-tabs" role="tablist" aria-orientation="vertical">
          {groups.map(({ key = '', icon, intlId = '' }) => (
            <button
              key={key}
              type="button"
              role="tab"
              aria-selected={key === selected}
              aria-label={text(intlId)}
              data-hint={isWide ? undefined : intlId}
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => app.menus.select(key)}
            >
              <Icon name={icon ?? key} />
              {isWide && <span>{text(intlId)}</span>}
            </button>
          ))}
        </div>
      )}
      <Columns label={text('menu.left')} columns={columns} width={width} />
      <div className="left-bar-edge" onPointerDown={resize} />
    </aside>
  )
}
