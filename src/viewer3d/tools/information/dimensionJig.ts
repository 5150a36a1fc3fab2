/*
 * Draws dimension lines with arrows and text into one group of marks and keeps arrows and text
 * readable at any zoom. `prepare` has `createPMI` build a small group for each dimension, then
 * scales what carries a `size` in its `userData`, at once and again on each zoom. Clearing ends
 * the listening, disposes of the drawings and takes the group out of the scene; the group itself
 * is kept for the next `prepare`.
 */
import { Group, type Object3D, Vector3 } from 'three'
import type { SolidDimension } from '#common/protocol/solids.ts'
import { CEndPoint, CName, CUtil } from '../../viewer/axisMarks.ts'
import { createLine } from '../../viewer/drawnMarks.ts'
import { BaseJig } from '../../viewer/frame/baseJig.ts'

const COLOR = '#1D4E89'

/** Pixels. */
const LETTERS = 15
const ARROW = 10
/**
 * In units of the model, unlike the two above, so it grows and shrinks with the zoom.
 */
const BEYOND = 4

/** The dimensions that came with a model, drawn beside it. */
export class DimensionJig extends BaseJig {
  private readonly group = Object.assign(new Group(), { name: 'dimension' })
  private endZoom?: () => void

  override prepare(): void {
    // Ends an earlier listener and drops earlier drawings, so that preparing twice doesn't show
    // them twice.
    this.clearJig()
    this.sceneView.addMark(this.group)
    for (const dimension of this.view.viewerStore.getDimensions ?? []) {
      const drawn = createPMI(dimension)
      if (drawn) this.group.add(drawn)
    }
    const resize = () => {
      // The marks to scale are two levels down: each child is the group of one dimension, and its
      // children are the lines, arrows and text.
      for (const object of this.group.children.flatMap(({ children }) => children))
        keepSize(object, this.sceneView.camera.zoom)
      this.sceneView.isRenderMarks = true
    }
    this.endZoom = this.sceneView.onZoom.addEventListener(resize)
    resize()
  }

  override clearJig(): void {
    this.endZoom?.()
    // Looped over a copy, as disposing may take a child out of the list.
    for (const child of [...this.group.children]) this.sceneView.doDispose(child)
    this.sceneView.removeFromScene(this.group)
  }

  override destroyJig(): void {
    this.clearJig()
  }
}

/** What is told in pixels has that size at a zoom of 1. */
function keepSize(object: Object3D, zoom: number): void {
  // Lines have no size and keep their scale. An arrow of size 10 gets a scale of 5 at a zoom of 2,
  // which the camera enlarges to 10 again.
  const { size } = object.userData
  if (size) object.scale.setScalar(size / (zoom || 1))
}

/** The line of a dimension with its arrows, the two that lead to it, and its text; nothing between equal points. */
export function createPMI({ text, from, to, offset }: SolidDimension): Group | undefined {
  // From (0, 0, 0) to (10, 0, 0) with an offset of (0, 5, 0), the line runs at y = 5, the two that
  // lead to it end at y = 9 and the text stands at (5, 13, 0).
  const [start, end, way] = [from, to, offset].map(({ x, y, z }) => new Vector3(x, y, z))
  const along = end.clone().sub(start).normalize()
  // Normalizing a zero vector leaves it zero, so equal points end here, before an arrow would need
  // a direction.
  if (!along.lengthSq()) return undefined
  const [first, last] = [start, end].map((point) => point.clone().add(way))
  const group = new Group()
  const beyond = way.clone().normalize()
  for (const [point, corner] of [
    [start, first],
    [end, last],
  ])
    group.add(createLine([point, corner.clone().addScaledVector(beyond, BEYOND)], COLOR, 1))
  group.add(createLine([first, last], COLOR, 1))
  for (const [point, direction] of [
    [first, along.clone().negate()],
    [last, along],
  ]) {
    const arrow = new CEndPoint({ dir: direction, radius: 0.25, height: 1, color: COLOR })
    // Its tip touches the line that leads here.
    arrow.geometry.translate(0, 0, -0.5)
    arrow.position.copy(point)
    arrow.userData.size = ARROW
    group.add(arrow)
  }
  const name = new CName({
    text,
    color: COLOR,
    pos: first
      .clone()
      .lerp(last, 0.5)
      .addScaledVector(beyond, 2 * BEYOND),
  })
  name.userData.size = (LETTERS * CUtil.canvasWidth(text)) / CUtil.letterHeight
  group.add(name)
  return group
}
