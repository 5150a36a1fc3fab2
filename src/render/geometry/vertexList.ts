import { getBufferColorArr } from '../color.ts'
import { Shape } from '../meshes/mesh.ts'
import type { ColoredPart } from './merging.ts'
import { NOWHERE } from './placing.ts'
import type { Detail, Look, PieceTarget, Placement } from './target.ts'

/** A geometry in numbers: x and y of every vertex, and which of them are joined. */
export interface VertexList {
  positions: number[]
  indices: number[]
  /** What it is made of, in the order of the vertices. */
  parts: ColoredPart[]
}

const bufferTypes = ['Float32Array', 'Uint32Array', 'Int32Array', 'Uint16Array', 'Uint8Array'] as const

/** What vertices and indices can be held in; nothing for any other list. */
export const getBufferType = (array: ArrayBufferView & { [Symbol.toStringTag]: string }) =>
  bufferTypes.find((name) => name === array[Symbol.toStringTag])

class VertexTarget implements PieceTarget {
  readonly list: VertexList = { positions: [], indices: [], parts: [] }
  readonly shape = new Shape()
  readonly spare = new Shape()
  readonly glyphs = undefined

  pattern(): number {
    return 0
  }

  ramp(): number {
    return 0
  }

  add({ xy, vertexCount, indices, indexCount }: Shape, { color, originColor = color, opacity }: Look): void {
    const { list } = this
    list.parts.push({
      originColor,
      getSingleColorArr: () => getBufferColorArr(color, opacity),
      getVertexPositionLength: () => 2 * vertexCount,
    })
    const base = list.positions.length / 2
    for (let i = 0; i < 2 * vertexCount; i++) list.positions.push(xy[i])
    for (let i = 0; i < indexCount; i++) list.indices.push(base + indices[i])
  }

  addImageGeometry(shape: Shape, look: Look): void {
    this.add(shape, look)
  }

  /** Where it begins and ends is up to the view. */
  addRay(): void {}

  addSimpleGeometry(standIn: Shape, look: Look, parts: number, detail: Detail): void {
    let found = false
    for (let part = 0; part < parts && standIn.indexCount; part++) {
      const shape = detail.build(part, detail.bbox, new Shape())
      if (!shape) continue
      found = true
      this.add(shape, look)
    }
    if (!found) this.add(standIn, look)
  }
}

/** Letters are left out, since they need fonts. */
export function vertexListOf(geometry: { buildAll(target: PieceTarget, at: Placement): void }): VertexList {
  const target = new VertexTarget()
  geometry.buildAll(target, NOWHERE)
  return target.list
}
