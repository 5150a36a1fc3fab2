import {
  BackSide,
  Color,
  DoubleSide,
  GreaterDepth,
  type Object3D,
  type Plane,
  type Scene,
  ShaderMaterial,
  type ShaderMaterialParameters,
  Vector2,
  type WebGLRenderer,
} from 'three'
import { DISPLAYFUNCID } from '../../model/ids.ts'
import type { BasicSceneView } from '../basicSceneView.ts'

/** Half of it shows beside the face. */
const OUTLINE_PIXELS = 1.3

/** Edges lie in faces. They are drawn this much before them. */
const EDGE_PIXELS = 2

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

  draw(renderer: WebGLRenderer, { scene, camera, group }: BasicSceneView): void {
    this.materials ??= createMaterials()
    const { outline, faces, hidden, edges } = this.materials
    renderer.getDrawingBufferSize(outline.uniforms.resolution.value)
    outline.uniforms.pixels.value = OUTLINE_PIXELS * renderer.getPixelRatio()
    // Pushing the faces back instead would tear open their thinnest triangles.
    const depthOfPixel = 2 / camera.zoom / (camera.far - camera.near)
    for (const lines of [hidden, edges]) lines.uniforms.nearer.value = EDGE_PIXELS * depthOfPixel
    // Behind the backs of the faces, or it would shine through where two triangles don't quite meet.
    outline.uniforms.nearer.value = -EDGE_PIXELS * depthOfPixel
    const ground = renderer.getClearColor(new Color())
    const { autoClear } = renderer
    const pass = (material: ShaderMaterial, lines: boolean) => {
      material.clippingPlanes = this.planes
      const showRest = showOnly(scene, lines)
      scene.overrideMaterial = material
      renderer.render(scene, camera)
      scene.overrideMaterial = null
      showRest()
    }
    // What tools have put beside the model keeps its colours.
    const others = scene.children.filter((object) => object !== group && object.visible && !('isLight' in object))
    for (const object of others) object.visible = false
    renderer.setClearColor('#ffffff')
    renderer.clear()
    renderer.autoClear = false
    pass(outline, false)
    pass(faces, false)
    if (this.mode === DISPLAYFUNCID.WIREFRAME) pass(hidden, true)
    pass(edges, true)
    for (const object of others) object.visible = true
    if (group) {
      group.visible = false
      renderer.render(scene, camera)
      group.visible = true
    }
    renderer.autoClear = autoClear
    renderer.setClearColor(ground)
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

/** One colour for everything, whatever the parts are painted in. */
const flat = (color: string, options: ShaderMaterialParameters): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: {
      color: { value: new Color(color) },
      resolution: { value: new Vector2() },
      pixels: { value: 0 },
      nearer: { value: 0 },
    },
    clipping: true,
    vertexShader: `
      uniform vec2 resolution;
      uniform float pixels;
      uniform float nearer;
      #include <common>
      #include <batching_pars_vertex>
      #include <clipping_planes_pars_vertex>
      void main() {
        #include <batching_vertex>
        #include <begin_vertex>
        #include <project_vertex>
        #include <clipping_planes_vertex>
        gl_Position.z -= nearer * gl_Position.w;
        gl_PointSize = 1.0;
        #ifdef OUTWARDS
          #include <beginnormal_vertex>
          #include <defaultnormal_vertex>
          // For the back of a face the normal was turned round.
          vec2 outwards = -(projectionMatrix * vec4(transformedNormal, 0.0)).xy * resolution;
          float far = length(outwards);
          if (far > 0.0) gl_Position.xy += outwards / far * pixels * 2.0 / resolution * gl_Position.w;
        #endif
      }`,
    fragmentShader: `
      uniform vec3 color;
      #include <clipping_planes_pars_fragment>
      void main() {
        #include <clipping_planes_fragment>
        gl_FragColor = vec4(color, 1.0);
        #include <colorspace_fragment>
      }`,
    ...options,
  })

const createMaterials = () => ({
  outline: flat('#000000', { side: BackSide, defines: { OUTWARDS: '' } }),
  faces: flat('#ffffff', { side: DoubleSide }),
  hidden: flat('#B4BAC2', { depthFunc: GreaterDepth, depthWrite: false }),
  edges: flat('#000000', {}),
})
