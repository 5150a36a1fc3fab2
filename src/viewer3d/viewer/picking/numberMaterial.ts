import { DoubleSide, type Object3D, type Plane, ShaderMaterial } from 'three'
import { BatchedMesh } from '../batches/batchedMesh.ts'
import { materialsOf } from '../materials.ts'

/**
 * Paints each face and edge in the number by which it is found again: that of its vertex and the first one of its part,
 * which stands in a texture for what is drawn in a batch.
 */
export class NumberMaterial extends ShaderMaterial {
  /** The numbers of objects that aren't in a batch. */
  readonly firstOf = new Map<Object3D, number>()
  /** How much edges are drawn before the faces in which they lie. */
  edgesNearer = 0
  /** What cuts the model open. Objects beside it say themselves what cuts them; the faces of a cut lie in its plane. */
  planes: Plane[] | null = null

  constructor() {
    super({
      uniforms: { numbers: { value: null }, first: { value: 0 }, nearer: { value: 0 } },
      side: DoubleSide,
      clipping: true,
      vertexShader: `
        attribute float faceNumber;
        uniform highp sampler2D numbers;
        uniform float first;
        uniform float nearer;
        flat varying float number;
        #include <common>
        #include <batching_pars_vertex>
        #include <clipping_planes_pars_vertex>
        void main() {
          number = first;
          #ifdef USE_BATCHING
            int instance = int(getIndirectIndex(gl_DrawID));
            int side = textureSize(numbers, 0).x;
            number += texelFetch(numbers, ivec2(instance % side, instance / side), 0).r + max(faceNumber, 0.0);
          #endif
          #include <batching_vertex>
          #include <begin_vertex>
          #include <project_vertex>
          #include <clipping_planes_vertex>
          gl_Position.z -= nearer * gl_Position.w;
        }`,
      fragmentShader: `
        flat varying float number;
        #include <clipping_planes_pars_fragment>
        void main() {
          #include <clipping_planes_fragment>
          float high = floor(number / 65536.0);
          float middle = floor((number - high * 65536.0) / 256.0);
          gl_FragColor = vec4(high, middle, number - high * 65536.0 - middle * 256.0, 255.0) / 255.0;
        }`,
    })
  }

  /** Called for each object that is drawn. What isn't in a batch has one number for all of it. */
  override onBeforeRender(...[, , , , object]: Parameters<ShaderMaterial['onBeforeRender']>): void {
    const { uniforms } = this
    const isBatch = object instanceof BatchedMesh
    if (isBatch) uniforms.numbers.value = object.pickNumbers
    this.clippingPlanes = isBatch ? this.planes : (materialsOf(object)[0]?.clippingPlanes ?? null)
    uniforms.first.value = this.firstOf.get(object) ?? 0
    uniforms.nearer.value = 'isLine' in object && object.isLine ? this.edgesNearer : 0
    this.uniformsNeedUpdate = true
  }
}
