import type { Point } from '#geometry/types.ts'

/** Kinds of the drawn pointer. */
export const CursorTypeEnum = {
  RECT_CROSS5: 'rectCross5',
  RECT_CROSS10: 'rectCross10',
  RECT_CROSS15: 'rectCross15',
  RECT_CROSS0: 'rectCross0',
  CROSS: 'cross',
  RECT: 'rect',
  RECT10: 'rect10',
  RECT15: 'rect15',
  RECT_DISABLE: 'rectDisable',
  RECT_TRIM: 'rectTrim',
  REMOVE: 'remove',
  ZOOM_WINDOW: 'zoomWindow',
  MOVE_WINDOW: 'moveWindow',
  COORDINATE: 'coordinate',
  REAL_TIME_ZOOM_IN: 'realTimeZoomIn',
  REAL_TIME_ZOOM_OUT: 'realTimeZoomOut',
  REAL_TIME_ZOOM_NORMAL: 'realTimeZoomNormal',
  CROSS_HAIR: 'crosshair',
} as const
export type CursorType = (typeof CursorTypeEnum)[keyof typeof CursorTypeEnum]

/** Half the length of the cross in pixels; `percent` is the user's setting, 100 spans the canvas. */
export function cursorArm(percent: number, canvas: { width: number; height: number }): number {
  if (percent <= 50) return (percent * canvas.height) / 2 / 100
  return (percent * Math.max(canvas.width, canvas.height)) / 100
}

type Segment = [x1: number, y1: number, x2: number, y2: number]

const cross = (arm: number, gap: number): Segment[] => [
  [-arm, 0, -gap, 0],
  [gap, 0, arm, 0],
  [0, -arm, 0, -gap],
  [0, gap, 0, arm],
]
const box = (half: number): Segment[] => [
  [-half, -half, half, -half],
  [half, -half, half, half],
  [half, half, -half, half],
  [-half, half, -half, -half],
]
const lens = 'M7 0A7 7 0 1 0 -7 0A7 7 0 1 0 7 0M5 5L11 11'

export interface CursorLook {
  /** Half the length of the cross. */
  arm: number
  /** Side of the pick box. */
  pickBox: number
}

/** The pointer as an SVG path about its hot spot, in pixels, y downwards. */
export function cursorPath(kind: CursorType, { arm, pickBox }: CursorLook): string {
  const half = pickBox / 2
  const path = (...parts: Segment[][]) =>
    parts
      .flat()
      .map(([x1, y1, x2, y2]) => `M${x1} ${y1}L${x2} ${y2}`)
      .join('')
  switch (kind) {
    case 'cross':
    case 'rectCross0':
    case 'crosshair':
      return path(cross(arm, 0))
    case 'rectCross5':
      return path(cross(arm, 2.5), box(2.5))
    case 'rectCross10':
      return path(cross(arm, half), box(half))
    case 'rectCross15':
      return path(cross(arm, half * 1.5), box(half * 1.5))
    case 'rect15':
      return path(box(half * 1.5))
    case 'rectDisable':
      return path(box(half), [[-half, half, half, -half]])
    case 'rectTrim':
      return `${path(box(half))}M${half + 4} ${-half - 8}l8 8m0 -8l-8 8`
    case 'remove':
      return `${path(box(half))}M${half + 4} ${-half - 4}h8`
    case 'coordinate':
      return path([
        [-arm / 2, 0, arm * 1.5, 0],
        [0, arm / 2, 0, -arm * 1.5],
      ])
    case 'zoomWindow':
      return `${lens}M-3 -3h6v6h-6z`
    case 'realTimeZoomIn':
      return `${lens}M-4 0h8M0 -4v8`
    case 'realTimeZoomOut':
      return `${lens}M-4 0h8`
    case 'realTimeZoomNormal':
      return lens
    case 'moveWindow':
      return 'M-10 0h20M0 -10v20M-10 0l3 -3m-3 3l3 3M10 0l-3 -3m3 3l-3 3M0 -10l-3 3m3 -3l3 3M0 10l-3 -3m3 3l3 -3'
    default:
      return path(box(half))
  }
}

const SVG = 'http://www.w3.org/2000/svg'

/**
 * The pointer over the canvas. It is an element of the page that the browser moves by itself: following the mouse
 * draws nothing on the canvas, whatever is shown there.
 */
export class DrawnCursor {
  private readonly frame: HTMLElement
  private readonly svg: SVGSVGElement
  private readonly path: SVGPathElement
  private kind?: CursorType
  private at: Point = { x: 0, y: 0 }
  private inside = false
  private wanted = true

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly look: () => CursorLook & { color: string; angle: number },
  ) {
    const page = canvas.ownerDocument
    this.frame = page.createElement('div')
    this.frame.className = 'drawing-cursor'
    Object.assign(this.frame.style, { position: 'absolute', inset: '0', overflow: 'hidden', pointerEvents: 'none' })
    this.svg = page.createElementNS(SVG, 'svg')
    Object.assign(this.svg.style, {
      position: 'absolute',
      left: '0',
      top: '0',
      width: '1px',
      height: '1px',
      overflow: 'visible',
      willChange: 'transform',
    })
    this.path = page.createElementNS(SVG, 'path')
    this.path.setAttribute('fill', 'none')
    this.path.setAttribute('stroke-width', '1')
    this.path.setAttribute('shape-rendering', 'crispEdges')
    this.svg.append(this.path)
    this.frame.append(this.svg)
    canvas.parentElement?.append(this.frame)
    canvas.classList.add('cursor-none')
    canvas.style.cursor = 'none'
    this.refresh()
  }

  get type(): CursorType | undefined {
    return this.kind
  }

  setType(kind: CursorType): void {
    if (kind === this.kind) return
    this.kind = kind
    this.refresh()
  }

  /** After a change of settings, size, background or of the view's twist. */
  refresh(): void {
    const { color, angle, ...look } = this.look()
    this.path.setAttribute('d', cursorPath(this.kind ?? CursorTypeEnum.RECT_CROSS10, look))
    this.path.setAttribute('stroke', color)
    this.path.setAttribute('transform', angle ? `rotate(${(-angle * 180) / Math.PI})` : '')
    this.show()
  }

  /** Canvas pixels. */
  moveTo(at: Point): void {
    this.at = at
    this.inside = true
    this.show()
  }

  leave(): void {
    this.inside = false
    this.show()
  }

  setVisible(visible: boolean): void {
    this.wanted = visible
    this.show()
  }

  private show(): void {
    this.frame.style.visibility = this.inside && this.wanted ? 'visible' : 'hidden'
    // Half a pixel puts thin lines on whole pixels.
    this.svg.style.transform = `translate(${Math.round(this.at.x) + 0.5}px, ${Math.round(this.at.y) + 0.5}px)`
  }

  dispose(): void {
    this.frame.remove()
    this.canvas.classList.remove('cursor-none')
    this.canvas.style.cursor = ''
  }
}
