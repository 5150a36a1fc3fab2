/*
 * Draws the pieces of the header from the app, the page state and the kit's contexts, and listens
 * to events for values that change while the page stands. Presses that run a program action go
 * through headerButtonClick, while the menu, the language list and the mode list handle entries of
 * their own in place. The exports are spread into ownComponents, so their names are the ones by
 * which bars place them, and renaming one changes that table. CommitState stands behind two of
 * them, which divide the states of one queue between a short word and a longer message.
 */
import { Button } from 'antd'
import type { BarItem } from '#common/program/bars.ts'
import { END_KEY, EndEnum } from '#common/page/device.ts'
import type { EventManager } from '#common/events.ts'
import { chooseLanguage, LANGUAGE_LOCALES } from '#common/program/messages.ts'
import { tell } from '#common/program/notify.ts'
import { localTexts } from '#common/page/storage.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import type { QueueState } from '#database/commit/sending/queue.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { useBars, useBarValue } from '../bars/barState.ts'
import { headerButtonClick } from '../bars/press.ts'
import { ToolList } from '../bars/ToolList.tsx'
import { useEditor, useEventValue, useKit, usePage, useText } from '../kit/context.ts'
import { VlAvatarGroup } from '../kit/fields/Avatar.tsx'
import { Icon } from '../kit/fields/Icon.tsx'
import { usePageState } from '../kit/state/pageState.ts'
import { withLoading } from '../kit/state/withLoading.ts'
import { isOffered } from './drawingMenu.ts'
import { useSystemInfo } from './systemInfo.ts'

/** The parts of the header that are no buttons. */

const PRODUCT = 'Velmora CAD'

export function HeaderLogo() {
  const text = useText()
  const { app } = usePage()
  const { logo } = useSystemInfo()
  // A logo from the app's own settings goes before the server's. The server's word 'default'
  // becomes undefined, so it ends at the built-in icon and not as the address of an image.
  const own = app.appSetting.customHeaderLogo ?? (logo === 'default' ? undefined : logo)
  return (
    <a className="header-logo" href="/" aria-label={PRODUCT} title={text('menu.drawings')}>
      {own ? <img src={own} alt="" /> : <Icon name="logo" />}
    </a>
  )
}

/** Says whether the drawing has anything in common with one that was stored as a file. */
function compareWithFile(app: VelmoraApp): void {
  const input = document.createElement('input')
  input.type = 'file'
  input.onchange = async () => {
    const [file] = input.files ?? []
    if (!file) return
    // Loading the reader, unpacking and comparing form one promise, so withLoading spans them all
    // and one catch covers a failure in any step.
    const compare = async () => {
      const { drawingIn } = await import('../files/drawingPackage.ts')
      // A file for which drawingIn gives nothing is compared as it is.
      return app.diffDrawing((await drawingIn(file)) ?? file)
    }
    const status = await withLoading(compare()).catch((error) => {
      console.warn(error)
      return undefined
    })
    // Undefined stands for failure, so it is tested before the truth of the status: a true one
    // tells that nothing is in common, a false one that something is.
    if (status === undefined) tell('tips.compare.unreadable', {}, 'error')
    else tell(status ? 'tips.compare.nothing' : 'tips.compare.common')
  }
  input.click()
}

/** What concerns the drawing as a whole. Features put their entries here. */
export function DrawingHelper() {
  const text = useText()
  const { app, device } = useBars()
  const { theme, dialogs } = useKit()
  const isDark = useEventValue(theme?.changed, () => theme?.name === 'dark')
  // The item objects themselves are the keys. The list gets these same objects and a press finds
  // its action by identity, so an equal copy of an item would miss it.
  const entries = new Map<BarItem, () => void>([
    [{ type: 'BUTTON', key: 'Drawings', icon: 'drawing', intlId: 'menu.drawings' }, () => location.assign('/')],
    [{ type: 'BUTTON', key: 'DiffDmp', icon: 'compareFile', intlId: 'menu.compareFile' }, () => compareWithFile(app)],
    [
      {
        type: 'BUTTON',
        key: 'Theme',
        icon: isDark ? 'sun' : 'moon',
        intlId: isDark ? 'menu.theme.light' : 'menu.theme.dark',
      },
      () => theme?.choose(isDark ? 'light' : 'dark'),
    ],
  ])
  if (device.isPad)
    entries.set({ type: 'BUTTON', key: 'Desktop', icon: 'desktopForm', intlId: 'menu.desktopForm' }, () => {
      localTexts.setItem(END_KEY, EndEnum.pc)
      location.reload()
    })
  else if (navigator.maxTouchPoints > 0)
    entries.set({ type: 'BUTTON', key: 'Tablet', icon: 'padForm', intlId: 'arch.pad.switchToMobileEnd' }, () =>
      dialogs.showDialog('pad-change-end-dlg'),
    )
  // A Map keeps the order of insertion, so the entry for the drawings comes out first, and what
  // features add goes between it and the rest.
  const [first, ...others] = entries.keys()
  const parts = app.appSetting.appUIVisibleConfig
  const modules = app.editor?.project?.modules
  const ofFeatures = app.registries.tools.flatMap(({ place, item }) =>
    place === 'menu' && isOffered(item, parts, modules) ? item : [],
  )
  return (
    <ToolList
      className="tool"
      label={text('menu.drawing')}
      hint="menu.drawing"
      items={[first, ...ofFeatures, ...others]}
      onPress={(item) => {
        // Entries of features aren't in the map, so they go to headerButtonClick.
        const run = entries.get(item) ?? (() => headerButtonClick(app, item))
        run()
      }}
    >
      <Icon name="menu" size={16} />
    </ToolList>
  )
}

export function LanguageSelector() {
  const text = useText()
  const { app } = usePage()
  const { locale } = app.intl
  // Every language is written in itself.
  const items = LANGUAGE_LOCALES.map(
    (one): BarItem => ({ type: 'BUTTON', key: one.lang, intlId: one.name, isSelected: one.locale === locale }),
  )
  const choose = ({ key = '' }: BarItem) => {
    chooseLanguage(key)
    location.reload()
  }
  return (
    <ToolList className="tool" label={text('menu.language')} hint="menu.language" items={items} onPress={choose}>
      <Icon name="language" size={16} />
    </ToolList>
  )
}

/** Between the ribbon and the bars that the user has arranged. */
export function ToolBarModeSelector() {
  const text = useText()
  const bars = useBars()
  // Both hooks run before the early return below, because React needs the same hooks in the same
  // order at each render.
  const isSimple = useBarValue((state) => state.isSimple)
  const isReading = useBarValue((state) => state.isReading)
  // What stands beside it stays where it is when the mode changes.
  if (isReading) return <span className="tool" style={{ visibility: 'hidden' }} />
  const items: BarItem[] = [
    { type: 'BUTTON', key: 'ribbon', intlId: 'menu.toolbars.ribbon', isSelected: !isSimple },
    { type: 'BUTTON', key: 'own', intlId: 'menu.toolbars.own', isSelected: isSimple },
    { type: 'DIVIDER' },
    { type: 'BUTTON', key: 'arrange', intlId: 'cmd.customLeftBar', action: { cmd: 'customLeftBar' } },
  ]
  // Only the arranging entry carries an action. The other two write the mode: 'own' gives
  // isSimpleMode true, 'ribbon' gives false.
  const choose = (item: BarItem) => {
    if (item.action) headerButtonClick(bars.app, item)
    else void bars.editor?.systemSetting.updateBasicSystemSetting({ regular: { isSimpleMode: item.key === 'own' } })
  }
  return (
    <ToolList className="tool" label={text('noun.toolbar')} hint="noun.toolbar" items={items} onPress={choose}>
      <Icon name="toolbars" size={16} />
    </ToolList>
  )
}

export function DrawingName() {
  const [name] = usePageState('drawingName')
  return (
    <h1 className="drawing-name" title={name}>
      {name}
    </h1>
  )
}

/** Who else is in the drawing. */
export function CoeditPerson() {
  const { coediting, options } = usePage().app
  const people = useEventValue(coediting.peopleChanged, () => coediting.people)
  const others = people.filter(({ id }) => id !== options.user.id)
  return others.length ? <VlAvatarGroup data={others} size={20} space={-3} /> : null
}

interface Queue {
  state: QueueState
  isKept: boolean
  stateChanged: EventManager<[QueueState]>
}

/**
 * A state without an entry here leaves the span empty.
 */
const stateTexts: Partial<Record<QueueState, string>> = {
  idle: 'tips.commit.saved',
  sending: 'tips.commit.sending',
  noAnswer: 'tips.commit.noAnswer',
  signIn: 'tips.commit.signIn',
}

/** Whether everything drawn has reached the server. Why it hasn't takes a sentence, which stands elsewhere. */
function CommitState({ isTrouble }: { isTrouble: boolean }) {
  const text = useText()
  const { app } = usePage()
  // The queue belongs to the drawing, which may not be there yet, so it is looked up again when a
  // drawing has been rendered. The two values below then listen to the queue found here.
  const queue = useEventValue<Queue | undefined>(app.events.drawingRenderCompleted, () => app.drawing?.transactionQueue)
  const state = useEventValue(queue?.stateChanged, () => queue?.state)
  // Only a plain false counts as not kept, so nothing is reported as lost while there is no queue.
  const isKept = useEventValue(queue?.stateChanged, () => queue?.isKept !== false)
  const isAway = state === 'noAnswer' || state === 'signIn'
  if (isTrouble && !isAway) return null
  const message = isAway && !isKept ? 'tips.commit.notKept' : state && stateTexts[state]
  // Each of the two uses speaks for its own states. With 'sending', BatchState shows its text and
  // BatchTrouble has already returned null. With 'noAnswer' and isKept false, BatchTrouble shows
  // 'tips.commit.notKept', while BatchState keeps an empty span.
  const told = isTrouble === isAway && message ? text(message) : undefined
  return (
    <span className={`commit-state ${state}`} role="status" title={told}>
      {told}
    </span>
  )
}
export const BatchState = () => <CommitState isTrouble={false} />
export const BatchTrouble = () => <CommitState isTrouble />

/** For whoever opened a drawing only to look, and may change it. */
export function EditModeButton() {
  const text = useText()
  const { app } = usePage()
  const editor = useEditor()
  const canEdit = useEventValue(editor?.authorizationSetting.configChanged, () => editor?.drawingCanEdit)
  // Whoever looks at versions goes back by their panel.
  const [areVersionsShown] = usePageState('historyVersionPanelVisible')
  if (!editor || !canEdit || editor.drawingMode !== DrawingMode.read || areVersionsShown) return null
  return (
    <Button size="small" type="primary" onClick={() => void app.changeEditorMode(DrawingMode.edit)}>
      {text('enterFullEditor')}
    </Button>
  )
}
