/*
 * Lists the versions of a drawing and lets the user open, compare, restore, copy or delete them.
 * Once mounted, the panel has `versions` cache its data and then loads the list; on unmounting it
 * applies the cached data again. Which version is on show is kept in the shared `versions` object,
 * while the list and the latest comparison are local state. Calls that may fail run through
 * `attempt`, and a missing result ends the action or leads to a reload.
 */
import { Button, Dropdown } from 'antd'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { intlHelper, type Language } from '#common/program/messages.ts'
import { ask, tell } from '#common/program/notify.ts'
import { AUTOMATIC_BACKUP, type VersionRecord } from '#common/protocol/versions.ts'
import { comparisonOf } from '#editor/app/comparisonApp.ts'
import type { Differences } from '#editor/app/versionView.ts'
import { useEventCount, useKit, usePage, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { DraggablePanel } from '../kit/dialogs/DraggablePanel.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { usePageState } from '../kit/state/pageState.ts'
import { CHOOSE_DRAWING, type ChosenPlace } from '../references/choice.ts'
import { attempt } from '../kit/state/attempt.ts'
import { inNewWindow } from '../files/projects/createDrawing.ts'
import { DifferenceLegend } from './DifferenceLegend.tsx'
import { numberToChinese, sortVersions } from './versionList.ts'
import './versions.css'

/** Rows without a version stand for the drawing itself. */
type Row = VersionRecord | undefined

/**
 * The versions of the open drawing. While the list is open the drawing is only read; closing it leads back to work in
 * what the drawing is then.
 */
export default function HistoryVersionPanel({ dialog }: DialogContentProps) {
  const text = useText()
  const { app } = usePage()
  const { dialogs } = useKit()
  const { versions } = comparisonOf(app)
  // `versions` lives outside React state, and its `versionId`, `keptEditor` and `spaces` are read
  // while rendering, so its change event has to bring about a new render.
  useEventCount(versions.changed)
  const [, setVisible] = usePageState('historyVersionPanelVisible')
  // Held from the first render on, so that later requests concern the same drawing even when
  // `app.drawing` changes.
  const [drawing] = useState(() => app.drawing)
  const id = drawing?.id ?? ''
  // Undefined until a list has been loaded. The hint that there are no versions appears for an
  // empty list, not while loading.
  const [known, setKnown] = useState<VersionRecord[]>()
  // Undefined means no comparison is on show. Within it, an undefined `first` or `second` stands
  // for the drawing itself.
  const [compared, setCompared] = useState<{ first: Row; second: Row; found: Differences }>()

  // If loading fails, the list known so far stays.
  const reload = useCallback(async () => {
    const all = await attempt(() => app.apiService.getAllVersions(id))
    if (all) setKnown(sortVersions(all))
  }, [app, id])

  useEffect(() => {
    setVisible(true)
    // The list is requested after `cacheData` has finished, not alongside it.
    void versions.cacheData().then(reload)
    // Undoes the setup: the flag goes down, the query keys for a version are removed from the
    // address, and the cached data is applied again.
    return () => {
      setVisible(false)
      for (const key of ['show-version', 'type']) app.removeQueryKey(key)
      void versions.applyCacheData()
    }
  }, [app, versions, reload, setVisible])

  const locale = app.intl.locale
  const times = useMemo(() => new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short' }), [locale])
  // A name of digits alone is a number to be put into words: '12' goes through `numberToChinese`,
  // and if that gives nothing, '12' itself is used. A name such as 'v2' stays as it is, and
  // without a name the type decides the text.
  const nameOf = (version: Row): string => {
    if (!version) return text('noun.version.current')
    const { name, type } = version
    if (!name) return text(type === AUTOMATIC_BACKUP ? 'noun.version.automatic' : 'noun.version.nameless')
    if (!/^\d+$/.test(name)) return name
    const number = numberToChinese(Number(name), intlHelper.language as Language)
    return text('noun.version.numbered', { number: number || name })
  }

  const list = known ?? []
  const shown = list.find(({ versionDrawingId }) => versionDrawingId === versions.versionId)
  // `versionId` is empty while the drawing itself is on show, which matches the row without a
  // version.
  const isShown = (version: Row) => (version?.versionDrawingId ?? '') === versions.versionId
  // Asked of the kept editor, since the one on show may hold a version. Without a kept editor the
  // answer is false.
  const canEdit = versions.keptEditor?.drawingCanEdit === true
  const isOwner = drawing?.attrs.ownerId === app.userId

  // Drops the comparison first, as its legend would not fit what is opened next. The function
  // returns true because a missing result is taken as failure.
  const open = async (version: Row) => {
    setCompared(undefined)
    const isOpen = await attempt(async () => {
      await (version ? versions.openVersion(version.versionDrawingId) : versions.showKept())
      return true
    })
    // Somebody may have deleted it.
    if (!isOpen) await reload()
  }
  const compare = async (version: Row) => {
    setCompared(undefined)
    const found = await attempt(() => versions.startCompare(version?.versionDrawingId ?? id))
    if (!found) return
    // Both are counts of differences. With 3 and 0 the legend appears; with 0 and 0 there is
    // nothing to explain, so the render data is cleared and a message says that the versions are
    // the same.
    if (found.shown || found.other) setCompared({ first: shown, second: version, found })
    else {
      versions.clearCurrentRenderData()
      tell('noun.version.same')
    }
  }
  const restore = async (version: VersionRecord) => {
    const yes = 'noun.version.restore'
    // `ask` gives back the identifier of the chosen button, so cancelling or any other answer ends
    // here.
    if ((await ask('noun.version.askRestore', ['noun.dialog.cancel', yes], { name: nameOf(version) })) !== yes) return
    const isDone = await attempt(async () => {
      await versions.replace((sessionId) => app.apiService.restoreVersion(id, version.id, sessionId))
      return true
    })
    // The panel stays open after a failure, so that the user can try again or choose another
    // version.
    if (isDone) dialog.close()
  }
  const saveAs = (version: VersionRecord) =>
    dialogs.showDialog(CHOOSE_DRAWING, {
      titleIntlId: 'noun.version.saveAsCopy',
      name: String(drawing?.attrs.name ?? ''),
      async onConfirm({ projectId, name }: ChosenPlace) {
        const make = async () => (await app.apiService.saveAsVersion(id, version.id, projectId, name)).id
        // This boolean hides the function `isShown` inside the callback. After a failure it is
        // undefined, which the strict comparison with false below keeps from being announced as a
        // finished copy.
        const isShown = await attempt(() => inNewWindow(make))
        if (isShown === false) tell('copytoDialog.made', { name }, 'success')
      },
    })
  const remove = async (version: VersionRecord) => {
    // Looks up which drawings show this version before asking. If that cannot be found out,
    // nothing is deleted.
    const used = await attempt(() => app.apiService.drawingXrefInformation(version.versionDrawingId))
    if (!used) return
    const yes = 'noun.version.delete'
    const { shownIn } = used
    // A version in use gets a different question, which can name the drawings and their count.
    const question = shownIn.length ? 'noun.version.askDeleteShown' : 'noun.version.askDelete'
    // Whoever may not open a drawing only hears that there is one.
    const names = shownIn.map((one) => one.name ?? '…').join(', ')
    const values = { name: nameOf(version), count: shownIn.length, names }
    if ((await ask(question, ['noun.dialog.cancel', yes], values)) !== yes) return
    const isDone = await attempt(() => app.apiService.deleteHistoryVersion(id, version.id))
    if (!isDone) return
    // A deleted version cannot stay on show, so the drawing itself is opened before the list is
    // loaded again.
    if (isShown(version)) await open(undefined)
    await reload()
  }

  const entriesOf = (version: Row) => {
    const entry = (key: string, run: () => unknown, disabled = false) => ({
      key,
      label: text(`noun.version.${key}`),
      disabled,
      onClick: run,
    })
    // These two apply to the drawing itself as well. They are disabled on the row that is already
    // on show, as it would be opened again or compared with itself.
    const always = [
      entry('open', () => open(version), isShown(version)),
      entry('compare', () => compare(version), isShown(version)),
    ]
    // The drawing itself is not a stored version, so there is nothing to restore, copy or delete.
    if (!version) return always
    return [
      ...always,
      entry('restore', () => restore(version), !canEdit),
      entry('saveAsCopy', () => saveAs(version)),
      entry('delete', () => remove(version), !isOwner),
    ]
  }

  return (
    <DraggablePanel
      dialog={dialog}
      title={text('noun.version.viewAllHistory')}
      left={document.documentElement.clientWidth - 320}
      top={96}
      width={300}
      height={440}
      saveOptions="versions"
    >
      <div className="versions">
        <ul>
          {[undefined, ...list].map((version) => {
            // One menu serves both the right click on the row and the button in it, so the two
            // offer the same entries.
            const menu = { items: entriesOf(version) }
            return (
              <Dropdown key={version?.id ?? ''} trigger={['contextMenu']} menu={menu}>
                <li aria-current={isShown(version)} onDoubleClick={() => void open(version)}>
                  <div>
                    <strong>{nameOf(version)}</strong>
                    {version && (
                      <small>
                        {times.format(version.createdAt)} · {version.creator}
                      </small>
                    )}
                    {version?.description && <p>{version.description}</p>}
                  </div>
                  <Dropdown trigger={['click']} menu={menu}>
                    <Button
                      type="text"
                      size="small"
                      aria-label={text('noun.version.menu', { name: nameOf(version) })}
                      icon={<Icon name="menu" size={16} />}
                    />
                  </Dropdown>
                </li>
              </Dropdown>
            )
          })}
        </ul>
        {known?.length === 0 && canEdit && (
          <p>{text('noun.version.none', { save: text('noun.version.saveToHistory') })}</p>
        )}
        {compared && (
          <DifferenceLegend
            shown={text('noun.version.onlyIn', { name: nameOf(compared.first), count: compared.found.shown })}
            other={text('noun.version.onlyIn', { name: nameOf(compared.second), count: compared.found.other })}
          />
        )}
        {compared && versions.spaces.some(({ name }) => name !== undefined) && (
          <div className="version-spaces">
            {versions.spaces.map(({ name = text('footbar.model'), index, shown, other }) => (
              <Button
                key={`${index} ${name}`}
                size="small"
                disabled={index === undefined}
                type={index === app.editor?.drawing.activeLayoutIndex ? 'primary' : 'default'}
                onClick={() => index !== undefined && app.editor?.switchToLayout(index)}
              >
                {name} ({shown.length + other.length})
              </Button>
            ))}
          </div>
        )}
        <footer>
          {compared && (
            <Button
              onClick={() => {
                // Both steps are needed: the first clears the comparison from the drawing, the
                // second removes the legend, the list of spaces and this button.
                versions.clearCurrentRenderData()
                setCompared(undefined)
              }}
            >
              {text('noun.version.endCompare')}
            </Button>
          )}
          <Button type="primary" onClick={() => dialog.close()}>
            {text(canEdit ? 'noun.version.backToEdit' : 'noun.version.back')}
          </Button>
        </footer>
      </div>
    </DraggablePanel>
  )
}
