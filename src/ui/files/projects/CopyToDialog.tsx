/*
 * Lets the user pick a place or a drawing and, in the create and save modes, makes a drawing there
 * under a name that is proposed until he types one. A ProjectBrowser holds the places, their
 * children and the sorting; the component keeps the choice, the name and the view, and draws the
 * places as a tree or as cards. Both views go through choose, which records the ids, asks for
 * their children and tells the opener. On confirmation the input is checked, then createDrawing
 * and inNewWindow start within the same turn.
 */
import { AppstoreOutlined, BarsOutlined } from '@ant-design/icons'
import { Empty, Input, Segmented, Select, Spin, Tree } from 'antd'
import { useEffect, useRef, useState } from 'react'
import { tell, UserError } from '#common/program/notify.ts'
import { pictureAddress } from '#common/protocol/pictures.ts'
import { useEventCount, usePage, useText } from '../../kit/context.ts'
import { CardList } from '../../kit/fields/CardList.tsx'
import { DialogFrame, pressMain } from '../../kit/dialogs/DialogFrame.tsx'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import { Icon } from '../../kit/fields/Icon.tsx'
import { SearchHeader } from '../../kit/fields/SearchHeader.tsx'
import { createDrawing, inNewWindow } from './createDrawing.ts'
import { genNumberedName, genTargetChineseCopyName, genTargetCopyName } from './names.ts'
import { type ResourceNode, type Sorting, sortings } from './nodes.ts'
import { ProjectBrowser } from './projectBrowser.ts'
import './projects.css'

export interface CopyToInputs {
  /** What the chosen place is for: an empty drawing, a copy of `sourceId`, or whatever the opener does with it. */
  mode: 'create' | 'save' | 'select'
  titleIntlId: string
  /** The drawing that is copied, or beside which a new one is proposed. */
  sourceId?: string
  /** Its name. */
  name?: string
  /** Several can be selected. */
  multiple?: boolean
  /** Drawings are shown and can be selected. */
  allowDrawing?: boolean
  customMenu?: readonly string[]
}

/**
 * Declaration merging adds the panel's name to the shared map, so that its inputs are typed by
 * this key.
 */
declare module '#common/feature.ts' {
  interface PanelInputs {
    'copy-to-dialog': CopyToInputs
  }
}

/**
 * The key is the node's id, so keys that the Tree hands back go straight to the browser's methods.
 */
interface TreeRow {
  key: string
  title: string
  isLeaf: boolean
  icon: React.ReactNode
  children?: TreeRow[]
}

const labels: Readonly<Record<CopyToInputs['mode'], string>> = {
  create: 'copytoDialog.create',
  save: 'word.save',
  select: 'noun.dialog.confirm',
}

/** Where a drawing is to lie, or which one is meant. */
export default function CopyToDialog(props: DialogContentProps<CopyToInputs>) {
  const { dialog, mode, titleIntlId, sourceId, name: sourceName = '', multiple = false, allowDrawing = false } = props
  const text = useText()
  const { app } = usePage()
  const { http } = app.apiService
  // The initializer runs for the first render only: one browser serves the dialog for life, and a
  // later change of customMenu or allowDrawing doesn't reach it.
  const [browser] = useState(
    () => new ProjectBrowser({ http, account: app.options.user.account, allowDrawing, customMenu: props.customMenu }),
  )
  useEventCount(browser.changed)
  const [selected, setSelected] = useState<readonly string[]>([])
  // Undefined until the user types, and so long the proposal follows the chosen place. A field
  // that he empties holds '', which ?? keeps, so the proposal doesn't come back.
  const [typed, setTyped] = useState<string>()
  const [word, setWord] = useState('')
  const [hasCards, setHasCards] = useState(false)
  /** The folder whose cards are shown; none at the top. */
  const [folder, setFolder] = useState('')
  const [isAsked, setIsAsked] = useState(false)
  const needsName = mode !== 'select'

  // Even when several are selected, the first alone decides where the drawing goes and which names
  // are taken.
  const target = browser.nodes.get(selected[0] ?? '')
  const names = browser.namesIn(target?.id ?? '')
  // In English a copy of 'Plan' is 'Plan – copy', or 'Plan – copy1' when that is taken; a new
  // drawing is 'Drawing 1', then 'Drawing 2'.
  const proposed = () => {
    if (mode === 'save') return genTargetCopyName(names, sourceName, text('copytoDialog.copySuffix'))
    const word = text('copytoDialog.newDrawing')
    // The second argument only has to be non-empty: the names are built from word, first without a
    // number, then with 一.
    return app.intl.locale.startsWith('zh')
      ? genTargetChineseCopyName(names, `${word}一`, word)
      : genNumberedName(names, word)
  }
  const name = typed ?? (needsName ? proposed() : '')

  const choose = (ids: readonly string[]) => {
    setSelected(ids)
    // Not awaited, so the choice shows at once; a failed load is logged and the choice stands.
    for (const id of ids) void browser.getChildrenNodes(id).catch((error) => console.warn(error))
    dialog.emit(
      'change',
      ids.flatMap((id) => browser.nodes.get(id) ?? []),
    )
  }

  const isStarted = useRef(false)
  // Without a dependency list the effect runs after every render; the ref lets only the first one
  // through.
  useEffect(() => {
    if (isStarted.current) return
    isStarted.current = true
    void browser.setActiveLeftItem(browser.active).then(() => {
      // There is often only one place.
      if (needsName && browser.projects.length) choose([browser.projects[0].id])
    })
  })

  const confirm = async (): Promise<boolean> => {
    // Set before the checks, so that a refused confirmation shows what is missing.
    setIsAsked(true)
    const wanted = name.trim()
    if (!needsName) return selected.length > 0
    if (!wanted || !target) return false
    try {
      // Not awaited here: the promise goes to inNewWindow, which opens its window in the same turn
      // as the click. With an await in between, the browser could take the window for an unasked
      // one and block it.
      const made = createDrawing(http, {
        name: wanted,
        projectId: target.projectId,
        sourceId: mode === 'save' ? sourceId : undefined,
      })
      // False means that the browser gave no window. The drawing exists all the same, so the user
      // is told its name and the dialog counts as done.
      if (!(await inNewWindow(made))) tell('copytoDialog.made', { name: wanted }, 'success')
      return true
    } catch (error) {
      // Only a UserError carries a message to show; anything else goes on to the caller.
      if (!(error instanceof UserError)) throw error
      tell(error.messageId, error.values, 'error')
      return false
    }
  }

  const search = (next: string) => {
    // The open folder may not be among the results, so the cards begin at the top again.
    setFolder('')
    if (allowDrawing) void browser.handleSearchFile(next)
    else browser.handleSearchProject(next)
  }
  // Where the browser has no children for a node yet, children stays undefined, and the Tree calls
  // loadData when such a row is expanded.
  const rowOf = (node: ResourceNode): TreeRow => ({
    key: node.id,
    title: node.name,
    isLeaf: node.isLeaf,
    icon: <Icon name={node.icon} size={16} />,
    children: browser.below(node.id)?.map(rowOf),
  })
  const rows = browser.top
  // Falls back to the top while the folder's children are not there. An empty array is truthy, so
  // an empty folder shows no cards instead of the top.
  const cards = (folder && browser.below(folder)) || rows
  const open = (id: string, type: string) => {
    // Choosing also asks for the children, which the cards need once the folder is open.
    choose([id])
    if (type !== 'file') setFolder(id)
  }
  // One message at a time, the name first: with a blank name and no place chosen the name is asked
  // for, and the place after it is filled in. In select mode only the place counts.
  const wrong = !isAsked
    ? undefined
    : !name.trim() && needsName
      ? 'copytoDialog.fileNameEmpty'
      : !selected.length
        ? 'copytoDialog.parentEmpty'
        : undefined

  return (
    <DialogFrame
      dialog={dialog}
      name="copy-to"
      header={{ titleIntlId }}
      footer={['cancel', { mode: 'confirm', intlId: labels[mode] }]}
      width={browser.menu.length > 1 ? 600 : 460}
      clickEvent={(button) => button !== 'confirm' || confirm()}
      value={selected.flatMap((id) => browser.nodes.get(id) ?? [])}
    >
      <div className={`copy-to ${browser.menu.length > 1 ? 'with-menu' : ''}`}>
        {browser.menu.length > 1 && (
          <nav>
            {browser.menu.map((item) => (
              <button
                key={item.id}
                type="button"
                aria-pressed={item === browser.active}
                onClick={() => {
                  // Ids of the former list must not stay as the target, so word, folder and choice
                  // are cleared before the other list loads. A typed name is kept. Unlike at the
                  // start, no project is chosen afterwards.
                  setWord('')
                  setFolder('')
                  choose([])
                  void browser.setActiveLeftItem(item)
                }}
              >
                <Icon name={item.icon} size={16} />
                {text(item.intlId)}
              </button>
            ))}
          </nav>
        )}
        <div className="copy-to-places">
          <SearchHeader title={text(browser.active.intlId)} value={word} onChange={setWord} onSearch={search} />
          <div className="copy-to-view">
            <Select<Sorting>
              size="small"
              aria-label={text('copytoDialog.sort')}
              value={browser.sorting}
              options={sortings.map((value) => ({ value, label: text(`copytoDialog.sort.${value}`) }))}
              onChange={(sorting) => browser.setSorting(sorting)}
            />
            <Segmented
              size="small"
              value={hasCards}
              options={[
                { value: false, icon: <BarsOutlined aria-hidden />, title: text('copytoDialog.tree') },
                { value: true, icon: <AppstoreOutlined aria-hidden />, title: text('copytoDialog.cards') },
              ]}
              onChange={setHasCards}
            />
          </div>
          <div className="copy-to-list">
            {browser.loading ? (
              <Spin delay={300} />
            ) : browser.failed || !rows.length ? (
              <Empty
                image={Empty.PRESENTED_IMAGE_SIMPLE}
                description={text(browser.failed ? 'copytoDialog.failed' : 'copytoDialog.nothing')}
              />
            ) : hasCards ? (
              <>
                {folder && (
                  <button type="button" className="copy-to-up" onClick={() => setFolder('')}>
                    <Icon name="up" size={16} />
                    {browser.nodes.get(folder)?.name}
                  </button>
                )}
                <CardList parseThumbnailPath={pictureAddress} items={cards} activeId={selected[0]} onClick={open} />
              </>
            ) : (
              <Tree
                showIcon
                blockNode
                multiple={multiple}
                height={220}
                treeData={rows.map(rowOf)}
                selectedKeys={[...selected]}
                expandedKeys={[...browser.expanded]}
                onExpand={(ids) => browser.setExpanded(ids.map(String))}
                loadData={async ({ key }) => void (await browser.getChildrenNodes(String(key)))}
                onSelect={(ids) => choose(ids.map(String))}
              />
            )}
          </div>
          {needsName && (
            <label className="copy-to-name">
              {text('word.name')}
              <Input
                data-focus
                value={name}
                maxLength={200}
                status={wrong && !name.trim() ? 'error' : undefined}
                onFocus={(event) => event.target.select()}
                onChange={(event) => setTyped(event.target.value)}
                onPressEnter={pressMain}
              />
            </label>
          )}
          {wrong && (
            <div className="name-wrong" role="alert">
              {text(wrong)}
            </div>
          )}
        </div>
      </div>
    </DialogFrame>
  )
}
