/*
 * Lets the user drag tools between a palette and drafts of three bars, with a second tab for the
 * strip below the drawing. A press on a card starts a drag, findDrop turns the pointer's place
 * into a list and an index, and endDrag changes the draft arrays in place, after which redraw
 * shows them. The drafts are copies, so the bars in the menus change only when the dialog is
 * confirmed; the strip's tab passes its changes on at once.
 */
import { Button, Input, Tabs } from 'antd'
import { type PointerEvent, useMemo, useReducer, useState } from 'react'
import type { BarItem } from '#common/program/bars.ts'
import { getLeftBarData } from '../leftBar.ts'
import { usePage, useText } from '../../kit/context.ts'
import { DialogFrame } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import { startDrag } from '../../kit/state/useDrag.ts'
import {
  type Drafts,
  getAllKeysFromBarMenuLayouts,
  getKeySetFromBarItems,
  handleConfirm,
  handleReset,
  keepRoom,
  openDrafts,
  tablesOf,
} from './customBars.ts'
import './customBars.css'
import { calcNewOffsetStatus, type Drag, type Drop, type DropArea, endDrag } from './dragging.ts'
import { CustomToolPicker } from './CustomToolPicker.tsx'

/** A list of a draft by its path, such as "leftBarDataDraft.0". */
const listAt = (drafts: Drafts, path: string): BarItem[] => {
  // The first part names the bar, each further one an index to step into: "leftBarDataDraft.0.2"
  // gives the children of the third item in the first left column. Missing children are created
  // and stored on the item, so that what is dropped into the returned array ends up in the draft.
  // Each index must exist.
  const [bar, ...indices] = path.split('.')
  let list = drafts[bar as keyof Drafts]
  for (const index of indices) list = list[Number(index)].children ??= []
  return list
}

const LABELS: Record<keyof Drafts, string> = {
  topBarDataDraft: 'noun.customLeftBar.top',
  leftBarDataDraft: 'noun.customLeftBar.left',
  rightBarDataDraft: 'noun.customLeftBar.right',
}

/**
 * The place that the next drop would take. The area is also the class name that marks the card
 * there.
 */
interface Hover {
  path: string
  index: number
  area: DropArea
}

interface ListProps {
  path: string
  items: readonly BarItem[]
  hover?: Hover
  onDrag(event: PointerEvent<HTMLElement>, path: string, index: number): void
}

function Card({ item }: { item: BarItem }) {
  const text = useText()
  return (
    <>
      <Icon name={item.icon} size={16} />
      <span>{text(item.intlId ?? '')}</span>
    </>
  )
}

/** The tools of a column, of the bar in the header or of a group. */
function DraftList({ path, items, hover, onDrag }: ListProps) {
  return (
    <ul className="draft-list" data-list={path}>
      {items.map((item, index) => {
        // Only the card with the same path and index is marked. The room behind the cards has the
        // index list.length, so no card lights up for it.
        const area = hover?.path === path && hover.index === index ? hover.area : ''
        return (
          <li
            key={item.key}
            className={`tool-card ${area}`}
            data-path={path}
            data-index={index}
            onPointerDown={(event) => onDrag(event, path, index)}
          >
            <div>
              <Card item={item} />
            </div>
            {item.type === 'GROUP' && (
              <DraftList path={`${path}.${index}`} items={item.children ?? []} hover={hover} onDrag={onDrag} />
            )}
          </li>
        )
      })}
    </ul>
  )
}

/** The user puts tools from the list of all of them into three bars. */
export default function CustomBars({ dialog }: DialogContentProps) {
  const text = useText()
  const { app } = usePage()
  const { registries } = app
  const tables = useMemo(() => tablesOf(app), [app])
  // One object for as long as the dialog is open. It is changed in place and never set anew, so
  // React doesn't notice a change by itself.
  const [drafts] = useState(() => openDrafts(app))
  // Must be called after each change of the drafts, or the old cards stay on the screen.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  const [hover, setHover] = useState<Hover>()
  const [search, setSearch] = useState('')

  // Marks tools of the palette that some bar has, those inside groups included. They can still be
  // dragged in again.
  const inUse = new Set([
    ...getAllKeysFromBarMenuLayouts([...drafts.leftBarDataDraft, ...drafts.rightBarDataDraft]),
    ...getKeySetFromBarItems(drafts.topBarDataDraft),
  ])

  /** What lies under the pointer: a card, the room behind the cards of a list, or the palette, which takes tools back. */
  const findDrop = (x: number, y: number, dragged: BarItem | string): (Drop & Hover) | undefined => {
    const under = document.elementFromPoint(x, y)
    // The nearest match wins: a card within a group before the group, and a list where the pointer
    // is between its cards. Cards of the palette have no data-path and so don't count here.
    const card = under?.closest<HTMLElement>('.tool-card[data-path], .draft-list')
    // A drop without a list makes endDrag only remove the tool from where it came. The empty path
    // matches no list, so nothing is marked.
    if (!card) return under?.closest('.tool-palette') ? { path: '', index: 0, area: 'prev' } : undefined
    const path = card.dataset.path ?? card.dataset.list ?? ''
    const list = listAt(drafts, path)
    // Behind three cards this gives index 3 with "prev", so endDrag inserts at 3, the end.
    if (card.dataset.index === undefined) return { path, list, index: list.length, area: 'prev' }
    const face = (card.firstElementChild ?? card).getBoundingClientRect()
    // A column's path has two parts and the header bar's has one; anything longer is inside a
    // group. Cards there get a threshold of 0 and take a tool before or after them, not into them.
    // The same goes for the part of a group's card below its face, where its own list is.
    const isNested = path.split('.').length > (path.startsWith('top') ? 1 : 2)
    const area = calcNewOffsetStatus({ x, y }, card.getBoundingClientRect(), dragged, {
      dir: path === 'topBarDataDraft' ? 'row' : 'column',
      centerAreaThreshold: isNested || y > face.bottom ? 0 : 0.5,
    })
    return { path, list, index: Number(card.dataset.index), area }
  }

  const drag = (event: PointerEvent<HTMLElement>, source: Drag) => {
    // Cards of a group lie inside the group's card. Without this the press would reach that one
    // too and start a second drag, of the whole group.
    event.stopPropagation()
    const { clientX, clientY, currentTarget: card } = event
    let ghost: HTMLElement | undefined
    let drop: (Drop & Hover) | undefined
    startDrag(
      event,
      (dx, dy) => {
        if (!ghost) {
          // Less than 4 pixels is still a press: (3, 2) is about 3.6 and does nothing, (3, 3) is
          // about 4.2 and starts the drag. Once the ghost is there, small distances count as well.
          if (Math.hypot(dx, dy) < 4) return
          // Only the face is cloned, so a group is dragged without the list of its tools.
          ghost = card.firstElementChild?.cloneNode(true) as HTMLElement
          ghost.className = 'tool-ghost'
          document.body.append(ghost)
        }
        ghost.style.transform = `translate(${clientX + dx + 8}px, ${clientY + dy + 8}px)`
        drop = findDrop(clientX + dx, clientY + dy, source.data)
        setHover(drop)
      },
      (isScrolling) => {
        ghost?.remove()
        setHover(undefined)
        // There is no drop if the pointer hardly moved or was last over neither a list nor the
        // palette. A palette tool let go over the palette has no list at either end, so nothing
        // would change.
        if (isScrolling || !drop || (!drop.list && !source.list)) return
        // The callback is for tools of the palette, which are dragged as a key; cards of a bar
        // bring their item along. False means that all is as before.
        if (!endDrag(source, drop, (key) => getLeftBarData(key, tables))) return
        // The drop may have filled the last column or emptied another. Emptied ones go, and each
        // side ends with a new empty one.
        keepRoom(drafts)
        redraw()
      },
    )
  }
  const dragDraft: ListProps['onDrag'] = (event, path, index) => {
    // listAt gives the same array here and in findDrop, and endDrag compares the two to tell a
    // move within one list from a move between lists.
    const list = listAt(drafts, path)
    drag(event, { data: list[index], list, index })
  }

  const wanted = search.trim().toLowerCase()
  // An empty search is part of every text and so keeps every tool. Groups left without tools
  // vanish, and the others are spread into new objects so that the tables stay whole.
  const groups = [...tables.GENERAL_GROUPS.values()].flatMap((group) => {
    const children = (group.children ?? []).filter(({ intlId = '' }) => text(intlId).toLowerCase().includes(wanted))
    return children.length ? { ...group, children } : []
  })
  const columnsOf = (bar: 'leftBarDataDraft' | 'rightBarDataDraft') => (
    <section>
      <h3>{text(LABELS[bar])}</h3>
      <div className="draft-columns">
        {drafts[bar].map((column, i) => (
          <DraftList
            key={column.key}
            path={`${bar}.${i}`}
            items={column.children ?? []}
            hover={hover}
            onDrag={dragDraft}
          />
        ))}
      </div>
    </section>
  )

  const bars = (
    <div className="custom-bars">
      <section className="tool-palette">
        <Input
          size="small"
          allowClear
          placeholder={text('noun.customLeftBar.search')}
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
        <div>
          {groups.map((group) => (
            <ul key={group.key}>
              <h3>{text(group.intlId ?? '')}</h3>
              {group.children?.map((item) => (
                <li
                  key={item.key}
                  className={`tool-card${inUse.has(item.key ?? '') ? ' tool-active' : ''}`}
                  onPointerDown={(event) => drag(event, { data: item.key ?? '', index: 0 })}
                >
                  <div>
                    <Card item={item} />
                  </div>
                </li>
              ))}
            </ul>
          ))}
        </div>
      </section>
      <div className="tool-drafts">
        <section>
          <h3>{text(LABELS.topBarDataDraft)}</h3>
          <div className="draft-row">
            <DraftList path="topBarDataDraft" items={drafts.topBarDataDraft} hover={hover} onDrag={dragDraft} />
          </div>
        </section>
        {columnsOf('leftBarDataDraft')}
        {columnsOf('rightBarDataDraft')}
      </div>
      <p>
        <Icon name="info" size={16} />
        {text('noun.customLeftBar.dragAndAddNewCmd')} {text('noun.customLeftBar.sortOrRemoveCmd')}
        <Button
          size="small"
          onClick={() => {
            // Resets the drafts alone; the bars in use follow when the dialog is confirmed.
            handleReset(drafts, registries.tools)
            redraw()
          }}
        >
          {text('noun.customLeftBar.reset')}
        </Button>
      </p>
    </div>
  )
  return (
    <DialogFrame
      dialog={dialog}
      header={{ titleIntlId: 'cmd.customLeftBar' }}
      footer={['cancel', 'confirm']}
      width={760}
      clickEvent={(mode) => (mode === 'confirm' ? handleConfirm(app, drafts) : undefined)}
    >
      <Tabs
        size="small"
        items={[
          { key: 'bars', label: text('noun.toolbar'), children: bars },
          { key: 'strip', label: text('noun.customLeftBar.strip'), children: <CustomToolPicker /> },
        ]}
      />
    </DialogFrame>
  )
}
