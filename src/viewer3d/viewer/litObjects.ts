/*
 * Lays a coloured cover over each object that is lit and keeps the covers under the caller's key
 * until they are put out. The kind of object decides the cover: a recoloured copy of a sprite,
 * wide segments for an edge, or a half-transparent mesh for a face. Just before a cover is drawn,
 * its material asks for the model's current clipping planes, and a tint also for the picture's
 * depth, so changes to either need no call here.
 */
import {
  Color,
  DoubleSide,
  type Material,
  Mesh,
  NotEqualStencilFunc,
  type Object3D,
  type Plane,
  ReplaceStencilOp,
  type Scene,
  ShaderMaterial,
  type Sprite,
} from 'three'
import { LineMaterial } from 'three/addons/lines/LineMaterial.js'
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js'
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js'
import type { EdgeLine, FaceMesh, ModelObject } from '../model/meshData.ts'
import type { KeptPicture } from './passes/keptPicture.ts'

/** Pixels. */
const EDGE_WIDTH = 4

/** What lights up. It lies over the finished picture, so the model needn't be drawn anew, and stays as it is. */
export class LitObjects {
  private readonly shown = new Map<unknown, Object3D[]>()

  constructor(
    private readonly marks: Scene,
    private readonly picture: Pick<KeptPicture, 'depth'>,
    /** What cuts a model open cuts its light as well. */
    private readonly planesOf: (model: ModelObject) => Plane[] | null,
  ) {}

  /** Lights one thing, which consists of these objects and is known by its key. */
  light(key: unknown, models: readonly ModelObject[], color: string): void {
    // A key that is lit already loses its old covers first; otherwise the map would forget them
    // while they stayed in the scene.
    this.putOut(key)
    const cover = models.map((model) => {
      const light = coverOf(model, color)
      const material = light.material as Material
      material.onBeforeRender = () => {
        material.clippingPlanes = this.planesOf(model)
        // The wide lines use a shader material too, but one without this uniform, and sprites use
        // none; both take only the clipping planes.
        if (!(material instanceof ShaderMaterial) || !material.uniforms.hasDepth) return
        // Handles lie over the model, and so does their light.
        const depth = rootOf(model) === this.marks ? null : this.picture.depth
        material.uniforms.depth.value = depth
        // Without a depth to compare with, the shader skips the comparison and tints hidden parts
        // as well.
        material.uniforms.hasDepth.value = Boolean(depth)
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
      // A line cover owns the geometry built for it. A mesh cover borrows its model's, and sprites
      // share one, so disposing those would hit objects that are still shown.
      if (light instanceof LineSegments2) geometry.dispose()
    }
    this.shown.delete(key)
  }

  setVisible(key: unknown, visible: boolean): void {
    for (const light of this.shown.get(key) ?? []) light.visible = visible
  }
}

export const rootOf = (object: Object3D): Object3D => (object.parent ? rootOf(object.parent) : object)

function coverOf(model: ModelObject, color: string): Mesh | Sprite {
  if ('isSprite' in model) {
    const copy = model.clone()
    // A cloned sprite still shares its material with the model, which would change colour too.
    copy.material = model.material.clone()
    copy.material.color.set(color)
    return copy
  }
  if ('isLine' in model) {
    const geometry = new LineSegmentsGeometry().setPositions(segmentsOf(model))
    return new LineSegments2(geometry, new LineMaterial({ color, linewidth: EDGE_WIDTH, depthTest: false }))
  }
  // The colour must be "#" and hex digits, because the stencil number comes from it: #FF8000 is
  // 16744448, which leaves 128 when divided by 255, so the number is 129. A pixel that holds 129
  // already isn't tinted again.
  return new Mesh((model as FaceMesh).geometry, createTint(color))
}

/** Tints what one sees of an object: not what stands before it, and each pixel once. */
const createTint = (color: string) =>
  new ShaderMaterial({
    uniforms: { color: { value: new Color(color) }, depth: { value: null }, hasDepth: { value: false } },
    clipping: true,
    side: DoubleSide,
    transparent: true,
    depthTest: false,
    depthWrite: false,
    stencilWrite: true,
    stencilFunc: NotEqualStencilFunc,
    stencilRef: 1 + (Number.parseInt(color.slice(1), 16) % 255),
    stencilZPass: ReplaceStencilOp,
    vertexShader: `
      #include <common>
      #include <clipping_planes_pars_vertex>
      void main() {
        #include <begin_vertex>
        #include <project_vertex>
        #include <clipping_planes_vertex>
      }`,
    fragmentShader: `
      uniform vec3 color;
      uniform highp sampler2D depth;
      uniform bool hasDepth;
      #include <clipping_planes_pars_fragment>
      void main() {
        #include <clipping_planes_fragment>
        float own = gl_FragCoord.z;
        // The picture was taken elsewhere in the pixel, which matters on steep faces.
        float slack = 1.5 * fwidth(own) + 0.00001;
        if (hasDepth && own - texelFetch(depth, ivec2(gl_FragCoord.xy), 0).r > slack) discard;
        gl_FragColor = vec4(color, 0.5);
        #include <colorspace_fragment>
      }`,
  })

/** Start and end of each piece, one after the other. */
function segmentsOf(line: EdgeLine): number[] {
  const { geometry } = line
  const points = geometry.getAttribute('position')
  const count = geometry.index?.count ?? points.count
  const at = (i: number) => {
    const vertex = geometry.index?.getX(i) ?? i
    return [points.getX(vertex), points.getY(vertex), points.getZ(vertex)]
  }
  // Separate segments use up two corners each, while a continuous line shares them. Four corners
  // give 0-1 and 2-3 in the first case, and 0-1, 1-2 and 2-3 in the second. A single corner gives
  // nothing.
  const step = 'isLineSegments' in line ? 2 : 1
  const pieces: number[] = []
  for (let i = 0; i + 1 < count; i += step) pieces.push(...at(i), ...at(i + 1))
  return pieces
}
