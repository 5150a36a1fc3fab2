/*
 * Shows a selection area as an SVG path laid over the canvas. The first `show` creates the element
 * and later ones just rewrite its attributes, turning the polygon's points into those of the
 * active viewport. `hide` removes the element and forgets it, so the next `show` starts afresh.
 */
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { SelectionArea } from './selectionArea.ts'

interface ShapeView {
  readonly canvasElement: HTMLCanvasElement
  getTransformInActiveViewport(): MatrixRecord
}

/**
 * Elements made without this namespace would not be drawn as SVG.
 */
const SVG = 'http://www.w3.org/2000/svg'
const { encloseColor, intersectColor } = DEFAULT_COLOR.boxSelect

/** The window or lasso over the canvas. The browser draws it, so that pulling it open draws nothing of the drawing. */
export class AreaShape {
  private svg?: SVGSVGElement
  private path?: SVGPathElement

  constructor(private readonly view: ShapeView) {}

  private create(): SVGPathElement | undefined {
    const { canvasElement: canvas } = this.view
    const owner = canvas.parentElement
    // A canvas outside the page has nowhere to put the shape; `show` then does nothing and tries
    // again at its next call.
    if (!owner) return undefined
    const page = canvas.ownerDocument
    this.svg = page.createElementNS(SVG, 'svg')
    this.svg.classList.add('selection-area')
    // Without `pointerEvents: 'none'` the overlay would catch the pointer in place of the canvas
    // below.
    Object.assign(this.svg.style, {
      position: 'absolute',
      inset: '0',
      width: '100%',
      height: '100%',
      pointerEvents: 'none',
    })
    const path = page.createElementNS(SVG, 'path')
    path.setAttribute('fill-opacity', '0.25')
    path.setAttribute('stroke-width', '1')
    this.svg.append(path)
    owner.append(this.svg)
    return path
  }

  show(area: SelectionArea): void {
    this.path ??= this.create()
    if (!this.path) return
    const matrix = this.view.getTransformInActiveViewport()
    const points = area.polygon.map((p: Point) => transform(p, matrix))
    const isCrossing = area.mode === 'intersect'
    const color = isCrossing ? intersectColor : encloseColor
    // Points (0, 0) and (10, 5) give "M0.0 0.0L10.0 5.0Z"; the Z closes the outline.
    this.path.setAttribute('d', `M${points.map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}Z`)
    this.path.setAttribute('fill', color)
    this.path.setAttribute('stroke', color)
    this.path.setAttribute('stroke-dasharray', isCrossing ? '6 4' : '')
  }

  hide(): void {
    this.svg?.remove()
    this.svg = undefined
    this.path = undefined
  }
}
