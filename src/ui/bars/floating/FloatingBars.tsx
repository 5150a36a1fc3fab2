/*
 * Draws the small bars that lie over the drawing: the floating tools, the bar of an open block,
 * and two bars for pads and phones. Tools come from the registries through useBarConfig, and their
 * presses go to headerButtonClick. On touch devices AnnotateSwitch gives way while a command is
 * active and PadCommandBar appears then, unless the command is one of those that end themselves.
 */
import { Button } from 'antd'
import type { BarItem } from '#common/program/bars.ts'
import type { BarHook, VelmoraApp } from '#editor/app/velmoraApp.ts'
import { useEventCount, useText } from '../../kit/context.ts'
import { BarItems } from '../BarItems.tsx'
import { keepKeyboard } from '../BarButton.tsx'
import { type BarState, useBarConfig, useBars, useBarValue } from '../barState.ts'
import { headerButtonClick, runningCmd } from '../press.ts'
import { Toolbar } from '../Toolbar.tsx'
import './floating.css'

/** One bar for each group; an application may add its own. */
function floatingToolerBar({ app }: BarState): BarItem {
  // All tools placed at 'float' share one group, in the order of the registry. The group exists
  // even when it is empty, so the hook is still asked about a list with one entry.
  const children = app.registries.tools.flatMap(({ place, item }) => (place === 'float' ? item : []))
  return { type: 'LAYOUT', children: [{ type: 'GROUP', children }] }
}

/** It is asked about the list of groups. */
const hookOf =
  ({ floatbarSetting }: VelmoraApp): BarHook =>
  (config: BarItem, mode) => ({
    ...config,
    children: floatbarSetting.setFloatbarConfig?.(config.children, mode) ?? config.children,
  })

/** How an open block is closed. */
function OpenBlockBar() {
  const text = useText()
  const editor = useBarValue((bars) => bars.editor)
  // The empty object keeps the two hooks below running when there is no editor; React needs the
  // same hooks in the same order on every render.
  const { onStartEditBlock, onStopEditBlock } = editor?.drawing.events ?? {}
  // The block is read straight from the drawing and is not React state, so the component listens
  // to the start and the stop of editing.
  useEventCount(onStartEditBlock)
  useEventCount(onStopEditBlock)
  const block = editor?.drawing.editingBlockRef
  // A block can only come from an editor, so past this line the editor is known to exist.
  if (!block) return null
  const close = (subType: 'save' | 'discard') => void editor.triggerCmd('refClose', { subType })
  return (
    <Toolbar className="floating-tools open-block" aria-label={text('tips.block.editing')}>
      <span>{text('tips.block.editing')}</span>
      <Button size="small" type="primary" {...keepKeyboard} onClick={() => close('save')}>
        {text('word.save')}
      </Button>
      <Button size="small" {...keepKeyboard} onClick={() => close('discard')}>
        {text('cmd.refClose.discard')}
      </Button>
    </Toolbar>
  )
}

/** Small bars over the drawing. */
export function FloatingBars() {
  const text = useText()
  const { app } = useBars()
  // The hook gets the list of groups, not the layout around it; if it returns nothing, the
  // configured groups stay.
  const { children: groups = [] } = useBarConfig(floatingToolerBar, hookOf)
  return (
    <>
      {groups.map((group, i) => (
        <Toolbar key={group.key ?? i} className="floating-tools" aria-label={text('menu.floating')}>
          <BarItems items={group.children ?? []} onPress={(item) => headerButtonClick(app, item)} />
        </Toolbar>
      ))}
      <OpenBlockBar />
    </>
  )
}

const drawnComments = ({ app }: BarState): BarItem => ({
  type: 'LAYOUT',
  children: app.registries.tools.flatMap(({ place, item }) =>
    place === 'right' && item.key === 'drawncomments' ? item : [],
  ),
})

/**
 * useBarConfig expects a function that yields a hook; this one yields none, so the comment tool is
 * offered to no application for changes.
 */
const hookOfNobody = () => undefined

/** Where fingers begin to draw a comment. */
export function AnnotateSwitch() {
  const text = useText()
  const { app, device } = useBars()
  const { children = [] } = useBarConfig(drawnComments, hookOfNobody)
  const isRunning = useBarValue(({ editor }) => editor?.hasActiveCmd === true)
  // This stands after all the hooks, since an earlier return would change their number between
  // renders.
  if (!children.length || isRunning || !(device.isPad || device.isPhone)) return null
  return (
    <Toolbar className="floating-tools annotate-switch" aria-label={text('menu.comment')}>
      <BarItems items={children} onPress={(item) => headerButtonClick(app, item)} />
    </Toolbar>
  )
}

/** Commands whose panels say when they end. */
const selfEnding = new Set<string | undefined>(['textSearch', 'PadAnnotationsCmd', 'HandDrawCmd'])

/** Fingers have neither Esc nor Enter. */
export function PadCommandBar() {
  const text = useText()
  const bars = useBars()
  const { isPad, isPhone } = bars.device
  // An active command without a spec is looked up as undefined, which is not in the set, so it
  // still gets the two buttons.
  const isRunning = useBarValue(
    ({ editor }) => editor?.hasActiveCmd === true && !selfEnding.has(editor.activeCmdSpec?.cmd),
  )
  if (!isRunning || !(isPad || isPhone)) return null
  // Confirm looks up the running command at the press, not at the render, and does nothing if that
  // command has no jig.
  const { editor } = bars
  return (
    <div className="pad-command">
      <button type="button" {...keepKeyboard} onClick={() => editor?.cancelCmd()}>
        {text('noun.dialog.cancel')}
      </button>
      <button
        type="button"
        className="primary"
        {...keepKeyboard}
        onClick={() => editor && runningCmd(editor)?.jig?.onEnter()}
      >
        {text('noun.dialog.confirm')}
      </button>
    </div>
  )
}
