import { Color, type Object3D, OrthographicCamera, type Scene, Vector2, WebGLRenderTarget } from 'three'
import { POINT_TYPE } from '../../model/kinds.ts'
import type { ModelObject } from '../../model/meshData.ts'
import { BatchedMesh } from '../batches/batchedMesh.ts'
import type { SceneView } from '../sceneView.ts'
import { NumberMaterial } from './numberMaterial.ts'
import { HALF_THRESHOLD, type Pickable } from './pickable.ts'

/** Edges lie in faces. They are drawn this many pixels before them. */
const EDGE_PIXELS = 2

/** Numbers of single objects are dealt downwards from here, those of faces upwards from 1. */
const LAST_NUMBER = 2 ** 24 - 1

interface Area {
  /** Of the drawing buffer, from its upper left corner. */
  x: number
  y: number
  width: number
  height: number
}

const size = new Vector2()
const clearColor = new Color()

/**
 * Finds what is under the pointer in a tiny picture round it, in which every face and edge has a colour of its own. It
 * takes as long for a large model as for a small one, and sees what the user sees: cut open, and without what is hidden.
 */
export class GPUPicker {
  private readonly material = new NumberMaterial()
  private readonly camera = new OrthographicCamera()
  private readonly target = new WebGLRenderTarget(1, 1)
  /** Objects of the last picture that aren't in a batch. */
  private objects: ModelObject[] = []

  constructor(private readonly view: SceneView) {}

  /** What the pointer may mean: edges near it, the nearest first, then what lies under it. */
  pick(x: number, y: number, withEdges: boolean): Pickable[] {
    const ratio = this.ratio
    const half = withEdges ? Math.round(HALF_THRESHOLD * ratio) : 0
    const side = 2 * half + 1
    const area = { x: Math.floor(x * ratio) - half, y: Math.floor(y * ratio) - half, width: side, height: side }
    const pixels = this.draw(area, withEdges)
    /** How far from the pointer each number comes first. */
    const distances = new Map<number, number>()
    pixels.forEach((number, i) => {
      const distance = Math.hypot((i % side) - half, Math.floor(i / side) - half)
      if (number && distance <= half && distance < (distances.get(number) ?? Infinity)) distances.set(number, distance)
    })
    const found = [...distances]
      .sort(([, a], [, b]) => a - b)
      .flatMap(([number, distance]) => {
        const pickable = this.find(number)
        const { record, object } = pickable ?? {}
        // A single point counts like an edge: what lies round it is larger.
        const isEdge = record?.isEdge || (object && ('isLine' in object || object.specificType === POINT_TYPE.POINT))
        return pickable && (isEdge || distance === 0) ? [{ pickable, isEdge }] : []
      })
    return [...found.filter(({ isEdge }) => isEdge), ...found.filter(({ isEdge }) => !isEdge)].map(
      ({ pickable }) => pickable,
    )
  }

  /** All that shows itself in a part of the canvas. */
  boxPick({ x, y }: { x: number; y: number }, width: number, height: number): Set<Pickable> {
    const ratio = this.ratio
    const area = {
      x: Math.trunc(x * ratio),
      y: Math.trunc(y * ratio),
      width: Math.max(1, Math.round(width * ratio)),
      height: Math.max(1, Math.round(height * ratio)),
    }
    return new Set([...new Set(this.draw(area, true))].flatMap((number) => this.find(number) ?? []))
  }

  private get ratio(): number {
    return this.view.renderer?.getPixelRatio() ?? 1
  }

  private find(number: number): Pickable | undefined {
    const object = this.objects[LAST_NUMBER - number]
    return object ? { object } : this.view.findByNumber(number)
  }

  /** The numbers that stand in an area, row by row from above. */
  private draw({ x, y, width, height }: Area, withEdges: boolean): Uint32Array {
    const { view, camera, target, material } = this
    const { renderer, scene } = view
    const numbers = new Uint32Array(width * height)
    if (!renderer) return numbers
    renderer.getDrawingBufferSize(size)
    camera.copy(view.camera)
    camera.setViewOffset(size.x, size.y, x, y, width, height)
    target.setSize(width, height)
    material.planes = view.clippingPlanes.length ? view.clippingPlanes : null
    material.edgesNearer = (2 * EDGE_PIXELS) / camera.zoom / (camera.far - camera.near)
    const restore = this.prepare(scene, withEdges)
    renderer.getClearColor(clearColor)
    const alpha = renderer.getClearAlpha()
    renderer.setClearColor(0, 0)
    renderer.setRenderTarget(target)
    scene.overrideMaterial = material
    const bytes = new Uint8Array(4 * width * height)
    try {
      renderer.render(scene, camera)
      renderer.readRenderTargetPixels(target, 0, 0, width, height, bytes)
    } finally {
      scene.overrideMaterial = null
      renderer.setRenderTarget(null)
      renderer.setClearColor(clearColor, alpha)
      restore()
    }
    for (let i = 0; i < numbers.length; i++) {
      // The graphics processor begins with the lowest row.
      const at = 4 * ((height - 1 - Math.floor(i / width)) * width + (i % width))
      numbers[i] = (bytes[at] << 16) | (bytes[at + 1] << 8) | bytes[at + 2]
    }
    return numbers
  }

  /** Leaves what can be picked, and numbers what isn't in a batch. Gives what brings the rest back. */
  private prepare(scene: Scene, withEdges: boolean): () => void {
    const away: [Object3D, number][] = []
    this.objects = []
    this.material.firstOf.clear()
    scene.traverseVisible((object) => {
      if (!('material' in object)) return
      const { occId, solidId } = object as unknown as ModelObject
      const isBatch = object instanceof BatchedMesh
      if (
        ('isLine' in object && object.isLine && !withEdges) ||
        'isSprite' in object ||
        !(isBatch || occId || solidId)
      ) {
        away.push([object, object.layers.mask])
        object.layers.mask = 0
      } else if (!isBatch)
        this.material.firstOf.set(object, LAST_NUMBER + 1 - this.objects.push(object as unknown as ModelObject))
    })
    return () => {
      for (const [object, mask] of away) object.layers.mask = mask
    }
  }

  dispose(): void {
    this.material.dispose()
    this.target.dispose()
  }
}
