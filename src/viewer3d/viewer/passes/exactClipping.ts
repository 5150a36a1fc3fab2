import { ShaderChunk } from 'three'

/**
 * Where the border of a face covers only a corner of a pixel, its place is reckoned for the middle of the pixel, which lies
 * beside the face and perhaps behind a cut. Specks of what was cut away would stay along the cut.
 */
export function clipWithinFaces(): void {
  const plain = /(?<!centroid )varying vec3 vClipPosition/
  for (const chunk of ['clipping_planes_pars_vertex', 'clipping_planes_pars_fragment'] as const)
    ShaderChunk[chunk] = ShaderChunk[chunk].replace(plain, 'centroid varying vec3 vClipPosition')
}
