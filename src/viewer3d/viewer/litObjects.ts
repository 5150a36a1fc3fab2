import {
  DoubleSide,
  type Material,
  Mesh,
  MeshBasicMaterial,
  NotEqualStencilFunc,
  type Object3D,
  type Plane,
  ReplaceStencilOp,
  type Scene,
  type Sprite,
} from 'three'
import { LineMaterial } from 'three/addons/lines/LineMaterial.js'
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js'
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js'
import type { EdgeLine, FaceMesh, ModelObject } from '../model/meshData.ts'

/** Pixels. */
const EDGE_WIDTH = 4

/** What lights up. It lies over the finished picture, so the model needn't be drawn anew, and stays as it is. */
export class LitObjects {
  private readonly shown = new Map<unknown, Object3D[]>()
  private readonly marks: Scene
  /** What cuts a model open cuts its light as well. */
  private readonly planesOf: (model: ModelObject) => Plane[] | null

  constructor(marks: Scene, planesOf: (model: ModelObject) => Plane[] | null) {
    this.marks = marks
    this.planesOf = planesOf
  }

  /** Lights one thing, which consists of these objects and is known by its key. */
  light(key: unknown, models: readonly ModelObject[], color: string): void {
    this.putOut(key)
    const cover = models.map((model) => {
      const light = coverOf(model, color)
      const material = light.material as Material
      material.onBeforeRender = () => {
        material.clippingPlanes = this.planesOf(model)
      }
      light.matrixAutoUpdate = false
      // Where the object goes, its light goes too.
      light.matrix = model.matrixWorld
      return light
    })
    this.shown.set(key, cover)
    this.marks.add(...cover)
  }

  has(key: unknown): boolean {
    return this.shown.has(key)
  }

  putOut(key: unknown): void {
    for (const light of this.shown.get(key) ?? []) {
      light.removeFromParent()
      const { geometry, material } = light as Mesh
      ;(material as Material).dispose()
      if (light instanceof LineSegments2) geometry.dispose()
    }
    this.shown.delete(key)
  }

  setVisible(key: unknown, visible: boolean): void {
    for (const light of this.shown.get(key) ?? []) light.visible = visible
  }
}

function coverOf(model: ModelObject, color: string): Mesh | Sprite {
  if ('isSprite' in model) {
    const copy = model.clone()
    copy.material = model.material.clone()
    copy.material.color.set(color)
    return copy
  }
  if ('isLine' in model) {
    const geometry = new LineSegmentsGeometry().setPositions(segmentsOf(model))
    return new LineSegments2(geometry, new LineMaterial({ color, linewidth: EDGE_WIDTH, depthTest: false }))
  }
  const material = new MeshBasicMaterial({
    color,
    side: DoubleSide,
    transparent: true,
    opacity: 0.5,
    depthTest: false,
    // Each pixel is tinted once, however many sides of the part lie behind it.
    stencilWrite: true,
    stencilFunc: NotEqualStencilFunc,
    stencilRef: 1 + (Number.parseInt(color.slice(1), 16) % 255),
    stencilZPass: ReplaceStencilOp,
  })
  return new Mesh((model as FaceMesh).geometry, material)
}

/** Start and end of each piece, one after the other. */
function segmentsOf(line: EdgeLine): number[] {
  const { geometry } = line
  const points = geometry.getAttribute('position')
  const count = geometry.index?.count ?? points.count
  const at = (i: number) => {
    const vertex = geometry.index?.getX(i) ?? i
    return [points.getX(vertex), points.getY(vertex), points.getZ(vertex)]
  }
  const step = 'isLineSegments' in line ? 2 : 1
  const pieces: number[] = []
  for (let i = 0; i + 1 < count; i += step) pieces.push(...at(i), ...at(i + 1))
  return pieces
}
