/*
 * Lays comments over the canvas, with drawn lines and texts in an SVG and files and buttons as
 * HTML elements. React decides which marks exist and writes their drawing coordinates into data
 * attributes; place then reads these and sets the transforms, after a render as well as on a
 * change of the view. SVG groups take on the scale and rotation of the drawing, whereas HTML marks
 * are just moved and keep their size. A click on a button selects its comment in the store, or
 * clears the selection if it was active already.
 */
import { Image } from 'antd'
import { type CSSProperties, useLayoutEffect, useMemo, useRef, type WheelEvent } from 'react'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { pointInPolygon } from '#geometry/polygon/polygonMath.ts'
import { useEventCount, useEventValue, useText } from '../kit/context.ts'
import { Icon } from '../kit/fields/Icon.tsx'
import type { CommentStore, ListedComment } from './commentStore.ts'
import { drawnOf, numbered, type PlacedFile } from './drawn.ts'
import { fileAddress } from '../kit/state/fileAddress.ts'
import { isInSpace } from './showPlace.ts'
import { VoicePlayer } from './VoicePlayer.tsx'

/** Sizes of texts in drawings are those of their capitals, a share of what browsers count. */
const CAPITAL = 0.716

/** Says where an element stands in the drawing; `place` brings it there. */
const at = ({ x, y }: Point) => ({ 'data-x': x, 'data-y': y })

/** Brings every mark to its place on the canvas. React doesn't hear of it, since it happens in every frame. */
function place(root: HTMLElement, { drawing, drawingView: view }: VelmoraEditor2d): void {
  const { a, b, c, d } = view.getTransformInActiveViewport()
  // What stands in the model is seen through the viewport in which one works, and not beside it.
  const viewport = drawing.activeLayout?.activeViewport as DbEntity | null | undefined
  // The outline of the active viewport on the canvas. Without a viewport it is undefined, and
  // nothing is clipped or hidden.
  const border = viewport?.getTessellationPoints().map((point) => transform(point, view.getTransform()))
  const lines = root.querySelector('svg')
  if (lines) lines.style.clipPath = border ? `polygon(${border.map(({ x, y }) => `${x}px ${y}px`).join()})` : ''
  for (const element of root.querySelectorAll<HTMLElement | SVGElement>('[data-x]')) {
    const { x, y } = view.pointInPage({ x: Number(element.dataset.x), y: Number(element.dataset.y) })
    // The point becomes the shift of the matrix, so children are drawn relative to it. With a = 2,
    // d = -2, b = c = 0 and the point at 100, 80, a child at 10, 5 lands at 120, 70.
    if (element instanceof SVGElement) element.setAttribute('transform', `matrix(${a} ${b} ${c} ${d} ${x} ${y})`)
    else {
      element.style.transform = `translate(${x}px, ${y}px)`
      // The clip path covers just the SVG, so HTML marks outside the outline are hidden one by
      // one.
      element.style.visibility = border && !pointInPolygon({ x, y }, border) ? 'hidden' : ''
    }
  }
}

/** The wheel means the drawing, also over a mark. */
const passWheel = (editor: VelmoraEditor2d) => (event: WheelEvent) =>
  editor.drawingView.canvasElement.dispatchEvent(new globalThis.WheelEvent('wheel', event.nativeEvent))

function Placed({ type, pos, item }: PlacedFile) {
  const fields = item[type] as Record<string, unknown>
  return (
    <div className="comment-placed" {...at(pos)}>
      {type === 'voice' ? (
        <VoicePlayer address={fileAddress(fields.url)} duration={Number(fields.duration) || 0} />
      ) : (
        <figure>
          <Image src={fileAddress(fields.path)} alt={String(fields.name ?? '')} height={56} />
          <figcaption>{String(fields.name ?? '')}</figcaption>
        </figure>
      )}
    </div>
  )
}

/**
 * Draws relative to the comment's position. A path without a width gets 2 pixels at any zoom
 * through non-scaling-stroke; one with a width scales with the drawing. Texts are flipped with
 * scale(1 -1) so that they stand upright where y points up. Their size is a capital height, so
 * 7.16 becomes a font size of 10, and row 1 of a text of size 3 lies 3 * 1 * 5 / 3 = 5 units down.
 */
function Drawing({ comment }: { comment: ListedComment }) {
  const { position: origin = { x: 0, y: 0 }, richContent } = comment
  // Kept while the content and the position are the same objects, since each change of the store's
  // state can render the marks again.
  const { paths, texts } = useMemo(() => drawnOf(richContent, origin), [richContent, origin])
  if (!paths.length && !texts.length) return null
  return (
    <g {...at(origin)}>
      {numbered(paths).map(({ key, part: { d, color, width } }) => (
        <path
          key={key}
          d={d}
          stroke={color}
          strokeWidth={width || 2}
          vectorEffect={width ? undefined : 'non-scaling-stroke'}
        />
      ))}
      {numbered(texts).map(
        ({
          key,
          part: {
            lines,
            at: { x, y },
            size,
            color,
          },
        }) => (
          <text key={key} transform={`translate(${x} ${y}) scale(1 -1)`} fontSize={size / CAPITAL} fill={color}>
            {numbered(lines).map(({ key: row, part: line }) => (
              <tspan key={row} x={0} y={(size * row * 5) / 3}>
                {line}
              </tspan>
            ))}
          </text>
        ),
      )}
    </g>
  )
}

/** Comments at their places over the canvas, and the voices of one that isn't sent yet. */
export function CommentMarks({ store, editor }: { store: CommentStore; editor: VelmoraEditor2d }) {
  const text = useText()
  const root = useRef<HTMLDivElement>(null)
  const { open, active, areShown, previews } = useEventValue(store.changed, () => store.state)
  // While a command runs, clicks are its own.
  const isPassive = useEventValue(editor.events.activeCmdChanged, () => editor.hasActiveCmd)
  // isInSpace is asked while rendering, so a change of space has to cause a render.
  useEventCount(editor.drawingView.viewEvents.spaceChanged)

  // Has no dependency list and so runs after each render: new marks have coordinates but no
  // transform yet, and a layout effect places them before the browser paints.
  useLayoutEffect(() => {
    if (root.current) place(root.current, editor)
  })
  useLayoutEffect(() => {
    const { canvasTransformChanged } = editor.drawingView.viewEvents
    return canvasTransformChanged.addEventListener(() => root.current && place(root.current, editor))
  }, [editor])

  const wanted = areShown ? [...open] : []
  // The active comment is shown even when the others are switched off. The test by id keeps it
  // from appearing twice, which would also give two children the same key.
  if (active?.position && !wanted.some(({ id }) => id === active.id)) wanted.push(active)
  const shown = wanted.filter((comment) => comment.position && isInSpace(editor, comment))
  // The original index is taken along because deleteComment names the preview by it; counting the
  // filtered voices anew could remove another one.
  const voices = previews.flatMap(({ index, voice }) => (voice ? [{ index, voice }] : []))
  if (!shown.length && !voices.length) return null
  // Applies to the files and buttons alone. The unsent voices lie outside that element, so they
  // can still be played or deleted while a command runs.
  const style: CSSProperties | undefined = isPassive ? { pointerEvents: 'none' } : undefined
  return (
    <div ref={root} className="comment-marks" onWheel={passWheel(editor)}>
      <svg aria-hidden="true">
        {shown.map((comment) => (
          <Drawing key={comment.id} comment={comment} />
        ))}
      </svg>
      <div style={style} className={isPassive ? 'passive' : undefined}>
        {shown.map((comment) =>
          numbered(drawnOf(comment.richContent, comment.position as Point).files).map(({ key, part }) => (
            <Placed key={`${comment.id} ${key}`} {...part} />
          )),
        )}
        {shown.map((comment) => (
          <button
            key={comment.id}
            type="button"
            className={`comment-mark${comment.read ? '' : ' new'}${comment.id === active?.id ? ' on' : ''}`}
            aria-label={text('comment.by', { name: comment.username })}
            {...at(comment.position as Point)}
            onClick={() => store.select(comment.id === active?.id ? undefined : comment)}
          >
            <span>{[...comment.username][0]?.toUpperCase()}</span>
          </button>
        ))}
      </div>
      {voices.map(({ index, voice }) => (
        <div key={index} className="comment-placed" {...at(voice.pos)}>
          <VoicePlayer address={fileAddress(voice.url)} duration={voice.duration} />
          <button
            type="button"
            aria-label={text('word.delete')}
            onClick={() => editor.drawing.events.deleteComment.dispatch({ data: { index } })}
          >
            <Icon name="close" size={16} />
          </button>
        </div>
      ))}
    </div>
  )
}
