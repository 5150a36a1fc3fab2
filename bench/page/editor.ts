import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import type { FrameClock } from './clock.ts'

/** The open editor, used by events like a person's but without the way through the browser. */
export class BenchEditor {
  constructor(
    readonly editor: VelmoraEditor2d,
    readonly clock: FrameClock,
  ) {}

  get drawing() {
    return this.editor.drawing
  }
  get view() {
    return this.editor.drawingView
  }
  get gl(): WebGL2RenderingContext {
    return this.view.canvasElement.getContext('webgl2') as WebGL2RenderingContext
  }

  // ----- frames -----

  isIdle(): boolean {
    return !this.view.isRendering && !this.view.canvas.dirty
  }
  /** Milliseconds of script for a change and the frame that shows it. */
  script(run: () => void): Promise<number> {
    return this.clock.script(run)
  }
  /** Milliseconds until a change is on the screen. */
  frame(run?: () => void): Promise<number> {
    return this.clock.whole(this.gl, run)
  }
  /** The same for every frame until there is nothing more to draw. */
  async frames(run?: () => void): Promise<number[]> {
    const times = [await this.frame(run)]
    while (!this.isIdle()) times.push(await this.frame())
    return times
  }
  /** Moves the view by a pixel and back, so that all of it is drawn anew. */
  async redraw(): Promise<number> {
    const matrix = this.view.getTransform()
    await this.frame(() => this.view.setViewTransform(matrix.clone().translate(1, 0)))
    return this.frame(() => this.view.setViewTransform(matrix))
  }

  async show(region?: Bbox): Promise<void> {
    await this.frames(() => (region ? this.view.zoomByBbox(region) : this.view.zoomExtent()))
    await this.settled()
  }
  /** Also what waits until the view rests. */
  async settled(): Promise<void> {
    for (let i = 0; i < 3; i++) {
      await new Promise((resolve) => setTimeout(resolve, 200))
      await this.frames()
    }
  }

  // ----- pointer -----

  /** Asked once: the browser knows where a real event happens. */
  private corner?: Point
  private inPage(at: Point): EventInit & { clientX: number; clientY: number } {
    this.corner ??= this.view.canvasElement.getBoundingClientRect()
    return { clientX: this.corner.x + at.x, clientY: this.corner.y + at.y, bubbles: true, cancelable: true }
  }

  private event(type: string, at: Point, more?: PointerEventInit, target: HTMLElement = this.view.canvasElement): void {
    const place = this.inPage(at)
    target.dispatchEvent(new PointerEvent(type, { ...place, pointerId: 1, pointerType: 'mouse', ...more }))
  }
  moveTo(at: Point, target?: HTMLElement): void {
    this.event('pointermove', at, undefined, target)
  }
  press(at: Point): void {
    this.event('pointerdown', at, { button: 0, buttons: 1 })
  }
  release(at: Point): void {
    this.event('pointerup', at, { button: 0 })
  }
  click(at: Point): void {
    this.moveTo(at)
    this.press(at)
    this.release(at)
  }
  wheel(at: Point, deltaY: number, target: HTMLElement = this.view.canvasElement): void {
    target.dispatchEvent(new WheelEvent('wheel', { ...this.inPage(at), deltaY }))
  }
  get middle(): Point {
    const { width, height } = this.view.canvasSize
    return { x: Math.round(width / 2), y: Math.round(height / 2) }
  }
}
