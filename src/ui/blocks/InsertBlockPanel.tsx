/*
 * Offers the drawing's blocks and the library's symbols in two tabs, with a scale and a rotation
 * shared by both. Choosing a card goes through take, which settles the scale and emits 'apply'
 * with the id; later edits of scale or rotation go through change and emit only those two values.
 * The panel places nothing itself, it only tells its listener what is in hand. Tab and discipline
 * are remembered through lastUsed, while search, look and choice start afresh with each mount.
 */
import { Input, Select, Tabs } from 'antd'
import { useMemo, useState } from 'react'
import { blocksAroundEdited, namedBlocks } from '#commands/block/blockNames.ts'
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { DbSymbol } from '#database/entities/symbol/symbol.ts'
import type { Major } from '#database/library/symbolLibrary.ts'
import { usualScale } from '#database/library/usualScale.ts'
import { AngleField, PlainNumberField } from '../fields/NumberFields.tsx'
import { useEventCount, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { SymbolCards } from '../libraries/SymbolCards.tsx'
import { SymbolLibraryBrowser } from '../libraries/SymbolLibraryBrowser.tsx'
import './blocks.css'

/**
 * The order here is the order in the discipline list. Each value also needs an
 * 'insertBlock.major.' message.
 */
const majors: Major[] = ['arch', 'wsd', 'hvac', 'electric', 'currencyElectrical']
const TAB = 'insertBlock.tab'
const MAJOR = 'insertBlock.major'

/** What may be inserted now: nothing that would contain itself. */
export function insertableBlocks(drawing: DbDrawing): DbExtract[] {
  const around = blocksAroundEdited(drawing)
  return namedBlocks(drawing).filter(({ selId }) => !around.has(selId))
}

/** The blocks of the drawing and the symbols of the library. A click takes one in hand; the drawing asks for its place. */
export default function InsertBlockPanel({ dialog, drawing }: DialogContentProps<{ drawing: DbDrawing }>) {
  const text = useText()
  // Counts completed commits. The number is used only as a dependency below, so that the block
  // list is built again after a commit.
  const changes = useEventCount(drawing.events.onCompleteCommit)
  const [tab, setTab] = useState(() => lastUsed.get<string>(TAB, 'blocks'))
  const [major, setMajor] = useState(() => lastUsed.get<Major>(MAJOR, 'arch'))
  const [search, setSearch] = useState('')
  const [look, setLook] = useState({ scale: 1, rotate: 0 })
  /** Until somebody types a scale, each symbol has its usual one. */
  const [isTyped, setTyped] = useState(false)
  const [chosen, setChosen] = useState<string>()

  // biome-ignore lint/correctness/useExhaustiveDependencies: blocks come and go with commits
  const items = useMemo(
    () =>
      insertableBlocks(drawing)
        .map((block) => ({
          id: block.selId,
          description: block.attrs.name ?? '',
          // A getter, so a block without a stored image is drawn only when its preview is read and
          // not while the list is built.
          get preview() {
            return block.previewImg || block.toPreview()
          },
        }))
        .sort((a, b) => a.description.localeCompare(b.description)),
    [drawing, changes],
  )
  // An empty search leaves an empty string, which every description includes, so the whole list is
  // shown.
  const wanted = search.trim().toLowerCase()
  const take = (id: string, kind: 'extractId' | 'symbolId') => {
    setChosen(id)
    // Only library symbols have a usual scale. A block of the drawing, or a symbol that is not
    // found, falls back to 1.
    const symbol = kind === 'symbolId' ? (drawing.getSymbol(id) as DbSymbol | undefined) : undefined
    const usual = symbol ? usualScale(symbol, major, paperRatio(drawing)).sx : 1
    // If a symbol set the scale to 50 and a block is taken next, the scale returns to 1. Once a
    // scale was typed, it stays for whatever is taken, and the rotation is kept in both cases.
    const next = isTyped ? look : { ...look, scale: usual }
    setLook(next)
    // Both ids are cleared first and the computed key then sets one of them. Taking symbol 'a'
    // after a block thus sends extractId undefined and symbolId 'a', so the two are never set
    // together.
    dialog.emit('apply', { extractId: undefined, symbolId: undefined, [kind]: id, ...next })
  }
  const change = (changes: Partial<typeof look>) => {
    // Emits the same object that goes into state, since look still holds the old values until the
    // next render.
    const next = { ...look, ...changes }
    setLook(next)
    dialog.emit('apply', next)
  }
  return (
    <DraggablePanel
      dialog={dialog}
      title={text('cmd.insertBlock')}
      left={48}
      top={100}
      width={300}
      saveOptions="insertBlockPanel"
    >
      <Tabs
        size="small"
        activeKey={tab}
        onChange={(next) => {
          lastUsed.set(TAB, next)
          setTab(next)
        }}
        items={[
          {
            key: 'blocks',
            label: text('insertBlock.ofDrawing'),
            children: (
              <div className="symbol-library">
                <Input
                  size="small"
                  allowClear
                  placeholder={text('symbolLibrary.search')}
                  aria-label={text('symbolLibrary.search')}
                  value={search}
                  onChange={(event) => setSearch(event.target.value)}
                />
                <SymbolCards
                  label={text('insertBlock.ofDrawing')}
                  areBlocks
                  items={items.filter(({ description }) => description.toLowerCase().includes(wanted))}
                  value={chosen}
                  columns={3}
                  onChange={({ id }) => take(id, 'extractId')}
                />
              </div>
            ),
          },
          {
            key: 'library',
            label: text('insertBlock.library'),
            children: (
              <div className="symbol-library">
                <Select<Major>
                  size="small"
                  aria-label={text('insertBlock.discipline')}
                  value={major}
                  options={majors.map((value) => ({ value, label: text(`insertBlock.major.${value}`) }))}
                  onChange={(next) => {
                    // The discipline is also the key of the library browser below, so a change
                    // mounts a new browser and drops the state of the old one. It also decides the
                    // usual scale of the next symbol taken.
                    lastUsed.set(MAJOR, next)
                    setMajor(next)
                  }}
                />
                <SymbolLibraryBrowser
                  key={major}
                  drawing={drawing}
                  major={major}
                  value={chosen}
                  onChange={({ id }) => take(id, 'symbolId')}
                />
              </div>
            ),
          },
        ]}
      />
      <div className="param-fields">
        <div>
          <label htmlFor="insert-scale">{text('cmd.insertBlock.scale')}</label>
          <PlainNumberField
            id="insert-scale"
            value={look.scale}
            onChange={(scale) => {
              // A scale of 0 would shrink the block to nothing. It is dropped before it counts as
              // typed, so the usual scales stay in force.
              if (scale === 0) return
              setTyped(true)
              change({ scale })
            }}
          />
        </div>
        <div>
          <label htmlFor="insert-rotate">{text('cmd.insertBlock.rotate')}</label>
          <AngleField id="insert-rotate" value={look.rotate} onChange={(rotate) => change({ rotate })} />
        </div>
      </div>
    </DraggablePanel>
  )
}
