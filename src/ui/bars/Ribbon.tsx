/*
 * Draws the ribbon in two separate parts, the tabs and the regions of the active tab, both fed by
 * BarState. The ribbon measures its inner width and hands it to fitRegions, which returns an
 * arrangement for each region: large tools, rows of small ones, and the rest for a list. A press
 * goes to the press method of BarState, which replaces the tabs and dispatches changed, so the
 * regions are fitted anew when their data is new.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { BarItem } from '#common/program/bars.ts'
import { useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { BarButton, BarComponentHost } from './BarButton.tsx'
import { BarGroup } from './BarItems.tsx'
import { useBars, useBarValue } from './barState.ts'
import { type Arrangement, fitRegions, SMALL, SMALL_TOUCHED } from './ribbon.ts'
import './ribbon.css'
import { textMeter } from './textWidth.ts'
import { Toolbar } from './Toolbar.tsx'
import { ToolList } from './ToolList.tsx'
import { useSidewaysWheel } from './useSidewaysWheel.ts'

/**
 * Asked at each fitting and not watched: another pointer alone doesn't arrange the tools again.
 */
const isTouched = () => matchMedia('(pointer: coarse)').matches

/** The tabs stand in the header. */
export function RibbonTabs() {
  // A double click comes after two single ones, so choose unfolds the ribbon first and fold has
  // the last word. The next single click opens it again.
  const bars = useBars()
  const tabs = useBarValue(({ tabs }) => tabs)
  const active = useBarValue(({ active }) => active)
  return (
    <div className="ribbon-tabs" role="tablist">
      {tabs.map(({ key, title }) => (
        <button
          key={key}
          type="button"
          role="tab"
          aria-selected={key === active}
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => bars.choose(key)}
          onDoubleClick={() => bars.fold()}
        >
          {title}
        </button>
      ))}
    </div>
  )
}

function RibbonItem({ item, isLarge }: { item: BarItem; isLarge?: boolean }) {
  // It can be taken off the object because it is an arrow function in a field and keeps its this.
  const { press } = useBars()
  if (item.type === 'COMPONENT') return <BarComponentHost item={item} />
  const Tool = item.type === 'GROUP' ? BarGroup : BarButton
  return <Tool item={item} onPress={press} isNamed={isLarge} iconSize={isLarge ? 24 : 20} />
}

function Region({ title, arrangement }: { title: string; arrangement: Arrangement }) {
  const bars = useBars()
  const { large, rows, rest } = arrangement
  return (
    <div className="ribbon-region" role="group" aria-label={title}>
      {large.map((item) => (
        <RibbonItem key={item.key} item={item} isLarge />
      ))}
      <div className="ribbon-rows">
        {rows.map((row) => (
          <div key={row === rows[0] ? 'upper' : 'lower'}>
            {row.map((item) => (
              <RibbonItem key={item.key ?? item.component} item={item} />
            ))}
          </div>
        ))}
      </div>
      {rest.length > 0 && (
        <ToolList className="ribbon-more" label={title} title={title} items={rest} onPress={bars.press}>
          <Icon name="down" size={16} />
        </ToolList>
      )}
    </div>
  )
}

/** The regions of the chosen tab. What finds no room stands in their lists. */
export function Ribbon() {
  const text = useText()
  const element = useRef<HTMLDivElement>(null)
  const [room, setRoom] = useState(innerWidth)
  // Undefined when no tab has the active key, as when there are no tabs at all. Then the toolbar
  // stays empty.
  const regions = useBarValue(({ tabs, active }) => tabs.find(({ key }) => key === active)?.configData)
  useLayoutEffect(() => {
    const bar = element.current
    if (!bar) return
    // The first picture has its tools where they stay.
    const { paddingLeft, paddingRight } = getComputedStyle(bar)
    // The width inside the padding, as contentRect gives it below. With clientWidth 1200 and 12
    // pixels of padding at each side, both say 1176. It replaces the guess from innerWidth before
    // anything is painted.
    setRoom(bar.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight))
    const resized = new ResizeObserver(([{ contentRect }]) => setRoom(contentRect.width))
    resized.observe(bar)
    return () => resized.disconnect()
  }, [])
  // The fields stay however narrow the window is.
  useSidewaysWheel(element)
  // Kept for the life of the component, so that it doesn't cause a new fitting by itself.
  const measure = useMemo(() => textMeter(), [])
  const fitted = useMemo(
    () => fitRegions(regions ?? [], (id) => measure(text(id)), room, isTouched() ? SMALL_TOUCHED : SMALL),
    [regions, room, text, measure],
  )
  return (
    <div className="ribbon" ref={element}>
      <Toolbar aria-label={text('menu.ribbon')}>
        {regions?.map(({ regionName }, i) => (
          <Region key={regionName} title={regionName} arrangement={fitted[i]} />
        ))}
      </Toolbar>
    </div>
  )
}
