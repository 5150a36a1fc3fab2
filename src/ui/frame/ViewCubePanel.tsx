/*
 * Draws a compass into the element of the editor's ViewCube and turns the view with it. Events of
 * the view and of its coordinate systems refresh the readings; the buttons, the ring and the list
 * answer through the cube or the coordinate object, not through state of their own. While the ring
 * is dragged the cube turns step by step, and at the end it is given the angle from before the
 * drag.
 */
import { RotateLeftOutlined, RotateRightOutlined } from '@ant-design/icons'
import { type PointerEvent, useMemo, useRef } from 'react'
import { createPortal } from 'react-dom'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { DbUCS } from '#database/core/tables/ucs.ts'
import { cross } from '#geometry/base/vec.ts'
import { anyOf, useEditor, useEventValue, useText } from '../kit/context.ts'
import { FrameSelect } from '../kit/fields/FrameSelect.tsx'
import { startDrag } from '../kit/state/useDrag.ts'
import type { ViewCube } from './viewCube.ts'
import './viewCube.css'

/**
 * Shown when there is no current system or it has no name. Choosing it calls switchTo with
 * undefined, as long as no listed system bears this name.
 */
const WORLD = 'WCS'
/** Less than this, in radians, is a trembling hand. */
const LEAST_TURN = Math.PI / 180

interface CoordinateSystems {
  readonly UCSs: DbUCS[]
  readonly currentUCS?: DbUCS
  readonly currentAngle: number
  readonly events: { CoordinateChanged: Parameters<typeof anyOf>[0] }
  switchTo(ucs?: DbUCS): void
}

function Compass({ editor, cube }: { editor: VelmoraEditor2d; cube: ViewCube }) {
  const text = useText()
  const { drawingView: view, drawing, events } = editor
  const coordinate = view.coordinate as unknown as CoordinateSystems
  const ring = useRef<HTMLButtonElement>(null)
  // One combined event serves the five readings below and is rebuilt only when the view, the
  // coordinates or the events are others.
  const changes = useMemo(() => {
    const { canvasTransformChanged, spaceChanged } = view.viewEvents
    const { CoordinateChanged } = coordinate.events
    return anyOf(canvasTransformChanged, spaceChanged, CoordinateChanged, events.activeCmdChanged)
  }, [view, coordinate, events])
  // The axes in which the user works, as they lie on the screen.
  const angle = useEventValue(changes, () => view.twistAngle - coordinate.currentAngle)
  // Axes (1, 0) and (0, -1) have the cross product -1, so the compass is flipped. Without both
  // directions it is not.
  const isMirrored = useEventValue(changes, () => {
    const { xDir, yDir } = coordinate.currentUCS?.attrs ?? {}
    return Boolean(xDir && yDir && cross(xDir, yDir) <= 0)
  })
  const canTurn = useEventValue(changes, () => cube.canTurn)
  const current = useEventValue(changes, () => coordinate.currentUCS?.attrs.name ?? WORLD)
  const isSheet = useEventValue(changes, () => drawing.activeLayout !== undefined)
  // This return must stay below the hooks, since React needs the same hooks at every render.
  if (isSheet) return null

  const drag = (event: PointerEvent<HTMLButtonElement>) => {
    const box = ring.current?.getBoundingClientRect()
    if (!box || !canTurn) return
    // The pointer as seen from the centre of the ring: with a left edge at 100 and a width of 80,
    // clientX 180 gives 40.
    const from = { x: event.clientX - box.x - box.width / 2, y: event.clientY - box.y - box.height / 2 }
    const before = view.twistAngle
    startDrag(
      event,
      (dx, dy) => {
        // Asked of the cube again, since canTurn from the render may have changed during the drag.
        if (!cube.canTurn) return
        // From (0, -40), a movement by (40, 40) leads to (40, 0): 0 - (-π/2) adds a quarter turn
        // to the angle at the start.
        const turned = before + Math.atan2(from.y + dy, from.x + dx) - Math.atan2(from.y, from.x)
        // Compared with the present angle, not the one at the start, so a slow drag still adds up
        // to a step.
        if (Math.abs(turned - view.twistAngle) > LEAST_TURN) cube.turnTo(turned)
      },
      () => cube.store(before),
    )
  }
  // Preventing the default of the mouse press leaves the keyboard focus where it was.
  const turn = (id: string, direction: 1 | -1) => (
    <button
      type="button"
      title={text(id)}
      aria-label={text(id)}
      disabled={!canTurn}
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => cube.turnQuarter(direction)}
    >
      {direction < 0 ? <RotateLeftOutlined aria-hidden /> : <RotateRightOutlined aria-hidden />}
    </button>
  )
  return (
    <div className="view-cube">
      <div>
        {turn('viewcube.left', -1)}
        {turn('viewcube.right', 1)}
      </div>
      <button
        ref={ring}
        type="button"
        className="view-cube-ring"
        title={text('viewcube.turn')}
        aria-label={text('viewcube.turn')}
        disabled={!canTurn}
        onPointerDown={drag}
      >
        <svg
          viewBox="-40 -40 80 80"
          aria-hidden="true"
          style={{ transform: `rotate(${angle}rad)${isMirrored ? ' scaleY(-1)' : ''}` }}
        >
          <circle r="36" />
          <rect x="-17" y="-17" width="34" height="34" rx="2" />
          <path d="M0-34l4 8h-8z" />
          <text y="5">N</text>
        </svg>
      </button>
      <FrameSelect
        aria-label={text('viewcube.ucs')}
        popupMatchSelectWidth={false}
        value={current}
        disabled={!canTurn}
        options={[WORLD, ...coordinate.UCSs.map(({ attrs }) => attrs.name ?? '')].map((value) => ({ value }))}
        onSelect={(name) => coordinate.switchTo(coordinate.UCSs.find(({ attrs }) => (attrs.name ?? '') === name))}
      />
    </div>
  )
}

/** Shows how the plan is turned, and turns it. */
export function ViewCubePanel() {
  const editor = useEditor()
  const cube = editor?.viewcube as ViewCube | undefined
  const isShow = useEventValue(cube?.changed, () => cube?.isShow ?? false)
  return editor && cube && isShow ? createPortal(<Compass editor={editor} cube={cube} />, cube.element) : null
}
