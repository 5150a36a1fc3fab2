import type { Point } from '#geometry/base/types.ts'
import { colorRgb } from '#render/color.ts'
import { type CursorLook, type CursorType, CursorTypeEnum, createCursor } from '#render/cursors.ts'
import type { GpuDrawingView } from './gpuDrawingView.ts'

/** Half the length of the cross in pixels; `percent` is the user's setting, 100 spans the canvas. */
function cursorArm(percent: number, canvas: { width: number; height: number }): number {
  if (percent <= 50) return (percent * canvas.height) / 2 / 100
  return (percent * Math.max(canvas.width, canvas.height)) / 100
}

/** As the settings, the background and the axes of the user want it. */
export function cursorLook(view: GpuDrawingView): Omit<CursorLook, 'kind' | 'notFollowUcs'> {
  const { cursorSize = 5, selectorRectSize = 10 } = view.editor.systemSetting?.basicSystemSetting.regular ?? {}
  return {
    cursorSize: cursorArm(cursorSize, view.canvasSize),
    selectorSize: selectorRectSize,
    color: `rgb(${colorRgb(view.canvas.renderer.transformColor('7')).join()})`,
    rim: `rgb(${colorRgb(view.backgroundColor).join()})`,
    angle: view.getCursorAngle(),
  }
}

const SVG = 'http://www.w3.org/2000/svg'

/** What lies over the canvas, and nothing but the pointer in it. */
interface TopLayer {
  canvas: HTMLCanvasElement
  frame: HTMLElement
  svg: SVGSVGElement
}

/**
 * The pointer over the canvas. It is an element of the page that the browser moves by itself: following the mouse
 * draws nothing on the canvas, whatever is shown there.
 */
export class DrawnCursor {
  private top?: TopLayer
  private kind?: CursorType
  private notFollowUcs = false
  private at: Point = { x: 0, y: 0 }
  private inside = false
  private wanted = true
  private isShown?: boolean

  constructor(private readonly look: () => Omit<CursorLook, 'kind' | 'notFollowUcs'>) {}

  /** From now on the pointer is drawn over this canvas. */
  createPreviewApplication(canvas: HTMLCanvasElement): void {
    if (this.top) return
    const page = canvas.ownerDocument
    const frame = page.createElement('div')
    frame.className = 'drawing-cursor'
    Object.assign(frame.style, { position: 'absolute', inset: '0', overflow: 'hidden', pointerEvents: 'none' })
    const svg = page.createElementNS(SVG, 'svg')
    Object.assign(svg.style, {
      position: 'absolute',
      left: '0',
      top: '0',
      width: '1px',
      height: '1px',
      overflow: 'visible',
      willChange: 'transform',
    })
    frame.append(svg)
    canvas.parentElement?.append(frame)
    canvas.classList.add('cursor-none')
    canvas.style.cursor = 'none'
    this.top = { canvas, frame, svg }
    this.refresh()
  }

  /** For as long as nobody works on the canvas. What the pointer looks like is kept. */
  removeTopGpuApp(): void {
    if (!this.top) return
    const { canvas, frame } = this.top
    frame.remove()
    canvas.classList.remove('cursor-none')
    canvas.style.cursor = ''
    this.top = undefined
    this.inside = false
    this.isShown = undefined
  }

  get type(): CursorType | undefined {
    return this.kind
  }

  get isInside(): boolean {
    return this.inside
  }

  setCursorBlock(kind: CursorType, notFollowUcs = false): void {
    if (kind === this.kind && notFollowUcs === this.notFollowUcs) return
    this.kind = kind
    this.notFollowUcs = notFollowUcs
    this.refresh()
  }

  /** After a change of settings, size, background or of the view's twist. */
  refresh(): void {
    const { top, kind = CursorTypeEnum.RECT_CROSS10, notFollowUcs } = this
    if (!top) return
    top.svg.innerHTML = createCursor({ ...this.look(), kind, notFollowUcs })
    this.rerenderTopApp()
  }

  /** Canvas pixels. */
  moveTo(at: Point): void {
    this.at = at
    this.inside = true
    this.rerenderTopApp()
  }

  leave(): void {
    this.inside = false
    this.rerenderTopApp()
  }

  setVisible(visible: boolean): void {
    this.wanted = visible
    this.rerenderTopApp()
  }

  private rerenderTopApp(): void {
    if (!this.top) return
    const { frame, svg } = this.top
    const isShown = this.inside && this.wanted
    if (isShown !== this.isShown) frame.style.visibility = isShown ? 'visible' : 'hidden'
    this.isShown = isShown
    // A finished picture is moved: between two pixels it would be blurred.
    svg.style.transform = `translate(${Math.round(this.at.x)}px, ${Math.round(this.at.y)}px)`
  }
}
