import { CloseOutlined } from '@ant-design/icons'
import {
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { useText } from '../context.ts'
import type { OpenDialog } from './dialogs.ts'
import {
  insidePage,
  type PanelBox,
  type PanelStart,
  readSaveOptions,
  resizedBox,
  type SaveOptions,
  saveBox,
  startBox,
} from './panelBox.ts'
import { startDrag } from '../state/useDrag.ts'

export interface DraggablePanelProps extends PanelStart {
  dialog: Pick<OpenDialog, 'emit' | 'close'>
  title: ReactNode
  saveOptions?: SaveOptions | string
  alignCenterScreen?: boolean
  draggable?: boolean
  children?: ReactNode
}

/** What was changed in a panel counts already, so leaving it gives nothing up. */
const DONE = 'done'
/** By the directions in which they lie; corners are above the edges. */
const EDGES = ['n', 'e', 's', 'w', 'n e', 's e', 's w', 'n w']

const pageSize = () => ({
  width: document.documentElement.clientWidth,
  height: document.documentElement.clientHeight,
  canvas: document.querySelector('.editor-canvas')?.getBoundingClientRect(),
})

/** What was pressed with the mouse gives the keyboard back to the running command; whoever came with Tab goes on there. */
function releaseKeys({ currentTarget }: MouseEvent): void {
  const pressed = document.activeElement
  // Dialogs that a panel opens are none of its own.
  const isHere = pressed instanceof HTMLButtonElement && currentTarget.contains(pressed)
  if (isHere && !pressed.matches(':focus-visible')) pressed.blur()
}

/** A tool window over the drawing, which remembers where it stood. */
export function DraggablePanel(props: DraggablePanelProps) {
  const { dialog, title, alignCenterScreen, draggable = true, children, ...start } = props
  // Panels write their options where they stand, so they are new records each time.
  const given = JSON.stringify(props.saveOptions)
  const saveOptions = useMemo(() => readSaveOptions(given && JSON.parse(given)), [given])
  const text = useText()
  const element = useRef<HTMLElement>(null)
  const [box, setBox] = useState<PanelBox>(() => startBox(start, pageSize(), saveOptions))

  useEffect(() => {
    const shown = element.current
    if (shown && alignCenterScreen) {
      const { width, height } = pageSize()
      setBox((b) => ({ ...b, x: (width - shown.offsetWidth) / 2, y: (height - shown.offsetHeight) / 2 }))
    }
    dialog.emit('showed')
  }, [dialog, alignCenterScreen])

  const change = useCallback(
    (next: PanelBox) => {
      const inside = insidePage(next, pageSize())
      setBox(inside)
      saveBox(inside, saveOptions)
    },
    [saveOptions],
  )
  useEffect(() => {
    const resized = () => setBox((known) => insidePage(known, pageSize()))
    addEventListener('resize', resized)
    return () => removeEventListener('resize', resized)
  }, [])

  /** The edge that is dragged moves, the opposite one stays. */
  const resize = (event: PointerEvent<HTMLElement>, edges: string) => {
    const { offsetWidth, offsetHeight } = element.current as HTMLElement
    startDrag(event, (dx, dy) => change(resizedBox({ ...box, w: offsetWidth, h: offsetHeight }, edges, dx, dy)))
  }

  return (
    <section
      ref={element}
      className="floating-panel"
      // What finds no room in the page is scrolled to.
      style={{
        left: box.x,
        top: box.y,
        width: box.w,
        height: box.h,
        maxHeight: `max(240px, calc(100vh - ${box.y}px))`,
      }}
      aria-label={typeof title === 'string' ? title : undefined}
    >
      <header
        onPointerDown={(event) =>
          draggable && startDrag(event, (dx, dy) => change({ ...box, x: box.x + dx, y: box.y + dy }))
        }
      >
        <span>{title}</span>
        <button
          type="button"
          aria-label={text('noun.dialog.close')}
          onPointerDown={(event) => event.stopPropagation()}
          onClick={() => dialog.close(DONE)}
        >
          <CloseOutlined aria-hidden />
        </button>
      </header>
      <div className="floating-panel-body" role="presentation" onClick={releaseKeys}>
        {children}
      </div>
      {draggable &&
        EDGES.map((edges) => (
          <div key={edges} className={`floating-panel-edge ${edges}`} onPointerDown={(event) => resize(event, edges)} />
        ))}
    </section>
  )
}
