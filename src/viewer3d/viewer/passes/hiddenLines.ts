import {
  BackSide,
  DoubleSide,
  GreaterDepth,
  LessEqualDepth,
  LineBasicMaterial,
  type Material,
  MeshBasicMaterial,
  type Object3D,
  type Plane,
  type Scene,
  ShaderMaterial,
  Vector2,
  type WebGLRenderer,
} from 'three'
import { DISPLAYFUNCID } from '../../model/ids.ts'
import type { BasicSceneView } from '../basicSceneView.ts'

/** Half of it shows beside the face. */
const OUTLINE_PIXELS = 1.3

const modes: ReadonlySet<string> = new Set([DISPLAYFUNCID.WIREFRAME, DISPLAYFUNCID.WIREFRAMEHIDE])

/** The model as a drawing: outlines and edges in black on white, hidden edges thin and grey or not at all. */
export class HiddenLines {
  private mode?: string
  private planes: Plane[] | null = null
  private materials?: ReturnType<typeof createMaterials>

  get isOn(): boolean {
    return modes.has(this.mode ?? '')
  }

  /** Any mode but the two that show edges alone switches it off. */
  setMode(mode?: string): void {
    this.mode = mode
  }

  /** What cuts the model. */
  setProfile(planes?: readonly Plane[]): void {
    this.planes = planes?.length ? [...planes] : null
  }

  draw(renderer: WebGLRenderer, { scene, camera }: BasicSceneView): void {
    this.materials ??= createMaterials()
    const { outline, faces, hidden, edges } = this.materials
    renderer.getDrawingBufferSize(outline.uniforms.resolution.value)
    outline.uniforms.pixels.value = OUTLINE_PIXELS * renderer.getPixelRatio()
    const { background } = scene
    const clear = renderer.autoClear
    const pass = (material: Material, lines: boolean) => {
      material.clippingPlanes = this.planes
      const back = showOnly(scene, lines)
      scene.overrideMaterial = material
      renderer.render(scene, camera)
      scene.overrideMaterial = null
      back()
      renderer.autoClear = false
    }
    pass(outline, false)
    pass(faces, false)
    if (this.mode === DISPLAYFUNCID.WIREFRAME) pass(hidden, true)
    pass(edges, true)
    Object.assign(scene, { background })
    renderer.autoClear = clear
  }

  dispose(): void {
    for (const material of Object.values(this.materials ?? {})) material.dispose()
    this.materials = undefined
  }
}

/** Leaves either lines or faces on the screen; gives what brings the others back. */
function showOnly(scene: Scene, lines: boolean): () => void {
  const away: Object3D[] = []
  scene.traverse((object) => {
    const isLine = 'isLine' in object && object.isLine
    if (!isLine && !('isMesh' in object && object.isMesh) && !('isSprite' in object)) return
    if (object.visible && isLine !== lines) away.push(object)
  })
  for (const object of away) object.visible = false
  return () => {
    for (const object of away) object.visible = true
  }
}

function createMaterials() {
  return {
    outline: new ShaderMaterial({
      uniforms: { resolution: { value: new Vector2() }, pixels: { value: 0 } },
      clipping: true,
      side: BackSide,
      vertexShader: `
        uniform vec2 resolution;
        uniform float pixels;
        #include <common>
        #include <batching_pars_vertex>
        #include <clipping_planes_pars_vertex>
        void main() {
          #include <batching_vertex>
          #include <beginnormal_vertex>
          #include <defaultnormal_vertex>
          #include <begin_vertex>
          #include <project_vertex>
          #include <clipping_planes_vertex>
          vec2 outwards = (projectionMatrix * vec4(transformedNormal, 0.0)).xy * resolution;
          float far = length(outwards);
          if (far > 0.0) gl_Position.xy += outwards / far * pixels * 2.0 / resolution * gl_Position.w;
        }`,
      fragmentShader: `
        #include <clipping_planes_pars_fragment>
        void main() {
          #include <clipping_planes_fragment>
          gl_FragColor = vec4(0.0, 0.0, 0.0, 1.0);
        }`,
    }),
    faces: new MeshBasicMaterial({
      color: '#ffffff',
      side: DoubleSide,
      polygonOffset: true,
      polygonOffsetFactor: 1,
      polygonOffsetUnits: 1,
    }),
    hidden: new LineBasicMaterial({ color: '#B4BAC2', depthFunc: GreaterDepth, depthWrite: false }),
    edges: new LineBasicMaterial({ color: '#000000', depthFunc: LessEqualDepth }),
  }
}
