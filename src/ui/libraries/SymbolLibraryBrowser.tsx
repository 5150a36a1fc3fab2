import { Button, Input, Segmented, Spin } from 'antd'
import { useEffect, useState } from 'react'
import { lastUsed } from '#commands/framework/lastUsed.ts'
import { messageOfName, shownName } from '#common/storedNames.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type FolderNode, type PreviewItem, SymbolSourceType } from '#database/library/symbolLibrary.ts'
import { useEventValue, useKit, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import { TreeListSelect } from '../kit/fields/TreeListSelect.tsx'
import { FAVORITES, type LibraryChoice, LibraryState, RECENT } from './libraryState.ts'
import { SymbolCards } from './SymbolCards.tsx'
import './libraries.css'

interface Props extends Omit<LibraryChoice, 'name'> {
  drawing: DbDrawing
  /** Places with the same name share their favourites and what was chosen last; without one those of the library. */
  name?: string
  /** The identifier of the chosen symbol. */
  value?: string
  /** The folder inside which is open until somebody has chosen. */
  begins?: string
  /** By then the drawing has the symbol. */
  onChange(symbol: PreviewItem): void
  /** After a double click. */
  onConfirm?(symbol: PreviewItem): void
  /** Without a `value` the symbol of last time is chosen, else the first one. */
  picksFirst?: boolean
}

interface TreeItem {
  value: string
  title: string
  isLeaf: boolean
  children?: TreeItem[]
}

/** Folders of users that are called as one of the program say whose they are. */
const ownWords = {
  [SymbolSourceType.enterprise]: 'symbolLibrary.ofCompany',
  [SymbolSourceType.personal]: 'symbolLibrary.mine',
}

const treeItem = ({ id, label, children, hasRequested, hasSubFolders }: FolderNode): TreeItem => ({
  value: id,
  title: shownName(label),
  isLeaf: !hasSubFolders,
  ...(hasRequested && { children: children.map(treeItem) }),
})

const LAYOUT = 'symbolListLayout'
const layouts = [2, 3, 4].map((columns) => `${columns}x${columns}`)

/**
 * Picks a symbol of the library from its picture. It takes the width of its panel, and beside the drawing it needs no
 * more than which library is meant:
 *
 *     <SymbolLibraryBrowser drawing={drawing} major="arch" folder="二维门库" value={symbolId} onChange={({ id }) => …} />
 */
export function SymbolLibraryBrowser(props: Props) {
  const { drawing, major, folder, arrangement, begins, name, value, onChange, onConfirm, picksFirst } = props
  const text = useText()
  const { dialogs } = useKit()
  const key = name ?? [major, folder].filter(Boolean).join('.')
  const [state, setState] = useState<LibraryState>()
  const [search, setSearch] = useState('')
  const [layout, setLayout] = useState(() => lastUsed.get<string>(LAYOUT, '3x3'))
  useEffect(() => {
    const made = new LibraryState(drawing, { major, folder, arrangement, begins, name: key })
    setState(made)
    void made.start()
  }, [drawing, major, folder, arrangement, begins, key])
  const content = useEventValue(state?.changed, () => state?.content)
  const items = content?.items
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each folder
  useEffect(() => {
    if (!picksFirst || value || !items?.length) return
    onChange(items.find(({ id }) => id === state?.lastSymbolId) ?? items[0])
  }, [items])
  if (!state || !items) return null

  const { folders, folderId, favorites, isLoading, isFailed } = content
  const rootItem = (folder: FolderNode): TreeItem => {
    const item = treeItem(folder)
    const source = state.sourceOf(folder.id)
    if (source === SymbolSourceType.system || !messageOfName(folder.label)) return item
    return { ...item, title: text(ownWords[source], { name: item.title }) }
  }
  const wanted = search.trim().toLowerCase()
  // What is open is found at once, the rest as it comes.
  const searched = wanted && content.all ? content.all : items
  const shown = searched.filter(({ description = '' }) =>
    `${shownName(description)}\n${description}`.toLowerCase().includes(wanted),
  )
  const chosen = value ?? state.lastSymbolId
  const isFavorite = chosen !== undefined && favorites.has(chosen)
  const star = text(isFavorite ? 'symbolLibrary.removeFavorite' : 'symbolLibrary.addFavorite')
  const choose = (item: PreviewItem) => {
    state.remember({ checkedSymbolId: item.id })
    onChange(item)
  }
  return (
    <div className="symbol-library">
      <div>
        <TreeListSelect
          size="small"
          aria-label={text('symbolLibrary.folder')}
          popupMatchSelectWidth={false}
          value={folderId}
          treeDefaultExpandedKeys={folders.flatMap(({ id, isGroup }) => (isGroup ? id : []))}
          treeData={[
            { value: FAVORITES, title: text('symbolLibrary.favorites'), isLeaf: true },
            { value: RECENT, title: text('symbolLibrary.recent'), isLeaf: true },
            ...folders.map(rootItem),
          ]}
          loadData={(node) => state.expand(String(node.value))}
          onChange={(id: string) => void state.choose(id)}
        />
        <button
          type="button"
          className="tool"
          aria-label={star}
          title={star}
          aria-pressed={isFavorite}
          disabled={!chosen}
          onClick={() => chosen && void state.toggleFavorite(chosen)}
        >
          <Icon name={isFavorite ? 'favoriteOn' : 'favorite'} size={16} />
        </button>
        {!folder && (
          <button
            type="button"
            className="tool"
            aria-label={text('symbolLibrary.newFolder')}
            title={text('symbolLibrary.newFolder')}
            onClick={() =>
              dialogs.showDialog('name-dialog', {
                titleIntlId: 'symbolLibrary.newFolder',
                taken: state.namesBesideNew,
                onSave: (wanted) => void state.createFolder(wanted),
              })
            }
          >
            <Icon name="newFolder" size={16} />
          </button>
        )}
      </div>
      <div>
        <Input
          size="small"
          allowClear
          placeholder={text('symbolLibrary.search')}
          aria-label={text('symbolLibrary.search')}
          value={search}
          onChange={(event) => {
            setSearch(event.target.value)
            if (event.target.value.trim()) void state.searchAll()
          }}
        />
        <Segmented<string>
          size="small"
          aria-label={text('symbolLibrary.layout')}
          value={layout}
          options={layouts.map((one) => ({ value: one, label: one[0] }))}
          onChange={(next) => {
            lastUsed.set(LAYOUT, next)
            setLayout(next)
          }}
        />
      </div>
      {isFailed ? (
        <p role="alert">
          {text('symbolLibrary.failed')}{' '}
          <Button size="small" onClick={() => void state.start()}>
            {text('noun.retry')}
          </Button>
        </p>
      ) : (
        <Spin spinning={isLoading} delay={200}>
          {/* Nobody knows yet whether there is nothing. */}
          {isLoading && !items.length ? (
            <p className="symbol-none">…</p>
          ) : (
            <SymbolCards
              label={text('symbolLibrary.symbols')}
              items={shown}
              value={chosen}
              columns={Number.parseInt(layout, 10)}
              onChange={choose}
              onConfirm={onConfirm}
            />
          )}
        </Spin>
      )}
    </div>
  )
}
