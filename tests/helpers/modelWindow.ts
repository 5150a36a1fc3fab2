import type { Page } from 'playwright-core'
import type { Point3 } from '#common/protocol/solids.ts'
import type { FileView } from '#viewer3d/viewer/fileView.ts'

declare global {
  interface Window {
    VelmoraViewer?: FileView
  }
}

/** One window with a model in it. */
export class ModelWindow {
  /** What the page reported as an error. */
  readonly errors: string[] = []

  constructor(readonly page: Page) {
    page.on('pageerror', (error) => this.errors.push(String(error)))
    page.on('console', (message) => {
      if (message.type() === 'error') this.errors.push(message.text())
    })
  }

  /** Until the model is on the screen. */
  async rendered(): Promise<void> {
    // What was clicked takes its effect with the next frame.
    await this.page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
    await this.page.waitForFunction(() => {
      const view = window.VelmoraViewer
      return view?.fullLoad && !view.viewerStore.loading && !view.sceneView.isRender
    })
  }

  /** Where a point of the model is in the window, in pixels. */
  at({ x, y, z }: Point3): Promise<{ x: number; y: number }> {
    return this.page.evaluate(
      ([x, y, z]) => {
        const { sceneView } = window.VelmoraViewer as FileView
        const { left, top } = (sceneView.canvas as HTMLCanvasElement).getBoundingClientRect()
        const point = sceneView.camera.position.clone().set(x, y, z).project(sceneView.camera)
        return { x: left + ((point.x + 1) / 2) * sceneView.width, y: top + ((1 - point.y) / 2) * sceneView.height }
      },
      [x, y, z],
    )
  }

  async screenshot(path: string): Promise<void> {
    await this.rendered()
    await this.page.screenshot({ path })
  }
}
