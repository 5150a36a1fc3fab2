import { type ClipboardEvent, type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { shortcutLetter } from '#common/page/typing.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import type { Point } from '#geometry/base/types.ts'
import { useEventValue, useText } from '../kit/context.ts'
import type { DialogContentProps } from '../kit/dialogs/DialogHost.tsx'
import { runsOfHtml, runsToHtml } from './clipboard.ts'
import { caretLine, type Frame } from './places.ts'
import { switches, TextBar } from './TextBar.tsx'
import './textEditor.css'
import type { TextSession } from './textSession.ts'

const LEFT = 0
/** Between the bar and the text, in pixels. */
const BAR_GAP = 10
/** Before it was measured. */
const BAR = { width: 930, height: 34 } as const
/** Below the ribbon. */
const TOP = 92

/** What belongs to the writing though it lies beside it: lists and windows of the bar. */
const BESIDE = '.ant-select-dropdown, .ant-popover, .ant-modal-root, .page-cover'

interface Inputs {
  session: TextSession
  onDone(): void
}

/**
 * Writes in the drawing: the canvas shows the letters, this shows the caret and the selection over them. A text field
 * that nobody sees takes the keys, so that every input method works.
 */
export default function TextEditor({ session, onDone }: DialogContentProps<Inputs>) {
  const text = useText()
  const { view, isSimpleText } = session.request
  const field = useRef<HTMLTextAreaElement>(null)
  const bar = useRef<HTMLDivElement>(null)
  const known = useRef('')
  const [isMeasured, setMeasured] = useState(false)
  useLayoutEffect(() => setMeasured(true), [])
  const standing = useRef<{ seen: string; place: BarPlace }>(undefined)
  /** While an input method writes, nobody else may change the field. */
  const isComposing = useRef(false)
  const version = useEventValue(session.changed, () => session.version)

  useEffect(() => view.viewEvents.canvasTransformChanged.addEventListener(() => session.followView()), [view, session])
  useEffect(() => {
    const fonts = session.shown.fonts as DbFontStore
    return fonts.onFontsLoaded.addEventListener(() => session.refresh())
  }, [session])
  useEffect(() => {
    session.endEarlyKeys()
    field.current?.focus()
  }, [session])

  // The field follows the session, unless the session has just followed the field.
  useLayoutEffect(() => {
    const { current } = field
    if (!current || isComposing.current) return
    if (current.value !== session.text) current.value = session.text
    const [from, to] = session.selection
    const direction = session.caret < session.anchor ? 'backward' : 'forward'
    if (current.selectionStart !== from || current.selectionEnd !== to) current.setSelectionRange(from, to, direction)
    known.current = selectionOf(current)
  })

  usePointer(session, bar, onDone)

  const takeSelection = () => {
    const { current } = field
    // The first key tells of a selection that nobody changed, and would take back what the same key did.
    if (!current || isComposing.current || document.activeElement !== current || selectionOf(current) === known.current)
      return
    const { selectionStart: from, selectionEnd: to, selectionDirection } = current
    if (selectionDirection === 'backward') session.select(to, from)
    else session.select(from, to)
  }

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing) return
    const isModified = event.ctrlKey || event.metaKey
    const letter = shortcutLetter(event.nativeEvent)
    const format = !isSimpleText && letter !== undefined && switches.find((one) => one.letter === letter)
    if (event.key === 'Enter' && (isModified || isSimpleText)) onDone()
    else if (event.key === 'Tab') {
      // The editor of the next text is open when this returns, and would take the same key.
      event.stopPropagation()
      session.leave(event.shiftKey, onDone)
    } else if (letter === 'y' || (letter === 'z' && event.shiftKey)) session.redo()
    else if (letter === 'z') session.undo()
    else if (format) session.toggle(format.key)
    else if (isModified || !session.moveByKey(event.key, event.shiftKey)) return
    event.preventDefault()
  }

  const onCopy = (event: ClipboardEvent) => {
    const copied = session.copied()
    event.preventDefault()
    if (!copied) return
    event.clipboardData.setData('text/plain', copied.text)
    if (!isSimpleText) event.clipboardData.setData('text/html', runsToHtml(copied.runs))
    if (event.type === 'cut') session.write('')
  }
  const onPaste = (event: ClipboardEvent) => {
    event.preventDefault()
    const runs = isSimpleText ? undefined : runsOfHtml(event.clipboardData.getData('text/html'))
    const letters = event.clipboardData.getData('text/plain').replace(/\r\n?/g, '\n')
    if (runs) session.insertRuns(runs)
    else session.write(isSimpleText ? letters.trim().replace(/\s*\n\s*/g, ' ') : letters)
  }

  /** Unless somebody else has the keyboard. The next key may come at once; a click moves the focus only afterwards. */
  const takeKeys = () => {
    const take = () => document.activeElement === document.body && field.current?.focus()
    queueMicrotask(take)
    setTimeout(take)
  }

  const { left, top } = (view.canvasElement as HTMLElement).getBoundingClientRect()
  const onPage = (p: Point): Point => {
    const { x, y } = view.pointInPage(session.toDrawing(p))
    return { x: x + left, y: y + top }
  }
  const corners = ({ x, y, width, height }: Frame) =>
    [
      { x, y },
      { x: x + width, y },
      { x: x + width, y: y + height },
      { x, y: y + height },
    ].map(onPage)
  const [foot, head] = caretLine(session.caretPlace).map(onPage)
  const letters = session.shown.getOriginBbox()
  const box = corners({ ...frameOf(letters), height: Math.max(letters.maxY - letters.minY, session.look.fontSize) })

  /** The bar stays while one writes, unless the text reaches it or the view moves. */
  const placeBar = (): BarPlace => {
    const seen = JSON.stringify([view.pointInPage({ x: 0, y: 0 }), view.pointInPage({ x: 1, y: 1 }), left, top])
    const known = standing.current
    if (known?.seen === seen && !covers(known.place, bar.current, box)) return known.place
    const place = barPlace(box, bar.current)
    if (isMeasured) standing.current = { seen, place }
    return place
  }

  return (
    <>
      <svg className="text-editor-marks dark" aria-hidden="true">
        {session.selectedFrames.map((frame) => {
          const points = corners(frame)
            .map((p) => `${p.x},${p.y}`)
            .join(' ')
          return <polygon key={`${frame.x} ${frame.y}`} points={points} />
        })}
        <line key={version} x1={foot.x} y1={foot.y} x2={head.x} y2={head.y} />
      </svg>
      <textarea
        ref={field}
        className="text-editor-field"
        aria-label={text('textEditor.content')}
        rows={1}
        spellCheck={false}
        // Lists of an input method open beside it.
        style={{ left: foot.x, top: Math.min(foot.y, head.y), fontSize: Math.hypot(foot.x - head.x, foot.y - head.y) }}
        defaultValue={session.text}
        onInput={({ currentTarget: { value, selectionStart } }) =>
          session.type(value, selectionStart, isComposing.current)
        }
        onCompositionStart={() => (isComposing.current = true)}
        onCompositionEnd={() => {
          isComposing.current = false
          session.endComposition()
        }}
        onCopy={onCopy}
        onCut={onCopy}
        onPaste={onPaste}
        onSelect={takeSelection}
        onKeyDown={onKeyDown}
        // Panning takes the keyboard away, and nobody else wants it.
        onBlur={(event) => !event.relatedTarget && takeKeys()}
      />
      {!isSimpleText && (
        <div
          ref={bar}
          className="text-editor-bar"
          role="toolbar"
          style={placeBar()}
          onMouseDown={(event) => (event.target as HTMLElement).closest('button') && event.preventDefault()}
          onBlur={(event) => !event.relatedTarget && takeKeys()}
          // The text has the keyboard by now, and would break the line.
          onKeyDown={(event) =>
            event.key === 'Enter' && event.target instanceof HTMLInputElement && event.preventDefault()
          }
          // The bar lies over the drawing, and the wheel means that.
          onWheel={({ nativeEvent }) => view.canvasElement.dispatchEvent(new WheelEvent('wheel', nativeEvent))}
        >
          <TextBar session={session} onChosen={() => setTimeout(() => field.current?.focus())} />
        </div>
      )}
    </>
  )
}

const selectionOf = ({ selectionStart, selectionEnd, selectionDirection }: HTMLTextAreaElement): string =>
  [selectionStart, selectionEnd, selectionDirection].join()

const frameOf = ({ minX, minY, maxX, maxY }: { minX: number; minY: number; maxX: number; maxY: number }): Frame => ({
  x: minX,
  y: minY,
  width: maxX - minX,
  height: maxY - minY,
})

interface BarPlace {
  left: number
  top: number
}

function covers({ top }: BarPlace, bar: HTMLElement | null, box: readonly Point[]): boolean {
  const ys = box.map((p) => p.y)
  return top < Math.max(...ys) && top + (bar?.offsetHeight ?? BAR.height) > Math.min(...ys)
}

/** Above the text, or below it where there is no room. */
function barPlace(box: readonly Point[], bar: HTMLElement | null): BarPlace {
  const { offsetWidth: width, offsetHeight: height } = bar ?? { offsetWidth: BAR.width, offsetHeight: BAR.height }
  const ys = box.map((p) => p.y)
  const left = Math.min(...box.map((p) => p.x))
  const { clientWidth, clientHeight } = document.documentElement
  const above = Math.min(...ys) - BAR_GAP - height
  const top = above > TOP ? above : Math.min(Math.max(...ys) + BAR_GAP, clientHeight - 2 * height)
  return { left: Math.max(8, Math.min(left, clientWidth - width - 8)), top: Math.max(TOP, top) }
}

/** A press on the letters sets the caret, one beside them ends the writing. Wheel and middle button stay the view's. */
function usePointer(session: TextSession, bar: React.RefObject<HTMLElement | null>, onDone: () => void): void {
  useEffect(() => {
    const { view } = session.request
    const stop = new AbortController()
    const options = { capture: true, signal: stop.signal }
    const pointOf = (event: MouseEvent): Point => view.getPosInViewportByEvent(event)
    let isPulling = false
    const onPress = (event: PointerEvent) => {
      const target = event.target as Element
      if (event.button !== LEFT || bar.current?.contains(target) || target.closest(BESIDE)) return
      const isInDrawing = target === view.canvasElement
      // The press means the text, and nothing else in the drawing.
      if (isInDrawing) {
        event.stopPropagation()
        event.preventDefault()
      }
      if (!isInDrawing || !session.isAt(pointOf(event))) {
        onDone()
        return
      }
      isPulling = true
      const place = session.placeAt(pointOf(event))
      if (event.shiftKey) session.extendTo(place)
      else session.select(place.offset, place.offset, place.isRowEnd)
    }
    const onMove = (event: PointerEvent) => {
      if (!isPulling) return
      event.stopPropagation()
      const { offset, isRowEnd } = session.placeAt(pointOf(event))
      session.select(session.anchor, offset, isRowEnd)
    }
    const onDoubleClick = (event: MouseEvent) => {
      if (event.target !== view.canvasElement) return
      event.stopPropagation()
      session.selectWord(pointOf(event))
    }
    document.addEventListener('pointerdown', onPress, options)
    document.addEventListener('pointermove', onMove, options)
    document.addEventListener('pointerup', () => (isPulling = false), options)
    document.addEventListener('dblclick', onDoubleClick, options)
    return () => stop.abort()
  }, [session, bar, onDone])
}
