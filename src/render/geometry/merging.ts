import { alphaOf } from '../color.ts'
import type { GEOMETRY_TYPE } from './geometryType.ts'

/** Several geometries in one list of vertices, each with its colour. */

/** Red, green, blue and alpha; none for what has no colour of its own. */
export type ColorBytes = readonly number[]
/** The bytes of a colour, and from which byte up to which they are repeated. */
export type ColorRange = [bytes: ColorBytes, from: number, to: number]

interface Source {
  readonly geometryType: GEOMETRY_TYPE
  readonly originColor?: string
  getSingleColorArr(): ColorBytes
  getVertexPositionLength(): number
  getIndexBuffer(): readonly number[]
  indexBufferLength(): number
}

export type ColoredPart = Pick<Source, 'originColor' | 'getSingleColorArr' | 'getVertexPositionLength'>

export interface MergedColors {
  colorBuffer: Uint8Array
  colorRangeArr: ColorRange[]
  /** The stored colour of each range. */
  originColorList: string[]
}

const DEFAULT_COLOR = '7'

/** `positionCount` counts x and y of every vertex. */
export function countMergeGeoColorRange(geometries: readonly ColoredPart[], positionCount: number): MergedColors {
  const colorBuffer = new Uint8Array(2 * positionCount)
  const colorRangeArr: ColorRange[] = []
  const originColorList: string[] = []
  let at = 0
  for (const geometry of geometries) {
    const bytes = geometry.getSingleColorArr()
    const size = 2 * geometry.getVertexPositionLength()
    if (!bytes.length || !size) continue
    const { originColor = DEFAULT_COLOR } = geometry
    const last = colorRangeArr.at(-1)
    // Colours that look alike on this background may differ on the next.
    if (last && originColorList.at(-1) === originColor && last[0].every((byte, i) => byte === bytes[i])) last[2] += size
    else {
      colorRangeArr.push([bytes, at, at + size])
      originColorList.push(originColor)
    }
    for (const end = at + size; at < end; at += 4) colorBuffer.set(bytes, at)
  }
  return { colorBuffer, colorRangeArr, originColorList }
}

/** Every range in the given colour, or in its own. */
export function setColorBufferFromRange(
  colorBuffer: Uint8Array,
  ranges: readonly ColorRange[],
  bytes?: ColorBytes,
  opacity?: number,
): void {
  for (const [own, from, to] of ranges) {
    const [red, green, blue, alpha] = bytes ?? own
    const color = [red, green, blue, opacity === undefined ? alpha : alphaOf(opacity)]
    for (let at = from; at < to; at += 4) colorBuffer.set(color, at)
  }
}

export function mergerIndex(
  geometries: readonly Pick<Source, 'getIndexBuffer' | 'getVertexPositionLength'>[],
): number[] {
  const indices: number[] = []
  let base = 0
  for (const geometry of geometries) {
    for (const index of geometry.getIndexBuffer()) indices.push(base + index)
    base += geometry.getVertexPositionLength() / 2
  }
  return indices
}

/** Indices of one batch. */
export const maxLen = 60_000

/** Batches that stay below the limit; what reaches it alone is a batch of its own. */
export function splitGeosByIndexLength<T extends Pick<Source, 'geometryType' | 'indexBufferLength'>>(
  geometries: readonly T[],
): T[][] {
  if (geometries.length < 2 || geometries[0].geometryType === 'point') return [[...geometries]]
  const batches: T[][] = []
  let open: T[] = []
  let total = 0
  for (const geometry of geometries) {
    const count = geometry.indexBufferLength()
    if (count >= maxLen) batches.push([geometry])
    else if (total + count >= maxLen) {
      batches.push(open)
      open = [geometry]
      total = count
    } else {
      open.push(geometry)
      total += count
    }
  }
  if (open.length) batches.push(open)
  return batches
}
