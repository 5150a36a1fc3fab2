import type { Point } from '#geometry/types.ts'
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
    angle: view.getCursorAngle(),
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
  private kind?: CursorType
  private notFollowUcs = false
  private at: Point = { x: 0, y: 0 }
  private inside = false
  private wanted = true
  private isShown?: boolean

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly look: () => Omit<CursorLook, 'kind' | 'notFollowUcs'>,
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
    this.frame.append(this.svg)
    canvas.parentElement?.append(this.frame)
    canvas.classList.add('cursor-none')
    canvas.style.cursor = 'none'
    this.refresh()
  }

  get type(): CursorType | undefined {
    return this.kind
  }

  setCursorBlock(kind: CursorType, notFollowUcs = false): void {
    if (kind === this.kind && notFollowUcs === this.notFollowUcs) return
    this.kind = kind
    this.notFollowUcs = notFollowUcs
    this.refresh()
  }

  /** After a change of settings, size, background or of the view's twist. */
  refresh(): void {
    const { kind = CursorTypeEnum.RECT_CROSS10, notFollowUcs } = this
    this.svg.innerHTML = createCursor({ ...this.look(), kind, notFollowUcs })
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
    const isShown = this.inside && this.wanted
    if (isShown !== this.isShown) this.frame.style.visibility = isShown ? 'visible' : 'hidden'
    this.isShown = isShown
    // Half a pixel puts thin lines on whole pixels.
    this.svg.style.transform = `translate(${Math.round(this.at.x) + 0.5}px, ${Math.round(this.at.y) + 0.5}px)`
  }

  dispose(): void {
    this.frame.remove()
    this.canvas.classList.remove('cursor-none')
    this.canvas.style.cursor = ''
  }
}
