import type { DbEntity } from '#database/core/objects/entity.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import type { VelmoraEditor2d } from '../editor/velmoraEditor2d.ts'

/** Of what is only in the state that is shown, and only in the other one. */
export const differenceColors = { shown: '#ff4d4f', other: '#49d17c' } as const

/** How pale everything is that both have. */
const FADED = 0.75
/** Curves are divided for the scale at which they were drawn. */
const COARSE = 3

export interface DifferencePart {
  entities: DbEntity[]
  /** In its own colours without one. */
  color?: string
  /** Where it stands, for each time that it is seen. */
  places?: readonly MatrixRecord[]
}

/** Draws over a faded drawing what differs. The drawing itself is not touched, so nothing has to be put back. */
export class DifferenceDisplay {
  private parts: readonly DifferencePart[] = []
  private drawnAt = 0
  private readonly ends: (() => void)[] = []

  constructor(readonly editor: VelmoraEditor2d) {
    const { viewEvents } = editor.drawingView
    this.ends.push(
      viewEvents.canvasTransformChanged.addEventListener(() => {
        if (this.parts.length && this.scale > COARSE * this.drawnAt) this.draw()
      }),
    )
  }

  private get scale(): number {
    const { a, b } = this.editor.drawingView.getTransform()
    return Math.hypot(a, b)
  }

  /** `fade` is how much is taken from the drawing: 1 hides it. */
  show(parts: readonly DifferencePart[], fade = FADED): void {
    this.parts = parts
    this.editor.drawingView.dim(fade)
    this.draw()
  }

  private draw(): void {
    const { drawing, drawingView } = this.editor
    drawing.clearTempContainer()
    this.drawnAt = this.scale
    for (const { entities, color, places } of this.parts) {
      if (!entities.length) continue
      if (!places) drawingView.renderOtherDrawingEntities(entities, undefined, true, color)
      for (const place of places ?? []) drawingView.renderOtherDrawingEntities(entities, place, true, color)
    }
    drawingView.rerender()
  }

  end(): void {
    for (const end of this.ends.splice(0)) end()
    this.parts = []
    if (this.editor.destroyed) return
    this.editor.drawing.clearTempContainer()
    this.editor.drawingView.dim(0)
  }
}
