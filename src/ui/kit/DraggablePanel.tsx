/*
 * Draws a floating window with a title bar to drag and a corner to resize. Its box starts from the
 * props and what was saved under saveOptions. Both gestures go through change, which keeps the
 * window within reach, shows it and saves it. The dialog hears 'showed' once the window is on the
 * page and is closed with DONE by the button.
 */
import { CloseOutlined } from '@ant-design/icons'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { OpenDialog } from './dialogs.ts'
import { type PanelBox, type PanelStart, readSaveOptions, type SaveOptions, saveBox, startBox } from './panelBox.ts'
import { startDrag } from './useDrag.ts'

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
/**
 * Least width and height when resizing, and also the width that stays inside the page on the
 * right.
 */
const SMALLEST = 120
/**
 * The part that stays above the lower edge of the page, so that the title bar can still be
 * grasped.
 */
const TITLE_HEIGHT = 30

const pageSize = () => ({
  width: document.documentElement.clientWidth,
  height: document.documentElement.clientHeight,
})

/** A tool window over the drawing, which remembers where it stood. */
export function DraggablePanel(props: DraggablePanelProps) {
  const { dialog, title, alignCenterScreen, draggable = true, children, ...start } = props
  const saveOptions = readSaveOptions(props.saveOptions)
  const element = useRef<HTMLElement>(null)
  // Worked out once on mounting; later changes of the position props do not move the window.
  const [box, setBox] = useState<PanelBox>(() => startBox(start, pageSize(), saveOptions))

  useEffect(() => {
    const shown = element.current
    if (shown && alignCenterScreen) {
      const { width, height } = pageSize()
      // Centring needs the rendered size and so has to wait for this effect: 264 wide on a page of
      // 1000 gives x = 368. This position is not saved.
      setBox((b) => ({ ...b, x: (width - shown.offsetWidth) / 2, y: (height - shown.offsetHeight) / 2 }))
    }
    dialog.emit('showed')
  }, [dialog, alignCenterScreen])

  const change = (next: PanelBox) => {
    const page = pageSize()
    // On a page of 1000 by 800, x ends at 880 and y at 770. The outer maximum wins on a page
    // smaller than that, so the window then stands at 0.
    const inside = {
      ...next,
      x: Math.max(0, Math.min(next.x, page.width - SMALLEST)),
      y: Math.max(0, Math.min(next.y, page.height - TITLE_HEIGHT)),
    }
    setBox(inside)
    saveBox(inside, saveOptions)
  }

  // While dragging, box is the one from the moment of pressing, so dx and dy must count from the
  // start of the drag. The close button stops its pointer event, or pressing it would begin a
  // drag.
  return (
    <section
      ref={element}
      className="floating-panel"
      style={{ left: box.x, top: box.y, width: box.w, height: box.h }}
      aria-label={typeof title === 'string' ? title : undefined}
    >
      <header
        onPointerDown={(event) =>
          draggable && startDrag(event, (dx, dy) => change({ ...box, x: box.x + dx, y: box.y + dy }))
        }
      >
        <span>{title}</span>
        <button type="button" onPointerDown={(event) => event.stopPropagation()} onClick={() => dialog.close(DONE)}>
          <CloseOutlined />
        </button>
      </header>
      <div className="floating-panel-body">{children}</div>
      <div
        className="floating-panel-corner"
        onPointerDown={(event) => {
          // The size is measured at the start of the drag, as shown on the page. From a width of
          // 264, a move by -200 would give 64 and is held at 120.
          const { offsetWidth, offsetHeight } = element.current as HTMLElement
          startDrag(event, (dx, dy) =>
            change({ ...box, w: Math.max(SMALLEST, offsetWidth + dx), h: Math.max(SMALLEST, offsetHeight + dy) }),
          )
        }}
      />
    </section>
  )
}
